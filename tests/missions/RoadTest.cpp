#include "app/Common.h"
#include "app/panels/UIManager.h"
#include "app/scenes/UIFogBoard.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "missions/MissionManager.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInst.h"
#include "tests/missions/NewPlayer.h"
#include "ui/home/DevelopStep.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/seamap/map/UITaskBoard.h"

namespace {

constexpr int Road[] = {1000, 1001, 1002, 1003, 1004, 1005, 1006, 1101, 1007,
                        1011, 1008, 1014, 1012, 1015, 1013, 1016, 1009, 1010};

// The goals of the list at the side: the swamp, the first boat, hard levels, the arena, and the ghost islands.
constexpr int Goals[] = {8011, 8020, 8013, 5052, 5053, 8021, 8014, 8015, 8023, 8001, 8024, 8002, 8012,
                         8016, 8022, 8017, 8018, 8019};

// After the guided steps he takes up one goal after the other, and spends nothing but souls, on levels.
class SeasonedPlayer : public NewPlayer {
 protected:
  // False, and the test fails, where the goal is not offered or is not reached in a few attempts.
  bool Pursue(int goal) {
    constexpr int MostAttempts = 5;  // pirates on the way and a roused boss each cost him one
    FightsByHimself = true;
    for (int attempt = 0; attempt < MostAttempts && !IsAchieved(goal); ++attempt) {
      Train();
      if (!Live(goal)) return ADD_FAILURE() << "it is not offered at grade " << Tribe().Grade, false;
      Guide(goal);
      if (!PlayUntil([goal] { return IsAchieved(goal) || Engine::SceneName() == "battle"; })) return false;
      if (!ComeToRest()) return false;
      UIManager::ClearUIs();
      UITaskBoard::Instance->ClearAllInfo();
    }
    if (!IsAchieved(goal)) return ADD_FAILURE() << "he loses again and again", false;
    EXPECT_TRUE(PlayUntil([goal] { return IsListed(goal); })) << "the list at the side leaves it out";
    if (!IsFinished(goal)) Live(goal)->GetReward(false);
    LetServerAnswer();
    return true;
  }

 private:
  static bool IsSettledAtHome() {
    const UIFogBoard* curtain = Common::Instance->FogBoard();
    return Engine::SceneName() == "home" && UITribeInfo::Instance && MissionManager::Instance &&
           MissionManager::Instance->Initialized && !(curtain && curtain->IsMoving());
  }

  // His last touch may still lead into a battle.
  bool ComeToRest() {
    do {
      if (!PlayUntil(IsSettledAtHome)) return false;
      LetServerAnswer();
      Run(2);
    } while (!IsSettledAtHome());
    return true;
  }

  static bool IsListed(int goal) { return Engine::Root().FindBelow("Ace" + std::to_string(goal)) != nullptr; }

  // Level by level, the weakest of the formation first, as far as the souls go.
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

TEST_F(SeasonedPlayer, IsLedFromTheFirstBattleToTheLastWithWhatTheGameGives) {
  SetOut("anna");
  for (const int step : Road) {
    ASSERT_TRUE(PlayUntil([step] { return IsFinished(step); })) << "in step " << step;
  }
  AwaitReplies();
  for (const int goal : Goals) ASSERT_TRUE(Pursue(goal)) << "goal " << goal;
}

TEST_F(NewPlayer, GoesOnWhereHeLeftTheRoad) {
  SetOut("prepare");
  for (const int step : Road) {
    ASSERT_TRUE(PlayUntil([step] { return Live(step) || IsFinished(step); })) << "before step " << step;
    LogInAgain();
    ASSERT_TRUE(PlayUntil([step] { return Live(step) ? !Live(step)->IsOpen() : IsFinished(step); })) << "in " << step;
    LogInAgain();  // with its reward waiting
    ASSERT_TRUE(PlayUntil([step] { return IsFinished(step); })) << "after step " << step;
    EXPECT_EQ(std::ranges::count(Tribe().MissionInstList(), step, &MissionInst::ProtoID), 1);
  }
}

TEST_F(NewPlayer, WhoLosesTheFirstBattleIsAskedForAChiefAtHome) {
  SetOut("anna");
  Await([] { return BattleManager::Instance && BattleManager::Instance->IsFighting(); });
  BattleManager::Instance->GameOver();
  ASSERT_TRUE(PlayUntil([] { return Engine::SceneName() == "home"; }));
  EXPECT_FALSE(Tribe().MasterAvatarInst());
  ASSERT_TRUE(PlayUntil([] { return Live(1001) != nullptr; }));
  EXPECT_TRUE(Tribe().MasterAvatarInst());

  // The battle that he still owes does not lead to the choice of a second chief.
  LogInAgain();
  ASSERT_TRUE(PlayUntil([] { return Engine::SceneName() == "battle"; }));
  ASSERT_TRUE(PlayUntil([] { return Engine::SceneName() == "home" || Engine::SceneName() == "prepare"; }));
  EXPECT_EQ(Engine::SceneName(), "home");
}

}  // namespace
