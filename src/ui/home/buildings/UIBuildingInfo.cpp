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

// Shows the building. For an upgrade, also shows the price, or which grade the tribe needs before it can upgrade.
void UIBuildingInfo::Create(Building& owner, bool show_upgrade) {
  Create(owner);
  IsShowUpgrade = show_upgrade;
  BuildingInst* inst = OwnerInst();
  if (inst) ShowModel(*inst);

  const BuildingGradeGrowthData* next = inst && show_upgrade ? inst->NextGradeGrowthData() : nullptr;
  m_next_grade = next;
  m_can_upgrade = next && inst->CanUpgradeByHomeGrade();
  SetShown(UpgradeRoot, m_can_upgrade);
  SetShown(UILabelBottomTips, next && !m_can_upgrade);
  if (m_can_upgrade) {
    ShowPrice(*inst);
  } else if (next) {
    SetText(UILabelBottomTips, Texts::Get("PleaseUpgradeBuildingToGrade"), Texts::Get("TribeGrade"), next->HomeGrade);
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
  // A gate needs another place in the panel than the other buildings.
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
  constexpr float RowHeight = 80;
  const BuildingInst* inst = OwnerInst();
  if (!inst || !inst->MyData()) return;
  const BuildingData& row = *inst->MyData();
  SetText(UILableTitle, IsShowUpgrade ? FormatText(Texts::Get("UpgradeTo"), inst->Grade + 1, row.Name) : row.Name);
  SetShown(UILableInfo, !IsShowUpgrade);
  SetText(UILableInfo, row.Info);
  SetText(UILableGrade, inst->Grade);
  if (m_next_grade) SetText(UILableNextGrade, inst->Grade + 1);

  if (IsShowUpgrade && row.MyType() == BuildingType::Factory) ShowUnlockedProducts(*inst);
  SetShown(UILabelItemTitle, !m_obj_list.empty());

  m_cur_property_obj_list.Rebuild(
      PrefabUIPropertyItem, PropertyRoot, Properties(*inst), [&](UICommonAttribItem& item, const PropertyData& each) {
        const auto up = static_cast<float>(each.UpValue);
        item.Create(each.Title, "",
                    {.Cur = static_cast<float>(each.CurValue), .Max = up, .Up = up, .ShowUp = IsShowUpgrade});
        item.Object().Position = {0, -RowHeight * static_cast<float>(m_cur_property_obj_list.size() - 1)};
      });
}

// Lists the products that the next grade of the factory unlocks.
void UIBuildingInfo::ShowUnlockedProducts(const BuildingInst& inst) {
  constexpr int PerLine = 4;
  // With bequal, finds only products that need exactly max_bgrade.
  const auto products = DataBank().GetProductListByBuildingGrade(inst.MyData()->MyProductType(), /*bequal=*/true,
                                                                 /*min_bgrade=*/0, /*max_bgrade=*/inst.Grade + 1);
  int placed = 0;
  m_obj_list.Rebuild(PrefabUIProductItem, ItemRoot, products, [&](UIPriceItem& cell, const ProductData* product) {
    const auto [line, column] = std::div(placed++, PerLine);
    cell.ShowProduct(*product);
    cell.Object().Position = {ItemWidth * static_cast<float>(column), -ItemHeight * static_cast<float>(line)};
  });
}

// Returns the properties that matter for this type of building, with their values now and at the next grade. Both
// values are the same if no upgrade is shown.
std::vector<UIBuildingInfo::PropertyData> UIBuildingInfo::Properties(const BuildingInst& inst) const {
  static const BuildingGradeGrowthData first_grade;  // grade 1 has no row, as it adds nothing to the basic values
  const BuildingData& row = *inst.MyData();
  const BuildingGradeGrowthData& now = inst.GradeGrowthData() ? *inst.GradeGrowthData() : first_grade;
  const BuildingGradeGrowthData& next = m_next_grade ? *m_next_grade : now;

  std::vector<PropertyData> properties;
  const auto add = [&](std::string_view key, float value, float gain) {
    const int whole = FloorToInt(value);
    properties.push_back({Texts::Get(key), whole, FloorToInt(static_cast<float>(whole) + gain)});
  };
  if (CommonManager::ValidInBattle(&row)) add("HP", OwnerBuilding->MaxHP, next.HP - now.HP);
  if (row.MyType() == BuildingType::Production) {
    const int count = inst.CurProduceCount();
    const int next_count = m_next_grade ? row.ProduceCount + next.ProduceCount : count;
    properties.push_back({Texts::Get("ProduceCount"), count, next_count});
  } else if (row.MyType() == BuildingType::Defense) {
    add("Att", inst.CurAttack(), next.CurAttack() - now.CurAttack());
  } else if (row.MyType() == BuildingType::Factory && IsShowUpgrade && m_obj_list.empty()) {
    // The speed of a factory is only listed if its next grade unlocks no products.
    const auto percent = [](float share) { return static_cast<int>(std::lround(share * 100)); };
    const float speed = inst.CurProduceSpeedUp();
    properties.push_back(
        {Texts::Get("ProduceSpeedUp"), percent(speed), percent(speed + next.ProduceSpeedUp - now.ProduceSpeedUp)});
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
