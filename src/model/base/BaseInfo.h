#pragma once

#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

#include "model/base/BaseInst.h"

// The collection of all records of one kind. It has no instance: AvatarInfo::GetInst(id). A collection that does more
// when a record comes or goes has its own UpdateInst, RemoveInst or ClearAll, which calls the one of this base.
template <class Record>
class BaseInfo {
 public:
  static inline Event<Record&> OnDataInstUpdate;  // a record was published

  static Record* GetInst(int inst_id) {
    if (inst_id <= 0) return nullptr;
    const auto found = m_insts.find(inst_id);
    return found == m_insts.end() ? nullptr : found->second;
  }

  // Adds a record, and enters it among the children of its parents. Refuses a record that is deleted and an id that is
  // taken: records that are there already are changed in place. Publishes nothing.
  static bool UpdateInst(Record& inst);

  // With delete_db the record is marked deleted and published, even when it was not in the collection.
  static bool RemoveInst(Record& inst, bool delete_db);

  static void ClearAll();

  // An id for a record made on this device: FirstLocalID and the count of those made before.
  static constexpr int FirstLocalID = 900000000;
  static int GetNewInstID();
  static void SetLastInstID(int inst_id) { m_last_local_id = inst_id; }
  static int LastInstID() { return m_last_local_id; }

  static std::vector<Record*> All();  // in the order of their ids

 protected:
  // A record made on this device, to be filled, published and added.
  static Record* CreateNew(int proto_id, int tribe_inst_id);

 private:
  static inline std::unordered_map<int, RecordPtr<Record>> m_insts;
  static inline int m_last_local_id = 0;
};

// The base of the records of one kind: class AvatarInst : public RecordOf<AvatarInst, AvatarInfo, ...>.
template <class Record, class Info, RecordKind::Values kind>
class RecordOf : public BaseInst {
 public:
  using Collection = Info;
  static constexpr RecordKind MyKind = kind;

  RecordKind Kind() const final { return kind; }
  void UpdateToDB() final { BaseInfo<Record>::OnDataInstUpdate(static_cast<Record&>(*this)); }
};

template <class Record>
bool BaseInfo<Record>::UpdateInst(Record& inst) {
  if (inst.IsDelete || !m_insts.try_emplace(inst.ID, &inst).second) return false;
  inst.EnterCollection();
  inst.EnterParents();
  return true;
}

template <class Record>
bool BaseInfo<Record>::RemoveInst(Record& inst, bool delete_db) {
  if (delete_db) inst.IsDelete = true;
  const bool was_there = m_insts.contains(inst.ID);
  if (was_there) {
    inst.LeaveParents(delete_db);
    // The record of that id, which may be another than the one that names it.
    if (auto removed = m_insts.extract(inst.ID)) removed.mapped()->LeaveCollection();
  }
  if (delete_db) inst.DeleteFromDB();
  return was_there;
}

template <class Record>
void BaseInfo<Record>::ClearAll() {
  for (auto& [id, inst] : std::exchange(m_insts, {})) inst->LeaveCollection();
}

template <class Record>
std::vector<Record*> BaseInfo<Record>::All() {
  std::vector<Record*> all;
  for (const auto& [id, inst] : m_insts) all.push_back(inst);
  std::ranges::sort(all, {}, &Record::ID);
  return all;
}

template <class Record>
int BaseInfo<Record>::GetNewInstID() {
  do {
    ++m_last_local_id;
  } while (m_insts.contains(FirstLocalID + m_last_local_id));
  return FirstLocalID + m_last_local_id;
}

template <class Record>
Record* BaseInfo<Record>::CreateNew(int proto_id, int tribe_inst_id) {
  Record* inst = Create<Record>();
  inst->IsNew = true;
  inst->ID = GetNewInstID();
  inst->ProtoID = proto_id;
  inst->TribeInstID = tribe_inst_id;
  return inst;
}
