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

constexpr float AskPeriod = 10;  // seconds, in case a request or its answer was lost
constexpr float Patience = 30;

}  // namespace

void Loading::Created() {
  SceneController::Created();
  if (UIFogBoard* curtain = Common::Instance->ShowFogBoard(FogRoot.Get(), true)) curtain->ShowTips(true);
}

void Loading::Start() {
  m_getdatas_tribe_inst_id = SceneChange::GetTribeInstID();
  Listen(RecordEvents::OnGetTribeInstData, &Loading::OnGetTribeInstData);
  Listen(TribeMessages::OnValidateLoginToken, &Loading::AskForTribe);  // found again: earlier questions are lost
  ShowProgress(0);
  LogLine("Loading Start : " + SceneChange::LoadingSceneName());
  Run(Prepare());
}

Routine Loading::Prepare() {
  co_await NextFrame();  // the last scene is gone now, and this one is seen
  Screen::FreePictures();
  Sound::FreeUnused();
  if (m_getdatas_tribe_inst_id > 0) {
    m_ask_again = Every(0, AskPeriod, &Loading::AskForTribe);
  } else {
    LoadNext();
  }
}

// With all that it has: what a battle has opened or counted, a server may tell nowhere else.
void Loading::AskForTribe() {
  if (m_getdatas_tribe_inst_id > 0) TribeMessages::SubmitGetTribeByID(m_getdatas_tribe_inst_id, true);
}

void Loading::OnGetTribeInstData(TribeInst& tribe) {
  if (m_getdatas_tribe_inst_id <= 0 || tribe.ID != m_getdatas_tribe_inst_id) return;
  m_getdatas_tribe_inst_id = 0;
  m_ask_again.Cancel();
  LoadNext();
}

void Loading::LoadNext() {
  LogLine("Loading.loadScene Start. " + SceneChange::LoadingSceneName());
  m_async = Engine::LoadSceneInBackground(SceneChange::LoadingSceneName());
}

void Loading::Step(float seconds) {
  if (m_async) {
    ShowProgress(m_async->Progress);
    if (m_async->IsDone) LogLine("Loading.loadScene Finish. " + SceneChange::LoadingSceneName());
  } else if (m_getdatas_tribe_inst_id > 0 && Requests::GameLink.IsConnected()) {
    m_waited += seconds;
    if (m_waited < Patience) return;
    m_waited = 0;
    CommonNetwork::Instance->ReturnToLogin(Texts::Get("CannotConnectToGameServer"));
  }
}

void Loading::ShowProgress(float progress) {
  SetText(UILabelLoading, "{0} : {1}%", Texts::Get("LoadingScene"), CeilToInt(progress * 100));
  SetValue(UISliderLoading, progress);
}
