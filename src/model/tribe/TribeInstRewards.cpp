#include <algorithm>
#include <utility>

#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/social/ShareInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

// Rewards for coming back each day, for staying online and for purchases.

namespace {

// In its first grades, a tribe may pay diamonds to finish upgrades and buildings early. When the tribe has reached this
// grade, the player can claim these diamonds back (GetReturnDiamonds).
constexpr int GradeOfRefund = 10;

constexpr float NoMoreRewards = 1e6f;  // a waiting time (seconds) that stands for "there is no next reward"

// The reward in a table row: its first resource, twice as much if `is_double` is set.
template <class Row>
ProductStack RewardOf(const Row& row, bool is_double) {
  return {row.ResourceID1, is_double ? MultiplySaturating(row.ResourceNum1, 2) : row.ResourceNum1};
}

// Whether a tribe gets the reward of a table row twice. Some rows name the lowest VIP level that doubles the reward.
template <class Row>
bool IsDoubledByVip(const TribeInst& tribe, const Row& row) {
  return row.VIP > 0 && tribe.VIP >= row.VIP;
}

// The reward for one day of check-in. If this is an avatar that the tribe already has, the tribe gets goods instead.
ProductStacks RewardsOfDay(const TribeInst& tribe, const CheckInData& day) {
  const bool is_double = IsDoubledByVip(tribe, day);
  const ProductData* product = DataBank().GetProductData(day.ResourceID1);
  if (!product || product->MyType() != ProductType::Warrior) return {RewardOf(day, is_double)};
  if (tribe.FindAvatarInstByProtoID(product->ID)) return {RewardOf(*product, is_double)};
  if (!is_double) return {RewardOf(day, false)};
  return {RewardOf(day, false), RewardOf(*product, false)};
}

}  // namespace

// Counts check-ins from 0 again if a new month has begun since the last check-in.
void TribeInst::RefreshCheckInDatas() {
  const DateTime now = CommonManager::CurDateTime();
  if (now.Year() == LastCheckInTime().Year() && now.Month() == LastCheckInTime().Month()) return;
  CurCheckInCount = 0;
  UpdateToDB();
}

bool TribeInst::HasCheckInToday() const { return CommonManager::IsToday(LastCheckInTime()); }
int TribeInst::GetTodayCheckInDays() const { return AddSaturating(CurCheckInCount, HasCheckInToday() ? 0 : 1); }

// Claims the reward of today's check-in. Returns an empty list if the player has already checked in today.
ProductStacks TribeInst::DoCheckIn() {
  RefreshCheckInDatas();  // in a new month, CurCheckInCount begins at 0 again
  if (HasCheckInToday()) return {};
  ++TotalCheckInCount;
  ++CurCheckInCount;
  LastCheckInTimeOA = CommonManager::CurDateTimeOA();
  // The table lists the rewards of a month: one for the first check-in of the month, one for the second, and so on.
  ProductStacks rewards;
  const auto rows = DataBank().GetCheckInListByMonth(CommonManager::CurDateTime().Month());
  const auto row = std::ranges::find(rows, CurCheckInCount, &CheckInData::Days);
  if (row != rows.end()) {
    rewards = RewardsOfDay(*this, **row);
    AddStorage(rewards, DiamondEventType::CheckIn);
  }
  OnTribeInstCheckIn(*this);
  UpdateToDB();
  return rewards;
}

const OnlineRewardData* TribeInst::GetNextOnlineRewardData() const {
  const auto& rows = DataBank().OnlineRewardDB;
  const auto next = std::ranges::find(rows, AddSaturating(OnlineRewardCount, 1), &OnlineRewardData::ID);
  return next == rows.end() ? nullptr : &*next;
}

// Seconds until the next reward for staying online. For a new tribe, the first call starts the waiting time.
float TribeInst::RemainOnlineRewardTime() {
  if (LastOnlineRewardTimeOA == 0) {
    OnlineRewardCount = 0;
    LastOnlineRewardTimeOA = CommonManager::CurDateTimeOA();
    UpdateToDB();
  }
  const OnlineRewardData* next = GetNextOnlineRewardData();
  if (!next) return NoMoreRewards;
  return CommonManager::TimeLeft(static_cast<float>(next->OnlineTime), LastOnlineRewardTime());
}

void TribeInst::SetRemainOnlineRewardTime(float seconds) {
  const OnlineRewardData* next = GetNextOnlineRewardData();
  if (next && seconds >= 0) LastOnlineRewardTimeOA = CommonManager::SecondsFromNow(seconds - next->OnlineTime);
}

// Claims the next reward for staying online. Returns an empty list if it is too early. After the last reward, the
// rewards begin again with the first.
ProductStacks TribeInst::GetOnlineReward() {
  if (RemainOnlineRewardTime() > 0) return {};
  const OnlineRewardData& row = *GetNextOnlineRewardData();  // not null, or RemainOnlineRewardTime would be above 0
  const ProductStack reward = RewardOf(row, IsDoubledByVip(*this, row));
  ++OnlineRewardCount;
  LastOnlineRewardTimeOA = CommonManager::CurDateTimeOA();
  AddStorage(reward.ProtoID, reward.Count, DiamondEventType::OnlineReward);
  const bool was_last_reward = OnlineRewardCount >= DataBank().OnlineRewardDB.back().ID;  // the ids are 1, 2, 3...
  if (was_last_reward) OnlineRewardCount = 0;
  OnTribeInstGetOnlineReward(*this);
  UpdateToDB();
  return {reward};
}

std::optional<ProductStacks> TribeInst::GetVipDailyRewards(int vip) const {
  const VIPData* row = DataBank().GetVIPData(vip);
  if (!row) return std::nullopt;
  return ProductStacks{{CommonManager::TicketProductID, row->TicketCountDaily}};
}

bool TribeInst::ValidGetVipDailyRewards() const { return VIP > 0 && !CommonManager::IsToday(LastGatherTime()); }

// Marks today's reward for VIPs as claimed, and returns it. Returns nullopt if there is none to claim.
std::optional<ProductStacks> TribeInst::GetVipDailyRewards() {
  if (!ValidGetVipDailyRewards()) return std::nullopt;
  std::optional<ProductStacks> rewards = GetVipDailyRewards(VIP);
  if (!rewards) return std::nullopt;
  LastGatherTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  return rewards;
}

// Raises the tribe's VIP level, but never lowers it.
void TribeInst::PlusVIP(int new_vip) {
  if (VIP >= new_vip || !MyVIPData() || !DataBank().GetVIPData(new_vip)) return;
  const int old_vip = VIP;
  VIP = new_vip;
  ShareInfo::ShareAchievement(TribeInstID, ShareType::VIP, new_vip, new_vip);
  OnTribeInstPlusVIP(*this, old_vip, VIP);
}

// Counts purchased diamonds. Their total decides the VIP level, which may rise by several levels at once.
void TribeInst::AddToTotalPurchaseDiamond(int nums) {
  if (nums <= 0) return;
  TotalPuchaseDiamond = AddSaturating(TotalPuchaseDiamond, nums);
  const int old_vip = VIP;
  // Without a row for the present level, PlusVIP would do nothing, and the loop would never end.
  while (MyVIPData()) {
    const VIPData* next_level = DataBank().GetVIPData(AddSaturating(VIP, 1));
    if (!next_level || TotalPuchaseDiamond < next_level->MinDiamonds) break;
    PlusVIP(/*new_vip=*/next_level->VIP);
  }
  if (VIP > old_vip) OnTribeInstVIPUpgrade(*this);
  UpdateToDB();
}

int TribeInst::GetPaymentCountToday() {
  if (!CommonManager::IsToday(LastPaymentTime())) PaymentCountDaily = 0;
  return PaymentCountDaily;
}

void TribeInst::AddPaymentCount() {
  GetPaymentCountToday();  // resets the counter on a new day
  ++PaymentCount;
  ++PaymentCountDaily;
  LastPaymentTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
}

// Starts or extends the monthly card, which pays diamonds each day.
bool TribeInst::AddDiamondCard(int days) {
  const DateTime now = CommonManager::CurDateTime();
  const bool is_new = DiamondCardExpireTime() < now;
  if (is_new) BuyDimiandCardTimeOA = now.Midnight().ToOA();
  DiamondCardExpireTimeOA = (is_new ? now : DiamondCardExpireTime()).AddDays(days).ToOA();
  UpdateToDB();
  return true;
}

bool TribeInst::ValidMonthlyCardExpiration() const {
  return DiamondCardExpireTime() >= CommonManager::CurDateTime().Midnight();
}
bool TribeInst::AlreadyGetMonthlyCardDiamonds() const {
  return LastGetDailyDiamondTime() >= CommonManager::CurDateTime().Midnight();
}

bool TribeInst::GetMonthlyCardDiamonds() {
  if (!ValidMonthlyCardExpiration() || AlreadyGetMonthlyCardDiamonds()) return false;
  AddDiamond(CommonManager::MyCommonData().MonthlyCardDiamonds, DiamondEventType::MonthlyCard);
  LastGetDailyDiamondTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  return true;
}

ProductStacks TribeInst::UseGiftcard(int proto_id) {
  const GiftcardData* card = DataBank().GiftcardDB.Find(proto_id);
  if (proto_id <= 0 || !card) return {};
  AddStorage(card->StorageInstList(), DiamondEventType::UseGiftcard);
  UpdateToDB();
  return card->StorageInstList();
}

// Gives back the diamonds that the tribe has paid in its first grades to finish upgrades and buildings early.
int TribeInst::GetReturnDiamonds() {
  if (ReturnDiamonds <= 0 || Grade < GradeOfRefund) return 0;
  const int returned = ReturnDiamonds;
  ReturnDiamonds = 0;
  AddDiamond(returned, DiamondEventType::ReturnDiamonds);
  UpdateToDB();
  return returned;
}

int TribeInst::GetRemainOrderCount() {
  const VIPData* vip = MyVIPData();
  return vip ? AmountLeft(vip->MaxOrderCountDaily, GetOrderFinishCountToday()) : 0;
}
