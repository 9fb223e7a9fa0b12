#pragma once

#include "app/Common.h"
#include "app/scenes/SceneController.h"
#include "tests/support/Play.h"

// Plays on a scene that has nothing but a layer for panels.
class OnScene : public Play {
 protected:
  OnScene();
  ~OnScene() override;
};
