#include "model/base/RecordPtr.h"

#include <cassert>
#include <thread>
#include <vector>

#include "platform/base/LiveCounts.h"

namespace {

// Checks in debug builds that all records are used on one thread, because their reference counts are not atomic.
void AssertFrameThread() {
#ifndef NDEBUG
  static const std::thread::id frame_thread = std::this_thread::get_id();
  assert(std::this_thread::get_id() == frame_thread);
#endif
}

// The records that may have lost their last owner in this frame. The list is never destroyed, because the static
// collections still release records into it while the program ends.
std::vector<RefCounted*>& RecordsToCheck() {
  static auto& records = *new std::vector<RefCounted*>;
  return records;
}

}  // namespace

RefCounted::RefCounted() { ++LiveCounts::Records; }

RefCounted::~RefCounted() { --LiveCounts::Records; }

void RefCounted::AddOwner() {
  AssertFrameThread();
  ++m_owner_count;
}

void RefCounted::RemoveOwner() {
  AssertFrameThread();
  if (--m_owner_count == 0) CheckAfterFrame();
}

void RefCounted::LeaveCollection() {
  m_is_in_collection = false;
  m_has_left_collection = true;
  CheckAfterFrame();
}

void RefCounted::CheckAfterFrame() {
  if (m_is_checked_after_frame) return;
  m_is_checked_after_frame = true;
  RecordsToCheck().push_back(this);
}

// Called at the end of the frame for each record that may have lost its last owner.
void RefCounted::DeleteIfUnowned(RefCounted* record) {
  const bool is_removed = record->m_has_left_collection && !record->m_is_in_collection;
  record->m_has_left_collection = false;
  if (is_removed) record->ReleaseRecords();  // otherwise two removed records that own each other would stay forever
  record->m_is_checked_after_frame = false;
  if (record->m_owner_count == 0) delete record;
}

// Deletes the records that no longer have an owner. Runs at the end of each frame, so that plain pointers to records
// stay valid until then.
void FreeRecords() {
  std::vector<RefCounted*>& records = RecordsToCheck();
  // By index, because the list can grow in the loop: a deleted record may have been the last owner of another record,
  // which is then appended to the list.
  for (std::size_t i = 0; i < records.size(); ++i) RefCounted::DeleteIfUnowned(records[i]);
  records.clear();
}
