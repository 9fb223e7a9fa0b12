#pragma once

#include "platform/ui/Ui.h"

class Building;
class UIBuildingInfo;
class UIBuildingModelItem;

// Describes an idol that the god hall has in stock. An idol is a pedestal on which a boss can stand.
class UIBossIdolProduct : public Component {
 public:
  using Place = UIBuildingInfo;
  static inline Event<UIBossIdolProduct&> OnUIBossIdolOpen;

  // `owner` is the god hall. product_id identifies the idol in the table of products and in the table of buildings.
  void Create(Building& owner, int product_id);

  Ref<Button> UIBtnPlace;

 private:
  void Start() override { OnUIBossIdolOpen(*this); }
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;
  void ShowModel();
  void OnClickRecycle();
  void OnClickPlace();
  void OnClickClose() { Object().Destroy(); }

  Ref<Label> UILabelTitle, UILabelInfo;
  Template<UIBuildingModelItem> PrefabBuildingModelItem;
  Ref<SceneObject> ModelRoot;

  Ref<Building> m_owner_building;
  int m_product_id = 0;
  Ref<UIBuildingModelItem> m_building_model_item;

  FIELDS(UIBossIdolProduct, UILabelTitle, UILabelInfo, UIBtnPlace, PrefabBuildingModelItem, ModelRoot)
  OPERATIONS(UIBossIdolProduct, OnClickRecycle, OnClickPlace, OnClickClose)
};
