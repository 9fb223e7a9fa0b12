#pragma once

#include <string>
#include <vector>

#include "platform/ui/Lists.h"
#include "ui/common/UIBuilding.h"

class UIBuildingModelItem;
class UICommonAttribItem;
class UIPriceItem;
struct BuildingGradeGrowthData;

// The panel that describes a building. With show_upgrade, it shows what the next grade brings and costs.
class UIBuildingInfo : public UIBuilding {
 public:
  static inline Event<UIBuildingInfo&> OnBuildingInfoOpened;

  using UIBuilding::Create;
  void Create(Building& owner, bool show_upgrade);
  void OnClickBtnClose() override;  // also opens the building's menu again

  bool IsShowUpgrade = false;

 private:
  struct PropertyData {
    std::string Title;
    int CurValue = 0;
    int UpValue = 0;  // at the next grade
  };

  void Created() override;
  void Start() override;
  void ShowModel(BuildingInst& inst);
  void ShowPrice(const BuildingInst& inst);
  void UpdateStatus();
  void ShowUnlockedProducts(const BuildingInst& inst);
  void ShowProperties(const BuildingInst& inst);
  std::vector<PropertyData> Properties(const BuildingInst& inst) const;
  void OnBuildingStorageChange(BuildingInst& inst);
  void OnClickDoUpgradeByDiamonds();

  Ref<UIBuildingModelItem> MyBuildingModelItem;
  Ref<Label> UILableTitle, UILableInfo, UILableGrade, UILableNextGrade, UILabelItemTitle, UILabelTime,
      UILabelBottomTips;
  Ref<SceneObject> PropertyRoot, ItemRoot, UpgradeRoot;
  Template<UICommonAttribItem> PrefabUIPropertyItem;
  Template<UIPriceItem> PrefabUIProductItem;
  std::vector<Ref<UIPriceItem>> UIPriceItemList;
  Ref<UIPriceItem> UIPriceItemDiamond;
  float ItemWidth = 134, ItemHeight = 136;  // distances between the products that the next grade unlocks

  RowList<UICommonAttribItem> m_property_rows;
  RowList<UIPriceItem> m_unlocked_products;               // only filled for an upgrade of a factory
  const BuildingGradeGrowthData* m_next_grade = nullptr;  // null if no upgrade is shown, or at the highest grade
  bool m_can_upgrade = false;

  FIELDS(UIBuildingInfo, MyBuildingModelItem, UILableTitle, UILableGrade, PropertyRoot, PrefabUIPropertyItem, ItemWidth,
         ItemHeight)
  OPTIONAL_FIELDS(UIBuildingInfo, UILableInfo, UILableNextGrade, UILabelItemTitle, UILabelTime, UILabelBottomTips,
                  ItemRoot, UpgradeRoot, PrefabUIProductItem, UIPriceItemList, UIPriceItemDiamond)
  OPERATIONS(UIBuildingInfo, OnClickDoUpgrade, OnClickDoUpgradeByDiamonds)
};
