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

// Which skills an avatar has, and when it uses them.

namespace {

// Those that keep their owner busy.
bool IsAction(const FightSkill& skill) {
  return skill.MyData->MyType() == SkillType::NormalAttack || skill.MyData->MyType() == SkillType::External;
}

// Strikes and what comes with rage go along with each.
bool IsForOneFormation(int skill_id) {
  const SkillData* row = skill_id > 0 ? DataBank().GetSkillData(skill_id) : nullptr;
  return row && row->MyType() == SkillType::External && !row->RageMode;
}

// Whom a fighter would attack by himself, who may be in the air.
GameBehaviour* NextAhead(const Avatar& fighter) {
  if (fighter.CurFaceToLeft != (fighter.Team == DefendingTeam)) return nullptr;
  return BattleManager::Instance->FindNearestTarget(fighter, true, fighter.CurEdgeFrontPos(), fighter.ShootDistance,
                                                    false);
}

}  // namespace

// --- its skills ---

void Avatar::UpdateSkills() {
  CurUsingSkillList.clear();
  const AvatarInst* inst = MyInst();
  if (!inst) return;
  const SkillSource& built = m_skill_source;
  if (built.InstID != InstID || built.Team != Team || built.SkillIDs != inst->CurSkillIDs) return BuildSkills(*inst);
  m_skills.ForEach([](FightSkill& each) { each.Renew(); });
}

void Avatar::BuildSkills(const AvatarInst& inst) {
  m_skill_source = {InstID, Team, inst.CurSkillIDs};
  m_skills.RemoveAll();
  if (m_cur_horse && m_cur_horse->MyData()) InitialSkillObject(m_cur_horse->MyData()->SkillID);

  // A hero has one skill for each formation. Behind the lines it is all that he needs.
  const TribeInst* tribe = IsHero() && BattleManager::Instance ? inst.GetOwnerTribeInst() : nullptr;
  const auto formation = static_cast<std::size_t>(tribe ? tribe->CurFormationID : 0);
  const int skill_of_formation = formation < inst.CurSkillIDs.size() ? inst.CurSkillIDs[formation] : 0;
  if (IsHero() && BattleManager::Instance && !BattleManager::Instance->ShowHero) {
    InitialSkillObject(skill_of_formation);
    NoDamageSkill = false;
    return;
  }
  NoDamageSkill = true;
  for (const int id : inst.CurSkillIDs) {
    if (tribe && id != skill_of_formation && IsForOneFormation(id)) continue;
    const FightSkill* skill = InitialSkillObject(id);
    if (skill && !skill->MyData->NoDamage) NoDamageSkill = false;
  }
}

FightSkill* Avatar::InitialSkillObject(int skill_id) {
  const SkillData* row = skill_id > 0 ? DataBank().GetSkillData(skill_id) : nullptr;
  if (!row || (row->OnlyTeam != 0 && row->OnlyTeam != Team + 1)) return nullptr;
  FightSkill* skill = Common::CreateSkillObj(*this, IsHero() ? AvatarType::Hero : AvatarType::Warrior, *row, nullptr);
  if (!skill) {
    LogLine("Create Skill Obj Failed");
    return nullptr;
  }
  m_skills.Add(*skill, *row);
  if (row->MyType() == SkillType::NormalAttack && !AudioOnClick) AudioOnClick = skill->AudioOnFire;
  return skill;
}

void Avatar::AddSkillAndTell(int skill_id, std::string_view fits, std::string_view fails) {
  const FightSkill* skill = InitialSkillObject(skill_id);
  if (!skill) return;
  skill->OwnerAvatar == this ? Log::Write(LogLevel::Log, fits) : Log::Write(LogLevel::Error, fails);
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
  if (FightSkill* normal = CurNormalSkill()) normal->FinishUsingSkill(false);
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

// --- by itself ---

void Avatar::TryAutoAttack(bool only_normal) {
  if (IsDead() || CurLiveStateMachine.IsIn(HiddenState) || CurActStateMachine.IsIn(HardState)) return;
  if (IsAttackDue()) {
    GameBehaviour* target = CurTarget.Get();
    if (IsHero() || (target && target->CurHP() > 0)) {
      const bool may_use_skill = !only_normal && (!target || target->AsAvatar());
      if ((may_use_skill && AutoUseSkill()) || (target && CurUsingSkillList.empty() && CastNormalSkill())) {
        CurAutoTickTime = 0;
        return;
      }
    }
  }
  if (!IsAnimationPlaying()) PlayAnimation("Idle");
}

bool Avatar::IsAttackDue() const {
  const bool is_replay = BattleManager::Instance && BattleManager::Instance->IsReplay();
  return !is_replay && CurUsingSkillList.empty() && CurAutoTickTime >= 60 / CurAttSpeed;
}

bool Avatar::IsReady(const FightSkill& skill) const { return m_cur_mp >= skill.Cost && skill.CooldownFinished(); }

bool Avatar::AutoUseSkill() {
  if (CurSkillList().empty() || !CurLiveStateMachine.IsIn(NormalState)) return false;
  if (IsHero()) {
    const BattleManager* battle = BattleManager::Instance.Get();
    if (Team == DefendingTeam || !battle || battle->AutoBattleHero()) UseNextHeroSkill();
    return false;
  }
  if (CurTarget && !CurTarget->AsAvatar()) return false;
  return std::ranges::any_of(CurSkillList(), [this](const Ref<FightSkill>& each) {
    return each && IsReady(*each) && each->ActionChance > 0 && each->ActionChangeUseSkill();
  });
}

int Avatar::NextAutoSkillIdx() const {
  const int count = static_cast<int>(CurSkillList().size()), next = m_last_use_skill_idx + 1;
  return next >= count ? 0 : next < 0 ? count - 1 : next;
}

// A hero's skills take turns.
void Avatar::UseNextHeroSkill() {
  const int index = NextAutoSkillIdx();
  FightSkill* skill = CurSkillList()[static_cast<std::size_t>(index)].Get();
  if (!CurUsingSkillList.empty() || !skill || !IsReady(*skill)) return;
  if (GameBehaviour* target = skill->MyData->NoDamage ? FindFriendToHelp() : CurTarget.Get()) {
    m_last_use_skill_idx = index;
    skill->UseSkill(target, false, false);
  } else if (skill->MyData->NoDamage) {
    --m_last_use_skill_idx;
  }
}

// None while it has an enemy at hand.
GameBehaviour* Avatar::FindFriendToHelp() const {
  constexpr float Reach = 500;
  const GameBehaviour* enemy = CurTarget.Get();
  const bool is_engaged = enemy && !enemy->IsBuilding() && FarFromHere(enemy->CurEdgeFrontPos()) <= ShootDistance;
  if (is_engaged || !BattleManager::Instance) return nullptr;
  const std::vector<Avatar*> friends = BattleManager::Instance->FindAvatarListByRange(
      m_cur_pos, Team, {.AvatarTypes = AvatarType::Warrior | AvatarType::Boss, .OnAir = true}, {.Max = Reach}, 1);
  return friends.empty() ? nullptr : friends.front();
}

// --- on command ---

bool Avatar::MayCast() const { return IsHero() || CurLiveStateMachine.IsIn(NormalState); }

bool Avatar::CastNormalSkill() {
  FightSkill* skill = CurNormalSkill();
  if (!skill || !MayCast() || (BattleManager::Instance && m_cur_mp < skill->Cost)) return false;
  bool inrow = false;
  return TryCoverCurUsingSkill(*skill, inrow) && skill->UseSkill(CurTarget.Get(), OnlyForDisp, inrow);
}

bool Avatar::CastSkill(int skill_id, float tar_posx, bool only_disp) {
  Log::WritePlain(LogLevel::Log, FormatText("skill_id: {0}", skill_id));
  const Command command{skill_id, tar_posx};
  FightSkill* skill = MayCast() ? FindAvailableSkillByID(skill_id) : nullptr;
  if (!skill) return false;
  if (only_disp || !BattleManager::Instance) return Obey(command, *skill, only_disp);
  if (!IsCharged(*skill)) return false;
  if (m_commands.empty() && CanBegin(*skill)) return Obey(command, *skill, false);
  if (std::ranges::find(m_commands, skill_id, &Command::SkillID) == m_commands.end()) m_commands.push_back(command);
  return true;
}

// What was commanded while another skill was under way follows as soon as that gives way.
void Avatar::FollowCommands() {
  const Command next = m_commands.front();
  FightSkill* skill = !IsDead() && MayCast() ? FindAvailableSkillByID(next.SkillID) : nullptr;
  const bool is_charged = skill && IsCharged(*skill);
  if (is_charged && !CanBegin(*skill)) return;
  m_commands.erase(m_commands.begin());
  if (is_charged) Obey(next, *skill, false);
}

bool Avatar::Obey(const Command& command, FightSkill& skill, bool only_disp) {
  bool inrow = false;
  if (!TryCoverCurUsingSkill(skill, inrow)) return false;
  if (IsStrike(skill)) CurAutoTickTime = 0;
  if (skill.SelectTarget) return skill.UseSkill(Vec2{command.PosX, 0}, only_disp, inrow);
  return skill.UseSkill(CurTarget ? CurTarget.Get() : FindTargetFor(skill), only_disp, inrow);
}

// His strikes keep their measure, also on command.
bool Avatar::IsStrike(const FightSkill& skill) const {
  return &skill == CurNormalSkill() && BattleManager::Instance && !OnlyForDisp;
}

bool Avatar::IsCharged(const FightSkill& skill) const {
  return IsStrike(skill) ? CurAutoTickTime >= 60 / CurAttSpeed : skill.CooldownFinished();
}

bool Avatar::CanBegin(const FightSkill& skill) const {
  return IsStrike(skill) ? CurUsingSkillList.empty() : CanCoverCurUsingSkill(skill);
}

bool Avatar::CastSkillByReplay(int skill_id, GameBehaviour* target) {
  FightSkill* skill = CurLiveStateMachine.IsIn(NormalState) ? FindAvailableSkillByID(skill_id) : nullptr;
  bool inrow = false;
  return skill && TryCoverCurUsingSkill(*skill, inrow) && skill->UseSkill(target, false, inrow);
}

FightSkill* Avatar::FindAvailableSkillByID(int skill_id) const {
  FightSkill* normal = CurNormalSkill();
  if (normal && normal->SkillID == skill_id) return normal;
  const bool is_free = !BattleManager::Instance || BattleManager::Instance->IsReplay();
  for (const Ref<FightSkill>& each : CurSkillList()) {
    if (each && each->SkillID == skill_id && (is_free || m_cur_mp >= each->Cost)) return each.Get();
  }
  return nullptr;
}

GameBehaviour* Avatar::FindTargetFor(const FightSkill& skill) const {
  constexpr int MostCandidates = 100;
  const TargetSortType order = skill.MyData->MySortType();
  if (!BattleManager::Instance || OnlyForDisp) return nullptr;
  if (order == TargetSortType::None) return skill.TargetTypes == TargetType::Enemy ? NextAhead(*this) : nullptr;
  if (skill.Explosion) return nullptr;
  const std::vector<Avatar*> found = BattleManager::Instance->FindAvatarListByRange(
      m_cur_pos, skill.TargetTypes & TargetType::Enemy ? TargetTeam() : Team,
      {.AvatarTypes = skill.AvatarTypes, .OnAir = LongShot()}, {.Max = skill.FlytDistanceMax}, MostCandidates);
  std::vector<GameBehaviour*> candidates(found.begin(), found.end());
  if (candidates.size() > 1) BattleManager::TrySortTargets(order, candidates);
  return candidates.empty() ? nullptr : candidates.front();
}

bool Avatar::CanCoverCurUsingSkill(const FightSkill& skill) const {
  const FightSkill* running = m_cur_weight_skill.Get();
  if (!running) return true;
  const bool has_shot = running->CurUseStep() == FightSkill::UseStep::ShootBullet &&
                        running->CurShootingStep() == FightSkill::ShootingStep::FinishShooting;
  const bool is_same = running->SkillID == skill.SkillID;
  return has_shot && (is_same || skill.MyData->ActionWeight > running->MyData->ActionWeight);
}

bool Avatar::TryCoverCurUsingSkill(const FightSkill& skill, bool& inrow) {
  inrow = false;
  if (!CanCoverCurUsingSkill(skill)) return false;
  FightSkill* running = m_cur_weight_skill.Get();
  if (!running) return true;
  inrow = running->SkillID == skill.SkillID;
  running->FinishUsingSkill(true);
  m_cur_weight_skill = nullptr;
  return true;
}

// --- what its skills tell it ---

void Avatar::OnSkillUse(FightSkill& skill, bool inrow) {
  if (skill.OwnerAvatar != this) return;
  if (BattleManager::Instance) UseMP(skill.Cost);
  if (!IsAction(skill)) return;
  m_cur_weight_skill = skill;
  if (std::ranges::find(CurUsingSkillList, &skill, &Ref<FightSkill>::Get) == CurUsingSkillList.end()) {
    CurUsingSkillList.push_back(skill);
  }
  if (!inrow && !IsDead() && !IsFightingByItself()) CurActStateMachine.ChangeState(ManualAttackState);
}

void Avatar::OnSkillUseFinished(FightSkill& skill, bool inrow) {
  if (skill.OwnerAvatar != this) return;
  std::erase_if(CurUsingSkillList, [&](const Ref<FightSkill>& each) { return each.Get() == &skill; });
  if (!IsAction(skill)) return;
  if (m_cur_weight_skill.Get() == &skill) m_cur_weight_skill = nullptr;
  if (!inrow && !IsDead() && CurActStateMachine.IsIn(ManualAttackState)) CurActStateMachine.RevertToPrevState();
}
