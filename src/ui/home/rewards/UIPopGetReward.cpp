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

// Shows the goods for some seconds. The message closes earlier if a dialog or a mask appears.
void UIPopGetReward::Create(const ProductStacks& products) {
  Add(products);
  Opened::AddNotification(*this, [this] { OnClickClose(); });  // lets the Back key close the message
  Listen(UIBaseMask::OnMaskOpened, [this](bool shown) {
    if (shown) WaitToFinish();  // closes the message
  });
  Listen(ConfirmDlg::OnDlgConfirmOpened, [this] { WaitToFinish(); });
  // If the scene ends before the player can have read the message, it appears again later.
  Listen(Engine::OnSceneEnd, [this] {
    if (!IsHalfOver()) Notifications::Post<UIPopGetReward>(m_products);
  });
}

// Adds goods to the message, and shows it for its full time again. Returns false if the message is closing already.
bool UIPopGetReward::Add(const ProductStacks& products) {
  if (!RestartCountdown()) return false;
  Common::PlaySound(AudioOnOpen);
  m_products.insert(m_products.end(), products.begin(), products.end());
  m_products = CommonManager::ConvertStorageListToDict(m_products);  // merges stacks of the same product
  m_items.Rebuild(PrefabItem, ItemRoot, m_products,
                  [](UIPriceItem& item, const ProductStack& stack) { item.Create(stack); });
  FitBackground();
  // In the list of missions, the message could cover the button that the player wants to tap next.
  if (UIManager::Find<UIMissionBoard>()) MoveAsideFromFinger();
  return true;
}

ProductStacks UIPopGetReward::GiveWay() {
  const ProductStacks unread = IsHalfOver() ? ProductStacks() : m_products;
  Object().Destroy();
  UIManager::Open<Place> = nullptr;  // so that the next message opens immediately, and not when this one is gone
  return unread;
}

// Moves the message aside if it would cover the column of buttons in which the player has just tapped.
void UIPopGetReward::MoveAsideFromFinger() {
  constexpr float MostDistance = 330;
  if (!UISpriteBG) return;
  const Vec3 tap = Camera::FromPixels(Touches::Position());
  const float tap_x = Object().Parent()->WorldPlacement().ToLocal({tap.x, tap.y}).x;  // 0 is the middle of the screen
  const float half_width = static_cast<float>(UISpriteBG->Width()) / 2;
  const bool would_cover_buttons = std::abs(tap_x) < half_width;
  if (!would_cover_buttons) return;
  const float distance = std::min(MostDistance, Screen::Units().x / 2 - half_width);  // keeps the message on the screen
  const bool is_tap_on_left_side = tap_x < 0;
  Object().Position.x = is_tap_on_left_side ? distance : -distance;
}

// Makes the background large enough for all goods, and keeps the message centred.
void UIPopGetReward::FitBackground() {
  constexpr float Rim = 32;
  if (!UISpriteBG || !ItemRoot) return;
  const Rect items = Widget::BoundsOf(ItemRoot->Object()), old_size = UISpriteBG->Bounds();
  const float height = UISpriteBG->Object().Position.y - ItemRoot->Object().Position.y - items.y + Rim;
  UISpriteBG->SetSize(std::max(items.width + 2 * Rim, old_size.width), height);
  Object().Position.y += (height - old_size.height) / 2;
}
