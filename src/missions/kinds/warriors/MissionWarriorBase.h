#pragma once

#include <functional>

#include "missions/kinds/GuidedMission.h"
#include "model/avatars/AvatarInst.h"
#include "ui/avatars/warriors/UIWarriorUpgrade.h"
#include "ui/battle/prepare/UIBattleGroup.h"

class UIPopSelectAvatar;

// Base of the kinds that are about a warrior, the target, or about any. The hand leads to the formation panel, to his
// card there, and to his own panel, where each kind has its button.
class MissionWarriorBase : public GuidedMission {
 public:
  void Create(MissionInst& inst) override;
  void UpdateIndicator() override;

  bool IndicateClose = true;  // a step of the tutorial ends only when the player has left these panels

 protected:
  using AvatarTest = std::function<bool(const AvatarInst&)>;

  void Created() override;
  void DoFinishMission() override;

  // The warrior's panel has opened, or shows another warrior or view. A mission that guides hears only of those whom it
  // is about. This one hands on the target's panel only.
  virtual void OnUIWarriorUpgradeOpened(UIWarriorUpgrade& panel);
  virtual void OnMyUIWarriorUpgradeOpen(UIWarriorUpgrade&) {}
  virtual void OnUIWarriorUpgradeClosed();
  void PointOnInPanel();  // after a deed there
  virtual void OnUIBattleGroupOpened(UIBattleGroup& panel);
  virtual Button* ChoiceOnCard(const UIPopSelectAvatar& choice) const;

  const AvatarData* TargetAvatarData() const;
  AvatarInst* TargetAvatarInst() const;
  bool IsTargetKind(int proto_id) const { return !TargetAvatarData() || TargetID() == proto_id; }
  bool IsOwn(const AvatarInst* avatar) const;                          // one of the tribe, and no preview
  bool HasAvatarWho(const AvatarTest& test) const;                     // among those whom the mission is about
  int Highest(const std::function<int(const AvatarInst&)>& of) const;  // of them; 0 without one
  // Such a mission counts deeds. All others ask for a grade, a level or stars.
  bool CountsEachTime() const;

  static Button* GroupButtonOfChapter();
  // At the target's card, or without a target at that of the first who passes; the seated come first.
  void PointAtWarriorCard(UIBattleGroup& panel, const AvatarTest& test);
  void PointAtCard(UIAvatarItem* card);  // and scrolls to it
  static UIAvatarItem* FindCard(const UIBattleGroup::CardList& cards, int proto_id);
  UIAvatarItem* FindSeatedTarget(const UIBattleGroup& panel) const;

  Ref<UIWarriorUpgrade> m_warrior_upgrade_ui;  // those that the hand has been in
  Ref<UIBattleGroup> m_battle_group_ui;

 private:
  void OnUIPopSelectAvatarOpened(UIPopSelectAvatar& choice, bool opened);
  Routine KeepHandOff(Ref<UIWarriorUpgrade> panel);

  Ref<UIAvatarItem> m_pointed_card;

  FIELDS(MissionWarriorBase, IndicateClose)
};
