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

// One piece of the state that the servers keep: a tribe, an avatar, a stack of goods ... Create<AvatarInst>() makes a
// record; it lives in the collection of its kind and is changed in place and then published with UpdateToDB.
class BaseInst : public RefCounted {
 public:
  int ID = 0;
  int ProtoID = 0;      // the row that describes it
  int TribeInstID = 0;  // the tribe that owns it
  int Type = 0;
  int State = 0;
  bool IsDelete = false;
  bool IsNew = false;     // made on this device
  bool IsLocal = true;    // not confirmed by the server yet
  bool Permanent = true;  // false for previews and for the fighters of one battle

  virtual RecordKind Kind() const = 0;
  virtual void UpdateToDB() = 0;
  void DeleteFromDB();  // marks it deleted and publishes it one last time

  TribeInst* MyTribeInst() const;
  bool IsMine() const;  // it belongs to the player's tribe

  // Every record is a child of its tribe. Some are a child of another record, too: a piece of equipment of its wearer,
  // a box of its task.
  virtual BaseInst* SecondParent() const { return nullptr; }

  // A record lists its children by id, in the order in which they came. The collections call these two.
  virtual bool UpdateObjectRelations(BaseInst& child);
  virtual bool RemoveObjectRelations(BaseInst& child, bool delete_db);

  // Children that have left their collection are passed over.
  template <class Record>
  std::vector<Record*> GetRelateObjList() const;
  template <class Record>
  std::vector<Record*> GetRelateObjListByProtoID(int proto_id) const;
  template <class Record>
  Record* GetRelateObjByProtoID(int proto_id) const;  // the first of them
  template <class Record>
  std::vector<int> GetRelateObjIDListNoCache() const;  // also those that have left
  template <class Record>
  bool CanLoadInCache() const;  // a child of that kind is listed

  // visit(child) for each; it may remove children but not add any.
  template <class Record, class Visitor>
  void ForEachChild(Visitor&& visit) const;
  // The first for which condition(child) is true.
  template <class Record, class Condition>
  Record* FindChild(Condition&& condition) const;

  // Removes the children from their collection.
  template <class Record>
  void ClearRelateObjList(bool delete_db);

 protected:
  BaseInst() = default;
  void ReleaseRecords() override;
  void ForgetChildren() { m_children.reset(); }  // they stay in their collections

  // The one record besides its tribe that this one belongs to.
  template <class Record>
  Record* LookUpOwner(int inst_id) const {
    return LookUpOnce<Record>(m_owner, inst_id);
  }

 private:
  template <class Record>
  friend class BaseInfo;
  std::array<BaseInst*, 2> Parents() const;  // null for none
  void EnterParents();
  void LeaveParents(bool delete_db);

  // The record of that id. Once found it is kept, and still answered after it has left its collection.
  template <class Record>
  static Record* LookUpOnce(RecordPtr<BaseInst>& kept, int inst_id) {
    if (!kept || kept->ID != inst_id) kept = Record::Collection::GetInst(inst_id);
    return static_cast<Record*>(static_cast<BaseInst*>(kept));
  }

  mutable RecordPtr<BaseInst> m_tribe_inst;
  mutable RecordPtr<BaseInst> m_owner;
  std::unique_ptr<RelationIndex> m_children;  // made with the first child
};

// What a record keeps as a date is a count of days; see DateTime::ToOA.
inline DateTime ToDate(double days) { return DateTime::FromOA(days).value_or(DateTime()); }

template <class Record>
bool BaseInst::CanLoadInCache() const {
  return m_children && m_children->Count(Record::MyKind) > 0;
}

template <class Record, class Condition>
Record* BaseInst::FindChild(Condition&& condition) const {
  Record* match = nullptr;
  if (m_children) {
    m_children->ForEach(Record::MyKind, [&](int id) {
      Record* child = Record::Collection::GetInst(id);
      if (child && condition(*child)) match = child;
      return match == nullptr;
    });
  }
  return match;
}

template <class Record, class Visitor>
void BaseInst::ForEachChild(Visitor&& visit) const {
  FindChild<Record>([&](Record& child) {
    visit(child);
    return false;
  });
}

template <class Record>
std::vector<Record*> BaseInst::GetRelateObjList() const {
  std::vector<Record*> children;
  if (m_children) children.reserve(m_children->Count(Record::MyKind));
  ForEachChild<Record>([&](Record& child) { children.push_back(&child); });
  return children;
}

template <class Record>
std::vector<Record*> BaseInst::GetRelateObjListByProtoID(int proto_id) const {
  std::vector<Record*> children;
  if (!m_children) return children;
  children.reserve(m_children->Count(Record::MyKind, proto_id));
  m_children->ForEach(Record::MyKind, proto_id, [&](int id) {
    if (Record* child = Record::Collection::GetInst(id)) children.push_back(child);
    return true;
  });
  return children;
}

template <class Record>
Record* BaseInst::GetRelateObjByProtoID(int proto_id) const {
  Record* first = nullptr;
  if (m_children) {
    m_children->ForEach(Record::MyKind, proto_id, [&](int id) {
      first = Record::Collection::GetInst(id);
      return first == nullptr;
    });
  }
  return first;
}

template <class Record>
std::vector<int> BaseInst::GetRelateObjIDListNoCache() const {
  std::vector<int> ids;
  if (!m_children) return ids;
  ids.reserve(m_children->Count(Record::MyKind));
  m_children->ForEach(Record::MyKind, [&](int id) {
    ids.push_back(id);
    return true;
  });
  return ids;
}

template <class Record>
void BaseInst::ClearRelateObjList(bool delete_db) {
  for (const int id : GetRelateObjIDListNoCache<Record>()) {
    if (Record* child = Record::Collection::GetInst(id)) Record::Collection::RemoveInst(*child, delete_db);
  }
}
