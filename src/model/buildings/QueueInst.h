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
  bool MinusCount(int count);

 protected:
  void ReleaseRecords() override {
    BaseInst::ReleaseRecords();
    m_bulding_inst = nullptr;
  }

 private:
  mutable Held<BuildingInst> m_bulding_inst;
};

class QueueInfo : public BaseInfo<QueueInst> {
 public:
  static bool UpdateInst(QueueInst& inst);
  static bool RemoveInst(QueueInst& inst, bool delete_db);
};
