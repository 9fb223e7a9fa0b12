/*
 * Plays scenes of the village screen and checks what the player sees, hears and can still tap. A
 * test enters as a named player, moves the game on with taps, the Back key or direct calls, waits
 * for scenes and panels, and then reads the screen. Visits, battles and the sea map serve as
 * interruptions that messages, the camera and stored records have to survive. BattleInfo and the
 * data tables are shared through global access, so later steps build on what earlier ones left
 * there. After a change of scene a test has to wait, usually with AwaitHome, before it touches
 * buildings.
 */
#include "app/openers/HomeOpeners.h"
#include "app/openers/SocialOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/scenes/UIFogBoard.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TaskRows.h"
#include "missions/guide/UIGodDialog.h"
#include "model/tasks/IslandInst.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"
#include "scene/avatars/Avatar.h"
#include "scene/effects/EffectBase.h"
#include "tests/world/InVillage.h"
#include "ui/home/DevelopManager.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/hud/UIPopTribeUpgrade.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/seamap/map/MapGuide.h"
#include "ui/seamap/map/UITaskBoard.h"

class OnHomeScreen : public InVillage {
 protected:
  static HomeScreen& Home() { return *HomeScreen::Instance; }

  // Fetches one of the player's opponents in the arena with all its records, and returns its ID.
  int FetchNeighbour() {
    // Zero stands for "no reply yet", and Await below ends as soon as the listener has replaced
    // it. The listener writes to this local variable by reference, so the wait must finish inside
    // this function.
    int id = 0;
    Listener listener;
    listener.Listen(BattleMessages::OnGetPKTribeListData,
                    [&](const std::vector<TribeInst*>& tribes) { id = tribes.at(0)->ID; });
    BattleMessages::SubmitGetRandomPKTribes(1, 100, 3);
    Await([&] { return id != 0; });
    // The list of opponents serves only to learn an ID. The records come with this second request,
    // so the function waits for its reply too. A caller can then visit the tribe at once.
    TribeMessages::SubmitGetTribeByID(id, true);
    AwaitReplies();
    return id;
  }
};

TEST_F(OnHomeScreen, EachTapPlaysOneSound) {
  Enter("grown");
  LookAt(Warehouse);
  std::vector<std::string> sounds;
  // Keeps only the part of the name after the first slash, so "a/Select" becomes "Select". Without
  // a slash, find returns npos, npos + 1 wraps around to 0, and the whole name is kept.
  Listen(Sound::OnBegin, [&](const std::string& name) { sounds.push_back(name.substr(name.find('/') + 1)); });
  struct {
    std::string Name, Sound;
  } const presses[] = {{Standing(Warehouse).Object().Name(), "BuildingTap"},
                       {"BtnOperation", "ButtonClick"},
                       {"TabBag", "Select"},  // also closes the warehouse, without the sound of closing
                       {"UIBtnClose", "PanelClose"}};
  // The presses depend on their order, because a later button belongs to what an earlier press has
  // opened.
  for (const auto& [name, sound] : presses) {
    sounds.clear();
    ClickSoon(name);
    Frame();
    // Comparing the whole list checks the number of sounds as well as the name. A second sound in
    // the same frame fails the test, even if the right one is among them.
    EXPECT_EQ(sounds, std::vector<std::string>{sound}) << name;
  }
}

// The player visits a neighbour's village twice. The second time he comes from an island on the sea map, so he could
// also attack the neighbour. A visitor can look at buildings, but not use them.
TEST_F(OnHomeScreen, AnotherVillageCanBeVisitedTwice) {
  Enter("grown");
  const int neighbour = FetchNeighbour();
  // Counted at home before the first visit. After both visits the numbers must be the same, which
  // shows that a return neither loses buildings or people nor leaves those of the neighbour
  // behind.
  const std::size_t buildings = World().BuildingList().size(), people = World().AvatarRoot->AllBelow<Avatar>().size();
  for (IslandInst* island : {static_cast<IslandInst*>(nullptr), Tribe().IslandInstList().at(0)}) {
    Home().ReloadTribe(neighbour, island);
    // Checked before any frame has passed: the tribe's details must vanish at once, not when the
    // other village has loaded, or they would describe the wrong tribe for a while.
    EXPECT_FALSE(Home().UITribeInfoRoot()->IsVisible());
    AwaitHome();
    EXPECT_TRUE(Home().UITribeInfoRoot()->IsVisible());
    Tap(GreatHouse);
    Snap("Visit");
    EXPECT_EQ(Standing(GreatHouse).MyInst->TribeInstID, neighbour);
    EXPECT_EQ(Said("酋长之家, "), 1);
    EXPECT_FALSE(IsShown("UIBuildingPopMenu"));
    for (const int building : {CommonManager::TechnologyProtoID, int{OrderBoard}, int{GodHall}}) {
      LookAt(building);
      ClickSoon(Standing(building).Object().Name() + "/UIBtnBG");  // taps the title of the building
      Frame();
      EXPECT_EQ(Said(Standing(building).MyData()->Name + ", "), 1);
      // The tap on the title has just made the game say the building's name. It must do no more
      // than that, so no panel with its mask may have opened.
      EXPECT_FALSE(IsShown("UIMask")) << building;
    }
    Hand::Touch("UILabelTribeName");
    Frame();
    EXPECT_EQ(Said(Read("UILabelTribeName") + ", "), 1);
    Click("BtnGrade");
    Frame();
    EXPECT_FALSE(IsShown("UITribeTips"));  // these details are only for the player's own tribe
    EXPECT_FALSE(IsShown("UIBtnDevelop"));
    EXPECT_FALSE(IsShown("MineEggRoot"));
    EXPECT_FALSE(IsShown("UISpriteUpgrade"));
    EXPECT_FALSE(IsShown("GreatHouse/UILabelNUms"));
    // The two passes differ here: without an island there is no button to attack, and with one
    // there is.
    EXPECT_EQ(IsShown("UIBtnStartBattle"), island != nullptr);

    Click("UIBtnBackHome");
    AwaitHome();
    EXPECT_EQ(World().BuildingList().size(), buildings);
    EXPECT_EQ(World().AvatarRoot->AllBelow<Avatar>().size(), people);
    EXPECT_FALSE(IsShown("UIBtnBackHome"));
    EXPECT_TRUE(IsShown("UIBtnDevelop"));
    // The counterpart of the tap during the visit. The same building opens its menu at home, so
    // the missing menu earlier was due to the visit and not to a tap that went astray.
    Tap(GreatHouse);
    EXPECT_TRUE(IsShown("UIBuildingPopMenu"));
  }
}

// Something covers the village while the tribe reaches a new grade. The message has to wait until the village can be
// seen again.
TEST_F(OnHomeScreen, TheMessageAboutANewGradeWaitsUntilThePlayerCanSeeIt) {
  Enter("grown");
  const int neighbour = FetchNeighbour();
  // Hide covers the village, and Uncover brings it back into view. The order matters: "the way
  // home" needs the visit that the case before it began, and "a fight" starts from the player's
  // own village again.
  const struct {
    const char* Name;
    std::function<void()> Hide, Uncover;
  } cases[] = {
      {"a dialogue", [] { Common::ShowGodDialog(201); }, [] { UIManager::Find<UIGodDialog>()->FinishDialog(); }},
      {"a visit", [&] { Home().ReloadTribe(neighbour); }, [this] { AwaitHome(); }},
      {"the way home", [] { Click("UIBtnBackHome"); }, [this] { AwaitHome(); }},
      {"a fight", [] { BattleInfo::Instance().BeginTask(110101); },
       [this] {
         AwaitFight();
         // The battle has its own scene that is fully visible by now. The message still has to
         // wait, since it belongs to the village.
         EXPECT_FALSE(IsShown("UIPopTribeUpgrade"));
         BattleManager::Instance->WaitToGameOver(1, 0);
         ClickSoon("UIBtnContinue");
         AwaitHome();
       }}};
  for (const auto& [name, hide, uncover] : cases) {
    SCOPED_TRACE(name);
    hide();
    // Gives the cover a moment to take effect before the message is requested, so the request
    // really meets a hidden village.
    Run(0.2f);
    UIManager::ShowPopTribeUpgrade(3, 4);
    Frame();
    EXPECT_FALSE(IsShown("UIPopTribeUpgrade"));
    uncover();
    AwaitShown("UIPopTribeUpgrade");
    // Closes the message before the next case. Otherwise it would still be open there, and the
    // check that it is hidden would fail for the wrong reason.
    UIManager::Close<UIPopTribeUpgrade>();
    Frame();
  }
}

TEST_F(OnHomeScreen, MessagesThatABattleInterruptsAreShownAgain) {
  constexpr int Money = 4;
  Enter("grown");
  // Two rewards of the same product are requested in a row. The message adds them up, so the label
  // expected below is 5 + 6 = 11.
  UIManager::ShowPopGetReward({{Money, 5}});
  UIManager::ShowPopGetReward({{Money, 6}});
  const std::pair<std::string, std::string> news[] = {{"UIPopGetReward/UILabelNums", "11"},
                                                      {"UIPopTribeUpgrade/UILabelNewGrade", "4"}};
  // A pass starts a battle while a message is due, and expects that message after the battle. The
  // first pass interrupts the reward, the second the new grade that was requested at the end of
  // the first.
  for (const auto& [label, text] : news) {
    ASSERT_TRUE(BattleInfo::Instance().BeginTask(110101));
    AwaitFight();
    EXPECT_FALSE(IsShown(label));
    BattleManager::Instance->WaitToGameOver(1, 0);
    ClickSoon("UIBtnContinue");
    AwaitText(label, text);
    // Prepares the message for the next pass. It announces the step from grade 3 to grade 4, hence
    // the "4" in the list above.
    UIManager::ShowPopTribeUpgrade(3, 4);
  }
}

TEST_F(OnHomeScreen, TheMessageAboutANewGradeLeadsToTheUnlockedTask) {
  Enter("grown");
  const int neighbour = FetchNeighbour();
  UIManager::ShowPopTribeUpgrade(3, 4);
  // The message has to be open before the visit begins. Then the visit interrupts a message that
  // is already on the screen, not one that is still waiting.
  Run(0.5f);
  Home().ReloadTribe(neighbour);
  // Waits until the fog that hides the scene is gone. The message would close by itself after some seconds, but these
  // only count while the scene is visible. So the message is still open.
  Await([] { return !UIFogBoard::HidesScene(); });
  ClickSoon("UIPopTribeUpgrade/UnlockedTask");
  Run(1);
  EXPECT_FALSE(IsShown("UIPopTribeUpgrade"));
  // The village on the screen is the neighbour's at this moment, yet the link leads to the
  // player's own task.
  EXPECT_TRUE(TaskBoard().IsOpened());
}

// `open_things` lists the name of each panel or menu, and how to open it. The Back key has to close it, and must not
// open the profile, from which the player can quit.
TEST_F(OnHomeScreen, TheBackKeyClosesWhatIsOpenBeforeItOffersToQuit) {
  Enter("grown");
  const std::pair<const char*, std::function<void()>> open_things[] = {
      {"UIBuildingPopMenu", [this] { Tap(Bakery); }},
      {"UIBuildingMove", [] { Standing(Bakery).BeginMoveState(); }},
      {"UIChatBoard", [] { UIManager::ShowUIChatBoard(false); }},
      {"UISNSBoard", [] { Click("BtnFriend"); }},
      {"UITribeTips", [] { UIManager::ShowPopTribeTips(Tribe(), Hand::Find("UILabelGrade")); }},
      {"UIPopGetReward",
       [] {
         UIManager::ShowPopGetReward({{CommonManager::MoneyProductID, 5}});
       }},
      {"UIPopPurchaseCompleted",
       [] { UIManager::ShowPurchaseCompleted(DataBank().GoodsDB.Find(ShopType::Treasure)->front(), {}); }},
      {"UIPopVipPlus", [] { UIManager::ShowVipPlus(); }},
      {"MoreRoot", [] { Click("BtnMore"); }},
      {"UIOption", [] { Click("BtnOption"); }},
      {"UIBtnBackToHome", [] { Click("BtnMap"); }}};
  // One panel is opened and closed after the other, so a panel that stays open would disturb the
  // next round. The last entry goes to the sea map, and Back has to leave it, because the visit
  // below starts from the village.
  for (const auto& [name, open] : open_things) {
    SCOPED_TRACE(name);
    open();
    Run(1.5f);
    // Stops the test if nothing has opened. Back would then find nothing to close and open the
    // profile, and the later checks would mislead.
    ASSERT_TRUE(IsShown(name));
    Back();
    Run(1.5f);
    EXPECT_FALSE(IsShown(name));
    EXPECT_FALSE(IsShown("UIMyHeroInfo"));
  }
  Home().ReloadTribe(FetchNeighbour());
  AwaitHome();
  // During a visit, Back means going home. The ID of the shown tribe proves it, as both villages
  // look much the same to AwaitHome.
  Back();
  AwaitHome();
  EXPECT_EQ(Home().TribeInstID(), Tribe().ID);

  // Nothing is open now, and the player is at home, so this press may open the profile. The next
  // press closes it like any other panel.
  Back();
  Run(0.5f);
  EXPECT_TRUE(IsShown("UIMyHeroInfo"));
  Back();
  Frame();
  EXPECT_FALSE(IsShown("UIMyHeroInfo"));
}

TEST_F(OnHomeScreen, ABattleStartedDuringAVisitBeginsEvenIfThePlayerTriesToLeave) {
  Enter("grown");
  Home().ReloadTribe(FetchNeighbour());
  AwaitHome();
  // From now on, the server answers nothing. So the battle can only begin after "game go-on", below.
  sandbox.Tell("game stall");
  ASSERT_TRUE(BattleInfo::Instance().BeginTask(110101));
  // Tries for 6 times 0.3 seconds, while the battle is waiting for the server, to leave both with
  // the Back key and with the button on the screen.
  for (int i = 0; i < 6; ++i) {
    Run(0.3f);
    Back();
    EXPECT_NE(Hand::Click("UIBtnBackHome"), "");
  }
  sandbox.Tell("game go-on");
  AwaitScene("battle");
  // The target is the one chosen before the attempts to leave, so none of them has cancelled or
  // replaced the battle.
  EXPECT_EQ(BattleInfo::Instance().TargetID, 110101);
}

TEST_F(OnHomeScreen, ThePlayerCanLeaveWhileTheConnectionIsLost) {
  Enter("grown");
  sandbox.Tell("game close");
  AwaitShown("ConnectingDlg");
  Back();
  Run(0.5f);
  Snap("WaysOut");
  EXPECT_NE(Hand::Click("UIMyHeroInfo/UIBtnOption"), "");
  // The button is pressed but not released, since a full click would quit the game. Touches::Reset
  // then drops the finger, and the test can go on to the other way out.
  EXPECT_EQ(Hand::Press("UIMyHeroInfo/UIBtnQuit"), "");
  Touches::Reset();
  Click("UIMyHeroInfo/UIBtnReturnLogin");
  AwaitShown("UILoginBoardcast");
}

TEST_F(OnHomeScreen, TheCameraReturnsToItsPlaceOnTheMapAndToTheGreatHouseInTheVillage) {
  Enter("young");
  // Moves the camera away from the great house first. Otherwise the check in the village could
  // pass although SetCamera had not moved anything.
  LookAt(Arena);
  Home().SetCamera(true);
  EXPECT_EQ(Common::Instance->CurGameState(), Common::GameState::Map);
  SceneObject& camera = World().MainCamera->Object();
  camera.Position = {120, 40, 0};
  Home().SetCamera(false);
  // The camera takes only the x of the great house, while y and z are zero. It returns neither to
  // the arena, where it was before, nor to the height it had on the map.
  EXPECT_EQ(camera.WorldPosition(), (Vec3{Standing(GreatHouse).CurWorldPos().x, 0, 0}));
  Home().SetCamera(true);
  // The place on the map was set by hand above, so it can be right only if SetCamera(false) has
  // remembered it before moving to the village.
  EXPECT_EQ(camera.Position, (Vec3{120, 40, 0}));
}

// `cases` lists the type of the battle, its target, the stars that the player has won, and what the map shows
// afterwards, if anything.
TEST_F(OnHomeScreen, AfterABattleTheMapShowsThePlaceOfThatBattle) {
  // Elite and explorer tasks are not shown at their own place. The map opens at these two tasks
  // instead, whichever elite or explorer task was fought.
  constexpr int Valley = 1501, Oracle = 1211;
  Enter("young");
  using Place = std::optional<HomeScreen::MapPlace>;
  const auto task = [](int id) { return Place({MapType::Task, id}); };
  // Finds a suitable row in the real tables, so the test does not depend on particular IDs. The
  // first task of the game is skipped, because it is a case of its own: no place is shown after
  // it. A missing row throws instead of returning null, since the callers use the pointer at once.
  const auto first = [](auto condition) {
    for (const auto& [id, row] : DataBank().TaskDB) {
      if (id > CommonManager::FirstTaskProtoID && condition(row)) return &row;
    }
    throw std::runtime_error("no such task");
  };
  const TaskData* level = first([](const TaskData& each) { return each.IsChapterChild(); });
  const TaskData* elite = first([](const TaskData& each) { return each.MyType() == TaskType::Elite; });
  const TaskData* trip = first([](const TaskData& each) { return each.MyEventType() == TaskEventType::Explorer; });
  const struct {
    CombatType Type;
    int TargetID, Stars;
    Place Expected;
  } cases[] = {
      {CombatType::PK, 0, 3, {}},
      {CombatType::Task, CommonManager::FirstTaskProtoID, 3, {}},
      {CombatType::Task, level->ID, 0, task(level->ID)},  // a lost level, which the player can try again
      // After a victory, the map opens at the unlocked level only if BattleInfo::IsOnNewGround is set. Here it is not,
      // as if the player had won this level before.
      {CombatType::Task, level->ID, 3, task(level->ID)},
      {CombatType::Task, elite->ID, 0, task(Valley)},
      {CombatType::Task, elite->ID, 1, task(Valley)},
      {CombatType::Task, trip->ID, 0, task(Oracle)},
      {CombatType::Task, trip->ID, 1, task(Oracle)},
      {CombatType::Pirate, 0, 3, Place({MapType::Boat, 0})},
      {CombatType::Island, 0, 3, Place({MapType::Island, 0})},
  };
  BattleInfo& battle = BattleInfo::Instance();
  // Sets just the three fields that differ between the cases. IsFromMap and IsReplay stay as they
  // were and are tried separately below.
  for (const auto& each : cases) {
    battle.CurCombatType = each.Type;
    battle.TargetID = each.TargetID;
    battle.FinishStars = each.Stars;
    EXPECT_EQ(HomeScreen::PlaceAfterBattle(battle, Tribe()), each.Expected) << each.Type << " " << each.TargetID;
  }
  const int arena = DataBank().GetTasksByType(TaskType::PKRank, false).front()->ID;
  battle.CurCombatType = CombatType::PK;
  // The first case above was the same type of battle and led nowhere. Started from the map, it
  // leads back to the arena's task.
  battle.IsFromMap = true;
  EXPECT_EQ(HomeScreen::PlaceAfterBattle(battle, Tribe()), task(arena));
  battle.CurCombatType = CombatType::Island;
  // A replay shows no place, although the same type of battle gave the island above.
  battle.IsReplay = true;
  EXPECT_EQ(HomeScreen::PlaceAfterBattle(battle, Tribe()), Place());
}

TEST_F(OnHomeScreen, WorkRewardsDropFromTheBuildingThatWasFinishedLast) {
  Enter("young");
  Standing(GreatHouse).FinishBuild();
  Run(3);
  // Raises the event of the server's reply directly. The IDs are products and the second numbers
  // are amounts: three items in all, but two products, so two drops are expected.
  BuildingMessages::OnTryGetWorkRewardData({{3001, 1}, {3101, 2}});
  const std::vector<EffectBase*> drops = Standing(GreatHouse).Object().AllBelow<EffectBase>();
  ASSERT_EQ(drops.size(), 2u);
  // The second drop starts 100 units higher than the first, which keeps the two apart.
  EXPECT_EQ(drops[1]->Object().Position.y - drops[0]->Object().Position.y, 100);
  AwaitShown("FlyingProduct");
  Run(1.2f);
  EXPECT_FALSE(IsShown("FlyingProduct"));
}

TEST_F(OnHomeScreen, WithoutATribeTheGameReturnsToTheLogin) {
  // Loads the village without logging in, so there is no tribe to show.
  Engine::LoadScene("home");
  AwaitShown("UILoginBoardcast");
  EXPECT_TRUE(std::ranges::any_of(Logged(), [](auto& line) { return line.find("MyTribe is NULL") != line.npos; }));
}

TEST_F(OnHomeScreen, TheDevelopmentLogAndSeenDialogsAreKeptForEachPlayer) {
  Enter("grown");
  const TaskData& chapter = *DataBank().GetTasksByType(TaskType::ChildHost, false).front();
  DevelopManager::Instance->SetNewDevelopTipText({"长矛手升到2级;100500;NEW"});
  // The first call returns the dialogue and marks it as seen, and from then on the result is 0.
  EXPECT_GT(MapGuide::TakeOpeningDialog(chapter), 0);
  EXPECT_EQ(MapGuide::TakeOpeningDialog(chapter), 0);

  CommonNetwork::Instance->ReturnToLogin();
  AwaitShown("UILoginBoardcast");
  Enter("grown2");
  // A second player on the same device must find an empty log and an unseen dialogue, whatever the
  // first one has done.
  EXPECT_TRUE(DevelopManager::Instance->TipListShowed().empty());
  EXPECT_GT(MapGuide::TakeOpeningDialog(chapter), 0);

  // The first player comes back, this time through the login form. His tip and the seen dialogue
  // must have survived the other player's session.
  CommonNetwork::Instance->ReturnToLogin();
  OpenLoginBox();
  Type("UIInputUsername", "grown");
  Type("UIInputPassword", "secret");
  ClickSoon("BtnLogin");
  ClickSoon("BtnEnterGame");
  AwaitHome();
  EXPECT_EQ(DevelopManager::Instance->TipListShowed().size(), 1u);
  EXPECT_EQ(MapGuide::TakeOpeningDialog(chapter), 0);
}
