#pragma once

#include "app/panels/UIGameBehavier.h"
#include "app/widgets/UINums.h"
#include "app/widgets/UIPriceItem.h"

struct GoodsData;
struct ProductData;

// One article of the store: what it is, what it costs, why it cannot be had, and the button that buys it.
class UIStoreItem : public Component {
 public:
  static inline Event<UIStoreItem&, const GoodsData&> OnUIStoreItemTryPurchase;  // with real money

  void Create(UIGameBehavier* owner_ui, const GoodsData& goods);
  void UpdateStatus();
  void OnClickBuy();
  void CloseUI();
  float PlayAnimation(std::string_view name);  // of its model; gives the clip's length

  const ProductData* MyProductData() const { return m_product_data; }
  int NextHomeGrade() const { return m_next_home_grade; }  // 0: there will never be more
  int RemainCount() const;

  const GoodsData* MyData = nullptr;
  bool Enable = true;
  Ref<Button> UIBtnBuy;

 private:
  void ShowPicture();
  void ShowMesh();
  void ShowPrice();
  void ShowBuildingPrice();
  void CountOwned();
  void ShowWhyNot();
  void ShowMonthCard();
  void BuyBuilding();
  void BuyByCode();
  void BuyForRealMoney();

  Ref<UIGameBehavier> m_owner_ui;
  const ProductData* m_product_data = nullptr;
  int m_max_count = 0, m_cur_count = 0;
  int m_next_home_grade = 0;
  Ref<SceneObject> m_cur_mesh_obj;

  Ref<Label> UILabelName, UILabelInfo, LableBuildTime, LableCount, LableNum, UILabelTips, LablePrice;
  Ref<Sprite> ItemIcon, UISpriteBG, IconPrice, UIFirtPurchase;
  Ref<Label> UILabelCurrency;  // stands in place of the icon, for real money
  Ref<Label> UILabelOwned;     // stands in place of the price
  Ref<Grid> PriceRoot;         // of a building, in place of the one price
  std::vector<Ref<UIPriceItem>> UIPriceItemList;
  Ref<UINums> UINumsIndicator;
  Ref<SceneObject> ModelRoot;

  FIELDS(UIStoreItem, UILabelName, LablePrice, UIBtnBuy)
  OPTIONAL_FIELDS(UIStoreItem, UILabelInfo, LableBuildTime, LableCount, LableNum, UILabelTips, ItemIcon, UISpriteBG,
                  IconPrice, UIFirtPurchase, UILabelCurrency, UILabelOwned, PriceRoot, UIPriceItemList, UINumsIndicator,
                  ModelRoot)
  OPERATIONS(UIStoreItem, OnClickBuy)
};

// An article that is only looked at.
class UIGoodsItem : public Component {
 public:
  void Create(const GoodsData& goods);
  const GoodsData* MyData = nullptr;

 private:
  Ref<Sprite> UISpriteIcon;
  Ref<Label> UILabelName, UILabelCount, UILabelPrice;
  FIELDS(UIGoodsItem, UISpriteIcon, UILabelName, UILabelCount, UILabelPrice)
};

// Tells how many diamonds are missing.
class UIPurchaseDiamond : public UIGameBehavier {
 public:
  void Create(Component* owner, int needed_diamonds);

 private:
  void OnClickConfirm() { Object().Destroy(); }

  Ref<Label> UILabelPurchaseTitle;
  FIELDS(UIPurchaseDiamond, UILabelPurchaseTitle)
  OPERATIONS(UIPurchaseDiamond, OnClickConfirm)
};
