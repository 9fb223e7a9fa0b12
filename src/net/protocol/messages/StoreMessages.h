#pragma once

#include <optional>
#include <string>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

class TribeInst;

// Requests and events about purchases, daily rewards and advertisements. Also about the tribe's power, which the player
// needs to play the levels of chapters, and about changes of the tribe's name.
class StoreMessages {
 public:
  // The store
  static PendingRequest SubmitBuyGoodsCode(int tribe_inst_id, const std::string& product_code);
  static PendingRequest SubmitBuyGoodsCode2(int tribe_inst_id, const std::string& product_code);
  static PendingRequest SubmitBuyGoodsCode3(int tribe_inst_id, const std::string& product_code);
  static PendingRequest SubmitTribeUseGiftCard(int tribe_inst_id, const std::string& card_code);

  static inline Event<int /*orderid*/, const std::string& /*product_code*/, const std::optional<ProductStack>&>
      OnSendPurchaseOrderCompleteData;
  static inline Event<const ProductStacks&> OnGetGiftCardData;

  // Daily rewards
  static PendingRequest SubmitDoCheckIn();
  static PendingRequest SubmitGetMonthlyCardDiamonds();
  static PendingRequest SubmitGetVipDailyRewards();
  static PendingRequest SubmitGetReturnRewards();

  static inline Event<const ProductStacks&, int /*cur_check_in_count*/> OnGetCheckInGiftData;
  static inline Event<bool /*is_success*/> OnGetMonthlyCardDiamondData;
  static inline Event<bool /*is_success*/> OnGetVipDailyRewardsData;

  // Advertisements
  static PendingRequest SubmitGetAdCount();  // also fetches how often the player has refined avatars today
  static PendingRequest SubmitGetFeedCount();
  static PendingRequest SubmitADStart();
  static PendingRequest SubmitGetADReward(int ad_type);

  static inline Event<> OnGetAdCountData;
  static inline Event<> OnRewardVideoDue;  // an advertisement with a reward is to be played now

  // Power
  static PendingRequest SubmitRefreshTribePower(int tribe_inst_id);
  static PendingRequest SubmitBuyPowerByAD();
  static PendingRequest SubmitBuyPowerByDiamonds();

  static inline Event<TribeInst&> OnRefreshTribePowerData;
  static inline Event<TribeInst&> OnBuyPowerByDiamondsData;  // also raised after SubmitBuyPowerByAD

  // Requests that change the tribe's name and its experience. The reply with the new name raises
  // TribeInst::OnTribeNameChange.
  static PendingRequest SubmitTribeNameChange(int tribe_inst_id, const std::string& name);
  static PendingRequest SubmitAddTribeExpByType(int tribe_inst_id, int event_value, int count);
};
