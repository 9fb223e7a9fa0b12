#include "data/TableLoader.h"

#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/storage/Resources.h"

namespace {

void LogLine(const std::string& line) { Log::Write(LogLevel::Log, line); }

}  // namespace

const std::vector<TableLoader::Element>& TableLoader::Open(const RowType& type, const TableInfo& info,
                                                           ShowElement show) {
  m_type = &type;
  m_elements.clear();

  const std::string name = "Local" + std::string(type.Name());
  std::optional<std::string> text =
      m_folder.empty() ? Resources::Text("Bundles/XmlDB/" + name) : ReadFile(m_folder + "/" + name + ".xml");
  if (!text) {
    LogLine(std::string(type.Name()) + ", Error : there is no such file");
    return m_elements;
  }
  m_document = std::make_unique<XmlDocument>(std::move(*text));
  if (!m_document->Error().empty()) {
    LogLine(std::string(type.Name()) + ", Error : " + m_document->Error());
    return m_elements;
  }

  for (XmlElement row = m_document->Root().FirstChild("Datas").FirstChild(); row; row = row.Next()) {
    if (row.Tag() != "Data") continue;
    const char* key_text = row.Attribute(info.Key);
    const char* second_text = info.SecondKey.empty() ? "0" : row.Attribute(info.SecondKey);
    if (!key_text || !second_text) continue;
    const auto key = ParseInt(key_text);
    const auto second_key = ParseInt(second_text);
    if (key && second_key) {
      m_elements.push_back({*key, *second_key, row});
      continue;
    }
    std::string line = type.QualifiedName() + ", " + std::string(info.Key);
    line += info.SecondKey.empty() ? " Can't Parse To INT!" : ", ";
    if (show == ShowElement::Yes) line += (info.SecondKey.empty() ? "\n" : "") + row.Source();
    LogLine(line);
  }
  return m_elements;
}

void TableLoader::LogRepeatedKey(const TableInfo& info, const Element& element) const {
  const std::string table = m_type->QualifiedName();
  if (info.SecondKey.empty()) {
    LogLine(table + ", " + std::string(info.Key) + " = " + std::to_string(element.Key) + " already Exists!");
  } else {
    LogLine(table + ", key already exists: " + std::to_string(element.SecondKey) + ", " + std::string(m_type->Name()) +
            ", " + std::to_string(element.Key));
  }
}
