/*
 * Checks where units in a crowd are drawn, as opposed to where they really stand. Both tests let
 * attackers come from the left towards a defending bear with a million hit points, then compare
 * positions after some time.
 */
#include <gtest/gtest.h>

#include "tests/support/BareBattle.h"
#include "tests/support/Play.h"

// Units that stand in the same place are drawn a little apart. Their real positions stay the same.
TEST_F(Play, UnitsThatFightOnOneSpotAreDrawnBesideEachOther) {
  const BareBattle battle;
  Avatar& enemy = battle.Place(BareBattle::Bear, DefendingTeam, 1500);
  enemy.SetInitialHP(enemy.MaxHP = 1e6f);
  std::vector<Avatar*> crowd;
  for (int i = 0; i < 12; ++i) crowd.push_back(&battle.Send(BareBattle::Spearman, AttackingTeam, 1000));
  Run(20);
  for (const Avatar* one : crowd) {
    EXPECT_NEAR(one->CurPos().x, crowd.front()->CurPos().x, 20);
    for (const Avatar* other : crowd) {
      const Vec3 way = one->CurPos() - other->CurPos();
      const Vec2 seen = Vec2{way.x, way.y} + one->DrawOffset - other->DrawOffset;
      // A gap on one axis is enough: 0 and 45 passes, 30 and 40 fails. Each unit is also paired
      // with itself, where the gap is zero, hence the first condition.
      EXPECT_TRUE(one == other || std::abs(seen.x) > 30 || std::abs(seen.y) > 40) << seen.x << ", " << seen.y;
    }
  }
}

TEST_F(Play, MeleeFightersAreDrawnBeforeArchersAlsoIfTheyComeLater) {
  const BareBattle battle;
  Avatar& enemy = battle.Place(BareBattle::Bear, DefendingTeam, 1500);
  enemy.SetInitialHP(enemy.MaxHP = 1e6f);
  std::vector<Avatar*> spearmen, archers;
  for (int i = 0; i < 10; ++i) {
    spearmen.push_back(&battle.Send(BareBattle::Spearman, AttackingTeam, 1000));
    archers.push_back(&battle.Place(BareBattle::Archer, AttackingTeam, 1140));
  }
  Run(10);
  // Starts 640 behind the archers, so it has to get past them.
  const Avatar& bear = battle.Send(BareBattle::Bear, AttackingTeam, 500);
  Run(25);
  for (Avatar* spearman : spearmen) spearman->ToDie(nullptr);
  Run(10);
  // The enemy is on the right, so a greater x means closer to it.
  for (const Avatar* archer : archers) EXPECT_GT(bear.DrawnPos().x, archer->DrawnPos().x);
}
