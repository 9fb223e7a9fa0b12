#include "missions/kinds/GuidedMission.h"

#include "app/panels/UIManager.h"
#include "app/panels/UIPopBase.h"
#include "model/buildings/BuildingInst.h"
#include "ui/home/buildings/UIBuildingPopMenu.h"
#include "ui/home/buttons/UIBtnCorner.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/home/rewards/UIGetReward.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/tasks/UIChildTaskBoard.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(GuidedMission)

namespace {
constexpr Vec3 AboveCaption{0, 20, 0};  // so that the hand does not cover the caption at the button's lower edge
}

void GuidedMission::Created() {
  MissionBase::Created();
  Listen(UITribeInfo::OnTribeInfoOpened, [this](UITribeInfo&, bool opened) {
    if (opened) OnTribeInfoOpened();
  });
  Listen(UIBtnCorner::OnPromotionListChanged, &GuidedMission::OnPromotionListChanged);
  Listen(UIBuildingPopMenu::OnBuildingPopOpened, [this](UIBuildingPopMenu& menu) { OnBuildingPopOpened(menu); });
}

bool GuidedMission::HasToWait() const { return UIManager::Find<UIPopBase>() || UIManager::Find<UIGetReward>(); }

void GuidedMission::FinishIfWaiting() {
  if (!m_wait_to_finish) return;
  m_wait_to_finish = false;
  MissionBase::DoFinishMission();
}

// --- guiding the player from the sea map back home ---

bool GuidedMission::IsOnMap() {
  return HomeManager::Instance && Common::Instance->CurGameState() == Common::GameState::Map;
}

bool GuidedMission::TryPointBackToHome() {
  if (!IsOnMap()) return false;
  m_cur_step = MStep::WaitUITribeInfo;
  Run(PointBackToHome());
  return true;
}

// Points at the button that leads from the sea map to the village. Waits until the player has closed the board of a
// chapter, which covers this button.
Routine GuidedMission::PointBackToHome() {
  while (UITaskBoard::CurChildboard()) co_await NextFrame();
  if (m_cur_step == MStep::WaitUITribeInfo) TryPointBackToHomeAtOnce();
}

bool GuidedMission::TryPointBackToHomeAtOnce() {
  if (!IsOnMap()) return false;
  m_cur_step = MStep::WaitUITribeInfo;
  if (UITribeInfo::Instance) PointAt(UITribeInfo::Instance->UIBtnBackToHome, 0.3f, AboveCaption);
  return true;
}

// --- buildings ---

void GuidedMission::TryPointBuildingOperation(int building_id) {
  if (!IsOpen() || TryPointBackToHome()) return;
  if (Building* building = WorldManager::OldestBuilding(building_id)) PointAtBuilding(*building);
}

void GuidedMission::TryPointBuildingOperation(BuildingType type) {
  if (!IsOpen() || TryPointBackToHome() || !WorldManager::Instance) return;
  for (Building* each : WorldManager::Instance->FindBuildingsByType(type)) {
    if (each->MyInst && each->MyInst->BindFighterInstID == 0) return PointAtBuilding(*each);
  }
}

void GuidedMission::PointAtBuilding(Building& building) {
  m_cur_step = MStep::WaitUIBuildingPop;
  m_point_building_id = building.ProtoID;
  ShowIndicator(building);
}

// Points at a button of the menu, but only if the guide hand has led the player to this kind of building.
bool GuidedMission::OnBuildingPopOpened(UIBuildingPopMenu& menu) {
  if (m_cur_step != MStep::WaitUIBuildingPop || NoIndicator) return false;
  if (!menu.OwnerBuilding || menu.OwnerBuilding->ProtoID != m_point_building_id) return false;
  m_cur_step = MStep::PointButton;
  PointAtOperation(menu);
  return true;
}

void GuidedMission::PointAtOperation(const UIBuildingPopMenu& menu) {
  if (const UIPromotionBtn* operation = menu.UIBtnOperation()) PointAt(operation->UIBtnBG);
}

// --- the buttons at the edges of the screen ---

// Points at a button at the edge of the screen. If the button is not visible yet, waits until it appears.
void GuidedMission::TryPoinToTribeButton(const std::string& name, bool point_to_left) {
  constexpr float Delay = 0.15f;                   // in seconds
  m_menu_of_awaited_button = PromotionType::None;  // the button is not in a menu
  Button* button = FindButton(name);
  if (!button) {
    m_awaited_button = name;
    m_awaited_points_left = point_to_left;
    m_cur_step = MStep::WaitUITribeInfo;  // until UITribeInfo, which contains the button, appears
    return;
  }
  m_awaited_button.clear();
  UIManager::ClearUIs();
  m_cur_step = MStep::WaitUIMain;  // until the player has tapped the button and its panel opens
  ShowUIPointerDelay(button, point_to_left, Delay, AboveCaption, FullMask);
}

namespace {

// Finds the menu's first entry of this type that opens a panel whose template name contains `name`. Returns null if
// there is no such entry.
const UIPromotionBtn* FindEntry(const UIBtnCorner& menu, PromotionType type, const std::string& name) {
  const UIBtnCorner::Entries* entries = menu.GetPromotionBtnList(type);
  if (!entries) return nullptr;
  for (const Ref<UIPromotionBtn>& each : *entries) {
    const auto* row = each ? each->MyData() : nullptr;
    if (row && row->PrefabName.find(name) != std::string::npos) return each.Get();
  }
  return nullptr;
}

}  // namespace

// Points at an entry of a menu at the edge of the screen. If the menu is closed, points at the button that opens it.
void GuidedMission::TryPointToPromotionBtn(PromotionType type, const std::string& name) {
  if (!IsOpen()) return;
  // Stored for OnTribeInfoOpened, which may have to call this function again.
  m_menu_of_awaited_button = type;
  m_awaited_button = name;
  const UITribeInfo* hud = UITribeInfo::Instance.Get();
  if (!hud) return;
  UIManager::ClearUIs();
  const bool is_in_top_menu = type == PromotionType::Top && hud->UIBtnHomeTop;
  const UIBtnCorner* menu = (is_in_top_menu ? hud->UIBtnHomeTop : hud->UIBtnHomeCorner).Get();
  if (!menu) return;
  const bool is_open = is_in_top_menu || menu->ShowCornerMenu();  // ShowCornerMenu only tells whether the menu is open
  if (!is_open) {
    m_cur_step = MStep::WaitUITribeInfo;  // until the player has opened the menu
    return ShowUIPointerDelay(menu->UIBtnIcon.Get(), /*point_left=*/false, UsualDelay, AboveCaption, FullMask);
  }
  const UIPromotionBtn* entry = FindEntry(*menu, type, name);
  if (!entry) return;
  constexpr float UntilMenuIsStill = 0.6f;  // seconds
  constexpr Vec3 AboveMiddle{0, 10, 0};
  const bool points_left = type != PromotionType::Objectives;
  m_cur_step = MStep::WaitUIMain;  // until the player has tapped the entry and its panel opens
  ShowUIPointerDelay(entry->UIBtnIcon.Get(), points_left, UntilMenuIsStill, AboveMiddle, /*mask=*/false);
  m_menu_of_awaited_button = PromotionType::None;
  m_awaited_button.clear();
}

// Called when the buttons at the edges of the screen have appeared. If the guide hand has to point at one of these
// buttons, it does so now.
void GuidedMission::OnTribeInfoOpened() {
  const bool is_waiting = m_cur_step == MStep::WaitUITribeInfo && !m_awaited_button.empty() && IsOpen();
  const bool is_home = Common::Instance->CurGameState() == Common::GameState::Home && Common::CheckCurrentMyTribe();
  if (!is_waiting || !is_home) return;
  const std::string name = m_awaited_button;  // a copy, because the functions below change m_awaited_button
  const bool is_in_menu = m_menu_of_awaited_button != PromotionType::None;
  if (is_in_menu) {
    TryPointToPromotionBtn(m_menu_of_awaited_button, name);
  } else {
    TryPoinToTribeButton(name, /*point_to_left=*/m_awaited_points_left);
  }
}

// Updates the guidance when a menu at the edge of the screen has opened or closed.
void GuidedMission::OnPromotionListChanged(PromotionType, bool) {
  if ((m_cur_step == MStep::WaitUITribeInfo || m_cur_step == MStep::WaitUIMain) && IsOpen()) UpdateIndicator();
}
