#pragma once

#include <limits>
#include <string>
#include <string_view>

#include "platform/base/Event.h"
#include "platform/base/Math.h"
#include "platform/scene/ClassInfo.h"
#include "platform/scene/DefaultLook.h"
#include "platform/scene/Operation.h"
#include "platform/scene/Ref.h"
#include "platform/scene/Routine.h"
#include "platform/scene/SceneObject.h"
#include "platform/scene/TimedCall.h"

// A piece of behaviour on a scene object. Whatever it starts or listens to ends with it.
//
// The hooks at the end are empty here: override those you need. An exception that leaves a hook is logged with the
// component's name and ends that hook only.
class Component : public RefTarget, public Listener {
 public:
  SceneObject& Object() const { return *m_object; }
  const ClassInfo& Class() const { return *m_class; }

  // A class whose references stay empty where no template file sets them, hides this with false.
  static constexpr bool HasDefaultLook = true;

  // Its own switch. Off, it takes no steps, touches and timed calls; events still reach it.
  bool IsOn() const { return m_on; }
  void SetOn(bool on);
  // On, on a shown object, and not dying.
  bool IsActive() const { return m_active; }

  template <class T>
  T* Get() const {
    return Object().Get<T>();
  }
  template <class T>
  T* GetBelow() const {
    return Object().GetBelow<T>();
  }
  template <class T>
  T* GetAbove() const {
    return Object().GetAbove<T>();
  }

  // Rises with each component created.
  long CreationNumber() const { return m_number; }

  // Takes this component alone off its object, at the end of the frame.
  void Destroy();

  // Calls in game time: the first in the next frame at the earliest, at most one a frame; runs that were missed are
  // left out. They go on while the object is hidden and rest while this component is off. A member function is written
  // Every(1, &UIMarketBoard::UpdateCountdown).
  template <class Call>
  TimedCall After(float delay, Call call) {
    return Schedule(delay, 0, Bound(std::move(call)));
  }
  template <class Call>
  TimedCall Every(float period, Call call) {
    return Every(period, period, std::move(call));
  }
  template <class Call>
  TimedCall Every(float first, float period, Call call) {
    return Schedule(first, period, Bound(std::move(call)));
  }

  void Run(Routine routine);
  // Ends them all. A routine that asks for it runs on to its own next wait.
  void StopRoutines();

  // Runs one of the class's OPERATIONS; false when it has none of that name.
  bool Call(std::string_view operation, const OperationArguments& arguments = {});

  // "UIBuildingInfo on BuildingPanel(Clone)", for the log.
  std::string Describe() const override;

 protected:
  // Has Arrange called before the next drawing.
  void RequestArrange();
  // To be called in Dragged where this movement means nothing: without anybody who takes it, it can still be a click.
  void DeclineDrag() { m_takes_drags = false; }

 private:
  friend class ClassInfo;
  friend class FrameLoop;
  friend class SceneObject;
  friend class Stage;
  friend class TemplateFile;
  friend class Touches;
  friend class TreeCopy;

  virtual void Created() {}          // once, with all fields set, before the creator gets the object; hidden ones, too
  virtual void Enabled() {}          // IsActive has become true
  virtual void Disabled() {}         // IsActive has become false, but not by destruction
  virtual void Start() {}            // once, when first shown: after the creating call, before the first drawing
  virtual void Step(float) {}        // each frame while active, from the one after its creation on
  virtual void Arrange() {}          // see RequestArrange
  virtual void ChildrenChanged() {}  // a child of the object came or went, or was shown or hidden
  virtual void Destroyed() {}        // once, at the end of its last frame; its references still work
  virtual void Pressed(bool) {}      // a finger came down on the object; it was lifted, wherever that is
  virtual void Dragged(Vec2) { DeclineDrag(); }  // the finger moved by so many pixels
  virtual void Clicked() {}                      // lifted over the same object, without a drag

  // What is seen on the object, and what changes the look of all below it. See Stage.
  virtual void AddToStage(class Stage&) {}

  // For a component that a class refers to and no template file describes: makes it presentable, given the name of the
  // field and the looks of its own references, and tells what it covers. See HasDefaultLook.
  virtual Rect BuildDefaultLook(std::string_view, const DefaultParts& parts) { return SetInLines(parts, WidthOfRows); }

  // Lower numbers take their step first; from MotionOrder on they come after timed calls and routines.
  virtual int StepOrder() const { return 0; }

  TimedCall Schedule(float first, float period, std::function<void()> call);
  template <class Call>
  std::function<void()> Bound(Call call) {
    return call;
  }
  template <class Owner>
  std::function<void()> Bound(void (Owner::*call)()) {
    return [self = static_cast<Owner*>(this), call] { (self->*call)(); };
  }
  void UpdateActive();
  void UpdateStepping() { m_steps_from = m_active && m_started ? m_first_step : Never; }
  void EndPresses();  // without a click

  static constexpr long Never = std::numeric_limits<long>::max();

  long m_steps_from = Never;  // that frame on, while it is active and started
  bool m_on = true;
  bool m_active = false;
  bool m_takes_drags = true;
  int m_fingers = 0;  // that press it
  bool m_created = false;
  bool m_started = false;
  bool m_arrange_requested = false;
  bool m_may_have_routines = false;
  long m_first_step = 0;  // the frame after its creation
  long m_number = 0;
  SceneObject* m_object = nullptr;
  const ClassInfo* m_class = nullptr;
};

// The step order of tweens, clips, particles and springs.
constexpr int MotionOrder = 1000;

template <class T>
T* SceneObject::Get() const {
  for (const auto& each : m_components) {
    if (each->IsDying() && !IsDying()) continue;
    if (T* found = dynamic_cast<T*>(each.get())) return found;
  }
  return nullptr;
}

template <class T>
T* SceneObject::GetBelow() const {
  if (T* found = Get<T>()) return found;
  for (const auto& child : m_children) {
    if (!child->IsShownSelf()) continue;
    if (T* found = child->GetBelow<T>()) return found;
  }
  return nullptr;
}

template <class T>
T* SceneObject::GetAbove() const {
  for (const SceneObject* each = this; each; each = each->m_parent) {
    if (T* found = each->Get<T>()) return found;
  }
  return nullptr;
}

template <class T>
std::vector<T*> SceneObject::All() const {
  std::vector<T*> found;
  for (const auto& each : m_components) {
    if (each->IsDying() && !IsDying()) continue;
    if (T* component = dynamic_cast<T*>(each.get())) found.push_back(component);
  }
  return found;
}

template <class T>
std::vector<T*> SceneObject::AllBelow() const {
  std::vector<T*> found = All<T>();
  for (const auto& child : m_children) {
    const std::vector<T*> more = child->AllBelow<T>();
    found.insert(found.end(), more.begin(), more.end());
  }
  return found;
}

template <class T>
T& SceneObject::Add() {
  return static_cast<T&>(AddComponent(ClassInfo::Of<T>()));
}

template <class T>
bool FieldTraits<Ref<T>>::Point(Ref<T>& ref, SceneObject& target) {
  if constexpr (std::is_same_v<T, SceneObject>) {
    ref = &target;
  } else {
    ref = target.Get<T>();
  }
  return static_cast<bool>(ref);
}

template <class T>
const T* Template<T>::Get() const {
  const SceneObject* original = Original();
  if constexpr (std::is_same_v<T, SceneObject>) {
    return original;
  } else {
    return original ? original->Get<T>() : nullptr;
  }
}

template <class T>
T* Template<T>::Create(SceneObject* parent) const {
  SceneObject* copy = CreateFrom(Original(), parent);
  if constexpr (std::is_same_v<T, SceneObject>) {
    return copy;
  } else {
    return copy ? copy->Get<T>() : nullptr;
  }
}
