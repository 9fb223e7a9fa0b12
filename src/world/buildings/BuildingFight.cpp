// A building can defend itself in two ways: with an avatar that guards it, and as a tower with a skill of its own.

#include <algorithm>
#include <cmath>

#include "battle/BattleManager.h"
#include "battle/Raid.h"
#include "data/LocalDataManager.h"
#include "data/rows/SkillRows.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/model/ClipPlayer.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "scene/skills/FightSkill.h"
#include "world/buildings/Building.h"

void Building::OnStartInBattle() {
  constexpr float GuardedRange = 700;
  TryCreateAvatarInBattle(Team, GuardedRange);
  UpdateSkill();
}

void Building::OnUpdateInBattle() {
  if (BattleManager::Instance->IsFighting() && !BattleManager::Instance->IsReplay()) UpdateBattleStatus(TargetTeam());
}

AvatarInst* Building::FighterRecord(int proto_id) const {
  if (AvatarInst* own = MyTribe() ? MyTribe()->FindAvatarInstByProtoID(proto_id) : nullptr) return own;
  return BattleManager::Instance ? BattleManager::Instance->BattleRecord(proto_id, MyInst->Grade) : nullptr;
}

// The record of the building's guard: a boss that the player has chosen, or else the warrior in its table row, if any.
const AvatarInst* Building::GuardRecord() const {
  if (!MyInst || !MyData()) return nullptr;
  if (MyInst->BindFighterInstID == 0) return MyData()->WarriorID > 0 ? FighterRecord(MyData()->WarriorID) : nullptr;
  const AvatarInst* boss = AvatarInfo::GetInst(MyInst->BindFighterInstID);
  return boss && boss->Type == AvatarType::Boss ? boss : nullptr;
}

// Creates the avatar that guards the building, if there is none yet. The guard looks for enemies at least as far as
// min_search_range.
Avatar* Building::TryCreateAvatarInBattle(int team, float min_search_range) {
  if (const AvatarInst* record = m_cur_fighter ? nullptr : GuardRecord()) {
    m_cur_fighter = AvatarManager::CreateAvatar(
        record->ID,
        {.Pooled = record->Type == AvatarType::Warrior, .Team = team, .HasAI = true, .StartPos = {CurPos().x}});
  }
  if (m_cur_fighter) m_cur_fighter->SearchRange = std::max(m_cur_fighter->ShootDistance, min_search_range);
  return m_cur_fighter.Get();
}

// Gives a tower its weapon and its skill.
void Building::UpdateSkill() {
  if (!m_cur_weapon_obj) m_cur_weapon_obj = PrefabMeshWeapon.Create(ProductRootPoint.Get());
  if (m_cur_weapon_obj) m_weapon_animation = m_cur_weapon_obj->Get<ClipPlayer>();
  if (!ShootPointName.empty()) ShootPoint = FindPointByName(ShootPointName);
  const SkillData* row = SkillID > 0 && !m_cur_skill ? DataBank().GetSkillData(SkillID) : nullptr;
  if (row) m_cur_skill = Common::CreateSkillObj(*this, AvatarType::Building, *row, nullptr);
}

// Lets a tower shoot. The tower keeps its target until the target is dead or out of range.
void Building::UpdateBattleStatus(int target_team) {
  if (!m_cur_skill || !IsIdle() || !CurrentField()) return;
  if (!CurTarget || !CanShootAt(*CurTarget)) FindTarget(target_team);
  if (!CurTarget) return;
  PointWeaponAt(*CurTarget);
  CastSkill(*CurTarget);
}

// Whether the target is alive and within the tower's range.
bool Building::CanShootAt(const GameBehaviour& target) const {
  const float distance = Forward(Team) * (target.CurPos().x - CurPos().x);  // is negative behind the tower
  const bool is_out_of_range = distance < ShootRangeMin || distance > ShootDistance;
  const bool is_dead = target.CurHP() <= 0;
  return !is_dead && !is_out_of_range;
}

// Chooses an enemy within range as the tower's target. A tower can aim at flying enemies only if its own shots fly
// straight.
void Building::FindTarget(int target_team) {
  constexpr int MaxTargets = 1;
  const FlyingStyle style = m_cur_skill->MyData->MyFlyingType();
  const bool hits_flying_enemies = style == FlyingStyle::Direct || style == FlyingStyle::Horizontal;
  const std::vector<Avatar*> found = CurrentField()->FindAvatarListByRange(
      CurPos(), target_team, {.OnAir = hits_flying_enemies}, {ShootDistance, ShootRangeMin}, MaxTargets);
  CurTarget = found.empty() ? nullptr : found.front();
}

// Turns the tower's weapon towards the middle of the target.
void Building::PointWeaponAt(const GameBehaviour& target) {
  if (!m_cur_weapon_obj || !ShootPoint) return;
  const Vec3 to_target = target.CurPos() - CurPos();
  const float rise = to_target.y + target.BodyRect.y / 2 - ShootPoint->Position.y;
  const Vec2 left{-1, 0};  // the direction in which the picture of the weapon points
  m_cur_weapon_obj->Rotation = Common::GetAngle(left, {-std::abs(to_target.x), rise});
}

void Building::CastSkill(GameBehaviour& target) {
  const bool was_used = m_cur_skill && m_cur_skill->UseSkill(&target);
  if (was_used && m_weapon_animation) m_weapon_animation->Play(m_cur_skill->GetActionName(/*gen_next=*/true));
}
