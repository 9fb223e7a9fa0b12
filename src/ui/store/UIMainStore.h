#pragma once

#include "app/widgets/UINums.h"
#include "data/rows/StoreRows.h"
#include "platform/ui/Lists.h"
#include "ui/common/UIBuilding.h"

class UIStoreContentBase;

// One tab of the store: a shop, narrowed by an argument.
class UIStoreCatelog : public Component {
 public:
  void Create(ShopType type, int argument);
  void UpdateStatus();

  ShopType MyStoreType;
  int MyArg = 0;  // for buildings their type
  Ref<Button> UIBtnCatelog;

 private:
  Ref<Sprite> UISpriteIcon;
  Ref<Label> UILabelName;
  Ref<UINums> UINumsCount;
  FIELDS(UIStoreCatelog, UIBtnCatelog, UISpriteIcon, UILabelName)
  OPTIONAL_FIELDS(UIStoreCatelog, UINumsCount)
};

// The store's catalogue of shops. It waits unseen while one of them is open.
class UIMainStore : public UIBuilding {
 public:
  static inline Event<UIMainStore&> OnStoreUpdate;

  using UIBuilding::Create;
  void Create(ShopType type, int argument);  // ShopType::None: the catalogue itself
  void ShowStoreContent(ShopType type, int argument);
  const RowList<UIStoreCatelog>& CatelogList() const { return m_cur_catelog_list; }

 private:
  void Created() override;
  void BuildTabs();

  RowList<UIStoreCatelog> m_cur_catelog_list;

  Ref<SceneObject> ContentRoot;
  Template<UIStoreCatelog> PrefabCatelog;
  FIELDS(UIMainStore, ContentRoot, PrefabCatelog)
};
