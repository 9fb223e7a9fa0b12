#pragma once

#include <string>
#include <string_view>

// Copies of the game's tables, with rows of a test's own. A table is named as its file is: "LocalTaskData".
class OwnTables {
 public:
  ~OwnTables();

  void AddRows(std::string_view table, std::string_view rows);
  // Sets attributes on the row of that ID: ChangeRow("LocalTaskData", 1000, R"(ShowHero="True")").
  void ChangeRow(std::string_view table, int id, const std::string& attributes);

 protected:
  // Has this process use them. The answer is their folder; "" while no table has been changed.
  const std::string& LoadOwnTables();

 private:
  std::string Text(std::string_view table) const;
  void Write(std::string_view table, const std::string& text);

  std::string m_folder;
};
