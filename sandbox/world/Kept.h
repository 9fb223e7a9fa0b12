#pragma once

#include <bit>
#include <cstdint>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>

#include "net/transport/QoBuffer.h"
#include "platform/base/DateTime.h"
#include "platform/base/Fields.h"
#include "platform/base/Random.h"

// What the world knows beyond its records, and is not to forget when the program ends:
//
//   static Kept<std::map<int, Customer>> customers("Customers");
//   customers->try_emplace(tribe.ID);
//
// That is all: the value begins as it was when the world was last saved, or else as given. It is a number, a text, a
// Random, a record, a struct with FIELDS, or a container of these. Records stand for their ids, and those that are gone
// read as null. A new field of a struct goes to the end of its list; from older files it has its default.
//
// A double is a date. Seconds left would stand still while nobody plays.
class KeptState {
 public:
  // All values, each with its name. Those of names that nobody has asked for yet go back as they came.
  static void WriteAll(QoNetwork::QoBuffer& file);
  static void ReadAll(QoNetwork::QoBuffer& file);  // once the records are there

 protected:
  explicit KeptState(std::string name);
  KeptState(const KeptState&) = delete;
  KeptState& operator=(const KeptState&) = delete;
  virtual ~KeptState();
  void Recall();  // what has been read for its name

  const std::string m_name;

 private:
  virtual void Write(QoNetwork::QoBuffer& to) const = 0;
  virtual void Read(QoNetwork::QoBuffer& from) = 0;
};

template <class Value>
void WriteKept(QoNetwork::QoBuffer& to, const Value& value);
// The name is that of the field.
template <class Value>
void ReadKept(QoNetwork::QoBuffer& from, Value& value, std::string_view name = {});

template <class Value>
class Kept : KeptState {
 public:
  explicit Kept(std::string name, Value value = {}) : KeptState(std::move(name)), m_value(std::move(value)) {
    Recall();
  }

  Value& operator*() { return m_value; }
  const Value& operator*() const { return m_value; }
  Value* operator->() { return &m_value; }
  const Value* operator->() const { return &m_value; }

 private:
  void Write(QoNetwork::QoBuffer& to) const override { WriteKept(to, m_value); }
  void Read(QoNetwork::QoBuffer& from) override { ReadKept(from, m_value, m_name); }

  Value m_value;
};

// --- how a value lies in the file ---

// The clock may have been ahead when the file was written, by a command or by mistake. What happened in the time that
// has not come yet has happened now, and what lay ahead then lies as far ahead. A date whose name says Expire or Until
// stays as it is.
struct KeptDates {
  static inline double WrittenOA = 0, ReadOA = 0;
  static bool WereAhead() { return WrittenOA > ReadOA; }
  static double AsRead(double date, std::string_view name);
};

template <class Value>
constexpr int CountFields() {
  int count = 0;
  ForEachField<Value>([&count](std::string_view, auto) { ++count; });
  return count;
}
template <class Value>
concept KeptRecord = requires(Value value) {
  value->TribeInstID;
};
template <class Value>
concept KeptGroup = requires {
  std::tuple_size<Value>::value;
};
template <class Value>
concept KeptList = requires(Value value) {
  value.insert(value.end(), *value.begin());
};

template <class Value>
void WriteKept(QoNetwork::QoBuffer& to, const Value& value) {
  if constexpr (KeptRecord<Value>) {
    to.Write(value ? value->ID : 0);
  } else if constexpr (requires { to.Write(value); }) {
    to.Write(value);
  } else if constexpr (std::is_same_v<Value, DateTime>) {
    to.Write(value.ToOA());
  } else if constexpr (std::is_same_v<Value, Random>) {
    to.Write(std::bit_cast<std::uint64_t>(value));
  } else if constexpr (KeptGroup<Value>) {
    std::apply([&to](const auto&... each) { (WriteKept(to, each), ...); }, value);
  } else if constexpr (KeptList<Value>) {
    to.Write(static_cast<int>(value.size()));
    for (const auto& each : value) WriteKept(to, each);
  } else if constexpr (requires { value.has_value(); }) {
    to.Write(value.has_value());
    if (value) WriteKept(to, *value);
  } else {
    static_assert(CountFields<Value>() > 0, "its FIELDS tell what is kept of it");
    const int begin = to.GetWriteOffset();
    to.Write(0);
    ForEachField<Value>([&](std::string_view, auto field) { WriteKept(to, value.*field); });
    const int end = to.GetWriteOffset();
    to.SetWriteOffset(begin);
    to.Write(end - begin);
    to.SetWriteOffset(end);
  }
}

template <class Value>
void ReadKept(QoNetwork::QoBuffer& from, Value& value, std::string_view name) {
  if constexpr (KeptRecord<Value>) {
    value = std::remove_reference_t<decltype(*value)>::Collection::GetInst(from.ReadInt32());
  } else if constexpr (std::is_same_v<Value, double>) {
    value = KeptDates::AsRead(from.ReadDouble(), name);
  } else if constexpr (requires { from.Read<Value>(); }) {
    value = from.Read<Value>();
  } else if constexpr (std::is_same_v<Value, DateTime>) {
    value = DateTime::FromOA(KeptDates::AsRead(from.ReadDouble(), name)).value_or(DateTime());
  } else if constexpr (std::is_same_v<Value, Random>) {
    value = std::bit_cast<Random>(from.ReadUInt64());
  } else if constexpr (requires { typename Value::mapped_type; }) {
    value.clear();
    for (int count = from.ReadInt32(); count > 0 && from.GetUnreadSize() > 0; --count) {
      typename Value::key_type key{};
      ReadKept(from, key);
      ReadKept(from, value[std::move(key)], name);
    }
  } else if constexpr (KeptGroup<Value>) {
    std::apply([&](auto&... each) { (ReadKept(from, each, name), ...); }, value);
  } else if constexpr (KeptList<Value>) {
    value.clear();
    for (int count = from.ReadInt32(); count > 0 && from.GetUnreadSize() > 0; --count) {
      typename Value::value_type each{};
      ReadKept(from, each, name);
      value.insert(value.end(), std::move(each));
    }
  } else if constexpr (requires { value.has_value(); }) {
    value.reset();
    if (from.ReadBoolean()) ReadKept(from, value.emplace(), name);
  } else {
    const int begin = from.GetReadOffset(), end = begin + from.ReadInt32();
    ForEachField<Value>([&](std::string_view field_name, auto field) {
      if (from.GetReadOffset() < end) ReadKept(from, value.*field, field_name);
    });
    from.SetReadOffset(end);
  }
}
