#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <pugixml.hpp>

#include "data/LocalDataManager.h"
#include "data/RowType.h"
#include "data/Tables.h"
#include "platform/base/Log.h"
#include "platform/base/xml/Xml.h"
#include "platform/storage/Resources.h"

namespace {

// Describes the rows of a table to the benchmarks in this file. The parameter is a row or a container of rows.
template <class Row>
struct OfRows {
  static constexpr int RowsOfKey = 1;  // the class ManyTables writes this many rows with the same key
  static const RowType& Type() { return RowTypeOf<Row>(); }
  // Returns the number of bytes of the row and its texts.
  static std::size_t Size(const Row& row) {
    std::size_t size = sizeof row;
    for (const Column& column : Type().Columns()) {
      const char* field = reinterpret_cast<const char*>(&row) + column.Offset;
      if (column.Kind == Column::Text) size += reinterpret_cast<const std::string*>(field)->size();
    }
    return size;
  }
};
template <class Row>
struct OfRows<std::vector<Row>> {
  static constexpr int RowsOfKey = 10;
  static const RowType& Type() { return RowTypeOf<Row>(); }
  static std::size_t Size(const std::vector<Row>& rows) {
    std::size_t size = 0;
    for (const Row& row : rows) size += OfRows<Row>::Size(row);
    return size;
  }
};
template <class Value>
struct OfRows<KeyedTable<Value>> {
  static constexpr int RowsOfKey = OfRows<Value>::RowsOfKey;
  static const RowType& Type() { return OfRows<Value>::Type(); }
  static std::size_t Size(const KeyedTable<Value>& table) {
    std::size_t size = 0;
    for (const auto& [key, value] : table) size += OfRows<Value>::Size(value);
    return size;
  }
};

// Writes large tables: 100,000 rows, about 14 MB. They repeat the rows of the game's own tables with new keys.
class ManyTables {
 public:
  ManyTables() {
    LocalData bank;
    ForEachTable(bank, [&]<class Table>(const Table&, const TableInfo& info) {
      Write(std::string(OfRows<Table>::Type().Name()), info, OfRows<Table>::RowsOfKey);
    });
  }
  ~ManyTables() { std::filesystem::remove_all(Folder); }

  const std::string Folder = std::filesystem::temp_directory_path() / "data_tables";
  std::vector<std::string> Files;

 private:
  void Write(const std::string& name, const TableInfo& info, int rows_of_key) {
    const std::string path = Folder + "/Local" + name + ".xml";
    if (std::ranges::find(Files, path) != Files.end()) return;  // Two tables may be read from the same file.
    constexpr int rows = 2150;
    const XmlDocument shipped(Resources::Text("Bundles/XmlDB/Local" + name).value_or(""));
    const XmlElement first = shipped.Root().FirstChild("Datas").FirstChild();
    std::string text = "<Root>\n  <Datas>\n";
    XmlElement element = first;
    for (int row = 0; element && row < rows; ++row) {
      text += "    <Data";
      element.ForEachAttribute([&](std::string_view attribute, std::string_view value) {
        std::string shown(value);
        if (attribute == info.Key) shown = std::to_string(row / rows_of_key + 1);
        if (attribute == info.SecondKey) shown = std::to_string(row);
        text += " " + std::string(attribute) + "=\"" + shown + "\"";
      });
      text += "/>\n";
      element = element.Next() ? element.Next() : first;
    }
    Files.push_back(path);
    WriteFile(path, text + "  </Datas>\n</Root>\n");
  }
};

double SecondsOf(auto&& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

std::size_t HeapInUse() {
  const struct mallinfo2 info = ::mallinfo2();
  return info.uordblks + info.hblkhd;
}

void ParseXml(const std::vector<std::string>& files) {
  for (const std::string& file : files) {
    pugi::xml_document document;
    document.load_file(file.c_str());
    benchmark::DoNotOptimize(document.first_child());
  }
}

// Reports how much memory the loaded tables need, as a multiple of the size of their rows and texts.
void ReportMemory(benchmark::State& state, const std::string& folder) {
  const std::size_t before = HeapInUse();
  LocalData bank;
  bank.Load(folder, /*generate_bin=*/false);
  const std::size_t used = HeapInUse() - before;
  std::size_t bytes = 0;  // of all rows and their texts
  ForEachTable(bank, [&]<class Table>(const Table& table, const TableInfo&) { bytes += OfRows<Table>::Size(table); });
  state.counters["heap of rows and texts"] = static_cast<double>(used) / static_cast<double>(bytes);
  state.counters["MB"] = static_cast<double>(bytes) / 1e6;
}

// Measures how long the large tables take to load, compared with only parsing their XML.
void LoadManyTables(benchmark::State& state) {
  const ManyTables tables;
  double parsing = 0, loading = 0;  // seconds
  for (auto _ : state) {
    parsing += SecondsOf([&] { ParseXml(tables.Files); });
    LocalData bank;
    loading += SecondsOf([&] { bank.Load(tables.Folder, /*generate_bin=*/false); });
  }
  state.counters["ms"] = 1000 * loading / static_cast<double>(state.iterations());
  state.counters["of parsing alone"] = loading / parsing;
  ReportMemory(state, tables.Folder);
}
BENCHMARK(LoadManyTables)->Unit(benchmark::kMillisecond);

void LoadShippedTables(benchmark::State& state) {
  for (auto _ : state) LocalDataManager::Instance().LoadData();
}
BENCHMARK(LoadShippedTables)->Unit(benchmark::kMillisecond);

// Measures finding a row by its id.
void FindProduct(benchmark::State& state) {
  LocalDataManager::Instance().LoadData();
  std::vector<int> ids;
  for (const auto& [id, product] : DataBank().ProductDB) ids.push_back(id);
  std::size_t next = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(DataBank().GetProductData(ids[next]));
    next = next + 1 == ids.size() ? 0 : next + 1;
  }
}
BENCHMARK(FindProduct);

}  // namespace

int main(int count, char** arguments) {
  // Loading the tables logs two lines each time. They would appear between the results, so they are hidden.
  Log::CurrentLevel = LogLevel::Error;
  benchmark::Initialize(&count, arguments);
  benchmark::RunSpecifiedBenchmarks();
}
