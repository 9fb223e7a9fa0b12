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

// A live mission: the component that counts the player's progress towards one MissionInst record, reports it to the
// server, claims the reward and guides the player with the guide hand.
//
// Each kind of mission is a derived class with a template Mission/<PrefabName>. It usually overrides
//   Reached          the progress that can be read from the tribe's state, such as a grade;
//   Created          to listen to events and count player actions with DoMissionAction;
//   UpdateIndicator  to point at what the player has to tap next.
// An override calls the function of its base class, too.
class MissionBase : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  // How far the guidance has come. Only one mission guides at a time; all others are at None. Each kind uses the steps
  // that it needs:
  //   WaitUIBuildingPop  the hand points at a building, whose menu has to open
  //   WaitUITribeInfo    the HUD of the home, or a button in it, has to appear
  //   WaitUIMain         the hand points at a button, whose panel has to open
  //   Point...           the hand points at that thing in a panel
  ENUM(MStep, None, WaitUIBuildingPop, WaitUITribeInfo, WaitUIMain, WaitUIStore, PointButton, PointSkip, PointTask,
       PointStart, PointWarrior, WaitToAchieve, WaitToReward, Finish)

  static inline Event<MissionBase&> OnMissionCanAction;  // CanAction has changed
  static inline Event<MissionBase&> OnMissionStartIndicator, OnMissionAchieved, OnMissionFinished;
  static inline Event<MissionBase&, int /*count*/> OnMissionAction;  // progress was counted
  static inline Event<MissionBase&> OnMissionWaitToAchieve;  // the player only has to wait, as for a building site
  static inline Event<MissionBase&> OnMissionTryPoint;       // asks the mission list to point at this mission's entry
  static inline Event<MissionBase&> OnMissionValided;        // CheckValid has found that it can be begun
  Event<MissionBase&> OnTheMissionCanAction, OnTheMissionAchieved, OnTheMissionFinish;
  Event<MissionBase&> OnDoIndicator;  // UpdateIndicator was called
  Event<MissionBase&> OnTheMissionDialogFinish;

  // Makes a live mission for the record from its template. Returns null and logs an error if the row or the template is
  // missing.
  static MissionBase* CreateFor(MissionInst& inst, SceneObject& parent);
  // Connects the mission to its record. Called again whenever the record, or what the mission counts, may have changed
  // without an event.
  virtual void Create(MissionInst& inst);

  const MissionData* MyData() const { return MyInst->MyData(); }
  MissionType MyType() const { return MyData()->MyType(); }
  int TargetID() const { return MyInst->TargetID; }  // row of a building, product, warrior, task...; 0 for any
  bool IsTarget(int id) const { return TargetID() == 0 || TargetID() == id; }
  bool IsOpen() const { return MyInst->CurStepValue <= MissionStep::WaitToAchieve; }  // the goal is not reached yet
  // Whether listeners know the mission as achieved. A record that the server has sent since may differ.
  bool IsAnnouncedAsAchieved() const { return m_is_announced_as_achieved; }
  MStep CurStep() const { return m_cur_step; }
  bool IsGuiding() const { return m_cur_step != MStep::None; }
  bool HasPeriodBegun() const;  // since Create, which was too early to count anything

  // Returns whether the player can begin the mission, and may show a warning that says why not. A kind sets m_valid
  // before it calls this.
  virtual bool CheckValid(bool show_warning);
  // Raises OnMissionCanAction if CanAction has changed. A kind sets CanAction before it calls this.
  virtual void CheckMissionCanAction();
  void OnUpdateMissionCanAction() { CheckMissionCanAction(); }

  // Counts progress, and ends the mission if the goal is reached. With 0 it only checks the goal.
  virtual void DoMissionAction(int count);
  // The total progress according to the tribe's state, whatever has caused it. 0 if the kind counts player actions.
  virtual int Reached() const { return 0; }
  void CatchUp();  // counts what Reached says beyond the record
  // Returns false if the record refuses the step. With `skip` the player pays for a goal that is not reached yet.
  bool ChangeMissionStep(MissionStep step, bool skip);
  virtual void GetReward(bool skip);

  // Starts the guidance if the mission can be begun. `force_indicator` means that the player has asked for it: then the
  // guidance also starts if there is nothing to do yet.
  virtual void StartIndicator(bool show_warning, bool force_indicator);
  void GuideIfPossible() { StartIndicator(false, false); }
  virtual void UpdateIndicator() { OnDoIndicator(*this); }
  virtual bool ShowsWay() const { return true; }  // false if the player only has to play on
  // Guides a player who has lost the guide hand: again to the goal, or to the reward if that waits.
  void ShowWayAgain();
  // Shows the opening dialog, unless the player has seen it. Returns whether a dialog of this mission is shown or
  // queued.
  bool ShowDialog(bool guide_afterwards);
  virtual void OnFinishDialog(UIGodDialog* owner, int dialog_id);

  RecordPtr<MissionInst> MyInst;
  RecordPtr<TribeInst> MyTribe;  // the player's
  std::string IconName, IconAtlas = "Mission";
  bool CanAction = false;              // the player can do something for the mission now
  bool IsProcessing = false;           // an upgrade that the mission asks for is running
  bool IndicateOnlyCanAction = false;  // no guidance while CanAction is false, unless the player asks for it
  bool FullMask = false;               // a mask covers everything but the button that the hand points at
  bool NoIndicator = false;            // the mission shows no guide hand
  bool TrySkip = false;  // the guidance takes shortcuts: into the battle at once, or to a button that finishes work now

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
  virtual float FinishDelay() const { return 0.1f; }  // seconds until a lesson or a story claims its own reward
  virtual bool HasToWait() const { return false; }    // something else is shown that the player has to see first
  Routine AfterWaiting(std::function<void()> then);

  void CountUpTo(int total);  // counts what the record lacks of the total, if anything
  void ShowHelpTips();
  void CloseHelpTips();

  static constexpr float UsualDelay = 0.3f;  // seconds until the guide hand appears
  // Shows the guide hand at a button, with a covering mask if FullMask is set. Does nothing without a target.
  void PointAt(Button* target, float delay = UsualDelay, const Vec3& offset = {}) {
    ShowUIPointerDelay(target, true, delay, offset, FullMask);
  }
  void PointAt(const Ref<Button>& target, float delay = UsualDelay, const Vec3& offset = {});
  void ShowUIPointerDelay(Button* target, bool point_left, float delay, const Vec3& offset, bool mask);
  void ShowIndicator(GameBehaviour& target);
  static Button* FindButton(std::string_view name);  // looks on the shown object of that name, and on its children

  // These keep the present icon if the row or its icon is missing.
  void UpdateIconByAvatar(int proto_id);
  void UpdateIconByEquip(int equip_id);
  void UpdateIconBySkill(int skill_id);
  void UpdateIconByTask(int task_id);
  void UpdateIconByProduct(int product_id);
  void SetIcon(std::string_view atlas, const std::string& name);

  MStep m_cur_step;
  bool m_valid = true;
  bool m_is_current_mission = false;  // this mission was the last to start its guidance

 private:
  // Lessons in battle and stories have no reward button.
  bool ClaimsByItself() const { return MyType() == MissionType::Battle || MyType() == MissionType::Story; }
  void ReportCount(int count, RewardClaim::Star star);
  void BeginGuidance(bool force_indicator);
  void OnStartIndicator(MissionBase& guiding);
  void OnHomeUpgrade(BuildingInst& building);

  bool m_last_can_action = false;  // the value that OnMissionCanAction has announced
  bool m_is_announced_as_achieved = false;
  bool m_is_before_period = false;
  RewardClaim m_reward_claim;
  bool m_is_dialog_opened = false, m_guides_after_dialog = false;
  Ref<UIGodDialog> m_cur_dialog;  // the open dialog in a battle; at home MissionManager shows the dialogs
  Ref<UIHelpTips> m_help_tips;
  TimedCall m_wait_to_indicate;

  FIELDS(MissionBase, IndicateOnlyCanAction, TrySkip)
};
