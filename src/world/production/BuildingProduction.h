#pragma once

#include "world/buildings/Building.h"

// A building that steadily makes one product, which its table row names. The player collects the product with a tap on
// the bubble on the building.
class BuildingProduction : public Building {
 public:
  void UpdateIdleState() override;

 private:
  void RegDelegates() override;
  void OnStartInHome() override;
  void OnUpdateInHome() override;
  void OnGetBuildingInstData() override { ShowStock(); }
  void OnCheckInHome(Avatar& avatar) override;
  void OnCheckOutHome(Avatar& avatar) override;

  void TryProducingProducts();
  void ShowStock();
  void ShowProductPicture(int number);

  std::string AudioOnFinishProduce;
  Template<SceneObject> PrefabProductMakeup;  // a picture of the product, shown on the building while it has stock

  float m_cur_tick_time = 0;  // seconds since OnUpdateInHome has last checked whether there are new products
  Ref<BuildingProductItem> m_cur_product_item;
  Ref<SceneObject> m_product_picture;

  FIELDS(BuildingProduction, AudioOnFinishProduce, PrefabProductMakeup)
};
