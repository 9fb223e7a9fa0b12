#pragma once

#include "app/widgets/UINums.h"
#include "data/rows/StoreRows.h"
#include "platform/ui/Lists.h"
#include "ui/common/UIBuilding.h"

class UIStoreContentBase;

// A button that opens one of the store's shops. The shop for buildings has several buttons, one for each type of
// building that is for sale.
class UIStoreCatelog : public Component {
 public:
  void Create(ShopType type, int argument);  // `argument` sets MyArg
  void UpdateStatus();

  ShopType MyStoreType;
  int MyArg = 0;  // in the shop for buildings, the BuildingType that is sold; otherwise 0
  Ref<Button> UIBtnCatelog;

 private:
  Ref<Sprite> UISpriteIcon;
  Ref<Label> UILabelName;
  Ref<UINums> UINumsCount;
  FIELDS(UIStoreCatelog, UIBtnCatelog, UISpriteIcon, UILabelName)
  OPTIONAL_FIELDS(UIStoreCatelog, UINumsCount)
};

// The first page of the store, with buttons that open the shops. It is hidden while a shop is open.
class UIMainStore : public UIBuilding {
 public:
  static inline Event<UIMainStore&> OnStoreUpdate;

  using UIBuilding::Create;
  // Opens a shop. ShopType::None opens the store's first page, which lists the shops. `argument` is the type of goods
  // that the player wants to buy: a BuildingType or, in the Treasure shop, a ProductType.
  void Create(ShopType type, int argument);
  void ShowStoreContent(ShopType type, int argument);
  const RowList<UIStoreCatelog>& CatelogList() const { return m_cur_catelog_list; }

 private:
  void Created() override;
  void CreateShopButtons();

  RowList<UIStoreCatelog> m_cur_catelog_list;

  Ref<SceneObject> ContentRoot;
  Template<UIStoreCatelog> PrefabCatelog;
  FIELDS(UIMainStore, ContentRoot, PrefabCatelog)
};
