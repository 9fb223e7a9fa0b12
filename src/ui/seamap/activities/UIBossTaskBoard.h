#pragma once

#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"
#include "ui/seamap/activities/ActivityPanel.h"

class UIAvatarItem;
class UIPriceItem;

// A row for one hunt. Shows the boss with his hit points and remaining time, and whether the player has fought him.
class UIBossTaskItem : public Component {
 public:
  static inline Event<> OnUIBossTaskItemTimeOut;
  Event<> OnChosen;

  void Create(ActivityInst& activity);
  void SetChosen(bool chosen) { SetShown(UISpriteSelect, chosen); }

  RecordPtr<ActivityInst> MyActivityInst;
  HuntedBoss Boss;

 private:
  void ResetTime(int seconds);
  void OnClick() { OnChosen(); }
  void OnClickShowJoinFriend();

  Ref<Label> UILabelName, UILabelLevel, UILabelNoHunt, UILabelTime, UILabelProgressValue;
  Ref<ProgressBar> UISlide;
  Ref<Sprite> UISpriteSelect;

  Countdown m_countdown;

  FIELDS(UIBossTaskItem, UILabelName, UILabelLevel, UILabelNoHunt, UILabelTime, UILabelProgressValue, UISlide)
  OPTIONAL_FIELDS(UIBossTaskItem, UISpriteSelect)
  OPERATIONS(UIBossTaskItem, OnClick, OnClickShowJoinFriend)
};

// Lists the hunts of the player and of his friends, and lets him join one.
class UIBossTaskBoard : public ActivityPanel {
 public:
  static inline Event<UIBossTaskBoard&, bool /*opened*/> OnUIBossTaskBoardOpened;

  void OnClickBtnClose() override;

 private:
  void Start() override;
  void Destroyed() override;
  void OnJoinRefused() override { Choose(nullptr); }

  void ListenToChanges();
  void AddRowsForNewHunts();
  void Choose(UIBossTaskItem* row);
  void UpdateHuntButton();
  void UpdatePower();
  void OnClickHunt();
  void OnClickBuyPower();
  void OnClickMarket();
  void OnClickAddFriend();

  Ref<Grid> ItemRoot;
  Template<UIBossTaskItem> PrefabItem;
  Ref<UIAvatarItem> MyAvatarItem;
  Ref<UIPriceItem> UIPricePower;
  Ref<Label> UILabelRemainTime;  // despite its name, the number of hunts that are left today
  Ref<Button> BtnHunt, UIBtnAddFriend;

  RowList<UIBossTaskItem> m_task_item_list;
  Ref<UIBossTaskItem> m_chosen;

  FIELDS(UIBossTaskBoard, ItemRoot, PrefabItem, MyAvatarItem, UIPricePower, UILabelRemainTime, BtnHunt, UIBtnAddFriend)
  OPERATIONS(UIBossTaskBoard, OnClickHunt, OnClickBuyPower, OnClickMarket, OnClickAddFriend)
};

// A button on the main screen that opens UIBossTaskBoard. Visible while a hunt is running.
class UIBtnHunt : public Component {
 private:
  void Created() override;
  void UpdateStatus();
  void OnClickBtnHunt();

  TimedCall m_end_of_hunts;

  OPERATIONS(UIBtnHunt, OnClickBtnHunt)
};
