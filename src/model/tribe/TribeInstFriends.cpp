#include <algorithm>

#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/social/FriendInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

// Friends, fans and the gifts between them. Each friend can be sent one gift a day. The VIP level limits all gifts of a
// day.

FriendInst* TribeInst::GetFriendInst(int tribe_inst_id) const {
  return GetRelateObjByProtoID<FriendInst>(tribe_inst_id);
}
FansInst* TribeInst::GetFansInst(int tribe_inst_id) const { return GetRelateObjByProtoID<FansInst>(tribe_inst_id); }
bool TribeInst::IsMyFriend(int tribe_inst_id) const { return GetFriendInst(tribe_inst_id) != nullptr; }

int TribeInst::GetMaxFriendCount() const {
  const VIPData* vip = MyVIPData();
  return vip ? vip->MaxFriendCount : 10;
}

FriendInst* TribeInst::AddFriend(int to_tribe_inst_id) {
  const int count = static_cast<int>(FriendInstList().size());
  if (count >= GetMaxFriendCount() || IsMyFriend(to_tribe_inst_id)) return nullptr;
  return FriendInfo::GenerateFriendInst(TribeInstID, to_tribe_inst_id);
}

bool TribeInst::RemoveFriend(int to_tribe_inst_id) {
  FriendInst* friend_inst = GetFriendInst(to_tribe_inst_id);
  if (!friend_inst) return false;
  FriendInfo::RemoveInst(*friend_inst, /*delete_db=*/true);
  return true;
}

void TribeInst::RemoveFansInst(int tribe_inst_id, bool delete_db) {
  if (FansInst* fan = GetFansInst(tribe_inst_id)) FansInfo::RemoveInst(*fan, delete_db);
}

// How many gifts the tribe has sent today. The first call on a new day resets the counter.
int TribeInst::GetSendGiftCountToday() {
  if (SendGiftCountDaily != 0 && !CommonManager::IsToday(LastSendGiftTime())) {
    SendGiftCountDaily = 0;
    UpdateToDB();
  }
  return SendGiftCountDaily;
}

// How many gifts of fans the tribe has taken today. The first call on a new day resets the counter.
int TribeInst::GetGetGiftCountToday() {
  if (GetGiftCountDaily != 0 && !CommonManager::IsToday(LastGetGiftTime())) {
    GetGiftCountDaily = 0;
    UpdateToDB();
  }
  return GetGiftCountDaily;
}

int TribeInst::GetRemainSendGiftCountToday() {
  const VIPData* vip = MyVIPData();
  return vip ? AmountLeft(vip->SendGiftsDaily, GetSendGiftCountToday()) : 0;
}

int TribeInst::GetRemainGetGiftCountToday() {
  const VIPData* vip = MyVIPData();
  return vip ? AmountLeft(vip->ReceiveGiftsDaily, GetGetGiftCountToday()) : 0;
}

// Sends a gift to one friend, or with the id 0 to as many friends as the daily limit allows. Returns whether a gift was
// sent.
bool TribeInst::SendGiftToFriends(int tribe_inst_id) {
  int left = GetRemainSendGiftCountToday();
  if (left <= 0) return false;
  const auto send = [this](FriendInst& to) {
    if (!to.SendGift()) return false;
    ++SendGiftCountDaily;
    LastSendGiftTimeOA = CommonManager::CurDateTimeOA();
    return true;
  };
  bool is_sent = false;
  if (tribe_inst_id > 0) {
    FriendInst* to = GetFriendInst(tribe_inst_id);
    if (!to) return false;
    is_sent = send(*to);
    OnTribeInstSendGiftToFriends(this, is_sent, to->ProtoID);
  } else {
    for (FriendInst* to : FriendInstList()) {
      if (!send(*to)) continue;
      is_sent = true;
      OnTribeInstSendGiftToFriends(nullptr, true, to->ProtoID);
      if (--left == 0) break;
    }
    OnTribeInstSendGiftToAllFriends(*this, is_sent);
  }
  if (is_sent) UpdateToDB();
  return is_sent;
}

// Takes the gift of one fan, or with the id 0 the gifts of as many fans as the daily limit allows. Returns what the
// gifts contained.
std::optional<ProductStacks> TribeInst::GetGiftFromFans(int tribe_inst_id) {
  int left = GetRemainGetGiftCountToday();
  if (left <= 0) return std::nullopt;
  const auto take = [this](FansInst& from) {
    const std::optional<ProductStacks> gift = from.GetGift();
    if (gift) {
      ++GetGiftCountDaily;
      LastGetGiftTimeOA = CommonManager::CurDateTimeOA();
    }
    return gift;
  };
  std::optional<ProductStacks> products;
  if (tribe_inst_id > 0) {
    FansInst* from = GetFansInst(tribe_inst_id);
    if (!from) return std::nullopt;
    products = take(*from);
    OnTribeInstGetGiftFromFans(this, products, from->ProtoID);
  } else {
    for (FansInst* from : FansInstList()) {
      if (!products) products.emplace();
      const std::optional<ProductStacks> gift = take(*from);
      if (!gift) continue;
      products->insert(products->end(), gift->begin(), gift->end());
      products = CommonManager::ConvertStorageListToDict(*products);
      OnTribeInstGetGiftFromFans(nullptr, products, from->ProtoID);
      if (--left == 0) break;
    }
    OnTribeInstGetGiftFromAllFans(*this, products);
  }
  if (products) UpdateToDB();
  return products;
}

void TribeInst::SyncSNSTime(FriendListType ftype) {
  const double now = CommonManager::CurDateTimeOA();
  if (ftype == FriendListType::FriendList) LastCheckFriendsTimeOA = now;
  if (ftype == FriendListType::FansList) LastCheckFansTimeOA = now;
  if (ftype == FriendListType::SNS) LastCheckSNSTimeOA = now;
  UpdateToDB();
}
