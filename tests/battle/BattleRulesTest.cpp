/*
 * Puts units into a bare battle, kills or moves them and changes the stage by hand, then checks
 * what the battle makes of it: progress of objectives, stars, the end of the fight and places for
 * new warriors. The fixture holds the battle, so each test starts with a fresh one. Objectives are
 * created before the events that they are to count.
 */
#include <gmock/gmock.h>

#include "battle/UIStarRuleItem.h"
#include "tests/support/BareBattle.h"
#include "tests/support/Play.h"

namespace {

class Rules : public Play {
 protected:
  static UIStarRuleItem& Line(StarRule rule, int target, int value) {
    UIStarRuleItem& line = SceneObject::Create("Line", nullptr)->Add<UIStarRuleItem>();
    line.Create(rule, target, value);
    return line;
  }
  // Deals so much damage that one hit kills. `by` is null for a death without a killer.
  static void Slay(Avatar& unit, Avatar* by) { unit.TakeDamage(1e6f, 0, by, nullptr, false); }

  BareBattle battle;
};

TEST_F(Rules, EachObjectiveCountsItsOwnKindOfEvent) {
  const UIStarRuleItem &archers_slain = Line(StarRule::KillTarget, BareBattle::Archer, 2),
                       &slain_by_bears = Line(StarRule::WarriorKills, BareBattle::Bear, 1),
                       &losses = Line(StarRule::FighterDeathLessThan, 0, 1), &sent = Line(StarRule::WarriorSpawn, 0, 2),
                       &survived = Line(StarRule::SurviveTime, 0, 3);
  Avatar &bear = battle.Place(BareBattle::Bear, AttackingTeam, 100),
         &archer = battle.Place(BareBattle::Archer, DefendingTeam, 900);
  Slay(archer, nullptr);
  Slay(archer, &bear);  // does not count, as the archer is dead already
  // One attacker and one defender have been placed by now. As `sent` needs two and is not
  // finished, defenders do not count for it.
  EXPECT_FALSE(archers_slain.Finished() || slain_by_bears.Finished() || sent.Finished());
  Slay(battle.Place(BareBattle::Spearman, DefendingTeam, 900), &bear);
  EXPECT_EQ(archers_slain.CurValue(), 1);
  EXPECT_TRUE(slain_by_bears.Finished());

  // The limit of one loss is inclusive: the objective holds after the first death and is lost
  // again with the second. The archer placed for this is also the second attacker, which completes
  // `sent`.
  Slay(bear, nullptr);
  EXPECT_TRUE(losses.Finished());
  Slay(battle.Place(BareBattle::Archer, AttackingTeam, 100), nullptr);
  EXPECT_FALSE(losses.Finished());
  EXPECT_TRUE(sent.Finished());
  Run(1);
  EXPECT_FALSE(survived.Finished());
  Run(2);
  EXPECT_TRUE(survived.Finished());
}

TEST_F(Rules, WithoutObjectivesTheStarsDependOnTheTime) {
  Run(100);
  // After 100 s, these limits leave 150, 61 and 59 seconds, so the step from two stars to one lies
  // close to 60 seconds left.
  for (const auto& [limit, stars] : {std::pair(250.0f, 3), {161.0f, 2}, {159.0f, 1}}) {
    battle->SuperTime = limit;
    EXPECT_EQ(battle->CalcStarsByWinner(), stars) << limit;
  }
}

TEST_F(Rules, TheFirstEndConditionDecidesAndAPauseDoesNotUndoIt) {
  const Avatar& unit = battle.Send(BareBattle::Bear, AttackingTeam, 100);
  battle->ChangeBattleStatus(BattleStage::Pause);
  battle->ChangePauseState();
  battle->RevertBattleStatus();
  EXPECT_TRUE(battle->IsFighting()) << "a pause that was ended does not come back";

  // The first call sets a delay of 1 s and the result 2. A pause in between must lead back to this
  // slowed ending, not to normal speed.
  battle->WaitToGameOver(1, 2);
  battle->ChangeBattleStatus(BattleStage::Pause);
  battle->RevertBattleStatus();
  EXPECT_EQ(unit.CurAnimSpeed(), 0.25f);
  // Neither this shorter delay with another result nor the expired time may replace the first
  // ending. With a delay of 0.1 s, the fight would be over before the check after 0.9 s.
  battle->WaitToGameOver(0.1f, 0);
  battle->SuperTime = 0;
  Run(0.9f);
  EXPECT_TRUE(battle->IsFighting());
  battle->DoQuit();
  EXPECT_EQ(battle->FinishStars(), 2);
  EXPECT_TRUE(unit.CurActStateMachine.IsIn(CheerState));
  battle->ChangeBattleStatus(BattleStage::Pause);
  battle->RevertBattleStatus();
  EXPECT_EQ(battle->CurBattleStage(), BattleStage::Over);
}

TEST_F(Rules, NewWarriorsAppearBehindTheFrontButNotBehindTheStartLine) {
  // Reads the position before a frame can move the warrior. The warrior stays in the battle, but
  // those created at 0 are behind the leader and do not shift the front.
  const auto spawn_x = [this](int team) {
    Avatar* unit = battle->CreateWarrior(battle->BattleRecord(BareBattle::Drake, 1)->ID, {.Team = team});
    return unit->CurPos().x;
  };
  EXPECT_EQ(spawn_x(AttackingTeam), 0);
  Avatar& leader = battle.Place(BareBattle::Spearman, AttackingTeam, 300);
  // 600 units behind a leader near 300 would be below 0, so the start line applies.
  EXPECT_EQ(spawn_x(AttackingTeam), 0);
  leader.SetPosition({2000});
  EXPECT_EQ(spawn_x(AttackingTeam), leader.CurEdgeFrontPos().x - 600);
  battle.Place(BareBattle::Spearman, DefendingTeam, 1000);
  // The defender at 1000 does not draw new defenders forward. They still appear at 3000.
  EXPECT_EQ(spawn_x(DefendingTeam), 3000);
}

TEST_F(Rules, ActionsAreLoggedOnlyDuringTheFight) {
  // Returns whether the action was accepted. Both calls pass the same values, so only the end of
  // the battle can change the answer.
  const auto log = [] { return BattleInfo::Instance().AddPlayerAction(ActionType::Movement, 0, 1, 1, 0, 0, {}); };
  Frame();
  EXPECT_TRUE(log());
  battle->GameOver();
  EXPECT_FALSE(log());
}

}  // namespace
