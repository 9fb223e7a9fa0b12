#pragma once

#include "model/base/BaseInfo.h"

class BuildingInst;
class StorageInfo;
struct ProductData;

ENUM(StorageType, None = 0, Building = 1, ProduceSlot = 2)

// One stack of a product (ProtoID) in the storage of a building. What only names an amount is a ProductStack.
class StorageInst : public RecordOf<StorageInst, StorageInfo, RecordKind::StorageInst> {
 public:
  int BuildingInstID = 0;
  int Count = 0;
  int Rate = 0;
  bool InSlot = false;  // leaves its collection when its count runs out
  bool IsProducing = false;

  // Since the tribe last told its gains: what has come to it, and by how much the servers have moved it once the model
  // had booked ahead of them.
  int UntoldGain = 0, Drift = 0;
  bool HasLocalChange = false;

  const ProductData* MyData() const;
  StorageType MyType() const { return StorageType(Type); }
  BuildingInst* MyBuildingInst() const;
  BaseInst* SecondParent() const override;

  // Money does not change with these two: the server sends its count.
  void AddCount(int count);
  void MinusCount(int count);
  void SetCount(int count);
  void TakeChangeByServer(int change);
};

class StorageInfo : public BaseInfo<StorageInst> {
 public:
  static bool UpdateInst(StorageInst& inst);
};
