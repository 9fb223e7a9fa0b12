#pragma once

#include "platform/ui/Ui.h"

class Building;
class UIBuildingInfo;
class UIBuildingModelItem;

// Describes an idol that the god hall has in stock. An idol is a pedestal on which a boss can stand. A button takes the
// player to an idol that already stands in the village, if there is one. The panel's template may also contain a button
// that recycles the idol in stock.
class UIBossIdolProduct : public Component {
 public:
  using Place = UIBuildingInfo;
  static inline Event<UIBossIdolProduct&> OnUIBossIdolOpen;

  // `owner` is the god hall that has the idol in stock. product_id is the ID of the idol in the table of products. The
  // table of buildings describes the same idol under the same ID.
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
