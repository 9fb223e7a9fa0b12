#pragma once

#include <optional>
#include <string>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"

class FansInfo;
class FriendInfo;

// A friend: another tribe, with the id ProtoID. The owner of this record follows the friend and can send gifts.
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

// A fan: another tribe, with the id ProtoID. The fan follows the owner of this record and can send gifts.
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

  bool CanGetGift() const;  // whether the fan has sent a gift that the owner of this record has not taken yet
  std::optional<ProductStacks> GetGift();
  bool SendGift();  // notes that the fan has sent a gift; false if the fan has already sent one today
};

class FansInfo : public BaseInfo<FansInst> {
 public:
  static bool UpdateInst(FansInst& inst);  // replaces an older record of the same fan
  static FansInst* GenerateFansInst(int tribe_inst_id, int fans_tribe_inst_id);
};
