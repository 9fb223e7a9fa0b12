#include "data/TableLoader.h"

#include "data/BinaryTables.h"
#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/storage/Resources.h"

void TableLoader::Open(const RowType& type, const TableInfo& info, KeyError key_error) {
  m_type = &type;
  m_info = info;
  m_key_error = key_error;
  m_reader.reset();

  const std::string name = "Local" + std::string(type.Name());
  std::optional<std::string> text =
      m_folder.empty() ? Resources::Text("Bundles/XmlDB/" + name) : ReadFile(m_folder + "/" + name + ".xml");
  if (!text) return LogLine(std::string(type.Name()) + ", Error : there is no such file");
  m_reader.emplace(std::move(*text));
  while (m_reader->Next() && (m_reader->Depth() != 2 || m_reader->Tag() != "Datas")) {
  }
}

bool TableLoader::NextRow() {
  while (m_reader && m_reader->Next() && m_reader->Depth() > 2) {
    if (m_reader->Depth() > 3 || m_reader->Tag() != "Data") continue;
    const XmlReader::Attribute* first = m_reader->Find(m_info.Key);
    const XmlReader::Attribute* second = m_info.SecondKey.empty() ? first : m_reader->Find(m_info.SecondKey);
    if (!first || !second) continue;
    const auto key = ParseInt(first->Value);
    const auto second_key = ParseInt(second->Value);
    if (key && second_key) {
      m_key = *key;
      m_second_key = *second_key;
      return true;
    }
    std::string line = m_type->QualifiedName() + ", " + std::string(m_info.Key);
    line += m_info.SecondKey.empty() ? " Can't Parse To INT!" : ", ";
    if (m_key_error == KeyError::WithElement) line += (m_info.SecondKey.empty() ? "\n" : "") + m_reader->Source();
    LogLine(line);
  }
  return false;
}

void TableLoader::Fill(void* row) {
  if (row) return m_type->FillFromXml(row, *m_reader, m_generate_bin);
  const std::string table = m_type->QualifiedName();
  if (m_info.SecondKey.empty()) {
    LogLine(table + ", " + std::string(m_info.Key) + " = " + std::to_string(m_key) + " already Exists!");
  } else {
    LogLine(table + ", key already exists: " + std::to_string(m_second_key) + ", " + std::string(m_type->Name()) +
            ", " + std::to_string(m_key));
  }
}

bool TableLoader::Close() {
  while (m_reader && m_reader->Next()) {
  }
  if (!m_reader || m_reader->Error().empty()) return true;
  LogLine(std::string(m_type->Name()) + ", Error : " + m_reader->Error());
  return false;
}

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
