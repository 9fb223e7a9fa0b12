#include "ui/home/missions/UIAceMissionBoard.h"

#include <tuple>

#include "app/Common.h"
#include "app/panels/UIManager.h"
#include "missions/MissionBase.h"
#include "missions/MissionManager.h"
#include "platform/base/Sort.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/home/missions/UIAceMissionItem.h"
#include "ui/home/missions/UIMissionItem.h"

COMPONENT(UIAceMissionBoard)

namespace {

// The types of missions that form a series. The list shows one mission of each series at a time.
constexpr MissionType SeriesTypes[] = {MissionType::BuildingUpgrade, MissionType::ChildTask,  MissionType::LevelTask,
                                       MissionType::NewBuilding,     MissionType::NewProduct, MissionType::NewCrops};

bool IsInSeries(const MissionBase& mission) {
  return std::ranges::find(SeriesTypes, mission.MyType()) != std::end(SeriesTypes);
}

// Missions that are listed independently of each other, unlike those of a series.
bool IsAlwaysListed(const MissionBase& mission) {
  return mission.MyType() == MissionType::TribeGrade || mission.MyType() == MissionType::Task ||
         mission.MyData()->IsNewbieAce();
}

bool IsUnfinished(const MissionBase& mission) { return mission.MyInst->CurStepValue <= MissionStep::Achieve; }

// The list shows the mission of a series with the smallest key: the one that has come farthest, such as one whose
// reward waits, and among equals the easiest one.
auto SeriesSortKey(const MissionBase& mission) {
  return std::tuple(-mission.MyInst->CurStepValue, mission.MyInst->TotalCount(), mission.TargetID());
}

bool AreMissionsKnown() { return MissionManager::Instance && MissionManager::Instance->Initialized; }

}  // namespace

void UIAceMissionBoard::Created() {
  if (CenterOnChild) CenterOnChild->SetOn(false);  // when on, it moves an item to the middle after each drag
  if (ContentView) Listen(ContentView->OnRest, &UIAceMissionBoard::UpdateArrowState);
  UpdateArrowState();
}

// Updates the list after every event that may change it.
void UIAceMissionBoard::Start() {
  Listen(MissionManager::OnMissionInitialized, &UIAceMissionBoard::Initial);
  Listen(MissionManager::OnMissionCreate, &UIAceMissionBoard::AddIfListed);
  Listen(MissionManager::OnMissionDialogFinish, &UIAceMissionBoard::OnMissionDialogFinish);
  Listen(MissionBase::OnMissionValided, &UIAceMissionBoard::OnMissionValided);
  Listen(MissionBase::OnMissionFinished, &UIAceMissionBoard::RemoveItemOf);
  Listen(MissionManager::OnMissionRemove, &UIAceMissionBoard::RemoveItemOf);
  Listen(MissionBase::OnMissionTryPoint, &UIAceMissionBoard::OnMissionTryPoint);
  Listen(MissionBase::OnMissionAchieved, [this](MissionBase& mission) {
    if (ItemOf(mission)) UpdateItemsPosition();
  });
  Listen(UITribeInfo::OnTribeInfoOpened, [this](UITribeInfo&, bool opened) {
    if (!opened || !m_waits_for_display) return;
    m_waits_for_display = false;
    RefreshPositions();
  });
  Initial();
}

// Looks for the next mission of a series once per frame, because several of its missions may appear at the same time.
void UIAceMissionBoard::Step(float) {
  for (const int type : std::exchange(m_changed_series, {})) TryNextContinuesMission(MissionType(type));
}

// --- the listed missions ---

void UIAceMissionBoard::Initial() {
  constexpr float Delay = 0.5f;
  if (m_initialized || !Common::CheckCurrentMyTribe() || !AreMissionsKnown()) return;
  m_initialized = true;
  After(Delay, &UIAceMissionBoard::InitialMissionList);
}

void UIAceMissionBoard::ClearAll() {
  m_initialized = false;
  m_point_item = nullptr;
  m_changed_series.clear();
  for (const Ref<UIAceMissionItem>& item : std::exchange(m_items, {})) item->Object().Destroy();
  UpdateArrowState();
}

void UIAceMissionBoard::RefreshItemList() {
  ClearAll();
  Initial();
}

void UIAceMissionBoard::InitialMissionList() {
  if (!AreMissionsKnown()) return;
  const MissionManager::Missions missions = MissionManager::Instance->CurMissionList;  // a copy, as the list may change
  for (const Ref<MissionBase>& each : missions) {
    if (each && !IsInSeries(*each)) AddIfListed(*each);
  }
  for (const MissionType type : SeriesTypes) TryNextContinuesMission(type);
}

// Adds a mission to the list, if it is of a type that the list shows. Missions that the player cannot begin yet are
// remembered and added later. Of a series, only one mission is listed at a time, which Step chooses.
void UIAceMissionBoard::AddIfListed(MissionBase& mission) {
  if (!AreMissionsKnown() || !(IsInSeries(mission) || IsAlwaysListed(mission))) return;
  if (!mission.CheckValid(/*show_warning=*/false)) {
    m_not_valid.insert(mission.MyInst->ProtoID);
  } else if (IsInSeries(mission)) {
    m_changed_series.insert(mission.MyType());
  } else if (IsUnfinished(mission) && !ItemOf(mission)) {
    DoCreateItem(mission);
  }
}

void UIAceMissionBoard::OnMissionValided(MissionBase& mission) {
  const bool has_waited = m_not_valid.erase(mission.MyInst->ProtoID) > 0;
  if (has_waited) AddIfListed(mission);
}

// Adds the next mission of a series, unless the list shows one of that series already.
void UIAceMissionBoard::TryNextContinuesMission(MissionType type) {
  const auto is_of_type = [type](const Ref<UIAceMissionItem>& item) { return item->MyMission->MyType() == type; };
  if (!AreMissionsKnown() || std::ranges::any_of(m_items, is_of_type)) return;
  MissionBase* next = nullptr;
  for (const Ref<MissionBase>& each : MissionManager::Instance->CurMissionList) {
    if (!each || each->MyType() != type || !IsUnfinished(*each)) continue;
    if (!next || SeriesSortKey(*each) < SeriesSortKey(*next)) next = each.Get();
  }
  if (next) DoCreateItem(*next);
}

void UIAceMissionBoard::DoCreateItem(MissionBase& mission) {
  UIAceMissionItem* item = PrefabItem.Create(ItemRoot.Get());
  if (!item) return;
  item->Create(*this, mission);
  m_items.push_back(item);
  UpdateItemsPosition();
}

UIAceMissionItem* UIAceMissionBoard::ItemOf(const MissionBase& mission) const {
  const auto found = std::ranges::find(m_items, &mission, [](const auto& item) { return item->MyMission.Get(); });
  return found == m_items.end() ? nullptr : found->Get();
}

void UIAceMissionBoard::RemoveItemOf(MissionBase& mission) {
  UIAceMissionItem* item = ItemOf(mission);
  if (!item) return;
  std::erase(m_items, Ref<UIAceMissionItem>(item));
  if (m_point_item.Get() == item) m_point_item = nullptr;
  item->Object().Destroy();
  if (IsInSeries(mission)) TryNextContinuesMission(mission.MyType());
  UpdateItemsPosition();
}

// --- order and places ---

// Sorts the items and moves them to their places, as soon as the heads-up display is visible. If no item waits for the
// guide hand yet, the hand will point at the tutorial mission, provided that the player can do something for it or
// claim its reward.
void UIAceMissionBoard::UpdateItemsPosition() {
  StableSort(m_items, [](const Ref<UIAceMissionItem>& a, const Ref<UIAceMissionItem>& b) {
    return MissionManager::CompareAceItemByAchieve(*a->MyMission, *b->MyMission) < 0;
  });
  const auto tutorial = std::ranges::find_if(
      m_items, [](const Ref<UIAceMissionItem>& item) { return item->MyMission->MyType() == MissionType::Newbie; });
  if (!m_point_item && tutorial != m_items.end()) {
    const MissionBase& mission = *(*tutorial)->MyMission;
    if (mission.CanAction || !mission.IsOpen()) m_point_item = *tutorial;
  }
  m_waits_for_display = UITribeInfo::Instance && !UITribeInfo::Instance->IsVisible();
  if (!m_waits_for_display) RefreshPositions();
}

// Lets all items glide to their places. Then scrolls to the item that the guide hand will point at, or else to the
// first item.
void UIAceMissionBoard::RefreshPositions() {
  constexpr float Pull = 16;  // strength of the spring
  if (m_items.empty()) return UpdateArrowState();
  const Ref<UIAceMissionItem> next_item = m_point_item ? m_point_item : m_items.front();
  float index = 0;
  for (const Ref<UIAceMissionItem>& item : m_items) {
    Spring& motion = Spring::Begin(item->Object(), DeltaPos * index++, Pull);
    if (item == next_item) ListenOnce(motion.OnEnd, &UIAceMissionBoard::FocusOnNextItem);
  }
}

void UIAceMissionBoard::FocusOnNextItem() {
  if (!m_items.empty()) FocusOnItem(m_point_item ? *m_point_item : *m_items.front());
}

// Scrolls to the top for the first two items, to the bottom for the last two of at least four, and otherwise moves the
// item to the middle.
void UIAceMissionBoard::FocusOnItem(UIAceMissionItem& item) {
  const auto index = std::ranges::find(m_items, Ref<UIAceMissionItem>(item)) - m_items.begin();
  const auto count = std::ssize(m_items);
  if (index == count) return;
  const bool needs_no_scrolling = index >= 2 && count <= 3;
  if (!CenterOnChild || needs_no_scrolling) return OnItemCenterOnFinish();
  ListenOnce(CenterOnChild->OnEnd, &UIAceMissionBoard::OnItemCenterOnFinish);
  // Half of DeltaPos leads from the middle of an item to its edge.
  if (index < 2) {
    CenterOnChild->AlignTop(m_items.front()->Object(), DeltaPos * -0.5f);
  } else if (index < count - 2) {
    CenterOnChild->Center(item.Object());
  } else {
    CenterOnChild->AlignBottom(m_items.back()->Object(), DeltaPos * 0.5f);
  }
}

void UIAceMissionBoard::ResetScroll() {
  if (ContentView) ContentView->Reset();
  UpdateArrowState();
}

// Shows an arrow if at least half an item is hidden above or below the visible part of the list.
void UIAceMissionBoard::UpdateArrowState() {
  const Panel* panel = ContentView ? ContentView->Get<Panel>() : nullptr;
  if (!panel) return;
  const float item_height = std::abs(DeltaPos.y);
  const float hidden_above = -panel->ClipOffset.y;
  const float hidden_below = item_height * static_cast<float>(m_items.size()) - panel->ClipSize.y - hidden_above;
  SetShown(UISpriteArrowUp, !m_items.empty() && hidden_above >= item_height / 2);
  SetShown(UISpriteArrowDown, !m_items.empty() && hidden_below >= item_height / 2);
}

// --- the guide hand ---

// Called when a mission asks the guide hand to point at its item in this list.
void UIAceMissionBoard::OnMissionTryPoint(MissionBase& mission) {
  UIAceMissionItem* item = ItemOf(mission);
  if (!item) return;
  m_point_item = item;
  UpdateItemsPosition();
}

// Called when a dialog of a mission is over. If it is a mission whose first dialog opens by itself, the guide hand then
// points at the item of the mission.
void UIAceMissionBoard::OnMissionDialogFinish(MissionBase& mission) {
  const UIMissionItem* details = UIManager::Find<UIMissionItem>();
  const bool has_player_opened_it = details && details->MyMission.Get() == &mission;
  if (has_player_opened_it) return;
  if (mission.MyData()->ValidIndicateType(IndicatorType::AutoDialog)) OnMissionTryPoint(mission);
}

// Called when the list has stopped moving. Lets the guide hand point at the item that waits for it. For a story
// mission, the guide hand shows the way to the goal at once.
void UIAceMissionBoard::OnItemCenterOnFinish() {
  UpdateArrowState();
  if (!m_point_item || m_point_item->MyMission->IsGuiding()) return;
  const Ref<UIAceMissionItem> item = std::exchange(m_point_item, {});
  if (item->MyMission->MyType() == MissionType::Story) {
    item->MyMission->StartIndicator(/*show_warning=*/true, /*force_indicator=*/false);
  } else {
    Common::ShowUIPointer(item->UIBtnBG.Get(), {.PointLeft = false, .Offset = {0, -10, 0}});
  }
}
