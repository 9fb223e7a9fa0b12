#include "ui/seamap/activities/UIGroupTaskInfo.h"

#include "app/widgets/Looks.h"
#include "data/rows/ActivityRows.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"

COMPONENT(UIGroupActivityItem)
COMPONENT(UIGroupTaskInfo)

// Shows the tribe that has started the hunt, and the one that has joined it, if any.
void UIGroupActivityItem::Create(ActivityInst& activity) {
  std::string starter, partner;
  for (const ActivityInst::SyncData& member : activity.RankDataList) {
    if (member.TribeInstID == activity.TribeInstID) {
      starter = EscapeMarkup(member.Name);
    } else if (member.Value > 0 && partner.empty()) {  // tribes that were only asked for help have done no damage
      partner = EscapeMarkup(member.Name);
    }
  }
  SetText(UILabelName, starter);
  SetText(UILabelPlayer, partner);
  SetShown(UIBtnPlay, partner.empty());
  SetAvailable(UIBtnPlay, SeaMap::MyTribe().GetRemainBossTaskCountToday() > 0);
  SeaMap::ShowPercent(UILabelProcess, CeilToInt(activity.CurProgress * 100));
  m_countdown.Start(
      *this, [hunt = RecordPtr(&activity)] { return hunt->RemainTime(); },
      [this](int seconds) { ShowTime(UILabelTime, seconds); });
}

void UIGroupTaskInfo::Create(TaskInst& task, const ActivityData& row) {
  m_task_inst = &task;
  SetShown(UILabelEmpty, false);
  Listen(ActivityMessages::OnGetFriendsActivitiesData, &UIGroupTaskInfo::OnGetFriendsActivitiesData);
  const auto request_hunts = [id = row.ID] { ActivityMessages::SubmitGetFriendsActivities(id); };
  Listen(CommonManager::OnNewDay, request_hunts);
  request_hunts();
}

void UIGroupTaskInfo::OnGetFriendsActivitiesData(const std::vector<ActivityInst*>& activities) {
  SetShown(UILabelEmpty, activities.empty());
  m_friends_obj_list.Rebuild(PrefabItem, FriendsRoot, activities, [this](UIGroupActivityItem& row, ActivityInst* each) {
    row.Create(*each);
    Listen(row.UIBtnPlay->OnClick, [this, hunt = RecordPtr(each)] { Join(*hunt); });
  });
}

void UIGroupTaskInfo::OnClickReturn() {
  CloseUI();
  UITaskBoard::ShowActivityInfo(*m_task_inst);
}
