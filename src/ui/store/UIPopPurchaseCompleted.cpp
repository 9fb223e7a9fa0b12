/*
 * Purchase messages go through Notifications and are filled by Create, whereas the VIP message is
 * opened directly and reads its level from the player's tribe in Start.
 */
#include "ui/store/UIPopPurchaseCompleted.h"

#include "app/openers/StoreOpeners.h"
#include "app/panels/Notifications.h"
#include "app/panels/Opened.h"
#include "data/rows/StoreRows.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "ui/store/UIVipInfo.h"

COMPONENT(UIPopPurchaseCompleted)
COMPONENT(UIPopVipPlus)

void UIManager::ShowPurchaseCompleted(const GoodsData& goods, const ProductStack& product) {
  // std::cref hands over a reference instead of a copy, so `goods` must stay alive until the
  // message has used it.
  Notifications::Post<UIPopPurchaseCompleted>(std::cref(goods), product);
}
void UIManager::ShowVipPlus() {
  const UIPopVipPlus* open = Find<UIPopVipPlus>();
  // A message that is already dying does not count as open, so a new one takes its place.
  if (!open || open->IsDying()) Replace<UIPopVipPlus>();
}

void UIManager::CloseVipPlus() { Close<UIPopVipPlus>(); }

void UIPopPurchaseCompleted::Create(const GoodsData& goods, const ProductStack& product) {
  SetText(UILabelName, goods.Name);
  if (UIPriceItemDiamonds) UIPriceItemDiamonds->Create(product);
}

void UIPopPurchaseCompleted::Start() {
  UIPopBase::Start();
  Opened::AddNotification(*this, [this] { OnClickClose(); });
}

void UIPopPurchaseCompleted::WaitToFinish() {
  UIPopBase::WaitToFinish();
  UIManager::CloseVipPlus();
}

void UIPopVipPlus::Start() {
  UIPopPurchaseCompleted::Start();
  // Without a tribe, the level is 0.
  const int level = AccountInfo::MyTribe() ? AccountInfo::MyTribe()->VIP : 0;
  SetText(UILabelName, level);
  SetText(UILabelInfo, VipPrivileges(static_cast<std::size_t>(level)));
}
