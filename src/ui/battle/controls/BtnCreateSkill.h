#pragma once

#include "ui/battle/controls/BtnCreateIcon.h"

class Avatar;
class BattleManager;
class FightSkill;
class GameBehaviour;
struct SkillData;

// A skill of a hero or of the world boss. The player's hero casts it on a tap; the others only show how theirs charge.
class BtnCreateSkill : public BtnCreateIcon {
 public:
  void Create(FightSkill& skill, bool is_world_boss);
  FightSkill* MySkill() const;
  const SkillData* MyData() const { return skill_data; }
  Avatar* MyAvatar() const;
  bool CanCastNu() const { return true; }
  bool DoAction() override;
  bool DoUseSkill(int skill_id);  // at the enemy's front

 private:
  void Step(float seconds) override;
  void ShowTips() override;
  bool ShowsReadyEffect() const override { return !RunsByItself(); }
  void UpdateIconStatus() override;
  bool IsStrike() const;
  bool IsLocked() const;
  bool RunsByItself() const;
  bool IsLeftToTheHero(const BattleManager& battle) const;
  const GameBehaviour* EnemyAtTheFront(bool include_building) const;
  void UpdateCooldown(float seconds);
  void UpdateTickCover(float seconds);
  void OnSkillUsed();

  Ref<FightSkill> m_skill;
  const SkillData* skill_data = nullptr;
  bool m_is_world_boss_skill = false;
  float m_bullet_tick_time = 0;  // until a ticking skill next works
  TimedCall m_next_round;

  Ref<Sprite> UISpriteGuangHuan, UISpriteTickCover, UISpriteMPCost;

  OPTIONAL_FIELDS(BtnCreateSkill, UISpriteGuangHuan, UISpriteTickCover, UISpriteMPCost)
};
