#pragma once

#include <optional>
#include <string>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"

class FansInfo;
class FriendInfo;

// Says that the tribe TribeInstID has made the tribe ProtoID its friend, and can send it gifts.
class FriendInst : public RecordOf<FriendInst, FriendInfo, RecordKind::FriendInst> {
 public:
  double CreateTimeOA = 0;
  std::string TheName;
  int TheGrade = 0;
  double LastSendGiftTimeOA = 0;

  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  DateTime LastSendGiftTime() const { return ToDate(LastSendGiftTimeOA); }
  TribeInst* LikeTribeInst() const;

  bool CanSendGift() const;  // each friend can be sent one gift a day
  bool SendGift();           // notes that a gift was sent; false if this friend has already got one today
};

class FriendInfo : public BaseInfo<FriendInst> {
 public:
  static bool RemoveInst(FriendInst& inst, bool delete_db);
  static FriendInst* GenerateFriendInst(int tribe_inst_id, int like_tribe_inst_id);
};

// Says that the tribe ProtoID is a fan of the tribe TribeInstID, and can send it gifts.
class FansInst : public RecordOf<FansInst, FansInfo, RecordKind::FansInst> {
 public:
  double CreateTimeOA = 0;
  double LastSendGiftTimeOA = 0;
  double LastGetGiftTimeOA = 0;
  std::string TheName;
  int TheGrade = 0;

  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  DateTime LastSendGiftTime() const { return ToDate(LastSendGiftTimeOA); }
  DateTime LastGetGiftTime() const { return ToDate(LastGetGiftTimeOA); }
  TribeInst* FansTribeInst() const;

  bool CanGetGift() const;  // whether a gift from the fan waits to be collected
  std::optional<ProductStacks> GetGift();
  bool SendGift();  // notes that the fan has sent a gift; false if the fan has already sent one today
};

class FansInfo : public BaseInfo<FansInst> {
 public:
  static bool UpdateInst(FansInst& inst);
  static FansInst* GenerateFansInst(int tribe_inst_id, int fans_tribe_inst_id);
};
