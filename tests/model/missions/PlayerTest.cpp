/*
 * Plays one tribe's part in a boss activity, from scoring through death to coming back. The
 * fixture sets the first wait and price and generates a player for tribe 7, which the tests drive
 * through DoPlayerAction. Life, score and number of returns carry over between actions, so their
 * order matters.
 */
#include "data/rows/CommonData.h"
#include "model/missions/ActivityInst.h"
#include "tests/model/ModelTest.h"

namespace {

class Players : public ModelTest {
 protected:
  Players() {
    DataBank().CommonDB = {{}};
    DataBank().CommonDB[0].WorldBossSpawnTime = 20;
    DataBank().CommonDB[0].WorldBossSpawnDiamonds = 5;
    activity = Add<ActivityInst>(50, 3);
    player = PlayerInfo::GeneratePlayerInst(*activity, 7);
  }

  ActivityInst* activity;
  PlayerInst* player;
};

// The total of 121 is 120 for the attack and 1 for the building, whose 9 is not added as points.
TEST_F(Players, OnlyAFighterWhoIsAliveScores) {
  EXPECT_TRUE(player->DoPlayerAction(PlayerAction::AttackBoss, 120));
  EXPECT_TRUE(player->DoPlayerAction(PlayerAction::BuildingDestroy, 9));
  EXPECT_TRUE(player->DoPlayerAction(PlayerAction::Death, 0));
  EXPECT_FALSE(player->DoPlayerAction(PlayerAction::AttackBoss, 120));
  EXPECT_EQ(player->Score, 121);
}

TEST_F(Players, EachRespawnTakesLongerAndCostsMore) {
  // Enough for exactly two paid returns, 5 + 8, so the third is refused even with payment.
  tribe->Diamond = 13;
  for (const auto& [time, price] : {std::pair(20.f, 5), {30.f, 8}}) {
    EXPECT_EQ(player->GetRespawnTime(), time);
    EXPECT_EQ(player->GetRespawnDiamonds(), price);
    player->DoPlayerAction(PlayerAction::Death, 0);
    EXPECT_FALSE(player->DoPlayerAction(PlayerAction::Respawn, 0));
    EXPECT_TRUE(player->DoPlayerAction(PlayerAction::Respawn, 1));
  }
  EXPECT_EQ(tribe->Diamond, 0);
  player->DoPlayerAction(PlayerAction::Death, 0);
  EXPECT_FALSE(player->DoPlayerAction(PlayerAction::Respawn, 1));
  // The waits are 20, 30 and then 40 seconds, which leaves 2.5 here.
  Clock::Advance(37.5);
  // Free, because less than 3 seconds are left of the waiting time.
  EXPECT_TRUE(player->DoPlayerAction(PlayerAction::Respawn, 0));
}

TEST_F(Players, BelongToTheirActivityAndKeepTheirName) {
  tribe->Name = "Islanders";
  EXPECT_EQ(player->PlayerName(), "Islanders");
  EXPECT_EQ(activity->PlayerInstList(), std::vector({player}));
  EXPECT_EQ(activity->GetPlayerInstByTribeInstID(7), player);
  EXPECT_TRUE(PlayerInfo::RemoveInst(*player, false));
  EXPECT_TRUE(activity->PlayerInstList().empty());
  // No tribe 99 is stored, so the name set on the player itself is used.
  PlayerInst* unknown = Make<PlayerInst>(2);
  unknown->TribeInstID = 99;
  unknown->SetPlayerName("Others");
  EXPECT_EQ(unknown->PlayerName(), "Others");
}

}  // namespace
