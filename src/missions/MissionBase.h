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

// One of the player's missions in the village, or a lesson in a battle. Most kinds of missions have a derived class,
// which overrides some of these functions:
//   Reached          reads the progress from the tribe's state, if possible
//   Created          listens to events and counts player actions
//   UpdateIndicator  points at what the player has to tap next
class MissionBase : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  // The steps in which the guide hand leads the player to a mission's goal. They usually mean:
  //   WaitUIBuildingPop  the menu of a building has to open
  //   WaitUITribeInfo    the buttons of the village have to appear
  //   WaitUIMain         a panel has to open
  //   Point...           the hand points at something in a panel
  ENUM(MStep, None, WaitUIBuildingPop, WaitUITribeInfo, WaitUIMain, WaitUIStore, PointButton, PointSkip, PointTask,
       PointStart, PointWarrior, WaitToAchieve, WaitToReward, Finish)

  // Raised when the player can now do something for the mission, or no longer can (CanAction).
  static inline Event<MissionBase&> OnMissionCanAction;
  static inline Event<MissionBase&> OnMissionStartIndicator, OnMissionAchieved, OnMissionFinished;
  // Raised when the mission's progress may have changed.
  static inline Event<MissionBase&, int /*count*/> OnMissionAction;
  static inline Event<MissionBase&> OnMissionWaitToAchieve;  // the player only has to wait until a building is finished
  static inline Event<MissionBase&> OnMissionTryPoint;       // the mission list should point at this mission's entry
  static inline Event<MissionBase&> OnMissionValided;  // CheckValid has found that the player can begin the mission
  Event<MissionBase&> OnTheMissionCanAction, OnTheMissionAchieved, OnTheMissionFinish;
  Event<MissionBase&> OnDoIndicator;  // raised by MissionBase::UpdateIndicator
  Event<MissionBase&> OnTheMissionDialogFinish;

  // Creates the mission whose progress is stored in `inst`. Returns null if its table row or its template is missing.
  static MissionBase* CreateFor(MissionInst& inst, SceneObject& parent);
  // Connects the mission with its record. Call it again when the record or the tribe may have changed without raising
  // an event.
  virtual void Create(MissionInst& inst);

  const MissionData* MyData() const { return MyInst->MyData(); }
  MissionType MyType() const { return MyData()->MyType(); }
  // What the mission is about, such as the ID of the building that has to be upgraded. 0 if any building counts.
  int TargetID() const { return MyInst->TargetID; }
  bool IsTarget(int id) const { return TargetID() == 0 || TargetID() == id; }
  // Whether the goal is not reached yet.
  bool IsOpen() const { return MyInst->CurStepValue <= MissionStep::WaitToAchieve; }
  // Whether there was a reward to claim when the mission last read its record. The server may have changed the record
  // since.
  bool IsAnnouncedAsAchieved() const { return m_is_announced_as_achieved; }
  MStep CurStep() const { return m_cur_step; }
  bool IsGuiding() const { return m_cur_step != MStep::None; }
  // Whether the mission has become available since Create was called, for example because its start date has come.
  bool HasPeriodBegun() const;

  // Returns whether the player can begin the mission. With `show_warning`, may also tell him why he cannot.
  virtual bool CheckValid(bool show_warning);
  // Raises OnMissionCanAction if the value of CanAction has changed. Derived classes set CanAction before they call
  // this function.
  virtual void CheckMissionCanAction();
  void OnUpdateMissionCanAction() { CheckMissionCanAction(); }

  // Adds `count` to the player's progress and checks whether the goal is reached. A count of 0 only checks.
  virtual void DoMissionAction(int count);
  // The total progress, if it can be read from the tribe's state. Returns 0 if the mission counts player actions
  // instead.
  virtual int Reached() const { return 0; }
  void CatchUp();  // updates the record if Reached() returns more progress than the record has
  // Moves the mission to a new step. With `skip`, tries to pay diamonds for missing progress. Returns false if the step
  // has not changed.
  bool ChangeMissionStep(MissionStep step, bool skip);
  virtual void GetReward(bool skip);

  // Guides the player to the goal if he can begin the mission or has asked for guidance (`force_indicator`). With
  // `show_warning`, may also tell him why he cannot begin.
  virtual void StartIndicator(bool show_warning, bool force_indicator);
  void GuideIfPossible() { StartIndicator(/*show_warning=*/false, /*force_indicator=*/false); }
  virtual void UpdateIndicator() { OnDoIndicator(*this); }
  // Whether the guide hand can show the player what to do. False for goals such as "log in on 7 days".
  virtual bool ShowsWay() const { return true; }
  // Guides the player again, for example after he has ignored the guide hand.
  void GuideAgain();
  // Shows the mission's opening dialog, unless the player has seen it before. With `guide_afterwards`, the guide hand
  // appears after the dialog. Returns false if no dialog is shown.
  bool ShowDialog(bool guide_afterwards);
  virtual void OnFinishDialog(UIGodDialog* owner, int dialog_id);

  RecordPtr<MissionInst> MyInst;
  RecordPtr<TribeInst> MyTribe;  // the tribe of the player
  std::string IconName, IconAtlas = "Mission";
  bool CanAction = false;              // the player can do something for the mission now
  bool IsProcessing = false;           // an upgrade that the mission asks for has started and is not finished
  bool IndicateOnlyCanAction = false;  // no guidance while the player can do nothing, unless he asks for it
  bool FullMask = false;               // a mask covers everything but the button that the hand points at
  // If true, the guide hand helps less. In a mission about upgrades, for example, it shows only the first steps.
  bool NoIndicator = false;
  // If true, the guidance skips the way to a battle, and shows the player how to skip waiting times.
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

  // Raises the mission's progress to `total`, if it is lower.
  void CountUpTo(int total);
  void ShowHelpTips();
  void CloseHelpTips();

  static constexpr float UsualDelay = 0.3f;  // in seconds
  // Shows the guide hand at a button. If FullMask is set, only this button can be tapped.
  void PointAt(Button* target, float delay = UsualDelay, const Vec3& offset = {}) {
    ShowUIPointerDelay(target, true, delay, offset, FullMask);
  }
  void PointAt(const Ref<Button>& target, float delay = UsualDelay, const Vec3& offset = {});
  void ShowUIPointerDelay(Button* target, bool point_left, float delay, const Vec3& offset, bool mask);
  void ShowIndicator(GameBehaviour& target);
  // Finds the first visible object with this name. Returns the button on this object or on one of its descendants.
  static Button* FindButton(std::string_view name);

  // These functions change the mission's icon. If they find no icon for the ID, the mission keeps its old icon.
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
  // Whether the mission claims its reward by itself, because it has no reward button.
  bool ClaimsByItself() const { return MyType() == MissionType::Battle || MyType() == MissionType::Story; }
  void OpenDialogAfterWaiting();
  void ReportCount(int count, RewardClaim::Star star);
  void BeginGuidance(bool force_indicator);
  void OnStartIndicator(MissionBase& guiding);
  void OnHomeUpgrade(BuildingInst& building);

  bool m_last_can_action = false;  // value of CanAction when OnMissionCanAction was last raised
  bool m_is_announced_as_achieved = false;
  bool m_was_unavailable = false;
  RewardClaim m_reward_claim;
  bool m_is_dialog_opened = false, m_guides_after_dialog = false;
  Ref<UIGodDialog> m_cur_dialog;  // the open dialog; only used in battles
  Ref<UIHelpTips> m_help_tips;
  TimedCall m_wait_to_indicate;

  FIELDS(MissionBase, IndicateOnlyCanAction, TrySkip)
};
