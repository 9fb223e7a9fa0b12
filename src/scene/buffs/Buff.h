#pragma once

#include <array>
#include <string>
#include <vector>

#include "data/rows/SkillRows.h"
#include "platform/base/Enum.h"
#include "scene/GameBehaviour.h"

// What lies on a unit or building for a while: it hurts, heals or changes values tick by tick, and takes the changes
// back at its end. Its heirs add what the target then does.
class Buff : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  ENUM(BuffStep, None, Affected, Destroy)

  Event<Buff&> OnBuffDestroy;  // it has ended

  void Create(const BuffData& row, FightSkill* owner_skill, GameBehaviour& target);
  void ResetBuff();      // its time begins again
  void DoReleaseBuff();  // ends it at once
  BuffStep CurBuffStep() const { return m_cur_buff_step; }

  // It hangs on its target, and so does not outlive it.
  GameBehaviour* TargetBehavior = nullptr;
  Avatar* TargetAvatar = nullptr;
  Ref<FightSkill> OwnerSkill;
  const BuffData* MyData = nullptr;

 protected:
  // The numbers of the row, grown by the grade of the skill.
  struct Values : SecondaryAttribs {
    float Duration = 0, AffectTick = 0, Damage = 0, MaxHP = 0, HPS = 0;
    int AffectNums = 0;
  };

  virtual void UpdateBuffState(float seconds);
  virtual void DoDamage();
  virtual void AffectBuff();  // at each tick
  virtual void Undo() {}      // once, of an AffectBuff that took effect
  virtual SceneObject* EffectRoot() const;
  void ReleaseBuff();
  bool IsAffected() const { return m_is_affected; }

  // Each is given back when the buff ends, before Undo.
  void AppendState(BuffStateType state);
  void HoldOutOfControl(GameBehaviour& whom);

  Values m_values;

 private:
  static constexpr std::size_t StatCount = 12;

  // All that the buff has done to others and has to take back.
  struct Applied {
    float MaxHP = 0;
    std::array<float, StatCount> Stats{};
    unsigned States = 0;  // a bit for each BuffStateType
    TargetRef Held;
  };

  void Step(float seconds) override;
  void Destroyed() override;

  bool HasEnded() const { return m_cur_buff_step == BuffStep::Destroy; }
  void TakeValues();
  void AddValues(const BuffData& row, int times);
  void DoBuff();
  void ChangeHitPoints(std::vector<std::string>& tips);
  void ChangeAvatar(std::vector<std::string>& tips);
  void AddTip(std::vector<std::string>& tips, const char* key, float amount) const;
  void ShowTips(std::vector<std::string> tips) const;
  void TakeBack();
  void PlayEffectBuff();
  void ShowCountdown(float seconds);
  void ClearEffects(bool also_timed);

  BuffStep m_cur_buff_step;
  bool m_is_affected = false;
  float m_cur_time = 0, m_last_affect_time = 0;
  int m_total_affect_times = 0;
  Applied m_applied;
  Ref<EffectBase> m_cur_effect, m_cur_effect_countdown;

  Template<EffectBase> PrefabEffectBuff, PrefabEffectOnBuilding, PrefabEffectOnRemove, PrefabEffectCountdown;
  std::string EffectPointName;

  FIELDS(Buff, EffectPointName)
  OPTIONAL_FIELDS(Buff, PrefabEffectBuff, PrefabEffectOnBuilding, PrefabEffectOnRemove, PrefabEffectCountdown)
};
