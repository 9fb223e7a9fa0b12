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

constexpr MissionType Series[] = {MissionType::BuildingUpgrade, MissionType::ChildTask,  MissionType::LevelTask,
                                  MissionType::NewBuilding,     MissionType::NewProduct, MissionType::NewCrops};

bool IsSeries(MissionType type) { return std::ranges::find(Series, type) != std::end(Series); }

bool HasItemOfItsOwn(const MissionBase& mission) {
  return mission.MyType() == MissionType::TribeGrade || mission.MyType() == MissionType::Task ||
         mission.MyData()->IsNewbieAce();
}

bool IsCurrent(const MissionBase& mission) { return mission.MyInst->CurStepValue <= MissionStep::Achieve; }

// The smallest is shown: the one that has come farthest, and of those the easiest.
auto PlaceInSeries(const MissionBase& mission) {
  return std::tuple(-mission.MyInst->CurStepValue, mission.MyInst->TotalCount(), mission.TargetID());
}

bool AreMissionsThere() { return MissionManager::Instance && MissionManager::Instance->Initialized; }

}  // namespace

void UIAceMissionBoard::Created() {
  if (CenterOnChild) CenterOnChild->SetOn(false);  // or a drag would end with an item in the middle
  if (ContentView) Listen(ContentView->OnRest, &UIAceMissionBoard::UpdateArrowState);
  UpdateArrowState();
}

void UIAceMissionBoard::Start() {
  Listen(MissionManager::OnMissionInitialized, &UIAceMissionBoard::Initial);
  Listen(MissionManager::OnMissionCreate, &UIAceMissionBoard::Admit);
  Listen(MissionManager::OnMissionDialogFinish, &UIAceMissionBoard::OnMissionDialogFinish);
  Listen(MissionBase::OnMissionValided, &UIAceMissionBoard::OnMissionValided);
  Listen(MissionBase::OnMissionFinished, &UIAceMissionBoard::RemoveItemOf);
  Listen(MissionManager::OnMissionRemove, &UIAceMissionBoard::RemoveItemOf);
  Listen(MissionBase::OnMissionTryPoint, &UIAceMissionBoard::OnMissionTryPoint);
  Listen(MissionBase::OnMissionAchieved, [this](MissionBase& mission) {
    if (ItemOf(mission)) UpdateItemsPosition();
  });
  Listen(UITribeInfo::OnTribeInfoOpened, [this](UITribeInfo&, bool opened) {
    if (opened && std::exchange(m_waits_for_display, false)) RefreshPositions();
  });
  Initial();
}

void UIAceMissionBoard::Step(float) {
  for (const int type : std::exchange(m_waiting_series, {})) TryNextContinuesMission(MissionType(type));
}

// --- which missions it shows ---

void UIAceMissionBoard::Initial() {
  constexpr float Delay = 0.5f;
  if (m_initialized || !Common::CheckCurrentMyTribe() || !AreMissionsThere()) return;
  m_initialized = true;
  After(Delay, &UIAceMissionBoard::InitialMissionList);
}

void UIAceMissionBoard::ClearAll() {
  m_initialized = false;
  m_point_item = nullptr;
  m_waiting_series.clear();
  for (const Ref<UIAceMissionItem>& item : std::exchange(m_items, {})) item->Object().Destroy();
  UpdateArrowState();
}

void UIAceMissionBoard::RefreshItemList() {
  ClearAll();
  Initial();
}

void UIAceMissionBoard::InitialMissionList() {
  if (!AreMissionsThere()) return;
  for (const Ref<MissionBase>& each : MissionManager::Missions(MissionManager::Instance->CurMissionList)) {
    if (each && !IsSeries(each->MyType())) Admit(*each);
  }
  for (const MissionType type : Series) TryNextContinuesMission(type);
}

void UIAceMissionBoard::Admit(MissionBase& mission) {
  if (!AreMissionsThere() || !(IsSeries(mission.MyType()) || HasItemOfItsOwn(mission))) return;
  if (!mission.CheckValid(false)) {
    m_not_valid.insert(mission.MyInst->ProtoID);
  } else if (IsSeries(mission.MyType())) {
    m_waiting_series.insert(mission.MyType());
  } else if (IsCurrent(mission) && !ItemOf(mission)) {
    DoCreateItem(mission);
  }
}

void UIAceMissionBoard::OnMissionValided(MissionBase& mission) {
  if (m_not_valid.erase(mission.MyInst->ProtoID) > 0) Admit(mission);
}

void UIAceMissionBoard::TryNextContinuesMission(MissionType type) {
  const auto shows_it = [type](const Ref<UIAceMissionItem>& item) { return item->MyMission->MyType() == type; };
  if (!AreMissionsThere() || std::ranges::any_of(m_items, shows_it)) return;
  MissionBase* next = nullptr;
  for (const Ref<MissionBase>& each : MissionManager::Instance->CurMissionList) {
    if (!each || each->MyType() != type || !IsCurrent(*each)) continue;
    if (!next || PlaceInSeries(*each) < PlaceInSeries(*next)) next = each.Get();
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
  if (IsSeries(mission.MyType())) TryNextContinuesMission(mission.MyType());
  UpdateItemsPosition();
}

// --- order and places ---

void UIAceMissionBoard::UpdateItemsPosition() {
  StableSort(m_items, [](const Ref<UIAceMissionItem>& a, const Ref<UIAceMissionItem>& b) {
    return MissionManager::CompareAceItemByAchieve(*a->MyMission, *b->MyMission) < 0;
  });
  const auto newbie = std::ranges::find_if(
      m_items, [](const Ref<UIAceMissionItem>& item) { return item->MyMission->MyType() == MissionType::Newbie; });
  if (!m_point_item && newbie != m_items.end() &&
      ((*newbie)->MyMission->CanAction || !(*newbie)->MyMission->IsOpen())) {
    m_point_item = *newbie;
  }
  m_waits_for_display = UITribeInfo::Instance && !UITribeInfo::Instance->IsVisible();
  if (!m_waits_for_display) RefreshPositions();
}

void UIAceMissionBoard::RefreshPositions() {
  constexpr float Pull = 16;
  if (m_items.empty()) return UpdateArrowState();
  const Ref<UIAceMissionItem> focus = m_point_item ? m_point_item : m_items.front();
  float index = 0;
  for (const Ref<UIAceMissionItem>& item : m_items) {
    Spring& motion = Spring::Begin(item->Object(), DeltaPos * index++, Pull);
    if (item == focus) ListenOnce(motion.OnEnd, &UIAceMissionBoard::Focus);
  }
}

void UIAceMissionBoard::Focus() {
  if (!m_items.empty()) FocusOnItem(m_point_item ? *m_point_item : *m_items.front());
}

void UIAceMissionBoard::FocusOnItem(UIAceMissionItem& item) {
  const auto place = std::ranges::find(m_items, Ref<UIAceMissionItem>(item)) - m_items.begin();
  const auto count = std::ssize(m_items);
  if (place == count) return;
  if (!CenterOnChild || (place >= 2 && count <= 3)) return OnItemCenterOnFinish();
  ListenOnce(CenterOnChild->OnEnd, &UIAceMissionBoard::OnItemCenterOnFinish);
  if (place < 2) {
    CenterOnChild->AlignTop(m_items.front()->Object(), DeltaPos * -0.5f);
  } else if (place < count - 2) {
    CenterOnChild->Center(item.Object());
  } else {
    CenterOnChild->AlignBottom(m_items.back()->Object(), DeltaPos * 0.5f);
  }
}

void UIAceMissionBoard::ResetScroll() {
  if (ContentView) ContentView->Reset();
  UpdateArrowState();
}

// An arrow shows while at least half an item is out of sight on its side.
void UIAceMissionBoard::UpdateArrowState() {
  const Panel* panel = ContentView ? ContentView->Get<Panel>() : nullptr;
  if (!panel) return;
  const float step = std::abs(DeltaPos.y), above = -panel->ClipOffset.y;
  const float below = step * static_cast<float>(m_items.size()) - panel->ClipSize.y - above;
  SetShown(UISpriteArrowUp, !m_items.empty() && above >= step / 2);
  SetShown(UISpriteArrowDown, !m_items.empty() && below >= step / 2);
}

// --- the hand ---

void UIAceMissionBoard::OnMissionTryPoint(MissionBase& mission) {
  UIAceMissionItem* item = ItemOf(mission);
  if (!item) return;
  m_point_item = item;
  UpdateItemsPosition();
}

void UIAceMissionBoard::OnMissionDialogFinish(MissionBase& mission) {
  const UIMissionItem* detail = UIManager::Find<UIMissionItem>();
  if (detail && detail->MyMission.Get() == &mission) return;  // the dialog came from a tap on the item
  if (mission.MyData()->ValidIndicateType(IndicatorType::AutoDialog)) OnMissionTryPoint(mission);
}

void UIAceMissionBoard::OnItemCenterOnFinish() {
  UpdateArrowState();
  if (!m_point_item || m_point_item->MyMission->IsGuiding()) return;
  const Ref<UIAceMissionItem> item = std::exchange(m_point_item, {});
  if (item->MyMission->MyType() == MissionType::Story) {
    item->MyMission->StartIndicator(true, false);
  } else {
    Common::ShowUIPointer(item->UIBtnBG.Get(), {.PointLeft = false, .Offset = {0, -10, 0}});
  }
}
