#pragma once

#include "world/buildings/Building.h"

// Makes the product of its row by the hour. What it has made waits under a bubble until the player takes it.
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
  void ShowProductPicture(int step);

  std::string AudioOnFinishProduce;
  Template<SceneObject> PrefabProductMakeup;  // with a sprite whose name ends in the step that it shows

  float m_cur_tick_time = 0;  // since it last looked at what it has made
  Ref<BuildingProductItem> m_cur_product_item;
  Ref<SceneObject> m_product_picture;

  FIELDS(BuildingProduction, AudioOnFinishProduce, PrefabProductMakeup)
};
