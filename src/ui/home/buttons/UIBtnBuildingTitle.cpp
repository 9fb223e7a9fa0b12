#include "ui/home/buttons/UIBtnBuildingTitle.h"

#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "battle/Raid.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInst.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(UIBtnBuildingTitle)

// Sets up the title above a building, or the button in its menu, and keeps text and badge up to date.
void UIBtnBuildingTitle::Created() {
  UIPromotionBtn::Created();
  SetShown(UISpriteLock, false);
  SetUpgradeStatus(false);
  RecountOn(BuildingInfo::OnBuildingChangeState);  // updates the number on the badge after this event
  Listen(TribeInst::OnTribeInstUpgrade, [this](TribeInst& tribe) {
    if (!Concerns(tribe)) return;  // another tribe than the one that this badge is about
    UpdateStatus();
    OnUIBtnBuildingTitleStatusChange(*this);
  });

  Building* building = GetAbove<Building>();
  if (!building) return;
  Create(building);
  const bool is_menu_button = !!UILabelOperation;  // no XML file has this label yet
  if (is_menu_button) return;                      // its text never changes
  Listen(building->OnTitleChanged, &UIBtnBuildingTitle::UpdateTitle);
  UpdateTitle();
}

void UIBtnBuildingTitle::Destroyed() {
  if (HasArrow()) OnUIBtnBuildingTitleCreated(*this, /*created=*/false);
}

void UIBtnBuildingTitle::Create(Building* building) {
  m_building = building;
  UIPromotionBtn::Create(nullptr, nullptr);
  if (HasArrow()) OnUIBtnBuildingTitleCreated(*this, /*created=*/true);
  if (building && !building->OperationName.empty()) SetText(UILabelOperation, Texts::Get(building->OperationName));
}

BuildingInst* UIBtnBuildingTitle::Record() const {
  return m_building ? static_cast<BuildingInst*>(m_building->MyInst) : nullptr;
}

bool UIBtnBuildingTitle::HasArrow() const { return UISpriteUpgrade && Record() && Record()->IsMine(); }

void UIBtnBuildingTitle::UpdateTitle() {
  SetTitle(m_building->TitleState());
  SetTitleOverride(m_building->TitleOverride());
  ShowGrade();
}

// --- what it shows ---

void UIBtnBuildingTitle::SetTitle(BuildingInstState state) {
  const bool is_locked = state == BuildingInstState::Locked;
  SetColor(UILabelName, is_locked ? Color{0.8f, 0.8f, 0.8f} : Palette::White);
  ShowAsOwned(UISpriteBG, !is_locked);
  SetShown(UISpriteLock, is_locked);
  SetTitle("");
}

void UIBtnBuildingTitle::SetTitle(const std::string& title) {
  ShowName(title.empty() ? BuildingName() : BuildingName() + "(" + title + ")");
}

void UIBtnBuildingTitle::SetTitleOverride(const std::string& title) {
  ShowName(title.empty() ? BuildingName() : title);
}

std::string UIBtnBuildingTitle::BuildingName() const {
  return m_building && m_building->MyData() ? m_building->MyData()->Name : "";
}

// Shows the name, and fits the width of the background to it.
void UIBtnBuildingTitle::ShowName(const std::string& name) {
  constexpr float Rim = 40;
  if (!UILabelName) return;
  UILabelName->SetText(EscapeMarkup(name));
  const float width = static_cast<float>(UILabelName->Width()) + Rim;
  if (UISpriteBG) UISpriteBG->SetWidth(width);
  if (LeftEnd) LeftEnd->Position.x = -width / 2;
  if (RightEnd) RightEnd->Position.x = width / 2;
}

void UIBtnBuildingTitle::SetUpgradeStatus(bool can_upgrade) {
  SetShown(UISpriteUpgrade, can_upgrade);
  ShowGrade();
}

// Shows the grade, except for locked buildings, empty plots, the arena (type Flag), the order board and pedestals for
// bosses.
void UIBtnBuildingTitle::ShowGrade() {
  const BuildingInst* record = Record();
  const BuildingType kind = record ? record->MyType() : BuildingType();
  const bool has_grades = kind != BuildingType::Flag && kind != BuildingType::Board && kind != BuildingType::Boss &&
                          kind != BuildingType::BuildSlot;
  const bool is_shown = record && record->MyState() != BuildingInstState::Locked && has_grades;
  SetShown(UILabelGrade, is_shown);
  if (is_shown) SetText(UILabelGrade, record->Grade);
}

void UIBtnBuildingTitle::UpdateTotalNums() {
  if (const BuildingInst* record = Record()) {
    const BuildingInstState state = record->MyState();
    const bool is_built = state == BuildingInstState::Idle || state == BuildingInstState::Upgrade;
    if (!is_built || !record->IsMine()) return;
  }
  UIPromotionBtn::UpdateTotalNums();
}

void UIBtnBuildingTitle::OnClickIcon() {
  const BuildingInst* record = Record();
  if (record && !record->IsMine()) return m_building->ShowNameAndGrade();
  const bool is_raided = CurrentField();  // raiders are in the village: a panel would hide the fight
  if (!is_raided) OnClickOwn();
}

void UIBtnBuildingTitle::ClickIfBuildingExists(int building_id) {
  if (WorldManager::OldestBuilding(building_id)) return UIPromotionBtn::OnClickIcon();
  const ProductData* building = DataBank().GetProductData(building_id);
  Warn("NeedFactory", building ? building->Name : "");
}
