/*
 * These tests set up small fights and check damage, death, pooling, movement and player commands.
 * Standing and Put place fighters for controlled hits, while Fighter creates ones that move and
 * fight by themselves. A test then lets game time pass with Run, Frame or RunUntil and compares
 * HP, positions, states or events. References such as TargetRef become empty when a fighter's life
 * ends, even if its object is used again. The OnCommand fixture adds a hero facing a very durable
 * enemy and counts the bullets of each skill, so that lost and repeated commands both show.
 */
#include "battle/BattleInfo.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/model/Renderer.h"
#include "scene/UIHpBar.h"
#include "scene/ai/FighterKinds.h"
#include "scene/effects/UIFloatUpText.h"
#include "scene/skills/Bullet.h"
#include "scene/skills/FightSkill.h"
#include "tests/scene/OnField.h"
#include "world/WorldManager.h"

using FightTest = OnField;

// --- damage and death ---

TEST_F(FightTest, DefenceReducesDamage) {
  const struct {
    float Defence, Ignored, Damage, Taken;
  } cases[] = {{0, 0, 40, 40}, {100, 0, 40, 20}, {130, 30, 40, 20}, {20, 30, 40, 40}, {0, 0, -5, 0}};
  Avatar& attacker = Put(Record(Sailor, 10), {.Team = 1});
  for (const auto& each : cases) {
    // A new target starts with full HP, so the difference to MaxHP is what this single hit took.
    Avatar& target = Standing(Spearman, 0, 0);
    target.CurDefPhysx = each.Defence;
    attacker.CurDeDef = each.Ignored;
    target.TakeDamage(each.Damage, 0, &attacker, nullptr, false);
    EXPECT_FLOAT_EQ(target.MaxHP - target.CurHP(), each.Taken);
  }
}

TEST_F(FightTest, AHitShowsTheHPBarAndALargerNumberForSpecialSkills) {
  Avatar& target = Standing(Sailor, 1, 0);
  Avatar& attacker = Standing(Spearman, 0, -200);
  target.CurDefPhysx = 0;
  EXPECT_FALSE(target.CurHPBar()->Object().IsShown());
  // The numbers shown are rounded, 10.5 to 11 and 44.5 to 45, but the bar uses the exact sum of
  // 55.
  target.TakeDamage(10.5f, 0, &attacker, attacker.CurNormalSkill(), false);
  target.TakeDamage(44.5f, 0, &attacker, attacker.CurSkillList().front().Get(), false);
  Run(0.2f);
  Snap("hit");
  EXPECT_EQ(Read("Damage/UILabelNums"), "-11");
  EXPECT_EQ(Read("DamageBig/UILabelNums"), "-45");
  EXPECT_NEAR(target.CurHPBar()->UISpriteHP->Fill(), 1 - 55 / target.MaxHP, 0.001);

  target.Heal(1000);
  // Counted from the healing, the bar is still there after 2.9 s and gone after 3.1 s. The damage
  // numbers disappear earlier.
  Run(2.9f);
  EXPECT_TRUE(target.CurHPBar()->Object().IsShown());
  EXPECT_FALSE(IsShown("UILabelNums"));
  Run(0.2f);
  EXPECT_FALSE(target.CurHPBar()->Object().IsShown());
}

TEST_F(FightTest, DamageNumbersDoNotOverlap) {
  const auto numbers = [] {
    std::size_t count = 0;
    for (const Label* each : Engine::Root().AllBelow<Label>()) count += each->Object().Name() == "UILabelNums";
    return count;
  };
  Avatar &target = Standing(Sailor, 1, 0), &far_away = Standing(Sailor, 1, 300);
  for (int i = 0; i < 5; ++i) Hit(target, 1);
  Hit(far_away, 1);
  // Five hits at the same moment give the target one number, and the distant sailor gets its own.
  // After 0.3 s the next hit may show another number, while the first two are still visible.
  EXPECT_EQ(numbers(), 2);
  Run(0.3f);
  Hit(target, 1);
  EXPECT_EQ(numbers(), 3);
}

// The soul flies to a counter. The counter stops at the number of souls that this battle pays (RemainSoulCount).
TEST_F(FightTest, ADeadEnemyFallsDownDisappearsAndLeavesASoul) {
  Battle().RemainSoulCount = 5;
  Avatar& enemy = Fighter(Sailor, 1, 0);
  int changes = 0, deaths = 0;
  Listen(enemy.OnHPChanged, [&] { ++changes; });
  Listen(Avatar::OnAvatarDeath, [&] { ++deaths; });
  Hit(enemy, 100000);
  // The HP change is reported at once, but the death is not reported while the enemy is still
  // falling.
  EXPECT_EQ(changes, 1);
  Run(0.5f);
  EXPECT_TRUE(enemy.IsAnimationPlaying("Die"));
  EXPECT_EQ(deaths, 0);

  ASSERT_TRUE(RunUntil([] { return IsShown("Death"); }));
  EXPECT_FALSE(enemy.Object().IsShown());
  // The enemy is already gone from view, and removing it again must not report a second death.
  enemy.RemoveAvatar(false);
  EXPECT_EQ(deaths, 1);
  Run(0.25f);
  Snap("death");
  Fighter(Sailor, 0, -500);  // takes the dead enemy's object from the pool
  // The soul has to appear although the object of the dead enemy already belongs to another
  // warrior.
  ASSERT_TRUE(RunUntil([] { return IsShown("FlyingSoul"); }));
  Run(0.4f);
  Snap("soul");
  EXPECT_TRUE(RunUntil([] { return Battle().CurSoulCount == 1; }));
  // One soul has arrived, so 9 more would make 10, and the counter stops at 5.
  Battle().AddCollect(CommonManager::ExpWaterProductID, 9);
  EXPECT_EQ(Battle().CurSoulCount, 5) << "as many as it pays";
}

TEST_F(FightTest, ASummonedWarriorDiesWhenItsTimeIsOver) {
  Avatar& guest = Put(Record(Spearman), {.IsTemp = true});
  guest.SetLifeTime(2);
  Run(1.8f);
  EXPECT_FALSE(guest.IsDead());
  Run(0.4f);
  EXPECT_TRUE(guest.IsDead());
}

// Warriors come from a pool, so the same object may be another warrior later. It must look and fight like a new one.
TEST_F(FightTest, APooledWarriorKeepsNothingFromItsLastLife) {
  Avatar& first = Put(Record(Spearman, 8), {.Pooled = true, .HasAI = true});
  Avatar& enemy = Standing(StoneBear, 1, 200);
  const TargetRef hunted = &first;
  // The warrior has to die in the middle of an attack, so that a skill in use is among the things
  // its next life must not inherit.
  ASSERT_TRUE(RunUntil([&] { return !first.CurUsingSkillList.empty(); }));
  const Ref<FightSkill> old_skill = first.CurNormalSkill();
  // A buff, a loss of control and a floating text are added as further leftovers that the pool has
  // to clear.
  first.AddBuff(6005, nullptr, TargetType::Friend);
  first.AppendOutOfControl();
  first.FloatUpTips({"流血"}, {});
  Hit(first, 100000);
  ASSERT_TRUE(RunUntil([&] { return !first.Object().IsShown(); }));
  enemy.RemoveAvatar(false);
  Frame();

  AvatarInst& record = Record(Spearman, 8);
  // The second life has other stars and another team, so values kept from the first would differ
  // from those of the fresh warrior below.
  record.Stars = 3;
  record.Convert1stTo2ndAttribs();
  Avatar& again = Put(record, {.Pooled = true, .Team = 1, .HasAI = true});
  Frame();
  // Without the same object from the pool, the comparisons below would prove nothing.
  ASSERT_EQ(&again, &first);
  Avatar& fresh = Put(record, {.Team = 1});
  EXPECT_EQ(again.CurHP(), fresh.MaxHP);
  EXPECT_EQ(again.CurAttPhysx, fresh.CurAttPhysx);
  EXPECT_EQ(again.CurDefPhysx, fresh.CurDefPhysx);
  // The old references have to be empty although their object is alive again, as they belong to
  // the earlier life.
  EXPECT_FALSE(old_skill || hunted || again.CurTarget || again.FindBuff(6005));
  EXPECT_FALSE(again.CurHPBar()->Object().IsShown() || again.GetBelow<UIFloatUpText>());
  EXPECT_EQ(again.FindPointByName("Body")->Get<Renderer>()->MainColor, Color());
  EXPECT_EQ(again.GetModelRoot()->Position, Vec3());
  Run(1);
  // Team 1 walks towards smaller x. A warrior that was still out of control would not get there.
  EXPECT_LT(again.CurPos().x, -50);
}

TEST_F(FightTest, TheMoneyChestReactsToHitsButLosesNoHP) {
  Avatar& chest = Standing(MoneyChest, 0, -300);
  Run(0.1f);
  Hit(chest, 50);
  EXPECT_FALSE(chest.IsAnimationPlaying("Hard"));  // a chest reacts to hits only in battles against pirates
  BattleInfo::Instance().CurCombatType = CombatType::Pirate;
  // The second round shows that the chest can react again after it has returned to Idle.
  for (int hit = 0; hit < 2; ++hit) {
    Hit(chest, 50);
    EXPECT_TRUE(chest.IsAnimationPlaying("Hard"));
    Run(0.6f);
    EXPECT_TRUE(chest.IsAnimationPlaying("Idle"));
  }
  chest.AddBuff(6005, nullptr, TargetType::Friend);
  EXPECT_FALSE(chest.FindBuff(6005) || chest.CurHPBar());
  EXPECT_EQ(chest.CurHP(), chest.MaxHP);
}

TEST_F(FightTest, RageNeedsFullFuryAndEndsByItself) {
  Avatar& hero = Standing(Chief, 0, 0);
  hero.AddNu(hero.MaxNu - 1);
  EXPECT_FALSE(hero.TryChangeRageState(true));
  hero.AddNu(50);
  EXPECT_TRUE(hero.TryChangeRageState(true));
  // Starting the rage uses up the fury, and none is collected while it lasts, so the 50 added here
  // leave it at 0.
  hero.AddNu(50);
  EXPECT_EQ(hero.CurNu, 0);
  Run(hero.MyData()->RageDuration - 0.5f);
  EXPECT_EQ(hero.CurLiveState(), Avatar::AvatarLiveState::RageState);
  Run(1);
  EXPECT_EQ(hero.CurLiveState(), Avatar::AvatarLiveState::NormalState);
}

TEST_F(FightTest, TwoAvatarsOfOneRaceStrengthenEachOther) {
  TribeInst* tribe = Create<TribeInst>();
  tribe->ID = 77;
  TribeInfo::UpdateInst(*tribe);
  Battle().TribeInstList[0] = tribe;
  int seat = 0;
  for (const int kind : {Spearman, StoneBear, Archer}) {
    PositionInfo::GeneratePositionInst(tribe->ID, 0, Record(kind).ID, seat++);
  }
  // The buff depends on the seats of the tribe and not on who is on the field: no archer stands
  // here, yet the spearman is strengthened. The bear has no partner among the seats, and the last
  // spearman belongs to the other team.
  EXPECT_TRUE(Standing(Spearman, 0, 0).FindBuff(6005));
  EXPECT_FALSE(Standing(StoneBear, 0, 0).FindBuff(6047));
  EXPECT_FALSE(Standing(Spearman, 1, 0).FindBuff(6005));
}

// --- fighters with an AI ---

TEST_F(FightTest, EachKindOfFighterKeepsItsLaneAndAttacksFromItsRange) {
  Avatar& enemy = Standing(Captain, 1, 400);
  // The inner assignment raises the maximum before the HP are filled up to it. The enemy must
  // outlive 12 s of attacks, or the fighters would walk on.
  enemy.SetInitialHP(enemy.MaxHP = 100000);
  Avatar &spearman = Fighter(Spearman, 0, -500), &archer = Fighter(Archer, 0, -560);
  Avatar &rider = Fighter(DrakeRider, 0, -600), &hero = Fighter(Chief, 0, -650);
  const float lane = spearman.CurPos().y;
  Run(12);
  Snap("fight");
  EXPECT_EQ(spearman.CurPos().y, lane);
  EXPECT_LE(lane, WorldManager::Instance->MaxAvatarY);
  EXPECT_EQ(enemy.CurPos().y, WorldManager::Instance->MaxAvatarY);
  EXPECT_GE(rider.CurPos().y, 200);
  for (const Avatar* each : {&spearman, &archer, &rider}) {
    EXPECT_EQ(each->CurTarget.Get(), &enemy);
    // Fighters stop about 10 units inside their range, measured from their front edge. The
    // tolerance of 12 allows for the length of a step.
    EXPECT_NEAR(enemy.FarFromHere(each->CurEdgeFrontPos()), each->ShootDistance - 10, 12);
  }
  EXPECT_LT(hero.CurPos().x, spearman.CurPos().x - 100);
  EXPECT_GT(hero.CurPos().x, -100);
  EXPECT_LT(enemy.CurHP(), enemy.MaxHP - 100);
}

TEST_F(FightTest, DefendersWaitAtTheLandingPlaceAndTheNextHeroLandsAwayFromThem) {
  WorldManager::Instance->RoomBeforeStart = 460;
  Avatar& sailor = Fighter(Sailor, 1, -300);
  Run(30);
  EXPECT_GT(sailor.CurPos().x, WorldManager::Instance->MarginLeft());
  EXPECT_TRUE(sailor.CurActStateMachine.IsIn(IdleState));
  const Avatar& hero = *Battle().CreateHeroAvatar(0, &Record(Chief));
  // The new hero lands more than 400 units from the waiting sailor, but the fight must still begin
  // afterwards.
  EXPECT_GT(sailor.CurPos().x - hero.CurPos().x, 400);
  EXPECT_TRUE(RunUntil([&] { return hero.CurHP() < hero.MaxHP; }));
}

TEST_F(FightTest, TheWinnerOfAFightMarchesOn) {
  Avatar& bear = Fighter(StoneBear, 0, -200);
  const TargetRef sailor = &Fighter(Sailor, 1, 200);
  ASSERT_TRUE(RunUntil([&] { return !sailor; }));
  EXPECT_LT(bear.CurHP(), bear.MaxHP);
  // The sailor stood at 200, so passing 300 means that the bear did not stay at the place of its
  // victory.
  EXPECT_TRUE(RunUntil([&] { return bear.CurPos().x > 300; }));
}

TEST_F(FightTest, AFastAttackerFollowsATargetThatMovesAway) {
  Avatar &enemy = Standing(Captain, 1, 100), &spearman = Fighter(Spearman, 0, 0);
  spearman.CurAttSpeed = 300;
  ASSERT_TRUE(RunUntil([&] { return enemy.CurHP() < enemy.MaxHP; }));
  Run(2);
  // The target jumps away while the spearman is attacking without long breaks. Its HP are refilled
  // so that the next loss proves a hit at the new place.
  enemy.SetPosition({700, 0, 0});
  enemy.SetInitialHP(enemy.MaxHP);
  ASSERT_TRUE(RunUntil([&] { return enemy.CurHP() < enemy.MaxHP; }));
  EXPECT_LE(enemy.FarFromHere(spearman.CurEdgeFrontPos()), spearman.ShootDistance);
}

TEST_F(FightTest, AGuardWaitsUntilAnEnemyComesNear) {
  Avatar& guard = Fighter(Sailor, 1, 500);
  guard.SearchRange = 300;
  Avatar& visitor = Standing(Spearman, 0, -200);
  // The visitor is 700 units away, well outside the search range of 300, so the guard must not
  // move at all.
  Run(2);
  EXPECT_EQ(guard.CurPos().x, 500);
  visitor.SetPosition({200, 0, 0});
  Run(0.2f);
  // The visitor is gone after 0.2 s. The guard, once alerted, has to keep advancing without a
  // target.
  visitor.RemoveAvatar(false);
  Run(2);
  EXPECT_LT(guard.CurPos().x, 400);
}

TEST_F(FightTest, ABadlyHurtHeroStaysFartherBehindForAWhile) {
  Standing(Spearman, 0, 1000);
  WorldManager::Instance->EndLine.x = 2000;
  Avatar& hero = Fighter(Chief, 0, 600);
  // A healthy hero stays 250 behind the foremost warrior: 1000 - 250 = 750. At 30% HP it stays 800
  // behind, so with the front at 1100 it retreats to 300 and later returns to 850.
  EXPECT_TRUE(RunUntil([&] { return hero.CurPos().x == 750; }));
  hero.SetCurHP(hero.MaxHP * 0.3f);
  Standing(Spearman, 0, 1100);
  EXPECT_TRUE(RunUntil([&] { return hero.CurPos().x == 300; }));
  Battle().ChangeBattleStatus(BattleStage::Pause);
  Run(15);
  Battle().RevertBattleStatus();
  Run(1);
  EXPECT_EQ(hero.CurPos().x, 300) << "a pause is no rest";
  EXPECT_TRUE(RunUntil([&] { return hero.CurPos().x == 850; }));
}

TEST_F(FightTest, AHeroBehindTheFrontLineUsesSkillsOnItsEnemies) {
  Battle().SetAutoBattleHero(true);
  Avatar& enemy = Standing(Captain, 1, 500);
  Standing(Spearman, 0, 400);
  Avatar& hero = Fighter(Chief, 0, 100);
  hero.SetCurMP(hero.MaxMP);
  EXPECT_TRUE(RunUntil([&] { return enemy.CurHP() < enemy.MaxHP; }));
  // The hero keeps its distance of 250 from the warrior at 400, so the enemy at 500 has to be hurt
  // by a skill with a long reach.
  EXPECT_LE(hero.CurPos().x, 150);
}

TEST_F(FightTest, AManualAttackHitsTheNearestEnemyAheadEvenInTheAir) {
  constexpr int MoonDew = 902, Strike = 9021, Wraith = 2203;
  Avatar &hero = Standing(MoonDew, 0, 0), &former = Standing(StoneBear, 1, 150);
  Battle().SetAutoBattleHero(true);
  // This first attack gives the hero a target that it could remember. The manual attack has to
  // choose the nearer enemy instead.
  ASSERT_TRUE(RunUntil([&] { return former.CurHP() < former.MaxHP; }));
  Battle().SetAutoBattleHero(false);
  former.SetPosition({600, 0, 0});
  // Attacks that are still under way end here, before the HP of the former target are refilled.
  // Otherwise a late hit could be mistaken for one by the manual attack.
  Run(2);
  former.SetInitialHP(former.MaxHP);
  Avatar& next = Standing(Wraith, 1, 200);
  Run(0.1f);
  EXPECT_TRUE(hero.CastSkill(Strike, 0, false));
  Run(2);
  EXPECT_LT(next.CurHP(), next.MaxHP);
  EXPECT_EQ(former.CurHP(), former.MaxHP);
}

// --- commands of the player ---

class OnCommand : public FightTest {
 protected:
  static constexpr int Strike = 9011, Rockfall = 9012, Thunder = 9017;

  OnCommand() {
    // The enemy needs enough HP to survive all the attacks of a test, so that the hero has
    // something to attack throughout.
    Standing(StoneBear, 1, 100).SetInitialHP(1e6f);
    m_hero.SetCurMP(m_hero.MaxMP);
    Run(0.1f);
    Listen(Bullet::OnBulletCreated, [this](const FightSkill& skill, Bullet&) { ++m_shots[skill.SkillID]; });
  }

  // Returns whether the skill shoots within that time, and does not shoot a second time later. Then makes all skills
  // available again.
  bool IsShotWithin(int skill_id, float seconds) {
    const bool is_in_time = RunUntil([&] { return m_shots[skill_id] > 0; }, seconds);
    // A command that was stored twice would shoot again during these 3 s, and the count would no
    // longer be 1.
    Run(3);
    const bool is_shot = is_in_time && m_shots[skill_id] == 1;
    m_shots.clear();
    for (const Ref<FightSkill>& each : m_hero.CurSkillList()) each->ResetForNewLife();
    m_hero.SetCurMP(m_hero.MaxMP);
    return is_shot;
  }

  // This initialiser runs before the constructor body, so the hero is in place when the body fills
  // its MP.
  Avatar& m_hero = Standing(Chief, 0, 0);

 private:
  std::map<int, int> m_shots;
};

TEST_F(OnCommand, CommandsDuringAnotherAttackAreNeverLost) {
  // The second command comes at different moments of the first attack, from its very start to 0.65
  // s, and has to be carried out from any of them. The return value of the repeated tap does not
  // matter, but it must not cause a second shot.
  for (float moment = 0; moment < 0.7f; moment += 0.05f) {
    ASSERT_TRUE(m_hero.CastSkill(Strike, 0, false));
    Run(moment);
    EXPECT_TRUE(m_hero.CastSkill(Rockfall, 0, false)) << moment;
    m_hero.CastSkill(Rockfall, 0, false);  // a second tap on the same skill
    EXPECT_TRUE(IsShotWithin(Rockfall, 1.1f)) << moment;

    ASSERT_TRUE(m_hero.CastSkill(Rockfall, 0, false));
    Run(moment);
    EXPECT_TRUE(m_hero.CastSkill(Strike, 0, false)) << moment;
    EXPECT_TRUE(IsShotWithin(Strike, 1.1f)) << moment;
  }
}

TEST_F(OnCommand, TakingOverAHeroLosesNoQueuedSkill) {
  for (const float moment : {0.0f, 0.1f, 0.3f}) {
    Battle().SetAutoBattleHero(true);
    ASSERT_TRUE(RunUntil([&] { return m_hero.CurActStateMachine.IsIn(AutoAttackState); }));
    EXPECT_TRUE(m_hero.CastSkill(Rockfall, 0, false));
    Run(moment);
    // Pressing and releasing a direction hands the hero over to the player. The skill queued
    // during the automatic attack must survive this change of control.
    Battle().OnHeroLRPress(true, MoveDirection::Left);
    Battle().OnHeroLRPress(false, MoveDirection::Left);
    EXPECT_TRUE(IsShotWithin(Rockfall, 1.1f)) << moment;
  }
}

TEST_F(OnCommand, RageCanStartAndEndDuringAnAttack) {
  m_hero.AddNu(m_hero.MaxNu);
  ASSERT_TRUE(m_hero.CastSkill(Strike, 0, false));
  Run(0.1f);
  EXPECT_TRUE(m_hero.TryChangeRageState(true));
  EXPECT_TRUE(m_hero.CastSkill(Thunder, 0, false));
  EXPECT_TRUE(IsShotWithin(Thunder, 1.1f));
  // IsShotWithin can take up to 4.1 s, and the rage has to last beyond that.
  EXPECT_EQ(m_hero.CurLiveState(), Avatar::AvatarLiveState::RageState);
  ASSERT_TRUE(m_hero.CastSkill(Strike, 0, false));
  // The rage is ended here in the middle of an attack, and the next command must still work in the
  // normal state.
  EXPECT_TRUE(m_hero.TryChangeRageState(false));
  EXPECT_TRUE(m_hero.CastSkill(Rockfall, 0, false));
  EXPECT_TRUE(IsShotWithin(Rockfall, 1.1f));
  EXPECT_EQ(m_hero.CurLiveState(), Avatar::AvatarLiveState::NormalState);
}

TEST_F(FightTest, ABalloonPassesWarriorsAndStopsAtABoss) {
  // Fighter builds its AI from this template, so it must be replaced before the balloon is
  // created.
  Templates::Declare("Avatar/AI/Fighter", "<AvatarAIFighterQiQiu/>");
  Avatar& sailor = Standing(Sailor, 1, 0);
  Avatar& boss = Standing(Captain, 1, 600);
  Avatar& balloon = Fighter(Spearman, 0, -300);
  ASSERT_TRUE(RunUntil([&] { return boss.CurHP() < boss.MaxHP; }));
  // The sailor was hit on the way but did not stop the balloon, which comes to rest at the boss.
  EXPECT_LT(sailor.CurHP(), sailor.MaxHP);
  const float stop = balloon.CurPos().x;
  Run(2);
  EXPECT_EQ(balloon.CurPos().x, stop);
}

TEST_F(FightTest, AHeroThatOnlyMovesFollowsTheFrontLineInLargeSteps) {
  Templates::Declare("Avatar/AI/Hero", "<AvatarAIHero/>");
  Avatar& hero = Fighter(Chief, 0, -600);
  Standing(Spearman, 0, 0);
  // When the hero moves, it goes to 400 behind the front: 100 - 400 = -300 and 450 - 400 = 50. An
  // advance of the front from 100 to 350 is still too small to make it move.
  for (const auto& [front, place] : {std::pair{100.0f, -300.0f}, {350, -300}, {450, 50}}) {
    Battle().NearestWarriorsDist = 700 - front;
    Run(4);
    EXPECT_EQ(hero.CurPos().x, place);
  }
}
