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

// How the sandbox saves its world (see WorldFile for the file itself):
//
// - The records of the model. Saved.cpp lists the fields that are saved for each kind.
// - Other values. They are declared as Persistent variables with a name, outside of functions:
//
//     Persistent<std::map<int, Customer>> customers("Customers");
//     ...
//     customers->try_emplace(tribe.ID);
//
// A persistent value is a number, a date, a text, a Random, a record, a buffer, a struct with FIELDS, or a container or
// pair of these. A variable without a value in the file begins with its default. If you change the type of a value,
// change its name, too. Otherwise worlds of older versions cannot be read.
//
// Structs are saved with the names of their fields, so fields can be added, removed and moved. Pointers to records are
// saved as ids.
//
// Use the type double only for dates, because SavedDates treats all double values as dates. If the computer's clock was
// set back after the world was saved, SavedDates moves dates back that are in the future now. But it must not move
// deadlines, so list the fields that contain deadlines in DEADLINES. A deadline is a date until which something is
// valid, such as the last day of a subscription. If that date were moved back, the subscription could be over at once.
class PersistentState {
 public:
  // Writes the values of all Persistent variables with their names. If ReadAll has found values for which no variable
  // exists, writes these values again, so that they are not lost.
  static void WriteAll(QoNetwork::QoBuffer& file);
  // Reads the saved values of all Persistent variables. Some values refer to records by id, so the records have to be
  // read first. Returns false if the data is invalid.
  static bool ReadAll(QoNetwork::QoBuffer& file);
  static void ResetAll();  // gives all Persistent variables their defaults
  // Variables that are created after ReadAll take their saved values when they are created. Returns whether such a
  // value was invalid, and is therefore lost. Counts only values that were lost since the last call.
  static bool HasLostValue();

 protected:
  PersistentState(std::string name, const std::string& type);
  PersistentState(const PersistentState&) = delete;
  PersistentState& operator=(const PersistentState&) = delete;
  virtual ~PersistentState();
  bool TakeSavedValue();  // uses the value from the file, if there is one; returns false if it is invalid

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

// Lists those fields of a struct that contain dates until which something is valid.
#define DEADLINES(Class, ...) MEMBER_LIST(VisitDeadlines, Class, __VA_ARGS__)

// Visits nothing, for structs without DEADLINES. For other structs, DEADLINES defines a more specific overload, which
// the compiler prefers.
template <class Asking, class Visitor>
constexpr void VisitDeadlines(const void*, std::type_identity<Asking>, Visitor&&) {}

// Corrects the dates in a saved world if the computer's clock was set back after the world was saved. For example, the
// clock showed May 20 when the world was saved, and shows May 10 when it is read:
//
// - Dates before May 10 do not change.
// - Dates between May 10 and May 20 belong to past events, but would be in the future now. They are moved into the last
//   minute before the present time, and keep their order.
// - Dates after May 20 belong to future events. They are moved back by ten days: what was due in an hour still is.
// - Deadlines, such as the last day of a subscription, do not change.
//
// Later, the player may set the clock forward again. SavedDates assumes that he has done so if the clock has advanced
// by at least ten days since the world was last saved. Then the dates that were moved back get their old values. Dates
// that were created after the clock was set back are moved forward by ten days.
//
// If the clock was set back by less than a day, dates are never moved forward again. Otherwise, if the game was closed
// for some hours, SavedDates could assume that the clock was set forward.
class SavedDates {
 public:
  static void Write(QoNetwork::QoBuffer& file);
  // Reads the time when the file was written, and finds out whether the computer's clock was set back since then. Call
  // this function first: ReadSaved needs the result to correct the dates that follow in the file. Returns false if the
  // data is invalid.
  static bool Read(QoNetwork::QoBuffer& file);
  static void Reset();

  static bool WasClockSetBack() { return m_written > m_read; }
  static double TimeOfSave() { return std::min(m_written, m_read); }  // when the file was written; never in the future
  static double Correct(double date, DateKind kind);

 private:
  // A setback of the computer's clock: it showed the time `From` when the world was saved, but the earlier time `To`
  // when the world was read.
  struct Setback {
    double To = 0, From = 0;
    // Deadlines that are later than `To`. Apply does not change them, and remembers them here, so that Undo does not
    // change them, either.
    std::set<double> Deadlines;
    FIELDS(Setback, To, From, Deadlines)

    double Length() const { return From - To; }
    // Returns the new value of a date after the clock was set back: dates after `To` are moved back, except for
    // deadlines.
    double Apply(double date, DateKind kind);
    // Returns the new value of a date after the clock was set forward again. Moves the date forward if Apply has moved
    // it back, or if it was created while the clock was behind.
    double Undo(double date, DateKind kind) const;
  };

  static inline double m_written = 0, m_read = 0;  // when the saved world was written, and when it was read
  // The times when the computer's clock was set back and not set forward again since. The latest one is at the end.
  static inline std::vector<Setback> m_setbacks;
  // The times when the clock was set back, but was set forward again before the world was read. The world was saved
  // while the clock was behind, so dates in it may be too early now. Correct moves them forward.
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

// Describes the type of a saved value, such as "int32", or "[text]" for a list of texts. The description is saved with
// the value. If a later version of the game expects a type with another description, it notices the difference and does
// not misread the value. But all structs have the same description, "struct", and all pointers to records are "record".
template <class Value>
std::string SavedTypeName() {
  if constexpr (SavedRecord<Value>) {
    return "record";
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

// A label in the saved file consists of name and type, such as "Grade:int32". In old files it is only the name.
inline std::string_view NameIn(std::string_view label) { return label.substr(0, label.find(':')); }
inline std::string LabelOf(std::string_view name, const std::string& type) { return std::string(name) + ":" + type; }

template <class Value>
constexpr int CountFields() {
  int count = 0;
  ForEachField<Value>([&count](std::string_view, auto) { ++count; });
  return count;
}

// Writes structs as a table. The table begins with the number of fields. Then it has a column for each field: the
// field's label (name and type), the total size of the column's values in bytes, and the value that the field has in
// each struct. With the size, ReadTable can skip the columns of unknown fields.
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
    to.SetWriteOffset(begin - static_cast<int>(sizeof UnknownSize));
    to.Write(end - begin);
    to.SetWriteOffset(end);
  });
}

// Whether the dates in this field of a struct or record are deadlines.
template <class Value>
DateKind KindOfDates(std::string_view field) {
  DateKind kind = DateKind::Moment;
  VisitDeadlines(static_cast<const Value*>(nullptr), std::type_identity<void>{}, [&](std::string_view deadline, auto) {
    if (deadline == field) kind = DateKind::Deadline;
  });
  return kind;
}

// Reads one column of a table: the values of one field in all structs. Returns false if the values are invalid, or if
// the label in the file says that they have another type than the field.
template <class Value>
bool ReadColumn(QoNetwork::QoBuffer& from, std::string_view label, std::span<Value* const> structs, auto field) {
  using Field = std::decay_t<decltype(std::declval<Value>().*field)>;
  const std::string_view name = NameIn(label);
  const bool has_type = label != name;  // old files have no types
  if (has_type && label != LabelOf(name, SavedTypeName<Field>())) return false;
  const DateKind kind = KindOfDates<Value>(name);
  return std::ranges::all_of(structs, [&](Value* each) { return ReadSaved(from, each->*field, kind); });
}

// Reads structs that WriteTable has written as a table. Each column of the table has the label of a field, the total
// size of its values in bytes, and the value that the field has in each struct. Columns are skipped if their field does
// not exist any more. Fields without a column keep their defaults. Returns false if the data is invalid.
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

// Writes one value to the saved world. Numbers and texts have the same format as in packets. If the value is a pointer
// to a record, writes only the record's id, because Saved.cpp saves the records themselves.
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

// Reads the number of the following values. Each has at least one byte, so there cannot be more values than unread
// bytes.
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
