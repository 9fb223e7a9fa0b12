#include "ui/battle/controls/BtnCreateSkill.h"

#include <limits>

#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/SkillRows.h"
#include "model/base/CommonManager.h"
#include "scene/avatars/Avatar.h"
#include "scene/skills/FightSkill.h"

COMPONENT(BtnCreateSkill)

FightSkill* BtnCreateSkill::MySkill() const { return m_skill.Get(); }
Avatar* BtnCreateSkill::MyAvatar() const { return m_skill ? m_skill->OwnerAvatar : nullptr; }

// Shows a skill's picture, its price in mana, and its cool-down. For a skill that is still locked, shows the grade that
// unlocks it.
void BtnCreateSkill::Create(FightSkill& skill, SkillOwner owner) {
  m_skill = skill;
  skill_data = skill.MyData;
  m_is_world_boss_skill = owner == SkillOwner::WorldBoss;
  ID = skill.SkillID;
  CooldownTime = IsNormalAttack() ? 60 / MyAvatar()->CurAttSpeed : skill.CooldownTime;  // speed: attacks per minute
  Listen(skill.OnTheSkillUse, &BtnCreateSkill::StartCooldown);
  StartCooldown();  // also before the first use

  const bool is_passive = skill_data->MyType() == SkillType::Internal;
  Initial(skill_data->Name, skill_data->Icon);
  SetText(UILabelNums, skill.Cost > 0 ? NumberText(skill.Cost) : "");
  // If a passive skill has an effect every TickTime seconds, a shrinking cover shows the time until the next effect.
  SetShown(UISpriteTickCover, is_passive && skill_data->TickTime > 0);
  SetShown(UISpriteGuangHuan, is_passive && CooldownTime <= 0);  // a halo marks passive skills without a cool-down
  SetShown(UISpriteMPCost, m_is_world_boss_skill);               // a cover, which Step shrinks if the skill costs mana
  if (IsLocked()) ShowLock();
}

void BtnCreateSkill::ShowLock() {
  SetText(UILabelNums, "");
  const int grade = CommonManager::MyCommonData().UnlockSkillGrade;
  SetText(UILabelCD, Texts::Get("LockedByGrade"), Texts::Get("Tribe"), grade);
  if (UISpriteCover) UISpriteCover->SetFill(1);
}

bool BtnCreateSkill::IsNormalAttack() const { return skill_data->MyType() == SkillType::NormalAttack && MyAvatar(); }

// Whether the hero's grade is too low for skills. The normal attack and the world boss's skills are never locked.
bool BtnCreateSkill::IsLocked() const {
  const bool needs_grade = MyAvatar() && !m_is_world_boss_skill && !IsNormalAttack();
  const AvatarInst* owner = needs_grade ? MyAvatar()->MyInst() : nullptr;
  return owner && owner->Grade < CommonManager::MyCommonData().UnlockSkillGrade;
}

// Whether the skill works without a tap: passive skills, and those of the world boss.
bool BtnCreateSkill::RunsByItself() const {
  return m_is_world_boss_skill || (skill_data && skill_data->MyType() == SkillType::Internal);
}

void BtnCreateSkill::StartCooldown() {
  m_next_round.Cancel();
  SetCooldown(CooldownTime);
  m_bullet_tick_time = skill_data->ShootDelay + skill_data->TickTime;
}

// Enables the button while the skill can be used. In automatic play, the button may also cast the skill itself.
void BtnCreateSkill::Step(float seconds) {
  BtnCreateIcon::Step(seconds);
  const BattleManager* battle = BattleManager::Instance.Get();
  const Avatar* owner = MyAvatar();
  if (!battle || !battle->IsNormalPlay() || !owner || IsLocked()) return;
  if (battle->IsFighting() && IsCooling()) UpdateCooldown(seconds);  // the cool-down only runs during the fight
  SetEnable(!owner->IsDead() && owner->CurMP() >= m_skill->Cost && !IsCooling());
  if (UISpriteMPCost && m_skill->Cost > 0) UISpriteMPCost->SetFill(1 - owner->CurMP() / m_skill->Cost);
  if (!Enable() || !battle->IsFighting()) return;
  UpdateTickCover(seconds);  // shows the time until a passive skill has its next effect
  const bool is_cast_now = IsCastAutomatically(*battle) && ForemostEnemy(/*include_building=*/false);
  if (is_cast_now) DoAction();
}

// Whether the button casts the skill in automatic play. Heroes on the field cast their skills themselves.
bool BtnCreateSkill::IsCastAutomatically(const BattleManager& battle) const {
  return battle.AutoBattleHero() && !battle.ShowHero && BattleInfo::Instance().CurCombatType != CombatType::PK;
}

// Returns the hero's target: the enemy unit in front of him that has advanced farthest. If there is none, returns null
// or, with include_building, an enemy building.
const GameBehaviour* BtnCreateSkill::ForemostEnemy(bool include_building) const {
  constexpr float Anywhere = std::numeric_limits<float>::infinity();
  return BattleManager::Instance->FindNearestTarget(*MyAvatar(), true, {}, Anywhere, include_building);
}

// Called by Step during the fight while the button shows a cool-down. Updates the seconds that it shows.
void BtnCreateSkill::UpdateCooldown(float seconds) {
  constexpr float SecondsShownReady = 1;
  if (m_is_world_boss_skill) {
    // Each point of the boss's mana takes one second off the cool-down that the button shows.
    SetCooldown(CooldownTime - MyAvatar()->CurMP());
  } else if (IsNormalAttack()) {
    // CurAutoTickTime counts the seconds since the hero's last attack.
    SetCooldown(CooldownTime - MyAvatar()->CurAutoTickTime);
  } else {
    SetCooldown(CooldownLeft() - seconds);
  }
  if (IsCooling() || !RunsByItself()) return;
  // The next cool-down begins at once, but for one second, the button still shows that the skill is ready.
  m_next_round = After(SecondsShownReady, [this] { SetCooldown(CooldownTime - SecondsShownReady); });
}

// If the skill has an effect in regular intervals, shows the time until the next effect as a shrinking cover.
void BtnCreateSkill::UpdateTickCover(float seconds) {
  if (!UISpriteTickCover || skill_data->TickTime <= 0) return;
  m_bullet_tick_time -= seconds;
  if (m_bullet_tick_time < 0) m_bullet_tick_time = skill_data->TickTime;
  UISpriteTickCover->SetFill(m_bullet_tick_time / skill_data->TickTime);
}

void BtnCreateSkill::UpdateIconStatus() {
  BtnCreateIcon::UpdateIconStatus();
  SetColor(UILabelNums, Enable() ? Color{0.62f, 0.83f, 1} : Color{1, 0.3f, 0.3f});
}

void BtnCreateSkill::ShowTips() {
  if (!m_skill) return;
  const int grade = m_skill->CurGrade();
  CommonNetwork::ShowPopTips(skill_data->GetInfo(grade), skill_data->Name, grade, &Object(), {80, 10, 0});
}

bool BtnCreateSkill::DoAction() {
  if (!BattleManager::Instance || !BattleManager::Instance->IsNormalPlay() || RunsByItself()) return false;
  const bool is_cast = DoUseSkill(ID);
  OnBtnDoAction(*this, is_cast);
  return is_cast;
}

// Lets the hero cast the skill at the enemy's foremost unit or building. Returns false if he cannot cast it, or if it
// needs a target and there is none.
bool BtnCreateSkill::DoUseSkill(int skill_id) {
  Avatar* caster = MyAvatar();
  if (!caster) return false;
  const GameBehaviour* target = ForemostEnemy(/*include_building=*/true);
  if (!target && m_skill->SelectTarget) return false;
  return caster->CastSkill(skill_id, target ? target->CurPos().x : 0, /*only_disp=*/false);
}
