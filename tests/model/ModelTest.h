#pragma once

#include <gtest/gtest.h>

#include <concepts>
#include <string>
#include <vector>

#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInfo.h"
#include "tests/platform/LogWatch.h"

// Base of most tests of the model. The tables contain only a few products until a test adds rows, and the clock stands
// still until a test moves it. There is one tribe, with the id 7, and its store building.
class ModelTest : public testing::Test {
 protected:
  static constexpr int Bread = 3001;

  ModelTest() {
    LocalDataManager::Instance().LoadDataFrom("no folder");
    Clock::Set(DateTime(2026, 3, 10, 12));
    for (const int id : {1, 4, 5, 6, 7, 8, 10, 18, 19, 50}) AddRow(DataBank().ProductDB, id)->Type = id;
    AddRow(DataBank().ProductDB, Bread)->Type = ProductType::Bread;
    DataBank().ProductDB.Find(CommonManager::DiamondProductID)->Money = 100;
    tribe = Add<TribeInst>(7);
    store = Add<BuildingInst>(71, CommonManager::StoreProtoID);
  }
  ~ModelTest() override {
    CommonManager::ClearAllInsts();
    FreeRecords();
    LocalDataManager::Instance() = LocalDataManager();
    Clock::UseDeviceTime();
  }

  template <class Row>
  static Row* AddRow(KeyedTable<Row>& table, int id) {
    Row& row = table.FindOrAdd(id);
    if constexpr (requires { row.ID; }) row.ID = id;
    return &row;
  }

  template <class Record>
  static Record* Make(int id, int proto_id = 0) {
    Record* record = Create<Record>();
    record->ID = id;
    record->ProtoID = proto_id;
    record->TribeInstID = 7;
    return record;
  }
  template <class Record>
  static Record* Add(int id, int proto_id = 0) {
    Record* record = Make<Record>(id, proto_id);
    Record::Collection::UpdateInst(*record);
    return record;
  }

  static double Ago(double seconds) { return CommonManager::SecondsFromNow(-seconds); }

  // Sets how much of a product is in the store building, and returns the stack.
  StorageInst* Stock(int product_id, int count) {
    StorageInst* stack = store->GetRelateObjByProtoID<StorageInst>(product_id);
    if (!stack) {
      stack = Make<StorageInst>(100000 + product_id, product_id);
      stack->BuildingInstID = store->ID;
      StorageInfo::UpdateInst(*stack);
    }
    stack->Count = count;
    return stack;
  }

  const LogWatch log;
  TribeInst* tribe;
  BuildingInst* store;
};

// Adds a line to Lines whenever an event is raised. The line contains the integers among the arguments, such as "5 2",
// and the bools as 0 or 1.
template <class... Arguments>
class Heard : public Listener {
 public:
  explicit Heard(Event<Arguments...>& event) {
    Listen(event, [this](const Arguments&... arguments) {
      std::string line;
      ((line += Text(arguments)), ...);
      Lines.push_back(line.empty() ? line : line.substr(1));
    });
  }
  std::vector<std::string> Lines;

 private:
  template <class Argument>
  static std::string Text(const Argument& argument) {
    if constexpr (std::integral<Argument>) return " " + std::to_string(argument);
    return "";
  }
};
