#include "scene/buffs/Buff.h"

#include <algorithm>

#include "app/widgets/Looks.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "platform/model/Renderer.h"
#include "scene/avatars/Avatar.h"
#include "scene/buffs/BuffManager.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "scene/skills/FightSkill.h"

COMPONENT(Buff)

namespace {

// A value of an avatar that buffs can change.
struct BuffStat {
  float SecondaryAttribs::*Amount;  // the amount of the change, in the buff's row
  float Avatar::*Base;              // the base value; relative changes are fractions of it
  float Avatar::*Current;           // the value to change
  const char* TextKey;              // key of the value's name, for the text that floats up
  bool CanFall;                     // whether buffs may also reduce it
};

constexpr BuffStat BuffStats[] = {
    {&SecondaryAttribs::HPRecover, &Avatar::HPRecover, &Avatar::CurHPRecover, "HPRecover", false},
    {&SecondaryAttribs::MP, &Avatar::MP, &Avatar::MaxMP, "MP", false},
    {&SecondaryAttribs::MPRecover, &Avatar::MPRecover, &Avatar::CurMPRecover, "MPRecover", false},
    {&SecondaryAttribs::Food, &Avatar::MaxFood, &Avatar::MaxFood, "Food", false},
    {&SecondaryAttribs::FoodRecover, &Avatar::FoodRecover, &Avatar::CurFoodRecover, "FoodRecover", false},
    {&SecondaryAttribs::AttPhysx, &Avatar::AttPhysx, &Avatar::CurAttPhysx, "Att", true},
    {&SecondaryAttribs::AttMagic, &Avatar::AttMagic, &Avatar::CurAttMagic, "Att", true},
    {&SecondaryAttribs::DefPhysx, &Avatar::DefPhysx, &Avatar::CurDefPhysx, "DEF", true},
    {&SecondaryAttribs::DefMagic, &Avatar::DefMagic, &Avatar::CurDefMagic, "DEF", true},
    {&SecondaryAttribs::DeDef, &Avatar::DeDef, &Avatar::CurDeDef, "DeDef", true},
    {&SecondaryAttribs::MoveSpeed, &Avatar::MoveSpeed, &Avatar::CurMoveSpeed, "MoveSpeed", true},
    {&SecondaryAttribs::AttSpeed, &Avatar::AttSpeed, &Avatar::CurAttSpeed, "AttSpeed", true},
};

// Adds `amount` to a value of the avatar. If the maximum of mana or food rises, the present amount rises as much.
void ChangeStat(Avatar& avatar, const BuffStat& stat, float amount) {
  avatar.*stat.Current += amount;
  const float gain = std::max(amount, 0.0f);
  if (stat.Amount == &SecondaryAttribs::MP) avatar.SetCurMP(avatar.CurMP() + gain);
  if (stat.Amount == &SecondaryAttribs::Food) avatar.SetCurFood(avatar.CurFood() + gain);
}

// Calls `show`, which starts a small effect on the target. If many such effects start at once, some come later or not
// at all.
Routine ShowInTurn(const GameBehaviour& target, std::function<void()> show) {
  constexpr int MaxFramesToWait = 10;
  for (int waited = 0; !FightSkill::TryStartSmallEffect(); ++waited) {
    if (waited == MaxFramesToWait) co_return;
    co_await NextFrame();
  }
  if (target.CurHP() > 0) show();
}

bool IsBattleRunning() { return BattleManager::Instance && BattleManager::Instance->IsFighting(); }

}  // namespace

// Puts the buff on its target; Step then lets it take effect. Also resets the buff, because the object may come from
// the pool.
void Buff::Create(const BuffData& row, FightSkill* owner_skill, GameBehaviour& target) {
  MyData = &row;
  OwnerSkill = owner_skill;
  TargetBehavior = &target;
  TargetAvatar = target.AsAvatar();
  m_cur_buff_step = BuffStep::None;
  m_has_taken_effect = false;
  m_cur_time = m_last_affect_time = 0;
  m_total_affect_times = 0;
  m_applied = {};
  m_cur_effect = nullptr;
  ++target.TotalBuffCount;
  CalculateValues();
}

// Computes the buff's values from its table row and from the skill that gives the buff.
void Buff::CalculateValues() {
  m_values = {};
  AddValues(*MyData, /*times=*/1);
  if (!OwnerSkill) return;
  const int grades_above_first = OwnerSkill->CurGrade() - 1;
  if (grades_above_first > 0) {
    if (const BuffData* growth = DataBank().GetBuffGradeGrowthData(MyData->ID)) AddValues(*growth, grades_above_first);
  }
  const SkillData& skill = *OwnerSkill->MyData;
  if (m_values.Duration <= 0 && skill.Duration > 0) m_values.Duration = skill.Duration;
  m_values.Damage += MyData->Power * OwnerSkill->OwnerAttack();
}

// Adds the values of `row`, multiplied by `times`.
void Buff::AddValues(const BuffData& row, int times) {
  static_assert(std::size(BuffStats) == StatCount, "StatCount in Buff.h must be the number of rows in BuffStats");
  const auto factor = static_cast<float>(times);
  m_values.Duration += row.Duration * factor;
  m_values.AffectTick += row.AffectTick * factor;
  m_values.AffectNums += row.AffectNums * times;
  m_values.Damage += row.Damage * factor;
  m_values.MaxHP += row.MaxHP * factor;
  m_values.HPS += row.HPS * factor;
  // The amounts by which the buff changes values of its target, such as the attack.
  for (const BuffStat& stat : BuffStats) m_values.*stat.Amount += row.*stat.Amount * factor;
}

void Buff::ResetBuff() {
  if (HasEnded()) return;
  m_cur_time = 0;
  if (m_has_taken_effect) PlayEffectBuff();
}

// --- ticks ---

// Called in each frame. Affects the target when a tick is due, and ends the buff when its time is over.
void Buff::Step(float seconds) {
  const bool is_battle_halted = BattleManager::Instance && !IsBattleRunning();
  if (!MyData || HasEnded() || is_battle_halted) return;
  m_cur_time += seconds;
  // An AffectNums of 0 means any number of ticks.
  const bool has_ticks_left = m_values.AffectNums == 0 || m_total_affect_times < m_values.AffectNums;
  if (has_ticks_left) {
    m_last_affect_time += seconds;
    const bool is_tick_due = m_last_affect_time >= m_values.AffectTick;
    if (is_tick_due) {
      m_last_affect_time = 0;
      DoBuff();
    }
  }
  if (HasEnded()) return;
  if (m_values.Duration > 0) ShowCountdown(std::max(m_values.Duration - m_cur_time, 0.0f));
  UpdateBuffState(seconds);  // ends the buff when its time is over
}

void Buff::UpdateBuffState(float) {
  if (m_cur_buff_step == BuffStep::Affected && m_cur_time >= m_values.Duration) ReleaseBuff();
}

// One tick of the buff: damages or heals the target, and changes its attributes. Derived classes add effects of their
// own in AffectBuff.
void Buff::DoBuff() {
  m_cur_buff_step = BuffStep::Affected;
  ++m_total_affect_times;
  const bool can_be_affected = TargetBehavior->CanAffectBuff();
  if (!can_be_affected) return;
  DoDamage();
  if (HasEnded()) return;  // the damage has killed the target

  std::vector<std::string> tips;
  ChangeHitPoints(tips);
  if (TargetAvatar) ChangeAvatar(tips);
  if (MyData->ShowTips) ShowTips(std::move(tips));
  AffectBuff();
}

void Buff::DoDamage() {
  if (m_values.Damage <= 0 || !OwnerSkill || OwnerSkill->MyData->NoDamage) return;
  TargetBehavior->TakeDamage(m_values.Damage, OwnerSkill->MyData->AttType, OwnerSkill->Owner, OwnerSkill.Get(),
                             /*is_reflect=*/false);
}

// Heals the target, and raises its maximum of HP, by the amounts in the buff's values. Collects texts about both in
// `tips`.
void Buff::ChangeHitPoints(std::vector<std::string>& tips) {
  GameBehaviour& target = *TargetBehavior;
  if (m_values.HPS != 0) {  // the buff heals
    const float healed = HealingPerTick();
    target.Heal(healed);
    AddTip(tips, "HP", healed);
  }
  if (m_values.MaxHP > 0) {
    const bool is_fraction = MyData->AffectInRate;  // m_values.MaxHP is a fraction of the target's maximum
    const float gain = m_values.MaxHP * (is_fraction ? target.MaxHP : 1);
    m_applied.MaxHP += gain;  // taken back when the buff ends
    target.MaxHP += gain;
    target.Heal(gain);
    AddTip(tips, "MaxHp", gain);
  }
}

// Returns how many HP a tick restores. A positive HPS is the amount per second or, if AffectTick is 0, per tick.
float Buff::HealingPerTick() const {
  if (m_values.HPS > 0) return m_values.AffectTick > 0 ? m_values.HPS * m_values.AffectTick : m_values.HPS;
  // A negative HPS means that the buff heals by the skill's TotalDamage.
  return OwnerSkill ? OwnerSkill->TotalDamage() : 0;
}

// Changes the avatar as the buff's table row says, and collects texts about the changes in `tips`.
void Buff::ChangeAvatar(std::vector<std::string>& tips) {
  if (MyData->NoBack) AppendState(BuffStateType::NoBack);    // cannot be pushed back
  if (MyData->NoDizzy) AppendState(BuffStateType::NoDizzy);  // cannot be stunned
  if (MyData->NoStone) AppendState(BuffStateType::NoStone);  // cannot be petrified
  for (std::size_t i = 0; i < StatCount; ++i) ApplyStat(i, tips);

  if (MyData->AddFood <= 0) return;
  TargetAvatar->AddFood(MyData->AddFood);
  AddTip(tips, "Food", MyData->AddFood);
  // Shows beside the food bar that the team has got food.
  if (IsBattleRunning()) BattleManager::Instance->ShowBufferShengShuiAddOne(TargetAvatar->Team);
}

// Changes the avatar's value that BuffStats[index] describes. Remembers the change in m_applied, to undo it later.
void Buff::ApplyStat(std::size_t index, std::vector<std::string>& tips) {
  const BuffStat& stat = BuffStats[index];
  const float change = m_values.*stat.Amount;
  const bool is_allowed = change > 0 || (change < 0 && stat.CanFall);  // buffs can lower only some values
  if (!is_allowed) return;
  const bool is_fraction = MyData->AffectInRate;  // `change` is a fraction of the avatar's base value (stat.Base)
  const float amount = is_fraction ? change * (TargetAvatar->*stat.Base) : change;
  m_applied.Stats[index] += amount;
  ChangeStat(*TargetAvatar, stat, amount);
  AddTip(tips, stat.TextKey, amount);
}

// Adds a text such as "HP+12" to those that float up from the target.
void Buff::AddTip(std::vector<std::string>& tips, const char* key, float amount) const {
  if (!MyData->ShowTips || amount == 0) return;
  tips.push_back(FormatText(amount > 0 ? "{0}+{1}" : "{0}{1}", Texts::Get(key), CeilToInt(amount)));
}

void Buff::ShowTips(std::vector<std::string> tips) const {
  if (!IsBattleRunning() || !OwnerSkill) return;
  if (tips.empty()) tips.push_back(MyData->Name);
  GameBehaviour& target = *TargetBehavior;
  const Color color = OwnerSkill->Owner->Team == target.Team ? Palette::Leaf : Color{1, 0.2f, 0.2f, 1};
  target.Run(ShowInTurn(target, [&target, tips = std::move(tips), color] { target.FloatUpTips(tips, color); }));
}

void Buff::AffectBuff() {
  m_has_taken_effect = true;
  if (TargetBehavior->CurHP() > 0) PlayEffectBuff();
}

// --- changes that are undone when the buff ends ---

void Buff::AppendState(BuffStateType state) {
  const unsigned bit = 1u << state;
  const bool was_applied_before = m_applied.States & bit;
  if (was_applied_before) return;
  m_applied.States |= bit;
  TargetBehavior->AppendBuffStateType(state);
}

void Buff::HoldOutOfControl(GameBehaviour& object) {
  if (m_applied.OutOfControl) return;
  m_applied.OutOfControl = &object;
  object.AppendOutOfControl();
}

// Undoes the changes that m_applied contains.
void Buff::UndoApplied() {
  const Applied applied = std::exchange(m_applied, {});
  GameBehaviour& target = *TargetBehavior;
  if (applied.MaxHP > 0) {
    target.MaxHP -= applied.MaxHP;
    target.SetCurHP(std::min(target.CurHP(), target.MaxHP));
  }
  for (std::size_t i = 0; i < StatCount; ++i) {
    // Buffs change these values only for avatars. So if one of them was changed, TargetAvatar is not null.
    if (applied.Stats[i] != 0) ChangeStat(*TargetAvatar, BuffStats[i], -applied.Stats[i]);
  }
  for (const EnumName& state : BuffStateType::Names()) {
    const bool was_applied = applied.States & (1u << state.Value);
    if (was_applied) target.ReleaseBuffStateType(BuffStateType(state.Value));
  }
  // OutOfControl is the unit or building that could not act during the buff.
  if (applied.OutOfControl) applied.OutOfControl->ReleaseOutOfControl();
}

void Buff::DoReleaseBuff() {
  ClearEffects(/*also_timed=*/true);
  ReleaseBuff();
}

// Ends the buff: undoes its changes, notifies listeners and returns the object to its pool.
void Buff::ReleaseBuff() {
  if (HasEnded()) return;
  m_cur_buff_step = BuffStep::Destroy;
  ClearEffects(/*also_timed=*/false);  // timed effects end by themselves
  UndoApplied();
  const bool had_taken_effect = std::exchange(m_has_taken_effect, false);
  if (had_taken_effect) Undo();            // lets the derived class revert its own changes
  TargetBehavior->OnBuffDestroied(*this);  // removes the buff from the target's list
  OnBuffDestroy(*this);                    // raises the event
  // This effect is no child of the target, because the target may disappear before the effect is over.
  EffectManager::CreateEffect(PrefabEffectOnRemove, TargetBehavior->Object().Parent(), TargetBehavior->DrawnPos());
  BuffManager::OnBuffRemove(*this);  // returns the object to its pool
}

// --- effects ---

// Returns the parent object for the buff's effect: the part of the target's model that EffectPointName names, or else
// the whole model.
SceneObject* Buff::EffectRoot() const {
  if (EffectPointName == "Bip" || EffectPointName == "bip") return TargetBehavior->GetModelRoot();
  if (!EffectPointName.empty()) {
    for (const Ref<Renderer>& part : TargetBehavior->CurMeshRenders()) {
      if (part && part->Object().Name().find(EffectPointName) != std::string::npos) return &part->Object();
    }
  }
  return TargetBehavior->GetModelRoot();
}

// Shows the buff's effect on the target, if it is not visible yet.
void Buff::PlayEffectBuff() {
  const bool is_on_building = TargetBehavior->IsBuilding() && PrefabEffectOnBuilding;
  const Template<EffectBase>& effect = is_on_building ? PrefabEffectOnBuilding : PrefabEffectBuff;
  if (m_cur_effect || !effect) return;
  const auto show = [buff = PooledRef<Buff>(this), original = effect.Original(), root = Ref(EffectRoot())] {
    EffectBase* created = EffectManager::CreateEffect(original, root.Get());
    if (buff) buff->m_cur_effect = created;  // `buff` is null if the buff has ended already
  };
  const bool ends_by_itself = effect.Get()->Duration > 0;
  if (ends_by_itself) {
    TargetBehavior->Run(ShowInTurn(*TargetBehavior, show));  // delays or skips the effect if many effects start now
  } else {
    // An effect without a duration must start at once. If it started after the buff's end, nothing would remove it.
    show();
  }
}

// Shows the seconds that the buff has left, above the target.
void Buff::ShowCountdown(float seconds) {
  if (!m_cur_effect_countdown && PrefabEffectCountdown) {
    const Vec2 body = TargetBehavior->BodyRect;
    m_cur_effect_countdown = EffectManager::CreateEffect(PrefabEffectCountdown, &TargetBehavior->Object(),
                                                         TargetAvatar ? Vec3{0, body.y} : Vec3{body.x / 2, 400});
  }
  if (m_cur_effect_countdown) m_cur_effect_countdown->UpdateNums(seconds);
}

// Removes the buff's effects. An effect that has a duration may continue to its end, unless also_timed is set.
void Buff::ClearEffects(bool also_timed) {
  const Ref<EffectBase> effect = std::exchange(m_cur_effect, nullptr);
  if (effect && (also_timed || effect->Duration <= 0)) effect->RemoveEffect();
  if (const Ref<EffectBase> countdown = std::exchange(m_cur_effect_countdown, nullptr)) countdown->RemoveEffect();
}

// If the buff has not ended yet, its target is being destroyed, too.
void Buff::Destroyed() {
  if (!MyData || HasEnded()) return;
  m_cur_buff_step = BuffStep::Destroy;
  ClearEffects(/*also_timed=*/false);
  TargetRef& held = m_applied.OutOfControl;  // the object that cannot act because of this buff
  if (held && !held->IsDying()) held->ReleaseOutOfControl();
  OnBuffDestroy(*this);
}
