#include "app/scenes/Loading.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/scenes/SceneChange.h"
#include "app/scenes/UIFogBoard.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/draw/Screen.h"
#include "platform/sound/Sound.h"

COMPONENT(Loading)

namespace {

constexpr float RequestPeriod = 10;  // seconds until the tribe is requested again, in case the last request was lost
// If the server has not sent the requested tribe after this many seconds, the player returns to the login. Seconds
// without a connection do not count.
constexpr float TribeTimeout = 30;

}  // namespace

void Loading::Created() {
  SceneController::Created();
  if (UIFogBoard* curtain = Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Closed)) curtain->ShowTips(true);
}

void Loading::Start() {
  m_requested_tribe_id = SceneChange::GetTribeInstID();
  Listen(RecordEvents::OnGetTribeInstData, &Loading::OnGetTribeInstData);
  // After a reconnection, requests the tribe again, because the old connection may have ended before the reply.
  Listen(TribeMessages::OnValidateLoginToken, &Loading::AskForTribe);
  ShowProgress(0);
  LogLine("Loading Start : " + SceneChange::LoadingSceneName());
  Run(Prepare());
}

// Requests the tribe that the next scene needs, or loads the scene at once if it needs none.
Routine Loading::Prepare() {
  co_await NextFrame();  // waits until the loading screen is visible
  Screen::FreePictures();
  Sound::FreeUnused();
  const bool needs_tribe = m_requested_tribe_id > 0;
  if (needs_tribe) {
    m_ask_again = Every(/*delay=*/0, RequestPeriod, &Loading::AskForTribe);  // repeated, as a request may be lost
  } else {
    LoadNext();
  }
}

// Requests the tribe with all its records, because a battle may have changed them.
void Loading::AskForTribe() {
  if (m_requested_tribe_id > 0) TribeMessages::SubmitGetTribeByID(m_requested_tribe_id, true);
}

void Loading::OnGetTribeInstData(TribeInst& tribe) {
  if (m_requested_tribe_id <= 0 || tribe.ID != m_requested_tribe_id) return;
  m_requested_tribe_id = 0;
  m_ask_again.Cancel();
  LoadNext();
}

void Loading::LoadNext() {
  LogLine("Loading.loadScene Start. " + SceneChange::LoadingSceneName());
  m_next_scene = Engine::LoadSceneInBackground(SceneChange::LoadingSceneName());
}

// Shows the progress of loading. If the server does not send the requested tribe in time, returns to the login.
void Loading::Step(float seconds) {
  if (m_next_scene) {
    ShowProgress(m_next_scene->Progress);
    if (m_next_scene->IsDone) LogLine("Loading.loadScene Finish. " + SceneChange::LoadingSceneName());
    return;
  }
  // While the connection is lost, no time is counted here: CommonNetwork tries to restore the connection, and returns
  // to the login if that fails too often.
  const bool is_waiting_for_tribe = m_requested_tribe_id > 0 && Requests::GameLink.IsConnected();
  if (!is_waiting_for_tribe) return;
  m_waited += seconds;
  if (m_waited < TribeTimeout) return;
  m_waited = 0;
  CommonNetwork::Instance->ReturnToLogin(Texts::Get("CannotConnectToGameServer"));
}

void Loading::ShowProgress(float progress) {
  SetText(UILabelLoading, "{0} : {1}%", Texts::Get("LoadingScene"), CeilToInt(progress * 100));
  SetValue(UISliderLoading, progress);
}
