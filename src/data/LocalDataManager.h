#pragma once

#include <memory>
#include <string>

#include "data/LocalData.h"

// Holds the bank. The tables are loaded once a run, before the player enters the game.
class LocalDataManager {
 public:
  static LocalDataManager& Instance();

  // Each load builds a new bank in place of the old one, whose rows are gone then.
  LocalData& LoadData(bool force_gen_bin = false);       // the tables that ship with the game
  LocalData& LoadDataFrom(const std::string& xml_path);  // those of a folder

  LocalData& DataBank() { return *m_local_data; }       // empty until the first load
  bool IsInitialized() const { return m_initialized; }  // also after a load that found no tables

 private:
  std::unique_ptr<LocalData> m_local_data = std::make_unique<LocalData>();
  bool m_initialized = false;
};

// DataBank().GetProductData(id)
inline LocalData& DataBank() { return LocalDataManager::Instance().DataBank(); }
