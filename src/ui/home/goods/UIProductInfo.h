#pragma once

#include <string>

#include "platform/ui/touch/LongPress.h"
#include "ui/common/UIProductBase.h"

class ConfirmDlg;
struct BuildingData;

// An entry in the list of places where the player can get a product.
class UIResourceFromItem : public Component {
 public:
  void Create(const std::string& name, std::string_view icon, std::string_view atlas, SceneObject* target);

 private:
  void OnClickGoto();

  Ref<Label> UILabelName;
  Ref<Sprite> UISpriteIcon;
  int IconWidth = 130;  // larger icons are scaled down to this width

  Ref<SceneObject> m_target_behaviour;

  FIELDS(UIResourceFromItem, UILabelName, UISpriteIcon, IconWidth)
  OPERATIONS(UIResourceFromItem, OnClickGoto)
};

// Describes a product in a small pop-up or on a larger page. Only the page shows the ingredients and where the product
// comes from.
class UIProductInfo : public UIProductBase {
 public:
  void Create(const ProductData& product);
  // Places the pop-up beside the product icon `chip`. The pop-up closes when the icon disappears.
  void AttachTo(SceneObject& chip);
  void UpdateStatus() override;

 private:
  void Created() override;
  void Step(float seconds) override;
  void Destroyed() override;

  // These functions return a text that says where the player gets or uses the product, or "".
  std::string ShowSources();
  std::string ShowSourceOfItem();
  std::string ShowPlace(std::string_view tips_key, std::string_view picture);
  std::string ShowProducer();
  void ShowPictureOfProducer(const BuildingData& producer);
  bool ListPlaces();
  void ListEggMine();
  void AddPlace(std::string_view name_key, std::string_view picture, std::string_view folder_of_picture);
  void OnClickGoto();

  void UpdateTrade();
  ProductStack Price() const;
  void ChangeTradeCount(int change);
  void OnPressCountButton(bool pressed, int step);
  void OnClickPlus();
  void OnClickMinus();
  void OnClickSell();
  void AskBeforeLosingMoney();
  void SubmitTrade();
  void OnSellProductData(int product_id, int count, bool ok);

  bool ShowFromSource = false;  // which source of spirits the panel shows: tasks (true) or eggs (false)
  bool IsBuy = false;           // the player buys the product here; otherwise he sells it
  float PressDelayTime = 0.3f;  // seconds until a press on plus or minus counts as a long one
  float PressTickTime = 0.2f;   // seconds between two steps of a long press
  int PerTickNums = 10;         // units that each step of a long press adds or removes at first
  Ref<Label> UILabelSellNums, UILabelTime, UILabelProducer, UILabelProduceTips;
  Ref<Sprite> UISpriteProducer, UISpritePlace;
  Ref<UIPriceItem> UIPriceItemSell;
  Ref<Button> UIBtnPlus, UIBtnMinus, UIBtnSell, UIBtnGoto;
  Template<UIPriceItem> PrefabProductItem;
  Template<UIResourceFromItem> PrefabFromItem;
  Ref<SceneObject> ResourceRoot, FromRoot, SellRoot, ProducerRoot;

  RowList<UIPriceItem> m_cur_item_obj_list;
  RowList<UIResourceFromItem> m_from_item_list;
  Ref<SceneObject> m_target;  // the thing in the village to which UIBtnGoto leads
  // The product icon beside which AttachTo has placed the pop-up. Empty if AttachTo was not called.
  std::optional<Ref<SceneObject>> m_chip;
  int m_stock = 0;
  int m_trade_count = 0;  // the number that the player wants to sell or buy
  LongPress m_long_press;
  Ref<ConfirmDlg> m_sell_confirm_dlg;

  FIELDS(UIProductInfo, ShowFromSource, IsBuy, PressDelayTime, PressTickTime, PerTickNums)
  OPTIONAL_FIELDS(UIProductInfo, UILabelSellNums, UILabelTime, UILabelProducer, UILabelProduceTips, UISpriteProducer,
                  UIPriceItemSell, UIBtnPlus, UIBtnMinus, UIBtnSell, UIBtnGoto, PrefabProductItem, PrefabFromItem,
                  ResourceRoot, FromRoot, SellRoot, ProducerRoot, UISpritePlace)
  OPERATIONS(UIProductInfo, OnClickGoto, OnClickPlus, OnClickMinus, OnClickSell)
};
