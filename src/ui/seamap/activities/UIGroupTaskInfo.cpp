/*
 * Fills a panel with friends' hunts, one row for each hunt in the server's reply. Create registers
 * its listeners before sending the first request, and every reply rebuilds the whole list, so a
 * row's texts and button are only as recent as the last reply.
 */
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

// Shows the tribe that has started the hunt, and the tribe that has helped. Until one has helped, there is a button to
// join.
void UIGroupActivityItem::Create(ActivityInst& activity) {
  std::string starter, partner;
  for (const ActivityInst::SyncData& tribe : activity.RankDataList) {
    const bool has_fought = tribe.Value > 0;  // a tribe can be in the list before it has hit the boss
    if (tribe.TribeInstID == activity.TribeInstID) {
      // The starter is recognised by id, even with a score of 0. The partner is the first other
      // tribe with a score above 0: after the starter, scores of 0 and 30 make the second of them
      // the partner.
      starter = EscapeMarkup(tribe.Name);
    } else if (has_fought && partner.empty()) {
      partner = EscapeMarkup(tribe.Name);
    }
  }
  SetText(UILabelName, starter);
  SetText(UILabelPlayer, partner);
  const bool has_hunts_left = SeaMap::MyTribe().GetRemainBossTaskCountToday() > 0;
  SetShown(UIBtnPlay, partner.empty());
  SetAvailable(UIBtnPlay, has_hunts_left);
  // Rounds up, so a progress of 0.001 already shows as 1 percent.
  SeaMap::ShowPercent(UILabelProcess, CeilToInt(activity.CurProgress * 100));
  m_countdown.Start(
      *this, [hunt = RecordPtr(&activity)] { return hunt->RemainTime(); },
      [this](int seconds) { ShowTime(UILabelTime, seconds); });
}

void UIGroupTaskInfo::Create(TaskInst& task, const ActivityData& row) {
  m_task_inst = &task;
  // Until a reply arrives, it is unknown whether the list is empty.
  SetShown(UILabelEmpty, false);
  Listen(ActivityMessages::OnGetFriendsActivitiesData, &UIGroupTaskInfo::OnGetFriendsActivitiesData);
  const auto request_hunts = [id = row.ID] { ActivityMessages::SubmitGetFriendsActivities(id); };
  // The rows read today's remaining hunts only when built, so a new day needs a new list.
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
