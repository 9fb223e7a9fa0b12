#include "ui/home/boards/UIMarketBoard.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/openers/GoodsOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/UIManager.h"
#include "app/widgets/UIPriceItem.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "platform/base/Number.h"

COMPONENT(UIMarketItem)
COMPONENT(UIMarketBoard)

UIGameBehavier* UIManager::ShowUIMarketBoard(StoreTypeEnum type, int target_id) {
  return Replace<UIMarketBoard>(type, target_id);
}

// --- an offer ---

void UIMarketItem::Created() { Listen(TaskMessages::OnBoxInstGetRewardData, &UIMarketItem::OnBoxInstGetRewardData); }

void UIMarketItem::Create(BoxInst& inst) {
  MyInst = &inst;
  const ProductStacks products = inst.Products(), prices = inst.Prices().value_or(ProductStacks());
  if (!prices.empty()) m_price = prices.front();
  if (UIPriceItemProduct && !products.empty()) UIPriceItemProduct->Create(products.front());
  UpdateStatus();
}

void UIMarketItem::UpdateStatus() {
  if (UIPriceItemPrice && m_price) UIPriceItemPrice->CreateCost(*m_price);
  SetShown(UIPriceItemPrice, m_price && MyInst->MyState() == BoxState::None);
  SetShown(UISpriteFinished, MyInst->MyState() == BoxState::Finish);
}

// Asks the player whether he wants to buy the offer.
void UIMarketItem::OnClickBoxItem() {
  if (!m_price || MyInst->MyState() != BoxState::None) return;
  ConfirmDlg* question = Common::CreateConfirmDialog(Texts::Get("MarketBuyTitle"), Texts::Get("MarketBuyConfirm"),
                                                     Texts::Get("Confirm"), Texts::Get("Cancel"), {*m_price},
                                                     CommonManager::ConvertStorageListToDict(MyInst->Products()));
  if (question) Listen(question->OnDlgConfirm, &UIMarketItem::OnDlgConfirm);
}

// The player has answered whether he wants to buy the offer. If he does, pays for it and asks the server for the goods.
void UIMarketItem::OnDlgConfirm(bool confirm) {
  if (!confirm || !CanSend()) return;
  const bool has_paid = MyInst->GetRewards(PayWith::Goods);  // despite its name, only pays for the offer
  if (!has_paid) {
    const ProductData* currency = m_price->MyData();
    Warn("NotEnoughProduct", currency ? currency->Name : "");
    return;
  }
  TaskMessages::SubmitGetBoxInstRewards(MyInst->ID, PayWith::Goods);
  UpdateStatus();
}

void UIMarketItem::OnBoxInstGetRewardData(int box_inst_id, const ProductStacks& rewards) {
  if (!MyInst) return;
  if (box_inst_id == MyInst->ID) UIManager::ShowPopGetReward(rewards);
  UpdateStatus();
}

// --- the market ---

void UIMarketBoard::Created() {
  UIGameBehavier::Created();
  ShowMask();
  Listen(TaskMessages::OnBoxInstGetRewardData, &UIMarketBoard::UpdatePrices);
  Listen(BuildingMessages::OnRefreshMarketData, &UIMarketBoard::OnRefreshMarketData);
  Listen(CommonManager::OnNewDay, &UIMarketBoard::UpdateStatus);
}

// Shows the name of the market's building or port, which has the ProtoID owner_id.
void UIMarketBoard::Create(StoreTypeEnum stype, int owner_id) {
  MyType = stype;
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  const ObjectData* row = nullptr;
  const bool is_building = stype == StoreTypeEnum::Treasure || stype == StoreTypeEnum::EliteMarket;
  if (is_building) {
    MyBuildingInst = tribe->GetRelateObjByProtoID<BuildingInst>(owner_id);
    if (MyBuildingInst) row = MyBuildingInst->MyData();
  } else {
    MyTaskInst = tribe->GetRelateObjByProtoID<TaskInst>(owner_id);
    if (MyTaskInst) row = MyTaskInst->MyData();
  }
  SetText(UILabelTitle, row ? row->Name : "");
}

void UIMarketBoard::Start() {
  UIGameBehavier::Start();
  UpdateStatus();
  UpdateBoxiList();
}

float UIMarketBoard::TotalTime() const {
  return MyTaskInst ? MyTaskInst->TotalTime() : CommonManager::MyCommonData().RefreshMarketTime;
}

float UIMarketBoard::RemainTime() const {
  if (MyBuildingInst) return CommonManager::TimeLeft(TotalTime(), MyBuildingInst->LastUpdateMarketTime());
  return MyTaskInst ? MyTaskInst->RemainTime() : 0;
}

// Shows the time until new offers are due, and whether the player can renew the offers for free.
void UIMarketBoard::UpdateStatus() {
  const auto seconds_left = [this] { return RemainTime(); };
  const auto show_time = [this](int seconds) { ShowRemainTime(seconds); };
  const auto on_end = [this] { UpdateStatus(); };
  m_countdown.Start(*this, seconds_left, show_time, on_end);
  const bool is_renewal_due = !m_countdown.IsRunning();
  const int free_renewals = MyBuildingInst ? MyBuildingInst->GetRemainFreeRefreshMarketToday() : 0;
  const bool is_free = is_renewal_due || free_renewals > 0;
  SetText(UILabelRemainFreeCount, free_renewals);
  SetShown(UIBtnRefresh, is_free);
  SetShown(UIBtnRefreshDiamond, !is_free);
  SetShown(UIPriceItemDiamond, !is_free);
}

void UIMarketBoard::ShowRemainTime(int seconds) {
  SetText(UILabelRemainTime, seconds > 0 ? Common::GetTimeStringBySeconds(seconds) : "");
  SetShown(UISliderTime, seconds > 0);
  SetValue(UISliderTime, Fraction(TotalTime() - RemainTime(), TotalTime()));
  if (!UIPriceItemDiamond) return;
  UIPriceItemDiamond->CreateCost({CommonManager::DiamondProductID, CommonManager::ConvertTimeToDiamond(RemainTime())});
}

// Lists up to ten offers of the market. The market is either a building (MyBuildingInst) or a port (MyTaskInst), so at
// most one of these two records is set.
void UIMarketBoard::UpdateBoxiList() {
  constexpr std::size_t MostOffers = 10;
  std::vector<BoxInst*> offers;
  if (MyBuildingInst) offers = MyBuildingInst->BoxInstList();
  if (MyTaskInst) offers = MyTaskInst->BoxInstList();
  offers.resize(std::min(offers.size(), MostOffers));

  m_item_list.Rebuild(PrefabItem, ItemRoot, offers, [this](UIMarketItem& item, BoxInst* offer) {
    item.Create(*offer);
    item.Object().SetName("Box_" + std::to_string(m_item_list.size() - 1));  // the list already contains `item`
  });
  m_currencies = CurrenciesToShow(offers);
  UpdatePrices();
}

// Returns the product IDs of the currencies whose stock the panel shows: elite coins and diamonds if the offers cost
// elite coins, otherwise diamonds, money and wood. Without offers, there are none.
std::vector<int> UIMarketBoard::CurrenciesToShow(const std::vector<BoxInst*>& offers) const {
  constexpr int EliteCoinID = 53;
  std::vector<int> currencies;
  for (BoxInst* offer : offers) {
    for (const ProductStack& price : offer->Prices().value_or(ProductStacks())) {
      const bool is_listed = std::ranges::count(currencies, price.ProtoID) > 0;
      if (!is_listed) currencies.insert(currencies.end(), {price.ProtoID, CommonManager::DiamondProductID});
    }
  }
  const bool takes_elite_coins = std::ranges::count(currencies, EliteCoinID) > 0;
  if (takes_elite_coins || currencies.empty()) return currencies;
  return {CommonManager::DiamondProductID, CommonManager::MoneyProductID, CommonManager::WoodsProductID};
}

void UIMarketBoard::UpdatePrices() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  FillWidgets(UIPriceItemList, m_currencies, [tribe](UIPriceItem& chip, int currency) {
    chip.Create({currency, tribe->GetRemainProductStorage(currency)});
  });
}

// Asks the server for new offers, for free or for diamonds.
void UIMarketBoard::Renew(bool use_diamond) {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || !MyBuildingInst || !CanSend()) return;
  const bool was_renewed = MyBuildingInst->TryRefreshMaketBoxes(/*manual=*/true, use_diamond);
  if (!was_renewed) {
    const int price = CommonManager::ConvertTimeToDiamond(RemainTime());  // for skipping the rest of the waiting time
    if (use_diamond && tribe->Diamond < price) UIManager::ShowDiamondNotEnoughDialog();
    return;
  }
  BuildingMessages::SubmitRefreshMarket(MyBuildingInst->ID, /*manual=*/true, use_diamond);
  UpdateStatus();
  DisableDiamondButtonBriefly();
}

// The button that costs diamonds appears where the free one was. A player who keeps tapping should not pay by mistake.
void UIMarketBoard::DisableDiamondButtonBriefly() {
  constexpr float DisabledSeconds = 1;
  SetEnabled(UIBtnRefreshDiamond, false);
  m_enable_diamond_button = After(DisabledSeconds, [this] { SetEnabled(UIBtnRefreshDiamond, true); });
}

void UIMarketBoard::OnRefreshMarketData(int building_inst_id) {
  if (!MyBuildingInst || MyBuildingInst->ID != building_inst_id) return;
  UpdateStatus();
  UpdateBoxiList();
}
