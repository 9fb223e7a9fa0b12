#pragma once

#include <string>
#include <string_view>

// Lets a test change the game's tables: it works on copies in a temporary folder. A table is named like its file in
// content/Bundles/XmlDB, such as "LocalTaskData".
class OwnTables {
 public:
  ~OwnTables();

  void AddRows(std::string_view table, std::string_view rows);
  // Sets attributes on the row of that ID: ChangeRow("LocalTaskData", 1000, R"(ShowHero="True")").
  void ChangeRow(std::string_view table, int id, const std::string& attributes);

 protected:
  // Loads the changed tables into this process. Returns their folder, so that the sandbox can load them, too, or "" if
  // none was changed.
  const std::string& LoadOwnTables();

 private:
  std::string Text(std::string_view table) const;
  void Write(std::string_view table, const std::string& text);

  std::string m_folder;
};
