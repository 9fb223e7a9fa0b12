#include <algorithm>

#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/social/FriendInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

// Friends, fans and the gifts between them. Each friend can be sent one gift a day.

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

// How many gifts from fans the tribe has accepted today. The first call on a new day resets the counter.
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

namespace {

// Sends today's gift to a friend, and counts it. Returns false if the friend has already got a gift today.
bool SendGift(TribeInst& tribe, FriendInst& receiver) {
  if (!receiver.SendGift()) return false;
  ++tribe.SendGiftCountDaily;
  tribe.LastSendGiftTimeOA = CommonManager::CurDateTimeOA();
  return true;
}

// Sends gifts to all friends who have not got one today, but at most `max_gifts`. Returns whether a gift was sent.
bool SendGiftsToAllFriends(TribeInst& tribe, int max_gifts) {
  int sent_gifts = 0;
  for (FriendInst* each : tribe.FriendInstList()) {
    if (sent_gifts == max_gifts) break;
    if (!SendGift(tribe, *each)) continue;
    ++sent_gifts;
    // Null means that the player sends all gifts at once.
    TribeInst::OnTribeInstSendGiftToFriends(nullptr, /*success=*/true, each->ProtoID);
  }
  const bool is_any_sent = sent_gifts > 0;
  TribeInst::OnTribeInstSendGiftToAllFriends(tribe, is_any_sent);
  return is_any_sent;
}

// Takes the gift of a fan, and counts it. Returns nullopt if the fan has sent no new gift.
std::optional<ProductStacks> TakeGift(TribeInst& tribe, FansInst& sender) {
  const std::optional<ProductStacks> gift = sender.GetGift();
  if (gift) {
    ++tribe.GetGiftCountDaily;
    tribe.LastGetGiftTimeOA = CommonManager::CurDateTimeOA();
  }
  return gift;
}

// Takes the gifts of all fans, but at most `max_gifts`. Returns what they contained, or nullopt if the tribe has no
// fans.
std::optional<ProductStacks> TakeGiftsOfAllFans(TribeInst& tribe, int max_gifts) {
  const std::vector<FansInst*> fans = tribe.FansInstList();
  std::optional<ProductStacks> contents;
  if (!fans.empty()) contents.emplace();
  int taken_gifts = 0;
  for (FansInst* each : fans) {
    if (taken_gifts == max_gifts) break;
    const std::optional<ProductStacks> gift = TakeGift(tribe, *each);
    if (!gift) continue;
    ++taken_gifts;
    contents->insert(contents->end(), gift->begin(), gift->end());
    contents = CommonManager::ConvertStorageListToDict(*contents);  // adds up the counts of equal products
    // Listeners get the goods of all gifts so far, not only of this one.
    TribeInst::OnTribeInstGetGiftFromFans(nullptr, contents, each->ProtoID);
  }
  TribeInst::OnTribeInstGetGiftFromAllFans(tribe, contents);
  return contents;
}

}  // namespace

// Sends a gift to one friend, or with the id 0 to as many friends as the daily limit allows. Returns whether a gift was
// sent.
bool TribeInst::SendGiftToFriends(int tribe_inst_id) {
  const int max_gifts = GetRemainSendGiftCountToday();
  if (max_gifts <= 0) return false;
  bool is_sent = false;
  if (tribe_inst_id > 0) {
    FriendInst* receiver = GetFriendInst(tribe_inst_id);
    if (!receiver) return false;
    is_sent = SendGift(*this, *receiver);
    OnTribeInstSendGiftToFriends(this, is_sent, /*friend_tribe_id=*/receiver->ProtoID);
  } else {
    is_sent = SendGiftsToAllFriends(*this, max_gifts);  // also raises the events
  }
  if (is_sent) UpdateToDB();
  return is_sent;
}

// Takes the gift of one fan, or with the id 0 the gifts of as many fans as the daily limit allows. Returns what the
// gifts contained.
std::optional<ProductStacks> TribeInst::GetGiftFromFans(int tribe_inst_id) {
  const int max_gifts = GetRemainGetGiftCountToday();
  if (max_gifts <= 0) return std::nullopt;
  std::optional<ProductStacks> contents;
  if (tribe_inst_id > 0) {
    FansInst* sender = GetFansInst(tribe_inst_id);
    if (!sender) return std::nullopt;
    contents = TakeGift(*this, *sender);
    OnTribeInstGetGiftFromFans(this, contents, sender->ProtoID);
  } else {
    contents = TakeGiftsOfAllFans(*this, max_gifts);
  }
  if (contents) UpdateToDB();
  return contents;
}

void TribeInst::SyncSNSTime(FriendListType ftype) {
  const double now = CommonManager::CurDateTimeOA();
  if (ftype == FriendListType::FriendList) LastCheckFriendsTimeOA = now;
  if (ftype == FriendListType::FansList) LastCheckFansTimeOA = now;
  if (ftype == FriendListType::SNS) LastCheckSNSTimeOA = now;
  UpdateToDB();
}
