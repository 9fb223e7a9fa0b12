#include "ui/home/buildings/UIBuildingPopMenu.h"

#include "app/openers/BuildingOpeners.h"
#include "app/panels/UIButtonBase.h"
#include "app/panels/UIManager.h"
#include "app/widgets/UIPriceItem.h"
#include "data/rows/CommonData.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "scene/MeshColor.h"
#include "ui/common/UIPromotionBtn.h"
#include "world/DragController.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(UIBuildingPopMenu)
COMPONENT(UIRigthClickMenu)

namespace {

int TribeGradeOf(const BuildingInst& inst) { return inst.MyTribeInst() ? inst.MyTribeInst()->Grade : 0; }

// Returns whether the menu should have a button that opens the building's own panel.
bool HasPanel(const BuildingInst& inst) {
  const bool is_warehouse = inst.ProtoID == CommonManager::StoreProtoID;
  switch (inst.MyType()) {
    case BuildingType::Home:
      // The panel of the chief's home shows his skills, which are locked at first.
      return TribeGradeOf(inst) >= CommonManager::MyCommonData().UnlockSkillGrade;
    case BuildingType::Factory:
      return inst.MyState() == BuildingInstState::Idle;  // not while it is being built or upgraded
    case BuildingType::BuildSlot:
    case BuildingType::Warrior:
    case BuildingType::Flag:
    case BuildingType::Board:
    case BuildingType::HorseSlot:
    case BuildingType::Boss:
      return true;
    default:
      return is_warehouse;
  }
}

bool CanBeMoved(const Building& building) {
  const WorldManager* world = WorldManager::Instance.Get();
  return world && (world->FindMovableNeighbour(building, /*to_left=*/true) ||
                   world->FindMovableNeighbour(building, /*to_left=*/false));
}

}  // namespace

UIGameBehavier* UIManager::ShowBuildingPopMenu(Building& building) {
  CloseBuildingPopMenu();
  UIGameBehavier* menu = Replace<UIBuildingPopMenu>(Opening{.Parent = &building.Object()}, building);
  if (WorldManager::Instance) WorldManager::Instance->GlideTo(building);
  return menu;
}

UIGameBehavier* UIManager::CurBuildingPopMenu() { return Find<UIBuildingPopMenu>(); }

void UIManager::CloseBuildingPopMenu() {
  if (UIBuildingPopMenu* menu = Find<UIBuildingPopMenu>()) menu->CloseUI();
}

void UIBuildingPopMenu::Created() {
  UIBuilding::Created();
  Listen(DragController::OnDragControlDrag, [this] { CloseUI(); });
  Listen(OnUIBehavierOpened, [this](UIGameBehavier& opened) {
    if (&opened != this) CloseUI();
  });
}

// Shows those buttons that make sense for this building now, such as "finish at once" only while it is under
// construction.
void UIBuildingPopMenu::Create(Building& owner) {
  UIBuilding::Create(owner);
  Object().Position = {owner.BodyRect.x / 2, 0, 0};  // in the middle of the building
  const BuildingInst* inst = OwnerInst();
  if (!inst) return;
  const bool is_empty_plot = inst->MyType() == BuildingType::BuildSlot;
  if (owner.MyData()) SetText(UILabelName, owner.MyData()->Name);
  SetText(UILabelGrade, inst->Grade);
  SetShown(UILabelGrade, !is_empty_plot);
  ShowUpgrade(*inst);
  ShowFinishing(*inst);
  SetShown(UIBtnMove, CanBeMoved(owner));
  if (HasPanel(*inst)) CreatePanelButton();
  const bool has_panel_button = static_cast<bool>(m_btn_operation);  // CreatePanelButton sets it
  SetShown(OperationRoot, has_panel_button);
  if (ButtonRoot) ButtonRoot->Reposition();
}

// Shows the price of an upgrade or, if the tribe's grade is too low, the grade that it needs.
void UIBuildingPopMenu::ShowUpgrade(const BuildingInst& inst) {
  const bool is_under_construction = inst.IsSite();
  const BuildingGradeGrowthData* next = is_under_construction ? nullptr : inst.NextGradeGrowthData();
  const bool is_pedestal = inst.MyType() == BuildingType::Boss;  // pedestals cannot be upgraded
  SetShown(UIBtnUpgrade, next && !inst.IsUpgrading && !is_pedestal);
  SetText(UILabelUpgradeBtn, Texts::Get("Upgrade"));

  const bool is_tribe_grade_too_low = next && TribeGradeOf(inst) < next->HomeGrade;
  SetShown(UILabelTips, is_tribe_grade_too_low);
  SetShown(UIPriceItemUpgrade, next && !is_tribe_grade_too_low);
  if (is_tribe_grade_too_low) {
    SetText(UILabelTips, Texts::Get("PleaseUpgradeBuildingToGrade"), Texts::Get("TribeGrade"), next->HomeGrade);
  } else if (next && UIPriceItemUpgrade) {
    UIPriceItemUpgrade->CreateCost({next->ResourceID1, next->ResourceNum1});  // has room for one product only
  }
}

// A building under construction can be finished immediately for diamonds. The price falls as the construction goes on.
void UIBuildingPopMenu::ShowFinishing(const BuildingInst& inst) {
  SetShown(UIBtnFinish, inst.IsSite());
  if (!inst.IsSite()) return;
  ShowPriceOfFinishing();
  Every(1, &UIBuildingPopMenu::ShowPriceOfFinishing);
}

void UIBuildingPopMenu::ShowPriceOfFinishing() {
  const int price = OwnerInst() ? CommonManager::ConvertTimeToDiamond(OwnerInst()->RemainTime()) : 0;
  if (UIPriceItemFinish) UIPriceItemFinish->CreateCost({CommonManager::DiamondProductID, price});
}

// Creates the button that opens the panel of this kind of building. The building's field PrefabOperationBtn is the
// template of the button.
void UIBuildingPopMenu::CreatePanelButton() {
  SceneObject* created = OwnerBuilding->PrefabOperationBtn.Create(OperationRoot.Get());
  m_btn_operation = created ? created->Get<UIPromotionBtn>() : nullptr;
  if (!m_btn_operation || !m_btn_operation->UIBtnBG) return;
  m_btn_operation->UIBtnBG->Object().SetName("BtnOperation");
  ReplaceListeners(m_btn_operation->UIBtnBG->OnClick, &UIBuildingPopMenu::OnClickOperation);
}

void UIBuildingPopMenu::Start() {
  UIBuilding::Start();
  if (OwnerBuilding) OwnerBuilding->StartFlashing();
  OnBuildingPopOpened(*this);
}

void UIBuildingPopMenu::CloseUI() {
  if (!IsOpened()) return;
  if (OwnerBuilding && OwnerBuilding->CurMeshColor()) OwnerBuilding->CurMeshColor()->StopFlash();
  UIBuilding::CloseUI();
}

void UIBuildingPopMenu::Destroyed() {
  UIBuilding::Destroyed();
  if (!OwnerBuilding) return;
  // While the player moves the building, its range stays marked.
  const bool is_being_moved = OwnerBuilding->CurMoveStep() != Building::MoveStep::None;
  if (!is_being_moved) OwnerBuilding->CloseEffectRange();
}

void UIBuildingPopMenu::OnClickOperation() {
  CloseUI();
  if (OwnerBuilding) OwnerBuilding->ShowUIOperation();
}

void UIBuildingPopMenu::OnClickFinishBuildImmediately() {
  CloseUI();
  if (OwnerBuilding) OwnerBuilding->FinishBuildImmediately();
}

void UIBuildingPopMenu::OnClickCancelBuild() {
  CloseUI();
  if (OwnerBuilding) OwnerBuilding->CancelBuild();
}

// --- UIRigthClickMenu ---

// Creates the button that removes the building, and on its left and right the buttons that move the building.
void UIRigthClickMenu::Start() {
  constexpr float Distance = 150;
  UIBuilding::Start();
  if (!OwnerBuilding || !WorldManager::Instance) return;
  const int position = OwnerInst() ? OwnerInst()->Position : 0;
  // Position 0 belongs to the chief's home, which cannot be moved. So position 1 is the leftmost one for other
  // buildings.
  const int leftmost_position = 1;
  constexpr int BuildingsWithoutPosition = 2;  // the gold mine and the forest
  const auto rightmost_position = std::ssize(WorldManager::Instance->BuildingList()) - BuildingsWithoutPosition - 1;
  if (position > leftmost_position) AddMoveButton("MoveLeftBuilding", -Distance, "OnClickMoveLeft");
  if (Button* button = AddButton("DelBuild", 0)) Listen(button->OnClick, [this] { OnClickDestroy(); });
  if (position < rightmost_position) AddMoveButton("MoveRightBuilding", Distance, "OnClickMoveRight");
}

// Adds a button that moves the building. A tap calls the function named `operation` on this object's components.
void UIRigthClickMenu::AddMoveButton(std::string_view caption_key, float x, std::string_view operation) {
  Button* button = AddButton(caption_key, x);
  if (button) Listen(button->OnClick, [this, operation] { Object().Send(operation); });
}

Button* UIRigthClickMenu::AddButton(std::string_view caption_key, float x) {
  UIButtonBase* button = PrefabRightClickButton.Create(ItemRoot.Get());
  if (!button) return nullptr;
  button->SetName(Texts::Get(caption_key));
  button->Object().Position = {x, 0, 0};
  return &button->UIBtnMsgClick();
}
