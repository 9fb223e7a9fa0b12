#pragma once

#include "model/base/BaseInfo.h"

class BuildingInst;
class StorageInfo;
struct ProductData;

ENUM(StorageType, None = 0, Building = 1, ProduceSlot = 2)

// The record of one stack of goods (ProtoID) in a building. For a mere amount, such as a price, use ProductStack.
class StorageInst : public RecordOf<StorageInst, StorageInfo, RecordKind::StorageInst> {
 public:
  int BuildingInstID = 0;
  int Count = 0;
  int Rate = 0;              // if the stack is a possible reward: its chance in percent
  bool InSlot = false;       // the stack is removed from its collection when its count reaches 0
  bool IsProducing = false;  // has no effect; the products that a factory is making are in its queue (QueueInst)

  // TribeInst::TakeGains reports what the tribe has gained since the last report, and then resets these three fields.
  int UnreportedGain = 0;         // goods that were added since the last TakeGains, without refunds
  int ChangeByServers = 0;        // sum of the servers' changes while IsChangedLocally is set; see TakeChangeByServer
  bool IsChangedLocally = false;  // the client has changed the count since the last TakeGains

  const ProductData* MyData() const;
  StorageType MyType() const { return StorageType(Type); }
  BuildingInst* MyBuildingInst() const;
  BaseInst* SecondParent() const override;

  // AddCount and MinusCount do nothing to a stack of money, because only servers change its count.
  void AddCount(int count);
  void MinusCount(int count);
  void SetCount(int count);
  void TakeChangeByServer(int change);
};

class StorageInfo : public BaseInfo<StorageInst> {
 public:
  static bool UpdateInst(StorageInst& inst);
};
