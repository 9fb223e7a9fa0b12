#pragma once

#include <string>
#include <vector>

#include "model/avatars/AvatarInst.h"
#include "model/missions/MissionInst.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "ui/home/missions/MissionIcon.h"

class MissionBase;
class UIAvatarItem;
class UIMissionBoard;
class UIMissionItemSevenDay;
class UINums;
class UIPriceItem;

// Shows one mission: its goal, progress and rewards. It is a part of UIMissionBoard, or a panel of its own.
class UIMissionItem : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Event<MissionInst&> OnClickMission;

  void Create(UIMissionBoard* owner_board, MissionBase& mission);
  // Shows a mission that can only be done in a certain period. With is_sevendays_mission, also shows the tasks of the
  // mission.
  void Create(UIMissionBoard* owner_board, MissionBase& mission, bool is_sevendays_mission);
  void UpdateMissionStatus();

  Ref<MissionBase> MyMission;  // becomes empty when MissionManager removes the mission
  RecordPtr<MissionInst> MyInst;
  Ref<UIMissionBoard> OwnerUIMissionBoard;
  Ref<Button> UIBtnGo, UIBtnConfirm;

 protected:
  virtual void OnMissionFinished(MissionBase& mission);
  virtual void OnClickGo();
  void UpdateSevenDayMissionButtonStatus();

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;

  bool Shows(const MissionBase& mission) const;
  bool IsGoalReached() const;
  void ShowGuide();
  void ShowTasksOfDay();
  void UpdateRewardList();
  void UpdateButtons();
  void UpdateSkipButton();
  void PointAtNextButton();
  void UpdateFinishedLabel();
  void ShowStateOfMeal();
  void UpdateProgress();
  void UpdateConfirmBtnStatus();
  void ShowDayAsClaimed();
  void ShowNotOpenYet();
  void ShowAsInactive();

  void OnClick();
  void OnClickGetReward();
  void OnClickSkip();
  void OnClickGotoPay();
  void OnClickClose();

  Ref<Button> UIBtnSkip, UIBtnClose;
  Ref<Label> UILabelName, UILabelInfo, UILabelCount, UILabelTotalCount, UILabelTarget, UILabelRewardTitle;
  Ref<Label> UILabelConfirm;
  Ref<Label> UILabelFinished;  // its first child can be a sprite with a stamp, such as "finished"
  Ref<Sprite> UISpriteIcon, UISpriteAchieved, UISpriteBG, UISpriteFinished;
  Ref<UIPriceItem> UIPriceItemSkip;
  Ref<UINums> UINumsIcon;
  Ref<UIAvatarItem> MyAvatarItem;  // the figure of the guide, who presents tutorial missions
  Ref<TweenPosition> TweenPositionAvatar, TweenPositionSlide;
  Template<UIPriceItem> PrefabRewardItem;
  Ref<SceneObject> RewardRoot;
  Ref<ProgressBar> UISliderProgress;
  std::vector<Ref<Sprite>> StarList;
  Ref<SceneObject> TaskRoot_SevenDays, ComingSoon;
  Template<UIMissionItemSevenDay> PrefabSubItem;
  Template<SceneObject> CurrentEffect;
  Ref<SceneObject> IconCanNotGetReward;  // is shown until the goal is reached, in place of the claim button

  bool m_is_panel = false;  // true if this item is a panel of its own, and not a part of UIMissionBoard
  bool m_is_closing = false;
  MissionIcon m_icon;
  RowList<UIPriceItem> m_reward_chips;
  Ref<SceneObject> m_current_effect;
  TemporaryAvatar m_guide;

  OPTIONAL_FIELDS(UIMissionItem, UIBtnGo, UIBtnConfirm, UIBtnSkip, UIBtnClose, UILabelName, UILabelInfo, UILabelCount,
                  UILabelTotalCount, UILabelTarget, UILabelRewardTitle, UILabelConfirm, UILabelFinished, UISpriteIcon,
                  UISpriteAchieved, UISpriteBG, UISpriteFinished, UIPriceItemSkip, UINumsIcon, MyAvatarItem,
                  TweenPositionAvatar, TweenPositionSlide, PrefabRewardItem, RewardRoot, UISliderProgress, StarList,
                  TaskRoot_SevenDays, ComingSoon, PrefabSubItem, CurrentEffect, IconCanNotGetReward)
  OPERATIONS(UIMissionItem, OnClick, OnClickGo, OnClickGetReward, OnClickSkip, OnClickGotoPay, OnClickClose)
};

// A row for one of the tasks that a player gets on each of his first seven days.
class UIMissionItemSevenDay : public UIMissionItem {
  void OnMissionFinished(MissionBase& mission) override;
  void OnClickGo() override;
};
