#include "data/BinaryTables.h"

#include "data/DataServices.h"
#include "data/Tables.h"
#include "platform/base/Log.h"

BinaryRows::BinaryRows(const RowType& type, int key)
    : m_type(type),
      m_name("Binary" + std::string(type.Name()) + "_" + std::to_string(key)),
      m_data(DataServices::LoadBinary(m_name)),
      m_reader(m_data ? *m_data : std::string_view()) {}

std::optional<int> BinaryRows::ReadInt() {
  if (!m_data) return std::nullopt;
  const std::optional<int> value = m_reader.ReadInt();
  if (!value) LogError("the data ends before a count or a key");
  return value;
}

bool BinaryRows::HasMore() const {
  if (m_data && m_reader.IsAtEnd()) LogError("the data ends before a row");
  return !m_reader.IsAtEnd();
}

void BinaryRows::LogError(std::string_view description) const {
  Log::Write(LogLevel::Log, m_name + ", Error : " + std::string(description));
}

namespace {

// Writes a binary file. If the file only has the rows of one key, `name_end` contains this key, such as "_100500".
// Otherwise, `name_end` is empty.
void Save(const RowType& type, const std::string& name_end, const BinaryRowWriter& file) {
  const std::string name = "Bundles/BinDB/Binary" + std::string(type.Name()) + name_end + ".bytes";
  if (!Resources::Write(name, file.Data())) Log::Write(LogLevel::Log, name + ", Error : the file can't be written");
}

// One row to write, with its key if the file contains keys.
struct Entry {
  std::optional<int> Key;
  const void* Row;
};
using Entries = std::vector<Entry>;

// Returns the content of a binary file: the number of rows, then the rows. If a row has a key, the key comes before it.
BinaryRowWriter FileOf(const RowType& type, const Entries& entries) {
  BinaryRowWriter file;
  file.WriteInt(static_cast<int>(entries.size()));
  for (const Entry& entry : entries) {
    if (entry.Key) file.WriteInt(*entry.Key);
    type.WriteBinary(entry.Row, file);
  }
  return file;
}

// Writes a plain list of rows into one file.
template <class Row>
void Write(const LocalData::List<Row>& table, const TableInfo&) {
  Entries entries;
  for (const Row& row : table) entries.push_back({std::nullopt, &row});
  Save(RowTypeOf<Row>(), "", FileOf(RowTypeOf<Row>(), entries));
}

// Writes a table with one row for each key. If it is loaded on demand, each row whose key is above MaxSharedKey gets a
// file of its own. All other rows share one file.
void WriteRowsWithKeys(const RowType& type, const Entries& rows, const TableInfo& info) {
  Entries shared_rows;
  for (const Entry& entry : rows) {
    const int key = *entry.Key;
    const bool is_shared = !info.OnDemand || (info.MaxSharedKey > 0 && key <= info.MaxSharedKey);
    if (is_shared) {
      shared_rows.push_back(entry);
    } else {
      BinaryRowWriter own_file;
      type.WriteBinary(entry.Row, own_file);
      Save(type, "_" + std::to_string(key), own_file);
    }
  }
  const bool has_shared_file = !info.OnDemand || info.MaxSharedKey > 0;
  if (has_shared_file) Save(type, "", FileOf(type, shared_rows));
}

// Writes a table with one row for each key.
template <class Row>
void Write(const LocalData::Map<Row>& table, const TableInfo& info) {
  Entries rows;
  for (const auto& [key, row] : table) rows.push_back({key, &row});
  WriteRowsWithKeys(RowTypeOf<Row>(), rows, info);
}

// Writes a table with several rows for each key. If the game loads the table on demand, each key gets a file with all
// its rows; otherwise there is one file.
template <class Row>
void Write(const LocalData::Groups<Row>& table, const TableInfo& info) {
  const RowType& type = RowTypeOf<Row>();
  Entries all_rows;  // stays empty if each key gets a file of its own
  for (const auto& [key, rows] : table) {
    if (info.OnDemand) {
      Entries rows_of_key;
      constexpr std::nullopt_t NoKey = std::nullopt;  // the key is not in the file, but in the file's name
      for (const Row& row : rows) rows_of_key.push_back({NoKey, &row});
      Save(type, "_" + std::to_string(key), FileOf(type, rows_of_key));
    } else {
      for (const Row& row : rows) all_rows.push_back({key, &row});
    }
  }
  if (!info.OnDemand) Save(type, "", FileOf(type, all_rows));
}

// Writes a table whose rows have two keys. Each first key gets a file of its own, with the second key before each row.
template <class Row>
void Write(const LocalData::MapOfMaps<Row>& table, const TableInfo&) {
  for (const auto& [key, rows] : table) {
    Entries entries;
    for (const auto& [second_key, row] : rows) entries.push_back({second_key, &row});
    Save(RowTypeOf<Row>(), "_" + std::to_string(key), FileOf(RowTypeOf<Row>(), entries));
  }
}

}  // namespace

void WriteBinaryTables(LocalData& bank) {
  ForEachTable(bank, [](const auto& table, const TableInfo& info) { Write(table, info); });
}
