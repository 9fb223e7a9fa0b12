#include "scene/skills/FightSkill.h"

#include <algorithm>
#include <cmath>

#include "app/network/CommonNetwork.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "battle/Raid.h"
#include "data/LocalDataManager.h"
#include "data/rows/SkillRows.h"
#include "model/buildings/BuildingInst.h"
#include "scene/ai/FighterKinds.h"
#include "scene/avatars/Avatar.h"
#include "scene/buffs/BuffManager.h"
#include "scene/effects/EffectBase.h"
#include "scene/skills/Bullet.h"
#include "scene/skills/BulletManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(FightSkill)

FightSkill* Common::CreateSkillObj(GameBehaviour& owner, AvatarType atype, const SkillData& row, FightSkill* parent) {
  const SceneObject* prefab =
      CommonNetwork::LoadResource(ResourceType::Skill, std::string(atype.Name()) + "/" + row.PrefabName);
  SceneObject* object = prefab && prefab->Get<FightSkill>() ? CreateFrom(prefab, &owner.Object()) : nullptr;
  FightSkill* skill = object ? object->Get<FightSkill>() : nullptr;
  if (skill) skill->Create(owner, row, parent);
  return skill;
}

// Prepares the skill for its owner. The skill of a building has the building's grade, and a child skill has that of its
// parent.
void FightSkill::Create(GameBehaviour& owner, const SkillData& row, FightSkill* parent_skill) {
  Owner = &owner;
  OwnerAvatar = owner.AsAvatar();
  OwnerBuilding = owner.IsBuilding() ? static_cast<Building*>(&owner) : nullptr;
  MyData = &row;
  // The projectiles of a hero outside the field appear at the place that his skill is aimed at.
  SelectTarget = owner.IsHero() && BattleManager::Instance && !BattleManager::Instance->ShowHero;
  if (parent_skill) Object().SetParent(&parent_skill->Object());

  CopyValues(row);
  m_cur_grade = parent_skill ? parent_skill->m_cur_grade : OwnerGrade();
  GrowByGrade();
  DefaultChance = ActionChance;  // ResetForNewLife restores it
  if (BattleManager::Instance) PrepareForBattle();
  CreateChildren();
}

// Copies values of the table row. Some of them change later: see GrowByGrade.
void FightSkill::CopyValues(const SkillData& row) {
  constexpr int ExplodesAtTargetOnly = 2;  // an ExplosionType
  SkillID = row.ID;
  Power = row.Power;
  Damage = row.Damage;
  MaxTotalDamage = row.MaxTotalDamage;
  ActionChance = row.ActionChance;
  Cost = row.Cost;
  CooldownTime = row.CooldownTime;
  FlytDistanceMax = row.FlytDistanceMax;
  TargetTypes = row.TargetType;
  AvatarTypes = row.AvatarType;
  // Skills that work on the spot, such as a healing dance, are treated like explosions.
  Explosion = row.ExplosionType > 0 || row.FlytDistanceMax <= 0;
  CollideTarget = row.ExplosionType != ExplodesAtTargetOnly && !row.ThroughBlock && !row.IsTimer;
}

int FightSkill::OwnerGrade() const {
  if (const AvatarInst* record = OwnerAvatar ? OwnerAvatar->MyInst() : nullptr) return record->GetSkillGrade(SkillID);
  return OwnerBuilding && OwnerBuilding->MyInst ? OwnerBuilding->MyInst->Grade : 1;
}

// Increases some of the skill's values for each grade above the first.
void FightSkill::GrowByGrade() {
  const SkillData* growth = m_cur_grade > 1 ? DataBank().GetSkillGradeGrowthData(SkillID) : nullptr;
  if (!growth) return;
  const auto grades = static_cast<float>(m_cur_grade - 1);
  Power *= std::pow(1 + growth->Power, grades);
  Damage += growth->Damage * grades;
  ActionChance += growth->ActionChance * grades;
  MaxTotalDamage += growth->MaxTotalDamage * grades;
}

// Collects the rows of the skill's buffs, and loads templates ahead of the skill's first use.
void FightSkill::PrepareForBattle() {
  for (const auto* effect : {&PrefabEffectFire, &PrefabEffectExplosion, &PrefabEffectBullet, &PrefabEffectHit}) {
    effect->Original();  // loads the template
  }
  BulletManager::CacheInPool(PrefabBullet.Original());
  for (const int id : MyData->BuffIDs()) {
    const BuffData* buff = id > 0 ? DataBank().GetBuffData(id) : nullptr;
    if (!buff) continue;
    m_buff_data_list.push_back(buff);
    BuffManager::CacheInPool(*buff);
  }
}

// Creates the child skills. They are used automatically, either right after this skill or in place of it.
void FightSkill::CreateChildren() {
  const auto* rows = DataBank().GetSkillListByParent(SkillID);
  if (!rows) return;
  // Skill templates are in the folders Building, Hero and Warrior. All avatars except heroes use Warrior.
  const bool has_own_folder = OwnerBuilding || Owner->IsHero();
  const AvatarType template_folder = has_own_folder ? Owner->MyAvatarType() : AvatarType(AvatarType::Warrior);
  for (const SkillData* row : *rows) {
    FightSkill* child = Common::CreateSkillObj(*Owner, template_folder, *row, this);
    if (child) m_child_skill_list.push_back(child);
  }
}

void FightSkill::Destroyed() {
  if (!Owner) return;
  m_child_skill_list.clear();  // otherwise FinishUsingSkill would start the child skills
  FinishUsingSkill();
  ClearBullet();
}

// --- beginning to use the skill ---

// Begins to use the skill. Step shoots the projectiles later.
bool FightSkill::UseSkill(GameBehaviour* target, bool only_disp, bool in_a_row) {
  if (m_cooling_time > 0) return false;
  m_continues_series = in_a_row;
  if (!in_a_row) m_cur_action_idx = 0;  // a new series begins with the first animation
  const bool is_replaceable = in_a_row && MyData->MyType() == SkillType::NormalAttack;
  const bool is_replaced = is_replaceable && UseTriggeredChildren(target, only_disp);
  if (is_replaced) return false;  // child skills are used in place of this attack

  BeginUse(target, only_disp);
  m_effect_prepare = PlayEffectFire(PrefabEffectPrepare, AudioOnPrepare);
  PlayFireAnimation();
  if (!only_disp) AttatchBuffs(*Owner, /*self=*/true);
  if (MyData->OneTime) ActionChance = 0;  // with a chance of 0, warriors do not choose the skill again
  if (MyData->FullScreen) ShowBanner();
  if (OwnerAvatar) OwnerAvatar->OnSkillUse(*this, in_a_row);
  OnTheSkillUse(*this, in_a_row);  // raises the event
  LogUse(target);
  return true;
}

// Darkens the scenery, and shows a banner with the skill's name. FinishUsingSkill ends both.
void FightSkill::ShowBanner() {
  if (!WorldManager::Instance || m_has_banner) return;
  m_has_banner = true;
  WorldManager::Instance->StartFullScreenSkillEffect(this);
}

void FightSkill::LogUse(const GameBehaviour* target) const {
  const ActionType action = OwnerAvatar ? ActionType::UseSkill : ActionType::BuildngUseSkill;
  const int target_id = target ? target->GameBehaviorID : 0;
  BattleInfo::Instance().AddPlayerAction(action, Owner->Team, Owner->InstID, Owner->GameBehaviorID, SkillID, target_id,
                                         {});
}

bool FightSkill::UseSkill(Vec2 pos, bool only_disp, bool in_a_row) {
  if (!UseSkill(nullptr, only_disp, in_a_row)) return false;
  m_cur_target_pos = pos;
  if (m_effect_prepare && SelectTarget) m_effect_prepare->Object().Position = FireEffectPosition();
  return true;
}

// Begins a use of the skill, and starts the cool-down. With `only_disp`, the skill is only shown and hits nothing.
void FightSkill::BeginUse(GameBehaviour* target, bool only_disp) {
  m_cur_use_step = UseStep::Start;
  m_cur_shooting_step = ShootingStep::None;
  m_only_disp = only_disp;
  m_cur_target = target;
  m_cur_target_pos = {};
  m_last_hit_target = nullptr;
  m_hit_effects.clear();
  m_power_plus = m_damage_plus = m_using_time = 0;
  m_shots_fired = 0;
  m_cooling_time = CooldownTime;
}

// Uses the child skills that replace the present attack of a series. Returns false if there are none.
bool FightSkill::UseTriggeredChildren(GameBehaviour* target, bool only_disp) {
  bool is_triggered = false;
  for (const Ref<FightSkill>& child : m_child_skill_list) {
    if (!child || child->MyData->TrigeRows != static_cast<int>(m_cur_action_idx) + 1) continue;
    child->UseSkill(target, only_disp, /*in_a_row=*/true);
    is_triggered = true;
  }
  return is_triggered;
}

// Randomly decides whether to use the skill on the owner's target. After some failed attempts, chance no longer
// matters.
bool FightSkill::ActionChangeUseSkill() {
  if (ActionChance <= 0) return false;
  GameBehaviour* target = Owner->CurTarget.Get();
  // Warriors do not use their special skills against buildings.
  const bool is_special_attack_of_warrior = Owner->MyAvatarType() == AvatarType::Warrior &&
                                            MyData->MyType() == SkillType::External && TargetTypes == TargetType::Enemy;
  if (is_special_attack_of_warrior && target && target->IsBuilding()) return false;

  const float failures_allowed = 1 / ActionChance;
  const bool must_succeed = failures_allowed <= static_cast<float>(m_failed_attempts);
  const bool is_used = (must_succeed || RollChance()) && UseSkill(target, m_only_disp);
  m_failed_attempts = is_used ? 0 : m_failed_attempts + 1;
  return is_used;
}

// Returns true with a probability of ActionChance.
bool FightSkill::RollChance() {
  const CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  const std::int64_t seed = Owner->GameBehaviorID + std::int64_t{SkillID} * 100 + ++Owner->TrySkillCount +
                            (combat ? std::int64_t{combat->ID} * 10 : 0);
  return Random(seed).Value() <= ActionChance;
}

// --- while the skill is in use ---

// Called in each frame: counts down the cool-down, and continues the present use of the skill.
void FightSkill::Step(float seconds) {
  const bool is_in_use = m_cur_use_step != UseStep::None;
  if (m_cooling_time <= 0 && !is_in_use) return;
  if (BattleManager::Instance && BattleManager::Instance->CurBattleStage() == BattleStage::Pause) return;
  if (m_cooling_time > 0) m_cooling_time -= seconds;
  if (is_in_use) StepUse(seconds);
}

// Shoots the projectiles when they are due, and then ends the use of the skill.
void FightSkill::StepUse(float seconds) {
  m_using_time += seconds;
  if (m_cur_use_step == UseStep::Start) {
    if (m_using_time >= MyData->ShootDelay) TryShootBullet(/*first_bullet=*/true);
    return;
  }
  StepShooting(seconds);
  if (m_cur_use_step != UseStep::None && IsUseOver()) FinishUsingSkill();
}

// Shoots the projectiles one by one. Each shot has two steps: first its effects are shown, then the projectile appears.
void FightSkill::StepShooting(float seconds) {
  if (m_cur_shooting_step == ShootingStep::FinishShooting) return;
  m_until_next_step -= seconds;
  if (m_until_next_step > 0) return;
  const bool is_next_shot_due = m_cur_shooting_step == ShootingStep::WaitShooting;
  if (is_next_shot_due) {
    TryShootBullet(/*first_bullet=*/false);  // shows the effects; the projectile appears in the next frame
  } else {
    CreateBulletAfterFire();  // lets the projectile appear
  }
}

// Returns whether the present use of the skill is over. Usually, it is over when the animation has ended and all
// projectiles are shot.
bool FightSkill::IsUseOver() {
  const bool is_animated = !m_cur_action_anim_name.empty() && Owner->IsAnimationPlaying(m_cur_action_anim_name);
  if (is_animated && !ActionAnimLooping) return false;  // a looping animation would never end
  const SkillData& row = *MyData;
  const bool has_one_shot = row.BulletCount <= 1;
  if (has_one_shot) {
    const bool is_beam = row.LockTarget;  // the use of a beam continues while it can stay on its target
    return m_cur_shooting_step == ShootingStep::FinishShooting && !(is_beam && TryHoldTarget());
  }
  const float seconds_for_all_shots =
      row.ShootDelay + (row.BulletDelay + row.BulletInterval) * static_cast<float>(row.BulletCount);
  return m_using_time >= seconds_for_all_shots;
}

// Returns whether a beam can stay on its target. May also turn the caster around, so that he faces the target.
bool FightSkill::TryHoldTarget() {
  if (!m_cur_target || m_cur_target->CurHP() <= 0) return false;
  const Avatar* unit = m_cur_target->AsAvatar();
  const bool is_building = !unit;
  if (is_building) return true;
  // This filter accepts the unit whether it flies or is on the ground.
  const UnitFilter filter{.AvatarTypes = AvatarTypes, .OnGround = !unit->IsFlying(), .OnAir = unit->IsFlying()};
  const UnitRange range{.Max = Owner->ShootDistance, .Min = Owner->ShootRangeMin};
  if (!BattleManager::CheckTargetAvalible(*unit, Owner->CurPos(), Owner->TargetTeam(), filter, range)) return false;
  const bool is_enemy_side_left = Owner->Team == DefendingTeam;
  const bool faces_enemy_side = Owner->CurFaceToLeft == is_enemy_side_left;
  const bool must_turn = OwnerAvatar && faces_enemy_side && BattleManager::CheckTargetIsBack(*OwnerAvatar, *unit);
  if (must_turn) Owner->FaceTo(!Owner->CurFaceToLeft);
  return true;
}

// Returns false if the owner can no longer shoot, for example because a warrior was stunned during his attack.
bool FightSkill::CanShootBullet() const {
  const bool is_attack = MyData->MyType() == SkillType::NormalAttack || MyData->MyType() == SkillType::External;
  const bool can_be_interrupted = OwnerAvatar && !Owner->IsHero() && is_attack && !m_only_disp;
  if (!can_be_interrupted) return true;
  if (!OwnerAvatar->CurLiveStateMachine.IsIn(NormalState)) return false;  // for example, the warrior is stunned
  // Balloons (QiQiu) need not be in AttackState, because they attack while they fly on.
  return OwnerAvatar->CurActStateMachine.IsIn(AttackState) ||
         dynamic_cast<const AvatarAIFighterQiQiu*>(OwnerAvatar->CurAIFighter()) != nullptr;
}

// Plays the effects of a shot. StepShooting then creates the projectile: the first after BulletDelay, later ones in the
// next frame.
void FightSkill::TryShootBullet(bool first_bullet) {
  if (!CanShootBullet()) return FinishUsingSkill();
  if (first_bullet) {
    m_cur_use_step = UseStep::ShootBullet;
    m_until_next_step = MyData->BulletDelay;
  }
  m_cur_shooting_step = ShootingStep::StartShooting;
  RemoveEffectPrepare();
  PlayEffectFire(PrefabEffectFire, AudioOnFire);
  PlaySkyEffect();
}

// Creates the projectile of the present shot, and schedules the next shot if there is one.
void FightSkill::CreateBulletAfterFire() {
  m_cur_shooting_step = ShootingStep::FinishShooting;
  if (!PrefabBullet || m_only_disp || !CurrentField()) return;
  if (Bullet* bullet = BulletManager::CreateBullet(PrefabBullet.Original(), BulletStart(), *this, CurTarget())) {
    m_cur_bullet_list.push_back(bullet);
  }
  if (!Explosion) ShakeCamera();  // an explosion shakes the camera later
  ++m_shots_fired;
  const bool is_another_planned = m_shots_fired < MyData->BulletCount;
  if (is_another_planned) {
    m_cur_shooting_step = ShootingStep::WaitShooting;
    m_until_next_step = MyData->BulletInterval;
  }
}

// Where the next projectile starts. Some skills scatter their projectiles up and down a little.
Vec2 FightSkill::BulletStart() const {
  if (SelectTarget) return m_cur_target_pos;
  Vec2 start = PositionOf(FlytDistanceMax > 0 ? FindShootPoint() : nullptr);
  if (const int spread = MyData->RandomRange; spread > 0 && MyData->ChildAvatarID <= 0) {
    start.y += static_cast<float>(Random(Owner->TrySkillCount + m_shots_fired).Next(-spread, spread));
  }
  return start;
}

// Ends this use of the skill. `another_follows` is true if the owner uses the next skill at once.
void FightSkill::FinishUsingSkill(bool another_follows) {
  constexpr float SecondsOfFade = 1;
  if (m_cur_use_step == UseStep::None) return;
  m_cur_use_step = UseStep::None;
  StopFireAnimation();
  RemoveEffectPrepare();
  const bool is_beam = MyData->LockTarget;
  if (is_beam) ClearBullet();  // a beam ends together with the skill; other projectiles fly on
  // Ends what ShowBanner has started: closes the banner with the skill's name, and lets the scenery become light again.
  const bool had_banner = std::exchange(m_has_banner, false);
  if (had_banner && WorldManager::Instance) WorldManager::Instance->FinishFullScreenSkillEffect(this, SecondsOfFade);

  // Only special skills (External) start their child skills when they end.
  const bool children_follow = MyData->MyType() == SkillType::External && !m_child_skill_list.empty();
  const bool any_follows = children_follow || another_follows;
  if (OwnerAvatar && !Owner->IsDying()) OwnerAvatar->OnSkillUseFinished(*this, any_follows);
  OnTheSkillFinished(*this, any_follows);
  if (!children_follow) return;
  for (const Ref<FightSkill>& child : m_child_skill_list) {
    if (child) child->UseSkill(CurTarget(), m_only_disp, /*in_a_row=*/true);
  }
}

// Removes the projectiles and hit effects of this skill and of its child skills.
void FightSkill::ClearBullet() {
  for (const Ref<FightSkill>& child : m_child_skill_list) {
    if (child) child->ClearBullet();
  }
  for (const Ref<Bullet>& bullet : std::exchange(m_cur_bullet_list, {})) {
    if (bullet) bullet->RemoveBullet();
  }
  for (const Ref<EffectBase>& effect : std::exchange(m_hit_effects, {})) {
    if (effect) effect->RemoveEffect();
  }
}

void FightSkill::OnBulletInstRemoved(const Bullet& bullet) {
  std::erase_if(m_cur_bullet_list, [&bullet](const Ref<Bullet>& each) { return each.Get() == &bullet; });
}

// --- hits ---

float FightSkill::OwnerAttack() const { return MyData->AttType == 0 ? Owner->CurAttPhysx : Owner->CurAttMagic; }

float FightSkill::TotalDamage() const {
  const float total = OwnerAttack() * (Power + m_power_plus) + Damage + m_damage_plus;
  return MaxTotalDamage > 0 ? std::min(total, MaxTotalDamage) : total;
}

void FightSkill::DamageTarget(GameBehaviour& target) {
  if (MyData->NoDamage) return;
  target.TakeDamage(TotalDamage(), MyData->AttType, Owner, this, /*is_reflect=*/false);
  TryTickPlus();
}

// A beam becomes stronger with each tick that it holds its target.
void FightSkill::TryTickPlus() {
  if (MyData->Lifetime <= 0 || !MyData->LockTarget) return;
  m_power_plus += std::max(MyData->PowerPlus, 0.0f);
  m_damage_plus += std::max(MyData->DamagePlus, 0.0f);
}

// Gives a friend the skill's buffs for friends, or an enemy the buffs for enemies. If `self` is true, the target is the
// caster, who gets the buffs for casters.
void FightSkill::AttatchBuffs(GameBehaviour& target, bool self) {
  if (target.CurHP() <= 0) return;
  TargetType relation = target.Team == Owner->Team ? TargetType::Friend : TargetType::Enemy;
  if (self) relation = TargetType::MySelf;
  bool is_any_added = false;
  for (const BuffData* buff : m_buff_data_list) {
    const bool is_for_relation = (buff->TargetType & relation) != 0;
    const bool is_for_avatar_type = (target.MyAvatarType() & ~buff->AvatarType) == 0;  // buff->AvatarType has its bit
    if (!is_for_relation || !is_for_avatar_type) continue;
    target.AddBuff(*buff, this, relation);
    is_any_added = true;
  }
  if (is_any_added) PlaySound(AudioClipOnBuff);
}
