#include "model/base/RecordPtr.h"

#include <cassert>
#include <thread>
#include <vector>

#include "platform/base/LiveCounts.h"

namespace {

void AssertFrameThread() {
#ifndef NDEBUG
  static const std::thread::id frame_thread = std::this_thread::get_id();
  assert(std::this_thread::get_id() == frame_thread);
#endif
}

// Never destroyed, since the collections let go of their records when the program ends.
std::vector<RefCounted*>& Waiting() {
  static auto& waiting = *new std::vector<RefCounted*>;
  return waiting;
}

}  // namespace

RefCounted::RefCounted() { ++LiveCounts::Records; }

RefCounted::~RefCounted() { --LiveCounts::Records; }

void RefCounted::Hold() {
  AssertFrameThread();
  ++m_holders;
}

void RefCounted::LetGo() {
  AssertFrameThread();
  if (--m_holders == 0) AwaitEndOfFrame();
}

void RefCounted::LeaveCollection() {
  m_is_stored = false;
  m_has_left = true;
  AwaitEndOfFrame();
}

void RefCounted::AwaitEndOfFrame() {
  if (m_is_waiting) return;
  m_is_waiting = true;
  Waiting().push_back(this);
}

void FreeRecords() {
  auto& waiting = Waiting();
  // The list grows while records let go of others.
  for (std::size_t i = 0; i < waiting.size(); ++i) {
    RefCounted* record = waiting[i];
    if (std::exchange(record->m_has_left, false) && !record->m_is_stored) record->ReleaseRecords();
    record->m_is_waiting = false;
    if (record->m_holders == 0) delete record;
  }
  waiting.clear();
}
