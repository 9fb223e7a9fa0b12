#include "tests/data/TestBank.h"

#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "platform/base/Log.h"

// Replaces the folder content/ by an empty one. Records all requested binary files, and the lines of the log
// except those about missing files and the end of the loading.
BankTest::BankTest() : Folder(testing::TempDir() + "bank" + std::to_string(::getpid())) {
  std::filesystem::remove_all(Folder);
  std::filesystem::create_directories(Folder + "/Bundles/XmlDB");
  Resources::SetFolders({Folder});
  DataServices::LoadBinary = [this](const std::string& name) -> std::optional<std::string> {
    RequestedFiles.push_back(name);
    const auto found = Binary.find(name);
    return found == Binary.end() ? std::nullopt : std::optional(found->second);
  };
  Log::Watch([this](LogLevel, const std::string& line) {
    constexpr std::string_view EndOfTime = "] : ";
    const bool has_time = line.starts_with("[20");  // the first digits of the year
    const std::string text = has_time ? line.substr(line.find(EndOfTime) + EndOfTime.size()) : line;
    const bool is_about_missing_file = text.ends_with("there is no such file");
    const bool is_end_of_loading = text.ends_with("LocalData Load");
    if (!is_about_missing_file && !is_end_of_loading) Lines.push_back(text);
  });
}

BankTest::~BankTest() {
  Log::Watch(nullptr);
  std::filesystem::remove_all(Folder);
  Resources::SetFolders({"content"});
  DataServices::LoadBinary = m_load_binary;
  LocalDataManager::Instance() = LocalDataManager();
}

LocalData& BankTest::Load(const std::map<std::string, std::string>& tables) {
  std::map<std::string, std::string> files;
  for (const auto& [name, rows] : tables) files[name] = "<Root><Datas>" + rows + "</Datas></Root>";
  return LoadFiles(files);
}

LocalData& BankTest::LoadFiles(const std::map<std::string, std::string>& files) {
  for (const auto& [name, text] : files) std::ofstream(Folder + "/Bundles/XmlDB/Local" + name + ".xml") << text;
  return LocalDataManager::Instance().LoadData();
}
