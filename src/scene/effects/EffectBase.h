#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Enum.h"
#include "platform/model/Particles.h"
#include "platform/ui/Ui.h"
#include "scene/Ticker.h"

// Something that is shown for a while, such as a hit, a puff of smoke or a rising number.
class EffectBase : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  ENUM(EffectDestroyType, SelfDestroy, ByManager, KeepAlive)

  static inline Event<EffectBase&> OnEffectRemoved;
  // Raised when the effect's time is over, not when RemoveEffect ends it early.
  Event<EffectBase&> OnEffectInstBeforeDestroy, OnEffectInstDestroy;

  float Duration = 0;   // seconds, or 0 for an effect that stays until RemoveEffect is called
  float DelayTime = 0;  // seconds before the effect becomes visible
  EffectDestroyType DestryType;

  void Create(std::string_view icon);
  void UpdateDamage(float nums);  // shows the number as "-12"
  void UpdateNums(float nums);    // shows the number as "12"
  // Lets the effect fly from one world position to another. The flight takes `duration` seconds, and then the effect
  // ends.
  void Fly(const Vec3& from, const Vec3& to, float duration);
  void RemoveEffect();  // does nothing the second time

  bool IsEnable() const { return Object().IsShownSelf(); }
  void SetEnable(bool enable);
  void SetVisible(bool visible);                                 // the effect's time goes on while it is invisible
  void SetLifeTime(float seconds) { m_cur_lifetime = seconds; }  // sets the seconds since the start
  bool HasChilds() const { return !ChildEffectList.empty(); }
  void SetOrgPosition(const Vec3& position) { m_org_position = position; }
  void ResetTransform();  // puts the effect back to its original position and scale
  void ResetRotation() { Object().Rotation = m_org_rotation; }

 protected:
  void Created() override;
  void Start() override;
  virtual void UpdateEffect() {}  // called in each frame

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
  bool NoPanel = false;               // prevents Created from adding a Panel, which lets a TweenAlpha fade the effect
  Template<SceneObject> PrefabChild;  // created as a child of this object, so it moves with it
  std::vector<Template<SceneObject>> ChildEffectList;  // further effects, created as siblings of this object

  std::vector<Ref<EffectBase>> m_child_effect_list;
  // The tweens that move the effect as a whole, and not only a part of it. They start after the effect has been put in
  // its place.
  std::vector<Ref<TweenPosition>> m_own_moves;
  Vec3 m_org_position, m_org_scale{1, 1, 1};
  float m_org_rotation = 0;
  Ticker m_ticker;
  float m_cur_lifetime = 0;
  bool m_is_visible = true, m_is_started = false, m_is_over = false;
  bool m_is_removed = false, m_have_particles_started = false;
  TimedCall m_delay;

  FIELDS(EffectBase, Duration, DelayTime, DestryType, AudioClipStart, NoPanel, PrefabChild, ChildEffectList)
  OPTIONAL_FIELDS(EffectBase, Particles, UILabelNums, UISpriteIcon)
};
