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

// Shows how many seconds are left until the player's dead hero comes back to life.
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

// Counts down the seconds until the hero returns. At 0, requests his return, which is free then.
void UIWorldBossSpawn::Tick() {
  if (m_respawning) return;
  m_cur_countdown = std::max(m_cur_countdown - 1, 0.0f);
  if (m_cur_countdown == 0 && CanSend()) Respawn(Payment::None);
  UpdateLabels();
}

void UIWorldBossSpawn::UpdateLabels() {
  const int price = m_player_inst->GetRespawnDiamonds();
  SetText(UILabelCountdown, CeilToInt(m_cur_countdown));
  SetText(UILabelDiamonds, price);
  SetColor(UILabelDiamonds,
           AccountInfo::MyStock(CommonManager::DiamondProductID) < price ? Palette::Coral : Palette::White);
}

// Asks the server to revive the hero. Returns false if it is too early and the player has not paid.
bool UIWorldBossSpawn::Respawn(Payment payment) {
  const bool is_paid = payment == Payment::Diamonds;
  if (!m_is_applied) m_is_applied = m_player_inst->DoPlayerAction(PlayerAction::Respawn, is_paid);
  if (!m_is_applied) return false;
  m_respawning = ActivityMessages::SubmitDoPlayerAction(m_player_inst->ActivityInstID, PlayerAction::Respawn, is_paid);
  return true;
}

void UIWorldBossSpawn::OnClickSkip() {
  if (m_cur_countdown <= 0 || m_respawning || !CanSend()) return;
  const bool is_paid = Respawn(Payment::Diamonds);
  if (!is_paid) Warn("NotEnoughDiamond");
}

void UIWorldBossSpawn::OnClickQuit() {
  Object().Destroy();
  if (BattleManager::Instance) BattleManager::Instance->DoQuit();
}

// Pauses the battle and shows the hero and the price of his return. The panel closes when the hero returns, when the
// player gives him up, or when the battle ends.
void UIHeroRespawn::Start() {
  Common::ShowMask(Object());
  Opened::Add(*this, [] {});  // the Back key does nothing here: it must not give up the battle
  Listen(BattleManager::OnChangeBattleStatus, [this](BattleStage stage) {
    if (stage == BattleStage::Over) OnClickBtnClose();  // closes the panel as if the player had declined
  });
  Listen(Avatar::OnAvatarSpawn, [this](Avatar& avatar) {
    if (avatar.Team == AttackingTeam && avatar.IsHero()) Close(/*respawn=*/true);
  });
  Listen(Requests::OnRequestFailed, [this](NetProtocol id) {
    const bool is_payment = id == NetProtocol::EVENT_MGS_CREATE_ACTIONINST;  // sent by BattleInfo::PayForRespawn
    if (!is_payment) return;
    m_is_paid = false;
    StopWaiting();
  });
  m_pause.Begin();
  m_avatar_inst = BattleManager::Instance->CurHeroInstList[AttackingTeam];
  if (m_avatar_inst) ShowPortrait(UISpriteHero, m_avatar_inst->ProtoID);
  if (UIPriceItemRespawn) {
    UIPriceItemRespawn->CreateCost(BattleInfo::Instance().CurCombatInst->GetHeroRespawnResource());
  }
  OnUIHeroRespawnOpened(*this, /*opened=*/true, /*respawn=*/false);
}

void UIHeroRespawn::Destroyed() { Common::CloseMask(Object()); }

// Pays for the hero's return and waits for the server. After a timeout the player can tap again to wait longer, without
// paying a second time.
void UIHeroRespawn::OnClickRespawn() {
  const CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  if (!combat || !m_avatar_inst || !CanSend()) return;
  if (!m_is_paid) m_is_paid = BattleInfo::Instance().PayForRespawn(*m_avatar_inst);
  if (!m_is_paid) {
    Warn("NotEnoughProduct", Cards::ProductName(combat->GetHeroRespawnResource().ProtoID));
    return;
  }
  const ProductStack nothing{CommonManager::DiamondProductID, 0};
  if (UIPriceItemRespawn) UIPriceItemRespawn->CreateCost(nothing);  // another tap is free
  WaitForServer();
}

// Covers the screen until the server has answered the payment, but for some seconds at most.
void UIHeroRespawn::WaitForServer() {
  constexpr float Timeout = 8;  // seconds of real time; After() counts game time, which runs faster at double speed
  // With any other argument, ShowConnecting does not cover the screen during a battle.
  CommonNetwork::ShowConnecting(*BattleManager::Instance);
  m_timeout = After(Timeout * Engine::TimeScale, [this] {
    StopWaiting();
    Warn("NoAnswerFromServer");
  });
}

void UIHeroRespawn::StopWaiting() {
  m_timeout.Cancel();
  CommonNetwork::CloseConnecting(*BattleManager::Instance);
}

void UIHeroRespawn::Close(bool respawn) {
  StopWaiting();
  m_pause.End();
  OnUIHeroRespawnOpened(*this, /*opened=*/false, respawn);
  Object().Destroy();
}
