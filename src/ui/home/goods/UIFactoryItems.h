#pragma once

#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"
#include "ui/common/UIBuilding.h"

class QueueInst;
class UILockItem;
class UIPriceItem;
struct BuildingData;
struct ProductData;

// The parts of UIFactory, the panel of a factory.

// A product in the list of UIFactory. It may still be locked.
class UIFactoryIcon : public UIBuildingItem {
 public:
  void Create(Building* owner, UIBuilding* owner_ui, int id) override;

  int ProductID = 0;

 private:
  void Created() override;
  void ShowIngredientsAndDemand();  // the demand: how many units the open orders still need
  int MissingForOrders() const;     // units that the open orders still need
  void OnClickFactoryProduce();     // makes one unit immediately, without the queue

  Ref<Label> UILabelInfo, UILabelTime, UILabelLock, UILabelNeedNum;
  Template<UIPriceItem> PrefabResourceNeedItem;
  Ref<SceneObject> ResourceNeedRoot;

  const ProductData* m_product_data = nullptr;
  RowList<UIPriceItem> m_cur_item_obj_list;

  FIELDS(UIFactoryIcon, UILabelTime, UILabelLock, UILabelNeedNum, PrefabResourceNeedItem, ResourceNeedRoot)
  OPTIONAL_FIELDS(UIFactoryIcon, UILabelInfo)
  OPERATIONS(UIFactoryIcon, OnClickFactoryProduce)
};

// One place in the production queue. The product that is being made now has a progress bar.
class UIFactoryWorkItem : public UIBuildingItem {
 public:
  using UIBuildingItem::Create;
  void Create(Building& owner, UIBuilding& owner_ui, QueueInst& slot);
  void UpdataSlot(QueueInst& slot);  // shows the product in this place of the queue

  RecordPtr<QueueInst> MyProduceSlot;
  int ProductID = 0;

 private:
  void UpdateProgress();
  void OnClickMinus();   // removes one piece of the product from the queue
  void OnClickFinish();  // finishes the whole queue for diamonds

  Ref<Label> UILabelCount, UILabelRemainTime;
  Ref<ProgressBar> UISliderProgress;
  Ref<Button> UIBtnFinish;

  TimedCall m_tick;

  FIELDS(UIFactoryWorkItem, UILabelCount)
  OPTIONAL_FIELDS(UIFactoryWorkItem, UILabelRemainTime, UISliderProgress, UIBtnFinish)
  OPERATIONS(UIFactoryWorkItem, OnClickMinus, OnClickFinish)
};

// The page that describes one product, with its ingredients and its production time. A template may also have a button
// that leads to the building that makes the product.
class UIFactoryInfoBase : public Component {
 public:
  Event<> OnClose;  // the close button was tapped; the panel then hides this page

  void Create(const Building* owner, int pid);
  bool IsEnable() const { return m_is_enable; }  // whether the building has the grade for the product

 private:
  void ShowLock(const BuildingData& factory, const ProductData& product);
  void ShowProducerButton(const ProductData& product);
  void OnClickGo();
  void OnClickCloseButton() { OnClose(); }

  Ref<Label> UILabelName, UILabelInfo, UILabelTime;
  Ref<Sprite> UISpriteIcon;
  Template<UIPriceItem> PrefabProductItem;
  Template<UILockItem> PrefabLockItem;
  Ref<SceneObject> ResourceRoot, LockRoot, GoRoot;
  Ref<Button> UIBtnGo;

  bool m_is_enable = true;
  Ref<Building> m_producer;  // the building to which UIBtnGo leads
  RowList<UIPriceItem> m_cur_item_obj_list;
  RowList<UILockItem> m_cur_lock_obj;

  FIELDS(UIFactoryInfoBase, UILabelName, UILabelInfo, UILabelTime, UISpriteIcon, PrefabProductItem, ResourceRoot)
  OPTIONAL_FIELDS(UIFactoryInfoBase, PrefabLockItem, LockRoot, GoRoot, UIBtnGo)
  OPERATIONS(UIFactoryInfoBase, OnClickGo, OnClickCloseButton)
};

// A button with which the player could buy another place in the production queue for diamonds. The game never shows it,
// and the protocol has no request for buying a place.
class UIProductQueueAdd : public Component {
 public:
  // A tap on the button calls the function named `func_name` on the components of `father`.
  void Create(SceneObject& father, const std::string& func_name, int diamonds);

 private:
  Ref<Button> BtnDiamond;
  Ref<Label> LableNeedDiamond;

  FIELDS(UIProductQueueAdd, BtnDiamond, LableNeedDiamond)
};
