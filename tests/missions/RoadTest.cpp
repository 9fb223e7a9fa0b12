#include "app/Common.h"
#include "app/panels/UIManager.h"
#include "app/scenes/UIFogBoard.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "missions/MissionManager.h"
#include "model/avatars/AvatarInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "tests/missions/NewPlayer.h"
#include "ui/home/DevelopStep.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/seamap/map/UITaskBoard.h"

namespace {

// The missions of the tutorial, in their order.
constexpr int Road[] = {1000, 1001, 1002, 1003, 1004, 1005, 1006, 1101, 1007,
                        1011, 1008, 1014, 1012, 1015, 1013, 1016, 1009, 1010};

// Continues after the tutorial: pursues one mission after the other, and spends all souls on the warriors.
class SeasonedPlayer : public NewPlayer {
 protected:
  static constexpr int Day = 86'400;

  // Finishes these missions from the list at the side of the screen, in this order. Returns false, and lets the test
  // fail, if a mission is not offered or takes too many attempts.
  bool Pursue(std::initializer_list<int> goals) {
    return std::ranges::all_of(goals, [this](int goal) {
      SCOPED_TRACE("goal " + std::to_string(goal));
      return Pursue(goal);
    });
  }

  // Begins the battles of these tasks directly, instead of through a mission, and wins them.
  bool Beat(std::initializer_list<int> tasks) {
    return std::ranges::all_of(tasks, [this](int task) {
      return Win("task " + std::to_string(task), [task] { return Open(task) && Ticket().BeginTask(task); });
    });
  }
  // Repeats the battles of a chapter until each is won with all stars. The battles of the tutorial do not always bring
  // all stars at the first attempt.
  bool CollectStars(int chapter) {
    for (const TaskData* level : DataBank().GetTasksByChapterAndLevel(chapter, 0)) {
      while (Tribe().FindTaskInstByProtoID(level->ID)->FinishStars != BattleManager::AllStars) {
        if (!Beat({level->ID})) return false;
      }
    }
    return true;
  }
  // Wins this number of elite levels. Task 1501 contains them, and says in CurEnermyTribeID which one is next.
  bool GoOnTheEliteRoad(int levels) {
    const auto begin = [] {
      const TaskInst* host = Open(1501);
      return host && Ticket().BeginTask(host->CurEnermyTribeID);
    };
    while (levels > 0 && Win("the elite road", begin)) --levels;
    return levels == 0;
  }
  bool StandTheTrial(std::size_t stars) {
    return Win("the trial", [stars] {
      const TaskInst* host = Open(1601);
      return host && Ticket().BeginCombatBoxInst(host->BoxInstList().at(stars - 1));
    });
  }

  // Puts the newest warriors into the formation, and improves them with all goods that the tribe has saved.
  void UseLatestWarriors() {
    const std::vector<AvatarInst*> warriors = Tribe().RecruitedAvatars(AvatarType::Warrior);
    int seat = 0;
    for (const AvatarInst* each :
         warriors | std::views::reverse | std::views::take(CommonManager::MyCommonData().MaxFighterCount)) {
      AvatarMessages::SubmitAvatarInstChangePosition(Tribe().CurFormationID, each->ID, seat++);
      LetServerAnswer();
    }
    std::vector<int> kinds;
    DevelopTips tips;
    while (const std::optional<DevelopStep> step = DevelopStep::Find(Tribe(), kinds)) {
      step->Take(tips);
      LetServerAnswer();
    }
  }

  void ComeBackAfter(int seconds) {
    sandbox.Tell("game clock " + std::to_string(seconds));
    LetServerAnswer();
    Run(2);
  }

 private:
  // Limits for one goal. The player may follow the guide hand at most MostBattles times to a battle, and at most
  // MostVisits times to something else. Some goals need several battles, for example because the player has lost.
  static constexpr int MostBattles = 10, MostVisits = 8;

  // Trains the warriors and follows the guide hand, again and again until the goal is reached. Then claims the reward.
  bool Pursue(int goal) {
    constexpr int Break = 600;
    FightsByHimself = true;
    for (int battles = 0, visits = 0; !IsAchieved(goal) && battles < MostBattles && visits < MostVisits;) {
      Train();
      if (!GrowUntil([goal] { return Live(goal) != nullptr; }))
        return ADD_FAILURE() << "the goal is never offered", false;
      Guide(goal);
      if (!PlayUntil([this, goal] { return IsAchieved(goal) || IsInBattle() || IsIdle(); })) return false;
      ++(IsInBattle() ? battles : visits);
      const bool has_fought = IsInBattle(), takes_time = !has_fought && !IsAchieved(goal);
      if (!ComeToRest()) return false;
      if (takes_time) ComeBackAfter(Break);
      if (has_fought && !IsAchieved(goal) && !Grow()) return false;
    }
    if (!IsAchieved(goal)) return ADD_FAILURE() << "too many attempts", false;
    EXPECT_TRUE(PlayUntil([goal] { return IsListed(goal); })) << "the list at the side does not show the goal";
    if (!IsFinished(goal)) Live(goal)->GetReward(false);
    LetServerAnswer();
    return true;
  }

  // Fights a battle again and again until it is won, and gains experience after each defeat.
  bool Win(const std::string& what, const std::function<bool()>& begin) {
    SCOPED_TRACE(what);
    for (int battles = 0; battles < MostBattles; ++battles) {
      Train();
      if (!GrowUntil(begin)) return ADD_FAILURE() << "the battle is never unlocked", false;
      if (!PlayUntil(IsInBattle) || !ComeToRest()) return false;
      if (Ticket().FinishStars > 0) return true;
      if (!Grow()) return false;
    }
    return ADD_FAILURE() << "too many defeats", false;
  }

  // Plays until the tribe has the grade that unlocks something, such as a mission or a battle. Lets a day pass after
  // each grade, because tribes do not rise faster on average (see tests/sandbox/FortnightTest.cpp).
  bool GrowUntil(const std::function<bool()>& is_open) {
    constexpr int MostRounds = 100;
    for (int rounds = 0; !is_open(); ++rounds) {
      const int grade = Tribe().Grade;
      if (rounds == MostRounds || !Grow()) return false;
      if (Tribe().Grade == grade) continue;
      ComeBackAfter(Day);
      if (!ComeToRest()) return false;
      Train();
      rounds = 0;
    }
    return true;
  }

  // Gains experience and goods by repeating the best level that was won with all stars.
  bool Grow() {
    constexpr int Repeats = 10;
    const TaskInst* level = BestToRepeat();
    if (!level) return false;
    sandbox.Tell(FormatText("game give {0} {1}", CommonManager::PowerProductID, Repeats * level->MyData()->Power()));
    sandbox.Tell(FormatText("game give {0} {1}", CommonManager::TicketProductID, Repeats));
    TaskMessages::SubmitSkipTaskLevel(level->ID, Repeats, PayWith::Goods);
    LetServerAnswer();
    return true;
  }

  // Returns the level that gives the most experience, among those of normal difficulty that are won with all stars.
  static const TaskInst* BestToRepeat() {
    const TaskInst* best = nullptr;
    for (const TaskInst* task : Tribe().TaskInstList()) {
      const TaskData& row = *task->MyData();
      if (!row.IsChapterChild() || row.Levels > 0 || task->FinishStars != BattleManager::AllStars) continue;
      if (!best || row.Exp > best->MyData()->Exp) best = task;
    }
    return best;
  }

  static BattleInfo& Ticket() { return BattleInfo::Instance(); }
  static const TaskInst* Open(int task) {
    return TaskInfo::IsOpen(Tribe().ID, task) ? Tribe().FindTaskInstByProtoID(task) : nullptr;
  }

  static bool IsInBattle() { return static_cast<bool>(BattleManager::Instance); }
  static bool IsSettledAtHome() {
    return Engine::SceneName() == "home" && UITribeInfo::Instance && MissionManager::Instance &&
           MissionManager::Instance->Initialized && !UIFogBoard::HidesScene();
  }

  // Returns to the village and closes everything. The last tap may still start a battle, so this can take several
  // attempts.
  bool ComeToRest() {
    do {
      if (!PlayUntil(IsSettledAtHome)) return false;
      LetServerAnswer();
      Run(2);
    } while (!IsSettledAtHome());
    UIManager::ClearUIs();
    UITaskBoard::Instance->ClearAllInfo();
    return true;
  }

  static bool IsListed(int goal) { return Engine::Root().FindBelow("Ace" + std::to_string(goal)) != nullptr; }

  // Spends all souls on the warriors of the formation, always on the weakest first.
  void Train() {
    const auto souls = DataBank().GetProductsByType(ProductType::Soul);
    for (int grade = 1; grade < Tribe().MaxWarriorGrade(); ++grade) {
      for (const PositionInst* seat : Tribe().GetGroupPositions(Tribe().CurFormationID, AvatarType::Warrior)) {
        AvatarInst* warrior = seat->MyAvatarInst();
        if (!warrior || warrior->Grade != grade) continue;
        const auto costs = warrior->TryGetTargetLevelAndCostDic(souls);
        if (!costs.contains(grade + 1)) continue;
        DevelopTips tips;
        DevelopStep{DevelopStep::Kind::Level, warrior, grade + 1, costs.at(grade + 1)}.Take(tips);
        LetServerAnswer();
      }
    }
  }
};

// This test contains the ids of missions and battles, in an order in which a tribe can win them.
TEST_F(SeasonedPlayer, CanPlayAllMissionsToTheLastBattleWithWhatTheGameGives) {
  SetOut("anna");
  for (const int step : Road) {
    ASSERT_TRUE(PlayUntil([step] { return IsFinished(step); })) << "in step " << step;
  }
  AwaitReplies();
  // The village, the swamp, and the first boat
  ASSERT_TRUE(Pursue({8032, 8031, 8033, 8037, 8060, 8061, 8041, 8042, 8051, 8011, 8020, 8013, 5052, 5053, 8021, 8014}));
  ASSERT_TRUE(GoOnTheEliteRoad(5));
  ASSERT_TRUE(Pursue({5055, 5054, 8015, 8023, 8034, 8035, 8036, 8001, 8004, 8005}));
  ASSERT_TRUE(StandTheTrial(1));
  // The arena, and the first ghost islands
  ASSERT_TRUE(Pursue({8024, 8002}));
  ASSERT_TRUE(CollectStars(1101));
  ASSERT_TRUE(Pursue({8003, 8012}));
  ASSERT_TRUE(Beat({20001}));
  ASSERT_TRUE(Pursue({8016, 8022}));
  // The last ghost islands
  ASSERT_TRUE(Beat({110303, 110304, 110305}));
  // Battles for trained warriors
  ASSERT_TRUE(GoOnTheEliteRoad(4));
  ASSERT_TRUE(Beat({20002, 1701, 110213, 110311, 110312, 110313}));
  UseLatestWarriors();
  ASSERT_TRUE(Beat({20003}));
  ComeBackAfter(Day);
  ASSERT_TRUE(StandTheTrial(3));
}

TEST_F(NewPlayer, CanLogOutAndInAtEachStepOfTheTutorial) {
  SetOut("prepare");
  for (const int step : Road) {
    ASSERT_TRUE(PlayUntil([step] { return Live(step) || IsFinished(step); })) << "before step " << step;
    LogInAgain();
    ASSERT_TRUE(PlayUntil([step] { return Live(step) ? !Live(step)->IsOpen() : IsFinished(step); })) << "in " << step;
    LogInAgain();  // logs in again before the reward is claimed
    ASSERT_TRUE(PlayUntil([step] { return IsFinished(step); })) << "after step " << step;
    EXPECT_EQ(std::ranges::count(Tribe().MissionInstList(), step, &MissionInst::ProtoID), 1);
  }
}

TEST_F(NewPlayer, FinishesTheTutorialWhileRecordsAreFetchedAgainAndAgain) {
  SetOut("anna");
  for (const int step : Road) {
    ASSERT_TRUE(PlayUntil([step] {
      Requests::OnRequestFailed({}, {.IsAnswered = false, .HasLocalChange = true});
      return IsFinished(step);
    })) << "in step "
        << step;
  }
}

TEST_F(NewPlayer, CreatesTheChiefAtHomeAfterADefeatInTheFirstBattle) {
  SetOut("anna");
  Await([] { return BattleManager::Instance && BattleManager::Instance->IsFighting(); });
  BattleManager::Instance->GameOver();
  ASSERT_TRUE(PlayUntil([] { return Engine::SceneName() == "home"; }));
  EXPECT_FALSE(Tribe().MasterAvatarInst());
  ASSERT_TRUE(PlayUntil([] { return Live(1001) != nullptr; }));
  EXPECT_TRUE(Tribe().MasterAvatarInst());

  // The tribe has to repeat the first battle, but the player must not choose a second chief after it.
  LogInAgain();
  ASSERT_TRUE(PlayUntil([] { return Engine::SceneName() == "battle"; }));
  ASSERT_TRUE(PlayUntil([] { return Engine::SceneName() == "home" || Engine::SceneName() == "prepare"; }));
  EXPECT_EQ(Engine::SceneName(), "home");
}

TEST_F(NewPlayer, FightsTheFirstBattleAgainIfTheServerHasNotConfirmedTheVictory) {
  SetOut("anna");
  sandbox.Tell("game refuse EVENT_MGS_FINISH_COMBATINST");
  // Wins twice: before the tribe has a chief, and again when it has one.
  for (int victories = 0; victories < 2; ++victories) {
    ASSERT_TRUE(PlayUntil([] { return BattleManager::Instance && BattleManager::Instance->IsFighting(); }));
    BattleManager::Instance->WaitToGameOver(0, BattleManager::AllStars);
    AwaitScene("home");
  }
  sandbox.Tell("game good");
  ASSERT_TRUE(PlayUntil([] { return IsFinished(1003); }));
  Logged();  // discards the logged messages about refused requests
}

}  // namespace
