#pragma once

#include "model/base/BaseInfo.h"

class BuildingInst;
class StorageInfo;
struct ProductData;

ENUM(StorageType, None = 0, Building = 1, ProduceSlot = 2)

// The record of one stack of goods, usually in a building. ProtoID is the id of the product. For a mere amount of a
// product, such as a price, use ProductStack.
class StorageInst : public RecordOf<StorageInst, StorageInfo, RecordKind::StorageInst> {
 public:
  int BuildingInstID = 0;
  int Count = 0;
  int Rate = 0;  // if the stack is a possible reward: its chance in percent
  // True if the stack fills a slot of its building. Such a stack is removed when its count reaches 0.
  bool InSlot = false;
  // Servers send this value, but the client does not use it. What a factory is making is in its queue (QueueInst).
  bool IsProducing = false;

  // Missions count the goods that the tribe gains. The next three fields keep track of these gains until
  // TribeInst::TakeGains returns them and resets the fields.
  int UnreportedGain = 0;  // goods that the tribe has gained since the last call of TakeGains
  // The sum of the servers' changes after a change by the client: 2 if they add 5 and take 3. Counts if it is positive.
  int ChangeByServers = 0;
  bool IsChangedLocally = false;  // the client itself has changed Count since the last call of TakeGains

  const ProductData* MyData() const;
  StorageType MyType() const { return StorageType(Type); }
  BuildingInst* MyBuildingInst() const;
  BaseInst* SecondParent() const override;

  // AddCount and MinusCount do nothing to a stack of money, because only servers change the amount of money. The
  // sandbox server uses SetCount for that.
  void AddCount(int count);
  void MinusCount(int count);
  void SetCount(int count);
  void TakeChangeByServer(int change);
};

class StorageInfo : public BaseInfo<StorageInst> {
 public:
  static bool UpdateInst(StorageInst& inst);
};
