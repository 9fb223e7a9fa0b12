/*
 * Tests buffs on two units that stand still: a target on team 1 and a caster on team 0, whose
 * skill is the source of the buffs. A test takes a row from NewBuff, adapts it, applies it, and
 * runs game time to a point before the expected end and often to one after it. The lengths passed
 * to Run therefore depend on the durations in the rows, and have to be changed together with them.
 */
#include <gmock/gmock.h>

#include "scene/buffs/Buff.h"
#include "scene/effects/UIFloatUpText.h"
#include "tests/scene/skills/Skirmish.h"

namespace {

class Buffs : public Skirmish {
 protected:
  // Treats the target as an enemy even if it is the caster. Rows from NewBuff allow this, as their
  // TargetType covers the own team, other teams and the caster.
  void AddBuff(const BuffData& row, GameBehaviour& target) { target.AddBuff(row, &skill, TargetType::Enemy); }

  Avatar& unit = Dummy(1, 1000);
  Avatar& caster = Dummy(0, 100);
  // Has to be declared after caster, because members are initialized in the order of their
  // declaration.
  FightSkill& skill = Teach(caster, NewSkill());
};

TEST_F(Buffs, ChangesOfAllTicksAddUpAndAreUndoneExactly) {
  BuffData& row = NewBuff();
  row.AffectTick = 2;
  row.AffectNums = 0;
  row.Duration = 5;
  row.AffectInRate = true;
  row.MaxHP = row.AttPhysx = 0.5f;
  row.NoBack = true;
  const float attack = unit.CurAttPhysx;
  AddBuff(row, unit);
  Run(4.5f);
  // Two ticks have counted by now. The maximum of hit points compounds, 1000 * 1.5 * 1.5 = 2250,
  // while the attack gains half of its first value twice, 1 + 0.5 + 0.5 = 2.
  EXPECT_EQ(unit.MaxHP, 2250);
  EXPECT_EQ(unit.CurAttPhysx, 2 * attack);
  EXPECT_TRUE(unit.NoBack());
  Run(0.6f);
  EXPECT_EQ(unit.MaxHP, 1000);
  EXPECT_EQ(unit.CurHP(), 1000);
  EXPECT_EQ(unit.CurAttPhysx, attack);
  EXPECT_FALSE(unit.NoBack());
}

// The buff lasts for one second, not counting pauses. Adding it again restarts its time, but deals no further damage.
TEST_F(Buffs, DamageDependsOnTheCasterAndAddingABuffAgainRestartsIt) {
  BuffData& row = NewBuff();
  row.Damage = 5;
  row.Power = 2;
  AddBuff(row, unit);
  Run(0.8f);
  AddBuff(row, unit);
  // If pauses counted, these 5 seconds would end the buff, which lasts for only one.
  battle->ChangeBattleStatus(BattleStage::Pause);
  Run(5);
  battle->RevertBattleStatus();
  Run(0.8f);
  EXPECT_EQ(Hurt(unit), 5 + 2 * caster.CurAttPhysx);
  // The buff was first added 1.6 unpaused seconds ago, but restarted 0.8 seconds ago, so it is
  // still there. After 0.3 seconds more, at 1.1, it has to be gone.
  EXPECT_TRUE(unit.FindBuff(row.ID));
  Run(0.3f);
  EXPECT_FALSE(unit.FindBuff(row.ID));

  SkillData& magic = NewSkill();
  magic.AttType = 1;
  // Makes the two attack values differ, so that the check below fails if the buff uses the
  // physical one.
  caster.CurAttMagic = 10 * caster.CurAttPhysx;
  unit.SetInitialHP(unit.MaxHP);
  unit.AddBuff(row, &Teach(caster, magic), TargetType::Enemy);
  Run(0.1f);
  EXPECT_EQ(Hurt(unit), 5 + 2 * caster.CurAttMagic) << "by the attack that its skill strikes with";

  const float hurt = Hurt(unit);
  BuffData& cure = NewBuff("BuffHeal");
  cure.HPS = -1;  // heals as much as the caster's skill would hurt
  cure.Duration = 0;
  AddBuff(cure, unit);
  Run(0.1f);
  // The skill of the caster deals 10 points of damage, so the cure gives back 10.
  EXPECT_EQ(Hurt(unit), hurt - 10);
}

TEST_F(Buffs, PoisonLastsAsLongAsDartsHit) {
  constexpr int Poison = 121;
  int ticks = 0;
  Listener ear;
  ear.Listen(unit.OnTheAvatarTakeDamage, [&ticks] { ++ticks; });
  for (int dart = 0; dart < 6; ++dart) {
    unit.AddBuff(Poison, &skill, TargetType::Enemy);
    Run(1.4f);
  }
  // Six darts at intervals of 1.4 seconds keep the poison going for 8.4 seconds. The upper limit
  // of 11 after the last dart shows that the darts extend one poison instead of each adding its
  // own.
  EXPECT_GE(ticks, 8);
  Run(5);
  EXPECT_LE(ticks, 11);
}

TEST_F(Buffs, TextsAboutBuffsDoNotOverlapInACrowd) {
  BuffData& row = NewBuff("BuffHeal");
  row.ShowTips = true;
  row.HPS = 30;
  // The units are only 10 apart, so that their texts would cover each other if they were not
  // spread out.
  for (int i = 0; i < 8; ++i) Dummy(0, 1000 + 10 * static_cast<float>(i)).AddBuff(row, &skill, TargetType::Friend);
  Run(0.3f);
  Snap("Healed");
  std::vector<Rect> texts;
  for (const UIFloatUpText* each : Engine::Root().AllBelow<UIFloatUpText>()) {
    const Label& name = *each->Object().GetBelow<Label>();
    const Rect area = name.Object().WorldPlacement().Around(name.Bounds());
    for (const Rect& other : texts) EXPECT_FALSE(area.Touches(other));
    texts.push_back(area);
  }
  // Without any text, the loop above would check nothing and the test would pass.
  EXPECT_FALSE(texts.empty());
}

TEST_F(Buffs, WhenManyAreHealedAtOnceEachShowsItsEffect) {
  constexpr int Moonlight = 212;
  std::vector<Avatar*> healed;
  for (int i = 0; i < 8; ++i) healed.push_back(&Dummy(0, 1000 + 200 * static_cast<float>(i)));
  for (Avatar* each : healed) each->AddBuff(Moonlight, &skill, TargetType::Friend);
  Run(0.3f);
  for (const Avatar* each : healed) {
    EXPECT_TRUE(each->Object().FindBelow("Healed(Clone)"));
    EXPECT_TRUE(each->GetBelow<UIFloatUpText>());
  }
}

TEST_F(Buffs, EveryKindOfBuffWorksUntilItEnds) {
  // Pairs the kind of a buff with a condition that must hold 0.5 seconds after it is added, and no
  // longer at 1.1 seconds, when its duration of 1 second is over.
  const std::pair<const char*, std::function<bool()>> kinds[] = {
      {"BuffDizzy", [&] { return unit.CurActStateMachine.IsIn(DieState) && !unit.CanExcuteActionState(); }},
      {"BuffDizzyIdle", [&] { return !unit.CanExcuteActionState(); }},
      {"BuffHard", [&] { return unit.CurActStateMachine.IsIn(HardState); }},
      {"BuffHardNoAnim", [&] { return unit.CurActStateMachine.IsIn(HardNoAnimState); }},
      {"BuffStone", [&] { return unit.CurAnimSpeed() == 0; }},
      {"BuffShake", [&] { return unit.CheckBuffState(BuffStateType::Shake); }},
      {"BuffGhost", [&] { return unit.CurLiveStateMachine.IsIn(HiddenState); }},
      {"BuffThief", [&] { return unit.CurLiveStateMachine.IsIn(ThiefState); }},
      {"BuffBoost", [&] { return unit.CurSkillList().front()->ActionChance == 1; }}};
  for (const auto& [kind, holds] : kinds) {
    BuffData& row = NewBuff(kind);
    row.AffectNums = 0;
    row.AffectValue = 1;
    AddBuff(row, unit);
    Run(0.5f);
    EXPECT_TRUE(holds()) << kind;
    Run(0.6f);
    EXPECT_FALSE(holds()) << kind;
    // The same unit goes through all kinds, so anything that one buff leaves behind would distort
    // the checks of the next.
    EXPECT_EQ(unit.OutOfControlCount(), 0) << kind;
    EXPECT_EQ(unit.CurLiveState(), Avatar::AvatarLiveState::NormalState) << kind;
  }
}

TEST_F(Buffs, TheLongerOfTwoStunsCountsAndIneffectiveBuffsEndToo) {
  BuffData &brief = NewBuff("BuffDizzy"), &lasting = NewBuff("BuffDizzy"), &push = NewBuff("BuffBack");
  lasting.Duration = 2;
  push.AffectValue = 200;
  constexpr int Captain = 2003;
  Avatar& boss = Dummy(1, 1500, Captain);
  for (Avatar* each : {&unit, &boss}) {
    AddBuff(brief, *each);
    AddBuff(lasting, *each);
  }
  AddBuff(push, boss);
  Run(1.5f);
  // The brief stun ended after 1 second, so at 1.5 seconds only the lasting one can hold the unit
  // down.
  EXPECT_TRUE(unit.CurActStateMachine.IsIn(DieState));
  EXPECT_TRUE(boss.CanExcuteActionState());
  // The boss resists the effects, but the buffs still have to run out. The lasting one is not
  // checked, as its 2 seconds are not over yet.
  EXPECT_FALSE(boss.FindBuff(brief.ID) || boss.FindBuff(push.ID));
  EXPECT_EQ(boss.CurPos().x, 1500);
  Run(0.6f);
  EXPECT_TRUE(unit.CurActStateMachine.IsIn(IdleState));
}

TEST_F(Buffs, KnockBackAndTeleportMoveTheTargetTheirWholeDistance) {
  for (const float duration : {0.5f, 0.0f}) {
    BuffData& row = NewBuff("BuffBack");
    row.AffectValue = 200;
    row.Duration = duration;
    const float from = unit.CurPos().x;
    AddBuff(row, unit);
    Run(0.25f);
    // After half of the 0.5 seconds, the unit has covered half of the 200. With a duration of 0,
    // it moves the whole way at once.
    EXPECT_NEAR(unit.CurPos().x - from, duration > 0 ? 100 : 200, 15);
    Run(0.35f);
    EXPECT_NEAR(unit.CurPos().x - from, 200, 0.1f);
    EXPECT_TRUE(unit.CanExcuteActionState());
  }
  BuffData& leap = NewBuff("BuffTrasnport");
  AddBuff(leap, caster);
  Run(1.1f);
  EXPECT_NEAR(caster.CurPos().x, 400, 15);
}

TEST_F(Buffs, ReflectedDamageIsNotReflectedAgain) {
  BuffData& row = NewBuff("BuffReflection");
  row.Damage = 30;
  row.AffectNums = 0;
  AddBuff(row, unit);
  AddBuff(row, caster);
  Run(0.5f);
  unit.TakeDamage(100, 0, &caster, nullptr, false);
  EXPECT_EQ(Hurt(unit), 100);
  // The unit sends 30 back to the caster, whose own reflection must not answer. Otherwise the unit
  // would have lost more than the 100 of the first blow.
  EXPECT_EQ(Hurt(caster), 30);
}

TEST_F(Buffs, ANinjaHoldsOneWarriorUntilThatOneIsGoneAndThenReturns) {
  BuffData& row = NewBuff("BuffNinja");
  row.Duration = 60;
  AddBuff(row, caster);
  Run(0.1f);
  EXPECT_FALSE(caster.FindBuff(row.ID)) << "nobody is near";

  // Moves the target from 900 to 400 away from the caster, which is near enough for the buff to
  // find it.
  unit.SetPosition({500});
  AddBuff(row, caster);
  caster.SetAIFighter(true);
  Run(1.5f);
  EXPECT_GT(caster.CurPos().x, 400);
  EXPECT_FALSE(unit.CanExcuteActionState());
  EXPECT_GT(Hurt(unit), 0);
  unit.RemoveAvatar(false);
  // No frame runs in between, so the removal itself has to end the hold and put the caster back at
  // its starting place.
  EXPECT_EQ(caster.CurPos().x, 100);
}

TEST_F(Buffs, AUnitLosesAllBuffsWhenItReturnsToItsPool) {
  unit.ToDie(nullptr);
  // The test adds no buff itself; dying alone gives the unit some. They have to outlive ToDie and
  // disappear only with RemoveAvatar.
  EXPECT_FALSE(unit.Object().AllBelow<Buff>().empty()) << "it falls back and fades";
  unit.RemoveAvatar(false);
  EXPECT_TRUE(unit.Object().AllBelow<Buff>().empty());
}

}  // namespace
