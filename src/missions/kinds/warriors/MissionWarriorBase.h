#pragma once

#include <functional>

#include "missions/kinds/GuidedMission.h"
#include "model/avatars/AvatarInst.h"
#include "ui/avatars/warriors/UIWarriorUpgrade.h"
#include "ui/battle/prepare/UIBattleGroup.h"

class UIPopSelectAvatar;

// Base class of missions about one kind of warrior (TargetID), or about any warrior (TargetID 0). The guide hand leads
// the player to the formation panel (UIBattleGroup), to the warrior's card in it, and to the warrior's own panel
// (UIWarriorUpgrade). There it points at the button that the mission is about.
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

  // Called when the panel of a warrior opens, and when the player switches there to another warrior or to the tab for
  // attributes or skills. While the mission guides the player, this function is not called for warriors that the
  // mission is not about. There is one exception: PointOnInPanel calls it for whichever warrior the panel shows.
  virtual void OnUIWarriorUpgradeOpened(UIWarriorUpgrade& panel);
  // Called when the guide hand has led the player to the panel of the warrior that the mission is about. Overrides
  // point at the button that the player has to tap there.
  virtual void OnMyUIWarriorUpgradeOpen(UIWarriorUpgrade&) {}
  virtual void OnUIWarriorUpgradeClosed();
  // Called after an action of the player in the warrior's own panel. Calls OnUIWarriorUpgradeOpened again, which points
  // the guide hand at the next button.
  void PointOnInPanel();
  virtual void OnUIBattleGroupOpened(UIBattleGroup& panel);
  virtual Button* ChoiceOnCard(const UIPopSelectAvatar& choice) const;

  const AvatarData* TargetAvatarData() const;
  // The warrior that the mission is about. Null if the tribe does not have him, or if the mission names no warrior.
  AvatarInst* TargetAvatarInst() const;
  bool IsTargetKind(int proto_id) const { return !TargetAvatarData() || TargetID() == proto_id; }
  bool IsOwn(const AvatarInst* avatar) const;  // whether the avatar belongs to the tribe and is no preview
  // HasAvatarWho returns whether `test` is true for one of the tribe's avatars, Highest returns their highest `value`.
  // Both look only at avatars of the kind that the mission is about. If the mission names no kind, they also look at
  // bosses and heroes.
  bool HasAvatarWho(const AvatarTest& test) const;
  int Highest(const std::function<int(const AvatarInst&)>& value) const;
  // For missions about evolutions or stars. If true, the mission counts each evolution, or each new star, of any
  // warrior. If false, one warrior has to reach a certain number of evolutions (his Level), or a certain number of
  // stars.
  bool CountsEachTime() const;

  static Button* GroupButtonOfChapter();
  // Points the guide hand at the card of the warrior that the mission is about. If the mission names no warrior, points
  // at the first warrior for whom `test` returns true. The warriors in the formation are tested first.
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
