#include "ui/seamap/ports/PortEventItems.h"

#include <algorithm>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/social/ShareInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/base/Random.h"
#include "ui/seamap/map/SeaMap.h"

COMPONENT(UIPortEventItemBase)
COMPONENT(UIPortEventItemCarrier)
COMPONENT(UIPortEventItemDiscover)
COMPONENT(UIPortEventItemMarket)
COMPONENT(UIPortEventItemTransport)

namespace {

ProductStacks PricesOf(BoxInst& box) { return box.Prices().value_or(ProductStacks()); }

}  // namespace

void UIPortEventItemBase::Created() {
  Listen(TaskMessages::OnStartPortEventData, &UIPortEventItemBase::UpdateStatus);
  Listen(TaskMessages::OnGoPortEventData, &UIPortEventItemBase::UpdateStatus);
  Listen(SocialMessages::OnBoxInstDoHelpMe, &UIPortEventItemBase::UpdateStatus);
  Listen(RecordEvents::OnGetBoxInstData, [this](const BoxInst& box) {
    if (box.ID == m_box_id) UpdateStatus();  // another tribe may have helped
  });
}

void UIPortEventItemBase::Create(TaskInst& task, BoxInst& box, int picture) {
  MyTaskInst = &task;
  m_box_id = box.ID;
  if (picture != KeepPicture) box.MyIndex = picture;
  UpdateStatus();
}

BoxInst* UIPortEventItemBase::MyInst() const { return BoxInfo::GetInst(m_box_id); }

// Shows the box's goods and price, without buttons. ShowBox then adds what the derived class needs.
void UIPortEventItemBase::UpdateStatus() {
  BoxInst* box = MyInst();
  if (!box) return;
  SetShown(UIBtnGo, false);
  SetShown(UIBtnHelpMe, false);
  SetShown(UISpriteFinished, box->State == BoxState::Finish);
  ShowChips(RewardList, PricesOf(*box));
  ShowGoods(*box);
  ShowBox(*box);
}

// Shows what is in the box, or what a merchant wants to have in it. Until the ship has arrived, some counts are secret.
void UIPortEventItemBase::ShowGoods(BoxInst& box) {
  const bool is_merchant_here = box.Type == BoxType::PortCarrier && MyTaskInst->State == TaskState::Running;
  const bool awaits_delivery = is_merchant_here && box.State == BoxState::None;
  FillWidgets(ProductList, box.Products(), [&](UIPriceItem& chip, const ProductStack& goods) {
    PriceView view{.ShowCurrent = ShowCurrent};
    // A red number tells the player that his tribe has too few of these goods.
    if (awaits_delivery) view.Currents = SeaMap::MyTribe().GetRemainProductStorage(goods.ProtoID);
    const int count = HidesCount(box, goods.ProtoID) ? UIPriceItem::UnknownCount : goods.Count;
    chip.Create({goods.ProtoID, count}, view);
  });
}

// Whether the player sees "???" in place of the number of these goods.
bool UIPortEventItemBase::HidesCount(const BoxInst& box, int product_id) const {
  const TaskEventType event = MyTaskInst->MyData()->MyEventType();
  if (product_id == CommonManager::WoodsProductID) return false;
  if (event == TaskEventType::Carrier) return MyTaskInst->State == TaskState::Waiting;
  return event == TaskEventType::Discover && MyTaskInst->State != TaskState::Achieved &&
         Random(std::int64_t{box.ID} + product_id).Next(0, 2) == 0;  // always the same for this box and product
}

// --- buttons ---

// Starts the port's event with the ship or the load of gold that the player has chosen. Only a ship costs something.
void UIPortEventItemBase::OnClickStart() {
  BoxInst* box = MyInst();
  if (!box || s_pending_step) return;
  PayOrOfferDiamonds(*this, box->Type == BoxType::PortDiscover ? PricesOf(*box) : ProductStacks(),
                     [this](PayWith pay_with) {
                       s_pending_step = TaskMessages::SubmitStartPortEvent(MyTaskInst->ID, m_box_id, pay_with);
                     });
}

// Delivers to a merchant the goods that he wants. In a market, the button calls OnClickGoBox instead.
void UIPortEventItemBase::OnClickGo() {
  BoxInst* box = MyInst();
  if (!box || s_pending_step) return;
  const ProductStacks cost = box->Type == BoxType::PortCarrier ? box->Products() : PricesOf(*box);
  // Diamonds can pay for missing goods, unless the cost itself contains diamonds.
  const bool wants_diamonds = std::ranges::count(cost, CommonManager::DiamondProductID, &ProductStack::ProtoID) > 0;
  if (wants_diamonds && !SeaMap::MyTribe().ValidStorage(cost)) return UIManager::ShowDiamondNotEnoughDialog();
  PayOrOfferDiamonds(*this, cost, [this](PayWith pay_with) { Go(pay_with); });
}

void UIPortEventItemBase::Go(PayWith pay_with) {
  if (s_pending_step) return;
  s_pending_step = TaskMessages::SubmitGoPortEvent(AccountInfo::TribeInstID, MyTaskInst->ID, m_box_id, pay_with);
}

// Shows a dialog with the goods and their price. If the player confirms it and can pay the price, requests the purchase
// from the server.
void UIPortEventItemBase::OfferTrade(std::string_view title_key, std::string_view tips_key) {
  const ProductStacks prices = PricesOf(*MyInst());
  ConfirmDlg* dialog = Common::CreateConfirmDialog(
      Texts::Get(title_key), Texts::Get(tips_key), Texts::Get("Confirm"), Texts::Get("Cancel"),
      CommonManager::ConvertStorageListToDict(prices), CommonManager::ConvertStorageListToDict(MyInst()->Products()));
  if (!dialog) return;
  ListenOnce(dialog->OnDlgConfirm, [this, prices](bool confirmed) {
    if (!confirmed) return;
    // The price can be in diamonds, obsidian or stars. The warning says "not enough diamonds" in all three cases.
    if (!SeaMap::MyTribe().ValidStorage(prices)) return UIManager::ShowDiamondNotEnoughDialog();
    Go(PayWith::Goods);  // sends the request; diamonds cannot replace a missing part of the price
  });
}

// Asks other tribes to deliver this cargo for the player.
void UIPortEventItemBase::OnClickHelpMe() {
  BoxInst* box = MyInst();
  if (!box || box->State != BoxState::None || !CanSend(Guard::Game)) return;
  if (!box->DoHelpMe(/*to_world=*/true, /*use_diamond=*/false)) return Warn("HelpMeIsFull");
  SocialMessages::SubmitBoxInstHelpMe(/*to_world=*/true, box->ID, /*use_diamond=*/false);
}

// --- the derived classes: one for each kind of event in a port ---

void UIPortEventItemCarrier::Created() {
  UIPortEventItemBase::Created();
  Listen(TribeInfo::OnTribeProductsAdd, [this] { UpdateStatus(); });
  Listen(TribeInfo::OnTribeProductsUse, [this] { UpdateStatus(); });
}

// Shows how the player can deliver this cargo to a merchant: from the tribe's stock, or by asking other tribes for
// help.
void UIPortEventItemCarrier::ShowBox(BoxInst& box) {
  const bool can_deliver = MyTaskInst->State == TaskState::Running && box.State == BoxState::None;
  const bool has_served_merchant = MyTaskInst->TotalFinishCount > 0;  // before that, there is no button for help
  SetShown(UIBtnGo, can_deliver);
  SetShown(UIBtnHelpMe, can_deliver && has_served_merchant);

  const bool is_help_requested = box.State == BoxState::HelpMe;
  const ShareInst* request = ShareInfo::GetInst(box.BindTargetID);
  const bool is_only_for_fans = request && !request->ToWorld;
  SetShown(UISpriteHelpMe, is_help_requested);
  SetShown(UILabelTips, is_help_requested);
  SetText(UILabelTips, Texts::Get(is_only_for_fans ? "WaitFansToFinish" : "WaitOthersToFinish"));

  const int open_requests = static_cast<int>(MyTaskInst->GetCurShareInstList().size());
  SetText(UILabelHelpCount, Common::GetMaxString(open_requests, CommonManager::MyCommonData().MaxShareCarrier));
}

void UIPortEventItemDiscover::ShowBox(BoxInst& box) {
  const ProductStacks prices = PricesOf(box);
  SetShown(UIBtnGo, MyTaskInst->State == TaskState::Waiting);
  SetSprite(UISpriteIcon, "PortEventBoat" + std::to_string(box.MyIndex));
  ShowTime(UILabelTime, SeaMap::ToWholeSeconds(box.GetTotalProductTime()));
  if (UIPriceItemStart && !prices.empty()) UIPriceItemStart->CreateCost(prices.front());
}

void UIPortEventItemMarket::ShowBox(BoxInst& box) {
  SetShown(UIBtnGo, MyTaskInst->State == TaskState::Running && box.State != BoxState::Finish);
  SetShown(UILabelNotYet, MyTaskInst->State == TaskState::Waiting);
}

void UIPortEventItemMarket::OnClickGoBox() {
  if (!MyInst()) return;
  if (!SeaMap::MyTribe().ValidStorage(PricesOf(*MyInst()))) return Warn("NotEnoughTaoJin");
  OfferTrade("MarketBuyTitle", "MarketBuyConfirm");
}

void UIPortEventItemTransport::ShowBox(BoxInst& box) {
  SetShown(UIBtnGo, MyTaskInst->State == TaskState::Waiting);
  SetSprite(UISpriteIcon, "Gold" + std::to_string(box.MyIndex + 1));
  ShowStars(StarList, box.MyIndex + 1);
}
