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

// Saves variables of the sandbox, the server for playing and testing. Declare them outside of functions, with a name:
//
//   Persistent<std::map<int, Customer>> customers("Customers");
//
// If you change the type of a variable, change its name, too. Otherwise, older save files cannot be read. Use the type
// double only for dates, because SavedDates treats all double values as dates.
class PersistentState {
 public:
  // Writes the values of all Persistent variables with their names. If ReadAll has found values for which no variable
  // exists, writes these values again, so that they are not lost.
  static void WriteAll(QoNetwork::QoBuffer& file);
  // Reads the saved values of all Persistent variables. Some values refer to records by id, so the records have to be
  // read first. Returns false if the data is invalid.
  static bool ReadAll(QoNetwork::QoBuffer& file);
  static void ResetAll();  // gives all Persistent variables their defaults
  // Whether a saved value has turned out to be invalid, and was dropped, since the last call.
  static bool HasLostValue();

 protected:
  PersistentState(std::string name, const std::string& type);
  PersistentState(const PersistentState&) = delete;
  PersistentState& operator=(const PersistentState&) = delete;
  virtual ~PersistentState();
  bool TakeSavedValue();

  const std::string m_name;
  const std::string m_label;  // the saved value has this label: name and type, such as "LastNews:float64"

 private:
  virtual void Write(QoNetwork::QoBuffer& to) const = 0;
  virtual bool Read(QoNetwork::QoBuffer& from) = 0;
  virtual void Reset() = 0;
};

enum class DateKind { Moment, Deadline };  // when something has happened, or until when something is valid

template <class Value>
std::string SavedTypeName();

template <class Value>
void WriteSaved(QoNetwork::QoBuffer& to, const Value& value);
// Returns false if the data is not a valid value of this type.
template <class Value>
bool ReadSaved(QoNetwork::QoBuffer& from, Value& value, DateKind kind = DateKind::Moment);

template <class Value>
class Persistent : PersistentState {
 public:
  explicit Persistent(std::string name, Value value = {})
      : PersistentState(std::move(name), SavedTypeName<Value>()), m_default(std::move(value)), m_value(m_default) {
    TakeSavedValue();
  }

  Value& operator*() { return m_value; }
  const Value& operator*() const { return m_value; }
  Value* operator->() { return &m_value; }
  const Value* operator->() const { return &m_value; }

 private:
  void Write(QoNetwork::QoBuffer& to) const override { WriteSaved(to, m_value); }
  bool Read(QoNetwork::QoBuffer& from) override {
    Value value = m_default;
    if (!ReadSaved(from, value) || from.GetUnreadSize() > 0) return false;
    m_value = std::move(value);
    return true;
  }
  void Reset() override { m_value = m_default; }

  const Value m_default;
  Value m_value;
};

// --- the format of saved values ---

// Lists the fields of a struct that contain deadlines. If the computer's clock was set back, SavedDates changes other
// dates, but not deadlines.
#define DEADLINES(Class, ...) MEMBER_LIST(VisitDeadlines, Class, __VA_ARGS__)

// Called for structs without deadlines.
template <class Asking, class Visitor>
constexpr void VisitDeadlines(const void*, std::type_identity<Asking>, Visitor&&) {}

// Corrects the dates in a saved world if the computer's clock was set back after the world was saved. Past events stay
// in the past, and future events stay as far away as before. Deadlines, such as the last day of a subscription, do not
// change.
//
// If the clock later seems to have been set forward again, SavedDates restores the old dates.
class SavedDates {
 public:
  static void Write(QoNetwork::QoBuffer& file);
  // Reads when the file was written. ReadSaved needs this time to correct the dates that follow in the file.
  static bool Read(QoNetwork::QoBuffer& file);
  static void Reset();

  static bool WasClockSetBack() { return m_written > m_read; }
  // When the world was saved or, if the computer's clock was set back since then, when the world was read.
  static double TimeOfSave() { return std::min(m_written, m_read); }
  static double Correct(double date, DateKind kind);

 private:
  // A setback of the computer's clock: it showed the time `From` when the world was saved, but the earlier time `To`
  // when the world was read.
  struct Setback {
    double To = 0, From = 0;
    // Apply has not changed these deadlines, so Undo must not change them either.
    std::set<double> Deadlines;
    FIELDS(Setback, To, From, Deadlines)

    double Length() const { return From - To; }
    double Apply(double date, DateKind kind);       // corrects a saved date after this setback
    double Undo(double date, DateKind kind) const;  // corrects it when the clock was set forward again
  };

  static inline double m_written = 0, m_read = 0;  // when the saved world was written, and when it was read
  // The times when the computer's clock was set back and not set forward again since. The latest one is at the end.
  static inline std::vector<Setback> m_setbacks;
  // Setbacks after which the clock was set forward again. For each of them, Correct calls Undo.
  static inline std::vector<Setback> m_undone;
};

// These concepts recognize types that are saved in a special way: pointers to records, tuples (also pairs and arrays),
// and containers.
template <class Value>
concept SavedRecord = requires(Value value) {
  value->TribeInstID;
};
template <class Value>
concept SavedTuple = requires {
  std::tuple_size<Value>::value;
};
template <class Value>
concept SavedContainer = requires(Value value) {
  value.insert(value.end(), *value.begin());
};

// Describes the type of a value, such as "int32" or "[text]". Saved with the value, the description helps to notice
// when the type has changed.
template <class Value>
std::string SavedTypeName() {
  if constexpr (SavedRecord<Value>) {
    return "record";  // a pointer to a record
  } else if constexpr (std::is_same_v<Value, bool>) {
    return "bool";
  } else if constexpr (std::is_arithmetic_v<Value>) {
    const char* kind = std::is_floating_point_v<Value> ? "float" : std::is_signed_v<Value> ? "int" : "uint";
    return kind + std::to_string(8 * sizeof(Value));
  } else if constexpr (std::is_same_v<Value, std::string>) {
    return "text";
  } else if constexpr (std::is_same_v<Value, DateTime>) {
    return SavedTypeName<double>();
  } else if constexpr (std::is_same_v<Value, Random>) {
    return "random";
  } else if constexpr (std::is_same_v<Value, QoNetwork::QoBuffer>) {
    return "bytes";
  } else if constexpr (SavedTuple<Value>) {
    std::string types;
    const auto add = [&types](const std::string& type) { types += (types.empty() ? "" : " ") + type; };
    std::apply([&add](const auto&... each) { (add(SavedTypeName<std::decay_t<decltype(each)>>()), ...); }, Value());
    return types;
  } else if constexpr (SavedContainer<Value>) {
    return "[" + SavedTypeName<typename Value::value_type>() + "]";
  } else if constexpr (requires(Value value) { value.has_value(); }) {
    return SavedTypeName<typename Value::value_type>() + "?";
  } else {
    return "struct";
  }
}

// A saved field or variable has a label with its name and type, such as "Grade:int32". Old files lack the type.
inline std::string_view NameIn(std::string_view label) { return label.substr(0, label.find(':')); }
inline std::string LabelOf(std::string_view name, const std::string& type) { return std::string(name) + ":" + type; }

template <class Value>
constexpr int CountFields() {
  int count = 0;
  ForEachField<Value>([&count](std::string_view, auto) { ++count; });
  return count;
}

// Writes structs as a table: the number of fields, and then a column for each field. A column consists of the field's
// label, the total size of its values in bytes, and the values.
template <class Value>
void WriteTable(QoNetwork::QoBuffer& to, std::span<const Value* const> structs) {
  static_assert(CountFields<Value>() > 0, "the struct needs FIELDS to be saved");
  to.Write(CountFields<Value>());
  ForEachField<Value>([&](std::string_view name, auto field) {
    using Field = std::decay_t<decltype(std::declval<Value>().*field)>;
    constexpr int UnknownSize = 0;  // replaced by the right size after the values are written
    to.Write(LabelOf(name, SavedTypeName<Field>()), UnknownSize);
    const int begin = to.GetWriteOffset();
    for (const Value* each : structs) WriteSaved(to, each->*field);
    const int end = to.GetWriteOffset();
    to.SetWriteOffset(begin - static_cast<int>(sizeof UnknownSize));  // back to the size
    to.Write(end - begin);
    to.SetWriteOffset(end);
  });
}

// Returns Deadline if the field of the struct `Value` contains deadlines, otherwise Moment.
template <class Value>
DateKind KindOfDates(std::string_view field) {
  DateKind kind = DateKind::Moment;
  VisitDeadlines(static_cast<const Value*>(nullptr), std::type_identity<void>{}, [&](std::string_view deadline, auto) {
    if (deadline == field) kind = DateKind::Deadline;
  });
  return kind;
}

// Reads one column of a table: the values of one field in all structs. Returns false if the values are invalid.
template <class Value>
bool ReadColumn(QoNetwork::QoBuffer& from, std::string_view label, std::span<Value* const> structs, auto field) {
  using Field = std::decay_t<decltype(std::declval<Value>().*field)>;
  const std::string_view name = NameIn(label);
  const bool has_type = label != name;  // in old files, the label is only the name
  if (has_type && label != LabelOf(name, SavedTypeName<Field>())) return false;
  const DateKind kind = KindOfDates<Value>(name);
  return std::ranges::all_of(structs, [&](Value* each) { return ReadSaved(from, each->*field, kind); });
}

// Reads structs that WriteTable has written. Since then, fields may have been added to the struct or removed from it.
template <class Value>
bool ReadTable(QoNetwork::QoBuffer& from, std::span<Value* const> structs) {
  const int columns = from.ReadInt32();  // a column contains the values of one field in all structs
  for (int i = 0; i < columns; ++i) {
    const auto [label, size] = from.Read<std::string, int>();
    const std::string_view name = NameIn(label);
    if (name.empty() || size < 0 || size > from.GetUnreadSize()) return false;
    const int end = from.GetReadOffset() + size;
    bool is_valid = true;  // stays true if the struct has no such field any more; then the column is skipped
    ForEachField<Value>([&, &label = label](std::string_view field_name, auto field) {
      if (field_name == name) is_valid = ReadColumn(from, label, structs, field) && from.GetReadOffset() == end;
    });
    if (!is_valid) return false;
    from.SetReadOffset(end);
  }
  return true;
}

// Writes one value to the saved world. If the value is a pointer to a record, writes only the record's id.
template <class Value>
void WriteSaved(QoNetwork::QoBuffer& to, const Value& value) {
  if constexpr (SavedRecord<Value>) {
    to.Write(value ? value->ID : 0);  // the value is a pointer to a record
  } else if constexpr (requires { to.Write(value); }) {
    to.Write(value);  // a number or a text
  } else if constexpr (std::is_same_v<Value, DateTime>) {
    to.Write(value.ToOA());
  } else if constexpr (std::is_same_v<Value, Random>) {
    to.Write(std::bit_cast<std::uint64_t>(value));
  } else if constexpr (std::is_same_v<Value, QoNetwork::QoBuffer>) {
    to.Write(value.GetAllDataSize());
    to.WriteData(value.GetData());
  } else if constexpr (SavedTuple<Value>) {
    std::apply([&to](const auto&... each) { (WriteSaved(to, each), ...); }, value);
  } else if constexpr (SavedContainer<Value>) {
    to.Write(static_cast<int>(value.size()));
    for (const auto& each : value) WriteSaved(to, each);
  } else if constexpr (requires { value.has_value(); }) {
    to.Write(value.has_value());
    if (value) WriteSaved(to, *value);
  } else {
    WriteTable<Value>(to, std::array{&value});  // a struct is a table with one row
  }
}

template <QoNetwork::WireNumber Number>
bool ReadNumber(QoNetwork::QoBuffer& from, Number& value) {
  const bool is_complete = from.GetUnreadSize() >= static_cast<int>(sizeof value);
  value = from.Read<Number>();
  return is_complete;
}

// Reads how many values follow. Returns false if there are more values than unread bytes.
inline bool ReadCount(QoNetwork::QoBuffer& from, int& count) {
  return ReadNumber(from, count) && count >= 0 && count <= from.GetUnreadSize();
}

// Reads one value that WriteSaved has written. Returns false if the data is not a valid value of this type.
template <class Value>
bool ReadSaved(QoNetwork::QoBuffer& from, Value& value, DateKind kind) {
  if constexpr (SavedRecord<Value>) {
    int id = 0;
    if (!ReadNumber(from, id)) return false;
    value = std::remove_reference_t<decltype(*value)>::Collection::GetInst(id);
  } else if constexpr (QoNetwork::WireNumber<Value>) {
    if (!ReadNumber(from, value)) return false;
    if constexpr (std::is_same_v<Value, double>) value = SavedDates::Correct(value, kind);
  } else if constexpr (std::is_same_v<Value, std::string>) {
    const int begin = from.GetReadOffset();
    value = from.ReadString();
    return from.GetReadOffset() > begin + static_cast<int>(sizeof(int));
  } else if constexpr (std::is_same_v<Value, DateTime>) {
    double date = 0;
    if (!ReadSaved(from, date, kind)) return false;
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
  } else if constexpr (SavedTuple<Value>) {
    return std::apply([&](auto&... each) { return (ReadSaved(from, each, kind) && ...); }, value);
  } else if constexpr (SavedContainer<Value>) {
    int count = 0;
    if (!ReadCount(from, count)) return false;
    value.clear();
    for (; count > 0; --count) {
      if constexpr (requires { typename Value::mapped_type; }) {
        typename Value::key_type key{};
        if (!ReadSaved(from, key) || !ReadSaved(from, value[std::move(key)], kind)) return false;
      } else {
        typename Value::value_type each{};
        if (!ReadSaved(from, each, kind)) return false;
        if constexpr (SavedRecord<typename Value::value_type>) {
          if (!each) return false;  // the record does not exist any more
        }
        value.insert(value.end(), std::move(each));
      }
    }
  } else if constexpr (requires { value.has_value(); }) {
    bool has_value = false;
    if (!ReadNumber(from, has_value)) return false;
    value.reset();
    return !has_value || ReadSaved(from, value.emplace(), kind);
  } else {
    return ReadTable<Value>(from, std::array{&value});
  }
  return true;
}
