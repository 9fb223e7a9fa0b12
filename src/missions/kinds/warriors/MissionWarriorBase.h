#pragma once

#include <functional>

#include "missions/kinds/GuidedMission.h"
#include "model/avatars/AvatarInst.h"
#include "ui/avatars/warriors/UIWarriorUpgrade.h"
#include "ui/battle/prepare/UIBattleGroup.h"

class UIPopSelectAvatar;

// Base class of missions about one kind of warrior or boss (TargetID), or about any of them (TargetID 0).
class MissionWarriorBase : public GuidedMission {
 public:
  void Create(MissionInst& inst) override;
  void UpdateIndicator() override;

  // Whether a tutorial mission is finished only after the player has closed the warrior's panel and the formation
  // panel.
  bool IndicateClose = true;

 protected:
  using AvatarTest = std::function<bool(const AvatarInst&)>;

  void Created() override;
  void DoFinishMission() override;

  // Points the guide hand at the button that the player needs next in a warrior's panel.
  virtual void OnUIWarriorUpgradeOpened(UIWarriorUpgrade& panel);
  // For missions about one kind of warrior: derived classes point the guide hand at a button in the warrior's panel.
  virtual void OnMyUIWarriorUpgradeOpen(UIWarriorUpgrade&) {}
  virtual void OnUIWarriorUpgradeClosed();
  // Points the guide hand at the next button, after the player has done something in the warrior's panel.
  void PointOnInPanel();
  virtual void OnUIBattleGroupOpened(UIBattleGroup& panel);
  virtual Button* ChoiceOnCard(const UIPopSelectAvatar& choice) const;

  const AvatarData* TargetAvatarData() const;
  // The warrior that the mission is about. Null if the tribe does not have him, or if the mission names no warrior.
  AvatarInst* TargetAvatarInst() const;
  bool IsTargetKind(int proto_id) const { return !TargetAvatarData() || TargetID() == proto_id; }
  // Whether the avatar really belongs to the tribe. False for an avatar that exists only for a preview or one battle.
  bool IsOwn(const AvatarInst* avatar) const;
  // These two functions only look at avatars of the kind that the mission names. If it names none, they look at all.
  bool HasAvatarWho(const AvatarTest& test) const;
  int Highest(const std::function<int(const AvatarInst&)>& value) const;
  // Whether the evolutions or stars of all warriors count together. If not, a single warrior has to reach the goal.
  bool CountsEachTime() const;

  static Button* GroupButtonOfChapter();
  // Points the guide hand at the card of the warrior that the mission is about. If the mission names no warrior, `test`
  // chooses one.
  void PointAtWarriorCard(UIBattleGroup& panel, const AvatarTest& test);
  void PointAtCard(UIAvatarItem* card);
  static UIAvatarItem* FindCard(const UIBattleGroup::CardList& cards, int proto_id);
  UIAvatarItem* FindSeatedTarget(const UIBattleGroup& panel) const;

  // The open panels in which the guide hand can point at something for this mission.
  Ref<UIWarriorUpgrade> m_warrior_upgrade_ui;
  Ref<UIBattleGroup> m_battle_group_ui;

 private:
  void OnWarriorPanelChanged(UIWarriorUpgrade& panel, bool opened);
  void OnFormationPanelChanged(UIBattleGroup& panel, bool opened);
  void OnUIPopSelectAvatarOpened(UIPopSelectAvatar& choice, bool opened);
  Routine KeepHandOff(Ref<UIWarriorUpgrade> panel);
  void PointInWarriorPanel(UIWarriorUpgrade& panel);
  void PointToFormationPanel();
  static void ScrollToCard(SceneObject& list, UIAvatarItem& card);

  Ref<UIAvatarItem> m_pointed_card;

  FIELDS(MissionWarriorBase, IndicateClose)
};
