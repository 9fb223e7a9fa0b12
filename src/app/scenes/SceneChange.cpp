#include "app/scenes/SceneChange.h"

#include <utility>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/scenes/SceneController.h"
#include "app/scenes/UIFogBoard.h"
#include "platform/scene/Engine.h"

// Loads a scene. For most scenes, closes the curtain before that, and requests a tribe if `tribe_to_request` is not 0.
void SceneChange::LoadScene(const std::string& name, int tribe_to_request) {
  const bool opens_without_curtain = name == "prepare" || name == "play";
  if (opens_without_curtain) {
    Forget();
    Engine::LoadScene(name);
    return;
  }
  m_is_curtain_closing = true;  // otherwise LoadWhenClosed would load the scene before the curtain closes
  LoadWhenClosed(name, tribe_to_request);
  StartFogFill();
}

// Closes the curtain of the current scene. OnFogFinish continues when it is closed. If the game then still has to wait
// for something, the player sees the given text.
void SceneChange::StartFogFill(const std::string& text_while_waiting) {
  m_is_curtain_closing = true;
  m_text_while_waiting = text_while_waiting;
  UIFogBoard* board = SceneController::Current ? SceneController::Current->PutUpCurtain() : nullptr;
  m_curtain = board;
  if (!board) return OnFogFinish();
  board->SetVisible(true);
  board->AnimatedFillWindow();
  board->WhenFinished(*board, OnFogFinish);
}

void SceneChange::LoadWhenClosed(const std::string& name, int tribe_to_request) {
  m_next_scene = name;
  m_tribe_to_request = tribe_to_request;
  m_loads_when_closed = true;
  if (!m_is_curtain_closing) OnFogFinish();
}

// The curtain has closed. Loads the next scene if it is known already, or shows what the game is waiting for.
void SceneChange::OnFogFinish() {
  m_is_curtain_closing = false;
  SceneController* current = SceneController::Current.Get();
  if (!m_loads_when_closed) {
    if (current) CommonNetwork::ShowConnecting(*current, m_text_while_waiting);
    return;
  }
  m_loads_when_closed = false;
  if (current) CommonNetwork::CloseConnecting(*current);
  const bool has_restarted = current && current->TryRestartInPlace(m_next_scene);  // from one battle to the next
  if (!has_restarted) Engine::LoadScene("loading");                                // which then loads the next scene
}

void SceneChange::Forget() { m_is_curtain_closing = m_loads_when_closed = false; }

void SceneChange::OpenCurtain() {
  Forget();
  if (SceneController::Current) CommonNetwork::CloseConnecting(*SceneController::Current);
  const Ref<UIFogBoard> board = std::exchange(m_curtain, nullptr);
  if (!board) return;
  board->AnimatedClearWindow();
  board->WhenFinished(*board, [] {});  // replaces OnFogFinish, which would show that the game is waiting
}
