#pragma once

#include <functional>

#include "model/tasks/TaskInst.h"
#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"
#include "ui/seamap/map/MapPanel.h"

class BoxInst;
class UIPortEventItemBase;
class UIPriceItem;

// Base of the panels for the events of ports and islands. An event waits, then runs, and is achieved if it succeeds.
// Derived classes show these states in ShowState.
class UIPortEventInfoBase : public MapPanel {
 public:
  // Only one of the derived panels can be open: UIManager::Replace closes the open panel that has the same Place.
  using Place = UIPortEventInfoBase;

  void Create(TaskInst& task);
  void UpdateStatus();

  RecordPtr<TaskInst> MyInst;

 protected:
  virtual void ShowState(TaskState) {}
  virtual void OnEventStarted() { UpdateStatus(); }
  virtual void OnEventAchieved() { UpdateStatus(); }
  virtual void OnClickBoxItem(UIPortEventItemBase&) {}

  void ShowTitle(std::string_view key) { SetText(UILabelTitle, Texts::Get(key)); }
  void ShowRemainTime(std::string_view title_key = {});
  void CreateBoxItemList(const std::vector<BoxInst*>& boxes);
  void CreateRewardList(const ProductStacks& rewards);
  void ShowDetails(BoxInst* box);    // null hides them
  bool CanPayForRemainTime() const;  // whether the player has enough diamonds; warns if not

  void OnClickStartUseResource();
  void OnClickStartWithoutResource();
  void OnClickAchieveUseDiamond();
  virtual void OnClickAchieveWithoutDiamond();
  // Finishing an event costs no diamonds.
  void OnClickFinishUseDiamond() { UIPortEventInfoBase::OnClickFinishWithoutDiamond(); }
  virtual void OnClickFinishWithoutDiamond();

  Ref<Button> UIBtnStart, UIBtnAchieve, UIBtnFinish;
  Ref<Label> UILabelTitle, UILabelInfo;
  Ref<ProgressBar> UISliderRemain;
  Ref<UIPortEventItemBase> MyEventInfo;  // details of the ship or the box of cargo that the player has selected

  RowList<UIPortEventItemBase> m_obj_list;
  bool m_has_new_state = false;  // whether the event's state has changed at the latest update

 private:
  void ListenToReplies();
  void UpdateIfStateChanged();

  Ref<Label> UILabelTimeTitle, UILabelRemainTime;
  Ref<UIPriceItem> UIPriceItemSkip;
  Ref<Grid> ItemRoot, RewardRoot;
  Template<UIPortEventItemBase> PrefabBoxItem;
  Template<UIPriceItem> PrefabRewardItem;

  RowList<UIPriceItem> m_reward_obj_list;
  TaskState m_last_task_state;
  Countdown m_countdown;

  OPTIONAL_FIELDS(UIPortEventInfoBase, UIBtnStart, UIBtnAchieve, UIBtnFinish, UILabelTitle, UILabelInfo, UISliderRemain,
                  MyEventInfo, UILabelTimeTitle, UILabelRemainTime, UIPriceItemSkip, ItemRoot, RewardRoot,
                  PrefabBoxItem, PrefabRewardItem)
  OPERATIONS(UIPortEventInfoBase, OnClickStartUseResource, OnClickStartWithoutResource, OnClickAchieveUseDiamond,
             OnClickAchieveWithoutDiamond, OnClickFinishUseDiamond, OnClickFinishWithoutDiamond)
};
