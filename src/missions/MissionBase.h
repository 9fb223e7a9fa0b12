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

// A mission that lives: it counts what the player does, tells the server, pays the reward and shows the way. A kind
// says in Reached what the tribe's state tells, or listens to the game in Created and counts deeds with
// DoMissionAction, and points in UpdateIndicator; its template is Mission/<PrefabName>. Those who override a hook or an
// operation call the base's, too.
class MissionBase : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  // How far the guidance has come. Only one mission guides at a time; all others are at None.
  ENUM(MStep, None, WaitUIBuildingPop, WaitUITribeInfo, WaitUIMain, WaitUIStore, PointButton, PointSkip, PointTask,
       PointStart, PointWarrior, WaitToAchieve, WaitToReward, Finish)

  static inline Event<MissionBase&> OnMissionCanAction;  // CanAction has changed
  static inline Event<MissionBase&> OnMissionStartIndicator, OnMissionAchieved, OnMissionFinished;
  static inline Event<MissionBase&, int /*count*/> OnMissionAction;
  static inline Event<MissionBase&> OnMissionWaitToAchieve;
  static inline Event<MissionBase&> OnMissionTryPoint;  // it asks the lists to point at it
  static inline Event<MissionBase&> OnMissionValided;
  Event<MissionBase&> OnTheMissionCanAction, OnTheMissionAchieved, OnTheMissionFinish;
  Event<MissionBase&> OnDoIndicator;  // it draws its guidance now
  Event<MissionBase&> OnTheMissionDialogFinish;

  // The record's mission, from its template, under the parent. Null, and a line in the log, without row or template.
  static MissionBase* CreateFor(MissionInst& inst, SceneObject& parent);
  virtual void Create(MissionInst& inst);  // also anew, when its record or what it counts may have changed

  const MissionData* MyData() const { return MyInst->MyData(); }
  MissionType MyType() const { return MyData()->MyType(); }
  int TargetID() const { return MyInst->TargetID; }
  bool IsTarget(int id) const { return TargetID() == 0 || TargetID() == id; }         // without a target, all are
  bool IsOpen() const { return MyInst->CurStepValue <= MissionStep::WaitToAchieve; }  // not achieved yet
  bool IsToldAchieved() const { return m_is_told_achieved; }                          // its record may know better
  MStep CurStep() const { return m_cur_step; }
  bool IsGuiding() const { return m_cur_step != MStep::None; }
  bool HasItsTimeCome() const;  // it was too early when it was created

  virtual bool CheckValid(bool show_warning);  // it can be begun; a kind sets m_valid first
  virtual void CheckMissionCanAction();        // tells of a change; a kind sets CanAction first
  void OnUpdateMissionCanAction() { CheckMissionCanAction(); }

  virtual void DoMissionAction(int count);  // 0 only looks whether the goal is met
  // How far it is by what the tribe has and is, whatever has brought that about. 0 where only deeds count.
  virtual int Reached() const { return 0; }
  void CatchUp();
  bool ChangeMissionStep(MissionStep step, bool skip);
  virtual void GetReward(bool skip);

  virtual void StartIndicator(bool show_warning, bool force_indicator);
  virtual void UpdateIndicator() { OnDoIndicator(*this); }
  virtual bool ShowsWay() const { return true; }  // false where all that helps is to play on
  void ShowWayAgain();                            // to the reward, where that waits. For a player who has lost the hand
  bool ShowDialog(bool auto_indicate);            // true while one of its dialogs is shown or waits
  virtual void OnFinishDialog(UIGodDialog* owner, int dialog_id);

  RecordPtr<MissionInst> MyInst;
  RecordPtr<TribeInst> MyTribe;  // the player's
  std::string IconName, IconAtlas = "Mission";
  bool CanAction = false;     // the player can do something for it now
  bool IsProcessing = false;  // what it waits for is under way
  bool IndicateOnlyCanAction = false;
  bool FullMask = false, NoIndicator = false;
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
  virtual float FinishDelay() const { return 0.1f; }  // before a lesson or a story takes its own reward
  virtual bool HasToWait() const { return false; }    // something else comes before the guidance
  Routine AfterWaiting(std::function<void()> then);

  // Reports what the record's count lacks of that total, if anything.
  void CountUpTo(int total);
  void ShowHelpTips();
  void CloseHelpTips();

  static constexpr float UsualDelay = 0.3f;  // before the hand comes
  // The hand, covering as the row says. Nothing happens without a target.
  void PointAt(Button* target, float delay = UsualDelay, const Vec3& offset = {}) {
    ShowUIPointerDelay(target, true, delay, offset, FullMask);
  }
  void PointAt(const Ref<Button>& target, float delay = UsualDelay, const Vec3& offset = {});
  void ShowUIPointerDelay(Button* target, bool point_left, float delay, const Vec3& offset, bool mask);
  void ShowIndicator(GameBehaviour& target);
  static Button* FindButton(std::string_view name);  // on or below the shown object of that name

  // They leave the icon as it is where the row, or its icon, is missing.
  void UpdateIconByAvatar(int proto_id);
  void UpdateIconByEquip(int equip_id);
  void UpdateIconBySkill(int skill_id);
  void UpdateIconByTask(int task_id);
  void UpdateIconByProduct(int product_id);
  void SetIcon(std::string_view atlas, const std::string& name);

  MStep m_cur_step;
  bool m_valid = true;
  bool m_is_current_mission = false;  // it was the last to start its guidance

 private:
  bool TakesOwnReward() const { return MyType() == MissionType::Battle || MyType() == MissionType::Story; }
  void ReportCount(int count, RewardClaim::Star star);
  void BeginGuidance(bool force_indicator);
  void OnStartIndicator(MissionBase& mission);
  void OnHomeUpgrade(BuildingInst& building);

  bool m_last_can_action = false;
  bool m_is_told_achieved = false;
  bool m_is_early = false;
  RewardClaim m_reward_claim;
  bool m_is_dialog_opened = false, m_auto_indicate_after_dialog = false;
  Ref<UIGodDialog> m_cur_dialog;  // in battle, where no manager shows it
  Ref<UIHelpTips> m_help_tips;
  TimedCall m_wait_to_indicate;

  FIELDS(MissionBase, IndicateOnlyCanAction, TrySkip)
};
