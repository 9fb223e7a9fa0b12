#include "ui/home/missions/UIMissionBoard.h"

#include "app/openers/HomeOpeners.h"
#include "app/openers/MissionOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "missions/MissionBase.h"
#include "missions/MissionManager.h"
#include "model/base/CommonManager.h"
#include "net/protocol/messages/BattleMessages.h"
#include "platform/base/Sort.h"
#include "ui/home/missions/RankingRows.h"
#include "ui/home/missions/UIMissionItem.h"

COMPONENT(UIMissionBoard)

UIMissionBoard* UIManager::ShowMission() { return Show<UIMissionBoard>({.Template = "PrefabUIMainMission"}); }
UIMissionBoard* UIManager::ShowUIMissionBoard(MissionType type) {
  return Replace<UIMissionBoard>(
      {.Template = type == MissionType::Main ? "PrefabUIMainMission" : "PrefabUIDailyMission"});
}
void UIManager::ShowUIDailyReward() { Replace<UIMissionBoard>({.Template = "PrefabUIMissionSevenDays"}); }
void UIManager::ShowUIUpgradeMissionBoard() { Replace<UIMissionBoard>({.Template = "PrefabUIMissionSevenDaysGrade"}); }
void UIManager::ShowUIPayMissionBoard() { Replace<UIMissionBoard>({.Template = "PrefabUIMissionPayReturn"}); }
void UIManager::CloseUIMissionBoard() { Close<UIMissionBoard>(); }

void UIMissionBoard::Created() {
  UIGameBehavier::Created();
  SetShown(BgGuang, false);
  if (CenterOnChild) CenterOnChild->SetOn(false);  // or a drag would end with a row in the middle
  Listen(m_rows.OnComplete, &UIMissionBoard::OnRowsComplete);
  Listen(MissionManager::OnMissionCreate, &UIMissionBoard::OnMissionCreate);
  Listen(MissionBase::OnMissionFinished, &UIMissionBoard::OnMissionFinished);
  Listen(CommonManager::OnNewDay, [this] {
    if (HasPeriods() && !m_rank_type) UpdateMissionList();
    // Daily missions come by themselves, and then find their places.
    if (ShortByAchieved) After(RowInterval, &UIMissionBoard::UpdateMissionList);
  });
  Listen(BattleMessages::OnGetRankListData, &UIMissionBoard::OnGetRankListData);
  Listen(BattleMessages::OnGetRankByTribeData, &UIMissionBoard::OnGetRankByTribeData);
}

void UIMissionBoard::Start() {
  UIGameBehavier::Start();
  if (ShowMaskBG) ShowMask();
  SetBtnStatus(0);
  UpdateMissionList();
  UpdateTitle();
  OnMissionBoardOpened(*this, true);
}

void UIMissionBoard::Destroyed() {
  UIGameBehavier::Destroyed();
  StopListening();
  OnMissionBoardOpened(*this, false);
}

void UIMissionBoard::CloseUI() {
  UIManager::CloseUIGetReward();
  UIGameBehavier::CloseUI();
  OnMissionBoardClosed();
}

void UIMissionBoard::UpdateTitle() { SetText(UILabelTitle, Texts::Get("Mission" + std::string(MyMissionType.Name()))); }

// --- tabs ---

void UIMissionBoard::SetBtnStatus(int index) {
  SelectTab(TabBtnList, index);
  for (int i = 0; i < std::ssize(TipLabelList); ++i) SetShown(TipLabelList[i], i == index);
}

void UIMissionBoard::OnClickSevenDaysGrade() {
  if (!IsListComplete()) return;
  m_rank_type.reset();
  UpdateMissionList();
  UpdateTitle();
  SetBtnStatus(0);
}

// --- the rows ---

std::vector<Ref<MissionBase>> UIMissionBoard::MissionsOfMyType() const {
  MissionManager::Missions missions;
  if (MissionManager::Instance) missions = MissionManager::Instance->CurMissionList;
  std::erase_if(missions, [this](const Ref<MissionBase>& each) { return !each || each->MyType() != MyMissionType; });
  return missions;
}

bool UIMissionBoard::HasPeriods() const {
  return MyMissionType == MissionType::SevenDays || MyMissionType == MissionType::SevenDaysGrade;
}

void UIMissionBoard::ClearList() {
  if (BgGuang) {  // or it would go with the row of yesterday
    BgGuang->SetParent(&Object());
    BgGuang->Show(false);
  }
  m_rows.Clear();
  m_bands.Clear();
  SetShown(EmptyTips, false);
  SetShown(LabelTimeRoot, false);
  if (ContentView) ContentView->Reset();
}

void UIMissionBoard::UpdateMissionList() {
  ClearList();
  if (!PrefabItem || !ItemRoot) return;
  MissionManager::Missions missions = MissionsOfMyType();
  std::erase_if(missions, [this](const Ref<MissionBase>& each) {
    each->MyInst->CheckMissionValid();  // a new day may have begun, or its period ended
    return !ShowFinished && each->MyInst->MyStep() == MissionStep::Finished;
  });
  StableSort(missions, [this](const Ref<MissionBase>& a, const Ref<MissionBase>& b) {
    return (ShortByAchieved ? MissionManager::CompareItemByAchieve(*a, *b)
                            : MissionManager::CompareMissionByID(*a, *b)) < 0;
  });
  m_rows.RebuildOneByOne(*this, RowInterval, PrefabItem, ItemRoot, std::move(missions),
                         [this](UIMissionItem& row, const Ref<MissionBase>& mission) { FillRow(row, mission); });
}

void UIMissionBoard::FillRow(UIMissionItem& row, const Ref<MissionBase>& mission) {
  if (!mission) return m_rows.Remove(row);  // it has ended while it waited for its turn
  if (HasPeriods()) {
    row.Create(this, *mission, MyMissionType == MissionType::SevenDays);
  } else {
    row.Create(this, *mission);
  }
}

UIMissionItem* UIMissionBoard::RowOf(const MissionBase& mission) const {
  return m_rows.Find([&mission](const UIMissionItem& row) { return row.MyInst->ID == mission.MyInst->ID; });
}

void UIMissionBoard::OnMissionCreate(MissionBase& mission) {
  if (mission.MyType() != MyMissionType || m_rank_type || !PrefabItem || !ItemRoot) return;
  if (UIMissionItem* of_yesterday = RowOf(mission)) m_rows.Remove(*of_yesterday);
  ++m_late_rows;
  After(RowInterval, [this, late = Ref<MissionBase>(mission)] {
    --m_late_rows;
    if (UIMissionItem* row = late && !RowOf(*late) ? m_rows.Add(PrefabItem, ItemRoot) : nullptr) FillRow(*row, late);
    ItemRoot->Reposition();
    OnRowsComplete();
  });
}

void UIMissionBoard::OnMissionFinished(MissionBase& mission) {
  UIMissionItem* row = ShowFinished || MyMissionType == MissionType::SevenDays ? nullptr : RowOf(mission);
  if (!row) return;
  m_rows.Remove(*row);
  SortItems();
  SetShown(EmptyTips, m_rows.empty() && IsListComplete());
}

// --- places ---

Vec3 UIMissionBoard::RowStep() const {
  const bool is_level = ItemRoot->Direction == GridDirection::Horizontal;
  return is_level ? Vec3{ItemRoot->CellWidth, 0, 0} : Vec3{0, -ItemRoot->CellHeight, 0};
}

void UIMissionBoard::SortItems() {
  constexpr float Pull = 9;
  float index = 0;
  for (const Ref<UIMissionItem>& row : m_rows) Spring::Begin(row->Object(), RowStep() * index++, Pull);
}

// Brings the first reward that waits into view, or else today.
void UIMissionBoard::OnRowsComplete() {
  if (!IsListComplete()) return;
  SetShown(EmptyTips, m_rows.empty());
  UIMissionItem* today = CurrentDayRow();
  if (today && BgGuang) {
    BgGuang->SetParent(&today->Object());
    BgGuang->Position = {};
    BgGuang->Show(true);
  }
  UIMissionItem* first =
      m_rows.Find([](const UIMissionItem& row) { return row.MyInst->MyStep() == MissionStep::Achieve; });
  if (first || today) CenterOn(first ? *first : *today);
}

// The last day that is open; else the one before the first that is still to come; else the last.
UIMissionItem* UIMissionBoard::CurrentDayRow() const {
  if (MyMissionType != MissionType::SevenDays) return nullptr;
  UIMissionItem *today = nullptr, *last = nullptr;
  for (const Ref<UIMissionItem>& row : m_rows) {
    if (row->MyInst->CheckMissionValid()) {
      today = row.Get();
    } else if (!today && row->MyInst->MyStep() == MissionStep::None) {
      today = last;
    }
    last = row.Get();
  }
  return today ? today : last;
}

void UIMissionBoard::CenterOn(UIMissionItem& row) {
  const Panel* panel = ContentView ? ContentView->Get<Panel>() : nullptr;
  if (!panel || !CenterOnChild) return;
  const Vec3 far_end = row.Object().Position + RowStep();
  if (far_end.x > panel->ClipSize.x || -far_end.y > panel->ClipSize.y) CenterOnChild->Center(row.Object());
}
