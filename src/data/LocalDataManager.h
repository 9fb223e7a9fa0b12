#pragma once

#include <memory>
#include <string>

#include "data/LocalData.h"

// Owns the static tables. They are loaded once, before the player enters the game.
class LocalDataManager {
 public:
  static LocalDataManager& Instance();

  // Loads all tables from the XML files in content/. Pointers to rows that were loaded before become invalid.
  LocalData& LoadData(bool force_gen_bin = false);  // force_gen_bin: also writes the tables into binary files
  // Replaces all tables by those from the XML files in the folder xml_path. Pointers to rows that were loaded before
  // become invalid.
  LocalData& LoadDataFrom(const std::string& xml_path);

  LocalData& DataBank() { return *m_local_data; }       // empty until the first load
  bool IsInitialized() const { return m_initialized; }  // true even if no tables were found

 private:
  std::unique_ptr<LocalData> m_local_data = std::make_unique<LocalData>();
  bool m_initialized = false;
};

// The usual way to the tables: DataBank().GetProductData(id)
inline LocalData& DataBank() { return LocalDataManager::Instance().DataBank(); }
