#pragma once

#include <functional>

#include "app/widgets/UINums.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Countdown.h"
#include "ui/seamap/map/UITaskDrag.h"

class TaskInst;
class UITaskItem;
struct TaskData;

// Base of the icons of tasks on the sea map and in the panels of chapters.
class UITaskIconBase : public Component {
 public:
  void Create(UITaskItem& item, bool first_open);
  virtual void UpdateStatus();
  void OnClickIcon();

  // Once true, ValidParent and IsEnable stay true.
  bool ValidParent() const;  // the player has got far enough for the task (TaskInfo::IsReached)
  bool IsEnable() const;     // ValidParent, and the tribe has the required grade
  UITaskItem* MyTaskItem() const { return m_task_item.Get(); }

  const TaskData* MyData = nullptr;
  RecordPtr<TaskInst> MyInst;  // null if the tribe has no record of the task yet
  Ref<Button> UIBtnClick;

 protected:
  void Created() override;

  // Shows the remaining time, and calls UpdateStatus when the time is over. Call this function after
  // UITaskIconBase::UpdateStatus, because UITaskIconBase::UpdateStatus hides the countdown.
  void ShowCountdown(std::function<float()> seconds_left, float total_seconds);
  void ShowTaskCountdown();
  void ShowBadge(bool shown);

  Ref<Label> UILabelTitle, UILabelTime;
  Ref<Sprite> UISpriteIcon, UISpriteTitleBG, UISpriteLock, UISpriteTime, UISpriteTimeBG;
  Ref<ProgressBar> UISliderTime;
  std::vector<Ref<Sprite>> UIStarList;

 private:
  void OnGetTaskInstData(TaskInst& task);
  void UnlockIfOpen();

  Ref<UINums> UINumsIcon;
  Ref<TweenAlpha> TweenAlphaStart;

  Ref<UITaskItem> m_task_item;
  mutable bool m_valid_parent = false, m_is_enable = false;
  bool m_shows_lock = false;
  Countdown m_countdown;

  OPTIONAL_FIELDS(UITaskIconBase, UIBtnClick, UILabelTitle, UILabelTime, UISpriteIcon, UISpriteTitleBG, UISpriteLock,
                  UISpriteTime, UISpriteTimeBG, UISliderTime, UIStarList, UINumsIcon, TweenAlphaStart)
};

// A task's place on the map or in the panel of its chapter. The task's icon is a child of this object.
class UITaskItem : public MapObject {
 public:
  // Shows the task. Can be called again after a change. If `first_open` is false, the icon fades in. Otherwise, the
  // icon appears at once.
  void Create(const TaskData& row, TaskInst* task, bool first_open);
  void UpdateStatus();
  bool IsEnable() const { return MyIcon && MyIcon->IsEnable(); }
  void ShowEffectPoint(bool shown);

  const TaskData* MyData = nullptr;
  RecordPtr<TaskInst> MyInst;
  Ref<UITaskIconBase> MyIcon;
  Template<UITaskIconBase> PrefabIcon;

 private:
  Template<SceneObject> PrefabEffectPoint;  // a mark that UpdateStatus shows on open tasks

  bool m_first_open = true;
  Ref<SceneObject> m_point_effect;

  OPTIONAL_FIELDS(UITaskItem, PrefabIcon, PrefabEffectPoint)
};
