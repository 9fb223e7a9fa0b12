#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

#include "data/DataServices.h"
#include "data/LocalDataManager.h"

// For tests that bring their own tables.
class BankTest : public testing::Test {
 protected:
  BankTest();
  ~BankTest() override;

  // Loads tables with these rows, written as in the XML files of the game, but without the enclosing elements. The keys
  // are the names of the row types. All other tables are missing, which is not recorded in Lines.
  LocalData& Load(const std::map<std::string, std::string>& tables);
  LocalData& LoadFiles(const std::map<std::string, std::string>& files);

  std::string Folder;                         // replaces content/
  std::vector<std::string> Lines;             // the lines of the log, without their time
  std::map<std::string, std::string> Binary;  // the contents of binary files, by name
  std::vector<std::string> RequestedFiles;    // the names of all binary files that the game has looked for

 private:
  decltype(DataServices::LoadBinary) m_load_binary = DataServices::LoadBinary;  // the original function
};

template <class Row>
std::vector<int> IDs(const std::vector<Row*>& rows) {
  std::vector<int> ids;
  for (const Row* row : rows) ids.push_back(row->ID);
  return ids;
}
