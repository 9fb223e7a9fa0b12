#include "data/LocalDataManager.h"

#include <filesystem>

#include "platform/base/Log.h"

LocalDataManager& LocalDataManager::Instance() {
  static LocalDataManager manager;
  return manager;
}

// Loads all tables from the XML files in content/.
LocalData& LocalDataManager::LoadData(bool force_gen_bin) {
  m_local_data = std::make_unique<LocalData>();
  m_local_data->Load(/*xml_path=*/"", /*generate_bin=*/force_gen_bin);
  m_initialized = true;
  return *m_local_data;
}

// Loads all tables from the XML files in the folder xml_path, instead of those in content/. If there is no such folder,
// all tables are empty.
LocalData& LocalDataManager::LoadDataFrom(const std::string& xml_path) {
  m_local_data = std::make_unique<LocalData>();
  std::error_code error;
  if (std::filesystem::is_directory(xml_path, error)) {
    m_local_data->Load(xml_path, /*generate_bin=*/false);  // does not write the tables into binary files
  } else {
    Log::Write(LogLevel::Log, "Xml Path NOT Exists! " + xml_path);
  }
  m_initialized = true;
  return *m_local_data;
}
