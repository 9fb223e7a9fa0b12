/*
 * Declares a shop panel that creates its rows from PrefabRow below ItemRoot, fills them through
 * Create and listens to their buy buttons.
 */
#pragma once

#include "platform/ui/Ui.h"
#include "platform/ui/widgets/Look.h"

// A row in the list of ShopPanel, with goods that the player can buy.
class ShopRow : public Component {
 public:
  // The label keeps the only copy of the price, and OnClickBuy reads it back as a number, so its
  // text must begin with plain digits.
  void Create(std::string name, int price);

  Ref<Sprite> UISpriteIcon;
  Ref<Label> UILabelName, UILabelPrice;
  Ref<Button> UIBtnBuy;

  FIELDS(ShopRow, UISpriteIcon, UILabelName, UILabelPrice, UIBtnBuy)
};

// A typical panel with a list, for a test.
class ShopPanel : public Component {
 public:
  int Money = 50;

 private:
  void Start() override;
  // Start connects this to the button of each row, so it needs no entry in OPERATIONS. It finds
  // its row through Button::Current.
  void OnClickBuy();
  void OnClickBtnClose() { Object().Destroy(); }
  void OnClickQuit() { SetText(UILabelMoney, "再见"); }
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override {
    return Look::MakeFramedPanel(*this, name, parts);
  }

  Ref<Label> UILabelTitle, UILabelMoney, UILabelInfo;
  Ref<Button> UIBtnClose, UIBtnConfirm, UIBtnMore;
  Ref<ProgressBar> UISliderExp;
  Ref<Slider> UISliderCount;
  Ref<TextInput> UIInputName;
  Ref<Grid> ItemRoot;
  Template<ShopRow> PrefabRow;
  Ref<TweenScale> TweenScaleStart;
  Ref<Sprite> UISpriteGift;

  FIELDS(ShopPanel, Money, UILabelTitle, UILabelMoney, UILabelInfo, UIBtnClose, UISliderExp, UISliderCount, UIInputName,
         UISpriteGift, ItemRoot, PrefabRow, TweenScaleStart, UIBtnMore, UIBtnConfirm)
  OPERATIONS(ShopPanel, OnClickBtnClose, OnClickQuit)
};
