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

void BtnCreateSkill::Create(FightSkill& skill, bool is_world_boss) {
  m_skill = skill;
  skill_data = skill.MyData;
  m_is_world_boss_skill = is_world_boss;
  ID = skill.SkillID;
  CooldownTime = IsStrike() ? 60 / MyAvatar()->CurAttSpeed : skill.CooldownTime;
  Listen(skill.OnTheSkillUse, &BtnCreateSkill::OnSkillUsed);
  OnSkillUsed();

  const bool is_passive = skill_data->MyType() == SkillType::Internal;
  Initial(skill_data->Name, skill_data->Icon);
  SetText(UILabelNums, skill.Cost > 0 ? NumberText(skill.Cost) : "");
  SetShown(UISpriteTickCover, is_passive && skill_data->TickTime > 0);
  SetShown(UISpriteGuangHuan, is_passive && CooldownTime <= 0);
  SetShown(UISpriteMPCost, is_world_boss);
  if (!IsLocked()) return;
  SetText(UILabelNums, "");
  const int grade = CommonManager::MyCommonData().UnlockSkillGrade;
  SetText(UILabelCD, Texts::Get("LockedByGrade"), Texts::Get("Tribe"), grade);
  if (UISpriteCover) UISpriteCover->SetFill(1);
}

bool BtnCreateSkill::IsStrike() const { return skill_data->MyType() == SkillType::NormalAttack && MyAvatar(); }

bool BtnCreateSkill::IsLocked() const {
  const bool needs_grade = MyAvatar() && !m_is_world_boss_skill && !IsStrike();
  const AvatarInst* owner = needs_grade ? MyAvatar()->MyInst() : nullptr;
  return owner && owner->Grade < CommonManager::MyCommonData().UnlockSkillGrade;
}

bool BtnCreateSkill::RunsByItself() const {
  return m_is_world_boss_skill || (skill_data && skill_data->MyType() == SkillType::Internal);
}

void BtnCreateSkill::OnSkillUsed() {
  m_next_round.Cancel();
  SetCooldown(CooldownTime);
  m_bullet_tick_time = skill_data->ShootDelay + skill_data->TickTime;
}

void BtnCreateSkill::Step(float seconds) {
  BtnCreateIcon::Step(seconds);
  const BattleManager* battle = BattleManager::Instance.Get();
  const Avatar* owner = MyAvatar();
  if (!battle || !battle->IsNormalPlay() || !owner || IsLocked()) return;
  if (battle->IsFighting() && IsCooling()) UpdateCooldown(seconds);
  SetEnable(!owner->IsDead() && owner->CurMP() >= m_skill->Cost && !IsCooling());
  if (UISpriteMPCost && m_skill->Cost > 0) UISpriteMPCost->SetFill(1 - owner->CurMP() / m_skill->Cost);
  if (!Enable() || !battle->IsFighting()) return;
  UpdateTickCover(seconds);
  if (IsLeftToTheHero(*battle) && EnemyAtTheFront(false)) DoAction();
}

// A hero behind the lines does not fight by himself, so his automatic mode presses this button. In the arena nobody
// does.
bool BtnCreateSkill::IsLeftToTheHero(const BattleManager& battle) const {
  return battle.AutoBattleHero() && !battle.ShowHero && BattleInfo::Instance().CurCombatType != CombatType::PK;
}

const GameBehaviour* BtnCreateSkill::EnemyAtTheFront(bool include_building) const {
  constexpr float Anywhere = std::numeric_limits<float>::infinity();
  return BattleManager::Instance->FindNearestTarget(*MyAvatar(), true, {}, Anywhere, include_building);
}

// The world boss charges a skill with its mana, and a hero strikes as often as he can. What runs by itself goes round
// and round.
void BtnCreateSkill::UpdateCooldown(float seconds) {
  SetCooldown(m_is_world_boss_skill ? CooldownTime - MyAvatar()->CurMP()
              : IsStrike()          ? CooldownTime - MyAvatar()->CurAutoTickTime
                                    : CooldownLeft() - seconds);
  if (!IsCooling() && RunsByItself()) m_next_round = After(1, [this] { SetCooldown(CooldownTime - 1); });
}

void BtnCreateSkill::UpdateTickCover(float seconds) {
  if (!UISpriteTickCover || skill_data->TickTime <= 0) return;
  if ((m_bullet_tick_time -= seconds) < 0) m_bullet_tick_time = skill_data->TickTime;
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

bool BtnCreateSkill::DoUseSkill(int skill_id) {
  Avatar* caster = MyAvatar();
  if (!caster) return false;
  const GameBehaviour* target = EnemyAtTheFront(true);
  if (!target && m_skill->SelectTarget) return false;
  return caster->CastSkill(skill_id, target ? target->CurPos().x : 0, false);
}
