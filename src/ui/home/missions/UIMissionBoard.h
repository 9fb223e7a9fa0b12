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

// Lists the live missions of one type; each use has a template of its own. With tabs it also shows two rankings and
// what their ranks will win.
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

  Ref<SceneObject> EmptyTips;  // where there is no mission

 private:
  bool HasPeriods() const;  // each of its missions
  void UpdateMissionList();
  void UpdateTitle();
  void ClearList();
  void FillRow(UIMissionItem& row, const Ref<MissionBase>& mission);
  UIMissionItem* RowOf(const MissionBase& mission) const;
  bool IsListComplete() const { return m_rows.IsComplete() && m_bands.IsComplete() && m_late_rows == 0; }
  void OnRowsComplete();
  UIMissionItem* CurrentDayRow() const;
  void CenterOn(UIMissionItem& row);
  Vec3 RowStep() const;
  void SortItems();
  void OnMissionCreate(MissionBase& mission);
  void OnMissionFinished(MissionBase& mission);

  void SetBtnStatus(int index);
  void OnClickSevenDaysGrade();

  // UIMissionBoardRanks.cpp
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
  bool ShowFinished = false;  // also those that are done; a Main mission needs it to stay after its first star
  bool ShortByAchieved = false;
  int MaxCount = 50;  // lines of a ranking

  Ref<Label> UILabelTitle;
  Template<UIMissionItem> PrefabItem;
  Ref<Grid> ItemRoot;
  Ref<ScrollView> ContentView;
  Ref<Centering> CenterOnChild;
  Ref<SceneObject> BgGuang;  // the glow behind today
  std::vector<Ref<Button>> TabBtnList;
  std::vector<Ref<Label>> TipLabelList;  // by tab

  Template<UIMissionItemGrade> PrefabBandItem;
  Template<UIActMissionItemRank> PrefabRankItem;
  Ref<SceneObject> RankGridRoot, MyRankRoot, LabelTimeRoot;
  Ref<SceneObject> RankTips;  // until there is a ranking
  Ref<Label> UILabelTime, UILabelRankKind;

  RowList<UIMissionItem> m_rows;
  RowList<UIMissionItemGrade> m_bands;
  RowList<UIActMissionItemRank> m_rank_rows, m_my_rank;
  int m_late_rows = 0;                       // of missions that came while it was open, and have no row yet
  std::optional<TribeRankType> m_rank_type;  // of the selected tab; none for the missions

  FIELDS(UIMissionBoard, MyMissionType, ShowMaskBG, ShowFinished, ShortByAchieved, MaxCount)
  OPTIONAL_FIELDS(UIMissionBoard, UILabelTitle, PrefabItem, ItemRoot, ContentView, CenterOnChild, BgGuang, EmptyTips,
                  TabBtnList, TipLabelList, PrefabBandItem, PrefabRankItem, RankGridRoot, MyRankRoot, LabelTimeRoot,
                  RankTips, UILabelTime, UILabelRankKind)
  OPERATIONS(UIMissionBoard, OnClickSevenDaysGrade, OnClickGradeRank, OnClickPointRank, OnClickPay)

  static constexpr float RowInterval = 0.1f;  // seconds from one row to the next
};
