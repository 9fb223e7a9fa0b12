#pragma once

#include "app/Common.h"
#include "app/SceneController.h"
#include "tests/support/Play.h"

// Plays on a scene that has nothing but a layer for panels.
class OnScene : public Play {
 protected:
  OnScene() {
    Templates::Declare("Scenes/empty", "<EmptyScene FogRoot=''><Object Name='UILayer'/></EmptyScene>");
    Engine::LoadScene("empty");
    Frame();
  }
};
