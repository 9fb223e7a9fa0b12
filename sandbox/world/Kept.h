#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "net/transport/QoBuffer.h"
#include "platform/base/DateTime.h"
#include "platform/base/Fields.h"
#include "platform/base/Random.h"

// What the world knows beyond its records, and is not to forget when the program ends:
//
//   Kept<std::map<int, Customer>> customers("Customers");  // outside of functions, to be there when the file is read
//   ...
//   customers->try_emplace(tribe.ID);
//
// That is all: the value begins as it was when the world was last saved, or else as given. It is a number, a text, a
// Random, a record, a buffer, a struct with FIELDS, or a container of these. Records stand for their ids, and one that
// is gone reads as null, but damages a list. A field of a struct that the file does not know yet has its default.
// Whatever gets another type needs another name, too: a world of before does not fit otherwise, and is put aside.
//
// A double is a date. Seconds left would stand still while nobody plays. A struct names in DEADLINES the dates until
// which something holds; see KeptDates.
class KeptState {
 public:
  // All values, each with its name. Those of names that nobody has asked for yet go back as they came.
  static void WriteAll(QoNetwork::QoBuffer& file);
  static bool ReadAll(QoNetwork::QoBuffer& file);  // once the records are there; false for what is no such list
  static void ForgetAll();                         // each value is as it was given
  // Whether one that was asked for later did not fit, and begins as it was given. Says so once.
  static bool HasLostValue();

 protected:
  KeptState(std::string name, const std::string& type);
  KeptState(const KeptState&) = delete;
  KeptState& operator=(const KeptState&) = delete;
  virtual ~KeptState();
  bool Recall();  // what has been read for its name; false when it does not fit

  const std::string m_name, m_label;

 private:
  virtual void Write(QoNetwork::QoBuffer& to) const = 0;
  virtual bool Read(QoNetwork::QoBuffer& from) = 0;
  virtual void Forget() = 0;
};

enum class DateKind { Moment, Deadline };

template <class Value>
std::string KeptType();

template <class Value>
void WriteKept(QoNetwork::QoBuffer& to, const Value& value);
// False when what lies there is no such value.
template <class Value>
bool ReadKept(QoNetwork::QoBuffer& from, Value& value, DateKind kind = DateKind::Moment);

template <class Value>
class Kept : KeptState {
 public:
  explicit Kept(std::string name, Value value = {})
      : KeptState(std::move(name), KeptType<Value>()), m_given(std::move(value)), m_value(m_given) {
    Recall();
  }

  Value& operator*() { return m_value; }
  const Value& operator*() const { return m_value; }
  Value* operator->() { return &m_value; }
  const Value* operator->() const { return &m_value; }

 private:
  void Write(QoNetwork::QoBuffer& to) const override { WriteKept(to, m_value); }
  bool Read(QoNetwork::QoBuffer& from) override {
    Value value = m_given;
    if (!ReadKept(from, value) || from.GetUnreadSize() > 0) return false;
    m_value = std::move(value);
    return true;
  }
  void Forget() override { m_value = m_given; }

  const Value m_given;
  Value m_value;
};

// --- how a value lies in the file ---

#define DEADLINES(Class, ...) MEMBER_LIST(VisitDeadlines, Class, __VA_ARGS__)

template <class Asking, class Visitor>
constexpr void VisitDeadlines(const void*, std::type_identity<Asking>, Visitor&&) {}

// The clock may have been set back since the file was written: it is behind now, or was ahead then. What happened in
// the time that has not come yet has happened just now, and what lay ahead then lies as far ahead; deadlines stay. Once
// the clock has made up for it, all dates come forward again.
class KeptDates {
 public:
  static void Write(QoNetwork::QoBuffer& file);
  static bool Read(QoNetwork::QoBuffer& file);  // before all dates
  static void Forget();

  static bool WereAhead() { return m_written > m_read; }
  static double LastSure() { return std::min(m_written, m_read); }  // has come by either clock
  static double AsRead(double date, DateKind kind);

 private:
  struct Setback {
    double To = 0, From = 0;
    std::set<double> Deadlines;  // that lay ahead of it
    FIELDS(Setback, To, From, Deadlines)

    double Length() const { return From - To; }
    double Apply(double date, DateKind kind);
    double Undo(double date, DateKind kind) const;
  };

  static inline double m_written = 0, m_read = 0;
  static inline std::vector<Setback> m_setbacks, m_undone;
};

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

// As the file says it, so that no number is taken for one of another kind.
template <class Value>
std::string KeptType() {
  if constexpr (KeptRecord<Value>) {
    return "record";
  } else if constexpr (std::is_same_v<Value, bool>) {
    return "bool";
  } else if constexpr (std::is_arithmetic_v<Value>) {
    const char* kind = std::is_floating_point_v<Value> ? "float" : std::is_signed_v<Value> ? "int" : "uint";
    return kind + std::to_string(8 * sizeof(Value));
  } else if constexpr (std::is_same_v<Value, std::string>) {
    return "text";
  } else if constexpr (std::is_same_v<Value, DateTime>) {
    return KeptType<double>();
  } else if constexpr (std::is_same_v<Value, Random>) {
    return "random";
  } else if constexpr (std::is_same_v<Value, QoNetwork::QoBuffer>) {
    return "bytes";
  } else if constexpr (KeptGroup<Value>) {
    std::string types;
    const auto add = [&types](const std::string& type) { types += (types.empty() ? "" : " ") + type; };
    std::apply([&add](const auto&... each) { (add(KeptType<std::decay_t<decltype(each)>>()), ...); }, Value());
    return types;
  } else if constexpr (KeptList<Value>) {
    return "[" + KeptType<typename Value::value_type>() + "]";
  } else if constexpr (requires(Value value) { value.has_value(); }) {
    return KeptType<typename Value::value_type>() + "?";
  } else {
    return "struct";
  }
}

// What the file calls a value by: "Grade:int32". The files of before did not tell the type.
inline std::string_view NameIn(std::string_view label) { return label.substr(0, label.find(':')); }
inline std::string LabelOf(std::string_view name, const std::string& type) { return std::string(name) + ":" + type; }

template <class Value>
constexpr int CountFields() {
  int count = 0;
  ForEachField<Value>([&count](std::string_view, auto) { ++count; });
  return count;
}

// Structs lie there as a table: field by field its label, the size of what follows, and its value in each of the rows.
// So fields may come, go and change places.
template <class Value>
void WriteTable(QoNetwork::QoBuffer& to, std::span<const Value* const> rows) {
  static_assert(CountFields<Value>() > 0, "its FIELDS tell what is kept of it");
  to.Write(CountFields<Value>());
  ForEachField<Value>([&](std::string_view name, auto field) {
    to.Write(LabelOf(name, KeptType<std::decay_t<decltype(std::declval<Value>().*field)>>()), 0);
    const int begin = to.GetWriteOffset();
    for (const Value* row : rows) WriteKept(to, row->*field);
    const int end = to.GetWriteOffset();
    to.SetWriteOffset(begin - static_cast<int>(sizeof(int)));
    to.Write(end - begin);
    to.SetWriteOffset(end);
  });
}

template <class Value>
bool ReadTable(QoNetwork::QoBuffer& from, std::span<Value* const> rows) {
  for (int fields = from.ReadInt32(); fields > 0; --fields) {
    const auto [label, size] = from.Read<std::string, int>();
    const std::string_view name = NameIn(label);
    if (name.empty() || size < 0 || size > from.GetUnreadSize()) return false;
    const int end = from.GetReadOffset() + size;
    bool fits = true;
    ForEachField<Value>([&](std::string_view own_name, auto field) {
      if (!fits || own_name != name) return;
      DateKind kind = DateKind::Moment;
      VisitDeadlines(static_cast<const Value*>(nullptr), std::type_identity<void>{},
                     [&](std::string_view deadline, auto) {
                       if (deadline == name) kind = DateKind::Deadline;
                     });
      using Field = std::decay_t<decltype(std::declval<Value>().*field)>;
      fits = (label == name || label == LabelOf(name, KeptType<Field>())) &&
             std::ranges::all_of(rows, [&](Value* row) { return ReadKept(from, row->*field, kind); }) &&
             from.GetReadOffset() == end;
    });
    if (!fits) return false;
    from.SetReadOffset(end);
  }
  return true;
}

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
  } else if constexpr (std::is_same_v<Value, QoNetwork::QoBuffer>) {
    to.Write(value.GetAllDataSize());
    to.WriteData(value.GetData());
  } else if constexpr (KeptGroup<Value>) {
    std::apply([&to](const auto&... each) { (WriteKept(to, each), ...); }, value);
  } else if constexpr (KeptList<Value>) {
    to.Write(static_cast<int>(value.size()));
    for (const auto& each : value) WriteKept(to, each);
  } else if constexpr (requires { value.has_value(); }) {
    to.Write(value.has_value());
    if (value) WriteKept(to, *value);
  } else {
    WriteTable<Value>(to, std::array{&value});
  }
}

template <QoNetwork::WireNumber Number>
bool ReadNumber(QoNetwork::QoBuffer& from, Number& value) {
  const bool is_there = from.GetUnreadSize() >= static_cast<int>(sizeof value);
  value = from.Read<Number>();
  return is_there;
}

// The number of values that follow, each of which has a byte or more.
inline bool ReadCount(QoNetwork::QoBuffer& from, int& count) {
  return ReadNumber(from, count) && count >= 0 && count <= from.GetUnreadSize();
}

template <class Value>
bool ReadKept(QoNetwork::QoBuffer& from, Value& value, DateKind kind) {
  if constexpr (KeptRecord<Value>) {
    int id = 0;
    if (!ReadNumber(from, id)) return false;
    value = std::remove_reference_t<decltype(*value)>::Collection::GetInst(id);
  } else if constexpr (QoNetwork::WireNumber<Value>) {
    if (!ReadNumber(from, value)) return false;
    if constexpr (std::is_same_v<Value, double>) value = KeptDates::AsRead(value, kind);
  } else if constexpr (std::is_same_v<Value, std::string>) {
    const int begin = from.GetReadOffset();
    value = from.ReadString();
    return from.GetReadOffset() > begin + static_cast<int>(sizeof(int));
  } else if constexpr (std::is_same_v<Value, DateTime>) {
    double date = 0;
    if (!ReadKept(from, date, kind)) return false;
    value = DateTime::FromOA(date).value_or(DateTime());
  } else if constexpr (std::is_same_v<Value, Random>) {
    std::uint64_t state = 0;
    if (!ReadNumber(from, state)) return false;
    value = std::bit_cast<Random>(state);
  } else if constexpr (std::is_same_v<Value, QoNetwork::QoBuffer>) {
    int size = 0;
    if (!ReadCount(from, size)) return false;
    const int begin = from.GetReadOffset();
    value = {};
    value.WriteData(from.GetData().subspan(static_cast<std::size_t>(begin), static_cast<std::size_t>(size)));
    return from.MoveReadOffset(size);
  } else if constexpr (KeptGroup<Value>) {
    return std::apply([&](auto&... each) { return (ReadKept(from, each, kind) && ...); }, value);
  } else if constexpr (KeptList<Value>) {
    int count = 0;
    if (!ReadCount(from, count)) return false;
    value.clear();
    for (; count > 0; --count) {
      if constexpr (requires { typename Value::mapped_type; }) {
        typename Value::key_type key{};
        if (!ReadKept(from, key) || !ReadKept(from, value[std::move(key)], kind)) return false;
      } else {
        typename Value::value_type each{};
        if (!ReadKept(from, each, kind)) return false;
        if constexpr (KeptRecord<typename Value::value_type>) {
          if (!each) return false;
        }
        value.insert(value.end(), std::move(each));
      }
    }
  } else if constexpr (requires { value.has_value(); }) {
    bool is_there = false;
    if (!ReadNumber(from, is_there)) return false;
    value.reset();
    return !is_there || ReadKept(from, value.emplace(), kind);
  } else {
    return ReadTable<Value>(from, std::array{&value});
  }
  return true;
}
