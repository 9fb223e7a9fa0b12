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

  // TribeInst::TakeGains returns the tribe's gain: UnreportedGain, plus ChangeByServers if that is positive.
  int UnreportedGain = 0;
  int ChangeByServers = 0;        // the sum of the values passed to TakeChangeByServer while IsChangedLocally was true
  bool IsChangedLocally = false;  // the client itself has changed Count since the last call of TakeGains

  const ProductData* MyData() const;
  StorageType MyType() const { return StorageType(Type); }
  BuildingInst* MyBuildingInst() const;
  BaseInst* SecondParent() const override;

  // AddCount and MinusCount do nothing to a stack of money, because only servers change the amount of money.
  void AddCount(int count);
  void MinusCount(int count);
  void SetCount(int count);
  void TakeChangeByServer(int change);
};

class StorageInfo : public BaseInfo<StorageInst> {
 public:
  static bool UpdateInst(StorageInst& inst);
};
