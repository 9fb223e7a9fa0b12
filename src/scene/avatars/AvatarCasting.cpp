#include <algorithm>

#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/EquipRows.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/outfit/Horse.h"
#include "scene/skills/FightSkill.h"

// The skills of an avatar, and when it uses them.

namespace {

bool KeepsBusy(const FightSkill& skill) {
  return skill.MyData->MyType() == SkillType::NormalAttack || skill.MyData->MyType() == SkillType::External;
}

// Whether a hero has this skill in battle only if his tribe uses a certain formation.
bool IsForOneFormation(int skill_id) {
  const SkillData* row = skill_id > 0 ? DataBank().GetSkillData(skill_id) : nullptr;
  return row && row->MyType() == SkillType::External && !row->RageMode;
}

// Returns the ID of the special skill that a hero has in the present formation of the tribe, or 0 if he has none.
// Without a tribe, the first formation counts.
int SkillOfFormation(const AvatarInst& hero, const TribeInst* tribe) {
  const auto formation = static_cast<std::size_t>(tribe ? tribe->CurFormationID : 0);
  return formation < hero.CurSkillIDs.size() ? hero.CurSkillIDs[formation] : 0;
}

// Returns an enemy unit within reach in front of the fighter, or null if there is none or he faces backwards.
GameBehaviour* FindEnemyAhead(const Avatar& fighter) {
  const bool faces_enemy = fighter.CurFaceToLeft == (fighter.Team == DefendingTeam);
  if (!faces_enemy) return nullptr;
  return BattleManager::Instance->FindNearestTarget(fighter, /*only_front=*/true, fighter.CurEdgeFrontPos(),
                                                    fighter.ShootDistance, /*include_building=*/false);
}

}  // namespace

// --- the list of skills ---

// Prepares the skills for a new life of the avatar. Creates them again only if its record, its skills or its team has
// changed.
void Avatar::UpdateSkills() {
  CurUsingSkillList.clear();
  const AvatarInst* inst = MyInst();
  if (!inst) return;
  const SkillSource& source = m_skill_source;
  const bool is_up_to_date = source.InstID == InstID && source.Team == Team && source.SkillIDs == inst->CurSkillIDs;
  if (!is_up_to_date) return BuildSkills(*inst);
  m_skills.ForEach([](FightSkill& each) { each.ResetForNewLife(); });
}

// Creates the avatar's skills and its horse's skill.
void Avatar::BuildSkills(const AvatarInst& inst) {
  m_skill_source = {InstID, Team, inst.CurSkillIDs};  // so that UpdateSkills notices changes
  m_skills.RemoveAll();
  if (m_cur_horse && m_cur_horse->MyData()) InitialSkillObject(m_cur_horse->MyData()->SkillID);

  // In battle, the tribe's formation decides which special skill the hero has.
  const bool is_hero_in_battle = IsHero() && BattleManager::Instance;
  const TribeInst* tribe = is_hero_in_battle ? inst.GetOwnerTribeInst() : nullptr;
  const int skill_of_formation = SkillOfFormation(inst, tribe);
  const bool is_off_the_field = is_hero_in_battle && !BattleManager::Instance->ShowHero;
  if (is_off_the_field) {  // in this battle, heroes stand outside the screen and only cast skills
    InitialSkillObject(skill_of_formation);
    NoDamageSkill = false;  // with true, he could not hit flying units (CanHitAir)
    return;
  }
  NoDamageSkill = true;  // until a skill that deals damage is found
  for (const int id : inst.CurSkillIDs) {
    const bool is_for_other_formation = tribe && id != skill_of_formation && IsForOneFormation(id);
    if (is_for_other_formation) continue;
    const FightSkill* skill = InitialSkillObject(id);
    if (skill && !skill->MyData->NoDamage) NoDamageSkill = false;
  }
}

// Creates one skill. Returns null for an unknown ID, if only the other team has this skill, or if its template is
// missing.
FightSkill* Avatar::InitialSkillObject(int skill_id) {
  const SkillData* row = skill_id > 0 ? DataBank().GetSkillData(skill_id) : nullptr;
  if (!row) return nullptr;
  // OnlyTeam is 0 for both teams, or else the number of the team plus 1.
  const bool is_for_this_team = row->OnlyTeam == 0 || row->OnlyTeam == Team + 1;
  if (!is_for_this_team) return nullptr;
  FightSkill* skill =
      Common::CreateSkillObj(*this, IsHero() ? AvatarType::Hero : AvatarType::Warrior, *row, /*parent=*/nullptr);
  if (!skill) {
    LogLine("Create Skill Obj Failed");
    return nullptr;
  }
  m_skills.Add(*skill, *row);
  const bool is_normal_attack = row->MyType() == SkillType::NormalAttack;
  if (is_normal_attack && !AudioOnClick) AudioOnClick = skill->AudioOnFire;
  return skill;
}

// Adds a skill that the avatar has just got.
void Avatar::AddSkillAndLog(int skill_id, std::string_view success_text, std::string_view error_text) {
  const FightSkill* skill = InitialSkillObject(skill_id);
  if (!skill) return;
  if (skill->OwnerAvatar == this) {
    Log::Write(LogLevel::Log, success_text);
  } else {
    Log::Write(LogLevel::Error, error_text);
  }
}

void Avatar::RemoveSkillByID(int skill_id) {
  if (const SkillData* row = DataBank().GetSkillData(skill_id)) m_skills.Remove(*row);
}

FightSkill* Avatar::CurNormalSkill() const {
  const SkillList& list = IsInRage() && !m_skills.Rage.Normal.empty() ? m_skills.Rage.Normal : m_skills.Calm.Normal;
  return list.empty() ? nullptr : list.back().Get();
}

const SkillList& Avatar::CurSkillList() const {
  return IsInRage() && !m_skills.Rage.External.empty() ? m_skills.Rage.External : m_skills.Calm.External;
}

void Avatar::UseInternalSkills() {
  if (!BattleManager::Instance || OnlyForDisp) return;
  UseSkillsOn(*this, m_skills.Internal);
  UseSkillsOn(*this, GetLeaderSkillList(IsInRage()));
}

void Avatar::StopCurSkills(bool include_internal) {
  if (FightSkill* normal = CurNormalSkill()) normal->FinishUsingSkill();
  FinishSkills(CurUsingSkillList);
  if (!include_internal) return;
  FinishSkills(m_skills.Internal);
  FinishSkills(GetLeaderSkillList(IsInRage()));
}

void Avatar::ClearAllBullets() {
  m_skills.ForEach([](FightSkill& each) { each.ClearBullet(); });
}

void Avatar::BoostSkillChance(bool boost, float plus_rate) {
  for (const Ref<FightSkill>& each : CurSkillList()) {
    if (each) each->ActionChance = boost ? std::min(each->DefaultChance + plus_rate, 1.0f) : each->DefaultChance;
  }
}

// --- automatic attacks ---

// If the next attack is due, tries to use a special skill. If none is used, uses the normal attack.
void Avatar::TryAutoAttack(bool only_normal) {
  // In HardState, a buff has interrupted the avatar.
  if (IsDead() || CurLiveStateMachine.IsIn(HiddenState) || CurActStateMachine.IsIn(HardState)) return;
  GameBehaviour* target = CurTarget.Get();
  // A hero without a target can still help his friends with a skill.
  const bool can_attack = IsAttackDue() && (IsHero() || (target && target->CurHP() > 0));
  if (can_attack) {
    const bool may_use_skill = !only_normal && (!target || target->AsAvatar());  // no special skills against buildings
    bool has_attacked = may_use_skill && AutoUseSkill();
    if (!has_attacked) has_attacked = target && CurUsingSkillList.empty() && CastNormalSkill();
    if (has_attacked) {
      CurAutoTickTime = 0;  // seconds since the last attack
      return;
    }
  }
  if (!IsAnimationPlaying()) PlayAnimation("Idle");
}

bool Avatar::IsAttackDue() const {
  const bool is_replay = BattleManager::Instance && BattleManager::Instance->IsReplay();
  // CurAttSpeed counts attacks per minute
  return !is_replay && CurUsingSkillList.empty() && CurAutoTickTime >= 60 / CurAttSpeed;
}

bool Avatar::IsReady(const FightSkill& skill) const { return m_cur_mp >= skill.Cost && skill.CooldownFinished(); }

// Tries to use a special skill. Returns whether the avatar has attacked with it. The special skills of heroes do not
// count as attacks.
bool Avatar::AutoUseSkill() {
  if (CurSkillList().empty() || !CurLiveStateMachine.IsIn(NormalState)) return false;
  if (IsHero()) {
    const BattleManager* battle = BattleManager::Instance.Get();
    const bool is_automatic = Team == DefendingTeam || !battle || battle->AutoBattleHero();
    if (is_automatic) UseNextHeroSkill();
    return false;
  }
  if (CurTarget && !CurTarget->AsAvatar()) return false;  // no special skills against buildings
  for (const Ref<FightSkill>& each : CurSkillList()) {
    const bool can_use = each && IsReady(*each) && each->ActionChance > 0;
    const bool is_used = can_use && each->ActionChangeUseSkill();
    if (is_used) return true;
  }
  return false;
}

int Avatar::NextAutoSkillIdx() const {
  const int count = static_cast<int>(CurSkillList().size());
  const int next = m_last_use_skill_idx + 1;
  if (next >= count) return 0;
  return next < 0 ? count - 1 : next;
}

// Lets the hero use the next of his special skills, if it is ready. Skills that deal no damage are used on friends.
void Avatar::UseNextHeroSkill() {
  const int index = NextAutoSkillIdx();
  FightSkill* skill = CurSkillList()[static_cast<std::size_t>(index)].Get();
  if (!CurUsingSkillList.empty() || !skill || !IsReady(*skill)) return;
  const bool is_for_friends = skill->MyData->NoDamage;
  GameBehaviour* target = is_for_friends ? FindFriendToHelp() : CurTarget.Get();
  if (target) {
    m_last_use_skill_idx = index;
    skill->UseSkill(target);
  } else if (is_for_friends) {
    --m_last_use_skill_idx;  // cannot help a friend now: makes way for another skill
  }
}

// Returns an ally on whom this hero can cast a helpful skill, such as healing, or null.
GameBehaviour* Avatar::FindFriendToHelp() const {
  constexpr float Reach = 500;
  const GameBehaviour* enemy = CurTarget.Get();
  const bool is_engaged = enemy && !enemy->IsBuilding() && FarFromHere(enemy->CurEdgeFrontPos()) <= ShootDistance;
  if (is_engaged || !BattleManager::Instance) return nullptr;
  const std::vector<Avatar*> friends = BattleManager::Instance->FindAvatarListByRange(
      m_cur_pos, Team, {.AvatarTypes = AvatarType::Warrior | AvatarType::Boss, .OnAir = true}, {.Max = Reach}, 1);
  return friends.empty() ? nullptr : friends.front();
}

// --- skills on command ---

bool Avatar::MayCast() const { return IsHero() || CurLiveStateMachine.IsIn(NormalState); }

bool Avatar::CastNormalSkill() {
  FightSkill* skill = CurNormalSkill();
  if (!skill || !MayCast() || (BattleManager::Instance && m_cur_mp < skill->Cost)) return false;
  bool in_a_row = false;
  return TryCoverCurUsingSkill(*skill, in_a_row) && skill->UseSkill(CurTarget.Get(), OnlyForDisp, in_a_row);
}

// Casts the skill now, or adds it to the queue if it cannot replace the skill in use yet. Returns false if neither is
// possible. With only_disp, the skill hits nothing.
bool Avatar::CastSkill(int skill_id, float tar_posx, bool only_disp) {
  Log::WritePlain(LogLevel::Log, FormatText("skill_id: {0}", skill_id));
  const QueuedCast cast{.SkillID = skill_id, .PosX = tar_posx};
  FightSkill* skill = MayCast() ? FindAvailableSkillByID(skill_id) : nullptr;
  if (!skill) return false;
  if (only_disp || !BattleManager::Instance) return ExecuteCast(cast, *skill, only_disp);
  if (!HasCooledDown(*skill)) return false;
  if (m_queued_casts.empty() && CanStartNow(*skill)) return ExecuteCast(cast, *skill, /*only_disp=*/false);
  const bool is_queued = std::ranges::find(m_queued_casts, skill_id, &QueuedCast::SkillID) != m_queued_casts.end();
  if (!is_queued) m_queued_casts.push_back(cast);
  return true;
}

// Casts the first skill of the queue as soon as it can replace the skill in use. Drops it if it cannot be cast any
// more.
void Avatar::ExecuteQueuedCast() {
  const QueuedCast next = m_queued_casts.front();
  FightSkill* skill = !IsDead() && MayCast() ? FindAvailableSkillByID(next.SkillID) : nullptr;
  const bool is_available = skill && HasCooledDown(*skill);
  if (is_available && !CanStartNow(*skill)) return;
  m_queued_casts.erase(m_queued_casts.begin());
  if (is_available) ExecuteCast(next, *skill, /*only_disp=*/false);
}

bool Avatar::ExecuteCast(const QueuedCast& cast, FightSkill& skill, bool only_disp) {
  bool in_a_row = false;
  if (!TryCoverCurUsingSkill(skill, in_a_row)) return false;
  if (IsNormalAttack(skill)) CurAutoTickTime = 0;
  if (skill.SelectTarget) return skill.UseSkill(Vec2{cast.PosX, 0}, only_disp, in_a_row);
  return skill.UseSkill(CurTarget ? CurTarget.Get() : FindTargetFor(skill), only_disp, in_a_row);
}

// Whether the skill is the normal attack of an avatar in battle.
bool Avatar::IsNormalAttack(const FightSkill& skill) const {
  return &skill == CurNormalSkill() && BattleManager::Instance && !OnlyForDisp;
}

// Whether enough time has passed for the next use of the skill. CurAttSpeed counts normal attacks per minute.
bool Avatar::HasCooledDown(const FightSkill& skill) const {
  return IsNormalAttack(skill) ? CurAutoTickTime >= 60 / CurAttSpeed : skill.CooldownFinished();
}

bool Avatar::CanStartNow(const FightSkill& skill) const {
  return IsNormalAttack(skill) ? CurUsingSkillList.empty() : CanCoverCurUsingSkill(skill);
}

bool Avatar::CastSkillByReplay(int skill_id, GameBehaviour* target) {
  FightSkill* skill = CurLiveStateMachine.IsIn(NormalState) ? FindAvailableSkillByID(skill_id) : nullptr;
  bool in_a_row = false;
  return skill && TryCoverCurUsingSkill(*skill, in_a_row) && skill->UseSkill(target, false, in_a_row);
}

// Returns null if the avatar does not have the skill at the moment. In battles, but not in replays, a special skill
// also needs enough mana.
FightSkill* Avatar::FindAvailableSkillByID(int skill_id) const {
  FightSkill* normal = CurNormalSkill();
  if (normal && normal->SkillID == skill_id) return normal;
  const bool needs_no_mana = !BattleManager::Instance || BattleManager::Instance->IsReplay();
  for (const Ref<FightSkill>& each : CurSkillList()) {
    if (each && each->SkillID == skill_id && (needs_no_mana || m_cur_mp >= each->Cost)) return each.Get();
  }
  return nullptr;
}

// Chooses a target in battle for a skill of an avatar that has no CurTarget, or returns null.
GameBehaviour* Avatar::FindTargetFor(const FightSkill& skill) const {
  constexpr int MaxCandidates = 100;
  const TargetSortType order = skill.MyData->MySortType();  // which targets come first, such as the weakest
  if (!BattleManager::Instance || OnlyForDisp) return nullptr;
  if (order == TargetSortType::None) {
    const bool is_only_for_enemies = skill.TargetTypes == TargetType::Enemy;
    return is_only_for_enemies ? FindEnemyAhead(*this) : nullptr;
  }
  const bool affects_area = skill.Explosion;
  if (affects_area) return nullptr;  // its explosion chooses the targets
  const int team = skill.TargetTypes & TargetType::Enemy ? TargetTeam() : Team;
  // Only avatars with a long-range weapon can choose a flying unit.
  const std::vector<Avatar*> found = BattleManager::Instance->FindAvatarListByRange(
      m_cur_pos, team, {.AvatarTypes = skill.AvatarTypes, .OnAir = LongShot()}, {.Max = skill.FlytDistanceMax},
      MaxCandidates);
  std::vector<GameBehaviour*> candidates(found.begin(), found.end());
  if (candidates.size() > 1) BattleManager::TrySortTargets(order, candidates);
  return candidates.empty() ? nullptr : candidates.front();
}

// Whether the new skill may replace the skill in use.
bool Avatar::CanCoverCurUsingSkill(const FightSkill& skill) const {
  const FightSkill* running = m_newest_skill.Get();
  if (!running) return true;
  const bool has_shot = running->CurUseStep() == FightSkill::UseStep::ShootBullet &&
                        running->CurShootingStep() == FightSkill::ShootingStep::FinishShooting;
  const bool is_same = running->SkillID == skill.SkillID;
  return has_shot && (is_same || skill.MyData->ActionWeight > running->MyData->ActionWeight);
}

// Ends the skill in use, so that the new skill can begin. Returns false if the new skill may not replace it. Sets
// `in_a_row` if both are the same skill.
bool Avatar::TryCoverCurUsingSkill(const FightSkill& skill, bool& in_a_row) {
  in_a_row = false;
  if (!CanCoverCurUsingSkill(skill)) return false;
  FightSkill* running = m_newest_skill.Get();
  if (!running) return true;
  in_a_row = running->SkillID == skill.SkillID;
  running->FinishUsingSkill(/*another_follows=*/true);
  m_newest_skill = nullptr;
  return true;
}

// --- callbacks of the avatar's skills ---

// A skill has started. It may cost mana and keep the avatar busy.
void Avatar::OnSkillUse(FightSkill& skill, bool in_a_row) {
  if (skill.OwnerAvatar != this) return;
  if (BattleManager::Instance) UseMP(skill.Cost);
  if (!KeepsBusy(skill)) return;
  m_newest_skill = skill;
  const bool is_listed = std::ranges::count(CurUsingSkillList, &skill, &Ref<FightSkill>::Get) > 0;
  if (!is_listed) CurUsingSkillList.push_back(skill);
  if (!in_a_row && !IsDead() && !IsFightingByItself()) CurActStateMachine.ChangeState(ManualAttackState);
}

// A skill has ended. After an attack in ManualAttackState, the avatar walks on or stands, unless another skill follows
// at once.
void Avatar::OnSkillUseFinished(FightSkill& skill, bool another_follows) {
  if (skill.OwnerAvatar != this) return;
  std::erase_if(CurUsingSkillList, [&](const Ref<FightSkill>& each) { return each.Get() == &skill; });
  if (!KeepsBusy(skill)) return;
  if (m_newest_skill.Get() == &skill) m_newest_skill = nullptr;
  const bool is_attack_over = !another_follows && CurActStateMachine.IsIn(ManualAttackState);
  if (is_attack_over && !IsDead()) CurActStateMachine.RevertToPrevState();
}
