#include "data/TableLoader.h"

#include <utility>

#include "data/BinaryTables.h"
#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/storage/Resources.h"

// Opens the file of a table and goes to its first row. A missing or damaged file counts as an empty table.
void TableLoader::Open(const RowType& type, const TableInfo& info, KeyError key_error) {
  m_type = &type;
  m_info = info;
  m_key_error = key_error;

  const std::string name = "Local" + std::string(type.Name());
  const std::optional<std::string> text =
      m_folder.empty() ? Resources::Text("Bundles/XmlDB/" + name) : ReadFile(m_folder + "/" + name + ".xml");
  m_document.emplace(text.value_or(""));
  m_next = m_document->Root().FirstChild("Datas").FirstChild();
  if (m_document->Error().empty()) return;
  LogLine(std::string(type.Name()) + ", Error : " + (text ? m_document->Error() : "there is no such file"));
  Resources::ReportDamage("Bundles/XmlDB/" + name);
}

// Goes to the next row that has valid keys. Rows without keys or with invalid ones are skipped, and the latter are
// logged. Returns false at the end of the table.
bool TableLoader::NextRow() {
  while (m_next) {
    m_row = m_next;
    m_next = m_next.Next();
    if (m_row.Tag() != "Data") continue;
    const char* first = m_row.Attribute(m_info.Key);
    const char* second = m_info.SecondKey.empty() ? first : m_row.Attribute(m_info.SecondKey);
    if (!first || !second) continue;
    const auto key = ParseInt(first);
    const auto second_key = ParseInt(second);
    if (key && second_key) {
      m_key = *key;
      m_second_key = *second_key;
      return true;
    }
    std::string line = m_type->QualifiedName() + ", " + std::string(m_info.Key);
    line += m_info.SecondKey.empty() ? " Can't Parse To INT!" : ", ";
    if (m_key_error == KeyError::WithElement) line += (m_info.SecondKey.empty() ? "\n" : "") + m_row.Source();
    LogLine(line);
  }
  return false;
}

// Reads the current row of the file into the given object. The object is null if the table already has a row with this
// key; then that is only logged.
void TableLoader::Fill(void* row) {
  if (row) return m_type->FillFromXml(row, m_row, m_generate_bin);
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
    ++m_load_progress;
  });
  if (generate_bin) WriteBinaryTables(*this);
  m_load_progress = 100;
  LogLine("Finish LocalData Load");
}
