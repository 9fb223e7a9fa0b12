/*
 * Plays through a village by taps, clicks and simulated time, and checks how its buildings are
 * upgraded, unlocked, moved, constructed and displayed. Each test enters as a "young" or "grown"
 * tribe before it touches the village. Most then compare two views of one building: the Building
 * in the scene, from Standing, and its record, from RecordOf or MyInst. The server's answers need
 * a wait such as AwaitReplies, and a changed record may need a Frame, a Run or a Reload before the
 * scene shows it, so the order of action, wait and check matters.
 */
#include "app/openers/StoreOpeners.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "scene/MeshColor.h"
#include "scene/UIHpBar.h"
#include "scene/ai/AvatarAIWorker.h"
#include "scene/avatars/Avatar.h"
#include "tests/world/InVillage.h"
#include "world/buildings/Makeup.h"
#include "world/buildings/kinds/BuildingSquare.h"

namespace {

// Needs a building with a title item, because the result of TitleItem is used unchecked. Code that
// goes through all buildings has to test for the title first, as the arrow count further down
// does.
bool HasArrow(const Building& building) { return building.TitleItem()->FindBelow("UISpriteUpgrade")->IsShown(); }
// The suffix makes this an exact match: "GreatHouse" fits the object "GreatHouse(Clone)" but not
// "GreatHouse2(Clone)", so the tests can tell the grades of a model apart.
bool HasModel(const Building& building, const std::string& name) {
  return building.CurBaseMeshObj()->Name() == name + "(Clone)";
}

// Creates a building of the class `kind`, which no village has. `record` is the record of a building of another class.
// The new building uses this record, and the table row that belongs to it.
Building& BuildingOfKind(const std::string& kind, BuildingInst& record) {
  // The kind is both the opening and the closing tag of the markup, so "BuildingGate" gives
  // <BuildingGate ...>...</BuildingGate>. The name therefore has to be one that the templates know
  // as a building class.
  const SceneObject* original = Templates::Declare("Building/Other", "<" + kind + R"( AutoBounds="false"
      BodyRect="320,220" PrefabMesh="Model/Buildings/AnimalFarm"><Object Name="ModelRoot"/></)" +
                                                                         kind + ">");
  Building& building = *CreateFrom(original, WorldManager::Instance->AvatarRoot.Get())->Get<Building>();
  // The gate test works with the absolute x values 900 and 400 alongside this one, so look there
  // before changing it.
  building.Object().Position.x = 1000;
  building.Create(record, 0, *record.MyData(), false);
  return building;
}

}  // namespace

// The expected message says that the arena opens when the tribe reaches grade 6. A young tribe
// must get it exactly once, and no challenge board.
TEST_F(InVillage, ALockedBuildingOnlySaysAtWhichGradeItOpens) {
  Enter("young");
  Tap(Arena);
  EXPECT_EQ(Said("部落达到6级后解锁"), 1);
  EXPECT_FALSE(IsShown("UIChallengeBoard"));
  Snap("Locked");
}

// The worker walks to the forest, cuts wood, and carries it back to the lumberyard.
TEST_F(InVillage, AnUpgradeIsAnnouncedAndSendsAWorkerToTheForest) {
  Enter("grown");
  int finished = 0;
  Listen(Building::OnBuildingFinishBuild, [&] { ++finished; });
  std::vector<std::string> heard;
  // Collects the name of every sound that begins from here on. The later comparison with a list of
  // one name therefore also fails if the upgrade plays a second sound.
  Listen(Sound::OnBegin, [&](const std::string& name) { heard.push_back(name); });
  Building& yard = Standing(Lumberyard);
  // Copies, not references: the upgrade changes both values, and the checks need the old ones to
  // work out the new grade and the experience gained.
  const int grade = yard.MyInst->Grade, exp = Tribe().Exp;
  LookAt(Lumberyard);
  EXPECT_TRUE(HasArrow(yard));
  HomeManager::Instance->TryUpgrade(yard);
  AwaitReplies();
  EXPECT_EQ(yard.MyInst->Grade, grade + 1);
  EXPECT_TRUE(yard.IsIdle());
  EXPECT_EQ(finished, 1);
  EXPECT_EQ(Read("UIFloatUpTextBig/UILabelCount"), "+" + std::to_string(Tribe().Exp - exp));
  EXPECT_EQ(Said("伐木场"), 1);
  EXPECT_EQ(heard, std::vector<std::string>{"Sounds/UpgradeDone"});
  Run(0.3f);
  Snap("Upgraded");

  // An assertion that ends the test, because the next line takes the first worker from the list.
  ASSERT_EQ(yard.BindAvatarList.size(), 1u);
  Avatar& worker = *yard.BindAvatarList[0];
  Await([&] { return worker.CurAIWorker()->CurWorkingTarget() == World().MyWoods(); });
  Snap("Chopping");
  LetPass(10);
  Await([&] { return worker.CurAnimState == Avatar::AnimState::Carry; });
  Run(1);
  Snap("Carrying");
  // The worker has put down his load when the carrying animation ends. He must then be within 5
  // units of the lumberyard, not somewhere on the way.
  Await([&] { return worker.CurAnimState == Avatar::AnimState::None; });
  EXPECT_NEAR(worker.CurPos().x, yard.CurPos().x, 5);
}

TEST_F(InVillage, ArrowsMarkExactlyTheBuildingsThatCanBeUpgraded) {
  Enter("grown");
  // Runs a frame before counting, so that the arrows reflect the latest change of the stock.
  // Buildings without a title item are skipped, because HasArrow can't handle them.
  const auto arrows = [] {
    Frame();
    return std::ranges::count_if(World().BuildingList(),
                                 [](auto& each) { return each->TitleItem() && HasArrow(*each); });
  };
  EXPECT_GT(arrows(), 5);
  EXPECT_FALSE(HasArrow(Standing(Warehouse))) << "it has no grades";

  // The server counts money, so the test changes the stack as a message from the server would.
  StorageInst& money = *RecordOf(Warehouse).GetRelateObjByProtoID<StorageInst>(CommonManager::MoneyProductID);
  money.SetCount(0);
  BuildingMessages::OnGetStorageInstData(money);
  EXPECT_EQ(arrows(), 0);
  // The refusal has to name the reason: the text says that there is not enough gold or wood.
  HomeManager::Instance->TryUpgrade(Standing(Lumberyard));
  EXPECT_EQ(Said("金币或者木材不够"), 1);
}

TEST_F(InVillage, AnUpgradeIsOfferedWhenAllItsGoodsAreThere) {
  constexpr int Millet = 3101;
  Enter("grown");
  Building& yard = Standing(Lumberyard);
  yard.MyInst->Grade = 6;
  // Makes sure that the home grade permits the upgrade. Otherwise the arrow could be hidden for
  // that reason, and the check without millet would prove nothing.
  ASSERT_TRUE(yard.MyInst->CanUpgradeByHomeGrade());
  const int held = Tribe().GetRemainProductStorage(Millet);
  // Takes exactly what is in stock, so that no millet is left whatever amount the tribe started
  // with.
  ASSERT_TRUE(Tribe().UseStorage(Millet, held, DiamondEventType::GMAdd));
  Frame();
  EXPECT_FALSE(HasArrow(yard));
  HomeManager::Instance->TryUpgrade(yard);
  EXPECT_EQ(Said("谷子不够了"), 1);

  Tribe().AddStorage(Millet, 1000, DiamondEventType::GMAdd);
  Frame();
  EXPECT_TRUE(HasArrow(yard));
}

TEST_F(InVillage, ARefusedUpgradeSaysSoAndChangesNothing) {
  Enter("young");
  // Fails the test as soon as the event fires, even if the grade looks right afterwards.
  Listen(Building::OnBuildingFinishBuild, [] { ADD_FAILURE(); });
  Standing(GreatHouse).DoUpgrade();  // fails, because the tribe's grade is too low
  AwaitReplies();
  EXPECT_EQ(Said(Texts::Get("UpgradeFailed")), 1);
  EXPECT_EQ(Said(Texts::Get("FinishBuild")), 0);
  EXPECT_EQ(RecordOf(GreatHouse).Grade, 1);
}

TEST_F(InVillage, TheSecondGradeUnlocksThreeBuildingsAndShowsThem) {
  Enter("young");
  // Raises the tribe to grade 2. The arena must stay locked, since it needs grade 6.
  Tribe().UpdateClientExp(2, 0);
  for (const int each : {GodHall, FishingHut, WatchTower}) {
    EXPECT_EQ(RecordOf(each).MyState(), BuildingInstState::Idle) << each;
  }
  EXPECT_EQ(RecordOf(Arena).MyState(), BuildingInstState::Locked);
  Run(2);
  // The camera has to move to a new building by itself; nothing in this test tells it to look
  // there.
  EXPECT_NEAR(CameraX(), Standing(FishingHut).CurWorldPos().x, 5);
}

TEST_F(InVillage, BuildingsAreAlsoUnlockedWhenTheVillageIsLoaded) {
  Enter("young");
  // Writes the grade straight into the field instead of calling UpdateClientExp as the test above
  // does, so the unlocking has to come from loading the village.
  Tribe().Grade = 2;
  Reload();
  EXPECT_TRUE(Standing(GodHall).IsIdle());
}

TEST_F(InVillage, TheGreatHouseGrowsAndKeepsItsFlag) {
  Enter("young");
  // The models for grades 2 to 6, as the house starts at grade 1 and gains one grade per round.
  // Grades 3, 4 and 5 share a model, so the second is expected three times.
  const char* const models[] = {"GreatHouse", "GreatHouse2", "GreatHouse2", "GreatHouse2", "GreatHouse3"};
  for (const char* model : models) {
    RecordOf(GreatHouse).Upgrade(true);
    Frame();
    EXPECT_TRUE(HasModel(Standing(GreatHouse), model)) << RecordOf(GreatHouse).Grade;
    // Exactly one: the flag must neither vanish with the old model nor be added again with the new
    // one.
    EXPECT_EQ(Standing(GreatHouse).Object().AllBelow<Makeup>().size(), 1u);
  }
  RecordOf(GreatHouse).Grade = 7;  // this grade has no model of its own
  Reload();
  EXPECT_TRUE(HasModel(Standing(GreatHouse), "GreatHouse3"));
}

// Swaps two neighbouring buildings.
TEST_F(InVillage, MovedBuildingsKeepTheirPlacesAfterTheNextLogin) {
  Enter("young");
  int moves = 0;
  Listen(WorldManager::OnBuildingMove, [&] { ++moves; });
  // Both places are read before the move. The warehouse stands on the left, so after the swap the
  // lumberyard must have its x and the warehouse the lumberyard's.
  const float left = Standing(Warehouse).CurPos().x, right = Standing(Lumberyard).CurPos().x;
  Building& yard = Standing(Lumberyard);
  Tap(Lumberyard);
  ClickSoon("BtnMove");
  Run(1);
  EXPECT_TRUE(yard.CurMeshColor()->IsFlashing());
  EXPECT_EQ(yard.CurAnimName(), "Pluck_up");
  Snap("Lifted");
  // The argument true means a step to the left, towards the warehouse.
  yard.StartMoveStep(true);
  yard.StartMoveStep(true);  // has no effect, because the first step is not finished
  Click("UIBtnMoveOK");      // the click also comes before the first step is finished
  Run(0.5f);
  // One move in all: the second step was ignored, and the early click on OK did not cancel the
  // first.
  EXPECT_EQ(moves, 1);
  EXPECT_FALSE(yard.CurMeshColor()->IsFlashing());
  for (const int each : {Lumberyard, Warehouse}) {
    Tap(each);
    EXPECT_TRUE(IsShown("UIBuildingPopMenu")) << each;
  }
  // The server must have answered before the logout, because the places are read back after the
  // next login.
  AwaitReplies();

  CommonNetwork::Instance->ReturnToLogin();
  for (const char* button : {"UILoginBoardcast/BtnConfirm", "BtnLogin", "BtnEnterGame"}) ClickSoon(button);
  AwaitHome();
  EXPECT_EQ(Standing(Lumberyard).CurPos().x, left);
  EXPECT_EQ(Standing(Warehouse).CurPos().x, right);
}

// A new building first has to be placed, then becomes a construction site for some time, and works when it is finished.
TEST_F(InVillage, ANewBuildingIsPlacedBuiltAndFinished) {
  Enter("grown");
  BuildingMessages::SubmitCreateBuilding(Tribe().ID, Lumberyard, PayWith::Goods);
  AwaitReplies();
  Run(1);
  // The grown tribe already has a lumberyard at index 0, so the new one is at index 1.
  Building& site = *World().FindBuildingsByID(Lumberyard).at(1);
  const BuildingInst& record = *site.MyInst;
  ClickSoon("UIBtnMoveOK");
  EXPECT_EQ(record.MyState(), BuildingInstState::InBuild);
  EXPECT_TRUE(HasModel(site, "Scaffolding"));
  EXPECT_TRUE(IsShown("UIBuildingInBuild"));
  EXPECT_EQ(site.BindAvatarList.size(), 1u);
  Run(1);
  Snap("Site");
  const float view = CameraX();
  const std::string finish = "UIBuildingInBuild/BtnFinish_" + std::to_string(record.ID);
  // The drag starts on the finish button. Moving the finger 40 pixels to the right must shift the
  // view to the left without counting as a press of the button.
  Drag(finish, {40, 0});
  EXPECT_LT(CameraX(), view) << "the finger wanted to look around";
  EXPECT_EQ(record.MyState(), BuildingInstState::InBuild) << "and not to pay";
  site.OnClick();
  Run(1);
  EXPECT_FALSE(IsShown(finish)) << "below the menu";
  ClickSoon("BtnMove");
  Run(1);
  EXPECT_FALSE(IsShown(finish)) << "below the arrows";
  ClickSoon("UIBtnMoveOK");
  Run(1);
  EXPECT_TRUE(IsShown(finish));

  site.AppendOutOfControl();
  EXPECT_EQ(record.MyState(), BuildingInstState::InBuild) << "a freeze is not written down";
  // Ends the freeze again, so that the steps below work with a normal site.
  site.ReleaseOutOfControl();

  // The server now refuses to finish the building for diamonds. The client must say so, give no
  // experience and end up with the site still under construction.
  sandbox.Tell("game refuse EVENT_MGS_FINISH_BUILDINGIMMEDIATELY");
  site.OnClick();
  ClickSoon("UIBuildingPopMenu/UIBtnFinish");
  AwaitSaid(Texts::Get("RefusedByServer"));
  EXPECT_FALSE(IsShown("UIFloatUpTextBig")) << "no diamonds, no experience";
  sandbox.Tell("game good");
  Logged();
  Await([&] { return site.MyInst->MyState() == BuildingInstState::InBuild; });
  Frame();
  EXPECT_TRUE(site.ProductItemList().empty()) << "a site has nothing to give";

  // The cast drops the fraction of a second: with 59.7 seconds left, 59 are skipped and the wait
  // below covers the remaining 0.7.
  LetPass(static_cast<int>(site.MyInst->RemainTime()));
  Await([&] { return site.IsIdle(); });
  AwaitShown("UIFloatUpTextBig");
  EXPECT_EQ(Read("UIFloatUpTextBig/UILabelCount"), "+150");
  EXPECT_EQ(record.MyState(), BuildingInstState::Idle);
  EXPECT_TRUE(HasModel(site, "Lumberyard"));
  EXPECT_FALSE(IsShown("UIBuildingInBuild"));
}

TEST_F(InVillage, ANewBuildingCanBePlacedAfterTheStoreIsClosed) {
  Enter("grown");
  Click("BtnMore");  // unfolds a row of buttons, which does not count as an open panel
  UIManager::ShowStoreBuilding();
  Run(0.5f);
  const std::string owned = Read("Goods501/LableCount");
  BuildingMessages::SubmitCreateBuilding(Tribe().ID, Lumberyard, PayWith::Goods);
  AwaitReplies();
  Run(0.5f);
  // The purchase already shows in the store while it is open, but the buttons for placing the
  // building have to wait until the store is closed.
  EXPECT_NE(Read("Goods501/LableCount"), owned);
  EXPECT_FALSE(IsShown("UIBtnMoveOK"));
  Back();
  AwaitShown("UIBtnMoveOK");
}

// The player logs in again during the construction of a lumberyard, and once more ten hours after its end. Meanwhile
// the lumberyard has to be finished and to produce wood.
TEST_F(InVillage, ConstructionContinuesAcrossLogins) {
  Enter("grown");
  // A function rather than a reference, because each login builds the village anew. It looks up
  // the second lumberyard again at every use.
  const auto yard = []() -> Building& { return *World().FindBuildingsByID(Lumberyard).at(1); };
  const auto log_in_again = [this] {
    LogInAgain();
    AwaitHome();
    Run(2);
  };
  LookAt(GoldHut);
  BuildingMessages::SubmitCreateBuilding(Tribe().ID, Lumberyard, PayWith::Goods);
  AwaitReplies();
  Run(2);
  const float place = yard().CurWorldPos().x;
  EXPECT_LT(yard().DistanceFromView(), WorldManager::ScreenWidth() / 4) << "as far as the strip allows";
  EXPECT_FALSE(World().FindMovableNeighbour(yard(), false)) << "it stands behind all others";
  Click("BtnStore");
  Run(1);
  // Opening the store is not the same as leaving the village, so it must not start the
  // construction.
  EXPECT_EQ(yard().MyInst->MyState(), BuildingInstState::PreBuild) << "nobody has agreed to its place";
  Back();

  ClickSoon("UIBtnMoveOK");
  Run(1);
  AwaitReplies();
  EXPECT_TRUE(IsShown("UIBuildingInBuild"));
  EXPECT_FALSE(HasArrow(yard()));
  const float left = yard().MyInst->RemainTime();
  EXPECT_GT(left, 0);
  log_in_again();
  EXPECT_TRUE(HasModel(yard(), "Scaffolding"));
  EXPECT_LE(yard().MyInst->RemainTime(), left);

  const int exp = Tribe().Exp;
  constexpr int HoursAway = 10;
  // Skips the rest of the construction plus ten hours: with 300.5 seconds left, that is 300 +
  // 36000 = 36300 seconds.
  LetPass(static_cast<int>(left) + HoursAway * 3600);
  Await([&] { return yard().IsIdle(); });
  AwaitReplies();
  EXPECT_EQ(Tribe().Exp - exp, TribeInfo::GetTribeExpByEventType(TribeExpEvent::CreateBuilding, 1));
  // Takes CurProduceCount as the yield of one hour, so a count of 20 would require at least 200
  // wood. The check is a lower bound, since a little more time may have passed.
  EXPECT_GE(yard().MyInst->GetStorageByProductID(CommonManager::WoodsProductID),
            HoursAway * yard().MyInst->CurProduceCount())
      << "it has worked since it was done";
  log_in_again();
  EXPECT_TRUE(HasModel(yard(), "Lumberyard"));
  EXPECT_NEAR(yard().CurWorldPos().x, place, 30);
}

// A new building waits for the player to confirm its place. If the player leaves the village without confirming it, the
// construction begins at that place.
TEST_F(InVillage, LeavingTheVillageStartsTheConstructionOfNewBuildings) {
  Enter("grown");
  const auto end_scene = [] {
    Engine::LoadScene("login");
    Frame();
    // In the next frame, the login scene connects to the server. After that, the test calls ReturnToLogin, which ends
    // the connection and loads the login scene again. Without this frame, the old scene would only connect after
    // ReturnToLogin, and the new scene could miss that there is a connection already.
    Frame();
  };
  const auto lose_connection = [this] {
    sandbox.Tell("game close");
    // Waits until the client has noticed the closed connection. Only then is it certain that the
    // return to the login can't send anything.
    Await([] { return !CanSend(Guard::GameWithoutReconnect); });
    CommonNetwork::Instance->ReturnToLogin();
    sandbox.Tell("game open");
  };
  const struct {
    const char* Way;
    int Bought;
    std::function<void()> Leave;
    // The usual result of leaving. Only the row "lost connection" overrides it, because there the
    // server can't be told, and the building still waits for its place.
    BuildingInstState Left = BuildingInstState::InBuild;
  } ways[] = {{"map", Lumberyard, [] { HomeManager::Instance->ShowMap(MapType::None, 0); }},
              {"visit", GoldHut, [this] { VisitAFriend(); }},
              {"battle, or the end of the game", MilletField, end_scene},
              {"login", Bakery, [] { CommonNetwork::Instance->ReturnToLogin(); }},
              {"lost connection", FishingHut, lose_connection, BuildingInstState::PreBuild}};
  // Every way buys a different building. Index 1 is the second building of its class, so buying
  // the same one twice would make a later round look at the record of an earlier one.
  for (const auto& [way, bought, leave, left] : ways) {
    SCOPED_TRACE(way);
    BuildingMessages::SubmitCreateBuilding(Tribe().ID, bought, PayWith::Goods);
    AwaitShown("UIBtnMoveOK");
    // Fetched before leaving, so that the state can still be read when the village is gone.
    const RecordPtr<BuildingInst> record = Tribe().FindBuildingInstsByProtoID(bought).at(1);
    EXPECT_EQ(record->MyState(), BuildingInstState::PreBuild);
    leave();
    EXPECT_EQ(record->MyState(), left);

    CommonNetwork::Instance->ReturnToLogin();
    OpenLoginBox();
    ClickSoon("BtnLogin");
    ClickSoon("BtnEnterGame");
    AwaitHome();
    // Looks the record up again after the login. For the lost connection, this is where the
    // construction must have begun, without another question about the place.
    EXPECT_EQ(Tribe().FindBuildingInstsByProtoID(bought).at(1)->MyState(), BuildingInstState::InBuild);
    EXPECT_FALSE(IsShown("UIBtnMoveOK"));
  }
  Logged();  // discards the log lines about the lost connection
}

TEST_F(InVillage, AfterAnAttackTheGreatHouseIsRebuiltInTenSeconds) {
  Enter("young");
  Tribe().HasBeenAttacked = true;
  Reload();
  // Nine seconds are just short of the ten, so the ruin must still stand. The 1.3 seconds below
  // bring the total to 10.3, when the house must be back.
  Run(9);
  Snap("Ruin");
  EXPECT_TRUE(HasModel(Standing(GreatHouse), "Ruin"));
  // The ruin is only a matter of display: the record stays idle throughout.
  EXPECT_EQ(RecordOf(GreatHouse).MyState(), BuildingInstState::Idle);
  Run(1.3f);
  EXPECT_TRUE(HasModel(Standing(GreatHouse), "GreatHouse"));
  EXPECT_EQ(Standing(GreatHouse).CurMakeUpList().size(), 1u);
  EXPECT_FALSE(Tribe().HasBeenAttacked);
}

TEST_F(InVillage, BoardsStayOpenAfterTheTapThatOpenedThem) {
  Enter("grown");
  const std::pair<int, const char*> boards[] = {
      {GodHall, "UIBombBoard"}, {OrderBoard, "UIOrderBoard"}, {Market, "UIMarketBoard"}, {Arena, "UIChallengeBoard"}};
  for (const auto& [building, board] : boards) {
    Tap(building);
    // Leaves time for a late effect of the same tap, which could close the board again.
    Run(0.5f);
    EXPECT_TRUE(IsShown(board)) << board;
    // Clears the board away before the next tap, which is meant for a building.
    UIManager::ClearUIs();
    Run(0.5f);
  }
}

TEST_F(InVillage, AChosenBossIsShownAsAStatueWithHisName) {
  Enter("grown");
  const AvatarInst* boss = Tribe().FindChild<AvatarInst>([](auto& each) { return each.MyType() == AvatarType::Boss; });
  ASSERT_TRUE(boss);
  Building& pedestal = Standing(BossIdol);
  // Reads the label anew at each call, as the title changes during the test.
  const auto title = [&] { return Hand::Read(*pedestal.TitleItem()->FindBelow("UILabelName")); };
  pedestal.MyInst->ChangeBindFighterID(boss->ID);
  LookAt(BossIdol);
  Run(2);
  Snap("Idol");
  ASSERT_EQ(pedestal.CurMakeUpList().size(), 1u);
  // The binding uses the ID of this one boss, while the statue is compared by ProtoID, which names
  // his kind.
  EXPECT_EQ(pedestal.CurMakeUpList()[0]->MyData()->WarriorID, boss->ProtoID);
  EXPECT_EQ(title(), boss->Name);

  // Zero means that no boss is chosen. The statue disappears and the title returns to the general
  // name of the pedestal.
  pedestal.MyInst->ChangeBindFighterID(0);
  Frame();
  EXPECT_TRUE(pedestal.CurMakeUpList().empty());
  EXPECT_EQ(title(), "首领石像");
}

TEST_F(InVillage, VisitorsWaitInLineAtTheGate) {
  Enter("young");
  Building& gate = BuildingOfKind("BuildingGate", RecordOf(Warehouse));
  Avatar* last = nullptr;
  // All four start at the same place, and only the last is kept. With three others ahead of him,
  // his first target shows how far back the line reaches.
  for (int i = 0; i < 4; ++i) {
    last = WorldManager::Instance->CreateVillager(CommonManager::WorkerProtoID, {900, 0, 0});
    gate.CheckIn(*last);
  }
  EXPECT_EQ(last->MoveTarPosQueue.at(0).Pos.x, 400);
  EXPECT_TRUE(last->CurAIWorker()->IsWaitingMode);
  gate.CheckOut(*last);
  EXPECT_FALSE(last->CurAIWorker()->IsWaitingMode);
}

TEST_F(InVillage, ASquareShowsUpToFiveUnitsOfAKind) {
  Enter("young");
  // The cast to a reference throws if the template has not produced a BuildingSquare, so the test
  // can't go on with the wrong class.
  const auto& square = dynamic_cast<BuildingSquare&>(BuildingOfKind("BuildingSquare", RecordOf(Warehouse)));
  Run(1.8f);
  int counted = 0;
  // Adds up the units of all products. The units appear little by little: two in total after 1.8
  // seconds, and later five of wood alone, which is the limit.
  for (const StorageInst* each : RecordOf(Warehouse).Products()) counted += square.ShownCount(each->ProtoID);
  EXPECT_EQ(counted, 2);
  Run(15);
  EXPECT_EQ(square.ShownCount(CommonManager::WoodsProductID), 5);
}

TEST_F(InVillage, ADestroyedPrisonReleasesItsPrisoner) {
  Enter("young");
  // A record of its own instead of the warehouse's, so that destroying the prison leaves the
  // village's buildings alone.
  BuildingInst& record = *BuildingInfo::GenerateBuildingInst(0, Warehouse, 0, 1, BuildingInstState::Idle, false);
  record.BindFighterInstID = CommonManager::WorkerProtoID;
  Building& prison = BuildingOfKind("BuildingPrison", record);
  prison.UpdateIdleState();
  Run(3);
  const Avatar* prisoner = prison.GetBelow<Avatar>();
  ASSERT_TRUE(prisoner);
  EXPECT_TRUE(prisoner->IsDead());
  // Copied before the prison is destroyed, because the prisoner goes with it and the pointer must
  // not be used afterwards.
  const int prisoner_id = prisoner->InstID;
  prison.ToDie(nullptr);
  Run(0.1f);
  EXPECT_FALSE(AvatarInfo::GetInst(prisoner_id));
}
