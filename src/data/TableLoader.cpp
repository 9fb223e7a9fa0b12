#include "data/TableLoader.h"

#include <utility>

#include "data/BinaryTables.h"
#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/storage/Resources.h"

// Opens the file of a table and goes to its first row. The game ends if the file is missing or damaged.
void TableLoader::Open(const RowType& type, const TableInfo& info, KeyError key_error) {
  m_type = &type;
  m_info = info;
  m_key_error = key_error;

  const std::string name = "Local" + std::string(type.Name());
  const std::string path = "Bundles/XmlDB/" + name;
  const bool is_in_content = m_folder.empty();
  const std::optional<std::string> text =
      is_in_content ? Resources::Text(path) : ReadFile(m_folder + "/" + name + ".xml");
  m_document.emplace(text.value_or(""));
  m_next = m_document->Root().FirstChild("Datas").FirstChild();
  const std::string error = text ? m_document->Error() : "there is no such file";
  if (error.empty()) return;
  LogLine(std::string(type.Name()) + ", Error : " + error);
  Resources::ReportDamage(path);  // ends the game
}

// Goes to the next row that has valid keys. Returns false at the end of the table.
bool TableLoader::NextRow() {
  while (m_next) {
    m_row = m_next;
    m_next = m_next.Next();
    if (m_row.Tag() == "Data" && ReadKeys()) return true;
  }
  return false;
}

// Reads the keys of the current row. Some tables have two, most have only one. Returns false if a key is missing or
// invalid. Invalid ones are logged.
bool TableLoader::ReadKeys() {
  const bool has_second_key = !m_info.SecondKey.empty();
  const char* key_text = m_row.Attribute(m_info.Key);
  // If the table has only one key, it also serves as the second key.
  const char* second_text = has_second_key ? m_row.Attribute(m_info.SecondKey) : key_text;
  if (!key_text || !second_text) return false;
  const std::optional<int> key = ParseInt(key_text);
  const std::optional<int> second_key = ParseInt(second_text);
  if (!key || !second_key) {
    LogInvalidKey();
    return false;
  }
  m_key = *key;
  m_second_key = *second_key;
  return true;
}

void TableLoader::LogInvalidKey() const {
  const bool has_second_key = !m_info.SecondKey.empty();
  std::string line = m_type->QualifiedName() + ", " + std::string(m_info.Key);
  line += has_second_key ? ", " : " Can't Parse To INT!";
  if (m_key_error == KeyError::WithElement) line += (has_second_key ? "" : "\n") + m_row.Source();
  LogLine(line);
}

// Reads the current row of the file into the given object. The object is null if the table already has a row with this
// key.
void TableLoader::Fill(void* row) {
  if (row) {
    m_type->FillFromXml(row, m_row, m_generate_bin);
  } else {
    LogKeyExists();
  }
}

void TableLoader::LogKeyExists() const {
  const std::string table = m_type->QualifiedName();
  if (m_info.SecondKey.empty()) {
    LogLine(table + ", " + std::string(m_info.Key) + " = " + std::to_string(m_key) + " already Exists!");
  } else {
    LogLine(table + ", key already exists: " + std::to_string(m_second_key) + ", " + std::string(m_type->Name()) +
            ", " + std::to_string(m_key));
  }
}

// Loads all tables from their XML files. With generate_bin, also writes them into binary files.
void LocalData::Load(const std::string& xml_path, bool generate_bin) {
  LogLine("Start LocalData Load");
  m_load_progress = 0;
  TableLoader loader(xml_path, generate_bin);
  ForEachTable(*this, [&](auto& table, const TableInfo& info) {
    loader.Load(table, info);
    ++m_load_progress;  // one percent for each table; there are fewer than 100
  });
  if (generate_bin) WriteBinaryTables(*this);
  m_load_progress = 100;
  LogLine("Finish LocalData Load");
}
