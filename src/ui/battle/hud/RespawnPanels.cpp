#include "ui/battle/hud/RespawnPanels.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/Opened.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/missions/PlayerInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "platform/scene/Engine.h"
#include "scene/avatars/Avatar.h"
#include "ui/common/Portraits.h"
#include "ui/common/cards/CardRules.h"

COMPONENT(UIWorldBossSpawn)
COMPONENT(UIHeroRespawn)

void UIWorldBossSpawn::Create(PlayerInst& player) {
  m_player_inst = &player;
  m_cur_countdown = player.RemainSpawnTime();
  UpdateLabels();
  Every(1, &UIWorldBossSpawn::Tick);
  Listen(ActivityMessages::OnPlayerActionData, [this](int, PlayerAction action, bool ok) {
    if (action == PlayerAction::Respawn && ok) Object().Destroy();
  });
  Listen(BattleManager::OnChangeBattleStatus, [this](BattleStage stage) {
    if (stage == BattleStage::Over) Object().Destroy();
  });
}

void UIWorldBossSpawn::Tick() {
  if (m_respawning) return;
  m_cur_countdown = std::max(m_cur_countdown - 1, 0.0f);
  if (m_cur_countdown == 0 && CanSend()) Respawn(false);
  UpdateLabels();
}

void UIWorldBossSpawn::UpdateLabels() {
  const int price = m_player_inst->GetRespawnDiamonds();
  SetText(UILabelCountdown, CeilToInt(m_cur_countdown));
  SetText(UILabelDiamonds, price);
  SetColor(UILabelDiamonds,
           AccountInfo::MyStock(CommonManager::DiamondProductID) < price ? Palette::Coral : Palette::White);
}

// The entry lives again after the first try, and would refuse a second that the server's refusal calls for.
bool UIWorldBossSpawn::Respawn(bool is_paid) {
  m_is_granted = m_is_granted || m_player_inst->DoPlayerAction(PlayerAction::Respawn, is_paid);
  if (!m_is_granted) return false;
  m_respawning = ActivityMessages::SubmitDoPlayerAction(m_player_inst->ActivityInstID, PlayerAction::Respawn, is_paid);
  return true;
}

void UIWorldBossSpawn::OnClickSkip() {
  if (m_cur_countdown > 0 && !m_respawning && CanSend() && !Respawn(true)) Warn("NotEnoughDiamond");
}

void UIWorldBossSpawn::OnClickQuit() {
  Object().Destroy();
  if (BattleManager::Instance) BattleManager::Instance->DoQuit();
}

void UIHeroRespawn::Start() {
  Common::ShowMask(Object());
  Opened::Add(*this, [] {});  // only a button of its own gives up the fight
  Listen(BattleManager::OnChangeBattleStatus, [this](BattleStage stage) {
    if (stage == BattleStage::Over) OnClickBtnClose();
  });
  Listen(Avatar::OnAvatarSpawn, [this](Avatar& avatar) {
    if (avatar.Team == AttackingTeam && avatar.IsHero()) Close(true);
  });
  Listen(Requests::OnRequestFailed, [this](NetProtocol id) {
    if (id != NetProtocol::EVENT_MGS_CREATE_ACTIONINST) return;
    m_is_asked = false;
    StopWaiting();
  });
  m_hold.Begin();
  m_avatar_inst = BattleManager::Instance->CurHeroInstList[AttackingTeam];
  if (m_avatar_inst) ShowPortrait(UISpriteHero, m_avatar_inst->ProtoID);
  if (UIPriceItemRespawn) {
    UIPriceItemRespawn->CreateCost(BattleInfo::Instance().CurCombatInst->GetHeroRespawnResource(), false);
  }
  OnUIHeroRespawnOpened(*this, true, false);
}

void UIHeroRespawn::Destroyed() { Common::CloseMask(Object()); }

// He comes with the server's answer, however late that is. Who has paid and has to ask again pays no second time.
void UIHeroRespawn::OnClickRespawn() {
  const CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  if (!combat || !m_avatar_inst || !CanSend()) return;
  if (!m_is_asked &&
      !BattleInfo::Instance().AddPlayerAction(ActionType::HeroRespawn, 0, m_avatar_inst->ID, 0, 0, 0, {}))
    return Warn("NotEnoughProduct", Cards::ProductName(combat->GetHeroRespawnResource().ProtoID));
  m_is_asked = true;
  if (UIPriceItemRespawn) UIPriceItemRespawn->CreateCost({CommonManager::DiamondProductID, 0}, false);
  WaitForServer();
}

// In the name of the scene, as nobody else may cover a fight. A server that is silent for long does not keep the player
// from giving up.
void UIHeroRespawn::WaitForServer() {
  constexpr float Longest = 8;  // seconds of real time, also in a fast fight
  CommonNetwork::ShowConnecting(*BattleManager::Instance);
  m_end_of_wait = After(Longest * Engine::TimeScale, [this] {
    StopWaiting();
    Warn("NoAnswerFromServer");
  });
}

void UIHeroRespawn::StopWaiting() {
  m_end_of_wait.Cancel();
  CommonNetwork::CloseConnecting(*BattleManager::Instance);
}

void UIHeroRespawn::Close(bool respawn) {
  StopWaiting();
  m_hold.End();  // now, as the camera follows nobody in a pause
  OnUIHeroRespawnOpened(*this, false, respawn);
  Object().Destroy();
}
