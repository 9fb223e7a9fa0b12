#include "battle/BattleManager.h"
#include "model/tribe/TribeInst.h"
#include "tests/missions/NewPlayer.h"

namespace {

constexpr int Road[] = {1000, 1001, 1002, 1003, 1004, 1005, 1006, 1101, 1007,
                        1011, 1008, 1014, 1012, 1015, 1013, 1016, 1009, 1010};

TEST_F(NewPlayer, IsLedFromTheFirstBattleToAutoDevelopment) {
  SetOut("anna");
  for (const int step : Road) {
    ASSERT_TRUE(PlayUntil([step] { return IsFinished(step); })) << "in step " << step;
  }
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
