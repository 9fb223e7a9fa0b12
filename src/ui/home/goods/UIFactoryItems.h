#pragma once

#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"
#include "ui/common/UIBuilding.h"

class QueueInst;
class UILockItem;
class UIPriceItem;
struct ProductData;

// What the panel of a factory is made of.

// A product in its list.
class UIFactoryIcon : public UIBuildingItem {
 public:
  void Create(Building* owner, UIBuilding* owner_ui, int id) override;

  int ProductID = 0;

 private:
  void Created() override;
  void SetResourceNeedNum();
  int MissingForOrders() const;
  void OnClickFactoryProduce();  // one unit, at once

  Ref<Label> UILabelInfo, UILabelTime, UILabelLock, UILabelNeedNum;
  Template<UIPriceItem> PrefabResourceNeedItem;
  Ref<SceneObject> ResourceNeedRoot;

  const ProductData* m_product_data = nullptr;
  RowList<UIPriceItem> m_cur_item_obj_list;

  FIELDS(UIFactoryIcon, UILabelTime, UILabelLock, UILabelNeedNum, PrefabResourceNeedItem, ResourceNeedRoot)
  OPTIONAL_FIELDS(UIFactoryIcon, UILabelInfo)
  OPERATIONS(UIFactoryIcon, OnClickFactoryProduce)
};

// A place of its queue. The one that is in production has a bar.
class UIFactoryWorkItem : public UIBuildingItem {
 public:
  using UIBuildingItem::Create;
  void Create(Building& owner, UIBuilding& owner_ui, QueueInst& slot);
  void UpdataSlot(QueueInst& slot);

  RecordPtr<QueueInst> MyProduceSlot;
  int ProductID = 0;

 private:
  void UpdateProgress();
  void OnClickMinus();  // gives one unit's inputs back
  void OnClickFinish();

  Ref<Label> UILabelCount, UILabelRemainTime;
  Ref<ProgressBar> UISliderProgress;
  Ref<Button> UIBtnFinish;

  TimedCall m_tick;

  FIELDS(UIFactoryWorkItem, UILabelCount)
  OPTIONAL_FIELDS(UIFactoryWorkItem, UILabelRemainTime, UISliderProgress, UIBtnFinish)
  OPERATIONS(UIFactoryWorkItem, OnClickMinus, OnClickFinish)
};

// The page of one product.
class UIFactoryInfoBase : public Component {
 public:
  Event<> OnClose;  // the page stays, for its panel to hide

  void Create(const Building* owner, int pid);
  bool IsEnable() const { return m_is_enable; }  // the building has the grade for it

 private:
  void ShowWay(const ProductData& product);
  void OnClickGo();
  void OnClickCloseButton() { OnClose(); }

  Ref<Label> UILabelName, UILabelInfo, UILabelTime;
  Ref<Sprite> UISpriteIcon;
  Template<UIPriceItem> PrefabProductItem;
  Template<UILockItem> PrefabLockItem;
  Ref<SceneObject> ResourceRoot, LockRoot, GoRoot;
  Ref<Button> UIBtnGo;

  bool m_is_enable = true;
  Ref<Building> m_target_behaviour;
  RowList<UIPriceItem> m_cur_item_obj_list;
  RowList<UILockItem> m_cur_lock_obj;

  FIELDS(UIFactoryInfoBase, UILabelName, UILabelInfo, UILabelTime, UISpriteIcon, PrefabProductItem, ResourceRoot)
  OPTIONAL_FIELDS(UIFactoryInfoBase, PrefabLockItem, LockRoot, GoRoot, UIBtnGo)
  OPERATIONS(UIFactoryInfoBase, OnClickGo, OnClickCloseButton)
};

// Offers one more place in the queue. Its button calls an operation of another object.
class UIProductQueueAdd : public Component {
 public:
  void Create(SceneObject& father, const std::string& func_name, int diamonds);

 private:
  Ref<Button> BtnDiamond;
  Ref<Label> LableNeedDiamond;

  FIELDS(UIProductQueueAdd, BtnDiamond, LableNeedDiamond)
};
