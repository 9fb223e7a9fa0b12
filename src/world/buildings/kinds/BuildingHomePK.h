#pragma once

#include <vector>

#include "world/buildings/Building.h"

class AvatarInst;

// The home of a side in battle. It deals the warriors of its tribe's formation like cards: to the player as buttons, to
// the other side as soon as its hero can feed them. A warrior that was sent goes under the deck.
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
  void TryUpdateNextWarrior(bool tell);
  void OnTryCreateWarrior(AvatarInst& warrior);
  void OnChangeAutoBattle(bool is_hero, bool on);
  void PointAtOldestCard() const;

  Warriors m_warrior_list;       // the deck
  Warriors m_wait_avatarinsts;   // taken from it, and not yet sent
  Warriors m_wait_warrior_list;  // those of them that are buttons, the oldest first
  RecordPtr<AvatarInst> m_next_warrior_inst;
  bool m_initialed = false;  // the opening hand lies on the table
};
