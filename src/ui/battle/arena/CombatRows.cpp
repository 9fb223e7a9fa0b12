#include "ui/battle/arena/CombatRows.h"

#include "app/Common.h"
#include "app/openers/ArenaOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/widgets/UINums.h"
#include "app/widgets/UIPriceItem.h"
#include "battle/BattleInfo.h"
#include "data/rows/TribeRows.h"
#include "model/tasks/CombatReport.h"
#include "model/tasks/IslandInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BattleMessages.h"
#include "platform/ui/DisplayText.h"
#include "ui/battle/arena/UIChallengeBoard.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"

COMPONENT(UICombatRow)
COMPONENT(UICombatTips)
COMPONENT(UIMessageCombatItem)

namespace {

const char* SpriteOfOutcome(bool is_won) { return is_won ? "IconBGSmallGreen" : "IconBGSmallRed"; }
void ShowLoot(UIPriceItem& chip, const ProductStack& loot) { chip.Create(loot); }

}  // namespace

void UICombatRow::Bind(CombatInst& combat) {
  constexpr float TooShortToWatch = 15;  // seconds
  MyInst = &combat;
  SetText(UILabelDatetime, Common::GetTimeStringFromNow(combat.StartTime().AddSeconds(combat.TotalTime)));
  SetShown(UIBtnReplay, combat.TotalTime > TooShortToWatch);
}

bool UICombatRow::IsWon() const { return MyInst->AttackWin == MyInst->IsMine(); }

std::string UICombatRow::RivalName() const {
  const TribeData* pirates = PiratesOf(*MyInst);
  return pirates ? pirates->Name : DisplayName(MyInst->IsMine() ? MyInst->TargetTribeName : MyInst->MyTribeName);
}

std::string UICombatRow::Outcome() const {
  if (MyInst->IsMine()) return Texts::Get(IsWon() ? "AttackWin" : "AttackLost");
  return Common::GetCombatDefenseMessage(*MyInst, IsWon());
}

// The goods that the attacker has taken: none if the player has attacked and lost.
ProductStacks UICombatRow::Loot() const {
  if (!MyInst->IsMine()) return MyInst->GetTargetRewards();
  return IsWon() ? MyInst->GetAttackRewards() : ProductStacks();
}

void UICombatRow::ShowDefenceDiamonds(const Ref<Label>& label) const {
  SetShown(label, MyInst->DefenceDiamonds > 0);
  SetText(label, "+{0}", MyInst->DefenceDiamonds);
}

void UICombatRow::OnClickReplay() {
  if (!MyInst) return;
  std::vector<int> tribes{MyInst->TribeInstID};
  if (!PiratesOf(*MyInst)) tribes.push_back(MyInst->TargetTribeInstID);
  m_fetch.FetchMissing(std::move(tribes), [this] { BeginReplay(); });
}

void UICombatRow::BeginReplay() { BattleInfo::Instance().BeginCombatReplay(*MyInst); }

// If the attacker has taken an island, shows it on the sea map. Otherwise opens the panel for an arena battle against
// the attacker.
void UICombatRow::OnClickRevenge() {
  if (!MyInst) return;
  if (IsIslandLost()) return LeadToLostIsland();
  if (!UIChallengeBoard::CanChallenge()) return;
  const int attacker = MyInst->TribeInstID;  // copied, as the record may change before the client receives the tribe
  m_fetch.FetchWhole({attacker}, [attacker] { UIManager::ShowUIPKTargetInfo(*TribeInfo::GetInst(attacker)); });
}

bool UICombatRow::IsIslandLost() const {
  return !IsWon() && MyInst->MyType() == CombatType::Island && !MyInst->IsPVP();
}

// Opens the sea map at the island that the player has lost.
void UICombatRow::LeadToLostIsland() const {
  const CombatInst& report = *MyInst;
  const TribeInst& own_tribe = SeaMap::MyTribe();
  const auto is_in_report = [&report](const IslandInst& each) { return each.ID == report.BindID; };
  const auto is_held_by_attacker = [&report](const IslandInst& each) { return each.TargetID == report.TribeInstID; };
  const IslandInst* island = own_tribe.FindChild<IslandInst>(is_in_report);
  // If the island in the report is not found, chooses an island that the attacker holds.
  if (!island) island = own_tribe.FindChild<IslandInst>(is_held_by_attacker);
  UIManager::CloseMessageList();
  UITaskBoard::LeadToIsland(island ? island->ID : 0);  // 0: only opens the map
}

// --- UICombatTips: a report in the list of attacks (UICombatList) ---

// Shows the report. If it is new, it is marked as read, here and on the server.
void UICombatTips::Create(CombatInst& combat) {
  Bind(combat);
  UpdateStatus();
  SetShown(NewMark, IsNews(combat));
  if (!IsNews(combat) || !CanSend()) return;
  combat.DoCheckInfo();
  BattleMessages::SubmitDoCheckCombatInfo(combat.ID);
  OnCombatChecked(combat);
}

// Shows the opponent, the outcome, the goods that the attacker has taken, and the diamonds that the defender can still
// claim.
void UICombatTips::UpdateStatus() {
  const CombatInst& combat = *MyInst;
  SetText(UILabelEnermyName, RivalName());
  SetText(UILabelTitle, Outcome());
  SetSprite(UISpriteResult, SpriteOfOutcome(IsWon()));
  SetShown(RewardRoot, combat.DefenceDiamonds > 0);
  ShowDefenceDiamonds(UILabelDiamonds);
  SetShown(UIBtnRevenge, !combat.IsMine());
  m_resource_obj_list.Rebuild(PrefabResourceItem, ResourceRoot, Loot(), ShowLoot);
  SetShown(ResourceRoot, !m_resource_obj_list.empty());
}

// Claims the diamonds that the player gets for the defence, and shows them as a reward when the server has confirmed
// the claim. Listeners are notified of the tap at once.
void UICombatTips::OnClickGetReward() {
  if (!MyInst || !CanSend()) return;
  const ProductStacks rewards = MyInst->GetDefenceRewards();
  if (!rewards.empty()) {
    BattleMessages::SubmitGetCombatInstDefenceRewards(MyInst->ID).OnConfirmed([rewards] {
      UIManager::ShowPopGetReward(rewards);
    });
  }
  UpdateStatus();
  OnGetCombatReward(*MyInst);
}

void UICombatTips::BeginReplay() {
  Object().Destroy();
  UIManager::CloseMessageList();
  UICombatRow::BeginReplay();
}

// --- UIMessageCombatItem: a short report, for example in the list of messages ---

// Shows the opponent, the outcome, and the goods that the player has won or lost.
void UIMessageCombatItem::Create(CombatInst& combat) {
  constexpr float IconWidth = 120;
  Bind(combat);
  SetText(UILabelName, RivalName());
  SetText(UILabelMessage, Outcome());
  SetSprite(UISpriteBG, SpriteOfOutcome(IsWon()));

  m_goods.Rebuild(PrefabPriceItem, RewardRoot, Loot(), ShowLoot);
  for (std::size_t i = 0; i < m_goods.size(); ++i) m_goods[i]->Object().Position.x = IconWidth * static_cast<float>(i);
  SetText(UILabelRewardTitle, Texts::Get(IsWon() ? "GetReward" : "LoseResource"));
  SetShown(UILabelRewardTitle, !m_goods.empty());
  ShowDefenceDiamonds(UILabelDefenceDiamonds);
  if (UINumsCount) UINumsCount->UpdateNums(IsNews(combat) ? 1 : 0);  // 0 hides the badge
}

void UIMessageCombatItem::OnClick() {
  OnClickCombatItem(*this);
  if (UINumsCount) UINumsCount->UpdateNums(0);
}
