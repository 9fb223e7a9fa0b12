#include "scene/effects/EffectBase.h"

#include "app/Common.h"
#include "battle/BattleManager.h"
#include "scene/effects/EffectManager.h"

COMPONENT(EffectBase)

namespace {

// Destroys effects inside this effect, and logs them as errors, because templates must not contain any.
void DestroyInnerEffects(EffectBase& outer) {
  for (EffectBase* each : outer.Object().AllBelow<EffectBase>()) {
    if (each == &outer) continue;
    Log::Write(LogLevel::Error, "GetComponentsInChildren<EffectBase> Warning!!! = " + outer.Object().Name());
    each->Destroy();
  }
}

// A TweenAlpha can only fade widgets and panels. So an object that contains a TweenAlpha gets a Panel, unless it has a
// Widget or Panel.
void AddPanelForFading(SceneObject& object) {
  const bool is_fadeable = object.Get<Widget>() || object.Get<Panel>();
  if (!is_fadeable && object.GetBelow<TweenAlpha>()) object.Add<Panel>();
}

}  // namespace

// Prepares the effect. Its movements start later, in Start, when the effect is in its place.
void EffectBase::Created() {
  RememberPlace();
  if (Particles) Particles->SetEmitting(false);
  if (!UILabelNums) UILabelNums = GetBelow<Label>();
  for (TweenPosition* movement : Object().All<TweenPosition>()) {
    movement->Stop();
    m_own_moves.push_back(movement);
  }
  DestroyInnerEffects(*this);
  const bool may_get_panel = BattleManager::Instance && !NoPanel;
  if (may_get_panel) AddPanelForFading(Object());
  PrefabChild.Create(&Object());  // an additional object that moves with the effect, if the template names one
}

void EffectBase::RememberPlace() {
  m_org_position = Object().Position;
  m_org_scale = Object().Scale;
  m_org_rotation = Object().Rotation;
}

// Shows the effect, after its delay if it has one.
void EffectBase::Start() {
  // The effect is in its place now. Its movements and its child effects start from this place.
  RememberPlace();
  StartMotions();
  if (DelayTime > 0) {
    SetEnable(false);  // hides the effect until Begin is called; its motions stand still meanwhile
    m_delay = After(DelayTime, &EffectBase::Begin);
  } else {
    Begin();
  }
  // SetEnable(false) removes the child effects, so they are created last.
  CreateChildList();
}

// Starts all tweens and sprite animations. The paths in m_own_moves are relative to the effect's place, so this place
// is added first.
void EffectBase::StartMotions() {
  for (const Ref<TweenPosition>& each : m_own_moves) {
    if (!each) continue;
    each->From = each->From + m_org_position;
    each->To = each->To + m_org_position;
  }
  for (Tween* each : Object().AllBelow<Tween>()) each->Restart();
  for (SpriteAnimation* each : Object().AllBelow<SpriteAnimation>()) each->Restart();
}

void EffectBase::Begin() {
  m_is_started = true;
  SetEnable(true);
  Common::PlaySound(AudioClipStart);
}

void EffectBase::Step(float seconds) {
  constexpr float TickInterval = 0.1f;
  if (!m_is_started || m_is_over) return;
  if (const float tick = m_ticker.Pass(TickInterval, seconds)) Tick(tick);
  if (!m_is_over) UpdateEffect();
}

// Called ten times a second. Starts the particles once the effect is visible, and ends the effect when its time is
// over.
void EffectBase::Tick(float seconds) {
  const bool must_start_particles = Particles && m_is_visible && !m_have_particles_started;
  if (must_start_particles) {
    m_have_particles_started = true;
    Particles->SetEmitting(true);
    Particles->Play();
  }
  m_cur_lifetime += seconds;
  m_is_over = Duration > 0 && m_cur_lifetime >= Duration;
  if (!m_is_over) return;
  OnEffectInstBeforeDestroy(*this);
  RemoveEffect();
  OnEffectInstDestroy(*this);
}

// Ends the effect. Further effects that it has created end, too, unless they have a duration.
void EffectBase::RemoveEffect() {
  if (IsDying() || m_is_removed) return;
  m_is_removed = true;
  m_delay.Cancel();  // the effect may still be waiting to begin
  for (const Ref<EffectBase>& each : m_child_effect_list) {
    const bool is_endless = each && each->Duration <= 0;
    if (is_endless) each->RemoveEffect();
  }
  OnEffectRemoved(*this);  // EffectManager destroys the effect now if DestryType is ByManager
  if (DestryType == EffectDestroyType::SelfDestroy) Object().Destroy();
}

void EffectBase::Create(std::string_view icon) { SetSprite(UISpriteIcon, icon); }
void EffectBase::UpdateDamage(float nums) { SetText(UILabelNums, "-{0}", CeilToInt(nums)); }
void EffectBase::UpdateNums(float nums) { SetText(UILabelNums, CeilToInt(nums)); }

void EffectBase::Fly(const Vec3& from, const Vec3& to, float duration) {
  const Placement around = Object().Parent()->WorldPlacement();
  const Vec2 start = around.ToLocal({from.x, from.y}), end = around.ToLocal({to.x, to.y});
  Duration = duration;
  m_own_moves.clear();
  TweenPosition::Begin(Object(), duration, {start.x, start.y, 0}, {end.x, end.y, 0}).Delay = 0;
}

void EffectBase::SetEnable(bool enable) {
  if (enable == IsEnable()) return;
  Object().Show(enable);
  if (!enable) ClearChildList();
}

void EffectBase::SetVisible(bool visible) {
  if (m_is_visible == visible) return;
  m_is_visible = visible;
  for (Drawable* each : Object().AllBelow<Drawable>()) each->SetOn(visible);
  for (Tween* each : Object().AllBelow<Tween>()) visible ? each->PlayForward() : each->Stop();
  for (SpriteAnimation* each : Object().AllBelow<SpriteAnimation>()) visible ? each->Restart() : each->SetOn(false);
}

void EffectBase::ResetTransform() {
  Object().Position = m_org_position;
  Object().Scale = m_org_scale;
}

void EffectBase::CreateChildList() {
  for (const Template<SceneObject>& each : ChildEffectList) {
    EffectBase* child = EffectManager::CreateEffect(each, Object().Parent(), m_org_position);
    if (!child) continue;
    if (child->Duration == 0 && Duration > 0) child->Duration = Duration;
    m_child_effect_list.push_back(child);
  }
}

void EffectBase::ClearChildList() {
  for (const Ref<EffectBase>& each : std::exchange(m_child_effect_list, {})) {
    if (each) each->RemoveEffect();
  }
}
