#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Enum.h"
#include "platform/model/Particles.h"
#include "platform/ui/Ui.h"
#include "scene/Ticker.h"

// Something that is seen for a while: a hit, a puff of smoke, a rising number. It starts the tweens, sprite animations
// and particles on and below its object, and goes when its time is over. A TweenPosition on the object itself counts
// from where the effect was put.
class EffectBase : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  ENUM(EffectDestroyType, SelfDestroy, ByManager, KeepAlive)

  static inline Event<EffectBase&> OnEffectRemoved;
  // Its time is over; RemoveEffect raises neither.
  Event<EffectBase&> OnEffectInstBeforeDestroy, OnEffectInstDestroy;

  float Duration = 0;   // 0: until it is removed
  float DelayTime = 0;  // unseen before it begins
  EffectDestroyType DestryType;

  void Create(std::string_view icon);
  void UpdateDamage(float nums);  // "-12"
  void UpdateNums(float nums);    // "12"
  // Goes from one place of the scene to another within its life.
  void Fly(const Vec3& from, const Vec3& to, float duration);
  void RemoveEffect();  // once

  bool IsEnable() const { return Object().IsShownSelf(); }
  void SetEnable(bool enable);
  void SetVisible(bool visible);  // unseen, its time goes on
  void SetLifeTime(float seconds) { m_cur_lifetime = seconds; }
  bool HasChilds() const { return !ChildEffectList.empty(); }
  void SetOrgPosition(const Vec3& position) { m_org_position = position; }
  void ResetTransform();  // to the place and size that it began with
  void ResetRotation() { Object().Rotation = m_org_rotation; }

 protected:
  void Created() override;
  void Start() override;
  virtual void UpdateEffect() {}  // in each frame of its life

 private:
  void Step(float seconds) final;
  void RememberPlace();
  void StartMotions();
  void Begin();
  void Tick(float seconds);
  void CreateChildList();
  void ClearChildList();

  Ref<::Particles> Particles;
  Ref<Label> UILabelNums;
  Ref<Sprite> UISpriteIcon;
  SoundClip AudioClipStart;
  bool NoPanel = false;
  Template<SceneObject> PrefabChild;                   // becomes a part of it
  std::vector<Template<SceneObject>> ChildEffectList;  // companions, beside it

  std::vector<Ref<EffectBase>> m_child_effect_list;
  std::vector<Ref<TweenPosition>> m_tp_starts;
  Vec3 m_org_position, m_org_scale{1, 1, 1};
  float m_org_rotation = 0;
  Ticker m_ticker;
  float m_cur_lifetime = 0;
  bool m_is_visible = true, m_is_started = false, m_is_destroied = false;
  bool m_effect_moved = false, m_particle_enable = false;
  TimedCall m_delay;

  FIELDS(EffectBase, Duration, DelayTime, DestryType, AudioClipStart, NoPanel, PrefabChild, ChildEffectList)
  OPTIONAL_FIELDS(EffectBase, Particles, UILabelNums, UISpriteIcon)
};
