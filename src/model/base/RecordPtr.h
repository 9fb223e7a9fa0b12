#pragma once

#include <cstddef>
#include <memory>
#include <utility>

// The life of a record. It is freed at the end of the first frame in which nobody holds it, so a plain pointer to a
// record is good until the frame ends, even when the record is removed meanwhile. Whoever keeps a record for longer
// keeps a RecordPtr. Records belong to the frame thread.
class RefCounted {
 public:
  RefCounted(const RefCounted&) = delete;
  RefCounted& operator=(const RefCounted&) = delete;
  virtual ~RefCounted();

 protected:
  RefCounted();

  // Forgets the records that this one keeps for later calls, since they may keep it in turn. Called at the end of the
  // frame in which the record left its collection.
  virtual void ReleaseRecords() {}

  void EnterCollection() { m_is_stored = true; }
  void LeaveCollection();

 private:
  template <class Record>
  friend class RecordPtr;
  template <class Record>
  friend Record* Create();
  friend void FreeRecords();

  void Hold();
  void LetGo();
  void AwaitEndOfFrame();

  int m_holders = 0;
  bool m_is_stored = false;   // in the collection of its kind
  bool m_has_left = false;    // that collection, in this frame
  bool m_is_waiting = false;  // for the end of the frame
};

template <class Record>
class RecordPtr {
 public:
  RecordPtr() = default;
  RecordPtr(std::nullptr_t) {}
  RecordPtr(Record* record) : m_record(record) { Hold(); }
  RecordPtr(const RecordPtr& other) : m_record(other.m_record) { Hold(); }
  RecordPtr(RecordPtr&& other) noexcept : m_record(std::exchange(other.m_record, nullptr)) {}
  RecordPtr& operator=(RecordPtr other) noexcept {
    std::swap(m_record, other.m_record);
    return *this;
  }
  ~RecordPtr() {
    if (m_record) m_record->LetGo();
  }

  operator Record*() const { return static_cast<Record*>(m_record); }
  Record* operator->() const { return static_cast<Record*>(m_record); }

 private:
  void Hold() {
    if (m_record) m_record->Hold();
  }

  RefCounted* m_record = nullptr;  // of the base type, so that a class can hold records that it only declares
};

// Makes a record, which lives until the end of the frame unless somebody holds it.
template <class Record>
Record* Create() {
  auto record = std::make_unique<Record>();
  record->AwaitEndOfFrame();
  return record.release();
}

// The end of a frame: frees the records that nobody holds.
void FreeRecords();
