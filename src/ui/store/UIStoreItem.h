#pragma once

#include "app/panels/UIGameBehavier.h"
#include "app/widgets/UINums.h"
#include "app/widgets/UIPriceItem.h"

struct GoodsData;
struct ProductData;

// Shows one of the goods in a shop, with its price and a button that buys it. If the tribe's grade is too low for the
// purchase, or if the tribe already owns as many of these goods as it may, a text says so.
class UIStoreItem : public Component {
 public:
  static inline Event<UIStoreItem&, const GoodsData&> OnUIStoreItemTryPurchase;  // a purchase with real money begins

  void Create(UIGameBehavier* owner_ui, const GoodsData& goods);
  void UpdateStatus();
  void OnClickBuy();
  void CloseUI();
  // Plays an animation of the model. Returns its length in seconds, or 0 if there is no model or no such animation.
  float PlayAnimation(std::string_view name);

  const ProductData* MyProductData() const { return m_product_data; }
  // For a building: the next tribe grade that allows more buildings of its kind, or 0 if there is none. For other
  // goods: the tribe grade that the table of products requires for them (ProductData::BuildingGrade).
  int NextHomeGrade() const { return m_next_home_grade; }
  // How many of these goods the tribe may buy now, or 0 if it may buy none. In the Treasure shop, the result is always
  // 0, although the tribe may buy any number of goods there.
  int RemainCount() const;

  const GoodsData* MyData = nullptr;
  bool Enable = true;  // whether the button that buys the goods reacts to taps
  Ref<Button> UIBtnBuy;

 private:
  void ShowPicture();
  void ShowMesh();
  void UpdateAvailability();
  void ShowPrice();
  void ShowBuildingPrice();
  void CountOwned();
  void ShowObstacle();
  void ShowMonthCard();
  void BuyBuilding();
  void BuyTreasure();
  void BuyByCode();
  void BuyForRealMoney();

  Ref<UIGameBehavier> m_owner_ui;
  const ProductData* m_product_data = nullptr;
  // m_max_count is how many of these goods the tribe may own, and m_cur_count how many it owns. For a building, the
  // maximum depends on the tribe's grade. For all other goods, it is 1. Only buildings and horses are counted: for
  // other goods, m_cur_count stays 0.
  int m_max_count = 0, m_cur_count = 0;
  int m_next_home_grade = 0;  // see NextHomeGrade
  Ref<SceneObject> m_cur_mesh_obj;

  Ref<Label> UILabelName, UILabelInfo, LableBuildTime, LableCount, LableNum, UILabelTips, LablePrice;
  Ref<Sprite> ItemIcon, UISpriteBG, IconPrice, UIFirtPurchase;
  Ref<Label> UILabelCurrency;  // the sign for real money, shown instead of IconPrice
  Ref<Label> UILabelOwned;     // shown instead of the price of a horse that the tribe owns
  Ref<Grid> PriceRoot;         // contains the prices of a building, which may cost several goods
  std::vector<Ref<UIPriceItem>> UIPriceItemList;
  Ref<UINums> UINumsIndicator;
  Ref<SceneObject> ModelRoot;

  FIELDS(UIStoreItem, UILabelName, LablePrice, UIBtnBuy)
  OPTIONAL_FIELDS(UIStoreItem, UILabelInfo, LableBuildTime, LableCount, LableNum, UILabelTips, ItemIcon, UISpriteBG,
                  IconPrice, UIFirtPurchase, UILabelCurrency, UILabelOwned, PriceRoot, UIPriceItemList, UINumsIndicator,
                  ModelRoot)
  OPERATIONS(UIStoreItem, OnClickBuy)
};

// Shows one of the goods without a button to buy it.
class UIGoodsItem : public Component {
 public:
  void Create(const GoodsData& goods);
  const GoodsData* MyData = nullptr;

 private:
  Ref<Sprite> UISpriteIcon;
  Ref<Label> UILabelName, UILabelCount, UILabelPrice;
  FIELDS(UIGoodsItem, UISpriteIcon, UILabelName, UILabelCount, UILabelPrice)
};

// The message that says how many diamonds are missing. It shows their number with a minus sign.
class UIPurchaseDiamond : public UIGameBehavier {
 public:
  void Create(Component* owner, int needed_diamonds);

 private:
  void OnClickConfirm() { Object().Destroy(); }

  Ref<Label> UILabelPurchaseTitle;
  FIELDS(UIPurchaseDiamond, UILabelPurchaseTitle)
  OPERATIONS(UIPurchaseDiamond, OnClickConfirm)
};
