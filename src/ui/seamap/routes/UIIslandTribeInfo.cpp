#include "ui/seamap/routes/UIIslandTribeInfo.h"

#include "app/openers/DialogOpeners.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/common/Portraits.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/common/cards/UIHomeSkillBlock.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/routes/UIIslandItem.h"

COMPONENT(UIIslandTribeInfo)

namespace {

// The player can pay diamonds to skip the wait for a different opponent. The last second is free.
constexpr float FreeSeconds = 1;
// If the island's record is older than this number of seconds, it is requested again before the battle.
constexpr float MaxAgeBeforeBattle = 600;

}  // namespace

// Shows who holds the island, what the player gains by winning it, and when he can get a different opponent for free.
void UIIslandTribeInfo::Create(IslandInst& island) {
  m_island_inst = &island;
  const bool is_held = island.TargetID > 0;
  SetText(UILabelName, EscapeMarkup(island.TribeName));
  SetText(UILabelGrade, is_held ? island.TribeGrade : island.Grade);
  if (UIPriceBattle) UIPriceBattle->Create(island.GetBattlePrice());
  ShowChips(RewardList, island.Rewards());  // what the player gets once, for winning the battle
  // What the island pays to the player in each hour that he holds it.
  const IslandTributeData* tribute = island.CurIslandTributeData();
  SetShown(TributeReward, tribute != nullptr);
  if (tribute && TributeReward) TributeReward->Create({island.ProductID, tribute->ProduceCount});
  m_reset_countdown.Start(
      *this, [this] { return m_island_inst->GetResetIslandRemainTime(); },
      [this](int seconds) { SetResetButtonStatus(seconds); });
  ListenToReplies();
  // The record of the tribe that holds the island may not be loaded yet.
  if (!island.TargetTribe()) TribeMessages::SubmitGetTribeByID(island.TargetID);
  UpdateTargetTribe();
}

// When the tribe's record arrives, shows the tribe's warriors. When the island's record arrives, begins the battle if
// the player is already waiting for it.
void UIIslandTribeInfo::ListenToReplies() {
  Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe) {
    if (tribe.ID == m_island_inst->TargetID) UpdateTargetTribe();
  });
  Listen(TaskMessages::OnGetIslandsByTribeData, [this](const IslandInst& updated) {
    if (updated.ID != m_island_inst->ID || !m_wait_to_battle) return;
    m_wait_to_battle = false;
    BeginBattle();
  });
}

void UIIslandTribeInfo::Start() {
  MapPanel::Start();
  OnIslandTribeOpened(*this, true);
}

void UIIslandTribeInfo::Destroyed() {
  MapPanel::Destroyed();
  OnIslandTribeOpened(*this, false);
}

// Shows the warriors and the chief of the tribe that holds the island. If the client has not received the record of
// this tribe yet, only hides the chief's skill.
void UIIslandTribeInfo::UpdateTargetTribe() {
  SetShown(MyHeroSkillItem, false);
  const TribeInst* tribe = m_island_inst->TargetTribe();
  if (!tribe) return;
  ShowWarriors(*tribe);
  if (AvatarInst* chief = tribe->MasterAvatarInst()) ShowChiefAndSkill(*chief, tribe->CurFormationID);
}

// Shows the warriors of the tribe's current formation, and the sum of their battle points.
void UIIslandTribeInfo::ShowWarriors(const TribeInst& tribe) {
  std::vector<AvatarInst*> warriors;
  int points = 0;
  for (const PositionInst* position : tribe.GetGroupPositions(tribe.CurFormationID, AvatarType::Warrior)) {
    AvatarInst* warrior = position->MyAvatarInst();
    if (!warrior) continue;  // nobody stands there
    warriors.push_back(warrior);
    points = AddSaturating(points, warrior->TotalBattlePoint());
  }
  m_cards.Rebuild(PrefabUIAvatarItem, AvatarRoot, warriors, [this](UIAvatarItem& card, AvatarInst* warrior) {
    card.Create(/*owner=*/nullptr, /*owner_ui=*/this, warrior);
  });
  SetText(UILabelPoint, points);
}

// Shows the chief's portrait, and his skill for this formation.
void UIIslandTribeInfo::ShowChiefAndSkill(AvatarInst& chief, int formation_id) {
  ShowPortrait(UISpriteIcon, chief.ProtoID);
  const auto slot = static_cast<std::size_t>(formation_id);
  const bool has_skill = slot < chief.CurSkillIDs.size();
  if (!MyHeroSkillItem || !has_skill) return;
  SetShown(MyHeroSkillItem, true);
  MyHeroSkillItem->Create(&chief, chief.CurSkillIDs[slot]);
}

// --- attacking ---

// Attacks the tribe that holds the island. If data is missing or outdated, requests it from the server first.
void UIIslandTribeInfo::OnClickBattleTribe() {
  const float age = CommonManager::CompareDateTime(ToDate(m_island_inst->LastUpdateTimeOA));
  if (m_island_inst->TargetTribe() && age <= MaxAgeBeforeBattle) return BeginBattle();
  m_wait_to_battle = true;
  TaskMessages::SubmitGetIslandInstByTribeInst(m_island_inst->ID);
}

void UIIslandTribeInfo::BeginBattle() {
  CloseUI();
  TaskBoard().OnBeginIslandBattle(*m_island_inst);
}

// --- getting a different opponent ---

// Shows the button that asks for a different opponent. This is free after some time. Until then, it costs diamonds for
// the time that is left.
void UIIslandTribeInfo::SetResetButtonStatus(int seconds_left) {
  SetShown(UIBtnFreeReset, seconds_left <= 0);
  SetShown(UIBtnDiamondReset, seconds_left > 0);
  SetShown(UILabelRemainTime, seconds_left > 0);
  ShowTime(UILabelRemainTime, seconds_left);
  const int price = CommonManager::ConvertTimeToDiamond(static_cast<float>(seconds_left));
  if (UIPriceReset) UIPriceReset->CreateCost({CommonManager::DiamondProductID, price});
}

void UIIslandTribeInfo::OnClickResetPKTribe() {
  const float wait = m_island_inst->GetResetIslandRemainTime();
  ResetPKTribe(wait > FreeSeconds, CommonManager::ConvertTimeToDiamond(wait));
}

void UIIslandTribeInfo::OnClickResetPKTribe2() {
  constexpr int Diamonds = 100;
  ResetPKTribe(/*pays=*/true, Diamonds);
}

void UIIslandTribeInfo::ResetPKTribe(bool pays, int diamonds) {
  if (pays && SeaMap::MyTribe().Diamond < diamonds) return UIManager::ShowDiamondNotEnoughDialog();
  if (UIIslandItem* item = TaskBoard().FindIslandItem(m_island_inst->ID))
    item->RefreshPKTribe(pays ? IfTooEarly::PayDiamonds : IfTooEarly::Fail);
  CloseUI();
}
