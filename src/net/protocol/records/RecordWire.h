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

// A record on the wire is its id and then its body. Transfer names the fields of a body once, in their order; a
// RecordReader takes them from a reply into the model, a RecordWriter puts them into one.
#define DECLARE_TRANSFER(unused, Record) \
  class Record;                          \
  template <class Wire>                  \
  void Transfer(Wire& wire, Record& record);
FOR_EACH(DECLARE_TRANSFER, , TribeInst, StorageInst, MissionInst, ActivityInst, ThroneInst, OrderInst, IslandInst,
         BoxInst, PlayerInst, AvatarInst, EquipInst, AttribInst, PositionInst, GroupInst, MemberInst, CombatInst,
         ActionInst, BuildingInst, QueueInst, TaskInst, TemplateInst, MailInst, MessageInst, FriendInst, FansInst,
         ShareInst)
#undef DECLARE_TRANSFER

// Reads records into the model: changes those it knows in place and adds the others to their collection. A reply ends
// with the first value that does not fit into it: that one and all behind it read as 0, false or "", and lists end.
class RecordReader {
 public:
  static constexpr bool IsReading = true;

  static bool IsCorrecting() { return Requests::IsCorrecting && Requests::IsCorrecting(); }

  explicit RecordReader(QoNetwork::QoNwkPacket& packet) : m_packet(packet) {}

  // The record whose id comes next.
  template <class Record>
  Record* Read() {
    return Read<Record>(Get<int>());
  }
  // The body of the record with that id.
  template <class Record>
  Record* Read(int id) {
    // A mail does not change once it is here.
    Record* record = std::is_same_v<Record, MailInst> ? nullptr : Record::Collection::GetInst(id);
    const bool was_there = record;
    if (!was_there) {
      record = Create<Record>();
      record->ID = id;
    }
    record->IsLocal = false;
    ++m_depth;
    Transfer(*this, *record);
    --m_depth;
    if (was_there) RecordEvents::OnOverwritten(*record);
    return record;
  }
  // A record within another tells how things stand. One by itself tells of a change.
  bool IsInAnother() const { return m_depth > 1; }

  // A list of them, each with its id.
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
  void operator()(Values&... values) {
    (Take(values), ...);
  }
  // A value that the record keeps in another form, such as the seconds left of a timer.
  template <class Record, class Getter, class Setter>
  void Property(Record& record, Getter, Setter setter) {
    std::invoke(setter, record, Get<std::decay_t<std::invoke_result_t<Getter, Record&>>>());
  }
  template <class Value>
  void Unused(Value) {
    Get<Value>();
  }
  // An empty list leaves the values as they are, but for a correction.
  void UnlessEmpty(std::vector<int>& values) {
    std::vector<int> read;
    Take(read);
    if (!read.empty() || IsCorrecting()) values = std::move(read);
  }

  // How long the list that comes next says it is.
  int NextCount() const { return static_cast<int>(m_packet.ReadUInt32ByPos(m_packet.GetReadOffset())); }

  // Whether the list that comes next is all there. Where it is not, the reply ends before it.
  bool HasWholeList(int size_of_item) {
    const std::int64_t count = std::max(NextCount(), 0);
    const bool is_whole = std::int64_t{sizeof(int)} + count * size_of_item <= m_packet.GetUnreadSize();
    if (!is_whole) m_packet.MoveReadOffsetEnd();
    return is_whole;
  }

  // A record joins its collection before the records that belong to it are read. One without an id does not.
  template <class Record>
  bool Register(Record& record) {
    return record.ID > 0 && Record::Collection::UpdateInst(record);
  }
  // A list of records that belong to this one. The visitor sees each.
  template <class Child, class Visitor>
  void Children(BaseInst&, const Visitor& visit) {
    ReadEach<Child>(visit);
  }
  template <class Child>
  void Children(BaseInst& parent) {
    Children<Child>(parent, [](Child&) {});
  }
  // The same for a list that is always whole: a correction removes what it no longer has.
  template <class Child>
  void AllChildren(BaseInst& parent) {
    Remove(ChildrenAndGone<Child>(parent));
  }
  // The same for a list that takes the place of the last one. What is in both keeps its record, as panels hold it.
  template <class Child>
  void ReplaceChildren(BaseInst& parent) {
    std::vector<Child*> present;
    Children<Child>(parent, [&present](Child& each) { present.push_back(&each); });
    std::vector<Child*> gone = parent.GetRelateObjList<Child>();
    std::erase_if(gone, [&present](Child* each) { return std::ranges::count(present, each) > 0; });
    Remove(gone);
  }
  // The same for a list that may not be whole: what a correction would remove. Nothing where the reply is cut off.
  template <class Child>
  std::vector<Child*> ChildrenAndGone(BaseInst& parent) {
    std::vector<Child*> gone;
    if (IsCorrecting()) gone = parent.GetRelateObjList<Child>();
    int missing = NextCount();
    Children<Child>(parent, [&](Child& each) {
      --missing;
      std::erase(gone, &each);
    });
    if (missing != 0 || m_packet.GetUnreadSize() == 0) gone.clear();
    return gone;
  }
  template <class Record>
  static void Remove(const std::vector<Record*>& gone) {
    for (Record* each : gone) Record::Collection::RemoveInst(*each, true);
  }
  // Records of other owners: a list, and one that may be missing. A writer sends those named; read, they find their
  // places by themselves.
  template <class Child>
  void MoreOf(const std::vector<RecordPtr<Child>>&) {
    ReadEach<Child>([](Child&) {});
  }
  template <class Child>
  void Perhaps(Child*) {
    if (const int id = Get<int>(); id > 0) Read<Child>(id);
  }
  // A list of values that have several fields: fields(value) transfers them.
  template <class Value, class Fields>
  void Each(std::vector<Value>& values, const Fields& fields) {
    values.clear();
    ReadItems(m_packet, [&] { fields(values.emplace_back()); });
  }

  template <class... Arguments>
  void Raise(Event<Arguments...>& event, std::type_identity_t<Arguments>... arguments) {
    event(arguments...);
  }

 private:
  template <class Value>
  Value Get() {
    const int begin = m_packet.GetReadOffset();
    Value value = m_packet.Read<Value>();
    const int taken = m_packet.GetReadOffset() - begin;
    // Of a text that does not fit, its length is gone.
    const bool is_cut_text =
        std::is_same_v<Value, std::string> && taken == sizeof(int) && m_packet.ReadUInt32ByPos(begin) != 0;
    if (taken == 0 || is_cut_text) m_packet.MoveReadOffsetEnd();
    return value;
  }
  template <class Value>
  void Take(Value& value) {
    value = Get<Value>();
  }
  template <class Value, std::size_t size>
  void Take(std::array<Value, size>& values) {
    for (Value& each : values) Take(each);
  }
  void Take(std::vector<int>& values) {
    values.clear();
    ReadItems(m_packet, [&] { values.push_back(Get<int>()); });
  }
  void Take(std::optional<std::vector<int>>& values) { Take(values.emplace()); }

  QoNetwork::QoNwkPacket& m_packet;
  int m_depth = 0;
};

// Writes records as a server does.
class RecordWriter {
 public:
  static constexpr bool IsReading = false;

  explicit RecordWriter(QoNetwork::QoNwkPacket& packet) : m_packet(packet) {}

  template <class Record>
  void Write(Record& record) {
    m_packet.Write(record.ID);
    Transfer(*this, record);
  }
  template <class Record>
  void WriteList(const std::vector<Record*>& records) {
    m_packet.Write(static_cast<int>(records.size()));
    for (Record* each : records) Write(*each);
  }

  template <class... Values>
  void operator()(const Values&... values) {
    (Put(values), ...);
  }
  template <class Record, class Getter, class Setter>
  void Property(Record& record, Getter getter, Setter) {
    m_packet.Write(std::invoke(getter, record));
  }
  template <class Value>
  void Unused(Value value) {
    m_packet.Write(value);
  }
  void UnlessEmpty(const std::vector<int>& values) { Put(values); }

  template <class Record>
  void Register(const Record&) {}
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
  std::vector<Child*> ChildrenAndGone(BaseInst& parent) {
    Children<Child>(parent);
    return {};
  }
  template <class Record>
  static void Remove(const std::vector<Record*>&) {}
  template <class Child>
  void MoreOf(const std::vector<RecordPtr<Child>>& records) {
    WriteList(std::vector<Child*>(records.begin(), records.end()));
  }
  template <class Child>
  void Perhaps(Child* record) {
    record ? Write(*record) : m_packet.Write(0);
  }
  template <class Value, class Fields>
  void Each(std::vector<Value>& values, const Fields& fields) {
    m_packet.Write(static_cast<int>(values.size()));
    for (Value& each : values) fields(each);
  }

  template <class... Arguments>
  void Raise(Event<Arguments...>&, std::type_identity_t<Arguments>...) {}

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

// Once for each kind of record, behind its Transfer.
#define TRANSFERS(Record)                                     \
  template void Transfer(RecordReader& wire, Record& record); \
  template void Transfer(RecordWriter& wire, Record& record);

// Whoever shows a record counts on its row and on its tribe. So one that is known keeps them, rather than take one that
// does not exist. But for a stack: to lose its product is how it ends.
template <class Wire, class Record>
void TransferRowAndTribe(Wire& wire, Record& record) {
  [[maybe_unused]] const int row = record.ProtoID, tribe = record.TribeInstID;
  wire(record.ProtoID, record.TribeInstID);
  if constexpr (Wire::IsReading && requires { record.MyData(); } && !std::is_same_v<Record, StorageInst>) {
    if (Record::Collection::GetInst(record.ID) != &record) return;
    if (record.ProtoID != row && !record.MyData()) record.ProtoID = row;
    if (record.TribeInstID != tribe && !record.MyTribeInst()) record.TribeInstID = tribe;
  }
}

// What nearly every record begins with.
template <class Wire, class Record>
void TransferHead(Wire& wire, Record& record) {
  TransferRowAndTribe(wire, record);
  wire(record.Type, record.State);
}
