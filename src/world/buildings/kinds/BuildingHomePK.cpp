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

// Shuffles the tribe's warriors like a deck of cards, and begins to draw.
void BuildingHomePK::OnBattleStart() {
  BattleManager& battle = *BattleManager::Instance;
  const TribeInst* tribe = battle.TribeInstList[Team];
  // Does nothing if heroes fight on the field, because BattleManager deals the cards then.
  if (!tribe || battle.DoHeroesWalkOnField()) return;
  const bool has_fixed_fighters = BattleInfo::Instance().SceneID > 0;  // there is no deck then
  if (has_fixed_fighters) {
    if (Team != AttackingTeam) return;
    for (AvatarInst* each : battle.FighterInstList[AttackingTeam]) battle.CreateAvatarIcon(each);
    return;
  }
  m_drawn.clear();  // warriors that are no longer in the deck, but not on the field yet
  m_player_cards.clear();
  m_deck = ShuffledFormation(*tribe);
  const bool is_players_side = Team == AttackingTeam;
  m_deals_each_second = !is_players_side;  // for the player's side, DealOpeningHand sets it later
  if (is_players_side) {
    DealOpeningHand();
  } else {
    DrawNextWarrior();
  }
}

// The warriors of the tribe's present formation, in random order.
BuildingHomePK::Warriors BuildingHomePK::ShuffledFormation(const TribeInst& tribe) const {
  Warriors deck;
  int seed = CommonManager::CurDateTime().Millisecond();
  for (const PositionInst* position : tribe.GetGroupPositions(tribe.CurFormationID, AvatarType::Warrior)) {
    AvatarInst* warrior = position->MyAvatarInst();
    const int random_place = Random(seed).Next(0, static_cast<int>(deck.size()) + 1);
    ++seed;
    if (warrior && warrior->MyType() == AvatarType::Warrior) deck.insert(deck.begin() + random_place, warrior);
  }
  return deck;
}

// Gives the player a button for each of his first warriors, one after the other. Then shows which warrior comes next.
void BuildingHomePK::DealOpeningHand() {
  constexpr float SecondsPerCard = 0.25f;
  const int count = std::min(static_cast<int>(m_deck.size()), HandSize);
  BattleManager::Instance->InitialFighterSlots(count);
  for (int card = 1; card <= count; ++card) {
    DrawNextWarrior();
    m_player_cards.push_back(m_next_warrior);
    After(SecondsPerCard * static_cast<float>(card), [this, warrior = m_next_warrior, is_last = card == count] {
      BattleManager::Instance->CreateAvatarIcon(warrior);
      if (!is_last) return;
      m_deals_each_second = true;  // see OnUpdateInBattle
      TryUpdateNextWarrior();
      MarkNextAutoCard();
    });
  }
}

// Takes the next warrior from the deck. There is none if the deck is empty.
void BuildingHomePK::DrawNextWarrior() {
  m_next_warrior = m_deck.empty() ? nullptr : m_deck.front();
  if (!m_next_warrior) return;
  m_deck.erase(m_deck.begin());
  m_drawn.push_back(m_next_warrior);
}

// Takes the next warrior from the deck, and notifies listeners, which show him to the player.
void BuildingHomePK::TryUpdateNextWarrior() {
  DrawNextWarrior();
  OnBuildingHomePKUpdateNext(Team, m_next_warrior);
}

// A warrior was sent to the field: puts him back at the bottom of the deck.
void BuildingHomePK::OnTryCreateWarrior(AvatarInst& warrior) {
  if (!RemoveFrom(m_drawn, warrior)) return;
  RemoveFrom(m_player_cards, warrior);
  m_deck.emplace_back(&warrior);
  if (!m_next_warrior) TryUpdateNextWarrior();
}

// Called once a second: tries to give the player a card for his next warrior, or to send the defenders' next warrior
// into the battle. In automatic play, also presses the player's oldest card.
void BuildingHomePK::OnUpdateInBattle() {
  Building::OnUpdateInBattle();
  BattleManager& battle = *BattleManager::Instance;
  if (!m_deals_each_second || !battle.IsFighting() || !battle.HeroAvatarList[Team]) return;
  if (m_next_warrior) {
    const bool was_dealt = Team == AttackingTeam ? GivePlayerNextCard() : SendNextWarrior();
    if (was_dealt) TryUpdateNextWarrior();
  }
  if (!battle.AutoBattleWarrior() || m_player_cards.empty()) return;
  battle.PressFighterIcon(*m_player_cards.front());
  MarkNextAutoCard();
}

// Gives the player a button with which he can send the next warrior into the battle. Returns false if there is no free
// place for a button.
bool BuildingHomePK::GivePlayerNextCard() {
  const bool has_free_slot = BattleManager::Instance->CreateAvatarIcon(m_next_warrior) != nullptr;
  if (has_free_slot) m_player_cards.push_back(m_next_warrior);
  return has_free_slot;
}

// Sends the defenders' next warrior to the field. Returns false if the defenders' hero has too little food.
bool BuildingHomePK::SendNextWarrior() {
  BattleManager& battle = *BattleManager::Instance;
  AvatarInst* next = m_next_warrior;
  const bool has_enough_food = battle.HeroAvatarList[DefendingTeam]->CurFood() >= static_cast<float>(next->CurCost());
  if (!has_enough_food) return false;
  battle.TryCreateWarriorByResources(next, {.Team = Team, .CostsFood = true, .BindBuildingID = GameBehaviorID});
  // If he could not be sent, puts him back into the deck. Otherwise, the event OnTryCreateWarrior has done that.
  OnTryCreateWarrior(*next);
  return true;
}

void BuildingHomePK::OnChangeAutoBattle(bool is_hero, bool on) {
  if (Team != AttackingTeam || is_hero) return;
  if (on) return MarkNextAutoCard();
  BattleManager::Instance->ClearIndicateFighterIcon();
}

// While warriors are sent automatically, marks the card that is used next.
void BuildingHomePK::MarkNextAutoCard() const {
  BattleManager& battle = *BattleManager::Instance;
  if (battle.AutoBattleWarrior() && !m_player_cards.empty()) {
    battle.IndicateNextFighterIcon(*m_player_cards.front());
  }
}
