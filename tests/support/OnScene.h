#pragma once

#include "app/Common.h"
#include "app/scenes/SceneController.h"
#include "tests/support/Play.h"

// Base of tests that open panels in an otherwise empty scene, without a server.
class OnScene : public Play {
 protected:
  OnScene();
  ~OnScene() override;
};
