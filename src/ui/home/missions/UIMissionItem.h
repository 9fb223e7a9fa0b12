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

// One mission: its goal, progress and reward, and the buttons that lead there, claim and skip. It is a row of a board,
// or stands alone over the mask. A template has the widgets that it wants.
class UIMissionItem : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Event<MissionInst&> OnClickMission;

  void Create(UIMissionBoard* owner_board, MissionBase& mission);
  // For a mission that is open only for a period. A day of the seven also shows its tasks.
  void Create(UIMissionBoard* owner_board, MissionBase& mission, bool is_sevendays_mission);
  void UpdateMissionStatus();

  Ref<MissionBase> MyMission;  // most end with their claim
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
  bool IsGoalMet() const;
  void ShowGuide();
  void UpdateRewardList();
  void UpdateButtons();
  void UpdateFinishedLabel();
  void UpdateProgress();
  void UpdateConfirmBtnStatus();
  void ShowClaimedDay();
  void ShowNotOpenYet();
  void ShowOver();

  void OnClick();
  void OnClickGetReward();
  void OnClickSkip();
  void OnClickGotoPay();
  void OnClickClose();

  Ref<Button> UIBtnSkip, UIBtnClose;
  Ref<Label> UILabelName, UILabelInfo, UILabelCount, UILabelTotalCount, UILabelTarget, UILabelRewardTitle;
  Ref<Label> UILabelConfirm, UILabelFinished;  // the latter has a seal as its first child
  Ref<Sprite> UISpriteIcon, UISpriteAchieved, UISpriteBG, UISpriteFinished;
  Ref<UIPriceItem> UIPriceItemSkip;
  Ref<UINums> UINumsIcon;
  Ref<UIAvatarItem> MyAvatarItem;  // the guide, who walks in for the first steps and for stories
  Ref<TweenPosition> TweenPositionAvatar, TweenPositionSlide;
  Template<UIPriceItem> PrefabRewardItem;
  Ref<SceneObject> RewardRoot;
  Ref<ProgressBar> UISliderProgress;
  std::vector<Ref<Sprite>> StarList;
  Ref<SceneObject> TaskRoot_SevenDays, ComingSoon;
  Template<UIMissionItemSevenDay> PrefabSubItem;
  Template<SceneObject> CurrentEffect;   // while its period lasts
  Ref<SceneObject> IconCanNotGetReward;  // with it, the claim button stays after the claim

  bool m_is_alone = false, m_is_closing = false;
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

// One of the tasks of a day.
class UIMissionItemSevenDay : public UIMissionItem {
  void OnMissionFinished(MissionBase& mission) override;
  void OnClickGo() override;
};
