#pragma once

#include <functional>

#include "app/widgets/UINums.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Countdown.h"
#include "ui/seamap/map/UITaskDrag.h"

class TaskInst;
class UITaskItem;
struct TaskData;

// Base of the icons of tasks, on the sea map and on a chapter's board: name, picture, lock and time. A template has the
// widgets that it wants.
class UITaskIconBase : public Component {
 public:
  void Create(UITaskItem& item, bool first_open);
  virtual void UpdateStatus();
  void OnClickIcon();

  bool ValidParent() const;
  bool IsEnable() const;  // once true, both stay so
  UITaskItem* MyTaskItem() const { return m_task_item.Get(); }

  const TaskData* MyData = nullptr;
  RecordPtr<TaskInst> MyInst;  // null for a level that is not open yet
  Ref<Button> UIBtnClick;

 protected:
  void Created() override;

  // Shows a wait that runs down, until the next UpdateStatus; at its end there is one.
  void ShowCountdown(std::function<float()> seconds_left, float total);
  void ShowTaskCountdown();
  void ShowBadge(bool shown);

  Ref<Label> UILabelTitle, UILabelTime;
  Ref<Sprite> UISpriteIcon, UISpriteTitleBG, UISpriteLock, UISpriteTime, UISpriteTimeBG;
  Ref<ProgressBar> UISliderTime;
  std::vector<Ref<Sprite>> UIStarList;

 private:
  void OnGetTaskInstData(TaskInst& task);
  void UnlockIfOpen();  // once the task has opened

  Ref<UINums> UINumsIcon;
  Ref<TweenAlpha> TweenAlphaStart;

  Ref<UITaskItem> m_task_item;
  mutable bool m_valid_parent = false, m_is_enable = false;
  bool m_shows_lock = false;
  Countdown m_countdown;

  OPTIONAL_FIELDS(UITaskIconBase, UIBtnClick, UILabelTitle, UILabelTime, UISpriteIcon, UISpriteTitleBG, UISpriteLock,
                  UISpriteTime, UISpriteTimeBG, UISliderTime, UIStarList, UINumsIcon, TweenAlphaStart)
};

// The place of a task, which is that of its template. It carries the task's icon.
class UITaskItem : public MapObject {
 public:
  // May be told again. Unless it is the first opening, the icon fades in.
  void Create(const TaskData& row, TaskInst* task, bool first_open);
  void UpdateStatus();
  bool IsEnable() const { return MyIcon && MyIcon->IsEnable(); }
  void ShowEffectPoint(bool shown);

  const TaskData* MyData = nullptr;
  RecordPtr<TaskInst> MyInst;
  Ref<UITaskIconBase> MyIcon;
  Template<UITaskIconBase> PrefabIcon;

 private:
  Template<SceneObject> PrefabEffectPoint;  // while the task is open

  bool m_first_open = true;
  Ref<SceneObject> m_point_effect;

  OPTIONAL_FIELDS(UITaskItem, PrefabIcon, PrefabEffectPoint)
};
