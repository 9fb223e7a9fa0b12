#include "app/panels/UIDiamondInstead.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/panels/Notifications.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"

COMPONENT(UIDiamondInstead)

UIDiamondInstead* UIManager::CreateDiamondInstead(Component* owner, const ProductStacks& price) {
  return Replace<UIDiamondInstead>(owner, price);
}

// If the tribe has all the goods, pays immediately. Otherwise opens a dialog that offers to replace the missing goods
// by diamonds, and returns that dialog.
UIDiamondInstead* PayOrOfferDiamonds(Component& asker, const ProductStacks& price, std::function<void(PayWith)> pay) {
  // `pay` sends a request, so the player's tribe must be loaded, and the game server must be connected.
  const auto can_send_request = [] { return AccountInfo::MyTribe() && CanSend(Guard::Game); };
  if (!can_send_request()) return nullptr;
  const bool has_all_goods = AccountInfo::MyTribe()->ValidStorage(price);
  if (has_all_goods) {
    pay(PayWith::Goods);
    return nullptr;
  }
  UIDiamondInstead* dialog = UIManager::CreateDiamondInstead(/*owner=*/nullptr, price);
  if (!dialog) return nullptr;
  asker.Listen(dialog->OnPurchaseConfirm, [can_send_request, pay = std::move(pay)] {
    if (can_send_request()) pay(PayWith::GoodsAndDiamonds);
  });
  return dialog;
}

// Lists the missing goods, and shows how many diamonds the player pays for them.
void UIDiamondInstead::Create(Component* owner, const ProductStacks& price) {
  UIGameBehavier::Create(owner);
  Notifications::WaitUntilClosed(*this);  // no notification appears while this dialog is open
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  const ProductStacks missing = tribe->ShortOfStorage(price);
  std::int64_t sum = 0;
  for (const ProductStack& each : missing) sum += CommonManager::ConvertResourcesToDiamond(each.ProtoID, each.Count);
  m_diamond = static_cast<int>(std::min<std::int64_t>(sum, std::numeric_limits<int>::max()));

  // Lists the missing amounts. A UIPriceItem writes an amount in red if it exceeds `Currents`.
  m_cur_obj_list.Rebuild(PrefabPriceItem, ItemRoot, missing,
                         [](UIPriceItem& item, const ProductStack& stack) { item.Create(stack, {.Currents = 0}); });
  SetText(UILabelBtn, m_diamond);
  constexpr Color RedOnWood{1, 0.5f, 0.45f};
  if (tribe->Diamond < m_diamond) SetColor(UILabelBtn, RedOnWood);
}

// Closes the dialog when the component that opened it is destroyed, and so no longer listens.
void UIDiamondInstead::Step(float) {
  if (!OnPurchaseConfirm.HasListeners()) CloseUI();
}

// The player accepts the price in diamonds. The dialog itself does not deduct them. Its listeners have to see to the
// payment, usually by a request to the server.
void UIDiamondInstead::OnClickConfirm() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || tribe->Diamond < m_diamond) {
    OnPurchaseCancel();
    Warn("NotEnoughDiamond");
    return;  // the dialog stays open, so the player can try again
  }
  Common::PlaySound(Common::Instance->AudioOnUseMoney);
  OnPurchaseConfirm();
  CloseUI();
}

void UIDiamondInstead::OnClickBtnClose() {
  CloseUI();
  OnPurchaseCancel();
}
