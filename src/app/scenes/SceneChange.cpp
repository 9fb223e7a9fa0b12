#include "app/scenes/SceneChange.h"

#include <utility>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/scenes/SceneController.h"
#include "app/scenes/UIFogBoard.h"
#include "platform/scene/Engine.h"

// Loads the scene `name`, usually after the curtain has closed. `tribe_to_request` is the id of the tribe that the new
// scene needs, or 0.
void SceneChange::LoadScene(const std::string& name, int tribe_to_request) {
  const bool opens_without_curtain = name == "prepare" || name == "play";
  if (opens_without_curtain) {
    Forget();  // cancels an earlier change of scene that is still waiting for its curtain
    Engine::LoadScene(name);
    return;
  }
  m_is_curtain_closing = true;  // makes LoadWhenClosed wait for the curtain
  LoadWhenClosed(name, tribe_to_request);
  StartFogFill();  // closes the curtain
}

// Closes the curtain: lets fog cover the current scene. OnFogFinish then loads the next scene, or shows
// `text_while_waiting` if that scene is not known yet.
void SceneChange::StartFogFill(const std::string& text_while_waiting) {
  m_is_curtain_closing = true;
  m_text_while_waiting = text_while_waiting;
  UIFogBoard* curtain = SceneController::Current ? SceneController::Current->PutUpCurtain() : nullptr;
  m_curtain = curtain;
  if (!curtain) return OnFogFinish();  // there is no curtain to close
  curtain->SetVisible(true);
  curtain->AnimatedFillWindow();
  curtain->WhenFinished(*curtain, OnFogFinish);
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
  // If the next battle uses the same scene as the present one, it starts there, and the scene is not loaded again.
  const bool has_restarted = current && current->TryRestartInPlace(m_next_scene);
  if (!has_restarted) Engine::LoadScene("loading");  // which then loads the next scene
}

void SceneChange::Forget() { m_is_curtain_closing = m_loads_when_closed = false; }

void SceneChange::OpenCurtain() {
  Forget();
  if (SceneController::Current) CommonNetwork::CloseConnecting(*SceneController::Current);
  const Ref<UIFogBoard> curtain = std::exchange(m_curtain, nullptr);
  if (!curtain) return;
  curtain->AnimatedClearWindow();
  // OnFogFinish must not run when the curtain has opened, so an empty handler replaces it.
  curtain->WhenFinished(*curtain, [] {});
}
