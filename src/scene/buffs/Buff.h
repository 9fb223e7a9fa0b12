#pragma once

#include <array>
#include <string>
#include <vector>

#include "data/rows/SkillRows.h"
#include "platform/base/Enum.h"
#include "scene/GameBehaviour.h"

// A temporary change to a unit or building. At each tick, it deals damage, heals or changes values. Derived classes add
// special behaviour, such as a stun.
class Buff : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  ENUM(BuffStep, None, Affected, Destroy)

  Event<Buff&> OnBuffDestroy;  // raised when the buff has ended

  void Create(const BuffData& row, FightSkill* owner_skill, GameBehaviour& target);
  void ResetBuff();      // restarts the buff's time
  void DoReleaseBuff();  // ends the buff and all its effects at once
  BuffStep CurBuffStep() const { return m_cur_buff_step; }

  // The target. TargetAvatar is null if the target is a building. A buff is a child of its target, so both pointers are
  // valid until the buff ends.
  GameBehaviour* TargetBehavior = nullptr;
  Avatar* TargetAvatar = nullptr;
  Ref<FightSkill> OwnerSkill;
  const BuffData* MyData = nullptr;

 protected:
  // The values of this buff, which CalculateValues computes.
  struct Values : SecondaryAttribs {
    float Duration = 0, AffectTick = 0, Damage = 0, MaxHP = 0, HPS = 0;
    int AffectNums = 0;
  };

  virtual void UpdateBuffState(float seconds);  // called in each frame; ends the buff when its time is over
  virtual void DoDamage();                      // the first part of each tick: deals the buff's damage to the target
  // The last part of each tick. If an override does not call Buff::AffectBuff, Undo is not called when the buff ends.
  virtual void AffectBuff();
  virtual void Undo() {}  // called when the buff ends, but not if the target is destroyed
  virtual SceneObject* EffectRoot() const;
  void ReleaseBuff();
  bool HasTakenEffect() const { return m_has_taken_effect; }

  // AppendState gives the target a state, such as Dizzy. HoldOutOfControl prevents an object from acting. Both changes
  // are undone automatically when the buff ends, before Undo is called.
  void AppendState(BuffStateType state);
  void HoldOutOfControl(GameBehaviour& object);

  Values m_values;

 private:
  static constexpr std::size_t StatCount = 12;

  // The changes that the buff has made so far, and has to undo at its end.
  struct Applied {
    float MaxHP = 0;
    // Changes of the target's values, such as its attack. The table BuffStats in Buff.cpp lists these values in the
    // same order.
    std::array<float, StatCount> Stats{};
    unsigned States = 0;     // a bit for each BuffStateType
    TargetRef OutOfControl;  // the object that cannot act while this buff lasts, usually the target
  };

  void Step(float seconds) override;
  void Destroyed() override;

  bool HasEnded() const { return m_cur_buff_step == BuffStep::Destroy; }
  void CalculateValues();
  void AddValues(const BuffData& row, int times);
  void DoBuff();
  void ChangeHitPoints(std::vector<std::string>& tips);
  float HealingPerTick() const;
  void ChangeAvatar(std::vector<std::string>& tips);
  void ApplyStat(std::size_t index, std::vector<std::string>& tips);
  void AddTip(std::vector<std::string>& tips, const char* key, float amount) const;
  void ShowTips(std::vector<std::string> tips) const;
  void UndoApplied();
  void PlayEffectBuff();
  void ShowCountdown(float seconds);
  void ClearEffects(bool also_timed);

  BuffStep m_cur_buff_step;
  bool m_has_taken_effect = false;
  float m_cur_time = 0, m_last_affect_time = 0;
  int m_total_affect_times = 0;
  Applied m_applied;
  Ref<EffectBase> m_cur_effect, m_cur_effect_countdown;

  Template<EffectBase> PrefabEffectBuff, PrefabEffectOnBuilding, PrefabEffectOnRemove, PrefabEffectCountdown;
  std::string EffectPointName;

  FIELDS(Buff, EffectPointName)
  OPTIONAL_FIELDS(Buff, PrefabEffectBuff, PrefabEffectOnBuilding, PrefabEffectOnRemove, PrefabEffectCountdown)
};
