#pragma once

#include <array>
#include <memory>
#include <vector>

#include "model/base/RecordKind.h"
#include "model/base/RecordPtr.h"
#include "model/base/RelationIndex.h"
#include "platform/base/DateTime.h"
#include "platform/base/Event.h"

class TribeInst;

// A record: usually the client's copy of one object that the servers store, such as an avatar. After changing it, call
// UpdateToDB to notify the listeners.
class BaseInst : public RefCounted {
 public:
  int ID = 0;
  int ProtoID = 0;      // for example, the id of a building's row in the table of buildings
  int TribeInstID = 0;  // id of the tribe that owns the record
  int Type = 0;
  int State = 0;
  bool IsDelete = false;
  bool IsNew = false;     // true if the client itself has created this record
  bool IsLocal = true;    // true as long as no server has sent this record
  bool Permanent = true;  // false if the record is needed only for a while, such as for a preview or one battle

  virtual RecordKind Kind() const = 0;
  virtual void UpdateToDB() = 0;  // despite its name, only raises OnDataInstUpdate: the device has no database
  void DeleteFromDB();            // sets IsDelete and raises OnDataInstUpdate one last time

  TribeInst* MyTribeInst() const;
  bool IsMine() const;  // true if the record belongs to the player's tribe

  // Records are children of their tribe, if they have one. Some have a second parent: for example the avatar that wears
  // a piece of equipment, or the task of a box.
  virtual BaseInst* SecondParent() const { return nullptr; }

  // Add `child` to the children of this record, or remove it from them. `delete_db` has no effect.
  virtual bool UpdateObjectRelations(BaseInst& child);
  virtual bool RemoveObjectRelations(BaseInst& child, bool delete_db);

  // The children of the type Record, in the order in which they were added.
  template <class Record>
  std::vector<Record*> GetRelateObjList() const;
  template <class Record>
  std::vector<Record*> GetRelateObjListByProtoID(int proto_id) const;
  template <class Record>
  Record* GetRelateObjByProtoID(int proto_id) const;  // the first child that was added with this ProtoID, or null
  template <class Record>
  std::vector<int> GetRelateObjIDListNoCache() const;
  template <class Record>
  bool CanLoadInCache() const;  // despite its name, returns whether this record has children of the type Record

  // Calls visit(child) for each child of the type Record. `visit` may remove children but not add any.
  template <class Record, class Visitor>
  void ForEachChild(Visitor&& visit) const;
  // Returns the first child of the type Record for which condition(child) is true, or null.
  template <class Record, class Condition>
  Record* FindChild(Condition&& condition) const;

  // Removes all children of the type Record. With `delete_db`, also marks them as deleted (IsDelete).
  template <class Record>
  void ClearRelateObjList(bool delete_db);

 protected:
  BaseInst() = default;
  void ReleaseRecords() override;
  void ForgetChildren() { m_children.reset(); }  // does not delete the child records

  // Some records have a second owner in addition to their tribe, such as the avatar that wears a piece of equipment.
  // Finds this owner by its id, and caches it.
  template <class Record>
  Record* LookUpOwner(int inst_id) const {
    return LookUpCached<Record>(m_second_parent, inst_id);
  }

 private:
  using Visit = RelationIndex::Visit;

  template <class Record>
  friend class BaseInfo;
  // The record's tribe, and its second parent: for a stack of goods, the building that contains it. Either may be null.
  std::array<BaseInst*, 2> Parents() const;
  void EnterParents();
  void LeaveParents(bool delete_db);

  // Finds a record by its id, and stores it in `cache`. A cached record is returned even after it was removed from its
  // collection.
  template <class Record>
  static Record* LookUpCached(RecordPtr<BaseInst>& cache, int inst_id) {
    if (!cache || cache->ID != inst_id) cache = Record::Collection::GetInst(inst_id);
    return static_cast<Record*>(static_cast<BaseInst*>(cache));
  }

  mutable RecordPtr<BaseInst> m_tribe;          // cached by MyTribeInst
  mutable RecordPtr<BaseInst> m_second_parent;  // cached by LookUpOwner
  std::unique_ptr<RelationIndex> m_children;    // null until the first child is added
};

// Converts a date field of a record, such as CreateTimeOA, to a DateTime. These fields contain the number of days since
// 30 December 1899.
inline DateTime ToDate(double days) { return DateTime::FromOA(days).value_or(DateTime()); }

template <class Record>
bool BaseInst::CanLoadInCache() const {
  return m_children && m_children->Count(Record::MyKind) > 0;
}

template <class Record, class Condition>
Record* BaseInst::FindChild(Condition&& condition) const {
  if (!m_children) return nullptr;
  Record* match = nullptr;
  m_children->ForEach(Record::MyKind, [&](int child_id) {
    Record* child = Record::Collection::GetInst(child_id);
    if (child && condition(*child)) match = child;
    return match ? Visit::Stop : Visit::Continue;
  });
  return match;
}

template <class Record, class Visitor>
void BaseInst::ForEachChild(Visitor&& visit) const {
  FindChild<Record>([&](Record& child) {
    visit(child);
    return false;  // continues with the next child
  });
}

template <class Record>
std::vector<Record*> BaseInst::GetRelateObjList() const {
  std::vector<Record*> children;
  if (m_children) children.reserve(m_children->Count(Record::MyKind));
  ForEachChild<Record>([&](Record& child) { children.push_back(&child); });
  return children;
}

// Returns the children of the type Record that were added with this ProtoID.
template <class Record>
std::vector<Record*> BaseInst::GetRelateObjListByProtoID(int proto_id) const {
  std::vector<Record*> children;
  if (!m_children) return children;
  children.reserve(m_children->Count(Record::MyKind, proto_id));
  m_children->ForEach(Record::MyKind, proto_id, [&](int child_id) {
    Record* child = Record::Collection::GetInst(child_id);  // null if the child is no longer in its collection
    if (child) children.push_back(child);
    return Visit::Continue;
  });
  return children;
}

template <class Record>
Record* BaseInst::GetRelateObjByProtoID(int proto_id) const {
  if (!m_children) return nullptr;
  Record* first = nullptr;
  m_children->ForEach(Record::MyKind, proto_id, [&](int child_id) {
    first = Record::Collection::GetInst(child_id);  // null if the child is no longer in its collection
    return first ? Visit::Stop : Visit::Continue;
  });
  return first;
}

// Returns the ids of this record's children of the type Record. For example, an avatar's pieces of equipment are its
// children of the type EquipInst.
template <class Record>
std::vector<int> BaseInst::GetRelateObjIDListNoCache() const {
  std::vector<int> ids;
  if (!m_children) return ids;  // this record has no children
  ids.reserve(m_children->Count(Record::MyKind));
  m_children->ForEach(Record::MyKind, [&](int child_id) {
    ids.push_back(child_id);
    return Visit::Continue;
  });
  return ids;
}

template <class Record>
void BaseInst::ClearRelateObjList(bool delete_db) {
  for (const int id : GetRelateObjIDListNoCache<Record>()) {
    if (Record* child = Record::Collection::GetInst(id)) Record::Collection::RemoveInst(*child, delete_db);
  }
}
