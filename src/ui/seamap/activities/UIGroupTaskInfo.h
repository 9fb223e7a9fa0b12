#pragma once

#include "platform/ui/Countdown.h"
#include "platform/ui/Lists.h"
#include "ui/seamap/activities/ActivityPanel.h"

class TaskInst;
struct ActivityData;

// A hunt that a friend has started, with a button to join it. If any tribe has already helped the friend in this hunt,
// the button is hidden.
class UIGroupActivityItem : public Component {
 public:
  void Create(ActivityInst& activity);

  Ref<Button> UIBtnPlay;

 private:
  Ref<Label> UILabelName, UILabelPlayer, UILabelProcess, UILabelTime;

  Countdown m_countdown;

  FIELDS(UIGroupActivityItem, UIBtnPlay, UILabelName, UILabelPlayer, UILabelProcess, UILabelTime)
};

// Lists the hunts that friends have started.
class UIGroupTaskInfo : public ActivityPanel {
 public:
  void Create(TaskInst& task, const ActivityData& row);

 private:
  void OnGetFriendsActivitiesData(const std::vector<ActivityInst*>& activities);
  void OnClickReturn();

  Template<UIGroupActivityItem> PrefabItem;
  Ref<Grid> FriendsRoot;
  Ref<Label> UILabelEmpty;

  RecordPtr<TaskInst> m_task_inst;
  RowList<UIGroupActivityItem> m_friends_obj_list;

  FIELDS(UIGroupTaskInfo, PrefabItem, FriendsRoot)
  OPTIONAL_FIELDS(UIGroupTaskInfo, UILabelEmpty)
  OPERATIONS(UIGroupTaskInfo, OnClickReturn)
};
