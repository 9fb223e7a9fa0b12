#include "ui/home/rewards/UIPopGetReward.h"

#include "app/Common.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/Notifications.h"
#include "app/panels/Opened.h"
#include "app/panels/UIBaseMask.h"
#include "app/widgets/UIPriceItem.h"
#include "model/base/CommonManager.h"
#include "platform/draw/Screen.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"
#include "ui/home/missions/UIMissionBoard.h"

COMPONENT(UIPopGetReward)

void UIManager::ShowPopGetReward(const ProductStacks& products) {
  if (products.empty()) return;
  UIPopGetReward* open = Find<UIPopGetReward>();
  if (!open || !open->Add(products)) Notifications::Post<UIPopGetReward>(products);
}

void UIPopGetReward::Create(const ProductStacks& products) {
  Add(products);
  Opened::AddNotification(*this, [this] { OnClickClose(); });
  // It would lie on the panel or the question that opens.
  Listen(UIBaseMask::OnMaskOpened, [this](bool shown) {
    if (shown) WaitToFinish();
  });
  Listen(ConfirmDlg::OnDlgConfirmOpened, [this] { WaitToFinish(); });
  Listen(Engine::OnSceneEnd, [this] {
    if (!IsHalfOver()) Notifications::Post<UIPopGetReward>(m_products);
  });
}

bool UIPopGetReward::Add(const ProductStacks& products) {
  if (!RestartCountdown()) return false;
  Common::PlaySound(AudioOnOpen);
  m_products.insert(m_products.end(), products.begin(), products.end());
  m_products = CommonManager::ConvertStorageListToDict(m_products);
  m_items.Rebuild(PrefabItem, ItemRoot, m_products,
                  [](UIPriceItem& item, const ProductStack& stack) { item.Create(stack); });
  FitBackground();
  if (UIManager::Find<UIMissionBoard>()) LeaveNextButtonFree();
  return true;
}

ProductStacks UIPopGetReward::GiveWay() {
  const ProductStacks unread = IsHalfOver() ? ProductStacks() : m_products;
  Object().Destroy();
  UIManager::Open<Place> = nullptr;
  return unread;
}

// Rewards are claimed one below the other.
void UIPopGetReward::LeaveNextButtonFree() {
  constexpr float Aside = 330;
  if (!UISpriteBG) return;
  const Vec3 finger = Camera::FromPixels(Touches::Position());
  const float column = Object().Parent()->WorldPlacement().ToLocal({finger.x, finger.y}).x;
  const float half = static_cast<float>(UISpriteBG->Width()) / 2;
  if (std::abs(column) >= half) return;
  const float way = std::min(Aside, Screen::Units().x / 2 - half);
  Object().Position.x = column < 0 ? way : -way;
}

void UIPopGetReward::FitBackground() {
  constexpr float Rim = 32;
  if (!UISpriteBG || !ItemRoot) return;
  const Rect items = Widget::BoundsOf(ItemRoot->Object()), least = UISpriteBG->Bounds();
  const float height = UISpriteBG->Object().Position.y - ItemRoot->Object().Position.y - items.y + Rim;
  UISpriteBG->SetSize(std::max(items.width + 2 * Rim, least.width), height);
  Object().Position.y += (height - least.height) / 2;
}
