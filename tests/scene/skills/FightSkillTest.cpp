/*
 * Tests skills and their projectiles, from the damage formula to the cleanup after the last shot.
 * A test edits a skill row, has Teach create a skill from it, uses the skill, and runs game time
 * before it looks at what the targets lost. Rows from NewSkill deal 10 points and the dummies have
 * no defence, so a loss of 10 stands for one hit. Skills keep using their row after Teach, so a
 * later change to the row can also affect skills that already exist.
 */
#include <gmock/gmock.h>

#include "data/LocalDataManager.h"
#include "scene/skills/Bullet.h"
#include "tests/scene/skills/Skirmish.h"

namespace {

using testing::ElementsAre;
using testing::FloatNear;

class Skills : public Skirmish {
 protected:
  Avatar& caster = Dummy(0, 100, BareBattle::Archer);
  SkillData& row = NewSkill();
};

TEST_F(Skills, DamageGrowsWithTheGradeUpToALimit) {
  // The copy also brings the ID of the real skill, which the lookup of the growth data below
  // needs.
  row = *DataBank().GetSkillData(1002);
  row.Power = 1.5f;
  row.Damage = 10;
  AvatarInst& record = *caster.MyInst();
  record.SkillGrades.assign(record.MySkillIDs.size(), 3);
  const SkillData& growth = *DataBank().GetSkillGradeGrowthData(row.ID);
  ASSERT_GT(growth.Power, 0);
  caster.CurAttPhysx = 100;
  // Grade 3 is two steps above the first. The power part, 1.5 * 100 = 150, is multiplied by the
  // growth factor twice, while the flat 10 gains the same amount twice.
  EXPECT_FLOAT_EQ(Teach(caster, row).TotalDamage(),
                  150 * (1 + growth.Power) * (1 + growth.Power) + 10 + 2 * growth.Damage);
  row.MaxTotalDamage = 100;
  EXPECT_EQ(Teach(caster, row).TotalDamage(), 100);
}

// Uses four skills at grades 1 and 10 on two enemies that stand together. At grade 10, the damage has to be more than
// 25 % higher.
TEST_F(Skills, TheHighestGradeIsClearlyStronger) {
  constexpr int TopGrade = 10;
  for (const auto& [kind, id] : {std::pair(BareBattle::Spearman, 1001),
                                 {BareBattle::Archer, 1002},
                                 {BareBattle::Witch, 1005},
                                 {BareBattle::Drake, 1007}}) {
    Avatar& owner = Dummy(0, 300, kind);
    row = *DataBank().GetSkillData(id);
    // Lets the skill work although its owner is not attacking.
    row.Type = SkillType::Leader;
    float first = 0;
    for (const int grade : {1, TopGrade}) {
      owner.MyInst()->SkillGrades.assign(owner.MyInst()->MySkillIDs.size(), grade);
      // Each grade gets fresh enemies, so that their losses start at 0. The neighbour stands only
      // 20 away, so that damage to an area counts as well.
      Avatar &enemy = Dummy(1, 400), &neighbour = Dummy(1, 420);
      Teach(owner, row).UseSkill(&enemy, false, false);
      Run(3);
      const float hurt = Hurt(enemy) + Hurt(neighbour);
      // Grade 1 has to come first in the loop, because its result is the measure for the top
      // grade.
      if (grade == 1) first = hurt;
      if (grade == TopGrade) {
        EXPECT_GT(hurt, 1.25f * first) << row.Name;
      }
      enemy.RemoveAvatar(false);
      neighbour.RemoveAvatar(false);
    }
    owner.RemoveAvatar(false);
  }
}

TEST_F(Skills, AChanceSucceedsForCertainAfterEnoughFailures) {
  row.ActionChance = 0.25f;
  FightSkill& skill = Teach(caster, row);
  int misses = 0, longest = 0, uses = 0;
  for (int attempt = 0; attempt < 300; ++attempt) {
    misses = skill.ActionChangeUseSkill() ? 0 : misses + 1;
    uses += misses == 0;
    longest = std::max(longest, misses);
  }
  // A run of misses ends at 4, so at the latest every fifth attempt succeeds. That gives at least
  // 300 / 5 = 60 uses, and chance adds more.
  EXPECT_EQ(longest, 4);
  EXPECT_GT(uses, 300 / 5);

  row.OneTime = true;
  row.CooldownTime = 1;
  FightSkill& once = Teach(caster, row);
  EXPECT_TRUE(once.UseSkill(nullptr, false, false));
  // Fails because of the cooldown of 1 second, which the run below lets pass.
  EXPECT_FALSE(once.UseSkill(nullptr, false, false));
  Run(1.1f);
  // The chance is still 0.25, so without OneTime at least one of ten attempts would succeed. Only
  // this way of use is blocked: the direct call below works again.
  for (int attempt = 0; attempt < 10; ++attempt) EXPECT_FALSE(once.ActionChangeUseSkill());
  EXPECT_TRUE(once.UseSkill(nullptr, false, false));
}

TEST_F(Skills, ProjectilesKeepTheirDelaysAndADisplayUseShootsNothing) {
  row.ShootDelay = 0.1f;
  row.BulletDelay = 0.6f;
  row.BulletInterval = 0.3f;
  row.BulletCount = 3;
  FightSkill& skill = Teach(caster, row);
  const double start = Engine::Time();
  std::vector<float> times;
  Listener ear;
  // Shots and the end of the skill go into one list, so that the check covers their order as well
  // as their times.
  const auto note = [&] { times.push_back(static_cast<float>(Engine::Time() - start)); };
  ear.Listen(Bullet::OnBulletCreated, note);
  ear.Listen(skill.OnTheSkillFinished, note);
  skill.UseSkill(nullptr, false, false);
  Run(3);
  // The first shot comes after both delays, 0.1 + 0.6 = 0.7 seconds, and the others follow at
  // intervals of about 0.3. The last entry is the end of the skill.
  EXPECT_THAT(times,
              ElementsAre(FloatNear(0.7f, 0.1f), FloatNear(1, 0.1f), FloatNear(1.35f, 0.1f), FloatNear(2.8f, 0.1f)));
  skill.UseSkill(nullptr, true, false);
  Run(3);
  // The display use adds only its end to the four earlier entries.
  EXPECT_EQ(times.size(), 5);
}

// Uses Skirmish directly, because the fixture Skills places its caster before the test could add
// the row of the child skill.
TEST_F(Skirmish, AChildSkillFollowsItsParentUnlessTheParentIsDestroyed) {
  SkillData& row = NewSkill();
  row.Type = SkillType::External;
  // The parent deals no damage, so the loss of 5 below can come only from the child.
  row.Damage = 0;
  SkillData& child = *DataBank().SkillDB.Add(89001, NewSkill());
  child.ID = 89001;
  child.ParentID = row.ID;
  child.Damage = 5;
  // The rows have to exist before the first skill is created, because that builds the index of child skills.
  Avatar& caster = Dummy(0, 100, BareBattle::Archer);
  Avatar& enemy = Dummy(1, 400);
  FightSkill& skill = Teach(caster, row);
  skill.UseSkill(&enemy, false, false);
  Run(2);
  EXPECT_EQ(Hurt(enemy), 5);

  int uses = 0;
  Listener ear;
  ear.Listen(skill.Object().Child(0)->Get<FightSkill>()->OnTheSkillUse, [&uses] { ++uses; });
  skill.UseSkill(&enemy, false, false);
  // Destroys the parent in the same frame in which it is used, before its child has had its turn.
  skill.Object().Destroy();
  Run(1);
  EXPECT_EQ(uses, 0);
}

TEST_F(Skills, AShotHitsItsMaximumOfTargetsAndNoneTwice) {
  std::vector<Avatar*> line;
  for (int i = 0; i < 5; ++i) line.push_back(&Dummy(1, 300 + 120 * static_cast<float>(i)));
  const Avatar& drake = Dummy(1, 300, BareBattle::Drake);
  row.AffectNums = 3;
  Teach(caster, row).UseSkill(nullptr, false, false);
  Run(2);
  // With a maximum of 0, this shot hurts nobody, not even the unit it is aimed at, so the losses
  // below are those of the first shot.
  row.AffectNums = 0;
  Teach(caster, row).UseSkill(line[0], false, false);
  Run(2);
  // All five stand within the flight distance of 1000, so it is the maximum of 3 that spares the
  // last two. A unit hit twice would have lost 20.
  for (std::size_t i = 0; i < line.size(); ++i) EXPECT_EQ(Hurt(*line[i]), i < 3 ? 10 : 0) << i;
  EXPECT_EQ(Hurt(drake), 0);
}

TEST_F(Skills, AnAttackInACrowdHitsItsMaximumOfTargets) {
  std::vector<Avatar*> crowd;
  for (const float x : {170, 180, 180, 180, 180}) crowd.push_back(&Dummy(1, x));
  row.AffectNums = 3;
  // From 100, the shot gets as far as 240 and thus reaches the whole crowd. At a speed of 200 this
  // takes 0.7 seconds, less than the run below.
  row.FlytDistanceMax = 140;
  row.BulletSpeed = 200;
  Teach(caster, row).UseSkill(crowd[0], false, false);
  Run(1);
  EXPECT_EQ(Hurt(*crowd[0]), 10);
  EXPECT_EQ(std::ranges::count(crowd, 10, [](const Avatar* each) { return Hurt(*each); }), 3);
}

TEST_F(Skills, ShotsHitTheirTargetsOnEveryKindOfPath) {
  struct Path {
    int Kind;
    float Gravity, Angle;
    bool Rises;
  };
  // The paths are a straight one, one with gravity but no angle, and two that start upwards, which
  // takes a negative angle.
  for (const Path& path : {Path{BareBattle::Spearman, 0, 0, false}, Path{BareBattle::Spearman, 900, 0, false},
                           Path{BareBattle::Spearman, 900, -30, true}, Path{BareBattle::Drake, 900, -30, true}}) {
    Avatar& enemy = Dummy(1, 700, path.Kind);
    row.Gravity = path.Gravity;
    row.ShootAngle = path.Angle;
    FightSkill& skill = Teach(caster, row);
    skill.UseSkill(&enemy, false, false);
    while (skill.CurBulletList().empty()) Frame();
    const Ref<Bullet> bullet = skill.CurBulletList().front();
    // Taken as soon as the projectile exists, so that the comparison 0.25 seconds later tells
    // whether it climbs.
    const float height = bullet->GetLocalPosition().y;
    Run(0.25f);
    EXPECT_EQ(bullet->GetLocalPosition().y > height, path.Rises);
    Run(1);
    EXPECT_EQ(Hurt(enemy), 10) << path.Gravity << " " << path.Angle;
    enemy.RemoveAvatar(false);
  }
}

TEST_F(Skills, ACurvedShotHitsAWalkingTarget) {
  row.Gravity = 900;
  // The target is about 380 away, so the shot flies for most of a second while the target keeps
  // walking. Aiming at its place at launch would not do.
  row.BulletSpeed = 450;
  for (const float angle : {0.0f, -20.0f, -40.0f}) {
    for (const bool walks_away : {true, false}) {
      Avatar& enemy = Dummy(1, 480);
      walks_away ? enemy.MoveBackward() : enemy.MoveForward();
      Run(0.2f);
      row.ShootAngle = angle;
      Teach(caster, row).UseSkill(&enemy, false, false);
      Run(2);
      EXPECT_EQ(Hurt(enemy), 10) << angle << " " << walks_away;
      enemy.RemoveAvatar(false);
    }
  }
}

TEST_F(Skills, AnExplosionGivesItsBuffsToTheTargetsThatItsOrderChooses) {
  constexpr int Poison = 121;
  std::vector<Avatar*> crowd;
  for (const float hit_points : {900.0f, 200.0f, 700.0f, 100.0f}) {
    crowd.push_back(&Dummy(1, 300));
    crowd.back()->SetCurHP(hit_points);
  }
  Avatar& far = Dummy(1, 900);
  // Has the fewest hit points of all and would be chosen first, but it stands 800 from the caster,
  // outside the range of 300.
  far.SetCurHP(1);
  // Without any flight distance, the explosion happens at the caster, 200 from the crowd.
  row.FlytDistanceMax = 0;
  row.ExploseRange = 300;
  row.AffectNums = 2;
  row.SortType = TargetSortType::CurHPAsc;
  row.Buff1 = Poison;
  Teach(caster, row).UseSkill(nullptr, false, false);
  Run(0.5f);
  // In ascending order of hit points, the first two are those with 100 and 200, at the odd indices
  // 3 and 1.
  for (std::size_t i = 0; i < crowd.size(); ++i) EXPECT_EQ(crowd[i]->FindBuff(Poison) != nullptr, i % 2 == 1) << i;
  EXPECT_FALSE(far.FindBuff(Poison) || caster.FindBuff(Poison));
}

TEST_F(Skills, ABeamHitsHarderWithEachTickUntilItsTargetIsOutOfRange) {
  Avatar& enemy = Dummy(1, 300);
  row.LockTarget = true;
  row.Lifetime = 30;
  row.DamagePlus = 1;
  FightSkill& skill = Teach(caster, row);
  skill.UseSkill(&enemy, false, false);
  Run(1.4f);
  // Three ticks fall into 1.4 seconds, and DamagePlus makes each one stronger by 1 than the one
  // before.
  EXPECT_EQ(Hurt(enemy), 10 + 11 + 12);
  // The target is now 1900 away, beyond the 1000 that the row allows. The beam has to end at once,
  // long before its lifetime of 30 seconds.
  enemy.SetPosition({2000});
  Run(1);
  EXPECT_EQ(Hurt(enemy), 33);
  EXPECT_EQ(skill.CurUseStep(), FightSkill::UseStep::None);
}

// A projectile with IsTimer is a mine: it lies on the ground until its time is over.
TEST_F(Skills, AMineExplodesAfterItsTimeAndEveryProjectileEnds) {
  row.IsTimer = true;
  row.Lifetime = 2;
  row.Gravity = 900;
  FightSkill& mine = Teach(caster, row);
  mine.UseSkill(nullptr, false, false);
  Run(2);
  ASSERT_EQ(mine.CurBulletList().size(), 1);
  EXPECT_EQ(mine.CurBulletList()[0]->CurStep(), Bullet::BulletStep::WaitExplode);
  Run(1);
  EXPECT_TRUE(mine.CurBulletList().empty());

  row.Gravity = 0;  // without gravity, the mine never reaches the ground
  mine.UseSkill(nullptr, false, false);
  Run(6);
  EXPECT_TRUE(mine.CurBulletList().empty());

  row.IsTimer = false;  // an ordinary projectile, whose time is over while it flies
  row.Lifetime = 0.3f;
  const Avatar& beyond = Dummy(1, 800);
  Teach(caster, row).UseSkill(nullptr, false, false);
  Run(2);
  // At a speed of 1000, the projectile covers about 300 in its 0.3 seconds, while the enemy is 700
  // away. The flight distance alone would have been enough to reach it.
  EXPECT_EQ(Hurt(beyond), 0);
  // The object of the projectile has to be gone from the scene too, not just its entry in the list
  // of the skill.
  EXPECT_FALSE(WorldManager::Instance->AvatarRoot->Child("Arrow(Clone)"));
}

TEST_F(Skills, SummonedUnitsLiveForALimitedTimeAndASuicidalCasterDiesAtOnce) {
  row.FlytDistanceMax = 0;
  row.ChildAvatarID = BareBattle::Bear;
  row.RandomRange = 100;
  row.CooldownTime = 2;
  row.Suicide = true;
  Teach(caster, row).UseSkill(nullptr, false, false);
  Run(0.2f);
  const std::vector<Avatar*> side = battle->TotalAvatarList[0].Copy();
  // One unit on the side means both that the bear has arrived and that the caster has already
  // left.
  ASSERT_EQ(side.size(), 1);
  EXPECT_EQ(side[0]->ProtoID, BareBattle::Bear);
  // The random range of 100 starts at the caster, so the bear may appear between 100 and 200.
  EXPECT_THAT(side[0]->StartPosition().x, FloatNear(150, 50));
  Run(4);
  EXPECT_TRUE(battle->TotalAvatarList[0].empty());
}

TEST_F(Skills, AMissingTemplateOnlyPreventsThatSkillOrBuff) {
  row.PrefabName = "Lost";
  // Calls CreateSkillObj itself, because Teach dereferences the result, which is null here.
  EXPECT_FALSE(Common::CreateSkillObj(caster, AvatarType::Warrior, row, nullptr));
  BuffData& buff = NewBuff();
  buff.PrefabName = "Lost";
  caster.AddBuff(buff, nullptr, TargetType::Friend);
  EXPECT_FALSE(caster.FindBuff(buff.ID));
  EXPECT_THAT(Logged(), testing::Contains("Lost Not Found!"));
}

TEST_F(Skills, EveryRowOfTheTablesHasItsTemplate) {
  for (const auto& [id, skill] : DataBank().SkillDB) {
    const auto is_in = [&](const char* folder) { return Templates::Has(folder + skill.PrefabName); };
    // A template in the hero folder is enough for any skill. The folders for warriors and
    // buildings count only for rows without an avatar of their own.
    EXPECT_TRUE(is_in("Skill/Hero/") || (skill.AvatarID <= 0 && (is_in("Skill/Warrior/") || is_in("Skill/Building/"))))
        << id;
  }
  for (const auto& [id, buff] : DataBank().BuffDB) EXPECT_TRUE(Templates::Has("Buff/" + buff.PrefabName)) << id;
}

}  // namespace
