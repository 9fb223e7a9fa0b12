#include <gtest/gtest.h>

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/MissionRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/buildings/BuildingPlan.h"
#include "model/buildings/QueueInst.h"
#include "model/buildings/StorageInst.h"
#include "model/missions/MissionInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/OrderInst.h"
#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "sandbox/GameServer.h"
#include "sandbox/answers/Visit.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Saved.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

// How long the game has something new. The sandbox answers the player without a client in between.

namespace {

// He plays three times a day for twenty-five minutes, does all that he can, and wins what somebody wins who trains his
// warriors and chooses his cards well.
class Regular : public testing::Test {
 protected:
  Regular() {
    Log::Watch([](LogLevel, const std::string&) {});
    Clock::Set(DateTime(2026, 3, 9));
    WriteWorld(m_world_before);
    EXPECT_TRUE(BeginWorld());
    m_tribe = FoundTribe(1, "anna");
  }
  ~Regular() override {
    CommonManager::ClearAllInsts();
    FreeRecords();
    ReadWorld(m_world_before);
    Clock::UseDeviceTime();
    CommonManager::SetCurDateTimeOA(Clock::LocalNow().ToOA());
    Log::Watch({});
  }

  struct Day {
    int Grades = 0, Levels = 0, Buildings = 0;  // reached, won and raised for the first time
    int Bought = 0;                             // further buildings
    int Earned = 0, Saved = 0;                  // coins
    std::string Diary;
  };
  Day PlayDay() {
    constexpr double Hour = 3600, Breaks[] = {8 * Hour, 5 * Hour, 7 * Hour}, Night = 4 * Hour;
    m_day = {};
    const int grade = m_tribe->Grade;
    for (const double pause : Breaks) {
      Clock::Advance(pause);
      CommonManager::SetCurDateTimeOA(Clock::LocalNow().ToOA());
      PlaySession();
    }
    Clock::Advance(Night);
    m_day.Grades = m_tribe->Grade - grade;
    m_day.Saved = m_tribe->Money();
    m_day.Diary += FormatText("grade {0}", m_tribe->Grade);
    return m_day;
  }

  bool HasWonAllLevels() const {
    return std::ranges::all_of(
        DataBank().TaskDB, [this](const auto& entry) { return !entry.second.IsChapterChild() || IsWon(entry.second); });
  }

 private:
  void PlaySession() {
    constexpr int Battles = 12;  // with all around it, one takes two minutes
    BeginDay(*m_tribe);
    Ask(Id::EVENT_MGS_REFRESH_TRIBE_POWER, m_tribe->ID);
    Ask(Id::EVENT_MGS_DO_CHECK_IN);
    for (int battle = 0; battle < Battles; ++battle) {
      Gather();
      FillOrders();
      Train();
      Build();
      PursueGoals();
      const TaskData* level = ChooseLevel();
      EXPECT_TRUE(level || battle > 0) << "he has nothing to fight at grade " << m_tribe->Grade;
      if (!level) return;
      Win(*level);
    }
  }

  template <class... Values>
  void Ask(NetProtocol id, const Values&... values) {
    QoNwkPacket request = Message(id, values...);
    request.SetReadOffset(request.GetDataPos());
    Call call{0, request};
    Visit visit(m_server, call, *m_tribe);
    const int coins = m_tribe->Money();
    std::ranges::find(m_answers, id, &Answer::Request)->Give(visit);
    m_day.Earned += std::max(m_tribe->Money() - coins, 0);
    OpenFollowingMissions(*m_tribe);
  }

  void Note(const std::string& news) { m_day.Diary += news + ", "; }

  // --- the village ---

  void Gather() {
    for (const BuildingInst* building : m_tribe->BuildingInstList()) {
      if (building->MyState() != BuildingInstState::Idle || building == m_tribe->MyStoreBuilding()) continue;
      if (building->MyType() == BuildingType::Factory) {
        Ask(Id::EVENT_MGS_FINISH_BUILDINGINST_PRODUCE, building->ID, false, false);
      } else if (building->ProductID > 0) {
        Ask(Id::EVENT_MGS_TRY_BUILDINGINST_PRODUCEWITHMINE, building->ID);
      }
      for (const StorageInst* stack : building->Products()) {
        Ask(Id::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE, building->ID, 1, stack->ProtoID, 0);
      }
    }
  }

  void FillOrders() {
    for (const OrderInst* order : m_tribe->OrderInstList()) {
      if (m_tribe->ValidStorage(order->Products())) {
        Ask(Id::EVENT_MGS_FINISH_ORDERINST_ORDER, order->ID, true);
      } else {
        Make(order->Products());
      }
    }
  }

  // What is missing, or else what it is made of.
  void Make(const ProductStacks& goods) {
    for (const ProductStack& each : goods) {
      const ProductData& product = *each.MyData();
      const BuildingInst* factory = m_tribe->FindChild<BuildingInst>([&product](const BuildingInst& building) {
        return building.MyType() == BuildingType::Factory && building.MyData()->ProductType == product.Type;
      });
      if (!factory || m_tribe->ValidStorage(each)) continue;
      const bool is_queued = std::ranges::count(factory->ProduceQueueList(), product.ID, &QueueInst::ProtoID) > 0;
      if (!m_tribe->ValidStorage(product.StorageInstList())) {
        Make(product.StorageInstList());
      } else if (!is_queued) {
        for (int i = 0; i < each.Count; ++i) {
          Ask(Id::EVENT_MGS_ADD_BUILDINGINST_PRODUCTSLOT, factory->ID, product.ID, true);
        }
      }
    }
  }

  // The weakest first, level by level, as far as the souls go.
  void Train() {
    const std::vector<const ProductData*> souls{DataBank().GetProductData(CommonManager::ExpWaterProductID)};
    for (int grade = 1; grade < m_tribe->MaxWarriorGrade(); ++grade) {
      for (const AvatarInst* each : m_tribe->AvatarInstList()) {
        if (each->Type != AvatarType::Warrior || each->Grade != grade) continue;
        const auto costs = each->TryGetTargetLevelAndCostDic(souls);
        if (!costs.contains(grade + 1)) continue;
        const ProductStack& cost = costs.at(grade + 1).front();
        Ask(Id::EVENT_MGS_AVATARINST_USE_EXPWATER, each->ID, 1, cost.ProtoID, cost.Count);
      }
    }
  }

  void Build() {
    for (const BuildingInst* building : m_tribe->BuildingInstList()) {
      const BuildingGradeGrowthData* next =
          building->CanUpgradeByHomeGrade() ? building->NextGradeGrowthData() : nullptr;
      if (!next || building->MyState() != BuildingInstState::Idle || !m_tribe->ValidStorage(next->NeedResources()))
        continue;
      Ask(Id::EVENT_MGS_FINISH_BUILDINGUPGRADING2, building->ID);
      ++m_day.Buildings;
      Note(FormatText("{0} {1}", building->MyData()->Name, building->Grade));
    }
    BuyBuildings();
  }

  // With what the upgrades have left.
  void BuyBuildings() {
    for (const ProductData* each : DataBank().GetProductsByType(ProductType::Building)) {
      const BuildingPlan plan(*m_tribe, each->ID);
      if (!plan.IsAllowed() || !m_tribe->ValidStorage(plan.Price)) continue;
      Ask(Id::EVENT_MGS_CREATE_BUILDINGINST, m_tribe->ID, each->ID, true);
      ++m_day.Bought;
      Note(FormatText("one more {0}", each->Name));
    }
    for (const BuildingInst* site : m_tribe->BuildingInstList()) {
      if (site->MyState() == BuildingInstState::PreBuild) ChangeState(*site, BuildingInstState::InBuild);
      if (site->IsSite() && site->RemainTime() <= 0) ChangeState(*site, BuildingInstState::Idle);
    }
  }
  void ChangeState(const BuildingInst& building, BuildingInstState next) {
    Ask(Id::EVENT_MGS_CHANGE_BUILDINGINSTSTATE, building.ID, static_cast<int>(next));
  }

  // --- goals and battles ---

  void PursueGoals() {
    for (MissionInst* goal : m_tribe->MissionInstList()) {
      if (goal->MyStep() == MissionStep::Finished || !IsReached(*goal)) continue;
      Ask(Id::EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT, goal->ID, goal->TotalCount() - goal->GetFinishCount());
      Ask(Id::EVENT_MGS_GET_MISSIONINSTREWARD, goal->ID, false);
    }
  }

  // The lessons of the first evening are; other goals that no level or grade decides do not count here.
  bool IsReached(const MissionInst& goal) const {
    const MissionData& row = *goal.MyData();
    const TaskData* level = row.PrefabName.starts_with("MissionTask") ? DataBank().TaskDB.Find(row.TargetID) : nullptr;
    if (level) return IsWon(*level);
    if (row.PrefabName == "MissionTribeGrade") return m_tribe->Grade >= goal.TotalCount();
    return row.IsNewbieAce() || row.MyType() == MissionType::DailyPower;
  }

  // As tests/battle/LevelTableTest.cpp has it.
  bool CanWin(const TaskData& row) const { return row.Grade <= m_tribe->Grade + 2; }
  bool IsWon(const TaskData& row) const { return ::IsWon(*m_tribe, row.ID); }

  // One that is new, or else the one that brings the most experience for its power.
  const TaskData* ChooseLevel() const {
    const TaskData* best = nullptr;
    for (const auto& [id, row] : DataBank().TaskDB) {
      if (id == CommonManager::FirstTaskProtoID && !IsWon(row)) return &row;
      TaskInst* task = row.IsChapterChild() ? m_tribe->FindTaskInstByProtoID(id) : nullptr;
      const bool is_open =
          task && TaskInfo::IsOpen(m_tribe->ID, id) && TaskInfo::ValidTaskByMasterGrade(m_tribe->ID, row.Chapter);
      if (!is_open || !CanWin(row) || !task->HasPlaysToday() || m_tribe->Power < row.Power()) continue;
      if (!IsWon(row)) return &row;
      if (!best || row.Exp * best->Power() > best->Exp * row.Power()) best = &row;
    }
    return best;
  }

  void Win(const TaskData& level) {
    constexpr int NoTribe = 0, AllStars = 0b111, MostSouls = 30;
    if (!IsWon(level)) {
      ++m_day.Levels;
      Note(level.Name);
    }
    Ask(Id::EVENT_MGS_CREATE_COMBATINST, m_tribe->ID, NoTribe, 0.0, static_cast<int>(CombatType::Task), level.ID);
    Ask(Id::EVENT_MGS_FINISH_COMBATINST, m_tribe->CombatInstList().back()->ID, 60.f, true, AllStars, MostSouls);
  }

  QoNetwork::QoBuffer m_world_before;  // that of other tests, or none
  Inbox m_inbox;
  GameServer m_server{m_inbox, nullptr};
  const std::vector<Answer> m_answers = AllAnswers();
  TribeInst* m_tribe = nullptr;
  Day m_day;
};

TEST_F(Regular, MeetsSomethingNewOnEachDayOfTwoWeeksAndAllOfItInThree) {
  constexpr int Fortnight = 14, MostOfThem = 10, AFewDays = 3;
  int days_with_more_than_a_building = 0, bought = 0;
  std::string diary;
  for (int day = 1; day <= Fortnight; ++day) {
    const Day today = PlayDay();
    diary += FormatText("day {0}: {1}\n", day, today.Diary);
    days_with_more_than_a_building += today.Grades + today.Levels > 0;
    EXPECT_GT(today.Grades + today.Levels + today.Buildings, 0) << diary;
    EXPECT_LE(today.Bought, 2) << "one saves for a further building, " << diary;
    EXPECT_LT(today.Saved, AFewDays * today.Earned) << "coins have a use, " << diary;
    bought += today.Bought;
  }
  EXPECT_GE(bought, Fortnight / 4) << "and gets it, " << diary;
  EXPECT_GE(days_with_more_than_a_building, MostOfThem) << diary;

  for (int day = Fortnight; day < 21; ++day) PlayDay();
  EXPECT_TRUE(HasWonAllLevels());
}

}  // namespace
