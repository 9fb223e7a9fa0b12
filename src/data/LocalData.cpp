#include "data/LocalData.h"

#include "data/BinaryTables.h"
#include "data/Indexes.h"
#include "data/TableLoader.h"
#include "platform/base/Log.h"

LocalData::LocalData() : m_indexes(std::make_unique<Indexes>()) {}
LocalData::~LocalData() = default;

void LocalData::Load(const std::string& xml_path, bool generate_bin) {
  Log::Write(LogLevel::Log, "Start LocalData Load");
  m_load_progress = 0;
  TableLoader loader(xml_path, generate_bin);
  ForEachTable(*this, [&](auto& table, const TableInfo& info) {
    loader.Load(table, info);
    ++m_load_progress;
  });
  if (generate_bin) WriteBinaryTables(*this);
  m_load_progress = 100;
  Log::Write(LogLevel::Log, "Finish LocalData Load");
}
