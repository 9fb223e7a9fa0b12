#pragma once

#include <cstddef>
#include <memory>
#include <utility>

// Counts the owners of a record. A record without owners is deleted at the end of the frame. To keep a record for
// longer, use a RecordPtr.
class RefCounted {
 public:
  RefCounted(const RefCounted&) = delete;
  RefCounted& operator=(const RefCounted&) = delete;
  virtual ~RefCounted();

 protected:
  RefCounted();

  // Clears the RecordPtr members of this record. Otherwise two removed records that point to each other would never be
  // deleted.
  virtual void ReleaseRecords() {}

  void EnterCollection() { m_is_in_collection = true; }
  void LeaveCollection();

 private:
  template <class Record>
  friend class RecordPtr;
  template <class Record>
  friend Record* Create();
  friend void FreeRecords();

  void AddOwner();
  void RemoveOwner();
  void CheckAfterFrame();
  static void DeleteIfUnowned(RefCounted* record);

  int m_owner_count = 0;  // how many RecordPtr point to this record
  bool m_is_in_collection = false;
  bool m_has_left_collection = false;     // the record was removed from its collection in the current frame
  bool m_is_checked_after_frame = false;  // FreeRecords will look at this record at the end of the frame
};

// Owns a share of a record, like std::shared_ptr.
template <class Record>
class RecordPtr {
 public:
  RecordPtr() = default;
  RecordPtr(std::nullptr_t) {}
  RecordPtr(Record* record) : m_record(record) { AddOwner(); }
  RecordPtr(const RecordPtr& other) : m_record(other.m_record) { AddOwner(); }
  RecordPtr(RecordPtr&& other) noexcept : m_record(std::exchange(other.m_record, nullptr)) {}
  RecordPtr& operator=(RecordPtr other) noexcept {
    std::swap(m_record, other.m_record);
    return *this;
  }
  ~RecordPtr() {
    if (m_record) m_record->RemoveOwner();
  }

  operator Record*() const { return static_cast<Record*>(m_record); }
  Record* operator->() const { return static_cast<Record*>(m_record); }

 private:
  void AddOwner() {
    if (m_record) m_record->AddOwner();
  }

  RefCounted* m_record = nullptr;  // not a Record*, because Record may be an incomplete type
};

// Creates a record. It is deleted at the end of the frame unless a RecordPtr or its collection owns it by then.
template <class Record>
Record* Create() {
  auto record = std::make_unique<Record>();
  record->CheckAfterFrame();
  return record.release();
}

// Deletes the records to which no RecordPtr points any more. Called at the end of each frame.
void FreeRecords();
