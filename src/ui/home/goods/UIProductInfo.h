#pragma once

#include <string>

#include "platform/ui/touch/LongPress.h"
#include "ui/common/UIProductBase.h"

class ConfirmDlg;

// A place where a product can be had.
class UIResourceFromItem : public Component {
 public:
  void Create(const std::string& name, std::string_view icon, std::string_view atlas, SceneObject* target);

 private:
  void OnClickGoto();

  Ref<Label> UILabelName;
  Ref<Sprite> UISpriteIcon;
  int IconWidth = 130;  // at most

  Ref<SceneObject> m_target_behaviour;

  FIELDS(UIResourceFromItem, UILabelName, UISpriteIcon, IconWidth)
  OPERATIONS(UIResourceFromItem, OnClickGoto)
};

// Tells about a product: what it is made of, where it comes from, and what it sells for. Its templates go from the note
// beside a chip that is held to the warehouse's page with a counter.
class UIProductInfo : public UIProductBase {
 public:
  void Create(const ProductData& product);
  void StandBeside(SceneObject& chip);  // and go with it
  void UpdateStatus() override;

 private:
  void Created() override;
  void Step(float seconds) override;
  void Destroyed() override;

  std::string ShowSources();  // gives the line that goes with them, if any
  bool ListPlaces();          // false for what comes from none
  void ShowMine();
  std::string ShowProducer();
  std::string ShowPlace(std::string_view tips_key, std::string_view picture);
  void CreatFromItem(std::string_view name_key, std::string_view icon, std::string_view atlas);
  void OnClickGoto();

  void UpdateTrade();
  ProductStack Price() const;
  void ChangeCount(int by);
  void Hold(bool pressed, int step);
  void OnClickPlus();
  void OnClickMinus();
  void OnClickSell();
  void SubmitTrade();
  void OnSellProductData(int product_id, int count, bool ok);

  bool ShowFromSource = false;  // a spirit shows the tasks that yield it at once
  bool IsBuy = false;           // the counter buys
  float PressDelayTime = 0.3f, PressTickTime = 0.2f;
  int PerTickNums = 10;
  Ref<Label> UILabelSellNums, UILabelTime, UILabelProducer, UILabelProduceTips;
  Ref<Sprite> UISpriteProducer, UISpritePlace;
  Ref<UIPriceItem> UIPriceItemSell;
  Ref<Button> UIBtnPlus, UIBtnMinus, UIBtnSell, UIBtnGoto;
  Template<UIPriceItem> PrefabProductItem;
  Template<UIResourceFromItem> PrefabFromItem;
  Ref<SceneObject> ResourceRoot, FromRoot, SellRoot, ProducerRoot;

  RowList<UIPriceItem> m_cur_item_obj_list;
  RowList<UIResourceFromItem> m_from_item_list;
  Ref<SceneObject> m_target_behaviour;  // of the go-to button
  std::optional<Ref<SceneObject>> m_chip;
  int m_count = 0;           // in stock
  int m_purchase_count = 0;  // on the counter
  LongPress m_hold;
  Ref<ConfirmDlg> m_sell_confirm_dlg;

  FIELDS(UIProductInfo, ShowFromSource, IsBuy, PressDelayTime, PressTickTime, PerTickNums)
  OPTIONAL_FIELDS(UIProductInfo, UILabelSellNums, UILabelTime, UILabelProducer, UILabelProduceTips, UISpriteProducer,
                  UIPriceItemSell, UIBtnPlus, UIBtnMinus, UIBtnSell, UIBtnGoto, PrefabProductItem, PrefabFromItem,
                  ResourceRoot, FromRoot, SellRoot, ProducerRoot, UISpritePlace)
  OPERATIONS(UIProductInfo, OnClickGoto, OnClickPlus, OnClickMinus, OnClickSell)
};
