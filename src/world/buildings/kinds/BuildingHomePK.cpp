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

constexpr int CardsInHand = 4;

bool TakeOut(std::vector<RecordPtr<AvatarInst>>& warriors, const AvatarInst& warrior) {
  return std::erase_if(warriors, [&](const RecordPtr<AvatarInst>& each) { return each == &warrior; }) > 0;
}

}  // namespace

void BuildingHomePK::OnStartInBattle() {
  Building::OnStartInBattle();
  Listen(BattleManager::OnBattleStart, &BuildingHomePK::OnBattleStart);
  Listen(BattleManager::OnChangeAutoBattle, &BuildingHomePK::OnChangeAutoBattle);
  Listen(BattleManager::OnTryCreateWarrior, &BuildingHomePK::OnTryCreateWarrior);
}

void BuildingHomePK::OnBattleStart() {
  BattleManager& battle = *BattleManager::Instance;
  const TribeInst* tribe = battle.TribeInstList[Team];
  if (!tribe || battle.ShowHero) return;  // where heroes walk on the field, the battle gives each warrior a button
  if (BattleInfo::Instance().SceneID > 0) {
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
    TryUpdateNextWarrior(false);
  }
}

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

void BuildingHomePK::DealOpeningHand() {
  constexpr float TimeForCard = 0.25f;
  const int count = std::min(static_cast<int>(m_warrior_list.size()), CardsInHand);
  BattleManager::Instance->InitialFighterSlots(count);
  for (int card = 1; card <= count; ++card) {
    TryUpdateNextWarrior(false);
    m_wait_warrior_list.push_back(m_next_warrior_inst);
    After(TimeForCard * static_cast<float>(card), [this, warrior = m_next_warrior_inst, is_last = card == count] {
      BattleManager::Instance->CreateAvatarIcon(warrior);
      if (!is_last) return;
      m_initialed = true;
      TryUpdateNextWarrior(true);
      PointAtOldestCard();
    });
  }
}

void BuildingHomePK::TryUpdateNextWarrior(bool tell) {
  m_next_warrior_inst = m_warrior_list.empty() ? nullptr : m_warrior_list.front();
  if (m_next_warrior_inst) {
    m_warrior_list.erase(m_warrior_list.begin());
    m_wait_avatarinsts.push_back(m_next_warrior_inst);
  }
  if (tell) OnBuildingHomePKUpdateNext(Team, m_next_warrior_inst);
}

void BuildingHomePK::OnTryCreateWarrior(AvatarInst& warrior) {
  if (!TakeOut(m_wait_avatarinsts, warrior)) return;
  TakeOut(m_wait_warrior_list, warrior);
  m_warrior_list.emplace_back(&warrior);
  if (!m_next_warrior_inst) TryUpdateNextWarrior(true);
}

void BuildingHomePK::OnUpdateInBattle() {
  Building::OnUpdateInBattle();
  BattleManager& battle = *BattleManager::Instance;
  if (!m_initialed || !battle.IsFighting() || !battle.HeroAvatarList[Team]) return;
  if (m_next_warrior_inst) DealNext();
  if (!battle.AutoBattleWarrior() || m_wait_warrior_list.empty()) return;
  battle.PressFighterIcon(*m_wait_warrior_list.front());
  PointAtOldestCard();
}

void BuildingHomePK::DealNext() {
  BattleManager& battle = *BattleManager::Instance;
  AvatarInst* next = m_next_warrior_inst;
  if (Team == AttackingTeam) {
    if (!battle.CreateAvatarIcon(next)) return;  // no slot is free
    m_wait_warrior_list.emplace_back(next);
  } else {
    if (battle.HeroAvatarList[DefendingTeam]->CurFood() < static_cast<float>(next->CurCost())) return;
    battle.TryCreateWarriorByResources(next, {.Team = Team, .CostsFood = true, .BindBuildingID = GameBehaviorID});
    OnTryCreateWarrior(*next);  // under the deck, also when the battle had no use for him
  }
  TryUpdateNextWarrior(true);
}

void BuildingHomePK::OnChangeAutoBattle(bool is_hero, bool on) {
  if (Team != AttackingTeam || is_hero) return;
  if (on) return PointAtOldestCard();
  BattleManager::Instance->ClearIndicateFighterIcon();
}

void BuildingHomePK::PointAtOldestCard() const {
  BattleManager& battle = *BattleManager::Instance;
  if (battle.AutoBattleWarrior() && !m_wait_warrior_list.empty()) {
    battle.IndicateNextFighterIcon(*m_wait_warrior_list.front());
  }
}
