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

void UIGroupActivityItem::Create(ActivityInst& activity) {
  std::string starter, partner;
  for (const ActivityInst::SyncData& member : activity.RankDataList) {
    if (member.TribeInstID == activity.TribeInstID) {
      starter = EscapeMarkup(member.Name);
    } else if (member.Value > 0 && partner.empty()) {  // the starter's fans are listed, too, once he has called them
      partner = EscapeMarkup(member.Name);
    }
  }
  SetText(UILabelName, starter);
  SetText(UILabelPlayer, partner);
  SetShown(UIBtnPlay, partner.empty());
  SetAvailable(UIBtnPlay, SeaMap::MyTribe().GetRemainBossTaskCountToday() > 0);
  SeaMap::ShowPercent(UILabelProcess, CeilToInt(activity.CurProgress * 100));
  m_countdown.Start(
      *this, [held = RecordPtr(&activity)] { return held->RemainTime(); },
      [this](int seconds) { ShowTime(UILabelTime, seconds); });
}

void UIGroupTaskInfo::Create(TaskInst& task, const ActivityData& row) {
  m_task_inst = &task;
  SetShown(UILabelEmpty, false);
  Listen(ActivityMessages::OnGetFriendsActivitiesData, &UIGroupTaskInfo::OnGetFriendsActivitiesData);
  const auto ask = [id = row.ID] { ActivityMessages::SubmitGetFriendsActivities(id); };
  Listen(CommonManager::OnNewDay, ask);
  ask();
}

void UIGroupTaskInfo::OnGetFriendsActivitiesData(const std::vector<ActivityInst*>& activities) {
  SetShown(UILabelEmpty, activities.empty());
  m_friends_obj_list.Rebuild(PrefabItem, FriendsRoot, activities, [this](UIGroupActivityItem& row, ActivityInst* each) {
    row.Create(*each);
    Listen(row.UIBtnPlay->OnClick, [this, held = RecordPtr(each)] { Join(*held); });
  });
}

void UIGroupTaskInfo::OnClickReturn() {
  CloseUI();
  UITaskBoard::ShowActivityInfo(*m_task_inst);
}
