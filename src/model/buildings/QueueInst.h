#pragma once

#include "model/base/BaseInfo.h"

class BuildingInst;
class QueueInfo;

// One entry of a factory's production queue: a product (ProtoID) and the units of it that are still to be made.
class QueueInst : public RecordOf<QueueInst, QueueInfo, RecordKind::QueueInst> {
 public:
  int BuildingInstID = 0;
  int Count = 0;
  bool IsProducing = false;

  BuildingInst* MyBuildingInst() const;
  BaseInst* SecondParent() const override;
  bool MinusCount(int count);
};

class QueueInfo : public BaseInfo<QueueInst> {};
