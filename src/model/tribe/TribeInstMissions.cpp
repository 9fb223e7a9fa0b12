#include "model/tribe/TribeInst.h"

bool TribeInst::UpdateObjectRelations(BaseInst& child) { return BaseInst::UpdateObjectRelations(child); }

bool TribeInst::RemoveObjectRelations(BaseInst& child, bool delete_db) {
  return BaseInst::RemoveObjectRelations(child, delete_db);
}
