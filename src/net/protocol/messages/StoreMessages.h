#pragma once

#include <optional>
#include <string>

#include "data/ProductStack.h"
#include "net/protocol/RequestUnderWay.h"
#include "platform/base/Event.h"

class TribeInst;

// What the tribe buys and is given: goods of the store, daily rewards, advertisements, power, and its name.
class StoreMessages {
 public:
  // The store
  static RequestUnderWay SubmitBuyGoodsCode(int tribe_inst_id, const std::string& product_code);
  static RequestUnderWay SubmitBuyGoodsCode2(int tribe_inst_id, const std::string& product_code);
  static RequestUnderWay SubmitBuyGoodsCode3(int tribe_inst_id, const std::string& product_code);
  static RequestUnderWay SubmitTribeUseGiftCard(int tribe_inst_id, const std::string& card_code);

  static inline Event<int /*orderid*/, const std::string& /*product_code*/, const std::optional<ProductStack>&>
      OnSendPurchaseOrderCompleteData;
  static inline Event<const ProductStacks&> OnGetGiftCardData;

  // Rewards of the day
  static RequestUnderWay SubmitDoCheckIn();
  static RequestUnderWay SubmitGetMonthlyCardDiamonds();
  static RequestUnderWay SubmitGetVipDailyRewards();
  static RequestUnderWay SubmitGetReturnRewards();

  static inline Event<const ProductStacks&, int /*cur_check_in_count*/> OnGetCheckInGiftData;
  static inline Event<bool /*ret*/> OnGetMonthlyCardDiamondData;
  static inline Event<bool /*ret*/> OnGetVipDailyRewardsData;

  // Advertisements
  static RequestUnderWay SubmitGetAdCount();  // asks for the feed counts, too
  static RequestUnderWay SubmitGetFeedCount();
  static RequestUnderWay SubmitADStart();
  static RequestUnderWay SubmitGetADReward(int ad_type);

  static inline Event<> OnGetAdCountData;
  static inline Event<> OnRewardVideoDue;

  // Power
  static RequestUnderWay SubmitRefreshTribePower(int tribe_inst_id);
  static RequestUnderWay SubmitBuyPowerByAD();
  static RequestUnderWay SubmitBuyPowerByDiamonds();

  static inline Event<TribeInst&> OnRefreshTribePowerData;
  static inline Event<TribeInst&> OnBuyPowerByDiamondsData;  // or by an advertisement

  // The tribe itself; the new name is told by TribeInst::OnTribeNameChange.
  static RequestUnderWay SubmitTribeNameChange(int tribe_inst_id, const std::string& name);
  static RequestUnderWay SubmitAddTribeExpByType(int tribe_inst_id, int event_value, int count);
};
