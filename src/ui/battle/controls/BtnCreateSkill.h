#pragma once

#include "ui/battle/controls/BtnCreateIcon.h"

class Avatar;
class BattleManager;
class FightSkill;
class GameBehaviour;
struct SkillData;

enum class SkillOwner { Hero, WorldBoss };

// The button of a skill. For passive skills and those of the world boss, it only shows the skill.
class BtnCreateSkill : public BtnCreateIcon {
 public:
  void Create(FightSkill& skill, SkillOwner owner);
  FightSkill* MySkill() const;
  const SkillData* MyData() const { return skill_data; }
  Avatar* MyAvatar() const;
  bool CanCastNu() const { return true; }
  bool DoAction() override;
  bool DoUseSkill(int skill_id);  // casts the skill at the enemy's foremost unit or building

 private:
  void Step(float seconds) override;
  void ShowTips() override;
  bool ShowsReadyEffect() const override { return !RunsByItself(); }
  void UpdateIconStatus() override;
  bool IsNormalAttack() const;
  bool IsLocked() const;
  bool RunsByItself() const;
  bool IsCastAutomatically(const BattleManager& battle) const;
  const GameBehaviour* ForemostEnemy(bool include_building) const;
  void UpdateCooldown(float seconds);
  void UpdateTickCover(float seconds);
  void StartCooldown();
  void ShowLock();

  Ref<FightSkill> m_skill;
  const SkillData* skill_data = nullptr;
  bool m_is_world_boss_skill = false;
  float m_bullet_tick_time = 0;  // seconds until the next effect of a skill that works in regular intervals
  TimedCall m_next_round;

  Ref<Sprite> UISpriteGuangHuan, UISpriteTickCover, UISpriteMPCost;

  OPTIONAL_FIELDS(BtnCreateSkill, UISpriteGuangHuan, UISpriteTickCover, UISpriteMPCost)
};
