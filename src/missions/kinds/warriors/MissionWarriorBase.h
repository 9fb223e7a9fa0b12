#pragma once

#include <functional>

#include "missions/kinds/GuidedMission.h"
#include "model/avatars/AvatarInst.h"
#include "ui/avatars/warriors/UIWarriorUpgrade.h"
#include "ui/battle/prepare/UIBattleGroup.h"

class UIPopSelectAvatar;

// Base class of missions about one kind of warrior (TargetID), or about any warrior (TargetID 0). The hand leads to the
// formation panel (UIBattleGroup), to the warrior's card in it, and to the warrior's own panel (UIWarriorUpgrade).
// There it points at the button that the mission is about.
class MissionWarriorBase : public GuidedMission {
 public:
  void Create(MissionInst& inst) override;
  void UpdateIndicator() override;

  bool IndicateClose = true;  // a mission of the tutorial is finished only after the player has closed these panels

 protected:
  using AvatarTest = std::function<bool(const AvatarInst&)>;

  void Created() override;
  void DoFinishMission() override;

  // Called when a warrior's panel opens or changes its contents, unless the mission guides and the panel shows a
  // warrior who does not count. PointOnInPanel also calls it. The base version calls OnMyUIWarriorUpgradeOpen for the
  // warrior that the mission is about.
  virtual void OnUIWarriorUpgradeOpened(UIWarriorUpgrade& panel);
  virtual void OnMyUIWarriorUpgradeOpen(UIWarriorUpgrade&) {}
  virtual void OnUIWarriorUpgradeClosed();
  void PointOnInPanel();  // points at the next button after an action in the warrior's panel
  virtual void OnUIBattleGroupOpened(UIBattleGroup& panel);
  virtual Button* ChoiceOnCard(const UIPopSelectAvatar& choice) const;

  const AvatarData* TargetAvatarData() const;
  // Null if the tribe does not have this warrior, or if the mission is about any warrior.
  AvatarInst* TargetAvatarInst() const;
  bool IsTargetKind(int proto_id) const { return !TargetAvatarData() || TargetID() == proto_id; }
  bool IsOwn(const AvatarInst* avatar) const;  // whether the avatar belongs to the tribe and is no preview
  // Both functions look at the tribe's warriors of the kind that the mission is about, or at all its warriors.
  bool HasAvatarWho(const AvatarTest& test) const;
  int Highest(const std::function<int(const AvatarInst&)>& value) const;
  // Whether the mission counts how often the player does something. Otherwise its goal is a certain grade, level or
  // number of stars.
  bool CountsEachTime() const;

  static Button* GroupButtonOfChapter();
  // Points at the card of the warrior that the mission is about. If it is about any warrior, points at the first one
  // who passes the test; those in the formation come first.
  void PointAtWarriorCard(UIBattleGroup& panel, const AvatarTest& test);
  void PointAtCard(UIAvatarItem* card);  // scrolls the list to the card and points at it
  static UIAvatarItem* FindCard(const UIBattleGroup::CardList& cards, int proto_id);
  UIAvatarItem* FindSeatedTarget(const UIBattleGroup& panel) const;

  // The panels to which the hand has led the player.
  Ref<UIWarriorUpgrade> m_warrior_upgrade_ui;
  Ref<UIBattleGroup> m_battle_group_ui;

 private:
  void OnUIPopSelectAvatarOpened(UIPopSelectAvatar& choice, bool opened);
  Routine KeepHandOff(Ref<UIWarriorUpgrade> panel);

  Ref<UIAvatarItem> m_pointed_card;

  FIELDS(MissionWarriorBase, IndicateClose)
};
