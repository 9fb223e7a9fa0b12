/*
 * Plays whole battles through the client's own windows and managers, and checks how they run, how
 * they end and what happens when the server refuses, stays silent or drops the connection. Tests
 * enter a prepared tribe, begin a fight through `Ticket()`, wait for `AwaitFight()` and then read
 * the state of `Battle()` or the labels on the screen. `Ticket()`, `Battle()` and `Tribe()` give
 * access to state that all steps share, so a second battle in the same test begins only when the
 * first is over. Commands to `sandbox` steer the server's side, and listeners are registered
 * before the step whose event they need.
 */
#include <gmock/gmock.h>

#include <set>

#include "app/network/BossStrikes.h"
#include "app/scenes/UIFogBoard.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/CommonData.h"
#include "model/missions/ActivityInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "tests/support/Impatience.h"
#include "tests/ui/battle/InBattle.h"

namespace {

// Steps that several tests share. `FindRival` and `FindBox` ask the server and need a tribe that
// has been entered. `ShipGold` enters one itself, so its callers do not call `Enter`.
class Battles : public InBattle {
 protected:
  // Returns the id of another tribe that the player can fight in the arena.
  int FindRival() {
    // Zero means that no answer has come yet, and ends the wait only when the listener replaces
    // it.
    int rival = 0;
    Listener ear;
    // Takes the second tribe of the list, so the answer must hold at least two. The lambda writes
    // to a local variable, which is sound because `ear` ends together with it.
    ear.Listen(BattleMessages::OnGetPKTribeListData, [&](const auto& tribes) { rival = tribes[1]->ID; });
    BattleMessages::SubmitGetRandomPKTribes(1, 10, 5);
    Await([&] { return rival != 0; });
    return rival;
  }
  // Fetches the boxes from the server each time, since a box may have appeared or gone since the
  // last call. Callers must expect null if no box has the type.
  BoxInst* FindBox(BoxType type) {
    TaskMessages::SubmitGetMyBoxInst(Tribe().ID);
    AwaitReplies();
    return Tribe().FindChild<BoxInst>([type](const BoxInst& box) { return box.MyType() == type; });
  }
  // Sends a ship with gold on its voyage, on which pirates will wait for it.
  RecordPtr<TaskInst> ShipGold() {
    constexpr int GoldRoute = 1203;
    Enter("sailor");
    // Besides checking for the port, this call fetches the boxes before the list of the voyage is
    // read below.
    EXPECT_TRUE(FindBox(BoxType::PortTransport));
    const RecordPtr<TaskInst> voyage = Tribe().FindTaskInstByProtoID(GoldRoute);
    // Does not wait for the reply. The callers go on with `FindBox`, which waits for replies
    // before it searches for the pirates. `back()` needs a voyage with at least one box.
    TaskMessages::SubmitStartPortEvent(voyage->ID, voyage->BoxInstList().back()->ID, PayWith::GoodsAndDiamonds);
    return voyage;
  }
  // Ends the fight at once by destroying the enemy's home, so it suits only battles in which the
  // player is the attacking team. It returns while the battle is still loaded; tests that go on
  // call `Leave()` afterwards.
  ProductStacks Win() {
    Home(DefendingTeam).ToDie(nullptr);
    ProductStacks rewards = AwaitRewards();
    EXPECT_TRUE(Battle().HasPlayerWon());
    return rewards;
  }
  // Accepts a difference of one second either way, because the label may have been written a
  // moment before the time was read. For 99.2 seconds, rounded up to 100, the texts for 99, 100
  // and 101 pass.
  static void ExpectOnTheClock(float seconds) {
    const auto text = [seconds](int more) { return Common::GetTimeStringBySeconds(CeilToInt(seconds) + more); };
    EXPECT_THAT(Read("UILabelCountDown"), testing::AnyOf(text(-1), text(0), text(1)));
  }
  // One unit of the list does not count as a warrior, so a list with a single unit gives 0. The
  // list must not be empty, because the unsigned subtraction would wrap around to a huge number.
  static std::size_t WarriorsOf(std::size_t team) { return Battle().TotalAvatarList[team].size() - 1; }
};

TEST_F(Battles, TheArenaIsPlayedAutomaticallyAndTrainingByThePlayer) {
  Enter("grown");
  const int rival = FindRival();
  ASSERT_TRUE(Ticket().BeginCombatPK(rival));
  AwaitFight();
  Home(DefendingTeam).SetInitialHP(Home(DefendingTeam).MaxHP = 1e6f);  // so that the battle lasts until Win()
  Await([] { return WarriorsOf(AttackingTeam) > 0 && WarriorsOf(DefendingTeam) > 0; });
  Run(8);
  Snap("Arena");
  // Sets a known amount of food and refreshes the cards to match it. If the click sent a warrior,
  // the price would be missing from the 10 afterwards.
  Battle().HeroAvatarList[AttackingTeam]->SetCurFood(10);
  Battle().UpdateFighterIcons();
  Battle().FighterBtnList().back()->UIBtnClick->Click();
  EXPECT_EQ(Battle().HeroAvatarList[AttackingTeam]->CurFood(), 10) << "the player cannot use the cards in the arena";
  Win();
  EXPECT_FALSE(Battle().TryReplayGame());
  Leave();

  ASSERT_TRUE(Ticket().BeginCombatTrain(rival));
  AwaitFight();
  // `Run` only lets time pass, while `PlayFor` also plays cards. No warriors after the first and
  // some after the second show that nothing is sent automatically in training.
  Run(6);
  EXPECT_EQ(WarriorsOf(AttackingTeam), 0);
  PlayFor(1);
  EXPECT_GT(WarriorsOf(AttackingTeam), 0);
  Win();
  EXPECT_EQ(Battle().FinishStars(), 3) << "without objectives, the stars depend on the time";
}

TEST_F(Battles, AnIslandIsDefendedByTheWarriorsThatTheServerSends) {
  Enter("grown");
  const IslandInst* island = Tribe().FindChild<IslandInst>([](const IslandInst& each) { return each.TargetID > 0; });
  ASSERT_TRUE(island);
  TaskMessages::SubmitGetIslandInstByTribeInst(island->ID);
  AwaitReplies();
  ASSERT_TRUE(Ticket().BeginCombatIslandTribe(island->ID, false));
  AwaitFight();
  // The wait has a limit of 10 seconds, and warriors may fall during the 7 seconds after it. So
  // their presence is asserted again below, or the loop could pass without checking a warrior.
  PlayUntil([] { return WarriorsOf(DefendingTeam) > 0; }, 10);
  PlayFor(7);
  Snap("Island");
  ASSERT_GT(WarriorsOf(DefendingTeam), 0);
  for (const Avatar* each : Battle().TotalAvatarList[DefendingTeam].Units()) {
    EXPECT_EQ(each->MyInst()->TribeInstID, Ticket().TargetTribeInstID);
  }
  Win();
}

TEST_F(Battles, BattlesForHelpAndForThreeStarBoxesCanBeWon) {
  Enter("sailor");
  SocialMessages::SubmitGetWorldShareInstList(ShareType::IslandExplorer);
  AwaitReplies();
  const std::vector<ShareInst*> calls = SocialMessages::GetWorldShareInstList(ShareType::IslandExplorer);
  ASSERT_FALSE(calls.empty());
  ASSERT_TRUE(Ticket().BeginCombatHelpMeTask(*calls.front()));
  AwaitFight();
  PlayFor(8);
  // Helping another player must bring rewards too, not just a victory.
  EXPECT_THAT(Win(), testing::Not(testing::IsEmpty()));
  Leave();

  ASSERT_TRUE(Ticket().BeginCombatBoxInst(FindBox(BoxType::ThreeStar)));
  AwaitFight();
  EXPECT_EQ(Ticket().CurCombatType, CombatType::ThreeStar);
  Win();
}

TEST_F(Battles, AutomaticPlayWinsWithAChiefOnTheFieldAndSendsAllWarriorsInTurn) {
  constexpr int ValleyOfFear = 150103, Level = 110102;
  Haste = 20;
  Enter("grown");
  ASSERT_TRUE(Ticket().BeginTask(ValleyOfFear));
  AwaitFight();
  EXPECT_TRUE(Battle().ShowHero);
  ClickSoon("AutoHero/UIBtnBG");
  ClickSoon("AutoWarrior/UIBtnBG");
  // A set of IDs counts a warrior once even if he is sent several times. The filter by tribe
  // leaves out the enemy's warriors, so equal sizes below mean that each fighter of the player was
  // sent at least once.
  std::set<int> sent;
  Listener ear;
  ear.Listen(BattleManager::OnTryCreateWarrior, [&sent](const AvatarInst& warrior) {
    if (warrior.TribeInstID == Tribe().ID) sent.insert(warrior.ID);
  });
  // From here on the test does nothing itself; automatic play must bring the battle to its end.
  Await([] { return !Battle().IsRunning(); });
  EXPECT_TRUE(Battle().HasPlayerWon());
  EXPECT_EQ(sent.size(), Battle().FighterInstList[AttackingTeam].size()) << "automatic play sends all warriors in turn";

  AwaitRewards();
  ASSERT_TRUE(Ticket().BeginTask(Level));
  // The manager of the first battle may still exist while the next one loads. It has `ShowHero`
  // set, as checked above, so waiting for a manager without it makes sure that the new battle is
  // meant.
  Await([] { return BattleManager::Instance && !Battle().ShowHero; });
  AwaitFight();
  EXPECT_TRUE(WorldManager::Instance->HomeList[AttackingTeam]) << "there is a camp to defend";
}

TEST_F(Battles, PiratesWhoReachTheChestTakeGold) {
  const RecordPtr<TaskInst> voyage = ShipGold();
  ASSERT_TRUE(Ticket().BeginCombatBoxInst(FindBox(BoxType::Pirate)));
  AwaitFight();
  const int points = voyage->Point;
  EXPECT_EQ(Read("UILabelMoney"), std::to_string(points));
  // The chest is the first unit on the player's side that is not a hero.
  const Avatar& chest =
      *Battle().TotalAvatarList[AttackingTeam].First([](const Avatar& unit) { return !unit.IsHero(); });
  Await([&] { return chest.IsAnimationPlaying("Hard"); });
  Await([&] { return std::stoi(Read("UILabelMoney")) <= points - 30; });
  Snap("Pirates");
  // Hits on the chest cost gold and not hit points, so the chest stays whole while the label
  // falls.
  EXPECT_EQ(chest.CurHP(), chest.MaxHP);
  // Calls the handler of the reply directly with the most extreme value. Subtracting the smallest
  // `int` from a positive number would overflow, yet the label must stay between 0 and the amount
  // at the start.
  BattleMessages::OnReduceCombatPointData(Ticket().CurCombatInst->ID, std::numeric_limits<int>::min());
  Frame(1);
  EXPECT_GE(std::stoi(Read("UILabelMoney")), 0);
  EXPECT_LT(std::stoi(Read("UILabelMoney")), points);
  Win();
}

TEST_F(Battles, PiratesWinWhenTheyHaveTakenAllGold) {
  const RecordPtr<TaskInst> voyage = ShipGold();
  ASSERT_TRUE(Ticket().BeginCombatBoxInst(FindBox(BoxType::Pirate)));
  AwaitFight();
  // Reports all gold but 30 as taken. With 200 on board, 170 would be gone, and the pirates need
  // only the last 30.
  BattleMessages::SubmitReduceCombatPoint(Ticket().CurCombatInst->ID, voyage->Point - 30);
  Await([] { return !Battle().IsRunning(); });
  EXPECT_FALSE(Battle().HasPlayerWon());
  EXPECT_EQ(Read("UILabelMoney"), "0");
  // Shows that the loss came from the empty chest and not from the end of the countdown.
  EXPECT_LT(Battle().CurBattleTime(), Battle().SuperTime);
  AwaitShown("UIBattleResult/UIBtnContinue");
  Snap("PiratesWon");
  Leave();
}

TEST_F(Battles, TheCountdownShowsTheTimeOfTheVoyageAlsoDuringAPause) {
  const RecordPtr<TaskInst> voyage = ShipGold();
  ASSERT_TRUE(Ticket().BeginCombatBoxInst(FindBox(BoxType::Pirate)));
  AwaitFight();
  ExpectOnTheClock(voyage->RemainTime());
  // The first `Back()` pauses the battle and the next one resumes it. `LetPass` moves the time of
  // the voyage on without playing, and the single frame lets the label catch up.
  Back();
  LetPass(100);
  Frame();
  ExpectOnTheClock(voyage->RemainTime());
  Back();
  Run(10);  // the game runs faster than the clock, as at the speed X4
  ExpectOnTheClock(voyage->RemainTime());
  Back();
  // The added second covers the fraction lost in the conversion: with 57.8 seconds left, 58 pass.
  LetPass(ToInt(voyage->RemainTime()) + 1);
  // The voyage is over, but a paused battle is not ended. The loss follows only after it is
  // resumed.
  EXPECT_TRUE(Battle().IsRunning());
  Back();
  Await([] { return !Battle().IsRunning(); });
  EXPECT_FALSE(Battle().HasPlayerWon());
}

TEST_F(Battles, ABattleIsLostIfTheVoyageEndsBeforeTheFight) {
  const RecordPtr<TaskInst> voyage = ShipGold();
  ASSERT_TRUE(Ticket().BeginCombatBoxInst(FindBox(BoxType::Pirate)));
  AwaitShown("UIBattlePrepare/UIBtnStart");
  // The voyage ends while the preparation window is still open, so the battle is lost as soon as
  // it is started.
  LetPass(ToInt(voyage->RemainTime()) + 1);
  ClickSoon("UIBattlePrepare/UIBtnStart");
  Await([] { return !Battle().IsRunning(); });
  EXPECT_FALSE(Battle().HasPlayerWon());
}

TEST_F(Battles, AReplayGeneratesThePiratesTribeAgain) {
  const RecordPtr<TaskInst> voyage = ShipGold();
  ASSERT_TRUE(Ticket().BeginCombatBoxInst(FindBox(BoxType::Pirate)));
  AwaitFight();
  PlayFor(20);
  // Kept here because the ticket moves on to other battles, while both replays need this one.
  const RecordPtr<CombatInst> combat = Ticket().CurCombatInst;
  Win();
  Leave();
  // In the second pass the voyage is already over. The lower bound of 0 at the end of the loop
  // keeps a negative remaining time from shortening the wait.
  for (int time = 0; time < 2; ++time) {
    ASSERT_TRUE(Ticket().BeginCombatReplay(*combat));
    AwaitFight();
    PlayUntil([] { return WarriorsOf(DefendingTeam) > 0; }, 15);
    EXPECT_GT(WarriorsOf(DefendingTeam), 0);
    Leave();
    // Ends the voyage after the first replay, so that the second replay begins when the voyage is over.
    LetPass(ToInt(std::max(voyage->RemainTime(), 0.0f)) + 1);
  }
}

TEST_F(Battles, PiratesDisappearWhenTheVoyageOfTheShipEnds) {
  const RecordPtr<TaskInst> voyage = ShipGold();
  const RecordPtr<BoxInst> pirates = FindBox(BoxType::Pirate);
  LetPass(ToInt(voyage->RemainTime()) + 60);
  // The client refuses by itself and says why, before any battle is loaded.
  EXPECT_FALSE(Ticket().BeginCombatBoxInst(pirates));
  EXPECT_EQ(Read("LableWarningText"), Texts::Get("NotExistsCombatInst"));
  // Tells three cases apart: empty while no answer has come, false for a refusal, which arrives as
  // a null combat, and true for a battle that was created.
  std::optional<bool> has_begun;
  Listener ear;
  ear.Listen(BattleMessages::OnCreateCombatInstData, [&](const CombatInst* combat) { has_begun = combat != nullptr; });
  // Sends the request without the ticket, whose own check has just refused, so that the server has
  // to decide.
  BattleMessages::SubmitCombatInstCreate(CombatType::Pirate, Tribe().ID, 0, pirates->ID, false);
  Await([&] { return has_begun.has_value(); });
  EXPECT_FALSE(has_begun.value_or(true)) << "the server refuses the battle, too";
}

// The hit points of the world boss are shared by all players. The server sends them, and ends the fight when they are
// used up.
TEST_F(Battles, TheWorldBossHasTheServersHitPointsAndTheServerEndsTheFight) {
  Enter("grown");
  const RecordPtr<ActivityInst> activity = JoinTheWorldBoss();
  const RecordPtr<PlayerInst> player = activity->GetPlayerInstByTribeInstID(Tribe().ID);
  // A shared fight runs at normal speed for everyone, so the speed button must not react.
  EXPECT_EQ(Hand::Click("BtnSpeed"), "BtnSpeed is disabled");
  EXPECT_EQ(Engine::TimeScale, 1);
  PlayUntil([] { return !Battle().EnermyBossList().empty(); }, 30);
  const PooledRef<Avatar> boss = Battle().EnermyBossList().at(0);
  // `TotalScore` holds the full hit points of the boss and `TargetScore` those that are left.
  EXPECT_EQ(boss->MaxHP, activity->TotalScore);
  EXPECT_EQ(boss->CurHP(), activity->TargetScore);
  Common::ShowPopFullScreenTips(*boss->CurSkillList().front());
  EXPECT_TRUE(IsShown("BossSkillMark"));
  // A boss recruited by the player fights in the same battle. He must take his hit points from his
  // own record and not from the activity.
  const AvatarInst& own_boss = *Tribe().RecruitedAvatars(AvatarType::Boss).at(0);
  EXPECT_EQ(Battle().CreateWarrior(own_boss.ID, {})->MaxHP, own_boss.CurHP())
      << "the player's own boss keeps his hit points";

  const int left = activity->TargetScore;
  PlayUntil([&] { return player->Score > 0; }, 60);
  Await([&] { return activity->TargetScore < left; });
  sandbox.Tell("game boss 5000");
  // The player's hits have already taken something, so the result lies strictly below `left -
  // 5000`. From 90000, the boss must fall under 85000.
  Await([&] { return boss->CurHP() < static_cast<float>(left - 5000); });
  Run(2);
  EXPECT_TRUE(IsShown("FlyingText"));
  Snap("WorldBoss");

  // A countdown of one second would have run out by the end of the next step. Only the server may
  // end this fight, which it does once the damage below exceeds what is left.
  Battle().SuperTime = 1;
  Run(1.5f);
  EXPECT_TRUE(Battle().IsFighting()) << "the countdown does not end this battle";
  sandbox.Tell("game boss 100000000");
  AwaitRewards();
  EXPECT_TRUE(Battle().HasPlayerWon());
}

TEST_F(Battles, TheTimeOfTheWorldBossRunsDuringPreparationAndPause) {
  Enter("grown");
  Listener ear;
  // Registered before joining, so that the command changes the clock during the preparation and
  // not during the fight.
  ear.Listen(BattleManager::OnBattleInitialized, [this] { sandbox.Tell("game clock 50"); });
  const RecordPtr<ActivityInst> round = JoinTheWorldBoss();
  Run(1.5f);
  ExpectOnTheClock(round->RemainTime());
  Back();
  LetPass(100);
  Frame();
  ExpectOnTheClock(round->RemainTime());
  Back();
  Run(1.5f);
  ExpectOnTheClock(round->RemainTime());
}

TEST_F(Battles, DamageIsCountedOnceIfTheReplyToItsReportIsLost) {
  Enter("grown");
  const RecordPtr<ActivityInst> round = JoinTheWorldBoss();
  // Must come before the first report, whose reply is to be lost.
  sandbox.Tell("game lose EVENT_MGS_DO_PLAYER_ACTION");
  BossStrikes::Instance->Add(*round, 1000);
  // The client cannot know whether the lost report arrived and may send it again. If the server
  // counted the repetition, the score would be above 1000.
  for (int report = 0; report < 3; ++report) {
    BossStrikes::Instance->Report();
    AwaitReplies();
  }
  // Fetches the score from the server, so that the check does not rest on the client's own count.
  ActivityMessages::SubmitGetActivityInst(round->ID);
  AwaitReplies();
  EXPECT_EQ(round->GetPlayerInstByTribeInstID(Tribe().ID)->Score, 1000);
}

TEST_F(Battles, TheBossBeginsWithTheHitPointsThatOtherPlayersHaveLeftHim) {
  Enter("grown");
  Listener ear;
  // Puts the outdated value in place as soon as the battle is created. The replies that follow
  // must overwrite it, or the boss would start with full hit points.
  ear.Listen(BattleMessages::OnCreateCombatInstData, [](const CombatInst* combat) {
    ActivityInst& round = *ActivityInfo::GetInst(combat->BindID);
    round.TargetScore = round.TotalScore;  // an old value, from before the attacks of other players
  });
  const RecordPtr<ActivityInst> round = JoinTheWorldBoss();
  AwaitReplies();
  EXPECT_LT(round->TargetScore, round->TotalScore);
}

TEST_F(Battles, TheWorldBossAttacksAgainWhenTheHeroHasReturned) {
  Enter("grown");
  JoinTheWorldBoss();
  // The hero may be missing from the list or be there but dead; both count as down.
  const auto is_down = [] {
    return !Battle().HeroAvatarList[AttackingTeam] || Battle().HeroAvatarList[AttackingTeam]->IsDead();
  };
  PlayFor(60);
  Battle().HeroAvatarList[AttackingTeam]->ToDie(nullptr);
  Await([] { return IsShown("UIWorldBossSpawn"); });
  Run(5);  // the chief stays dead for a while
  Click("BtnSkip");
  Await([&] { return !is_down(); });

  int hits = 0;
  Listener ear;
  // Registered only after the hero is back, so earlier hits are not counted. The comparison adds 1
  // for a hit on the player's side and 0 for one on the enemy's.
  ear.Listen(Avatar::OnAvatarTakeDamage, [&hits](Avatar& unit) { hits += unit.Team == AttackingTeam; });
  PlayUntil([&hits] { return hits > 5; }, 60);
  EXPECT_GT(hits, 5);
}

TEST_F(Battles, AfterALongAbsenceFromTheWorldBossThePlayerReturnsHomeWithoutAResult) {
  Enter("grown");
  JoinTheWorldBoss();
  // Reports the absence directly to the handler, so the test need not wait that long.
  TribeMessages::OnPlayerWasAway(300.5f);
  AwaitHome();
}

TEST_F(Battles, AReplayShowsBothTribesAndEndsWithTheStoredResult) {
  Enter("grown");
  TribeMessages::SubmitGetTribeInstIntegrated(Tribe().ID);
  AwaitReplies();
  const auto& combats = Tribe().IslandCombatInstList;
  // These are attacks on the player's island, so a victory of the attacker is a defeat of the
  // player.
  const auto lost = std::ranges::find_if(combats, [](const CombatInst* each) { return each->AttackWin; });
  ASSERT_NE(lost, combats.end());
  ASSERT_TRUE(Ticket().BeginCombatReplay(**lost));
  AwaitFight();
  // The replay works with a copy of the tribe under a shifted ID, so that it does not collide with
  // the player's real tribe.
  EXPECT_EQ(Battle().TribeInstList[DefendingTeam]->ID, Tribe().ID + CommonManager::CombatDeltaID);
  PlayFor(6);
  Snap("Replay");
  EXPECT_GT(WarriorsOf(AttackingTeam), 0);
  EXPECT_GT(WarriorsOf(DefendingTeam), 0);
  // A replay takes no actions from the player, because they would change the recorded course.
  EXPECT_FALSE(Ticket().AddPlayerAction(ActionType::Movement, 0, 1, 1, 0, 0, {}));
  // Leaves after a few seconds, when the field has decided nothing. The result must therefore come
  // from the record.
  Battle().DoQuit();
  EXPECT_FALSE(Battle().HasPlayerWon()) << "the attacker has won, and the player was attacked";
  EXPECT_EQ(Battle().FinishStars(), 1);
  Leave();
  EXPECT_TRUE(Common::CheckCurrentMyTribe());
}

// Compares the positions of all units after 25 seconds of a battle with those at the same moment of its replay.
TEST_F(Battles, AReplayRepeatsThePositionsOfAllUnits) {
  constexpr float Moment = 25;
  // Waits until the battle has lasted for `Moment` seconds, and returns the positions of all units.
  const auto see_the_field = [this] {
    // The wait ends with the first frame at or after the moment, so the two snapshots can be
    // slightly apart in time. The tolerance of 30 in the comparison of places allows for that.
    Await([] { return Battle().CurBattleTime() >= Moment; });
    std::vector<std::tuple<int, int, float>> field;
    for (const UnitList& team : Battle().TotalAvatarList) {
      for (const Avatar* unit : team.Units()) field.emplace_back(unit->Team, unit->ProtoID, unit->CurPos().x);
    }
    // Sorts by team, then kind, then place, so that units can be compared by index whatever their
    // order in the lists.
    std::ranges::sort(field);
    return field;
  };
  Enter("grown");
  ASSERT_TRUE(Ticket().BeginCombatPK(FindRival()));
  AwaitFight();
  // Keeps both homes standing until the moment of the snapshot.
  for (const int team : {AttackingTeam, DefendingTeam}) Home(team).SetInitialHP(Home(team).MaxHP = 1e6f);
  const auto fight = see_the_field();
  const RecordPtr<CombatInst> combat = Ticket().CurCombatInst;
  Run(1);
  // Quitting stores a defeat, which the replay must reach by itself at the end.
  Battle().DoQuit();
  AwaitRewards();
  Leave();

  ASSERT_TRUE(Ticket().BeginCombatReplay(*combat));
  AwaitFight();
  const auto replay = see_the_field();
  // Stops the test if the numbers differ, because the loop uses the same index for both lists.
  ASSERT_EQ(replay.size(), fight.size());
  for (std::size_t i = 0; i < fight.size(); ++i) {
    const auto& [team, kind, place] = fight[i];
    EXPECT_EQ(std::tie(team, kind), std::tie(std::get<0>(replay[i]), std::get<1>(replay[i])));
    EXPECT_NEAR(place, std::get<2>(replay[i]), 30) << kind;
  }
  Await([] { return !Battle().IsRunning(); });
  EXPECT_FALSE(Battle().HasPlayerWon());
}

// The test tries four reasons why a battle cannot start: too little power on the client, too little power on the
// server, no answer, and no connection.
TEST_F(Battles, ABattleThatCannotStartOpensTheCurtainAndShowsTheReason) {
  constexpr int Task = 110101;
  Enter("young");
  int curtains_opened = 0;
  Listener ear;
  // Counts the openings only: `filled` is false when the curtain opens, which adds 1.
  ear.Listen(UIFogBoard::OnFogFilled, [&](const UIFogBoard&, bool filled) { curtains_opened += !filled; });
  // Expects the client to begin the task and fail afterwards. `meanwhile` runs between the request
  // and the failure. The ID of the enemy is read early, while the ticket still waits for that
  // tribe, to check later that its data has been removed.
  const auto expect_failure = [&](std::string_view warning, const std::function<void()>& meanwhile) {
    const int before = curtains_opened;
    ASSERT_TRUE(Ticket().BeginTask(Task));
    const int enemy = Ticket().TargetTribeInstID;
    meanwhile();
    Await([&] { return Ticket().WaitDataTribeInstID == 0; });
    EXPECT_TRUE(Said(Texts::Get(warning))) << warning;
    Await([&] { return curtains_opened > before; });
    EXPECT_FALSE(TribeInfo::GetInst(enemy));
    EXPECT_EQ(Engine::SceneName(), "home");
    Run(4);
  };

  // Without power the client refuses at once, so no curtain is involved and `expect_failure` does
  // not fit.
  Tribe().Power = 0;
  EXPECT_FALSE(Ticket().BeginTask(Task));
  EXPECT_TRUE(Said(Texts::Get("NoPower")));
  Run(4);
  sandbox.Tell("game take 50 1000");  // takes away up to 1000 points of power
  AwaitReplies();
  Tribe().Power = 100;  // more power than on the server, which therefore refuses the battle
  expect_failure("NoPower", [] {});
  Tribe().Power = 100;  // sets the power again, because the client has corrected it after the refusal
  sandbox.Tell("game silent");
  expect_failure("BattleNoAnswer", [] {
    Hand::Find("HeartTick")->Destroy();  // on a slow machine, the timeout of the heartbeat could come first
    Run(35.1f);
  });

  NetworkDispatcher::DisconnectGameServer();
  // A battle that cannot be requested must not cost power.
  const int power = Tribe().Power;
  EXPECT_FALSE(Ticket().BeginTask(Task));
  EXPECT_EQ(Tribe().Power, power);
}

// After a battle, the client reports the result to the server, which refuses the report. So the client sends it again.
// In the first battle the server accepts a later report, in the second battle it refuses all of them.
TEST_F(Battles, ARefusedReportIsSentAgainAndAfterSeveralTriesThePlayerReturnsHome) {
  for (const bool accepts_later : {true, false}) {
    if (accepts_later) {
      FightTask("young", 110101);
    } else {
      // The first pass has ended at home with `Leave()`, so the second starts from there without
      // entering again.
      ASSERT_TRUE(Ticket().BeginTask(110101));
      AwaitFight();
    }
    sandbox.Tell("game refuse EVENT_MGS_FINISH_COMBATINST");
    Home(DefendingTeam).ToDie(nullptr);
    AwaitShown("ConnectingDlg");
    // Holds on to the sign itself. Heartbeats are still answered during the refusals, and two of
    // them must not make the client take the sign down.
    const Ref<SceneObject> sign = Hand::Find("ConnectingDlg");
    int heartbeats = 0;
    Listener ear;
    ear.Listen(TribeMessages::OnSyncDateTimeData, [&heartbeats] { ++heartbeats; });
    Await([&heartbeats] { return heartbeats >= 2; });
    EXPECT_TRUE(sign);
    if (accepts_later) {
      sandbox.Tell("game good");
      EXPECT_THAT(AwaitRewards(), testing::Not(testing::IsEmpty()));
      Leave();
    } else {
      AwaitSaid(Texts::Get("BattleUnanswered"));
      AwaitHome();
    }
    Logged();  // discards the logged warnings about refused requests
  }
}

TEST_F(Battles, AReportWithoutAnAnswerIsSentTwice) {
  FightTask("young", 110101);
  const std::string lose = "game lose EVENT_MGS_FINISH_COMBATINST";
  int lost = 0;
  Listener ear;
  // Other requests may fail as well and are ignored. Each loss of the report renews the command,
  // so that the repeated report is lost too.
  ear.Listen(Requests::OnRequestFailed, [&](NetProtocol request) {
    if (request != NetProtocol::EVENT_MGS_FINISH_COMBATINST) return;
    ++lost;
    sandbox.Tell(lose);
  });
  sandbox.Tell(lose);
  {
    // Lives only in this block, so the way home below is awaited without it.
    const Impatience one_second(1);
    Home(DefendingTeam).ToDie(nullptr);
    AwaitSaid(Texts::Get("BattleUnanswered"));
  }
  // The first report and one repetition; after that the client gives up.
  EXPECT_EQ(lost, 2);
  AwaitHome();
}

// The parameter is the ID of the task to fight.
class BattlesOffline : public Battles, public testing::WithParamInterface<int> {};

TEST_P(BattlesOffline, GoOnWithoutAConnectionAndAreReportedLater) {
  FightTask("grown", GetParam());
  sandbox.Tell("game close");
  AwaitShown("ConnectingDlg/Note");
  Run(1);
  Snap("Offline");
  // The windows of the battle must still work without a connection.
  Click("UIBtnPause");
  Click("UIBtnContinue");
  PlayUntil([] { return WarriorsOf(AttackingTeam) > 0; });
  Home(DefendingTeam).ToDie(nullptr);
  AwaitShown("ConnectingDlg/Cover");
  EXPECT_EQ(Read("ConnectingDlg/UILabelTips"), Texts::Get("VictoryAtStake"));
  // The victory is not final until the server has received it, even though the fight is over on
  // the client.
  EXPECT_FALSE(Ticket().CurCombatInst->IsFinished);
  sandbox.Tell("game open");
  Haste = 100;
  EXPECT_THAT(AwaitRewards(), testing::Not(testing::IsEmpty()));
}

INSTANTIATE_TEST_SUITE_P(OfChapterAndValley, BattlesOffline, testing::Values(110101, 150101));

TEST_F(Battles, ASilentServerEndsTheConnectionButNotTheFight) {
  FightTask("young", 110101);
  CommonData& common = DataBank().CommonDB.front();
  // Shortens the heartbeat so that silence is noticed after half a second. The rows are changed
  // only after the battle has begun.
  common.HeartTickTime = 0.1f;
  common.HeartTimeOut = 0.5f;
  sandbox.Tell("game silent");
  Await([] { return CommonNetwork::Instance->IsReconnectingGame(); });
  sandbox.Tell("game good");
  Await([] { return !IsShown("ConnectingDlg/Note"); });
  // The connection was lost and restored in the middle of the fight, which must go on as before.
  EXPECT_TRUE(Battle().IsFighting());
  Win();
}

TEST_F(Battles, DamageToABossWithoutAConnectionIsReportedLater) {
  Enter("grown");
  const RecordPtr<ActivityInst> activity = JoinTheWorldBoss();
  PlayUntil([] { return !Battle().EnermyBossList().empty(); }, 30);
  // Lets outstanding reports settle before the values for comparison are read.
  AwaitReplies();
  Avatar& boss = *Battle().EnermyBossList().at(0);
  const RecordPtr<PlayerInst> player = activity->GetPlayerInstByTribeInstID(Tribe().ID);
  const int left = activity->TargetScore, score = player->Score;
  sandbox.Tell("game silent");
  // Strikes the boss directly with a known amount. The client adds it to the score at once,
  // although the server stays silent.
  boss.OnTheAvatarTakeDamage(boss, 3000, nullptr, false);
  Await([&] { return player->Score >= score + 3000; });
  sandbox.Tell("game close");
  Await([] { return CommonNetwork::Instance->IsReconnectingGame(); });
  EXPECT_LT(player->Score, score + 3000) << "the damage will be reported again, and must not count twice";
  boss.OnTheAvatarTakeDamage(boss, 2000, nullptr, false);
  Battle().DoQuit();
  Run(2);
  sandbox.Tell("game good");
  sandbox.Tell("game open");
  Haste = 100;
  // Both strikes must arrive, 3000 from before the break and 2000 from after it, although the
  // player has quit meanwhile. Other damage may come on top, hence the `<=`.
  Await([&] { return activity->TargetScore <= left - 5000; });
}

}  // namespace
