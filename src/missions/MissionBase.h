#pragma once

#include <string>

#include "data/rows/MissionRows.h"
#include "missions/RewardClaim.h"
#include "model/base/RecordPtr.h"
#include "model/missions/MissionInst.h"
#include "platform/scene/Component.h"

class BuildingInst;
class Button;
class GameBehaviour;
class TribeInst;
class UIGodDialog;
class UIHelpTips;

// One of the player's missions in the village, or a lesson in a battle. This component counts the player's progress,
// claims the reward, and uses the guide hand to show the player what to do. The progress is stored in a record
// (MissionInst) and, except for lessons, reported to the server.
//
// Most kinds of missions have a derived class of their own. The mission's table row names a template (PrefabName), and
// this template names the class. Such a class overrides some of these functions:
//   Reached          returns the progress if it can be read from the tribe's state, such as a grade;
//   Created          listens to events and counts player actions with DoMissionAction;
//   UpdateIndicator  points at what the player has to tap next.
// An override of Created has to call the function of its base class, too.
class MissionBase : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  // The steps of the guidance, in which the guide hand leads the player to a mission's goal. Only one mission guides at
  // a time: when it starts, all others change to None. Each kind of mission uses the steps that it needs, usually so:
  //   WaitUIBuildingPop  the hand points at a building, whose menu has to open
  //   WaitUITribeInfo    the buttons of the village have to appear
  //   WaitUIMain         the hand points at a button, whose panel has to open
  //   Point...           the hand points at something in a panel
  ENUM(MStep, None, WaitUIBuildingPop, WaitUITribeInfo, WaitUIMain, WaitUIStore, PointButton, PointSkip, PointTask,
       PointStart, PointWarrior, WaitToAchieve, WaitToReward, Finish)

  static inline Event<MissionBase&> OnMissionCanAction;  // the value of CanAction has changed
  static inline Event<MissionBase&> OnMissionStartIndicator, OnMissionAchieved, OnMissionFinished;
  // Raised when the player makes progress; the count says how much. Also raised in two other cases: with a count of 0
  // if a check finds that the goal is already reached, and with a count of 1 if an upgrade that the mission asks for
  // has started.
  static inline Event<MissionBase&, int /*count*/> OnMissionAction;
  static inline Event<MissionBase&> OnMissionWaitToAchieve;  // the player only has to wait until a building is finished
  static inline Event<MissionBase&> OnMissionTryPoint;       // the mission list should point at this mission's entry
  static inline Event<MissionBase&> OnMissionValided;  // CheckValid has found that the player can begin the mission
  Event<MissionBase&> OnTheMissionCanAction, OnTheMissionAchieved, OnTheMissionFinish;
  Event<MissionBase&> OnDoIndicator;  // raised by MissionBase::UpdateIndicator
  Event<MissionBase&> OnTheMissionDialogFinish;

  // Creates the mission for a record, from the template that the mission's row names. Returns null if the row or the
  // template is missing.
  static MissionBase* CreateFor(MissionInst& inst, SceneObject& parent);
  // Connects the mission with its record. Call it again when the record or the tribe may have changed without raising
  // an event.
  virtual void Create(MissionInst& inst);

  const MissionData* MyData() const { return MyInst->MyData(); }
  MissionType MyType() const { return MyData()->MyType(); }
  // Usually the row ID of the building, product, warrior or task that the mission is about. 0 if any of them counts.
  int TargetID() const { return MyInst->TargetID; }
  bool IsTarget(int id) const { return TargetID() == 0 || TargetID() == id; }
  // Whether the goal is not reached yet.
  bool IsOpen() const { return MyInst->CurStepValue <= MissionStep::WaitToAchieve; }
  // Whether there is a reward to claim, as far as this component has noticed. After the server has sent a new record,
  // the record may say otherwise.
  bool IsAnnouncedAsAchieved() const { return m_is_announced_as_achieved; }
  MStep CurStep() const { return m_cur_step; }
  bool IsGuiding() const { return m_cur_step != MStep::None; }
  // Whether the player can work on the mission now, but could not when Create was called. Usually, that means that the
  // start date of the mission has come since.
  bool HasPeriodBegun() const;

  // Returns whether the player can begin the mission, which is stored in m_valid. Overrides of this function first
  // update m_valid. If the player cannot begin and `show_warning` is true, an override may show him the reason.
  virtual bool CheckValid(bool show_warning);
  // Raises OnMissionCanAction if the value of CanAction has changed. Derived classes set CanAction before they call
  // this function.
  virtual void CheckMissionCanAction();
  void OnUpdateMissionCanAction() { CheckMissionCanAction(); }

  // Adds the count, which may be 0, to the player's progress. Marks the mission as achieved if the goal is reached.
  virtual void DoMissionAction(int count);
  // The total progress, if it can be read from the tribe's state. Returns 0 if the mission counts player actions
  // instead.
  virtual int Reached() const { return 0; }
  void CatchUp();  // updates the record if Reached() returns more progress than the record has
  // Changes the record to a new step. With `skip`, the player pays to reach the goal at once. Returns false if the step
  // has not changed.
  bool ChangeMissionStep(MissionStep step, bool skip);
  virtual void GetReward(bool skip);

  // Starts to guide the player with the hand, if he can begin the mission. `force_indicator` means that the player has
  // asked for the guidance: then it starts even if he cannot begin the mission yet.
  virtual void StartIndicator(bool show_warning, bool force_indicator);
  void GuideIfPossible() { StartIndicator(/*show_warning=*/false, /*force_indicator=*/false); }
  virtual void UpdateIndicator() { OnDoIndicator(*this); }
  // Whether the guide hand can show the player what to do. False for goals such as "log in on 7 days".
  virtual bool ShowsWay() const { return true; }
  // Starts the guidance again, for example if the player has ignored the guide hand. It usually leads to the goal or,
  // if that is reached, to the reward.
  void GuideAgain();
  // Shows the mission's opening dialog, unless the player has seen it before. With `guide_afterwards`, the guide hand
  // appears when the player has read the dialog. Returns whether a dialog of this mission is shown or queued.
  bool ShowDialog(bool guide_afterwards);
  virtual void OnFinishDialog(UIGodDialog* owner, int dialog_id);

  RecordPtr<MissionInst> MyInst;
  RecordPtr<TribeInst> MyTribe;  // the tribe of the player
  std::string IconName, IconAtlas = "Mission";
  bool CanAction = false;              // the player can do something for the mission now
  bool IsProcessing = false;           // an upgrade that the mission asks for has started and is not finished
  bool IndicateOnlyCanAction = false;  // no guidance while the player can do nothing, unless he asks for it
  bool FullMask = false;               // a mask covers everything but the button that the hand points at
  // If true, the guide hand usually only leads to a building or panel, and does not point at the buttons in it.
  bool NoIndicator = false;
  // If true, the guide hand takes shortcuts: straight into the battle, or to a button that finishes work at once.
  //
  // TrySkip also matters if the mission's opening dialog appears by itself (AutoDialog). If TrySkip is true, the
  // guidance to the goal starts as soon as the player has read this dialog. If it is false, the hand usually points at
  // the mission in the list of missions first.
  bool TrySkip = false;

 protected:
  void Created() override;
  void Start() override;
  void Destroyed() override;

  virtual void TryToShowDialogAndIndicator();
  virtual void DoFinishDialog() { OnTheMissionDialogFinish(*this); }
  virtual void DoMissionAchieved();
  virtual void DoFinishMission();
  virtual void ShowPopReward();
  virtual void OnHomeStateChanged();
  // For lessons and story missions: seconds from reaching the goal until the mission claims its reward.
  virtual float FinishDelay() const { return 0.1f; }
  // Whether dialogs and guidance have to wait, for example while a reward is shown.
  virtual bool HasToWait() const { return false; }
  Routine AfterWaiting(std::function<void()> then);

  // Sets the count of what the player has done for the mission to `total`, unless it is already higher.
  void CountUpTo(int total);
  void ShowHelpTips();
  void CloseHelpTips();

  static constexpr float UsualDelay = 0.3f;  // seconds until the guide hand appears
  // Shows the guide hand at a button. If FullMask is set, a mask also covers the rest of the screen, so that only this
  // button can be tapped. Does nothing if the target is null.
  void PointAt(Button* target, float delay = UsualDelay, const Vec3& offset = {}) {
    ShowUIPointerDelay(target, true, delay, offset, FullMask);
  }
  void PointAt(const Ref<Button>& target, float delay = UsualDelay, const Vec3& offset = {});
  void ShowUIPointerDelay(Button* target, bool point_left, float delay, const Vec3& offset, bool mask);
  void ShowIndicator(GameBehaviour& target);
  // Finds the first visible object with this name. Returns the button on this object or on one of its descendants.
  static Button* FindButton(std::string_view name);

  // These functions set the mission's icon to that of a warrior, a skill and so on. If the ID is not in the table, or
  // the table row names no icon, the mission keeps its icon.
  void UpdateIconByAvatar(int proto_id);
  void UpdateIconByEquip(int equip_id);
  void UpdateIconBySkill(int skill_id);
  void UpdateIconByTask(int task_id);
  void UpdateIconByProduct(int product_id);
  void SetIcon(std::string_view atlas, const std::string& name);

  MStep m_cur_step;
  bool m_valid = true;
  bool m_is_current_mission = false;  // of all missions, this one has started to guide the player most recently

 private:
  // Whether the mission claims its reward by itself, because it has no reward button. That is the case for lessons,
  // which are given in battles, and for story missions.
  bool ClaimsByItself() const { return MyType() == MissionType::Battle || MyType() == MissionType::Story; }
  void OpenDialogAfterWaiting();
  void ReportCount(int count, RewardClaim::Star star);
  void BeginGuidance(bool force_indicator);
  void OnStartIndicator(MissionBase& guiding);
  void OnHomeUpgrade(BuildingInst& building);

  bool m_last_can_action = false;  // value of CanAction when OnMissionCanAction was last raised
  bool m_is_announced_as_achieved = false;
  bool m_is_before_period = false;
  RewardClaim m_reward_claim;
  bool m_is_dialog_opened = false, m_guides_after_dialog = false;
  Ref<UIGodDialog> m_cur_dialog;  // the open dialog in a battle; at home MissionManager shows the dialogs
  Ref<UIHelpTips> m_help_tips;
  TimedCall m_wait_to_indicate;

  FIELDS(MissionBase, IndicateOnlyCanAction, TrySkip)
};
