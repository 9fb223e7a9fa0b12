/*
 * Loads a scene that holds nothing but a UILayer object, and ends the run afterwards.
 */
#include "tests/support/OnScene.h"

#include "tests/support/EndRun.h"

class EmptyScene : public SceneController {};
COMPONENT(EmptyScene)

OnScene::OnScene() {
  Templates::Declare("Scenes/empty", "<EmptyScene FogRoot=''><Object Name='UILayer'/></EmptyScene>");
  Engine::LoadScene("empty");
  Frame();
}

OnScene::~OnScene() { EndRun(); }
