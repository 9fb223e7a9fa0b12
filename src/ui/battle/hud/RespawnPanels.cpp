#include "ui/battle/hud/RespawnPanels.h"

#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/missions/PlayerInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/ActivityMessages.h"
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
  Listen(BattleManager::OnChangeBattleStatus, [this](BattleStage stage) {
    if (stage == BattleStage::Over) OnClickBtnClose();
  });
  const CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  if (combat && UIPriceItemRespawn) UIPriceItemRespawn->CreateCost(combat->GetHeroRespawnResource(), true);
  OnUIHeroRespawnOpened(*this, true, false);
}

void UIHeroRespawn::Step(float seconds) {
  if (m_count_down < 0) return OnClickBtnClose();
  SetText(UILabelCountdown, FloorToInt(m_count_down));
  m_count_down -= seconds;
}

void UIHeroRespawn::OnClickRespawn() {
  const CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  if (!combat) return;
  const ProductStack price = combat->GetHeroRespawnResource();
  if (AccountInfo::MyStock(price.ProtoID) < price.Count) Warn("NotEnoughProduct", Cards::ProductName(price.ProtoID));
}

void UIHeroRespawn::OnClickBtnClose() {
  OnUIHeroRespawnOpened(*this, false, false);
  Object().Destroy();
}
