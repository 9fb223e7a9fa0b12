/*
 * Edits the game's tables as text, in copies that belong to one test. The first Write creates a
 * temporary folder, and m_folder stays empty until then, which tells the other methods that
 * nothing was changed. Text prefers the test's copy, so several changes to one table add up.
 * LoadOwnTables has to come after the changes.
 */
#include "tests/support/OwnTables.h"

#include <cstdlib>
#include <filesystem>
#include <regex>
#include <stdexcept>

#include "app/Common.h"
#include "data/LocalDataManager.h"
#include "platform/storage/Resources.h"

namespace {

std::string TableFile(const std::string& folder, std::string_view table) {
  return folder + "/Bundles/XmlDB/" + std::string(table) + ".xml";
}

}  // namespace

OwnTables::~OwnTables() {
  // In OnMission, AtHome is the later base and is destroyed first, so the folder outlives it.
  if (!m_folder.empty()) std::filesystem::remove_all(m_folder);
}

void OwnTables::AddRows(std::string_view table, std::string_view rows) {
  std::string text = Text(table);
  Write(table, text.insert(text.rfind("</Datas>"), rows));
}

// Works on the text of the file: removes from the row those attributes that get a new value, and appends the new ones.
void OwnTables::ChangeRow(std::string_view table, int id, const std::string& attributes) {
  std::string text = Text(table);
  // The closing quote keeps ID 100 from matching the row with ID 1000. The ID must be the row's
  // first attribute.
  const std::string opening = "<Data ID=\"" + std::to_string(id) + "\"";
  const std::size_t found = text.find(opening);
  if (found == text.npos) throw std::runtime_error("there is no row " + std::to_string(id));
  const std::size_t begin = found + opening.size(), size = text.find("/>", begin) - begin;
  std::string unchanged = text.substr(begin, size);
  const std::regex name(R"((\w+)=["'])");
  for (std::sregex_iterator each(attributes.begin(), attributes.end(), name), end; each != end; ++each) {
    // The leading space keeps Type from matching the end of a longer name. For ShowHero="True", an
    // old ShowHero="False" is cut here and the new value is appended below, so the attribute does
    // not occur twice.
    unchanged = std::regex_replace(unchanged, std::regex(" " + each->str(1) + R"(="[^"]*")"), "");
  }
  Write(table, text.replace(begin, size, unchanged + " " + attributes));
}

const std::string& OwnTables::LoadOwnTables() {
  if (m_folder.empty()) return m_folder;
  Common::LoadTablesIfNeeded();
  Resources::SetFolders({m_folder, "tests/content", "content"});
  LocalDataManager::Instance().LoadData().MainTaskList();
  return m_folder;
}

// Returns the text of the table's file: the test's own copy if there is one, or else the game's.
std::string OwnTables::Text(std::string_view table) const {
  const std::optional<std::string> changed = m_folder.empty() ? std::nullopt : ReadFile(TableFile(m_folder, table));
  return changed ? *changed : ReadFile(TableFile("content", table)).value();
}

void OwnTables::Write(std::string_view table, const std::string& text) {
  if (m_folder.empty()) {
    m_folder = std::filesystem::temp_directory_path() / "tables-XXXXXX";
    // mkdtemp replaces the XXXXXX within m_folder itself, so later calls find the same folder.
    std::filesystem::create_directories(std::string(mkdtemp(m_folder.data())) + "/Bundles/XmlDB");
  }
  WriteFile(TableFile(m_folder, table), text);
}
