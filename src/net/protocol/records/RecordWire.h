#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "model/base/BaseInfo.h"
#include "net/protocol/Requests.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/base/Event.h"
#include "platform/base/ForEach.h"

// A record is sent as its id and then its fields in a fixed order. For each kind of record, a function
// ReadOrWrite(wire, record) lists the fields. A RecordReader reads them, and a RecordWriter writes them.
#define DECLARE_READ_OR_WRITE(unused, Record) \
  class Record;                               \
  template <class Wire>                       \
  void ReadOrWrite(Wire& wire, Record& record);
FOR_EACH(DECLARE_READ_OR_WRITE, , TribeInst, StorageInst, MissionInst, ActivityInst, ThroneInst, OrderInst, IslandInst,
         BoxInst, PlayerInst, AvatarInst, EquipInst, AttribInst, PositionInst, GroupInst, MemberInst, CombatInst,
         ActionInst, BuildingInst, QueueInst, TaskInst, TemplateInst, MailInst, MessageInst, FriendInst, FansInst,
         ShareInst)
#undef DECLARE_READ_OR_WRITE

// Reads records into the model. If the packet ends too early, the missing values are read as 0, false or "".
class RecordReader {
 public:
  static constexpr bool IsReading = true;

  // Whether the client is fetching the tribe again, because its own copy may be wrong.
  static bool IsCorrecting() { return Requests::IsCorrecting && Requests::IsCorrecting(); }

  explicit RecordReader(QoNetwork::QoNwkPacket& packet) : m_packet(packet) {}

  // Reads an id and the fields of its record.
  template <class Record>
  Record* Read() {
    return Read<Record>(Get<int>());
  }
  // Reads the fields of the record with this id.
  template <class Record>
  Record* Read(int id) {
    // A mail is always read into a new record. If the client already has a record of this mail, the old record stays
    // unchanged.
    Record* record = std::is_same_v<Record, MailInst> ? nullptr : Record::Collection::GetInst(id);
    const bool was_there = record;
    if (!was_there) {
      record = Create<Record>();
      record->ID = id;
    }
    record->IsLocal = false;
    ++m_depth;
    ReadOrWrite(*this, *record);
    --m_depth;
    if (was_there) RecordEvents::OnOverwritten(*record);
    return record;
  }
  // Whether the current record was sent as a part of another one, such as a stack of goods as a part of its building.
  bool IsPartOfAnotherRecord() const { return m_depth > 1; }

  // Reads a list in which each record begins with its id, and calls visit(record) for each.
  template <class Record, class Visitor>
  void ReadEach(const Visitor& visit) {
    ReadItems(m_packet, [&] { visit(*Read<Record>()); });
  }
  template <class Record>
  std::vector<Record*> ReadList() {
    std::vector<Record*> records;
    ReadEach<Record>([&records](Record& each) { records.push_back(&each); });
    return records;
  }

  template <class... Values>
  void Fields(Values&... values) {
    (ReadValue(values), ...);
  }
  // Reads a value that has a getter and a setter instead of a field, such as the seconds left of a timer.
  template <class Record, class Getter, class Setter>
  void Property(Record& record, Getter, Setter setter) {
    std::invoke(setter, record, Get<std::decay_t<std::invoke_result_t<Getter, Record&>>>());
  }
  template <class Value>
  void UnusedField(Value) {
    Get<Value>();
  }
  // Reads a list that replaces the old values. An empty list leaves them unchanged, unless the client is fetching the
  // tribe again (IsCorrecting).
  void ReplaceUnlessEmpty(std::vector<int>& values) {
    std::vector<int> read;
    ReadValue(read);
    if (!read.empty() || IsCorrecting()) values = std::move(read);
  }

  // The number of items in the next list, without reading it.
  int PeekCount() const { return static_cast<int>(m_packet.ReadUInt32ByPos(m_packet.GetReadOffset())); }

  // Whether the packet contains the next list completely. If not, the rest of the packet is skipped.
  bool HasWholeList(int size_of_item) {
    const std::int64_t count = std::max(PeekCount(), 0);
    const bool is_whole = std::int64_t{sizeof(int)} + count * size_of_item <= m_packet.GetUnreadSize();
    if (!is_whole) m_packet.MoveReadOffsetEnd();
    return is_whole;
  }

  // Adds a record that was read to its collection. Its children look for it there, so they must be read later.
  template <class Record>
  bool AddToCollectionIfReading(Record& record) {
    return record.ID > 0 && Record::Collection::UpdateInst(record);
  }
  // Reads a list of records that belong to the parent, and calls visit(child) for each.
  template <class Child, class Visitor>
  void Children(BaseInst&, const Visitor& visit) {
    ReadEach<Child>(visit);
  }
  template <class Child>
  void Children(BaseInst& parent) {
    Children<Child>(parent, [](Child&) {});
  }
  // Reads all child records of the parent. If the client is fetching the tribe again (IsCorrecting), removes the
  // children that the packet lacks.
  template <class Child>
  void AllChildren(BaseInst& parent) {
    Remove(ChildrenAndObsolete<Child>(parent));
  }
  // Reads the complete list of the parent's child records, and removes all known children that are not in this list.
  template <class Child>
  void ReplaceChildren(BaseInst& parent) {
    // Children that are in the list must not be removed, because panels may refer to them.
    std::vector<Child*> present;
    Children<Child>(parent, [&present](Child& each) { present.push_back(&each); });
    std::vector<Child*> obsolete = parent.GetRelateObjList<Child>();
    std::erase_if(obsolete, [&present](Child* each) { return std::ranges::count(present, each) > 0; });
    Remove(obsolete);
  }
  // Reads a list of child records. If the client is fetching the tribe again (IsCorrecting), returns the children that
  // the packet lacks.
  template <class Child>
  std::vector<Child*> ChildrenAndObsolete(BaseInst& parent) {
    std::vector<Child*> obsolete;
    if (IsCorrecting()) obsolete = parent.GetRelateObjList<Child>();
    int unread_items = PeekCount();
    Children<Child>(parent, [&](Child& each) {
      --unread_items;
      std::erase(obsolete, &each);
    });
    const bool is_cut_off = unread_items != 0 || m_packet.GetUnreadSize() == 0;
    if (is_cut_off) obsolete.clear();
    return obsolete;
  }
  template <class Record>
  static void Remove(const std::vector<Record*>& records) {
    for (Record* each : records) Record::Collection::RemoveInst(*each, true);
  }
  // Reads a list of records that may belong to other tribes.
  template <class Child>
  void OtherRecords(const std::vector<RecordPtr<Child>>&) {
    ReadEach<Child>([](Child&) {});
  }
  template <class Child>
  void OptionalRecord(Child*) {
    if (const int id = Get<int>(); id > 0) Read<Child>(id);
  }
  // Reads a list of structs. The function read_fields(value) reads the fields of one struct.
  template <class Value, class Fields>
  void Structs(std::vector<Value>& values, const Fields& read_fields) {
    values.clear();
    ReadItems(m_packet, [&] { read_fields(values.emplace_back()); });
  }

  template <class... Arguments>
  void RaiseIfReading(Event<Arguments...>& event, std::type_identity_t<Arguments>... arguments) {
    event(arguments...);
  }

 private:
  template <class Value>
  Value Get() {
    const int begin = m_packet.GetReadOffset();
    Value value = m_packet.Read<Value>();
    const int bytes_read = m_packet.GetReadOffset() - begin;
    // If the packet ends in the middle of a text, only the length of the text was read.
    const bool is_cut_off_text =
        std::is_same_v<Value, std::string> && bytes_read == sizeof(int) && m_packet.ReadUInt32ByPos(begin) != 0;
    if (bytes_read == 0 || is_cut_off_text) m_packet.MoveReadOffsetEnd();
    return value;
  }
  template <class Value>
  void ReadValue(Value& value) {
    value = Get<Value>();
  }
  template <class Value, std::size_t size>
  void ReadValue(std::array<Value, size>& values) {
    for (Value& each : values) ReadValue(each);
  }
  void ReadValue(std::vector<int>& values) {
    values.clear();
    ReadItems(m_packet, [&] { values.push_back(Get<int>()); });
  }
  void ReadValue(std::optional<std::vector<int>>& values) { ReadValue(values.emplace()); }

  QoNetwork::QoNwkPacket& m_packet;
  int m_depth = 0;  // the nesting depth: 1 while a tribe is read, 2 while one of its buildings is read
};

// Writes records in the format that a RecordReader reads.
class RecordWriter {
 public:
  static constexpr bool IsReading = false;

  explicit RecordWriter(QoNetwork::QoNwkPacket& packet) : m_packet(packet) {}

  template <class Record>
  void Write(Record& record) {
    m_packet.Write(record.ID);
    ReadOrWrite(*this, record);
  }
  template <class Record>
  void WriteList(const std::vector<Record*>& records) {
    m_packet.Write(static_cast<int>(records.size()));
    for (Record* each : records) Write(*each);
  }

  template <class... Values>
  void Fields(const Values&... values) {
    (Put(values), ...);
  }
  template <class Record, class Getter, class Setter>
  void Property(Record& record, Getter getter, Setter) {
    m_packet.Write(std::invoke(getter, record));
  }
  template <class Value>
  void UnusedField(Value value) {
    m_packet.Write(value);
  }
  void ReplaceUnlessEmpty(const std::vector<int>& values) { Put(values); }

  template <class Record>
  void AddToCollectionIfReading(const Record&) {}
  template <class Child, class Visitor>
  void Children(BaseInst& parent, const Visitor&) {
    WriteList(parent.GetRelateObjList<Child>());
  }
  template <class Child>
  void Children(BaseInst& parent) {
    Children<Child>(parent, [](Child&) {});
  }
  template <class Child>
  void AllChildren(BaseInst& parent) {
    Children<Child>(parent);
  }
  template <class Child>
  void ReplaceChildren(BaseInst& parent) {
    Children<Child>(parent);
  }
  template <class Child>
  std::vector<Child*> ChildrenAndObsolete(BaseInst& parent) {
    Children<Child>(parent);
    return {};
  }
  template <class Record>
  static void Remove(const std::vector<Record*>&) {}
  template <class Child>
  void OtherRecords(const std::vector<RecordPtr<Child>>& records) {
    WriteList(std::vector<Child*>(records.begin(), records.end()));
  }
  template <class Child>
  void OptionalRecord(Child* record) {
    record ? Write(*record) : m_packet.Write(0);
  }
  template <class Value, class Fields>
  void Structs(std::vector<Value>& values, const Fields& write_fields) {
    m_packet.Write(static_cast<int>(values.size()));
    for (Value& each : values) write_fields(each);
  }

  template <class... Arguments>
  void RaiseIfReading(Event<Arguments...>&, std::type_identity_t<Arguments>...) {}

 private:
  template <class Value>
  void Put(const Value& value) {
    m_packet.Write(value);
  }
  template <class Value, std::size_t size>
  void Put(const std::array<Value, size>& values) {
    for (const Value& each : values) Put(each);
  }
  void Put(const std::vector<int>& values) {
    m_packet.Write(static_cast<int>(values.size()));
    for (const int each : values) m_packet.Write(each);
  }
  void Put(const std::optional<std::vector<int>>& values) { Put(values.value_or(std::vector<int>())); }

  QoNetwork::QoNwkPacket& m_packet;
};

// Each kind of record needs this macro after its function ReadOrWrite.
#define INSTANTIATE_READ_OR_WRITE(Record)                        \
  template void ReadOrWrite(RecordReader& wire, Record& record); \
  template void ReadOrWrite(RecordWriter& wire, Record& record);

// Reads or writes the first two fields of every record: the ids of its table row and its tribe.
template <class Wire, class Record>
void ReadOrWriteRowAndTribe(Wire& wire, Record& record) {
  [[maybe_unused]] const int old_row = record.ProtoID;
  [[maybe_unused]] const int old_tribe = record.TribeInstID;
  wire.Fields(record.ProtoID, record.TribeInstID);
  constexpr bool HasTableRow = requires { record.MyData(); };
  // The ProtoID 0 marks a deleted stack of goods (StorageInst).
  constexpr bool CanLoseItsRow = std::is_same_v<Record, StorageInst>;
  if constexpr (Wire::IsReading && HasTableRow && !CanLoseItsRow) {
    const bool is_known = Record::Collection::GetInst(record.ID) == &record;
    if (!is_known) return;
    // If the client does not know the new ProtoID or TribeInstID, the record keeps its old one.
    const bool has_unknown_row = record.ProtoID != old_row && !record.MyData();
    if (has_unknown_row) record.ProtoID = old_row;
    const bool has_unknown_tribe = record.TribeInstID != old_tribe && !record.MyTribeInst();
    if (has_unknown_tribe) record.TribeInstID = old_tribe;
  }
}

// Reads or writes the first four fields of nearly every record: the ids of its table row and its tribe, its type and
// its state.
template <class Wire, class Record>
void ReadOrWriteCommonFields(Wire& wire, Record& record) {
  ReadOrWriteRowAndTribe(wire, record);
  wire.Fields(record.Type, record.State);
}
