#pragma once

#include "app/panels/UIGameBehavier.h"
#include "app/widgets/UINums.h"
#include "app/widgets/UIPriceItem.h"

struct GoodsData;
struct ProductData;

// Shows one of the goods in a shop, with a button to buy it, or the reason why the tribe may not buy it now.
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
  // For a building, the tribe grade that allows more of its kind, or 0 if no higher grade does.
  int NextHomeGrade() const { return m_next_home_grade; }
  // How many of these goods the tribe may buy now. In the Treasure shop always 0, although the tribe may buy any number
  // there.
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
  void BuyWithoutRealMoney();
  void BuyForRealMoney();

  Ref<UIGameBehavier> m_owner_ui;
  const ProductData* m_product_data = nullptr;
  // How many buildings or horses of this kind the tribe may own, and how many it owns.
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

// Shows an offer of the store, but has no button to buy it.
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
