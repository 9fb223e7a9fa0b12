#include "world/buildings/kinds/BuildingHomePK.h"

#include <algorithm>

#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Random.h"
#include "scene/avatars/Avatar.h"

COMPONENT(BuildingHomePK)

namespace {

constexpr int HandSize = 4;

bool RemoveFrom(std::vector<RecordPtr<AvatarInst>>& warriors, const AvatarInst& warrior) {
  return std::erase_if(warriors, [&](const RecordPtr<AvatarInst>& each) { return each == &warrior; }) > 0;
}

}  // namespace

void BuildingHomePK::OnStartInBattle() {
  Building::OnStartInBattle();
  Listen(BattleManager::OnBattleStart, &BuildingHomePK::OnBattleStart);
  Listen(BattleManager::OnChangeAutoBattle, &BuildingHomePK::OnChangeAutoBattle);
  Listen(BattleManager::OnTryCreateWarrior, &BuildingHomePK::OnTryCreateWarrior);
}

// Shuffles the deck and deals the first cards. There is no deck if the level brings its own fighters.
void BuildingHomePK::OnBattleStart() {
  BattleManager& battle = *BattleManager::Instance;
  const TribeInst* tribe = battle.TribeInstList[Team];
  // If heroes fight on the field, the battle itself creates a button for each warrior.
  if (!tribe || battle.ShowHero) return;
  const bool has_fixed_fighters = BattleInfo::Instance().SceneID > 0;
  if (has_fixed_fighters) {
    if (Team != AttackingTeam) return;
    for (AvatarInst* each : battle.FighterInstList[AttackingTeam]) battle.CreateAvatarIcon(each);
    return;
  }
  m_wait_avatarinsts.clear();
  m_wait_warrior_list.clear();
  m_warrior_list = ShuffledFormation(*tribe);
  m_initialed = Team != AttackingTeam;
  if (Team == AttackingTeam) {
    DealOpeningHand();
  } else {
    DrawNextWarrior();
  }
}

// The warriors of the tribe's present formation, in random order.
BuildingHomePK::Warriors BuildingHomePK::ShuffledFormation(const TribeInst& tribe) const {
  Warriors deck;
  int seed = CommonManager::CurDateTime().Millisecond();
  for (const PositionInst* seat : tribe.GetGroupPositions(tribe.CurFormationID, AvatarType::Warrior)) {
    AvatarInst* warrior = seat->MyAvatarInst();
    const int place = Random(seed++).Next(0, static_cast<int>(deck.size()) + 1);
    if (warrior && warrior->MyType() == AvatarType::Warrior) deck.insert(deck.begin() + place, warrior);
  }
  return deck;
}

// Gives the player the first cards as buttons, one after the other, and then shows which warrior comes next.
void BuildingHomePK::DealOpeningHand() {
  constexpr float SecondsPerCard = 0.25f;
  const int count = std::min(static_cast<int>(m_warrior_list.size()), HandSize);
  BattleManager::Instance->InitialFighterSlots(count);
  for (int card = 1; card <= count; ++card) {
    DrawNextWarrior();
    m_wait_warrior_list.push_back(m_next_warrior_inst);
    After(SecondsPerCard * static_cast<float>(card), [this, warrior = m_next_warrior_inst, is_last = card == count] {
      BattleManager::Instance->CreateAvatarIcon(warrior);
      if (!is_last) return;
      m_initialed = true;  // from now on, OnUpdateInBattle deals the cards
      TryUpdateNextWarrior();
      PointAtOldestCard();
    });
  }
}

// Takes the next warrior from the deck. There is none if the deck is empty.
void BuildingHomePK::DrawNextWarrior() {
  m_next_warrior_inst = m_warrior_list.empty() ? nullptr : m_warrior_list.front();
  if (!m_next_warrior_inst) return;
  m_warrior_list.erase(m_warrior_list.begin());
  m_wait_avatarinsts.push_back(m_next_warrior_inst);
}

// Takes the next warrior from the deck, and notifies listeners, which show him to the player.
void BuildingHomePK::TryUpdateNextWarrior() {
  DrawNextWarrior();
  OnBuildingHomePKUpdateNext(Team, m_next_warrior_inst);
}

// A warrior was sent to the field: puts him back at the bottom of the deck.
void BuildingHomePK::OnTryCreateWarrior(AvatarInst& warrior) {
  if (!RemoveFrom(m_wait_avatarinsts, warrior)) return;
  RemoveFrom(m_wait_warrior_list, warrior);
  m_warrior_list.emplace_back(&warrior);
  if (!m_next_warrior_inst) TryUpdateNextWarrior();
}

// Once a second: deals the next card. If warriors are sent automatically, also sends the one whose card was dealt
// first.
void BuildingHomePK::OnUpdateInBattle() {
  Building::OnUpdateInBattle();
  BattleManager& battle = *BattleManager::Instance;
  if (!m_initialed || !battle.IsFighting() || !battle.HeroAvatarList[Team]) return;
  if (m_next_warrior_inst) DealNext();
  if (!battle.AutoBattleWarrior() || m_wait_warrior_list.empty()) return;
  battle.PressFighterIcon(*m_wait_warrior_list.front());
  PointAtOldestCard();
}

// Gives the next warrior to the player as a button. On the other side, sends him to the field if there is enough food.
void BuildingHomePK::DealNext() {
  BattleManager& battle = *BattleManager::Instance;
  AvatarInst* next = m_next_warrior_inst;
  if (Team == AttackingTeam) {
    const bool has_free_slot = battle.CreateAvatarIcon(next) != nullptr;
    if (!has_free_slot) return;
    m_wait_warrior_list.emplace_back(next);
  } else {
    if (battle.HeroAvatarList[DefendingTeam]->CurFood() < static_cast<float>(next->CurCost())) return;
    battle.TryCreateWarriorByResources(next, {.Team = Team, .CostsFood = true, .BindBuildingID = GameBehaviorID});
    OnTryCreateWarrior(*next);  // back into the deck, even if the battle could not create him
  }
  TryUpdateNextWarrior();
}

void BuildingHomePK::OnChangeAutoBattle(bool is_hero, bool on) {
  if (Team != AttackingTeam || is_hero) return;
  if (on) return PointAtOldestCard();
  BattleManager::Instance->ClearIndicateFighterIcon();
}

// While warriors are sent automatically, marks the one that comes next.
void BuildingHomePK::PointAtOldestCard() const {
  BattleManager& battle = *BattleManager::Instance;
  if (battle.AutoBattleWarrior() && !m_wait_warrior_list.empty()) {
    battle.IndicateNextFighterIcon(*m_wait_warrior_list.front());
  }
}
