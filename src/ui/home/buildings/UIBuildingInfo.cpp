#include "ui/home/buildings/UIBuildingInfo.h"

#include <cmath>

#include "app/Common.h"
#include "app/openers/BuildingOpeners.h"
#include "app/openers/DialogOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/base/Number.h"
#include "ui/common/UICommonAttribItem.h"
#include "ui/home/buildings/UIBuildingModelItem.h"
#include "world/buildings/Building.h"

COMPONENT(UIBuildingInfo)

namespace {

// Returns what the present grade of a building adds to the basic values of its kind. Grade 1 adds nothing, and has no
// row in the table.
const BuildingGradeGrowthData& PresentGrowth(const BuildingInst& inst) {
  static const BuildingGradeGrowthData nothing;
  return inst.GradeGrowthData() ? *inst.GradeGrowthData() : nothing;
}

int AddGain(int value, float gain) { return FloorToInt(static_cast<float>(value) + gain); }

int ToPercent(float share) { return static_cast<int>(std::lround(share * 100)); }

}  // namespace

UIGameBehavier* UIManager::ShowBuildingInfo(Building& building) {
  return Replace<UIBuildingInfo>(building, /*show_upgrade=*/false);
}

UIGameBehavier* UIManager::ShowBuildingInfoUpgrqade(Building& building) {
  return Replace<UIBuildingInfo>(Opening{.Template = "UIBuildingInfoUpgrade"}, building, /*show_upgrade=*/true);
}

void UIBuildingInfo::Created() {
  UIBuilding::Created();
  Listen(BuildingInfo::OnBuildingStorageUpdate, &UIBuildingInfo::OnBuildingStorageChange);
  ShowMask();
}

// Shows the building. For an upgrade, also shows the price, or the grade that the tribe has to reach first.
void UIBuildingInfo::Create(Building& owner, bool show_upgrade) {
  Create(owner);
  IsShowUpgrade = show_upgrade;
  BuildingInst* inst = OwnerInst();
  if (inst) ShowModel(*inst);

  m_next_grade = inst && show_upgrade ? inst->NextGradeGrowthData() : nullptr;
  m_can_upgrade = m_next_grade && inst->CanUpgradeByHomeGrade();
  const bool is_tribe_grade_too_low = m_next_grade && !m_can_upgrade;
  SetShown(UpgradeRoot, m_can_upgrade);
  SetShown(UILabelBottomTips, is_tribe_grade_too_low);
  if (m_can_upgrade) ShowPrice(*inst);
  if (is_tribe_grade_too_low) {
    SetText(UILabelBottomTips, Texts::Get("PleaseUpgradeBuildingToGrade"), Texts::Get("TribeGrade"),
            m_next_grade->HomeGrade);
  }
}

void UIBuildingInfo::Start() {
  UIBuilding::Start();
  UpdateStatus();
  OnBuildingInfoOpened(*this);
}

void UIBuildingInfo::ShowModel(BuildingInst& inst) {
  if (!MyBuildingModelItem) return;
  MyBuildingModelItem->Create(inst, IsShowUpgrade);
  const Building* copy = MyBuildingModelItem->ClonedBuilding();
  if (!copy || inst.MyType() != BuildingType::Gate) return;
  // Gates are shown at a different position in the panel than other buildings.
  Vec3& place = MyBuildingModelItem->Object().Position;
  place = place + Vec3{-copy->BodyRect.x, copy->BodyRect.y / 3};
}

void UIBuildingInfo::ShowPrice(const BuildingInst& inst) {
  const BuildingGradeGrowthData& next = *inst.NextGradeGrowthData();
  FillWidgets(UIPriceItemList, next.NeedResources(),
              [](UIPriceItem& chip, const ProductStack& cost) { chip.CreateCost(cost); });
  ShowTime(UILabelTime, CeilToInt(next.NeedTime));
  if (!UIPriceItemDiamond) return;
  UIPriceItemDiamond->CreateCost({CommonManager::DiamondProductID, inst.GetFastUpgradeDiamonds()});
}

// Shows the name, grade and properties of the building, and for an upgrade what changes.
void UIBuildingInfo::UpdateStatus() {
  const BuildingInst* inst = OwnerInst();
  if (!inst || !inst->MyData()) return;
  const BuildingData& row = *inst->MyData();
  SetText(UILableTitle, IsShowUpgrade ? FormatText(Texts::Get("UpgradeTo"), inst->Grade + 1, row.Name) : row.Name);
  SetShown(UILableInfo, !IsShowUpgrade);
  SetText(UILableInfo, row.Info);
  SetText(UILableGrade, inst->Grade);
  if (m_next_grade) SetText(UILableNextGrade, inst->Grade + 1);

  if (IsShowUpgrade && row.MyType() == BuildingType::Factory) ShowUnlockedProducts(*inst);
  SetShown(UILabelItemTitle, !m_unlocked_products.empty());
  ShowProperties(*inst);
}

// Lists the properties below each other. For an upgrade, each row also shows how much the value changes.
void UIBuildingInfo::ShowProperties(const BuildingInst& inst) {
  constexpr float RowHeight = 80;
  const auto fill_row = [this](UICommonAttribItem& row, const PropertyData& property) {
    const auto value = static_cast<float>(property.CurValue), next_value = static_cast<float>(property.UpValue);
    row.Create(property.Title, /*icon=*/"",
               {.Cur = value, .Max = next_value, .Up = next_value, .ShowUp = IsShowUpgrade});
    const auto index = m_property_rows.size() - 1;  // `row` is the last one: Rebuild has already added it
    row.Object().Position = {0, -RowHeight * static_cast<float>(index)};
  };
  m_property_rows.Rebuild(PrefabUIPropertyItem, PropertyRoot, Properties(inst), fill_row);
}

// Lists the products that the next grade of the factory unlocks.
void UIBuildingInfo::ShowUnlockedProducts(const BuildingInst& inst) {
  constexpr int ProductsPerLine = 4;
  const int next_grade = inst.Grade + 1;
  // With bequal, only products that need exactly max_bgrade are returned, and min_bgrade has no effect.
  const auto products = DataBank().GetProductListByBuildingGrade(inst.MyData()->MyProductType(), /*bequal=*/true,
                                                                 /*min_bgrade=*/0, /*max_bgrade=*/next_grade);
  int index = 0;
  const auto fill_cell = [&](UIPriceItem& cell, const ProductData* product) {
    const auto [line, column] = std::div(index, ProductsPerLine);
    ++index;
    cell.ShowProduct(*product);
    cell.Object().Position = {ItemWidth * static_cast<float>(column), -ItemHeight * static_cast<float>(line)};
  };
  m_unlocked_products.Rebuild(PrefabUIProductItem, ItemRoot, products, fill_cell);
}

// Returns the properties that matter for this type of building, with their values now and at the next grade. Both
// values are the same if no upgrade is shown.
std::vector<UIBuildingInfo::PropertyData> UIBuildingInfo::Properties(const BuildingInst& inst) const {
  const BuildingData& row = *inst.MyData();
  const BuildingGradeGrowthData& now = PresentGrowth(inst);
  const BuildingGradeGrowthData& next = m_next_grade ? *m_next_grade : now;
  std::vector<PropertyData> properties;
  if (CommonManager::ValidInBattle(&row)) {
    const int hit_points = FloorToInt(OwnerBuilding->MaxHP);
    properties.push_back({Texts::Get("HP"), hit_points, AddGain(hit_points, next.HP - now.HP)});
  }
  if (row.MyType() == BuildingType::Production) {
    const int count = inst.CurProduceCount();
    const int count_at_next_grade = m_next_grade ? row.ProduceCount + next.ProduceCount : count;
    properties.push_back({Texts::Get("ProduceCount"), count, count_at_next_grade});
  }
  if (row.MyType() == BuildingType::Defense) {
    const int attack = FloorToInt(inst.CurAttack());
    properties.push_back({Texts::Get("Att"), attack, AddGain(attack, next.CurAttack() - now.CurAttack())});
  }
  // The speed of a factory is only listed for an upgrade that unlocks no products.
  const bool is_factory_without_new_products =
      row.MyType() == BuildingType::Factory && IsShowUpgrade && m_unlocked_products.empty();
  if (is_factory_without_new_products) {
    const float speed = inst.CurProduceSpeedUp();
    const float next_speed = speed + next.ProduceSpeedUp - now.ProduceSpeedUp;
    properties.push_back({Texts::Get("ProduceSpeedUp"), ToPercent(speed), ToPercent(next_speed)});
  }
  return properties;
}

void UIBuildingInfo::OnBuildingStorageChange(BuildingInst& inst) {
  if (!IsShowUpgrade && IsOwnerInst(inst.ID)) UpdateStatus();
}

void UIBuildingInfo::OnClickDoUpgradeByDiamonds() {
  const BuildingInst* inst = OwnerInst();
  if (!inst || !inst->MyTribeInst() || !m_can_upgrade) return;
  if (inst->MyTribeInst()->Diamond < inst->GetFastUpgradeDiamonds()) return UIManager::ShowDiamondNotEnoughDialog();
  BuildingMessages::SubmitBuildingInstUpgradeByDiamond(inst->ID);
  CloseUI();
}

void UIBuildingInfo::OnClickBtnClose() {
  UIBuilding::OnClickBtnClose();
  if (OwnerBuilding) OwnerBuilding->OnClick();
}
