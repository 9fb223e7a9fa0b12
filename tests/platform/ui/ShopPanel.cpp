#include "tests/platform/ui/ShopPanel.h"

COMPONENT(ShopRow)
COMPONENT(ShopPanel)

void ShopRow::Create(std::string name, int price) {
  Object().SetName("Row" + name);
  SetText(UILabelName, name);
  SetText(UILabelPrice, price);
}

// Shows the money of the player and five goods, which cost 10 to 50 coins.
void ShopPanel::Start() {
  SetText(UILabelTitle, "杂货店");
  SetText(UILabelMoney, "{0}金币", Money);
  SetText(UILabelInfo, "远方的[d9553f]商船[-]每天清晨靠岸，带来部落里做不出来的东西。");
  // Any values, so that the bar and the slider are partly filled
  SetValue(UISliderExp, 0.4f);
  SetValue(UISliderCount, 0.5f);
  for (int i = 0; i < 5; ++i) {
    ShopRow* row = PrefabRow.Create(&ItemRoot->Object());
    if (!row) return;
    row->Create("货物" + std::to_string(i + 1), 10 * i + 10);
    Listen(row->UIBtnBuy->OnClick, &ShopPanel::OnClickBuy);
  }
}

// Buys the goods in the row of the pressed button, if the player has enough money. Then removes the row.
void ShopPanel::OnClickBuy() {
  const ShopRow& row = *Button::Current()->GetAbove<ShopRow>();
  const int price = std::stoi(row.UILabelPrice->Text());
  if (price > Money) return;
  Money -= price;
  SetText(UILabelMoney, "{0}金币", Money);
  row.Object().Destroy();
}
