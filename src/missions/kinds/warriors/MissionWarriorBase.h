#pragma once

#include <functional>

#include "missions/kinds/GuidedMission.h"
#include "model/avatars/AvatarInst.h"
#include "ui/avatars/warriors/UIWarriorUpgrade.h"
#include "ui/battle/prepare/UIBattleGroup.h"

class UIPopSelectAvatar;

// Base of all missions about the target, a kind of warrior, or about any warrior. The hand leads to the formation panel
// (UIBattleGroup), to the warrior's card there, and to his own panel (UIWarriorUpgrade), where it points at the button
// that the mission is about.
class MissionWarriorBase : public GuidedMission {
 public:
  void Create(MissionInst& inst) override;
  void UpdateIndicator() override;

  bool IndicateClose = true;  // a tutorial mission finishes only after the player has closed these panels

 protected:
  using AvatarTest = std::function<bool(const AvatarInst&)>;

  void Created() override;
  void DoFinishMission() override;

  // Called when a warrior's panel opens, or shows another warrior or view. While the mission guides, it is not called
  // for warriors of another kind than the target. This function only passes on the panel of the target.
  virtual void OnUIWarriorUpgradeOpened(UIWarriorUpgrade& panel);
  virtual void OnMyUIWarriorUpgradeOpen(UIWarriorUpgrade&) {}
  virtual void OnUIWarriorUpgradeClosed();
  void PointOnInPanel();  // points at the next button, after the player has done something in the warrior's panel
  virtual void OnUIBattleGroupOpened(UIBattleGroup& panel);
  virtual Button* ChoiceOnCard(const UIPopSelectAvatar& choice) const;

  const AvatarData* TargetAvatarData() const;
  AvatarInst* TargetAvatarInst() const;  // null if the tribe does not have the target, or if any warrior will do
  bool IsTargetKind(int proto_id) const { return !TargetAvatarData() || TargetID() == proto_id; }
  bool IsOwn(const AvatarInst* avatar) const;  // belongs to the tribe, and is no preview
  // These look at the tribe's warriors of the target's kind, or at all its warriors if there is no target.
  bool HasAvatarWho(const AvatarTest& test) const;
  int Highest(const std::function<int(const AvatarInst&)>& value) const;
  // Whether the mission counts how often the player does something. Otherwise it asks for a grade, a level or stars.
  bool CountsEachTime() const;

  static Button* GroupButtonOfChapter();
  // Points at the card of the target. Without a target, at the first warrior who passes the test; those in the
  // formation come first.
  void PointAtWarriorCard(UIBattleGroup& panel, const AvatarTest& test);
  void PointAtCard(UIAvatarItem* card);  // scrolls the list to the card and points at it
  static UIAvatarItem* FindCard(const UIBattleGroup::CardList& cards, int proto_id);
  UIAvatarItem* FindSeatedTarget(const UIBattleGroup& panel) const;

  // The panels that the guidance has led to.
  Ref<UIWarriorUpgrade> m_warrior_upgrade_ui;
  Ref<UIBattleGroup> m_battle_group_ui;

 private:
  void OnUIPopSelectAvatarOpened(UIPopSelectAvatar& choice, bool opened);
  Routine KeepHandOff(Ref<UIWarriorUpgrade> panel);

  Ref<UIAvatarItem> m_pointed_card;

  FIELDS(MissionWarriorBase, IndicateClose)
};
