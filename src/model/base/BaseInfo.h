#pragma once

#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

#include "model/base/BaseInst.h"

// The collection of all records of one kind. For example, AvatarInfo::GetInst(id) finds an avatar by its id.
template <class Record>
class BaseInfo {
 public:
  static inline Event<Record&> OnDataInstUpdate;  // a record has changed; raised by its UpdateToDB

  static Record* GetInst(int inst_id) {
    if (inst_id <= 0) return nullptr;
    const auto found = m_insts.find(inst_id);
    return found == m_insts.end() ? nullptr : found->second;
  }

  // Adds a record to the collection. Returns false if the record is deleted, or if the collection already has its id.
  static bool UpdateInst(Record& inst);

  static bool RemoveInst(Record& inst, bool delete_db);

  static void ClearAll();

  // Records that the client creates with CreateNew have ids above this number. Records from servers have lower ids.
  static constexpr int FirstLocalID = 900000000;
  static int GetNewInstID();  // returns the next id that no record of this kind has
  static void SetLastInstID(int inst_id) { m_last_local_id = inst_id; }
  static int LastInstID() { return m_last_local_id; }

  static std::vector<Record*> All();  // sorted by id

 protected:
  // Creates a record with a new id, but does not add it to the collection. The caller fills in the record, and usually
  // adds it to the collection with UpdateInst.
  static Record* CreateNew(int proto_id, int tribe_inst_id);

 private:
  static void RemoveFromCollection(int id);

  static inline std::unordered_map<int, RecordPtr<Record>> m_insts;
  static inline int m_last_local_id = 0;  // the last id that GetNewInstID has returned, minus FirstLocalID
};

// Base class of all records of one kind. For example, AvatarInst derives from RecordOf<AvatarInst, AvatarInfo,
// RecordKind::AvatarInst>.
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

// Removes a record from the collection and from its parents. With `delete_db`, also marks it as deleted and notifies
// the listeners. Returns false if it was not in the collection.
template <class Record>
bool BaseInfo<Record>::RemoveInst(Record& inst, bool delete_db) {
  if (delete_db) inst.IsDelete = true;
  const bool was_in_collection = m_insts.contains(inst.ID);
  if (was_in_collection) {
    inst.LeaveParents(delete_db);
    RemoveFromCollection(inst.ID);
  }
  if (delete_db) inst.DeleteFromDB();  // despite its name, notifies the listeners that the record is deleted
  return was_in_collection;
}

template <class Record>
void BaseInfo<Record>::RemoveFromCollection(int id) {
  if (auto removed = m_insts.extract(id)) removed.mapped()->LeaveCollection();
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
