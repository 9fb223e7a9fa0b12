#include "ui/home/rewards/UIPopGetReward.h"

#include "app/Common.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/News.h"
#include "app/panels/UIBaseMask.h"
#include "app/widgets/UIPriceItem.h"
#include "model/base/CommonManager.h"

COMPONENT(UIPopGetReward)

void UIManager::ShowPopGetReward(const ProductStacks& products) {
  if (products.empty()) return;
  UIPopGetReward* open = Find<UIPopGetReward>();
  if (!open || !open->Add(products)) News::Tell<UIPopGetReward>(products);
}

void UIPopGetReward::Create(const ProductStacks& products) {
  Add(products);
  // It would lie on the panel or the question that opens.
  Listen(UIBaseMask::OnMaskOpened, [this](bool shown) {
    if (shown) WaitToFinish();
  });
  Listen(ConfirmDlg::OnDlgConfirmOpened, [this] { WaitToFinish(); });
}

bool UIPopGetReward::Add(const ProductStacks& products) {
  if (!BeginAnew()) return false;
  Common::PlaySound(AudioOnOpen);
  m_products.insert(m_products.end(), products.begin(), products.end());
  m_products = CommonManager::ConvertStorageListToDict(m_products);
  m_items.Rebuild(PrefabItem, ItemRoot, m_products,
                  [](UIPriceItem& item, const ProductStack& stack) { item.Create(stack, false); });
  FitBackground();
  return true;
}

ProductStacks UIPopGetReward::GiveWay() {
  const ProductStacks unread = IsHalfOver() ? ProductStacks() : m_products;
  Object().Destroy();
  UIManager::Open<Place> = nullptr;
  return unread;
}

void UIPopGetReward::FitBackground() {
  constexpr float Rim = 32;
  if (!UISpriteBG || !ItemRoot) return;
  const Rect items = Widget::BoundsOf(ItemRoot->Object()), least = UISpriteBG->Bounds();
  const float height = UISpriteBG->Object().Position.y - ItemRoot->Object().Position.y - items.y + Rim;
  UISpriteBG->SetSize(std::max(items.width + 2 * Rim, least.width), height);
  Object().Position.y += (height - least.height) / 2;
}
