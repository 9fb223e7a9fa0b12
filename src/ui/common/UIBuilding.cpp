/*
 * Ties panels and their items to a building in the scene. Create stores the building, and the
 * panel's click handlers close the panel before they act on it, checking the reference first
 * because the building may be gone. The upgrade event to which Created subscribes closes the panel
 * when the upgraded building is its own. Items hold their own reference to the building and pass
 * taps to OnClickButton and long presses to OnHoldPressItem.
 */
#include "ui/common/UIBuilding.h"

#include "app/openers/BuildingOpeners.h"
#include "app/widgets/Looks.h"
#include "model/buildings/BuildingInst.h"
#include "scene/MeshColor.h"
#include "world/HomeManager.h"
#include "world/buildings/Building.h"

COMPONENT(UIBuilding)
COMPONENT(UIBuildingItem)

// --- panel ---

void UIBuilding::Created() {
  UIGameBehavier::Created();
  Listen(BuildingInfo::OnBuildingUpgrade, &UIBuilding::OnBuildingInstUpgrade);
}

void UIBuilding::Create(Building& owner) {
  UIGameBehavier::Create(&owner);
  OwnerBuilding = owner;
  SetText(UILabelOperationName, Texts::Get(owner.OperationName.empty() ? "Home" : owner.OperationName));
}

BuildingInst* UIBuilding::OwnerInst() const { return OwnerBuilding ? OwnerBuilding->MyInst : nullptr; }

bool UIBuilding::IsOwnerInst(int building_inst_id) const { return OwnerInst() && OwnerInst()->ID == building_inst_id; }

void UIBuilding::OnBuildingInstUpgrade(BuildingInst& inst) {
  if (IsOwnerInst(inst.ID)) CloseUI();
}

void UIBuilding::OnClickDoUpgrade() {
  CloseUI();
  // HomeManager::Instance is null during a battle; the tap then only closes the panel.
  if (OwnerBuilding && HomeManager::Instance) HomeManager::Instance->TryUpgrade(*OwnerBuilding);
}

void UIBuilding::OnClickUpgrade() {
  CloseUI();
  if (OwnerBuilding) UIManager::ShowBuildingInfoUpgrqade(*OwnerBuilding);
}

void UIBuilding::OnClickInfo() {
  CloseUI();
  if (OwnerBuilding) UIManager::ShowBuildingInfo(*OwnerBuilding);
}

void UIBuilding::OnClickDestroy() {
  CloseUI();
  if (OwnerBuilding) OwnerBuilding->ToDie(nullptr);
}

void UIBuilding::OnClickMove() {
  CloseUI();
  if (OwnerBuilding) OwnerBuilding->BeginMoveState();
}

// --- item ---

void UIBuildingItem::Created() {
  if (!UIBtnMsgClick) UIBtnMsgClick = Get<Button>();
  if (UIBtnMsgClick) Listen(UIBtnMsgClick->OnClick, &UIBuildingItem::OnClickButton);
}

void UIBuildingItem::Create(Building* owner, UIBuilding* owner_ui, int id) {
  OwnerBuilding = owner;
  OwnerUI = owner_ui;
  ObjectID = id;
  // Ends a press that began before this call, because its callback would report the new ObjectID.
  m_hold.End();
}

// Calls DoHoldItemAction when a long press begins and when it ends.
void UIBuildingItem::Pressed(bool pressed) {
  constexpr float HoldTime = 0.5f;
  const bool ends_long_press = !pressed && m_hold.TakeClick();
  if (ends_long_press) DoHoldItemAction(/*hold=*/false);
  // A disabled item passes false here, so a press on it does not start the half-second wait. A
  // release passes false as well.
  m_hold.Follow(*this, pressed && m_cur_enable, HoldTime, 0, [this] { DoHoldItemAction(/*hold=*/true); });
}

void UIBuildingItem::DoHoldItemAction(bool hold) {
  if (hold) OnHoldPressItem(true, ObjectID);
}

void UIBuildingItem::SetEnable(bool enable) {
  m_cur_enable = enable;
  SetColor(UISpriteIcon, enable ? Palette::White : Palette::Night);
}

void UIBuildingItem::SetVisible(bool visible) {
  Visible = visible;
  SetShown(UILabelName, visible);
  SetShown(m_cur_mesh_obj, visible);
  // The icon stands in for a missing mesh object, so the two are not shown together.
  SetShown(UISpriteIcon, visible && !m_cur_mesh_obj);
}

void UIBuildingItem::DoFlashing() {
  MeshColor* color = OwnerBuilding ? OwnerBuilding->CurMeshColor() : nullptr;
  if (color) color->StartFlash(MeshColor::BlendMode::Plus, {0.75f, 0.75f, 0.75f}, {1, 1, 1, 0.5f}, 0.75f, 0);
}

void UIBuildingItem::FinishFlashing() {
  if (OwnerBuilding && OwnerBuilding->CurMeshColor()) OwnerBuilding->CurMeshColor()->StopFlash();
}
