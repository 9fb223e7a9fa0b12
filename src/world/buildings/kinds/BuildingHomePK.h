#pragma once

#include <vector>

#include "world/buildings/Building.h"

class AvatarInst;

// The home of one side in a battle. It deals the warriors of the tribe's formation like cards from a deck. The player
// gets them as buttons, and decides when to send them. The other side sends each warrior as soon as its hero has enough
// food. A warrior that was sent goes to the bottom of the deck.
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
  void DealNext();
  void DrawNextWarrior();
  void TryUpdateNextWarrior();
  void OnTryCreateWarrior(AvatarInst& warrior);
  void OnChangeAutoBattle(bool is_hero, bool on);
  void PointAtOldestCard() const;

  Warriors m_warrior_list;       // the deck
  Warriors m_wait_avatarinsts;   // drawn from the deck, but not sent yet
  Warriors m_wait_warrior_list;  // those of m_wait_avatarinsts that the player has as buttons, the oldest first
  RecordPtr<AvatarInst> m_next_warrior_inst;
  bool m_initialed = false;  // whether the first cards have been dealt
};
