#pragma once

#include "model/base/BaseInfo.h"

class BuildingInst;
class QueueInfo;

// One slot of a factory's production queue: a product (ProtoID), and how many units of it are still to be produced.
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
