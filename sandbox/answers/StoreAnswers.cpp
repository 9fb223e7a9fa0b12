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
#include "sandbox/answers/TribeRequest.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/World.h"

namespace {

// How many advertisements a day bring a reward.
constexpr int AdsPerDay = 20;       // at the button in the village
constexpr int OfferAdsPerDay = 20;  // in special offers

// What the store remembers about a tribe.
struct Customer {
  std::set<std::string> CardsUsed;
  double AdFreeUntilOA = 0;
  int AdsLeft = AdsPerDay, OfferAdsLeft = OfferAdsPerDay;
  double DayOfAdsOA = 0;
  FIELDS(Customer, CardsUsed, AdFreeUntilOA, AdsLeft, OfferAdsLeft, DayOfAdsOA)
  DEADLINES(Customer, AdFreeUntilOA)
};

Persistent<std::map<int, Customer>> customers("Customers");  // by tribe
Persistent<int> last_order_id("LastOrderID", 1000);

Customer& CustomerOf(const TribeInst& tribe) {
  Customer& customer = customers->try_emplace(tribe.ID, Customer{.AdFreeUntilOA = tribe.CreateTimeOA}).first->second;
  if (!CommonManager::IsToday(ToDate(customer.DayOfAdsOA))) {
    customer.OfferAdsLeft = OfferAdsPerDay;
    customer.AdsLeft = AdsPerDay;
    customer.DayOfAdsOA = CommonManager::CurDateTimeOA();
  }
  return customer;
}

// Gives products to the tribe. The client adds diamonds and power itself when it reads the reply.
void GrantGifts(TribeRequest& request, const ProductStacks& gifts) {
  ProductStacks added_by_client, added_by_messages;
  for (const ProductStack& gift : gifts) {
    if (gift.ProtoID == CommonManager::DiamondProductID || gift.ProtoID == CommonManager::PowerProductID) {
      added_by_client.push_back(gift);
    } else {
      added_by_messages.push_back(gift);
    }
  }
  Grant(request.Tribe, added_by_client);
  request.AssumeClientKnowsBalance();  // only what is added after this call is sent to the client
  Grant(request.Tribe, added_by_messages);
}

// --- the store ---

// The player buys goods for diamonds. Goods for real money are delivered by the server's command "game pay".
void BuyGoods(TribeRequest& request) {
  // Only the code of the goods matters. The client always orders one piece for its own tribe, and two texts are empty.
  const auto [count, tribe_id, empty, code, empty_too] =
      request.Read<int, int, std::string, std::string, std::string>();
  const GoodsData* goods = DataBank().GetGoodsDataByCode(code);
  const bool costs_diamonds = goods && goods->PriceType == ProductType::Diamond;
  QoNwkPacket delivery;  // tells the client to subtract the price and add the goods
  const bool is_bought = costs_diamonds && CompletePurchase(request.Tribe, *goods, delivery);
  if (!request.ReplySuccess(is_bought)) return;
  // The new balance is not sent: when the client gets `delivery`, it subtracts the price itself.
  request.AssumeClientKnowsBalance();
  request.PushAfterReply(std::move(delivery));
}

// Returns the products for the code of a gift card: GIFT0001 stands for the gift card with the id 1, and so on.
ProductStacks GiftsForCode(const std::string& code) {
  constexpr std::string_view Prefix = "GIFT";
  constexpr std::size_t Digits = 4;
  if (!code.starts_with(Prefix) || code.size() != Prefix.size() + Digits) return {};
  const int id = ParseInt(code.substr(Prefix.size())).value_or(0);
  const GiftcardData* card = DataBank().GiftcardDB.Find(id);
  return card ? card->StorageInstList() : ProductStacks();
}

// Redeems a code that the player has typed. Each player can use a code only once.
void RedeemCard(TribeRequest& request) {
  constexpr int DaysWithoutAds = 30;  // the player gets most rewards for advertisements without watching them
  // Ignores tribe_id, because players can redeem codes only for their own tribe.
  const auto [tribe_id, code] = request.Read<int, std::string>();
  Customer& customer = CustomerOf(request.Tribe);  // what the store remembers about the tribe
  const bool is_unused = customer.CardsUsed.insert(code).second;
  if (is_unused && code == "NOADS030") customer.AdFreeUntilOA = CommonManager::CurDateTimeOA() + DaysWithoutAds;
  const ProductStacks gifts = is_unused ? GiftsForCode(code) : ProductStacks();
  GrantGifts(request, gifts);
  request.Reply(gifts, customer.AdFreeUntilOA);
}

// --- daily rewards ---

void CheckIn(TribeRequest& request) {
  const ProductStacks gifts = request.Tribe.DoCheckIn();
  request.AssumeClientKnowsBalance();  // the new balance is not sent: the client has already added any diamonds itself
  GrantExpAndWarriors(request.Tribe, gifts);
  request.Reply(request.Tribe.CurCheckInCount, gifts);
}

void TakeMonthCardDiamonds(TribeRequest& request) {
  if (request.ReplySuccess(request.Tribe.GetMonthlyCardDiamonds()))
    request.Reply(request.Tribe.LastGetDailyDiamondTimeOA);
  request.AssumeClientKnowsBalance();  // the new balance is not sent: the client adds the diamonds itself
}

void TakeVipGift(TribeRequest& request) {
  const std::optional<ProductStacks> gifts = request.Tribe.GetVipDailyRewards();
  if (!request.ReplySuccess(gifts.has_value())) return;
  Grant(request.Tribe, *gifts);
  request.Reply(request.Tribe.LastGatherTimeOA);
}

void TakeReturnedDiamonds(TribeRequest& request) {
  request.Reply(request.Tribe.GetReturnDiamonds());
  request.AssumeClientKnowsBalance();  // the new balance is not sent: the client adds the diamonds itself
}

// --- advertisements ---

void CountAds(TribeRequest& request) {
  const Customer& customer = CustomerOf(request.Tribe);
  request.Reply(customer.AdsLeft, customer.OfferAdsLeft, AdsPerDay, OfferAdsPerDay, CommonManager::CurDateTimeOA(),
                customer.AdFreeUntilOA);
}

void CountRefinings(TribeRequest& request) {
  const TribeInst& tribe = request.Tribe;
  request.Reply(tribe.OrderFinishCountToday2, tribe.FeedCount, tribe.FeedAdCount, tribe.LastFinishOrderTimeOA2);
}

// Where the player has watched an advertisement: at the button in the village, or for one of three special offers. The
// numbers are those that the client sends.
enum AdKind { HomeButton = 0, ForDiamonds = 1, ForPower = 2, ForSpirits = 3 };

ProductStack GiftForAd(int kind) {
  if (kind == ForPower) return {CommonManager::PowerProductID, 20};
  if (kind == ForSpirits) return {DrawFrom(DataBank().GetProductsByType(ProductType::Spirit))->ID, 2};
  return {CommonManager::DiamondProductID, 10};
}

// Rewards the player for watching an advertisement. The number per day is limited.
void RewardAd(TribeRequest& request) {
  const int kind = request.Read<int>();
  int& left = kind == HomeButton ? CustomerOf(request.Tribe).AdsLeft : CustomerOf(request.Tribe).OfferAdsLeft;
  if (!request.ReplySuccess(left > 0)) return;
  --left;
  const ProductStack gift = GiftForAd(kind);
  GrantGifts(request, {gift});
  request.Reply(/*number_of_gifts=*/1, gift.ProtoID, gift.Count);
}

// --- power and name ---

// Adds the power that the tribe has recovered with time, up to its maximum.
void RefreshPower(TribeRequest& request) {
  request.Read<int>();  // id of the tribe
  TribeInst& tribe = request.Tribe;
  const int limit = std::max(tribe.Power, tribe.MaxPower());  // bought power may exceed the maximum
  tribe.RefreshPowerByTime();
  tribe.Power = std::min(tribe.Power, limit);
  request.AssumeClientKnowsBalance();  // the power need not be sent again: the reply contains it
  request.Reply(tribe.Power, tribe.LastUpdatePowerTimeOA);
}

// Answers a purchase of power. The client reads all values, even if the purchase was refused.
void ReplyPowerBought(TribeRequest& request, bool is_bought) {
  request.Reply(is_bought, request.Tribe.Power, request.Tribe.GetBuyPowerCountToday(), request.Tribe.Diamond);
  request.AssumeClientKnowsBalance();  // power and diamonds are not sent again: the reply contains them
}

void BuyPower(TribeRequest& request) { ReplyPowerBought(request, request.Tribe.BuyPowerByDiamonds()); }

void BuyPowerByAd(TribeRequest& request) {
  int& left = CustomerOf(request.Tribe).OfferAdsLeft;
  if (left <= 0) return ReplyPowerBought(request, false);
  --left;
  request.Tribe.AddPower(CommonManager::MyCommonData().BuyPowerNums, false);
  ReplyPowerBought(request, true);
}

void RenameTribe(TribeRequest& request) {
  auto [tribe_id, name] = request.Read<int, std::string>();
  if (request.ReplySuccess(request.Tribe.ChangeName(name, false))) request.Reply(name);
  // The new name need not be sent again: the client takes it from the reply.
  request.AssumeClientKnowsBalance();
}

}  // namespace

// Requests, for example about the store and daily rewards, each with the function that answers it.
std::span<const Answer> StoreAnswers() {
  static const Answer answers[] = {
      {Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE, BuyGoods, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_TRIBE_USE_GIFTCARD2, RedeemCard, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_DO_CHECK_IN, CheckIn},
      {Id::EVENT_MGS_GET_MONTHLY_DIAMONDS, TakeMonthCardDiamonds, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_GET_VIP_DAILY_REWARDS, TakeVipGift},
      {Id::EVENT_MGS_GET_RETURN_REWARDS, TakeReturnedDiamonds, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_GET_AD_COUNT4, CountAds},
      {Id::EVENT_MGS_Feed_Count, CountRefinings},
      {Id::EVENT_MGS_GET_AD_Reward, RewardAd, Answer::PushChangesAfterReply},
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
