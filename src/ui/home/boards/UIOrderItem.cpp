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
  if (UISpriteFromIcon) m_org_sprite_size = {UISpriteFromIcon->Bounds().width, UISpriteFromIcon->Bounds().height};
  DoSelect(false);
}

// Shows the sender, goods and rewards of the order. Each template has only some of the widgets.
void UIOrderItem::Create(UIOrderBoard& ownerui, OrderInst& inst) {
  OwnerUIOrderBoard = ownerui;
  MyInst = &inst;
  m_tips_list.clear();
  ShowSender();
  UpdateProductList();
  ShowAttribs();
  ShowRewards();
  if (TribeInst* tribe = inst.MyTribeInst()) {
    SetText(UILabelRejectCount, "{0}/{1}", tribe->GetOrderFinishCountToday(), UIOrderBoard::MostOrdersDaily(*tribe));
  }
  CloseRejectDialog();
}

// Shows who has sent the order, with a phrase that is always the same for this order.
void UIOrderItem::ShowSender() {
  constexpr int PhraseCount = 6;
  const std::string name = EscapeMarkup(MyInst->OrderFromName);
  const ProductStacks products = MyInst->Products();
  const int phrase = Random(/*seed=*/MyInst->ID).Next(0, PhraseCount);
  const std::string& words = Texts::Get("OrderAttribs" + std::to_string(phrase));
  SetText(UILabelName, name);
  SetText(UILabelTitle, Texts::Get("OrderFrom"), name);
  SetText(UILabelWords, words, name, ProductName(products, 0), ProductName(products, 1));

  if (!UISpriteFromIcon) return;
  UISpriteFromIcon->SetAtlas("Warrior");
  UISpriteFromIcon->SetSprite(PortraitOfSender(*MyInst));
  // Compared with the template, a wide portrait becomes lower, and a tall one narrower.
  const Vec2 size = UISpriteFromIcon->NaturalSize();
  UISpriteFromIcon->SetSize(std::ceil(m_org_sprite_size.x * Fraction(size.x, size.y)),
                            std::ceil(m_org_sprite_size.y * Fraction(size.y, size.x)));
}

// Shows which attributes of the warrior who has sent the order will improve.
void UIOrderItem::ShowAttribs() {
  const OrderData* row = MyInst->MyData();
  std::vector<AttribType> gains;
  for (int kind = AttribType::Physx; row && kind <= AttribType::DeDef; ++kind) {
    if (row->GetAttribValueByType(AttribType(kind)) > 0) gains.emplace_back(kind);
  }
  m_att_obj_list.Rebuild(PrefabAttribItem, AttribRoot, gains, [&](UICommonAttribItem& item, AttribType kind) {
    item.CreateBonus(kind, row->GetAttribValueByType(kind));
    if (!item.UILabelName || !item.UILabelValueCur) return;
    AddTipText(EscapeMarkup(MyInst->OrderFromName) + item.UILabelName->Text() + item.UILabelValueCur->Text());
  });
}

void UIOrderItem::ShowRewards() {
  FillWidgets(RewardList, MyInst->Rewards().value_or(ProductStacks()),
              [](UIPriceItem& chip, const ProductStack& reward) { chip.Create(reward); });
}

// Shows the goods that the order asks for, and whether the tribe has them all.
void UIOrderItem::UpdateProductList() {
  const TribeInst* tribe = MyInst ? MyInst->MyTribeInst() : nullptr;
  if (!tribe) return;
  const ProductStacks products = MyInst->Products();
  bool can_deliver = true;
  FillWidgets(ProductList, products, [&](UIPriceItem& chip, const ProductStack& asked) {
    const int stock = tribe->GetRemainProductStorage(asked.ProtoID);
    can_deliver &= stock >= asked.Count;
    const bool is_small_card = !AttribRoot;  // only the template for the details has an AttribRoot
    if (is_small_card) return chip.CreateWithSymbol(asked, stock, "×");
    chip.Create(asked, {.Currents = stock, .ShowCurrent = true});
    if (chip.MyData()) AddTipText(FormatText("{0}-{1}", chip.MyData()->Name, asked.Count));
  });
  SetShown(UISpriteAchieved, MyInst->MyStatus() == OrderState::None && tribe->ValidStorage(products));
  SetEnabled(UIBtnFinish, can_deliver);
}

void UIOrderItem::AddTipText(const std::string& line) {
  if (std::ranges::find(m_tips_list, line) == m_tips_list.end()) m_tips_list.push_back(line);
}

void UIOrderItem::OnStockChange(TribeInst& tribe, int product_id) {
  if (!MyInst || tribe.ID != AccountInfo::TribeInstID) return;
  if (std::ranges::count(MyInst->ProductIDs, product_id) > 0) UpdateProductList();
}

void UIOrderItem::OnOrderFinish(OrderInst& order) {
  if (&order == MyInst && OrderManager::Instance) OrderManager::Instance->SetNewTipText(m_tips_list);
}

// --- the buttons of an order ---

void UIOrderItem::OnClickItem() {
  if (OwnerUIOrderBoard && MyInst) OwnerUIOrderBoard->UpdateOrderInfo(*MyInst);
}

// Delivers the order. If goods are missing, the player can pay diamonds for them.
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
