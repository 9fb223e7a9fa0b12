/*
 * Links records to their owners: a record finds its tribe and second parent by id and caches them,
 * while an owner keeps only its children's kinds and ids.
 */
#include "model/base/BaseInst.h"

#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInfo.h"

void BaseInst::DeleteFromDB() {
  IsDelete = true;
  UpdateToDB();
}

TribeInst* BaseInst::MyTribeInst() const {
  // A tribe is its own tribe. It is not cached in m_tribe, because it would then own itself.
  if (TribeInstID == ID && Kind() == RecordKind::TribeInst) return TribeInfo::GetInst(ID);
  return LookUpCached<TribeInst>(m_tribe, TribeInstID);
}

bool BaseInst::IsMine() const { return TribeInstID == AccountInfo::TribeInstID; }

bool BaseInst::UpdateObjectRelations(BaseInst& child) {
  if (!m_children) m_children = std::make_unique<RelationIndex>();
  m_children->Add(child.Kind(), child.ProtoID, child.ID);
  return true;
}

// Needs no ProtoID, which may have changed since the child was added, as in EquipInst::Evolution.
bool BaseInst::RemoveObjectRelations(BaseInst& child, bool) {
  if (m_children) m_children->Remove(child.Kind(), child.ID);
  return true;
}

std::array<BaseInst*, 2> BaseInst::Parents() const {
  // A tribe whose TribeInstID is its own ID would otherwise become its own child.
  if (Kind() == RecordKind::TribeInst) return {};
  return {MyTribeInst(), SecondParent()};
}

// An owner that can't be found at this moment is skipped, so owners must enter their collections
// before their children.
void BaseInst::EnterParents() {
  for (BaseInst* parent : Parents()) {
    if (parent) parent->UpdateObjectRelations(*this);
  }
}

void BaseInst::LeaveParents(bool delete_db) {
  for (BaseInst* parent : Parents()) {
    if (parent) parent->RemoveObjectRelations(*this, delete_db);
  }
}

// The next lookup finds the owners by id again.
void BaseInst::ReleaseRecords() {
  m_tribe = nullptr;
  m_second_parent = nullptr;
}
