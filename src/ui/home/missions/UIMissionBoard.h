#pragma once

#include <optional>
#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "data/rows/MissionRows.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TribeRankInfo.h"
#include "platform/ui/Lists.h"

class MissionBase;
class UIActMissionItemRank;
class UIMissionItem;
class UIMissionItemGrade;
struct ActivityType;

// Lists the missions of one type (MyMissionType). The template can add tabs with rankings of tribes.
class UIMissionBoard : public UIGameBehavier {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Event<UIMissionBoard&, bool /*opened*/> OnMissionBoardOpened;
  static inline Event<> OnMissionBoardClosed;

  void CloseUI() override;

  MissionType MyMissionType = MissionType::Main;

 protected:
  void Created() override;
  void Start() override;
  void Destroyed() override;

  std::vector<Ref<MissionBase>> MissionsOfMyType() const;

  Ref<SceneObject> EmptyTips;  // is shown if the list is empty

 private:
  bool HasPeriods() const;  // whether the missions can only be done between certain dates
  void UpdateMissionList();
  void UpdateTitle();
  void ClearList();
  void FillRow(UIMissionItem& row, const Ref<MissionBase>& mission);
  UIMissionItem* RowOf(const MissionBase& mission) const;
  bool IsListComplete() const { return m_rows.IsComplete() && m_reward_rows.IsComplete() && m_pending_rows == 0; }
  void OnRowsComplete();
  UIMissionItem* CurrentDayRow() const;
  void ScrollTo(UIMissionItem& row);
  Vec3 RowStep() const;
  void SortItems();
  void OnMissionCreate(MissionBase& mission);
  void AddPendingRow(const Ref<MissionBase>& mission);
  void OnMissionFinished(MissionBase& mission);
  void OnNewDay();

  void SetBtnStatus(int index);  // selects a tab
  void OnClickSevenDaysGrade();

  // The rankings; see UIMissionBoardRanks.cpp
  void OnClickGradeRank();
  void OnClickPointRank();
  void OnClickPay();
  void ShowRankTab(int index, ActivityType activity_type, TribeRankType type);
  void UpdateActivityList(ActivityType activity_type);
  void InitTribeList();
  void UpdateTribeList(const std::vector<TribeRankInfo>& list);
  void OnGetRankListData(TribeRankType type, const std::vector<TribeRankInfo>& list);
  void OnGetRankByTribeData(int tribe_inst_id, int rank, TribeRankType type);

  bool ShowMaskBG = false;
  bool ShowFinished = false;     // whether missions stay in the list after the player has claimed their reward
  bool ShortByAchieved = false;  // whether missions with a claimable reward come first
  int MaxCount = 50;             // largest number of rows in a ranking

  Ref<Label> UILabelTitle;
  Template<UIMissionItem> PrefabItem;
  Ref<Grid> ItemRoot;
  Ref<ScrollView> ContentView;
  Ref<Centering> CenterOnChild;
  // A glow behind today's mission. Only used in the list of missions for the player's first seven days in the game.
  Ref<SceneObject> BgGuang;
  std::vector<Ref<Button>> TabBtnList;
  std::vector<Ref<Label>> TipLabelList;  // a description for each tab

  Template<UIMissionItemGrade> PrefabBandItem;
  Template<UIActMissionItemRank> PrefabRankItem;
  Ref<SceneObject> RankGridRoot, MyRankRoot, LabelTimeRoot;
  Ref<SceneObject> RankTips;  // is shown until the first ranking appears
  Ref<Label> UILabelTime, UILabelRankKind;

  RowList<UIMissionItem> m_rows;
  RowList<UIMissionItemGrade> m_reward_rows;  // the rewards of the selected ranking
  RowList<UIActMissionItemRank> m_rank_rows, m_my_rank;
  int m_pending_rows = 0;                    // number of new missions whose rows appear after a delay
  std::optional<TribeRankType> m_rank_type;  // the ranking in the selected tab; empty if the tab shows the missions

  FIELDS(UIMissionBoard, MyMissionType, ShowMaskBG, ShowFinished, ShortByAchieved, MaxCount)
  OPTIONAL_FIELDS(UIMissionBoard, UILabelTitle, PrefabItem, ItemRoot, ContentView, CenterOnChild, BgGuang, EmptyTips,
                  TabBtnList, TipLabelList, PrefabBandItem, PrefabRankItem, RankGridRoot, MyRankRoot, LabelTimeRoot,
                  RankTips, UILabelTime, UILabelRankKind)
  OPERATIONS(UIMissionBoard, OnClickSevenDaysGrade, OnClickGradeRank, OnClickPointRank, OnClickPay)

  static constexpr float RowInterval = 0.1f;  // seconds from the appearance of one row to that of the next
};
