#include "app/scenes/SceneChange.h"

#include <utility>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/scenes/SceneController.h"
#include "app/scenes/UIFogBoard.h"
#include "platform/scene/Engine.h"

// Closes the curtain, and then loads the scene. If the scene shows a tribe, requests that tribe first.
void SceneChange::LoadScene(const std::string& name, int get_tribe_inst_id) {
  if (name == "prepare" || name == "play") {  // these scenes open at once, without curtain and loading
    Forget();
    Engine::LoadScene(name);
    return;
  }
  m_wait_fog_finish = true;  // otherwise LoadWhenClosed would load the scene before the curtain closes
  LoadWhenClosed(name, get_tribe_inst_id);
  StartFogFill();
}

// Closes the curtain of the current scene. OnFogFinish continues when it is closed.
void SceneChange::StartFogFill(const std::string& waits_for) {
  m_wait_fog_finish = true;
  m_waits_for = waits_for;
  UIFogBoard* board = SceneController::Current ? SceneController::Current->PutUpCurtain() : nullptr;
  m_fog_board = board;
  if (!board) return OnFogFinish();
  board->SetVisible(true);
  board->AnimatedFillWindow();
  board->WhenFinished(*board, OnFogFinish);
}

void SceneChange::LoadWhenClosed(const std::string& name, int get_tribe_inst_id) {
  m_loading_scene_name = name;
  m_get_tribe_inst_id = get_tribe_inst_id;
  m_wait_load_scene = true;
  if (!m_wait_fog_finish) OnFogFinish();
}

// The curtain has closed. Loads the next scene if it is known already, or shows what the game is waiting for.
void SceneChange::OnFogFinish() {
  m_wait_fog_finish = false;
  const bool is_scene_known = std::exchange(m_wait_load_scene, false);
  if (!is_scene_known) {
    if (SceneController::Current) CommonNetwork::ShowConnecting(*SceneController::Current, m_waits_for);
    return;
  }
  if (SceneController::Current) CommonNetwork::CloseConnecting(*SceneController::Current);
  if (SceneController::Current && SceneController::Current->TryRestartInPlace(m_loading_scene_name)) return;
  Engine::LoadScene("loading");
}

void SceneChange::Forget() { m_wait_fog_finish = m_wait_load_scene = false; }

void SceneChange::OpenCurtain() {
  Forget();
  if (SceneController::Current) CommonNetwork::CloseConnecting(*SceneController::Current);
  const Ref<UIFogBoard> board = std::exchange(m_fog_board, nullptr);
  if (!board) return;
  board->AnimatedClearWindow();
  board->WhenFinished(*board, [] {});  // replaces OnFogFinish, which would show that the game is waiting
}
