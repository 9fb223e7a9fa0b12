#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

#include "data/DataServices.h"
#include "data/LocalDataManager.h"

// A test with tables of its own: rows are written as in their file, without the lines around them.
class BankTest : public testing::Test {
 protected:
  BankTest();
  ~BankTest() override;

  // Loads these tables, by the names of their row types; the others are missing, which is not noted in Lines.
  LocalData& Load(const std::map<std::string, std::string>& tables);
  LocalData& LoadFiles(const std::map<std::string, std::string>& files);

  std::string Folder;                         // what the game reads instead of content/
  std::vector<std::string> Lines;             // of the log, without their time
  std::map<std::string, std::string> Binary;  // binary assets by name
  std::vector<std::string> Asked;             // names of the binary assets looked for

 private:
  decltype(DataServices::LoadBinary) m_load_binary = DataServices::LoadBinary;  // the game's
};

template <class Row>
std::vector<int> IDs(const std::vector<Row*>& rows) {
  std::vector<int> ids;
  for (const Row* row : rows) ids.push_back(row->ID);
  return ids;
}
