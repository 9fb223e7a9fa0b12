#pragma once

#include <vector>

#include "world/buildings/Building.h"

class AvatarInst;

// The home of one side in a battle. It deals the tribe's warriors like cards from a deck. The player gets each card as
// a button, and decides when to send the warrior. The defenders send each warrior as soon as they have enough food.
class BuildingHomePK : public Building {
 public:
  static inline Event<int /*team*/, AvatarInst* /*next*/> OnBuildingHomePKUpdateNext;

 protected:
  void OnStartInBattle() override;
  void OnUpdateInBattle() override;

 private:
  using Warriors = std::vector<RecordPtr<AvatarInst>>;

  void OnBattleStart();
  Warriors ShuffledFormation(const TribeInst& tribe) const;
  void DealOpeningHand();
  bool GivePlayerNextCard();
  bool SendNextWarrior();
  void DrawNextWarrior();
  void TryUpdateNextWarrior();
  void OnTryCreateWarrior(AvatarInst& warrior);
  void OnChangeAutoBattle(bool is_hero, bool on);
  void MarkNextAutoCard() const;

  Warriors m_deck;
  Warriors m_drawn;         // drawn from the deck, but not sent to the battlefield yet
  Warriors m_player_cards;  // those of m_drawn that the player has as buttons, the oldest first
  RecordPtr<AvatarInst> m_next_warrior;
  bool m_deals_each_second = false;  // whether OnUpdateInBattle deals cards
};
