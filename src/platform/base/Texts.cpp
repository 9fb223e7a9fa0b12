#include "platform/base/Texts.h"

#include <map>

#include "platform/base/Log.h"
#include "platform/base/xml/Xml.h"
#include "platform/storage/Resources.h"

namespace {

struct Table {
  std::string Language = "Chinese";
  bool IsRead = false;
  std::map<std::string, std::string, std::less<>> Known;
  // Keys that have no text. Each key is also stored as its own value, so that Get can return a reference to it.
  std::map<std::string, std::string, std::less<>> Missing;
};

// Reads the texts of the language. Logs elements that are not valid. If the file is missing or is no valid XML, reports
// the installation as damaged, which ends the game.
void Read(Table& table) {
  table.IsRead = true;
  const std::string name = "Texts/" + table.Language;
  const XmlDocument document(Resources::Text(name).value_or(""));
  if (!document.Root()) {
    Log::Write(LogLevel::Error, name + ": " + document.Error());
    Resources::ReportDamage(name);
  }
  for (XmlElement each = document.Root().FirstChild(); each; each = each.Next()) {
    const char* key = each.Attribute("Key");
    const char* value = each.Attribute("Value");
    std::string problem;
    if (!key || !value) {
      problem = "no key or no value: ";
    } else {
      const bool is_new = table.Known.emplace(key, value).second;
      if (!is_new) problem = "the key is there twice: ";
    }
    if (problem.empty()) continue;
    Log::Write(LogLevel::Error, name + ", line " + std::to_string(each.Line()) + ": " + problem + each.Source());
  }
}

Table& CurrentTable() {
  static auto* table = new Table;
  return *table;
}

Table& LoadedTable() {
  Table& table = CurrentTable();
  if (!table.IsRead) Read(table);
  return table;
}

}  // namespace

// A key without a text is logged once, and returned in place of the text.
const std::string& Texts::Get(std::string_view key) {
  Table& table = LoadedTable();
  const auto found = table.Known.find(key);
  if (found != table.Known.end()) return found->second;
  const auto missing = table.Missing.find(key);
  if (missing != table.Missing.end()) return missing->second;
  Log::Write(LogLevel::Warning, "There is no text for the key \"" + std::string(key) + "\"");
  return table.Missing.emplace(key, key).first->second;
}

bool Texts::Has(std::string_view key) { return LoadedTable().Known.contains(key); }

void Texts::SetLanguage(std::string_view name) {
  if (name == CurrentTable().Language) return;
  CurrentTable() = {};
  CurrentTable().Language = name;
}

const std::string& Texts::Language() { return CurrentTable().Language; }
