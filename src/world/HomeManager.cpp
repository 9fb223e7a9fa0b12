#include "world/HomeManager.h"

#include "app/Common.h"
#include "app/login/UIOption.h"
#include "app/network/CommonHeartTick.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/UIManager.h"
#include "app/scenes/UIFogBoard.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetworkDispatcher.h"
#include "platform/base/Log.h"

COMPONENT(HomeManager)

void HomeManager::Created() {
  LogLine("HomeManager Awake Start");
  Instance = this;
  SceneController::Created();
  if (UIFogBoard* curtain = Common::Instance->ShowFogBoard(FogRoot.Get(), true)) curtain->ShowTips(true);
  LogLine("HomeManager Awake Finish. ServerID = " + std::to_string(NetworkDispatcher::GetConnectedGameServerID()));
}

void HomeManager::Start() {
  Common::InitialLocalData();
  Listen(TribeInfo::OnDataInstUpdate, &HomeManager::ShowTribe);
  Listen(NetworkDispatcher::OnGetTribeInstData, &HomeManager::ShowTribe);
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) {
    Log::Write(LogLevel::Error, "HomeManager Can't InitilazeHome, MyTribe is NULL ! TribeInstID = " +
                                    std::to_string(AccountInfo::TribeInstID));
    return;
  }
  Common::Instance->SetCurGameState(Common::GameState::Home);
  ReloadTribe(tribe->ID);
  SceneObject::Create("HeartTick", &Object())->Add<CommonHeartTick>();
  LogLine("Finish HomeManager InitilazeHome. ");
}

TribeInst* HomeManager::ShownTribe() const { return TribeInfo::GetInst(m_tribe_id); }
UIFogBoard* HomeManager::LayFogBoard() { return Common::Instance->ShowFogBoard(FogRoot.Get(), false); }

BGMusic::BGMType HomeManager::Music() const {
  const bool shows_map = Common::Instance->CurGameState() == Common::GameState::Map;
  return shows_map ? BGMusic::BGMType::Map : BGMusic::BGMType::Daytime;
}

void HomeManager::ReloadTribe(int tribe_inst_id) {
  if (tribe_inst_id == m_tribe_id) return;
  const bool is_first = m_tribe_id == 0;
  m_tribe_id = tribe_inst_id;
  if (is_first) return OnFillFogFinish();
  UIFogBoard* curtain = LayFogBoard();
  if (!curtain) return OnFillFogFinish();
  curtain->AnimatedFillWindow();
  curtain->WhenFinished(*this, &HomeManager::OnFillFogFinish);
}

void HomeManager::OnFillFogFinish() {
  ShowTribe();
  CommonNetwork::Instance->OnHomeLoadTribeFinish();
  OnHomeLoadTribeFinish();
  if (UIFogBoard* curtain = Common::Instance->FogBoard()) curtain->AnimatedClearWindow();
  if (m_tribe_id == AccountInfo::TribeInstID) {
    NetworkDispatcher::SubmitGetTribeInstCurRankByStar(TribeRankType::PK, m_tribe_id);
  }
  LogLine("Finish ReloadTribe. ");
}

void HomeManager::ShowTribe() {
  const TribeInst* tribe = ShownTribe();
  if (!tribe) return;
  SetText(UILabelTribeName, PlainText(tribe->Name));
  SetText(UILabelGrade, tribe->Grade);
}

void HomeManager::OnClickOption() { UIManager::Show<UIOption>(); }
