#include "ui/home/boards/UIOrderItem.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/panels/Notifications.h"
#include "app/panels/Opened.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/TribeRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"
#include "platform/base/Random.h"
#include "ui/common/UICommonAttribItem.h"
#include "ui/common/cards/CardRules.h"
#include "ui/home/boards/UIOrderBoard.h"
#include "world/OrderManager.h"

COMPONENT(OrderItemTween)
COMPONENT(ConfirmRejectOrder)
COMPONENT(UIOrderItem)
COMPONENT(UIRejectItem)

namespace {

std::string ProductName(const ProductStacks& stacks, std::size_t index) {
  const ProductData* product = index < stacks.size() ? stacks[index].MyData() : nullptr;
  return product ? product->Name : "";
}

std::string PortraitOfSender(const OrderInst& order) {
  if (order.MyType() != OrderType::Warrior) return order.OrderFromSex == 2 ? "PlayerIconF" : "PlayerIconM";
  const AvatarInst* warrior = order.MyAvatarInst();
  return warrior && warrior->MyData() ? warrior->MyData()->Icon : "";
}

std::vector<AttribType> ImprovedAttribs(const OrderData& order) {
  std::vector<AttribType> improved;
  for (int attrib = AttribType::Physx; attrib <= AttribType::DeDef; ++attrib) {
    if (order.GetAttribValueByType(AttribType(attrib)) > 0) improved.emplace_back(attrib);
  }
  return improved;
}

}  // namespace

void OrderItemTween::Created() {
  if (TweenScaleClick) TweenScaleClick->Stop();
  if (TweenRotationClick) TweenRotationClick->Stop();
}

// Lets the card wobble. Whether it first turns to the left or to the right is random.
void OrderItemTween::PlayTween() {
  if (TweenScaleClick) TweenScaleClick->Restart();
  if (!TweenRotationClick) return;
  const bool changes_direction = Random::Shared().Next(0, 2) == 0;
  if (changes_direction) std::swap(TweenRotationClick->From, TweenRotationClick->To);
  TweenRotationClick->Restart();
}

void ConfirmRejectOrder::Created() {
  Opened::Add(*this, [this] { OnClickClose(); });
  Notifications::WaitUntilClosed(*this);
}

void ConfirmRejectOrder::Create(const std::string& text_info, OrderInst& inst) {
  m_cur_inst = &inst;
  if (!text_info.empty()) SetText(LableInfo, text_info);
}

void ConfirmRejectOrder::OnClickConfirm() {
  if (m_cur_inst && OrderManager::Instance) OrderManager::Instance->RejectOrder(*m_cur_inst);
  OnClickClose();
}

// --- filling a card ---

void UIOrderItem::Created() {
  Listen(OrderManager::OnOrderFinish, &UIOrderItem::OnOrderFinish);
  Listen(OrderManager::OnOrderFinishStatusChange, &UIOrderItem::UpdateProductList);
  Listen(TribeInfo::OnTribeProductsAdd, &UIOrderItem::OnStockChange);
  Listen(TribeInfo::OnTribeProductsUse, &UIOrderItem::OnStockChange);
  Cards::RefreshAfterReplies(*this, [this] { UpdateProductList(); });
  if (UISpriteFromIcon) m_portrait_size = {UISpriteFromIcon->Bounds().width, UISpriteFromIcon->Bounds().height};
  DoSelect(false);
}

// Shows the sender, goods and rewards of the order.
void UIOrderItem::Create(UIOrderBoard& ownerui, OrderInst& inst) {
  OwnerUIOrderBoard = ownerui;
  MyInst = &inst;
  m_messages_after_delivery.clear();
  ShowSender();
  ShowPortrait();
  UpdateProductList();
  ShowAttribs();
  ShowRewards();
  if (TribeInst* tribe = inst.MyTribeInst()) {
    // Despite its name, this label is for the number of orders that the tribe has delivered today.
    SetText(UILabelRejectCount, "{0}/{1}", tribe->GetOrderFinishCountToday(), UIOrderBoard::MostOrdersDaily(*tribe));
  }
  CloseRejectDialog();  // the dialog asks about the order that was shown here before
}

// Shows the sender's name and a phrase about the goods that he wants. An order never changes its phrase.
void UIOrderItem::ShowSender() {
  constexpr int PhraseCount = 6;
  const std::string sender = EscapeMarkup(MyInst->OrderFromName);
  const int phrase_number = Random(/*seed=*/MyInst->ID).Next(0, PhraseCount);
  const std::string& phrase = Texts::Get("OrderAttribs" + std::to_string(phrase_number));
  const ProductStacks products = MyInst->Products();
  SetText(UILabelName, sender);
  SetText(UILabelTitle, Texts::Get("OrderFrom"), sender);
  SetText(UILabelWords, phrase, sender, ProductName(products, 0), ProductName(products, 1));
}

// Fits the sender's picture into the square that the template has for it, without distorting the picture.
void UIOrderItem::ShowPortrait() {
  if (!UISpriteFromIcon) return;
  UISpriteFromIcon->SetAtlas("Warrior");
  UISpriteFromIcon->SetSprite(PortraitOfSender(*MyInst));
  const Vec2 picture = UISpriteFromIcon->NaturalSize();
  // The longer side of the picture fills the square, because Fraction returns at most 1.
  const float width = m_portrait_size.x * Fraction(picture.x, picture.y);
  const float height = m_portrait_size.y * Fraction(picture.y, picture.x);
  UISpriteFromIcon->SetSize(std::ceil(width), std::ceil(height));
}

// Shows which attributes of the warrior who has placed the order improve when the player delivers the goods.
void UIOrderItem::ShowAttribs() {
  const OrderData* row = MyInst->MyData();
  const std::vector<AttribType> improved = row ? ImprovedAttribs(*row) : std::vector<AttribType>();
  m_att_obj_list.Rebuild(PrefabAttribItem, AttribRoot, improved, [&](UICommonAttribItem& item, AttribType attrib) {
    item.CreateBonus(attrib, row->GetAttribValueByType(attrib));
    if (!item.UILabelName || !item.UILabelValueCur) return;
    const std::string sender = EscapeMarkup(MyInst->OrderFromName);
    AddMessageAfterDelivery(sender + item.UILabelName->Text() + item.UILabelValueCur->Text());
  });
}

void UIOrderItem::ShowRewards() {
  FillWidgets(RewardList, MyInst->Rewards().value_or(ProductStacks()),
              [](UIPriceItem& chip, const ProductStack& reward) { chip.Create(reward); });
}

// Shows the goods that the order asks for, and whether the tribe has them all. The button for the delivery is disabled
// while goods are missing.
void UIOrderItem::UpdateProductList() {
  const TribeInst* tribe = MyInst ? MyInst->MyTribeInst() : nullptr;
  if (!tribe) return;
  const ProductStacks products = MyInst->Products();
  bool lacks_goods = false;
  FillWidgets(ProductList, products, [&](UIPriceItem& chip, const ProductStack& needed) {
    const int stock = tribe->GetRemainProductStorage(needed.ProtoID);
    if (stock < needed.Count) lacks_goods = true;
    ShowNeededProduct(chip, needed, stock);
  });
  SetEnabled(UIBtnFinish, !lacks_goods);
  const bool is_open = MyInst->MyStatus() == OrderState::None;
  SetShown(UISpriteAchieved, is_open && tribe->ValidStorage(products));
}

// Shows a product that the order asks for: on a small card as "×3", in the large view as "1/3", where 1 is the tribe's
// stock.
void UIOrderItem::ShowNeededProduct(UIPriceItem& chip, const ProductStack& needed, int stock) {
  const bool is_small_card = !AttribRoot;
  if (is_small_card) return chip.CreateWithSymbol(needed, stock, "×");
  chip.Create(needed, {.Currents = stock, .ShowCurrent = true});
  if (chip.MyData()) AddMessageAfterDelivery(FormatText("{0}-{1}", chip.MyData()->Name, needed.Count));
}

void UIOrderItem::AddMessageAfterDelivery(const std::string& text) {
  const bool is_known = std::ranges::count(m_messages_after_delivery, text) > 0;
  if (!is_known) m_messages_after_delivery.push_back(text);
}

void UIOrderItem::OnStockChange(TribeInst& tribe, int product_id) {
  if (!MyInst || tribe.ID != AccountInfo::TribeInstID) return;
  if (std::ranges::count(MyInst->ProductIDs, product_id) > 0) UpdateProductList();
}

void UIOrderItem::OnOrderFinish(OrderInst& order) {
  if (&order == MyInst && OrderManager::Instance) OrderManager::Instance->SetNewTipText(m_messages_after_delivery);
}

// --- the buttons of an order ---

void UIOrderItem::OnClickItem() {
  if (OwnerUIOrderBoard && MyInst) OwnerUIOrderBoard->UpdateOrderInfo(*MyInst);
}

// Delivers the order, unless the tribe has already delivered as many orders as it may today.
void UIOrderItem::OnClickConfirmOrder() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || !MyInst) return;
  CloseRejectDialog();
  if (tribe->GetRemainOrderCount() <= 0) {
    Warn("MaxOrderCountToday");
    return;
  }
  PayOrOfferDiamonds(*this, MyInst->Products(), [order = MyInst](PayWith pay_with) {
    if (OrderManager::Instance) OrderManager::Instance->FinishOrder(*order, pay_with);
  });
}

void UIOrderItem::OnClickRejectOrder() {
  if (!MyInst || !Common::Instance) return;
  if (!m_obj_confirm_reject_order) {
    m_obj_confirm_reject_order = PrefabConfirmRejectOrder.Create(Common::Instance->UILayer());
    if (!m_obj_confirm_reject_order) return;
    UIManager::IgnoreEarlyTaps(m_obj_confirm_reject_order->Object());
  }
  m_obj_confirm_reject_order->Create("", *MyInst);
}

void UIOrderItem::CloseRejectDialog() {
  if (m_obj_confirm_reject_order) std::exchange(m_obj_confirm_reject_order, {})->Object().Destroy();
}

// --- a rejected order ---

void UIRejectItem::Create(UIOrderBoard& ownerui, OrderInst& inst) {
  UIOrderItem::Create(ownerui, inst);
  m_countdown.Start(
      *this, [this] { return MyInst->RemainDeleteTime(); },
      [this](int seconds) {
        ShowTime(UILabelTime, seconds);
        SetText(UILabelDiamonds, Price());
      });
}

int UIRejectItem::Price() const { return CommonManager::ConvertTimeToDiamond(std::trunc(MyInst->RemainDeleteTime())); }

void UIRejectItem::OnClickRemove() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || !MyInst || !OrderManager::Instance) return;
  if (tribe->Diamond < Price()) return UIManager::ShowDiamondNotEnoughDialog();
  OrderManager::Instance->DeleteOrder(*MyInst, /*use_diamonds=*/true);
}
