/*
 * Checks how a tribe tells its owner, resets daily counters, measures waits and finds its
 * buildings, and how tribes are generated from tables. The first tests use the tribe and the store
 * of `ModelTest`. `GeneratedTribe` adds the rows from which `GenerateTribeInst` builds opponents
 * and permanent tribes, and `Layout` turns their buildings into numbers that can be compared. The
 * last test computes experience from a table row and a rate.
 */
#include <climits>

#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "tests/model/ModelTest.h"

namespace {

using TribeTest = ModelTest;

TEST_F(TribeTest, KnowsWhetherAPlayerOrTheComputerOwnsIt) {
  struct {
    int AccountID, ParentID;
    bool IsPlayer, IsFake;
  } const cases[] = {{5, 0, true, false}, {5, 7, false, false}, {0, 0, false, false}, {999999999, 0, false, true}};
  for (const auto& each : cases) {
    tribe->AccountID = each.AccountID;
    tribe->ParentID = each.ParentID;
    EXPECT_EQ(tribe->IsPlayerTribe(), each.IsPlayer) << each.AccountID;
    EXPECT_EQ(tribe->IsFakeTribe(), each.IsFake) << each.AccountID;
  }
}

TEST_F(TribeTest, DailyCountersAreResetOnANewDay) {
  DataBank().VIPDB = {{.ID = 1, .VIP = 0, .FriendBossTimes = 2}};
  EXPECT_TRUE(tribe->AddBossTaskCount());
  EXPECT_TRUE(tribe->AddBossTaskCount());
  EXPECT_FALSE(tribe->AddBossTaskCount());
  tribe->PlusFinishOrderCount();
  Clock::Advance(12 * 3600 + 1);
  // Created after the counters were raised, so it hears only what the new day causes. The first
  // query resets the counters and publishes the tribe. The second finds nothing to reset and must
  // not publish again.
  Heard published(TribeInfo::OnDataInstUpdate);
  EXPECT_EQ(tribe->GetRemainBossTaskCountToday(), 2);
  EXPECT_EQ(tribe->GetRemainBossTaskCountToday(), 2);
  EXPECT_EQ(published.Lines.size(), 1u);
  EXPECT_EQ(tribe->GetOrderFinishCountToday(), 0);
  EXPECT_EQ(tribe->OrderFinishCountTotal, 1);
}

TEST_F(TribeTest, WaitsThatAreSetInSecondsRunOn) {
  AddRow(DataBank().ProductDB, CommonManager::SmallBombProtoID)->ProduceTime = 600;
  tribe->SetRemainFreeSmallBombTime(30);
  EXPECT_FLOAT_EQ(tribe->RemainFreeSmallBombTime(), 30);
  Clock::Advance(10);
  EXPECT_FLOAT_EQ(tribe->RemainFreeSmallBombTime(), 20);
  // 110 seconds have now passed since 30 were set. The result stops at 0 and does not become -80.
  Clock::Advance(100);
  EXPECT_EQ(tribe->RemainFreeSmallBombTime(), 0);
  // The test has added no table row for the big bomb, so there is no waiting time for it.
  EXPECT_EQ(tribe->RemainFreeBigBombTime(), 0);
}

TEST_F(TribeTest, CachesItsHomeBuilding) {
  // Finding no home must not be remembered, or the building added next would stay unnoticed.
  EXPECT_EQ(tribe->GetHomeGrade(), 0);
  BuildingInst* home = Add<BuildingInst>(72, CommonManager::HomeProtoID);
  home->Type = BuildingType::Home;
  home->Grade = 4;
  EXPECT_EQ(tribe->GetHomeGrade(), 4);
  BuildingInfo::RemoveInst(*home, false);
  FreeRecords();
  // The tribe keeps the home that it has found, so the grade is still 4 after the building was
  // removed from the model.
  EXPECT_EQ(tribe->GetHomeGrade(), 4);
}

TEST_F(TribeTest, TheStoreIsLookedUpAgainAfterTheTribeWasCleared) {
  Stock(Bread, 3);
  // This look-up comes before the clearing on purpose: a store that the tribe remembers from here
  // must be forgotten by `ClearTribeDatas`.
  EXPECT_EQ(tribe->MyStoreBuilding(), store);
  tribe->ClearTribeDatas();
  EXPECT_EQ(tribe->MyStoreBuilding(), nullptr);
  EXPECT_EQ(StorageInfo::GetInst(100000 + Bread), nullptr);
}

// Fixture with a tribe row and its list of buildings. The list includes a copy count of 0 and the
// id 12345, which has no building row.
class GeneratedTribe : public ModelTest {
 protected:
  static constexpr int Raiders = 11, Hut = 601;

  GeneratedTribe() {
    TribeData* row = AddRow(DataBank().TribeDB, Raiders);
    row->Name = "Raiders";
    row->Money = 300;
    row->Woods = 200;
    AddBuilding(CommonManager::HomeProtoID, BuildingType::Home, 1);
    AddBuilding(CommonManager::StoreProtoID, BuildingType::Warehouse, 1);
    // The hut needs home grade 5, above the grade 3 that the tests request. This shows whether a
    // generated tribe respects the requirement.
    AddBuilding(Hut, BuildingType::Spawn, 5);
    DataBank().TribeBuildingDB.FindOrAdd(Raiders) = {{.BuildingID = Hut, .CopyCount = 3},
                                                     {.BuildingID = CommonManager::HomeProtoID, .CopyCount = 0},
                                                     {.BuildingID = 12345},
                                                     {.BuildingID = CommonManager::StoreProtoID}};
  }

  static void AddBuilding(int id, BuildingType type, int home_grade) {
    BuildingData* row = AddRow(DataBank().BuildingDB, id);
    row->Type = type;
    row->HomeGrade = home_grade;
  }

  // Returns four numbers for each building: the id of its row, its position, its grade and its state.
  static std::vector<std::array<int, 4>> Layout(const TribeInst& tribe) {
    std::vector<std::array<int, 4>> layout;
    for (const BuildingInst* each : tribe.BuildingInstList()) {
      layout.push_back({each->ProtoID, each->Position, each->Grade, each->State});
    }
    return layout;
  }
};

TEST_F(GeneratedTribe, AnOpponentHasTheRequestedGrade) {
  Heard money(TribeInfo::OnTribeMoneyChange);
  const TribeInst* raiders = TribeInfo::GenerateTribeInst(0, Raiders, 3, "", 0, 0, false);
  EXPECT_EQ(raiders->Name, "Raiders");
  // The position is the index in the tribe's list, so the three copies of the hut share 0. A copy
  // count of 0 still gives one home. Row 12345 is skipped but uses up position 2, so the store
  // stands at 3. The huts are idle although they need home grade 5.
  EXPECT_EQ(Layout(*raiders),
            (std::vector<std::array<int, 4>>{{Hut, 0, 3, BuildingInstState::Idle},
                                             {Hut, 0, 3, BuildingInstState::Idle},
                                             {Hut, 0, 3, BuildingInstState::Idle},
                                             {CommonManager::HomeProtoID, 1, 3, BuildingInstState::Idle},
                                             {CommonManager::StoreProtoID, 3, 3, BuildingInstState::Idle}}));
  EXPECT_EQ(money.Lines, std::vector<std::string>({std::to_string(raiders->ID) + " 300 1"}));
  EXPECT_EQ(raiders->Money(), 0);  // the client does not create the first stack of money itself; only servers do
}

// Raising the grade one by one would take about two billion steps for each building or avatar, so
// this test would hardly end.
TEST_F(GeneratedTribe, AnAbsurdlyHighGradeIsReachedWithoutDelay) {
  AddRow(DataBank().AvatarDB, 301);
  TribeInst* raiders = TribeInfo::GenerateTribeInst(0, Raiders, INT_MAX, "", 0, 0, false);
  const AvatarInst* scout = AvatarInfo::GenerateAvatarInst(301, raiders->ID, 1, "", false, false);
  raiders->UpgradeAllAvatarInsts(INT_MAX);
  EXPECT_EQ(raiders->BuildingInstList()[0]->Grade, INT_MAX);
  EXPECT_EQ(scout->Grade, INT_MAX);
}

TEST_F(GeneratedTribe, BuildingsOfAPermanentTribeAreLockedUntilTheirGrade) {
  const TribeInst* bosses = TribeInfo::GenerateTribeInst(0, Raiders, 3, "Bosses", 0, 0, true);
  // A permanent tribe starts with buildings of grade 1, although 3 was requested. The hut needs
  // home grade 5 and is locked, while the home needs 1 and is idle. Index 3 is the home, because
  // the three huts come first.
  EXPECT_EQ(Layout(*bosses)[0], (std::array<int, 4>{Hut, 0, 1, BuildingInstState::Locked}));
  EXPECT_EQ(Layout(*bosses)[3], (std::array<int, 4>{CommonManager::HomeProtoID, 1, 1, BuildingInstState::Idle}));
}

TEST_F(GeneratedTribe, RemovingAnOpponentRemovesItsBuildings) {
  TribeInst* raiders = TribeInfo::GenerateTribeInst(0, Raiders, 3, "", 0, 0, false);
  // The id is saved first, because the look-up after the removal needs it. The player's own store
  // must survive.
  const int hut = raiders->BuildingInstList()[0]->ID;
  TribeInfo::RemoveInst(*raiders, true);
  EXPECT_EQ(BuildingInfo::GetInst(hut), nullptr);
  EXPECT_NE(BuildingInfo::GetInst(store->ID), nullptr);
}

TEST_F(ModelTest, ActionsEarnTribeExperience) {
  TribeExpEventData* row = AddRow(DataBank().TribeExpEventDB, TribeExpEvent::UpgradeBuilding);
  row->Exp = 100;
  DataBank().CommonDB = {{}};
  DataBank().CommonDB[0].UpgradeBuildingExpRate = 1.1f;
  EXPECT_EQ(TribeInfo::GetTribeExpByEventType(TribeExpEvent::UpgradeBuilding, 1), 100);
  // Each level above the first adds a tenth of the base: 100 + 2 * 10 = 120. Compounding the rate
  // would give 121. An event without a row, such as `Task` below, earns 0.
  EXPECT_EQ(TribeInfo::GetTribeExpByEventType(TribeExpEvent::UpgradeBuilding, 3), 120);
  EXPECT_EQ(TribeInfo::GetTribeExpByEventType(TribeExpEvent::Task, 1), 0);
}

}  // namespace
