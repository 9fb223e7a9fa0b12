#pragma once

#include "data/ProductStack.h"
#include "data/rows/ActivityRows.h"
#include "platform/ui/Lists.h"
#include "ui/seamap/activities/ActivityPanel.h"

class PlayerInst;
class TaskInst;
class UIActRankItem;

// The panel in which the player joins the fight of all tribes against the world boss, or a hunt with friends.
class UITaskActivityInfo : public ActivityPanel {
 public:
  void Create(TaskInst& task, const ActivityData& row);

 private:
  bool IsWorld() const { return m_type == ActivityType::World; }
  void ListenToRecords();
  void RequestRecords();
  void ShowRow(const ActivityData& row);
  void ShowActivity(ActivityInst& activity);
  void OnGetActivityInstData(ActivityInst& activity);
  void RefreshHunt();
  void UpdateCurActivityStatus();
  void ShowWorldStatus();
  void ShowWhyCannotFight();
  void ShowGroupStatus();
  void ShowRanking(const ActivityInst& activity);
  void OnGetLastPlayerInstData(PlayerInst& player);

  void OnClickStart();
  void OnClickGetReward();
  void OnFinishActivityData(ActivityInst*, bool ok, const ProductStacks& rewards);
  void OnClickGroupFriends();
  void OnClickShowMarket();

  Ref<Label> UILabelName, UILabelInfo, UILabelGrade, UILabelRankTips, UILabelInfoTips, UILabelTime, UILabelCantPlayTips,
      UILabelPlayer, UILabelProcess, UILabelEmpty;
  Ref<Grid> RankRoot;
  Template<UIActRankItem> PrefabRankItem;
  Ref<UIActRankItem> MyLastRank;
  Ref<Label> UILabelMyResult;  // the title above MyLastRank
  Ref<Button> UIBtnStart, UIBtnGetReward;

  RecordPtr<TaskInst> m_task_inst;
  ActivityType m_type;  // the world boss or the hunts
  const ActivityData* m_activity_data = nullptr;
  RecordPtr<ActivityInst> m_activity_inst;   // the activity that the panel shows
  int m_ranked_inst_id = 0;                  // id of the activity whose ranking was shown last, or 0
  RecordPtr<PlayerInst> m_my_latest_result;  // the player's latest result, perhaps from an earlier activity
  PendingRequest m_refresh_request;          // fetches the activity's latest state before the player joins
  // The activity that the player wants to join. He joins as soon as the server has sent the latest state of this
  // activity.
  RecordPtr<ActivityInst> m_activity_to_start;
  RowList<UIActRankItem> m_rank_obj_list;

  FIELDS(UITaskActivityInfo, UILabelName, UILabelInfo, UILabelTime, UILabelCantPlayTips, UIBtnStart)
  OPTIONAL_FIELDS(UITaskActivityInfo, UILabelGrade, UILabelRankTips, UILabelInfoTips, UILabelPlayer, UILabelProcess,
                  UILabelEmpty, RankRoot, PrefabRankItem, MyLastRank, UILabelMyResult, UIBtnGetReward)
  OPERATIONS(UITaskActivityInfo, OnClickStart, OnClickGetReward, OnClickGroupFriends, OnClickShowMarket)
};
