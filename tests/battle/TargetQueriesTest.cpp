#include <gmock/gmock.h>

#include <optional>

#include "data/rows/SkillRows.h"
#include "platform/ui/Stage.h"
#include "tests/support/BareBattle.h"
#include "tests/support/Play.h"

namespace {

class Queries : public Play {
 protected:
  BareBattle battle;
};

// A simple version of BattleManager::FindNearestTarget: walks through the whole list of units. Both must find the same
// unit.
Avatar* FindNearestByLoop(const Avatar& owner, bool only_front, Vec3 place, float range) {
  Avatar* best = nullptr;
  float best_distance = 100000;
  for (Avatar* unit : BattleManager::Instance->TotalAvatarList[owner.TargetTeam()].Units()) {
    const bool is_behind =
        owner.CurFaceToLeft ? unit->CurPos().x > owner.CurPos().x : unit->CurPos().x < owner.CurPos().x;
    if (!BattleManager::IsTargetValid(owner, *unit) || (only_front && is_behind)) continue;
    const float distance = unit->FarFromHere(place);
    if (distance >= best_distance || distance > range) continue;
    best = unit;
    best_distance = distance;
    if (only_front) break;  // FindNearestTarget returns the first match in front, even if another is nearer
  }
  return best;
}

// Returns the units of a team that meet the condition, but at most max_count; 0 or less means all.
template <class Condition>
std::vector<Avatar*> FilterByLoop(int team, int max_count, const Condition& is_kept) {
  std::vector<Avatar*> kept;
  for (Avatar* unit : BattleManager::Instance->TotalAvatarList[team].Units()) {
    if (is_kept(*unit) && (max_count <= 0 || std::ssize(kept) < max_count)) kept.push_back(unit);
  }
  return kept;
}

// Compares the searches of BattleManager, which are faster, with the simple loops above, for random ranges and filters.
void ExpectSameResultsAsLoops(const Avatar& asker, Random& generator) {
  const BattleManager& battle = *BattleManager::Instance;
  const Vec3 place = asker.CurEdgeFrontPos();
  const int team = asker.TargetTeam();
  const int max_count = generator.Next(0, 5);
  const auto random_flag = [&generator] { return generator.Next(0, 2) == 1; };
  const UnitRange range{.Max = static_cast<float>(generator.Next(0, 700)),
                        .Min = random_flag() ? 0.0f : 100.0f,
                        .OnlyFront = random_flag()};
  const UnitFilter filter{.AvatarTypes = generator.Next(1, 8),
                          .IncludeGhost = random_flag(),
                          .OnGround = random_flag(),
                          .OnAir = random_flag()};

  // the nearest target
  for (const bool only_front : {false, true}) {
    ASSERT_EQ(battle.FindNearestTarget(asker, only_front, place, range.Max, /*include_building=*/false),
              FindNearestByLoop(asker, only_front, place, range.Max));
  }

  // units within a range
  const auto is_in_range = [&](Avatar& unit) {
    return BattleManager::CheckTargetAvalible(unit, place, team, filter, range);
  };
  ASSERT_EQ(battle.FindAvatarListByRange(place, team, filter, range, max_count),
            FilterByLoop(team, max_count, is_in_range));

  // Fighters that a bullet hits on its way. The way has a random length of up to 350, and leads to the left or to the
  // right: range.Max is a random number from 0 to 699.
  constexpr float BulletWidth = 50, LongestWay = 350;
  const Vec2 start{place.x, place.y}, end{place.x + range.Max - LongestWay, place.y};
  const auto is_hit = [&](Avatar& unit) {
    // There are two functions whose names differ in one letter: CheckTargetAvalible (above) also checks the range,
    // CheckTargetAvalibe does not.
    return BattleManager::CheckTargetAvalibe(unit, team, filter) &&
           BattleManager::TryCollideBody(start, end, unit.MyRect(), BulletWidth);
  };
  ASSERT_EQ(battle.FindAvatarListByRange(start, end, BulletWidth, team, filter, max_count),
            FilterByLoop(team, max_count, is_hit));
}

TEST_F(Queries, ReturnTheSameAsPlainLoopsWhileUnitsMoveAndDieBetweenTwoSorts) {
  Random generator(7);
  for (const float depth : {0.0f, 600.0f}) {
    EndlessWar war(battle, 40, depth);
    for (int frame = 0; frame < 250; ++frame) {
      war.Frame();
      const std::vector<Avatar*> units = battle->TotalAvatarList[frame % 2].Copy();
      const auto any = [&] {
        return units[static_cast<std::size_t>(generator.Next(0, static_cast<int>(units.size())))];
      };
      any()->SetPosition({static_cast<float>(generator.Next(1000, 2000)), 0, 0});
      for (int i = 0; i < 10; ++i) ASSERT_NO_FATAL_FAILURE(ExpectSameResultsAsLoops(*any(), generator));
      ASSERT_NO_FATAL_FAILURE(
          ExpectSameResultsAsLoops(*battle->TotalAvatarList[1 - frame % 2].Copy().back(), generator));
    }
    EXPECT_GT(war.Deaths, 0);
  }
}

TEST_F(Queries, TheFrontSearchReturnsTheFirstOfTheListAndOnlyTargetsThatTheUnitCanHit) {
  const Avatar &spearman = battle.Place(BareBattle::Spearman, AttackingTeam, 100),
               &archer = battle.Place(BareBattle::Archer, AttackingTeam, 100);
  const Avatar& far = battle.Place(BareBattle::Spearman, DefendingTeam, 900);
  const Avatar& near = battle.Place(BareBattle::Spearman, DefendingTeam, 500);
  const Avatar& drake = battle.Place(BareBattle::Drake, DefendingTeam, 400);
  EXPECT_EQ(battle->FindNearestTarget(spearman, true, {100}, 1000, false), &far);
  EXPECT_EQ(battle->FindNearestTarget(spearman, false, {100}, 1000, false), &near);
  EXPECT_EQ(battle->FindNearestTarget(archer, false, {100}, 1000, false), &drake);
  Run(0.2f);
  EXPECT_EQ(battle->FindNearestTarget(spearman, true, {100}, 1000, false), &near);
}

TEST(SweepBox, ReachesFartherToTheLeftAndUpwards) {
  EXPECT_EQ(BattleManager::SweepBox({0, 0}, {100, 0}, 50), (Rect{-25, 25, 125, 25}));
  EXPECT_FALSE(BattleManager::TryCollideBody({0, 0}, {100, 0}, {50, 0, 10, 24}, 50));
  EXPECT_TRUE(BattleManager::TryCollideBody({0, 0}, {100, 0}, {50, 0, 10, 25}, 50));
}

// `cases` lists sorting rules, each with the expected order of the three units. An unknown rule keeps their order.
TEST_F(Queries, TargetsAreSortedByTheRuleOfTheSkill) {
  Avatar &bear = battle.Place(BareBattle::Bear, DefendingTeam, 10),
         &archer = battle.Place(BareBattle::Archer, DefendingTeam, 10);
  Avatar& witch = battle.Place(BareBattle::Witch, DefendingTeam, 10);
  bear.SetCurHP(bear.MaxHP / 2);
  using Order = std::vector<GameBehaviour*>;
  const std::pair<TargetSortType, Order> cases[] = {
      {TargetSortType::None, {&witch, &bear, &archer}},         {TargetSortType(9), {&witch, &bear, &archer}},
      {TargetSortType::CurHPRateAsc, {&bear, &witch, &archer}}, {TargetSortType::CurHPAsc, {&archer, &witch, &bear}},
      {TargetSortType::MaxHPDesc, {&bear, &witch, &archer}},    {TargetSortType::LongShot, {&witch, &archer, &bear}}};
  for (const auto& [rule, expected] : cases) {
    Order targets{&witch, &bear, &archer};
    BattleManager::TrySortTargets(rule, targets);
    EXPECT_EQ(targets, expected) << rule.Name();
  }

  Order crowd;
  for (int i = 0; i < 12; ++i) crowd.push_back(&battle.Place(BareBattle::Archer, DefendingTeam, 10));
  Order shuffled = crowd, again = crowd;
  BattleManager::TrySortTargets(TargetSortType::Random, shuffled);
  BattleManager::TrySortTargets(TargetSortType::Random, again);
  EXPECT_NE(shuffled, crowd);
  EXPECT_EQ(shuffled, again);
  EXPECT_THAT(shuffled, testing::UnorderedElementsAreArray(crowd));
}

TEST_F(Play, ABattleEndsTheSameWhetherItIsDrawnOrNot) {
  const auto fight = [](bool drawn) {
    const auto draw = std::exchange(Engine::Draw, drawn ? Stage::Draw : std::function<void()>());
    const BareBattle battle(1000);
    EndlessWar war(battle, 15, 200);
    for (int frame = 0; frame < 450; ++frame) war.Frame();
    EXPECT_GT(war.Deaths, 3);
    std::vector<std::tuple<int, float, float>> end;
    for (const UnitList& side : battle->TotalAvatarList) {
      for (const Avatar* unit : side.Units()) end.emplace_back(unit->GameBehaviorID, unit->CurPos().x, unit->CurHP());
    }
    Engine::Draw = draw;
    return end;
  };
  EXPECT_EQ(fight(true), fight(false));
}

}  // namespace
