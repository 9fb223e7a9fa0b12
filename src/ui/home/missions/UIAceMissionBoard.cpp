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

// The missions of each of these types form a series. The list shows only one mission of a series at a time.
constexpr MissionType SeriesTypes[] = {MissionType::BuildingUpgrade, MissionType::ChildTask,  MissionType::LevelTask,
                                       MissionType::NewBuilding,     MissionType::NewProduct, MissionType::NewCrops};

bool IsInSeries(const MissionBase& mission) {
  return std::ranges::find(SeriesTypes, mission.MyType()) != std::end(SeriesTypes);
}

bool HasOwnPlaceInList(const MissionBase& mission) {
  return mission.MyType() == MissionType::TribeGrade || mission.MyType() == MissionType::Task ||
         mission.MyData()->IsNewbieAce();  // IsNewbieAce: the mission belongs to the tutorial or the story
}

bool IsUnfinished(const MissionBase& mission) { return mission.MyInst->CurStepValue <= MissionStep::Achieve; }

// Sort key for the missions of a series: the mission that has reached the latest MissionStep comes first.
auto SeriesSortKey(const MissionBase& mission) {
  return std::tuple(-mission.MyInst->CurStepValue, mission.MyInst->TotalCount(), mission.TargetID());
}

// False until MissionManager has created the missions of the village.
bool AreMissionsKnown() { return MissionManager::Instance && MissionManager::Instance->Initialized; }

}  // namespace

void UIAceMissionBoard::Created() {
  if (CenterOnChild) CenterOnChild->SetOn(false);  // when on, it moves an item to the middle after each drag
  if (ContentView) Listen(ContentView->OnRest, &UIAceMissionBoard::UpdateArrowState);
  UpdateArrowState();
}

// From now on, updates the list when a mission begins, changes or ends.
void UIAceMissionBoard::Start() {
  Listen(MissionManager::OnMissionInitialized, &UIAceMissionBoard::Initial);
  Listen(MissionManager::OnMissionCreate, &UIAceMissionBoard::TryToAdd);
  Listen(MissionManager::OnMissionDialogFinish, &UIAceMissionBoard::OnMissionDialogFinish);
  Listen(MissionBase::OnMissionValided, &UIAceMissionBoard::OnMissionValided);  // the player can begin the mission
  Listen(MissionBase::OnMissionFinished, &UIAceMissionBoard::RemoveItemOf);
  Listen(MissionManager::OnMissionRemove, &UIAceMissionBoard::RemoveItemOf);
  Listen(MissionBase::OnMissionTryPoint, &UIAceMissionBoard::OnMissionTryPoint);
  Listen(MissionBase::OnMissionAchieved, [this](MissionBase& mission) {
    if (ItemOf(mission)) UpdateItemsPosition();
  });
  Listen(UITribeInfo::OnTribeInfoOpened, [this](UITribeInfo&, bool opened) {
    if (opened) OnDisplayVisible();
  });
  Initial();
}

void UIAceMissionBoard::Step(float) {
  for (const int type : std::exchange(m_changed_series, {})) AddNextOfSeries(MissionType(type));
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
  m_item_for_hand = nullptr;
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
    if (each && !IsInSeries(*each)) TryToAdd(*each);
  }
  for (const MissionType type : SeriesTypes) AddNextOfSeries(type);
}

// Adds a mission to the list, if it belongs there. Puts it off if the player cannot begin it yet.
void UIAceMissionBoard::TryToAdd(MissionBase& mission) {
  const bool has_listed_type = IsInSeries(mission) || HasOwnPlaceInList(mission);
  if (!AreMissionsKnown() || !has_listed_type) return;
  const bool can_begin = mission.CheckValid(/*show_warning=*/false);
  if (!can_begin) {
    m_missions_for_later.insert(mission.MyInst->ProtoID);
  } else if (IsInSeries(mission)) {
    m_changed_series.insert(mission.MyType());
  } else if (IsUnfinished(mission) && !ItemOf(mission)) {
    AddItem(mission);
  }
}

// Called when a check finds that the player can begin a mission. If TryToAdd has put the mission off, tries again.
void UIAceMissionBoard::OnMissionValided(MissionBase& mission) {
  const bool has_waited = m_missions_for_later.erase(mission.MyInst->ProtoID) > 0;
  if (has_waited) TryToAdd(mission);
}

// Adds the next mission of a series, unless the list shows one of that series already.
void UIAceMissionBoard::AddNextOfSeries(MissionType type) {
  const auto is_of_series = [type](const Ref<UIAceMissionItem>& item) { return item->MyMission->MyType() == type; };
  const bool is_series_listed = std::ranges::any_of(m_items, is_of_series);
  if (!AreMissionsKnown() || is_series_listed) return;
  MissionBase* next = nullptr;
  for (const Ref<MissionBase>& each : MissionManager::Instance->CurMissionList) {
    if (!each || each->MyType() != type || !IsUnfinished(*each)) continue;
    if (!next || SeriesSortKey(*each) < SeriesSortKey(*next)) next = each.Get();
  }
  if (next) AddItem(*next);
}

void UIAceMissionBoard::AddItem(MissionBase& mission) {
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
  if (m_item_for_hand.Get() == item) m_item_for_hand = nullptr;
  item->Object().Destroy();
  if (IsInSeries(mission)) AddNextOfSeries(mission.MyType());
  UpdateItemsPosition();
}

// --- order and places ---

// Sorts the items, and moves them to their places. If the heads-up display is hidden now, the items wait until it
// appears again, so that the player sees them move.
void UIAceMissionBoard::UpdateItemsPosition() {
  StableSort(m_items, [](const Ref<UIAceMissionItem>& a, const Ref<UIAceMissionItem>& b) {
    return MissionManager::CompareAceItemByAchieve(*a->MyMission, *b->MyMission) < 0;
  });
  if (!m_item_for_hand) m_item_for_hand = TutorialToPointAt();
  m_waits_for_display = UITribeInfo::Instance && !UITribeInfo::Instance->IsVisible();
  if (!m_waits_for_display) RefreshPositions();
}

void UIAceMissionBoard::OnDisplayVisible() {
  if (!m_waits_for_display) return;
  m_waits_for_display = false;
  RefreshPositions();
}

// Returns the item of the tutorial mission, if the player can do something for it now or claim its reward. Otherwise
// returns null.
UIAceMissionItem* UIAceMissionBoard::TutorialToPointAt() const {
  for (const Ref<UIAceMissionItem>& item : m_items) {
    const MissionBase& mission = *item->MyMission;
    if (mission.MyType() != MissionType::Newbie) continue;
    const bool is_achieved = !mission.IsOpen();
    return mission.CanAction || is_achieved ? item.Get() : nullptr;
  }
  return nullptr;
}

// Lets all items glide to their places. Then scrolls to the item that the guide hand will point at, or else to the
// first item.
void UIAceMissionBoard::RefreshPositions() {
  constexpr float Pull = 16;  // strength of the spring
  if (m_items.empty()) return UpdateArrowState();
  const Ref<UIAceMissionItem> next_item = m_item_for_hand ? m_item_for_hand : m_items.front();
  float index = 0;
  for (const Ref<UIAceMissionItem>& item : m_items) {
    Spring& motion = Spring::Begin(item->Object(), DeltaPos * index, Pull);
    if (item == next_item) ListenOnce(motion.OnEnd, &UIAceMissionBoard::FocusOnNextItem);
    ++index;
  }
}

void UIAceMissionBoard::FocusOnNextItem() {
  if (!m_items.empty()) FocusOnItem(m_item_for_hand ? *m_item_for_hand : *m_items.front());
}

// Scrolls the list, so that the item becomes visible.
void UIAceMissionBoard::FocusOnItem(UIAceMissionItem& item) {
  const auto index = std::ranges::find(m_items, Ref<UIAceMissionItem>(item)) - m_items.begin();
  const auto count = std::ssize(m_items);
  if (index == count) return;  // the item is no longer in the list
  const bool is_near_top = index < 2, is_near_bottom = index >= count - 2;
  const bool needs_no_scrolling = !is_near_top && count <= 3;  // the list has room for three items
  if (!CenterOnChild || needs_no_scrolling) return OnScrollFinished();
  ListenOnce(CenterOnChild->OnEnd, &UIAceMissionBoard::OnScrollFinished);
  // DeltaPos is the step from one item to the next, so half of it is the distance from an item's middle to its edge.
  if (is_near_top) {
    CenterOnChild->AlignTop(m_items.front()->Object(), DeltaPos * -0.5f);
  } else if (is_near_bottom) {
    CenterOnChild->AlignBottom(m_items.back()->Object(), DeltaPos * 0.5f);
  } else {
    CenterOnChild->Center(item.Object());
  }
}

void UIAceMissionBoard::ResetScroll() {
  if (ContentView) ContentView->Reset();
  UpdateArrowState();
}

// Shows an arrow at each end of the list where at least half an item is hidden.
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

// Called when the guide hand should point at the mission's entry in this list.
void UIAceMissionBoard::OnMissionTryPoint(MissionBase& mission) {
  UIAceMissionItem* item = ItemOf(mission);
  if (!item) return;
  m_item_for_hand = item;
  UpdateItemsPosition();
}

// Called when the player has read a mission's dialog. If the dialog has opened by itself, scrolls to the mission.
void UIAceMissionBoard::OnMissionDialogFinish(MissionBase& mission) {
  const UIMissionItem* details = UIManager::Find<UIMissionItem>();
  const bool has_player_opened_it = details && details->MyMission.Get() == &mission;
  if (has_player_opened_it) return;
  if (mission.MyData()->ValidIndicateType(IndicatorType::AutoDialog)) OnMissionTryPoint(mission);
}

// Called when FocusOnItem has finished. The guide hand can now point at m_item_for_hand.
void UIAceMissionBoard::OnScrollFinished() {
  UpdateArrowState();
  if (!m_item_for_hand) return;
  const Ref<UIAceMissionItem> item = m_item_for_hand;
  MissionBase& mission = *item->MyMission;
  if (mission.IsGuiding()) return;  // the mission is already guiding the player, or will soon show its dialog
  m_item_for_hand = nullptr;
  if (mission.MyType() == MissionType::Story) {
    mission.StartIndicator(/*show_warning=*/true, /*force_indicator=*/false);
  } else {
    Common::ShowUIPointer(item->UIBtnBG.Get(), {.PointLeft = false, .Offset = {0, -10, 0}});
  }
}
