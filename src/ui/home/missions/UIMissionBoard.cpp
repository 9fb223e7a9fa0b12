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

// Updates the list whenever missions appear or finish, and the rankings whenever the server sends them.
void UIMissionBoard::Created() {
  UIGameBehavier::Created();
  SetShown(BgGuang, false);                        // the glow that marks the present day; OnRowsComplete shows it
  if (CenterOnChild) CenterOnChild->SetOn(false);  // when on, it moves a row to the middle after each drag
  Listen(m_rows.OnComplete, &UIMissionBoard::OnRowsComplete);
  Listen(MissionManager::OnMissionCreate, &UIMissionBoard::OnMissionCreate);
  Listen(MissionBase::OnMissionFinished, &UIMissionBoard::OnMissionFinished);
  Listen(CommonManager::OnNewDay, &UIMissionBoard::OnNewDay);
  Listen(BattleMessages::OnGetRankListData, &UIMissionBoard::OnGetRankListData);
  Listen(BattleMessages::OnGetRankByTribeData, &UIMissionBoard::OnGetRankByTribeData);
}

void UIMissionBoard::Start() {
  UIGameBehavier::Start();
  if (ShowMaskBG) ShowMask();
  SetBtnStatus(/*index=*/0);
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

// Called by the first tab. Returns from a ranking to the list of missions.
void UIMissionBoard::OnClickSevenDaysGrade() {
  if (!IsListComplete()) return;
  m_rank_type.reset();
  UpdateMissionList();
  UpdateTitle();
  SetBtnStatus(/*index=*/0);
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

// Removes all rows: missions or the rewards of a ranking, depending on the selected tab.
void UIMissionBoard::ClearList() {
  if (BgGuang) {  // takes the glow away from its row, which is destroyed next
    BgGuang->SetParent(&Object());
    BgGuang->Show(false);
  }
  m_rows.Clear();
  m_reward_rows.Clear();
  SetShown(EmptyTips, false);
  SetShown(LabelTimeRoot, false);
  if (ContentView) ContentView->Reset();
}

// Lists the missions again, sorted by ID. With ShortByAchieved, those whose reward can be claimed come first, and then
// those for which the player can do something now.
void UIMissionBoard::UpdateMissionList() {
  ClearList();
  if (!PrefabItem || !ItemRoot) return;
  MissionManager::Missions missions;
  for (const Ref<MissionBase>& each : MissionsOfMyType()) {
    MissionInst& record = *each->MyInst;
    // Ends the mission if its time is over, unless its reward is waiting. Resets a daily mission on a new day.
    record.CheckMissionValid();
    if (ShowFinished || record.MyStep() != MissionStep::Finished) missions.push_back(each);
  }
  StableSort(missions, [this](const Ref<MissionBase>& a, const Ref<MissionBase>& b) {
    if (ShortByAchieved) return MissionManager::CompareItemByAchieve(*a, *b) < 0;
    return MissionManager::CompareMissionByID(*a, *b) < 0;
  });
  m_rows.RebuildOneByOne(*this, RowInterval, PrefabItem, ItemRoot, std::move(missions),
                         [this](UIMissionItem& row, const Ref<MissionBase>& mission) { FillRow(row, mission); });
}

void UIMissionBoard::OnNewDay() {
  const bool shows_missions = !m_rank_type;
  if (HasPeriods() && shows_missions) UpdateMissionList();
  // New daily missions get their rows at the end of the list, so the list is sorted again a moment later.
  if (ShortByAchieved) After(RowInterval, &UIMissionBoard::UpdateMissionList);
}

void UIMissionBoard::FillRow(UIMissionItem& row, const Ref<MissionBase>& mission) {
  if (!mission) return m_rows.Remove(row);  // the mission has ended before its row appeared
  if (HasPeriods()) {
    row.Create(this, *mission, /*is_sevendays_mission=*/MyMissionType == MissionType::SevenDays);
  } else {
    row.Create(this, *mission);
  }
}

UIMissionItem* UIMissionBoard::RowOf(const MissionBase& mission) const {
  return m_rows.Find([&mission](const UIMissionItem& row) { return row.MyInst->ID == mission.MyInst->ID; });
}

// Called when a mission has appeared while the list is open. Adds a row for it a moment later.
void UIMissionBoard::OnMissionCreate(MissionBase& mission) {
  const bool shows_missions = !m_rank_type;
  if (mission.MyType() != MyMissionType || !shows_missions || !PrefabItem || !ItemRoot) return;
  // A daily mission that begins again may still have its row of yesterday.
  if (UIMissionItem* old_row = RowOf(mission)) m_rows.Remove(*old_row);
  ++m_pending_rows;
  After(RowInterval, [this, new_mission = Ref<MissionBase>(mission)] { AddPendingRow(new_mission); });
}

void UIMissionBoard::AddPendingRow(const Ref<MissionBase>& mission) {
  --m_pending_rows;
  const bool needs_row = mission && !RowOf(*mission);
  UIMissionItem* row = needs_row ? m_rows.Add(PrefabItem, ItemRoot) : nullptr;
  if (row) FillRow(*row, mission);
  ItemRoot->Reposition();
  OnRowsComplete();
}

void UIMissionBoard::OnMissionFinished(MissionBase& mission) {
  const bool keeps_row = ShowFinished || MyMissionType == MissionType::SevenDays;
  UIMissionItem* row = keeps_row ? nullptr : RowOf(mission);
  if (!row) return;
  m_rows.Remove(*row);
  SortItems();
  SetShown(EmptyTips, m_rows.empty() && IsListComplete());
}

// --- places ---

// Returns the distance from one row to the next. In a horizontal list, the "rows" stand side by side.
Vec3 UIMissionBoard::RowStep() const {
  const bool is_horizontal = ItemRoot->Direction == GridDirection::Horizontal;
  return is_horizontal ? Vec3{ItemRoot->CellWidth, 0, 0} : Vec3{0, -ItemRoot->CellHeight, 0};
}

// Lets the rows glide to their places, which closes the gap of a removed row.
void UIMissionBoard::SortItems() {
  constexpr float Pull = 9;  // strength of the spring
  float index = 0;
  for (const Ref<UIMissionItem>& row : m_rows) Spring::Begin(row->Object(), RowStep() * index++, Pull);
}

// Scrolls to the first mission whose reward can be claimed, or else to the row of today. Puts a glow behind the row of
// today.
void UIMissionBoard::OnRowsComplete() {
  if (!IsListComplete()) return;
  SetShown(EmptyTips, m_rows.empty());
  UIMissionItem* today = CurrentDayRow();
  if (today && BgGuang) {
    BgGuang->SetParent(&today->Object());
    BgGuang->Position = {};
    BgGuang->Show(true);
  }
  UIMissionItem* claimable =
      m_rows.Find([](const UIMissionItem& row) { return row.MyInst->MyStep() == MissionStep::Achieve; });
  if (claimable) {
    ScrollTo(*claimable);
  } else if (today) {
    ScrollTo(*today);
  }
}

// In the list of the player's first seven days, returns the latest day that still offers a task or a reward. If no day
// does, returns the latest day that has begun.
UIMissionItem* UIMissionBoard::CurrentDayRow() const {
  if (MyMissionType != MissionType::SevenDays) return nullptr;
  UIMissionItem *last_open_day = nullptr, *day_before_next = nullptr, *previous_day = nullptr;
  for (const Ref<UIMissionItem>& row : m_rows) {
    const bool is_open = row->MyInst->CheckMissionValid();
    const bool has_not_begun = !is_open && row->MyInst->MyStep() == MissionStep::None;
    if (is_open) last_open_day = row.Get();
    if (has_not_begun && !day_before_next) day_before_next = previous_day;
    previous_day = row.Get();
  }
  if (last_open_day) return last_open_day;
  UIMissionItem* const last_day = previous_day;  // after the loop, previous_day is the last row of the list
  return day_before_next ? day_before_next : last_day;
}

// Scrolls the list until the row is in the middle, or until the list ends. Does nothing for the first rows, which are
// visible before the list is scrolled.
void UIMissionBoard::ScrollTo(UIMissionItem& row) {
  const Panel* panel = ContentView ? ContentView->Get<Panel>() : nullptr;
  if (!panel || !CenterOnChild) return;
  const Vec3 far_end = row.Object().Position + RowStep();
  const bool is_outside = far_end.x > panel->ClipSize.x || -far_end.y > panel->ClipSize.y;
  if (is_outside) CenterOnChild->Center(row.Object());
}
