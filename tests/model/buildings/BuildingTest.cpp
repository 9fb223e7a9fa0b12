/*
 * Checks how a building computes its values, runs its timers, pays for upgrades, stores goods and
 * works through a production queue. The tests fill the tables behind DataBank() by hand, register
 * instances through the static UpdateInst functions, call one method and compare the returned
 * value, the instance's fields and the events collected by Heard. A row has to be in its table
 * before the code that reads it runs, and AddBuilding copies the type of the row at once. Time
 * comes from Clock: Ago puts a start into the past, and Clock::Advance lets it run. QueueTest
 * extends the same fixture with a bakery that can sell bread for wood.
 */
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/SkillRows.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tasks/BoxInst.h"
#include "tests/model/ModelTest.h"
#include "tests/model/Products.h"

namespace {

// Gives each test one idle bakery of grade 1, with its row in `row`. The tests change the row
// after the bakery exists, and the computed values follow, because they are read from the table at
// each call.
class BuildingTest : public ModelTest {
 protected:
  static constexpr int Bakery = 505;

  BuildingTest() {
    // The type has to be set before AddBuilding is called, because the building gets its own copy
    // of it there. A later change of `row->Type` alone would not reach the bakery.
    row = AddRow(DataBank().BuildingDB, Bakery);
    row->GradeGrowthID = 9;
    row->Type = BuildingType::Factory;
    bakery = AddBuilding(72, Bakery);
  }

  // A building without a row in the table is accepted and keeps its default type. UpdateInst comes
  // last, so that the building is registered with its final state and position.
  static BuildingInst* AddBuilding(int id, int proto_id, int position = 0) {
    BuildingInst* building = Make<BuildingInst>(id, proto_id);
    if (const BuildingData* its_row = building->MyData()) building->Type = its_row->Type;
    building->State = BuildingInstState::Idle;
    building->Position = position;
    BuildingInfo::UpdateInst(*building);
    return building;
  }
  // Returns the existing row if the grade was added before, so a test can call this several times
  // for the same grade and set one field each time. The default growth id matches the
  // GradeGrowthID of the bakery's row.
  static BuildingGradeGrowthData* AddGrade(int grade, int growth_id = 9) {
    BuildingGradeGrowthData& growth = DataBank().BuildingGradeGrowthDB.FindOrAdd(growth_id).FindOrAdd(grade);
    growth.CurGrade = grade;
    return &growth;
  }
  // The id combines building and product, so that the stacks of one building get different ids.
  // The stack is linked to the building before UpdateInst registers it.
  static StorageInst* AddStack(const BuildingInst& building, int product_id, int count) {
    StorageInst* stack = Make<StorageInst>(building.ID * 1000 + product_id, product_id);
    stack->BuildingInstID = building.ID;
    stack->Count = count;
    StorageInfo::UpdateInst(*stack);
    return stack;
  }

  BuildingData* row;
  BuildingInst* bakery;
};

// The bakery's row has the values of grade 1. Each higher grade has a row of its own, whose values are added.
TEST_F(BuildingTest, GradesFromTheSecondOnAddToTheValuesOfTheRow) {
  row->HP = 100;
  row->AttMagic = 10;
  row->ProduceCount = 5;
  // This value must not show up anywhere: at grade 1 the HP stay at 100 and do not become 1100. At
  // grade 2 only the 20 of the second row are added, which gives 120.
  AddGrade(1)->HP = 1000;
  AddGrade(2)->HP = 20;
  AddGrade(2)->AttMagic = 3;
  AddGrade(2)->ProduceCount = 2;
  EXPECT_EQ(bakery->CurHP(), 100);
  EXPECT_EQ(bakery->CurAttack(), 10);
  bakery->Grade = 2;
  EXPECT_EQ(bakery->CurHP(), 120);
  EXPECT_EQ(bakery->CurAttack(), 13);
  EXPECT_EQ(bakery->CurProduceCount(), 7);
  // A count set on the building itself takes the place of the row's 5, and the grade's 2 are still
  // added: 50 + 2 = 52.
  bakery->ProduceCount = 50;
  EXPECT_EQ(bakery->CurProduceCount(), 52);

  *AddRow(DataBank().BuildingDB, 1399) = *row;
  // The row is a copy and the grade is still 2, yet the HP rise from 120 to 220 and the attack
  // from 13 to 33. The difference of 100 and 20 comes from the id alone.
  bakery->ProtoID = 1399;
  EXPECT_EQ(bakery->CurHP(), 220);
  EXPECT_EQ(bakery->CurAttack(), 33);
  bakery->ProtoID = 1;  // there is no building with this id in the tables
  EXPECT_EQ(bakery->CurHP(), 0);
  EXPECT_EQ(bakery->RemainTime(), 0);
}

// The rows give 0, 50 and 100 HP for the grades 1 to 3, so the step is 50. Grade 40 is 39 steps
// above grade 1, which gives 100 + 39 * 50 = 2050 HP and an attack of 10 + 39 * 4 = 166. The total
// attack is the same number, as this building has no magic attack.
TEST_F(BuildingTest, ValuesKeepGrowingForGradesAboveTheLastRow) {
  row->HP = 100;
  row->AttPhysx = 10;
  for (const int grade : {1, 2, 3}) {
    AddGrade(grade)->HP = 50 * static_cast<float>(grade - 1);
    AddGrade(grade)->AttPhysx = 4 * static_cast<float>(grade - 1);
  }
  bakery->Grade = 40;
  EXPECT_EQ(bakery->CurHP(), 100 + 39 * 50);
  EXPECT_EQ(bakery->CurAttPhysx(), 10 + 39 * 4);
  EXPECT_EQ(bakery->CurAttack(), 10 + 39 * 4);
}

// `cases` lists each state that has a timer, with the field that contains its start, and the total time in seconds.
TEST_F(BuildingTest, EachStateHasItsTimer) {
  // The time to construct a building is the ProduceTime of the product row that has the building's
  // own id, while the idle bakery uses the row of the product it makes.
  AddRow(DataBank().ProductDB, Bakery)->ProduceTime = 600;
  DataBank().ProductDB.Find(Bread)->ProduceTime = 100;
  // The speed-up shortens the time by its share: 100 * (1 - 0.25) = 75 seconds for a piece of
  // bread.
  row->ProduceSpeedUp = 0.25f;
  // The duration of an upgrade is in the row of the grade to be reached. The bakery has grade 1,
  // so the row of grade 2 counts.
  AddGrade(2)->NeedTime = 50;
  bakery->ProductID = Bread;
  const struct {
    BuildingInstState State;
    double BuildingInst::*StartOA;
    float Total;
  } cases[] = {{BuildingInstState::PreBuild, &BuildingInst::CreateTimeOA, 600},
               {BuildingInstState::InBuild, &BuildingInst::CreateTimeOA, 600},
               {BuildingInstState::Idle, &BuildingInst::StartWorkTimeOA, 75},
               {BuildingInstState::Upgrade, &BuildingInst::StartUpgradeTimeOA, 50}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.State.Name());
    bakery->State = each.State;
    // The pointer to member selects the start field that belongs to the state, so one loop body
    // can test all four timers.
    bakery->*each.StartOA = Ago(10);
    EXPECT_NEAR(bakery->RemainTime(), each.Total - 10, 0.01);
    bakery->SetRemainTime(30);
    EXPECT_NEAR(bakery->RemainTime(), 30, 0.01);
    // A negative time is refused and leaves the timer as it was. Once the time has run out, the
    // rest stays at 0 and does not become negative.
    bakery->SetRemainTime(-1);
    EXPECT_NEAR(bakery->RemainTime(), 30, 0.01);
    Clock::Advance(31);
    EXPECT_EQ(bakery->RemainTime(), 0);
  }
  // This state has no timer, so setting a remaining time has no effect and the result is 0.
  bakery->State = BuildingInstState::Destoy;
  bakery->SetRemainTime(30);
  EXPECT_EQ(bakery->RemainTime(), 0);
}

TEST_F(BuildingTest, AHallShowsTheRemainingTimeOfTheAvatarThatItTrains) {
  AddRow(DataBank().AvatarDB, 901);
  AvatarInst* trainee = Add<AvatarInst>(5, 901);
  BuildingInst* hall = AddBuilding(73, CommonManager::TechnologyProtoID);
  EXPECT_EQ(hall->RemainTime(), 0);
  // For this building ProductID contains the id of an avatar instance, here the trainee's 5, and
  // not a product. Setting the same id a second time returns false, because nothing changes.
  EXPECT_TRUE(hall->ChangeProductID(5));
  EXPECT_FALSE(hall->ChangeProductID(5));
  EXPECT_EQ(hall->RemainTime(), trainee->RemainTime());
}

TEST_F(BuildingTest, ConstructionEndsInTimeOrAtOnce) {
  AddRow(DataBank().ProductDB, Bakery)->ProduceTime = 60;
  DataBank().DiamondByTimeDB.push_back({.TimeSecond = 60, .Diamond = 6});
  bakery->State = BuildingInstState::InBuild;
  // The construction starts now, so all 60 seconds remain and the price of ending it at once is 6
  // diamonds. With 5 diamonds the tribe cannot pay, and FinishBuild(false) fails because the time
  // is not over.
  bakery->CreateTimeOA = Ago(0);
  tribe->Diamond = 5;
  EXPECT_FALSE(bakery->CanFinishBuildImmediately());
  EXPECT_FALSE(bakery->FinishBuild(false));
  tribe->Diamond = 6;
  EXPECT_TRUE(bakery->CanFinishBuildImmediately());
  EXPECT_TRUE(bakery->FinishBuild(true));
  EXPECT_EQ(bakery->State, BuildingInstState::Idle);
  // The building is idle by now, so there is no construction left to end, even with the flag that
  // skips the waiting time.
  EXPECT_FALSE(bakery->FinishBuild(true));
}

TEST_F(BuildingTest, AnUpgradeNeedsTheTribesGradeAndItsPrice) {
  BuildingGradeGrowthData* next = AddGrade(2);
  next->HomeGrade = 3;
  next->NeedTime = 60;
  next->ResourceID1 = Woods;
  next->ResourceNum1 = 40;
  DataBank().ProductDB.Find(Woods)->Money = 10;
  DataBank().DiamondByTimeDB.push_back({.TimeSecond = 60, .Diamond = 6});
  Stock(Woods, 30);
  tribe->Diamond = 1;
  // The tribe's grade is checked besides the price: while it is below the HomeGrade of 3, no kind
  // of payment starts the upgrade, and the price in diamonds is the prohibitive 1000000.
  EXPECT_FALSE(bakery->StartUpgrade(PayWith::GoodsAndDiamonds));
  EXPECT_EQ(bakery->GetFastUpgradeDiamonds(), 1000000);
  tribe->Grade = 3;
  // 6 diamonds pay for the 60 seconds and 4 for the goods: 40 pieces of wood at 10 money each are
  // worth 400, and 100 money make one diamond. The price covers all 40 pieces, although the tribe
  // already has 30.
  EXPECT_EQ(bakery->GetFastUpgradeDiamonds(), 6 + 4);
  // Without diamonds the 30 pieces are not enough for 40. The refused upgrade must not take any of
  // them.
  EXPECT_FALSE(bakery->StartUpgrade(PayWith::Goods));
  EXPECT_EQ(tribe->Woods(), 30);
  // 10 pieces of wood are missing; the tribe pays one diamond for them.
  EXPECT_TRUE(bakery->StartUpgrade(PayWith::GoodsAndDiamonds));
  EXPECT_EQ(tribe->Woods(), 0);
  EXPECT_EQ(tribe->Diamond, 0);
  EXPECT_EQ(bakery->Grade, 1);  // the grade rises only at the end of the upgrade
  // There is no row for grade 3, so a building of grade 2 has nothing to rise to, although the
  // tribe's grade has not changed.
  bakery->Grade = 2;
  EXPECT_FALSE(bakery->CanUpgradeByHomeGrade());
}

TEST_F(BuildingTest, AnUpgradeRaisesAnEventUnlessTheBuildingIsAPreview) {
  Heard changed(BuildingInfo::OnBuildingChangeState);
  Heard published(BuildingInfo::OnDataInstUpdate);
  Heard upgraded(BuildingInfo::OnBuildingUpgrade);
  // With false the upgrade ends only if one is under way, so an idle bakery is refused and keeps
  // its grade.
  EXPECT_FALSE(bakery->Upgrade(false));
  bakery->IsUpgrading = true;
  bakery->State = BuildingInstState::Upgrade;
  EXPECT_TRUE(bakery->Upgrade(false));
  EXPECT_EQ(bakery->Grade, 2);
  EXPECT_FALSE(bakery->IsUpgrading);
  EXPECT_EQ(upgraded.Lines.size(), 1u);
  // From here on the bakery counts as a preview. With true the grade rises from any state, even
  // from Locked.
  bakery->Permanent = false;
  bakery->State = BuildingInstState::Locked;
  EXPECT_TRUE(bakery->Upgrade(true));
  EXPECT_EQ(bakery->Grade, 3);
  // The counts cover both upgrades. Each of them reports the change of state, but only the first
  // one, made while the bakery was permanent, publishes the instance and raises the event for the
  // upgrade.
  EXPECT_EQ(changed.Lines.size(), 2u);
  EXPECT_EQ(published.Lines.size(), 1u);
  EXPECT_EQ(upgraded.Lines.size(), 1u);
}

TEST_F(BuildingTest, TheAnimalFactoryPausesProductionDuringAnUpgrade) {
  BuildingInst* factory = AddBuilding(73, CommonManager::AnimalFactoryProtoID);
  factory->ProductID = Bread;
  factory->StartWorkTimeOA = Ago(100);
  // The end of an upgrade moves the start time of the production by the duration of the upgrade. This upgrade has no
  // start time, so nothing is moved.
  factory->Upgrade(true);
  EXPECT_NEAR(CommonManager::CompareDateTime(factory->StartWorkTime()), 100, 0.01);
  // The production has run for 100 seconds, 40 of them during the upgrade. Its start moves 40
  // seconds forward, so that 60 seconds of work count.
  factory->StartUpgradeTimeOA = Ago(40);
  factory->Upgrade(true);
  EXPECT_NEAR(CommonManager::CompareDateTime(factory->StartWorkTime()), 60, 0.01);
}

TEST_F(BuildingTest, AnUpgradeOfTheHomeTeachesTheChiefNewSkills) {
  // The row has to exist before AddBuilding, which copies the type Home from it. The new skills
  // depend on the home, not on just any building.
  AddRow(DataBank().BuildingDB, CommonManager::HomeProtoID)->Type = BuildingType::Home;
  AddRow(DataBank().AvatarDB, CommonManager::ChiefProtoID);
  const auto add_skill = [](int id, int parent, int grade) {
    SkillData* skill = AddRow(DataBank().SkillDB, id);
    skill->AvatarID = CommonManager::ChiefProtoID;
    skill->ParentID = parent;
    skill->NeedGrade = grade;
  };
  add_skill(1, 0, 5);
  add_skill(2, 1, 5);
  add_skill(3, 0, 6);
  add_skill(4, 0, 2);
  AvatarInst* chief = Add<AvatarInst>(5, CommonManager::ChiefProtoID);
  // The home finds its pupil through this field of the tribe.
  tribe->MasterInstID = chief->ID;
  BuildingInst* home = AddBuilding(73, CommonManager::HomeProtoID);
  home->Grade = 4;
  // The grade rises from 4 to 5. Skill 1 needs exactly 5 and is learned, and so is skill 4, which
  // was due at grade 2 and is caught up on. Skill 3 needs grade 6, and skill 2 is left out because
  // it has a parent.
  home->Upgrade(true);
  EXPECT_EQ(chief->MySkillIDs, std::vector({1, 4}));
}

TEST_F(BuildingTest, GatheringMovesOnlyTheGoodsThatTheTribeAccepts) {
  BuildingInst* farm = AddBuilding(73, Bakery);
  StorageInst* woods = AddStack(*farm, Woods, 20);
  // The tribe's stack has room for 5 more pieces before the count would overflow an int.
  StorageInst* there = Stock(Woods, std::numeric_limits<int>::max() - 5);
  Heard used(BuildingInfo::OnBuldingStorageUsed);
  // A request for more than the 20 pieces in the farm moves nothing at all, not even a part. An
  // amount of 0 means as much as possible, here the 5 pieces that still fit.
  EXPECT_EQ(farm->GatherStorageToTribe(Woods, 21), 0);
  EXPECT_EQ(farm->GatherStorageToTribe(Woods, 0), 5);
  EXPECT_EQ(woods->Count, 15);
  EXPECT_EQ(farm->GatherStorageToTribe(Woods, 0), 0);
  there->Count = 0;
  EXPECT_EQ(farm->GatherStorageToTribe(Woods, 3), 3);
  EXPECT_EQ(woods->Count, 12);
  EXPECT_EQ(there->Count, 3);
  // The second number of each line is the moved amount. The two calls that moved nothing raised no
  // event.
  EXPECT_EQ(used.Lines, std::vector<std::string>({"5 5", "5 3"}));
}

TEST_F(BuildingTest, StocksChangeOnlyByValidAmounts) {
  constexpr auto reason = DiamondEventType::Unknown;
  Heard updated(BuildingInfo::OnBuildingStorageUpdate);
  // An amount of 0 is valid even without a stack, but it cannot be used up. None of the calls up
  // to the check of `updated` may raise an event.
  EXPECT_TRUE(bakery->ValidStorage(Bread, 0));
  EXPECT_FALSE(bakery->ValidStorage(Bread, 1));
  EXPECT_FALSE(bakery->UseStorage(Bread, 0, reason));
  EXPECT_EQ(bakery->AddStorage(777, 5, reason), 0);  // no such product
  EXPECT_EQ(updated.Lines.size(), 0u);
  // Adds nothing although it returns 5, because only the server creates the first stack of a product.
  EXPECT_EQ(bakery->AddStorage(Bread, 5, reason), 5);
  EXPECT_EQ(bakery->GetStorageByProductID(Bread), 0);
  AddStack(*bakery, Bread, 2);
  EXPECT_EQ(bakery->AddStorage(Bread, 5, reason), 5);
  // The stack contains 2 + 5 = 7 pieces. 8 are too many, a negative amount must not work as a
  // hidden addition, and exactly 7 may be taken.
  EXPECT_FALSE(bakery->UseStorage(Bread, 8, reason));
  EXPECT_FALSE(bakery->UseStorage(Bread, -1, reason));
  EXPECT_TRUE(bakery->UseStorage(Bread, 7, reason));
  EXPECT_EQ(updated.Lines.size(), 3u);
}

TEST_F(BuildingTest, AMineYieldsNothingBelowATenthOfItsHourlyProduction) {
  row->ProductID = Woods;
  row->ProduceCount = 100;
  // The stack has to exist, even with a count of 0, because the client does not create the first
  // stack of a product and the yield would be lost.
  AddStack(*bakery, Woods, 0);
  const struct {
    double Seconds;
    int Made;
  } cases[] = {{0, 0}, {359, 0}, {360, 10}, {1000, 27}, {-50, 0}};
  for (const auto& [seconds, made] : cases) {
    bakery->StartWorkTimeOA = Ago(seconds);
    EXPECT_EQ(bakery->TryProduceWithMine(), made) << seconds;
  }
  EXPECT_EQ(bakery->GetStorageByProductID(Woods), 37);
  EXPECT_EQ(bakery->ProductID, Woods);

  // Both types have to change, because the building has its own copy.
  row->Type = bakery->Type = BuildingType::Production;
  Stock(Woods, 0);
  // 350 seconds make only 9.7 pieces, so gathering gives the 37 pieces of the stack and nothing
  // new. The start time has to stay, or a player who gathers often would lose the work done so
  // far.
  bakery->StartWorkTimeOA = Ago(350);
  EXPECT_EQ(bakery->GatherStorageToTribe(Woods, 0), 37);
  EXPECT_NEAR(CommonManager::CompareDateTime(bakery->StartWorkTime()), 350, 0.01) << "the work goes on";
  row->ProductID = 0;
  EXPECT_EQ(bakery->TryProduceWithMine(), 0);
}

TEST_F(BuildingTest, ADecorationReplacesOneOfTheSameType) {
  AddRow(DataBank().MakeupDB, 1)->Type = MakeupType::Flag;
  AddRow(DataBank().MakeupDB, 2)->Type = MakeupType::Fire;
  AddRow(DataBank().MakeupDB, 3)->Type = MakeupType::Flag;
  // A 0 marks a free place, so this building has room for two decorations.
  bakery->Makeups = {0, 0};
  EXPECT_TRUE(bakery->AddMakeup(1));
  EXPECT_TRUE(bakery->AddMakeup(2));
  EXPECT_FALSE(bakery->AddMakeup(2));
  // Decoration 3 is a flag like decoration 1 and takes its place at index 0. The fire at index 1
  // stays.
  EXPECT_TRUE(bakery->ChangeMakeup(3));
  EXPECT_EQ(bakery->Makeups, std::vector({3, 2}));
  EXPECT_FALSE(bakery->ChangeMakeup(9));  // there is no decoration with this id
  EXPECT_TRUE(bakery->RemoveMakeup(3));
  EXPECT_FALSE(bakery->RemoveMakeup(3));
  // Removing a decoration frees its place but does not shift the others, so the fire is still at
  // index 1.
  EXPECT_EQ(bakery->GetMakupIndexByType(MakeupType::Fire), 1);
  EXPECT_EQ(bakery->GetMakupIndexByType(MakeupType::Flag), -1);
}

// A market gets new offers for free if it is empty or if an hour has passed. If the player does not want to wait, this
// is free as often as the VIP level allows, and then costs diamonds.
TEST_F(BuildingTest, BothMarketsRenewTheirOffersByTheSameRules) {
  DataBank().VIPDB.push_back({.VIP = 0, .RefreshMarketDaily = 1});
  DataBank().DiamondByTimeDB.push_back({.TimeSecond = 3600, .Diamond = 36});
  tribe->Diamond = 40;
  for (const int proto_id : {CommonManager::MarketProtoID, CommonManager::EliteMarketProtoID}) {
    SCOPED_TRACE(proto_id);
    // The prototype id also serves as the instance id, which gives the two markets different ids.
    BuildingInst* market = AddBuilding(proto_id, proto_id);
    EXPECT_TRUE(market->TryRefreshMaketBoxes(false, false));  // is free, because the market has no offers yet
    // The market counts as filled once a box is bound to it. Without this box the next call would
    // be free again.
    BoxInst* offer = Make<BoxInst>(proto_id);
    offer->BindTargetTypeValue = BindTargetType::BuildingInstID;
    offer->BindInstID = market->ID;
    BoxInfo::UpdateInst(*offer);
    EXPECT_FALSE(market->TryRefreshMaketBoxes(false, false));
    Clock::Advance(3600);
    EXPECT_TRUE(market->TryRefreshMaketBoxes(false, false));
    // A refresh after the full hour does not use up the free one of the day. Only a refresh before
    // that time does, as the next call shows.
    EXPECT_EQ(market->GetRemainFreeRefreshMarketToday(), 1);
    EXPECT_TRUE(market->TryRefreshMaketBoxes(true, false));
    EXPECT_EQ(market->GetRemainFreeRefreshMarketToday(), 0);
    // The free refresh is used up, and the second argument does not permit paying with diamonds.
    EXPECT_FALSE(market->TryRefreshMaketBoxes(true, false));
    Clock::Advance(1800);
    // Half an hour remains. The table prices 3600 seconds at 36 diamonds, so 1800 seconds cost 18,
    // and 40 - 18 = 22 are left.
    EXPECT_TRUE(market->TryRefreshMaketBoxes(true, true));
    EXPECT_EQ(tribe->Diamond, 22);
    Clock::Advance(86400);
    EXPECT_EQ(market->GetRemainFreeRefreshMarketToday(), 1);
    // The second market starts with the same diamonds as the first, so that the same numbers
    // apply.
    tribe->Diamond = 40;
  }
  DataBank().VIPDB.clear();
  EXPECT_EQ(bakery->GetRemainFreeRefreshMarketToday(), 999);
  EXPECT_FALSE(bakery->TryRefreshMaketBoxes(true, true));
}

TEST_F(BuildingTest, ANewBuildingMovesTheBuildingsBehindItAside) {
  store->Position = 1;
  bakery->Position = 2;
  // The row's decoration is in its second field but gets index 0 in the new building, so an empty
  // first field leaves no gap.
  row->MakeupID2 = 4;
  BuildingInst* second = BuildingInfo::GenerateBuildingInst(7, Bakery, 2, 3, BuildingInstState::PreBuild, false);
  ASSERT_NE(second, nullptr);
  EXPECT_EQ(BuildingInfo::GetInst(second->ID), second);
  EXPECT_TRUE(second->Permanent);  // like its tribe
  EXPECT_EQ(second->GetMakupIndex(4), 0);
  EXPECT_EQ(second->Position, 2);
  // No row has the id 1, so no building is created.
  EXPECT_EQ(BuildingInfo::GenerateBuildingInst(7, 1, 2, 1, BuildingInstState::Idle, true), nullptr);
  // With true the search goes towards lower positions: from position 2 it reaches the store at
  // position 1. Nothing lies before the store, which is reported as -10000.
  EXPECT_EQ(second->GetNextBuildingInstID(true), 1);
  EXPECT_EQ(store->GetNextBuildingInstID(true), -10000);

  // No tribe with the id 8 was added. The building is still created and returned, but it is not
  // permanent and cannot be found by its id.
  BuildingInst* stray = BuildingInfo::GenerateBuildingInst(8, Bakery, 2, 3, BuildingInstState::Idle, false);
  EXPECT_FALSE(stray->Permanent);
  EXPECT_EQ(BuildingInfo::GetInst(stray->ID), nullptr);
}

TEST_F(BuildingTest, RemovingABuildingRemovesItsGoodsQueueAndBoxes) {
  AddStack(*bakery, Bread, 2);
  QueueInst* slot = Make<QueueInst>(1, Bread);
  slot->BuildingInstID = bakery->ID;
  QueueInfo::UpdateInst(*slot);
  // Removal takes the instances out of their lists, but the objects can still be read. IsDelete
  // tells code that holds a pointer to the slot that it is gone.
  EXPECT_TRUE(BuildingInfo::RemoveInst(*bakery, true));
  EXPECT_TRUE(bakery->Products().empty());
  EXPECT_TRUE(slot->IsDelete);
  EXPECT_EQ(QueueInfo::GetInst(1), nullptr);
}

TEST_F(BuildingTest, ADestroyedBuildingYieldsWood) {
  ProductData* price = AddRow(DataBank().ProductDB, Bakery);
  price->ResourceID1 = Woods;
  price->ResourceNum1 = 25;
  // The growth rows are looked up by the building's own id here, and not by the GradeGrowthID 9 of
  // its row.
  AddGrade(2, Bakery)->ResourceNum1 = 80;
  // Grade 1 gives back half of the price, rounded up: 25 / 2 = 12.5 becomes 13. A higher grade
  // gives the full number of its growth row, and a grade without a row gives 0. A price that is
  // not in wood yields no wood.
  EXPECT_EQ(BuildingInfo::GetWoodsByDestroy(Bakery, 1), 13);
  EXPECT_EQ(BuildingInfo::GetWoodsByDestroy(Bakery, 2), 80);
  EXPECT_EQ(BuildingInfo::GetWoodsByDestroy(Bakery, 3), 0);
  price->ResourceID1 = CommonManager::MoneyProductID;
  EXPECT_EQ(BuildingInfo::GetWoodsByDestroy(Bakery, 1), 0);
}

// The production queue

class QueueTest : public BuildingTest {
 protected:
  QueueTest() {
    row->QueueNum = 3;
    row->ProductType = ProductType::Bread;
    ProductData* bread = DataBank().ProductDB.Find(Bread);
    bread->ResourceID1 = Woods;
    bread->ResourceNum1 = 4;
    Stock(Woods, 10);
  }
  QueueInst* AddSlot(int id, int product_id, int count) {
    QueueInst* slot = Make<QueueInst>(id, product_id);
    slot->BuildingInstID = bakery->ID;
    slot->Count = count;
    QueueInfo::UpdateInst(*slot);
    return slot;
  }
};

TEST_F(QueueTest, AFullQueueAcceptsNoMoreUnits) {
  DataBank().VIPDB.push_back({.PlusFactoryQueue = 1});
  AddGrade(2)->QueueNum = 2;
  bakery->ExtQueueNum = 1;
  // 3 places from the row, 1 from the VIP level and 1 bought for this building make 5. At grade 2
  // the growth row adds 2 more.
  EXPECT_EQ(bakery->QueueNum(), 5);
  bakery->Grade = 2;
  EXPECT_EQ(bakery->QueueNum(), 7);
  // The limit applies to units and not to slots: two slots with 3 pieces each use 6 of the 7
  // places. One more piece fits and costs 4 of the 10 pieces of wood; after the third slot the
  // queue is full, and the refused call costs nothing.
  AddSlot(1, Bread, 3);
  AddSlot(2, Bread, 3);
  EXPECT_TRUE(bakery->InsertProductSlot(Bread, PayWith::Goods));
  EXPECT_EQ(tribe->Woods(), 6);
  AddSlot(3, Bread, 1);
  EXPECT_FALSE(bakery->InsertProductSlot(Bread, PayWith::Goods));
  EXPECT_EQ(tribe->Woods(), 6);
}

TEST_F(QueueTest, OnlyProductsOfTheFactorysTypeArePaidByTheClient) {
  // Wood is not of the bakery's product type, and 777 has no row. Both calls succeed without a
  // payment, so a result of true does not mean that something was paid.
  EXPECT_TRUE(bakery->InsertProductSlot(Woods, PayWith::Goods));
  EXPECT_TRUE(bakery->InsertProductSlot(777, PayWith::Goods));
  EXPECT_EQ(tribe->Woods(), 10);
  EXPECT_TRUE(bakery->InsertProductSlot(Bread, PayWith::Goods));
  EXPECT_TRUE(bakery->InsertProductSlot(Bread, PayWith::Goods));
  // Two pieces of bread have cost 8 of the 10 pieces of wood. The remaining 2 do not pay for a
  // third one and are not touched.
  EXPECT_FALSE(bakery->InsertProductSlot(Bread, PayWith::Goods));
  EXPECT_EQ(tribe->Woods(), 2);
}

// The queue has two slots: the first one contains two pieces of bread, and the second one another product. The player
// cancels the piece of bread that is being made. The bakery makes the second piece, and then goes on with the second
// slot.
TEST_F(QueueTest, ProductionGoesOnWithTheNextSlotAfterACancelledOne) {
  AddRow(DataBank().ProductDB, 3002);
  QueueInst* first = AddSlot(1, Bread, 2);
  QueueInst* second = AddSlot(2, 3002, 1);
  EXPECT_TRUE(bakery->TryStartProduce(Ago(50)));
  // A production is already running, so a second start is refused and the first start time stays.
  EXPECT_FALSE(bakery->TryStartProduce(Ago(0)));
  EXPECT_TRUE(first->IsProducing);
  // The listeners are created after the first start. The lines checked below therefore contain
  // only the restart of the bread and the start of the next product.
  Heard started(BuildingInst::OnBuldingInstStartProduce);
  Heard removed(BuildingInst::OnBuldingInstRemoveQueueNum);
  Listener world;
  bool was_in_production = false;  // true if the event is raised while the slot is still marked as producing
  world.Listen(BuildingInst::OnBuldingInstRemoveQueueNum,
               [&](BuildingInst&, QueueInst& slot, bool) { was_in_production = slot.IsProducing; });

  EXPECT_TRUE(
      // Cancels the first piece of bread. Production of the second piece starts from the beginning.
      bakery->ReduceItemInProduceQueue(1, /*finish_produce=*/false));
  // Cancelling returns the 4 pieces of wood, 10 + 4 = 14. The finished piece below returns
  // nothing, so the stock stays at 14.
  EXPECT_EQ(tribe->Woods(), 14);
  EXPECT_EQ(bakery->ProductID, Bread);
  EXPECT_NEAR(CommonManager::CompareDateTime(bakery->StartWorkTime()), 0, 0.01);
  EXPECT_TRUE(bakery->ReduceItemInProduceQueue(1, /*finish_produce=*/true));
  EXPECT_EQ(tribe->Woods(), 14);
  EXPECT_TRUE(first->IsDelete);
  EXPECT_TRUE(was_in_production);
  EXPECT_TRUE(second->IsProducing);
  // Slot 1 is gone, so its id no longer matches anything in the queue.
  EXPECT_FALSE(bakery->ReduceItemInProduceQueue(1, false));
  EXPECT_EQ(started.Lines, std::vector<std::string>({"3001", "3002"}));
  EXPECT_EQ(removed.Lines, std::vector<std::string>({"1"}));
  // More than the slot contains cannot be taken, and the count is not reduced in part.
  EXPECT_FALSE(second->MinusCount(2));
  EXPECT_EQ(second->Count, 1);
}

}  // namespace
