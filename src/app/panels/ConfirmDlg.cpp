#include "app/panels/ConfirmDlg.h"

#include "app/panels/Notifications.h"
#include "app/panels/Opened.h"
#include "model/tribe/TribeInst.h"
#include "platform/ui/widgets/Look.h"

COMPONENT(ConfirmDlg)

void ConfirmDlg::Created() {
  Opened::Add(*this, [this] { OnClickClose(); });  // lets the Back key close the dialog
  Notifications::WaitUntilClosed(*this);           // no notification appears while this dialog is open
}

// Closes the dialog if nobody listens to its answer, for example because the panel that opened it was destroyed.
void ConfirmDlg::Step(float) {
  if (!OnDlgConfirm.HasListeners()) Object().Destroy();
}

// Fills the dialog, without a button "no".
void ConfirmDlg::Create(const std::string& title, const std::string& tips, const std::string& btn_text,
                        const ProductStacks& costs) {
  SetText(LableTips, tips);
  SetText(LableTitle, title);
  if (!btn_text.empty()) SetText(LableBtn, btn_text);
  SetShown(UIBtnNo, false);
  const bool is_empty = tips.empty() && costs.empty();
  SetShown(QuestionMark, is_empty);  // a large question mark fills a dialog that has neither a text nor a price
  if (costs.empty() && LableTips && PriceRoot) {  // moves the text down, halfway to the empty place of the prices
    float& height_of_text = LableTips->Object().Position.y;
    height_of_text = (height_of_text + PriceRoot->Position.y) / 2;
  }
  std::vector<UIPriceItem*> prices;
  for (const ProductStack& cost : costs) {
    UIPriceItem* price = PrefabPriceItem.Create(PriceRoot.Get());
    if (!price) return;
    price->Create(cost);
    const bool is_inside_button = PriceRoot->Get<Button>();  // then the button must get the taps, not the price
    price->SetEnableCollider(!is_inside_button);
    prices.push_back(price);
  }
  LayOut(prices, PriceRoot.Get());
}

void ConfirmDlg::Create(const std::string& title, const std::string& tips, const std::string& icon_name,
                        const std::string& btn_text, const std::string& btn_no_text, const ProductStacks& costs) {
  Create(title, tips, btn_text, costs);
  ShowNoButton(btn_no_text);
  if (!UISpriteIcon || icon_name.empty()) return;
  UISpriteIcon->SetSprite(icon_name);
  UISpriteIcon->TakeNaturalSize();
}

// Asks whether the player accepts a trade: shows what he pays and what he gets.
void ConfirmDlg::Create(const std::string& title, const std::string& tips, const std::string& btn_text,
                        const std::string& btn_no_text, const ProductStacks& costs, const ProductStacks& rewards) {
  Create(title, tips, btn_text, costs);
  ShowNoButton(btn_no_text);
  std::vector<UIPriceItem*> items;
  for (const ProductStack& reward : rewards) {
    UIPriceItem* item = PrefabRewardItem.Create(RewardRoot.Get());
    if (!item) return;
    item->Create(reward);
    items.push_back(item);
  }
  LayOut(items, RewardRoot.Get());
}

void ConfirmDlg::ShowNoButton(const std::string& text) {
  if (text.empty() || !LableBtnNo) return;
  SetShown(UIBtnNo, true);
  LableBtnNo->SetText(text);
}

// Places the goods side by side or one below the other, and moves `root`, their parent, so that they are centred.
void ConfirmDlg::LayOut(const std::vector<UIPriceItem*>& items, SceneObject* root) const {
  constexpr float ColumnWidth = 100, RowStep = -60;
  if (items.empty()) return;
  for (std::size_t i = 0; i < items.size(); ++i) {
    const auto place = static_cast<float>(i);
    items[i]->Object().Position = IsVertical ? Vec3{0, RowStep * place} : Vec3{ColumnWidth * place, 0};
  }
  if (Grid* grid = root->Get<Grid>()) grid->Reposition();  // a grid in the template places the items instead
  const Rect area = Widget::BoundsOf(*root);
  root->Position.x = -area.x - area.width / 2;
  if (IsVertical) root->Position.y = -area.y - area.height / 2;
}

void ConfirmDlg::Answer(bool confirmed) {
  OnDlgConfirm(confirmed);
  Object().Destroy();
}

// Closing the dialog answers "no", unless it has a button for "no": then OnDlgConfirm is not raised.
void ConfirmDlg::OnClickClose() {
  if (!UIBtnNo) return Answer(false);
  Object().Destroy();
}

Rect ConfirmDlg::BuildDefaultLook(std::string_view name, const DefaultParts& parts) {
  return Look::MakeFramedPanel(*this, name, parts);
}
