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

  // Called when the guide hand may have to point at another button in the panel of a single warrior, for example when
  // the panel has opened. Overrides let the hand point at the button that the player needs next. The panel may show a
  // warrior that the mission is not about.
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
  // Whether the avatar really belongs to the tribe. False for an avatar that exists only for a preview or one battle.
  bool IsOwn(const AvatarInst* avatar) const;
  // HasAvatarWho returns whether `test` is true for one of the tribe's avatars. Highest returns the highest result of
  // `value` for these avatars. If the mission names a kind of avatar, both functions look only at avatars of this kind.
  // Otherwise they look at all avatars of the tribe, including bosses and heroes.
  bool HasAvatarWho(const AvatarTest& test) const;
  int Highest(const std::function<int(const AvatarInst&)>& value) const;
  // For missions about evolutions or stars. If true, the mission counts each evolution, or each new star, of any
  // warrior. If false, a single warrior has to reach a certain number of evolutions (counted by AvatarInst::Level) or
  // of stars.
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
