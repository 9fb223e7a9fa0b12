#include "net/protocol/messages/StoreMessages.h"

#include "data/rows/CommonData.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/GoodsInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/Replies.h"
#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "platform/base/Texts.h"

namespace {

constexpr int MaxTypedLength = 12;  // letters of a tribe's name or of a gift card's code

// Adds only the diamonds and the power among these gifts, because the server sends the new totals of all other gifts
// itself.
void AddDiamondsAndPower(ProductStacks gifts) {
  std::erase_if(gifts, [](const ProductStack& gift) {
    return gift.ProtoID != CommonManager::DiamondProductID && gift.ProtoID != CommonManager::PowerProductID;
  });
  if (TribeInst* tribe = AccountInfo::MyTribe()) tribe->AddStorage(gifts, DiamondEventType::ActivityReward);
}

// Players get some rewards for watching an advertising video. Reads the date until which this player gets most of them
// without a video (AccountInfo::ADVipDate).
void ReadADVipDate(QoNwkPacket& reply) {
  if (const std::optional<double> date = ReadIfPresent<double>(reply)) AccountInfo::ADVipDate = ToDate(*date);
}

// --- the store ---

void OnParseBuyGoodsCode(QoNwkPacket&) {
  StoreMessages::SubmitGetAdCount();
  StoreMessages::SubmitGetFeedCount();
}

void OnParseBuyGoodsCode3(QoNwkPacket& reply) {
  if (reply.ReadBoolean()) StoreMessages::OnRewardVideoDue();
}

// The server has confirmed a purchase. GoodsInfo pays the price if it is in diamonds, and adds the goods to the tribe.
void OnParseSendPurchaseOrdercomplete(QoNwkPacket& reply) {
  const auto [order_id, tribe_id, code] = reply.Read<int, int, std::string>();
  std::optional<ProductStack> product;  // what the tribe has got, if anything
  const bool is_for_player = tribe_id > 0 && tribe_id == AccountInfo::TribeInstID;
  if (is_for_player) {
    Log::Write(LogLevel::Log,
               FormatText("OnParseSendPurchaseOrdercomplete, order_id = {0}, tribe_id = {1}, product_code = {2}",
                          order_id, tribe_id, code));
    const bool is_finished = GoodsInfo::FinishPurchaseByCode(tribe_id, code, order_id, product);
    Log::Write(LogLevel::Log, is_finished ? "FinishPurchaseByCode = True" : "FinishPurchaseByCode = False");
  }
  StoreMessages::OnSendPurchaseOrderCompleteData(order_id, code, product);
}

// Shows what the player has got for the code of a gift card: gifts, or some time without advertising.
void OnParseTribeUseGiftCard(QoNwkPacket& reply) {
  const DateTime old_ad_free_date = std::max(AccountInfo::ADVipDate, CommonManager::CurDateTime());
  const ProductStacks gifts = ReadStacks(reply);
  ReadADVipDate(reply);
  const bool has_extended_date = AccountInfo::ADVipDate > old_ad_free_date;
  if (gifts.empty()) {
    ReplyEvents::OnWarning(has_extended_date ? AccountInfo::ADVipDateLable() : Texts::Get("CDKeyExpired"));
  }
  ShowRewards(gifts);
  AddDiamondsAndPower(gifts);  // the server sends the new totals of all other gifts
  StoreMessages::OnGetGiftCardData(gifts);
}

// --- daily rewards ---

void OnParseDoCheckIn(QoNwkPacket& reply) {
  TribeInst* tribe = AccountInfo::MyTribe();
  const int count = ReadIfPresent<int>(reply).value_or(tribe ? tribe->CurCheckInCount : 0);
  const ProductStacks gifts = ReadStacksOrRefusal(reply);
  if (tribe) tribe->CurCheckInCount = count;
  ShowRewards(gifts);
  StoreMessages::OnGetCheckInGiftData(gifts, count);
}

// Reads the server's answer to the player's claim for today's diamonds of his monthly card.
void OnParseMonthlyCardDiamondsData(QoNwkPacket& reply) {
  const bool is_accepted = ReadSuccess(reply);
  TribeInst* tribe = AccountInfo::MyTribe();
  if (is_accepted && tribe) {
    const int diamonds = CommonManager::MyCommonData().MonthlyCardDiamonds;
    tribe->AddDiamond(diamonds, DiamondEventType::MonthlyCard);
    UpdateFields(reply, tribe->LastGetDailyDiamondTimeOA);
    ShowRewards({{CommonManager::DiamondProductID, diamonds}});
  }
  StoreMessages::OnGetMonthlyCardDiamondData(is_accepted);
}

// Reads the server's answer to the player's claim for the daily gifts of his VIP level.
void OnParseGetVipDailyRewardData(QoNwkPacket& reply) {
  const bool ok = ReadSuccess(reply);
  if (TribeInst* tribe = ok ? AccountInfo::MyTribe() : nullptr) {
    const std::optional<ProductStacks> gifts = tribe->GetVipDailyRewards();
    UpdateFields(reply, tribe->LastGatherTimeOA);
    if (gifts) ShowRewards(*gifts);
  }
  StoreMessages::OnGetVipDailyRewardsData(ok);
}

// Gives the tribe back some diamonds that it has spent. The server decides how many.
void OnParseGetReturnRewardData(QoNwkPacket& reply) {
  const int diamonds = ReadCountOrRefusal(reply);
  TribeInst* tribe = AccountInfo::MyTribe();
  if (diamonds <= 0 || !tribe) return;
  // GetReturnDiamonds adds the diamonds that the client has counted. The lines below correct the sum to the
  // server's number.
  const int already_refunded = tribe->GetReturnDiamonds();
  const int difference = diamonds - already_refunded;
  if (difference > 0) tribe->AddDiamond(difference, DiamondEventType::DefenseReward);
  if (difference < 0) tribe->UseDiamond(-difference, DiamondEventType::DefenseReward);
  ShowRewards({{CommonManager::DiamondProductID, diamonds}});
}

// --- advertisements ---

void OnParseGetAdCount(QoNwkPacket& reply) {
  double unused_date = 0;
  UpdateFields(reply, AccountInfo::SeeADCount, AccountInfo::SeeADCount2, AccountInfo::SeeADMax, AccountInfo::SeeADMax2,
               unused_date);
  ReadADVipDate(reply);
  StoreMessages::OnGetAdCountData();
}

void OnParsetFeedCOunt(QoNwkPacket& reply) {
  if (TribeInst* tribe = AccountInfo::MyTribe()) {
    UpdateFields(reply, tribe->OrderFinishCountToday2, tribe->FeedCount, tribe->FeedAdCount,
                 tribe->LastFinishOrderTimeOA2);
  }
}

void OnParseGetAdReward(QoNwkPacket& reply) {
  if (ReadSuccess(reply)) {
    const ProductStacks gifts = ReadProductCounts(reply);
    AddDiamondsAndPower(gifts);
    ShowRewards(gifts);
  }
  StoreMessages::SubmitGetAdCount();
}

// --- power ---

void OnParseRefreshTribePowerData(QoNwkPacket& reply) {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  UpdateFields(reply, tribe->Power, tribe->LastUpdatePowerTimeOA);
  ReplyEvents::OnGetBalance();
  StoreMessages::OnRefreshTribePowerData(*tribe);
}

// Reads the power and the diamonds after the player has tried to buy power. The values are valid even if the purchase
// was refused.
void OnParseBuyPowerByDiamondsData(QoNwkPacket& reply) {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  reply.ReadBoolean();
  UpdateFields(reply, tribe->Power, tribe->BuyPowerCountToday, tribe->Diamond);
  ReplyEvents::OnGetBalance();
  StoreMessages::OnBuyPowerByDiamondsData(*tribe);
}

void OnParseBuyPowerByADData(QoNwkPacket& reply) {
  OnParseBuyPowerByDiamondsData(reply);
  StoreMessages::SubmitGetAdCount();
}

// --- the tribe ---

void OnParseTribeNameChange(QoNwkPacket& reply) {
  const std::string name = ReadSuccess(reply) ? reply.ReadString() : "";
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || name.empty()) return;
  tribe->Name = name;
  if (AvatarInst* chief = tribe->MasterAvatarInst()) chief->Name = name;
  TribeInst::OnTribeNameChange(*tribe);
}

// Reads the tribe's grade and experience. Ignores them during a battle, because the client fetches the whole tribe when
// the player returns home.
void OnParseUpdateTribeExpData(QoNwkPacket& reply) {
  if (Requests::IsInBattle && Requests::IsInBattle()) return;
  const auto [tribe_id, grade, exp] = reply.Read<int, int, int>();
  TribeInst* tribe = AccountInfo::MyTribe();
  if (tribe && tribe->ID == tribe_id) tribe->UpdateClientExp(grade, exp);
}

const ReplyHandlers store_handlers{Server::Game,
                                   {
                                       {Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE, OnParseBuyGoodsCode},
                                       {Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE2, OnParseBuyGoodsCode},
                                       {Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE3, OnParseBuyGoodsCode3},
                                       {Id::EVENT_MGS_SEND_ORDERCOMPLETE, OnParseSendPurchaseOrdercomplete},
                                       {Id::EVENT_MGS_TRIBE_USE_GIFTCARD2, OnParseTribeUseGiftCard},
                                       {Id::EVENT_MGS_DO_CHECK_IN, OnParseDoCheckIn},
                                       {Id::EVENT_MGS_GET_MONTHLY_DIAMONDS, OnParseMonthlyCardDiamondsData},
                                       {Id::EVENT_MGS_GET_VIP_DAILY_REWARDS, OnParseGetVipDailyRewardData},
                                       {Id::EVENT_MGS_GET_RETURN_REWARDS, OnParseGetReturnRewardData},
                                       {Id::EVENT_MGS_GET_AD_COUNT4, OnParseGetAdCount},
                                       {Id::EVENT_MGS_Feed_Count, OnParsetFeedCOunt},
                                       {Id::EVENT_MGS_GET_AD_Reward, OnParseGetAdReward},
                                       {Id::EVENT_MGS_REFRESH_TRIBE_POWER, OnParseRefreshTribePowerData},
                                       {Id::EVENT_MGS_BUY_POWER_BY_DIAMONDS, OnParseBuyPowerByDiamondsData},
                                       {Id::EVENT_MGS_BUY_POWER_BY_AD, OnParseBuyPowerByADData},
                                       {Id::EVENT_MGS_CHANGE_TRIBEINSTNAME, OnParseTribeNameChange},
                                       {Id::EVENT_MGS_UPDATE_TRIBE_EXP, OnParseUpdateTribeExpData},
                                   }};

}  // namespace

PendingRequest StoreMessages::SubmitBuyGoodsCode(int tribe_inst_id, const std::string& product_code) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE, 1, tribe_inst_id, "",
                        product_code, "");
}

PendingRequest StoreMessages::SubmitBuyGoodsCode2(int tribe_inst_id, const std::string& product_code) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE2, 1, tribe_inst_id, "",
                        product_code, "");
}

PendingRequest StoreMessages::SubmitBuyGoodsCode3(int tribe_inst_id, const std::string& product_code) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE3, 1, tribe_inst_id,
                        product_code);
}

PendingRequest StoreMessages::SubmitTribeUseGiftCard(int tribe_inst_id, const std::string& card_code) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_TRIBE_USE_GIFTCARD2, tribe_inst_id,
                        CommonManager::CheckStringValidate(card_code, MaxTypedLength));
}

PendingRequest StoreMessages::SubmitDoCheckIn() {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_DO_CHECK_IN);
}

PendingRequest StoreMessages::SubmitGetMonthlyCardDiamonds() {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_MONTHLY_DIAMONDS);
}

PendingRequest StoreMessages::SubmitGetVipDailyRewards() {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_VIP_DAILY_REWARDS);
}

PendingRequest StoreMessages::SubmitGetReturnRewards() {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_RETURN_REWARDS);
}

PendingRequest StoreMessages::SubmitGetAdCount() {
  const PendingRequest request = Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_GET_AD_COUNT4);
  if (request) SubmitGetFeedCount();
  return request;
}

PendingRequest StoreMessages::SubmitGetFeedCount() { return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_Feed_Count); }

PendingRequest StoreMessages::SubmitADStart() { return Requests::Send(Guard::Game, Id::VENT_MGS_GET_AD_Start); }

PendingRequest StoreMessages::SubmitGetADReward(int ad_type) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_AD_Reward, ad_type);
}

PendingRequest StoreMessages::SubmitRefreshTribePower(int tribe_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_REFRESH_TRIBE_POWER, tribe_inst_id);
}

PendingRequest StoreMessages::SubmitBuyPowerByAD() {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_BUY_POWER_BY_AD);
}

PendingRequest StoreMessages::SubmitBuyPowerByDiamonds() {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_BUY_POWER_BY_DIAMONDS);
}

PendingRequest StoreMessages::SubmitTribeNameChange(int tribe_inst_id, const std::string& name) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_CHANGE_TRIBEINSTNAME, tribe_inst_id,
                                   CommonManager::CheckStringValidate(name, MaxTypedLength));
}

PendingRequest StoreMessages::SubmitAddTribeExpByType(int tribe_inst_id, int event_value, int count) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_ADD_TRIBEINST_EXPBYTYPE, tribe_inst_id, event_value, count);
}
