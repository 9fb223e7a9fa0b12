#include "ui/home/rewards/UIPopGetReward.h"

#include "app/Common.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/UIBaseMask.h"
#include "app/panels/UIManager.h"
#include "app/widgets/UIPriceItem.h"
#include "platform/ui/Lists.h"

COMPONENT(UIPopGetReward)

void UIManager::ShowPopGetReward(const ProductStacks& products) {
  if (!products.empty()) Replace<UIPopGetReward>(products);
}

void UIPopGetReward::Create(const ProductStacks& products) {
  Common::PlaySound(AudioOnOpen);
  RowList<UIPriceItem>().Rebuild(PrefabItem, ItemRoot, products,
                                 [](UIPriceItem& item, const ProductStack& stack) { item.Create(stack, false); });
  FitBackground();
  Listen(UIBaseMask::OnMaskOpened, [this](bool shown) {
    if (shown) WaitToFinish();  // it would lie on the panel that opens
  });
}

void UIPopGetReward::FitBackground() {
  constexpr float Rim = 32;
  if (!UISpriteBG || !ItemRoot) return;
  const Rect items = Widget::BoundsOf(ItemRoot->Object()), least = UISpriteBG->Bounds();
  const float height = UISpriteBG->Object().Position.y - ItemRoot->Object().Position.y - items.y + Rim;
  UISpriteBG->SetSize(std::max(items.width + 2 * Rim, least.width), height);
  Object().Position.y += (height - least.height) / 2;
}
