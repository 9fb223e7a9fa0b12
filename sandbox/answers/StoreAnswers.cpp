#include <map>
#include <set>

#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/StoreRows.h"
#include "model/base/CommonManager.h"
#include "model/buildings/GoodsInst.h"
#include "platform/base/Number.h"
#include "sandbox/answers/Pushes.h"
#include "sandbox/answers/Visit.h"
#include "sandbox/world/Kept.h"
#include "sandbox/world/World.h"

namespace {

constexpr int AdsOfADay = 20;  // of each of the two kinds

// What no record keeps of a tribe.
struct Customer {
  std::set<std::string> CardsUsed;
  double AdFreeUntilOA = 0;
  int AdsLeft = AdsOfADay, OfferAdsLeft = AdsOfADay;
  double DayOfAdsOA = 0;
  FIELDS(Customer, CardsUsed, AdFreeUntilOA, AdsLeft, OfferAdsLeft, DayOfAdsOA)
  DEADLINES(Customer, AdFreeUntilOA)
};

Kept<std::map<int, Customer>> customers("Customers");  // by tribe
Kept<int> last_order_id("LastOrderID", 1000);

Customer& CustomerOf(const TribeInst& tribe) {
  Customer& customer = customers->try_emplace(tribe.ID, Customer{.AdFreeUntilOA = tribe.CreateTimeOA}).first->second;
  if (!CommonManager::IsToday(ToDate(customer.DayOfAdsOA))) {
    customer.AdsLeft = customer.OfferAdsLeft = AdsOfADay;
    customer.DayOfAdsOA = CommonManager::CurDateTimeOA();
  }
  return customer;
}

// Of such gifts the client credits the diamonds and the power.
void GrantGifts(Visit& visit, const ProductStacks& gifts) {
  ProductStacks credited, others;
  for (const ProductStack& gift : gifts) {
    const bool is_credited =
        gift.ProtoID == CommonManager::DiamondProductID || gift.ProtoID == CommonManager::PowerProductID;
    (is_credited ? credited : others).push_back(gift);
  }
  Grant(visit.Tribe, credited);
  visit.AgreeOnPurse();
  Grant(visit.Tribe, others);
}

// --- the store ---

// Real money goes another road: see the command "game pay".
void BuyGoods(Visit& visit) {
  const auto [count, tribe_id, order, code, empty] =
      visit.Request.Read<int, int, std::string, std::string, std::string>();
  const GoodsData* goods = DataBank().GetGoodsDataByCode(code);
  QoNwkPacket completed;
  if (!visit.Say(goods && goods->PriceType == ProductType::Diamond && CompletePurchase(visit.Tribe, *goods, completed)))
    return;
  visit.AgreeOnPurse();
  visit.PushAfterReply(std::move(completed));
}

// GIFT0001 is the card of the first row, and so on. NOADS030 frees from advertisements for 30 days.
void RedeemCard(Visit& visit) {
  constexpr int DaysWithoutAds = 30;
  const auto [tribe_id, code] = visit.Request.Read<int, std::string>();
  Customer& customer = CustomerOf(visit.Tribe);
  const bool is_unused = customer.CardsUsed.insert(code).second;
  if (is_unused && code == "NOADS030") customer.AdFreeUntilOA = CommonManager::CurDateTimeOA() + DaysWithoutAds;
  const bool is_card = is_unused && code.size() == 8 && code.starts_with("GIFT");
  const GiftcardData* card = is_card ? DataBank().GiftcardDB.Find(ParseInt(code.substr(4)).value_or(0)) : nullptr;
  const ProductStacks gifts = card ? card->StorageInstList() : ProductStacks();
  GrantGifts(visit, gifts);
  visit.Reply(gifts, customer.AdFreeUntilOA);
}

// --- rewards of the day ---

void CheckIn(Visit& visit) {
  const ProductStacks gifts = visit.Tribe.DoCheckIn();
  visit.AgreeOnPurse();
  GrantBeyondStock(visit.Tribe, gifts);
  visit.Reply(visit.Tribe.CurCheckInCount, gifts);
}

void TakeMonthCardDiamonds(Visit& visit) {
  if (visit.Say(visit.Tribe.GetMonthlyCardDiamonds())) visit.Reply(visit.Tribe.LastGetDailyDiamondTimeOA);
  visit.AgreeOnPurse();
}

void TakeVipGift(Visit& visit) {
  const std::optional<ProductStacks> gifts = visit.Tribe.GetVipDailyRewards();
  if (!visit.Say(gifts.has_value())) return;
  Grant(visit.Tribe, *gifts);
  visit.Reply(visit.Tribe.LastGatherTimeOA);
}

void TakeReturnedDiamonds(Visit& visit) {
  visit.Reply(visit.Tribe.GetReturnDiamonds());
  visit.AgreeOnPurse();
}

// --- advertisements ---

void CountAds(Visit& visit) {
  const Customer& customer = CustomerOf(visit.Tribe);
  visit.Reply(customer.AdsLeft, customer.OfferAdsLeft, AdsOfADay, AdsOfADay, CommonManager::CurDateTimeOA(),
              customer.AdFreeUntilOA);
}

void CountRefinings(Visit& visit) {
  const TribeInst& tribe = visit.Tribe;
  visit.Reply(tribe.OrderFinishCountToday2, tribe.FeedCount, tribe.FeedAdCount, tribe.LastFinishOrderTimeOA2);
}

// The button on the display is kind 0; the offers are 1 for diamonds, 2 for power and 3 for spirits.
ProductStack GiftForAd(int kind) {
  if (kind == 2) return {CommonManager::PowerProductID, 20};
  if (kind == 3) return {DrawFrom(DataBank().GetProductsByType(ProductType::Spirit))->ID, 2};
  return {CommonManager::DiamondProductID, 10};
}

void RewardAd(Visit& visit) {
  const int kind = visit.Request.ReadInt32();
  int& left = kind == 0 ? CustomerOf(visit.Tribe).AdsLeft : CustomerOf(visit.Tribe).OfferAdsLeft;
  if (!visit.Say(left > 0)) return;
  --left;
  const ProductStack gift = GiftForAd(kind);
  GrantGifts(visit, {gift});
  visit.Reply(1, gift.ProtoID, gift.Count);
}

// --- power and name ---

void RefreshPower(Visit& visit) {
  visit.Request.ReadInt32();  // the tribe
  TribeInst& tribe = visit.Tribe;
  const int most = std::max(tribe.Power, tribe.MaxPower());  // he may have bought more
  tribe.RefreshPowerByTime();
  tribe.Power = std::min(tribe.Power, most);
  visit.AgreeOnPurse();
  visit.Reply(tribe.Power, tribe.LastUpdatePowerTimeOA);
}

// The client takes the counts after a "no", too.
void ReplyPowerBought(Visit& visit, bool is_bought) {
  visit.Reply(is_bought, visit.Tribe.Power, visit.Tribe.GetBuyPowerCountToday(), visit.Tribe.Diamond);
  visit.AgreeOnPurse();
}

void BuyPower(Visit& visit) { ReplyPowerBought(visit, visit.Tribe.BuyPowerByDiamonds()); }

void BuyPowerByAd(Visit& visit) {
  int& left = CustomerOf(visit.Tribe).OfferAdsLeft;
  if (left <= 0) return ReplyPowerBought(visit, false);
  --left;
  visit.Tribe.AddPower(CommonManager::MyCommonData().BuyPowerNums, false);
  ReplyPowerBought(visit, true);
}

void RenameTribe(Visit& visit) {
  auto [tribe_id, name] = visit.Request.Read<int, std::string>();
  if (visit.Say(visit.Tribe.ChangeName(name, false))) visit.Reply(name);
  visit.AgreeOnPurse();
}

}  // namespace

std::span<const Answer> StoreAnswers() {
  static const Answer answers[] = {
      {Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE, BuyGoods, Answer::AfterReply},
      {Id::EVENT_MGS_TRIBE_USE_GIFTCARD2, RedeemCard, Answer::AfterReply},
      {Id::EVENT_MGS_DO_CHECK_IN, CheckIn},
      {Id::EVENT_MGS_GET_MONTHLY_DIAMONDS, TakeMonthCardDiamonds, Answer::AfterReply},
      {Id::EVENT_MGS_GET_VIP_DAILY_REWARDS, TakeVipGift},
      {Id::EVENT_MGS_GET_RETURN_REWARDS, TakeReturnedDiamonds, Answer::AfterReply},
      {Id::EVENT_MGS_GET_AD_COUNT4, CountAds},
      {Id::EVENT_MGS_Feed_Count, CountRefinings},
      {Id::EVENT_MGS_GET_AD_Reward, RewardAd, Answer::AfterReply},
      {Id::EVENT_MGS_REFRESH_TRIBE_POWER, RefreshPower},
      {Id::EVENT_MGS_BUY_POWER_BY_DIAMONDS, BuyPower},
      {Id::EVENT_MGS_BUY_POWER_BY_AD, BuyPowerByAd},
      {Id::EVENT_MGS_CHANGE_TRIBEINSTNAME, RenameTribe},
  };
  return answers;
}

bool CompletePurchase(TribeInst& tribe, const GoodsData& goods, QoNwkPacket& message) {
  std::optional<ProductStack> delivered;
  if (!GoodsInfo::FinishPurchaseByCode(tribe.ID, goods.Code, ++*last_order_id, delivered)) return false;
  if (goods.PriceType == ProductType::RMB) tribe.PurchaseGoodsMask |= goods.ID;
  message = Message(Id::EVENT_MGS_SEND_ORDERCOMPLETE, *last_order_id, tribe.ID, goods.Code, true);
  return true;
}
