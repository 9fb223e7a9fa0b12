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

// A piece of behaviour on a scene object. Derived classes override hooks such as Created and Step. Timed calls,
// routines and subscriptions of the component end with it.
class Component : public RefTarget, public Listener {
 public:
  SceneObject& Object() const { return *m_object; }
  const ClassInfo& Class() const { return *m_class; }

  // Whether code can create an object for a Ref to this class if the XML template has none. Derived classes can set
  // this to false.
  static constexpr bool HasDefaultLook = true;

  // A component that is off gets no steps, touches or timed calls. It still handles events.
  bool IsOn() const { return m_on; }
  void SetOn(bool on);
  // True while the component is on and not destroyed, and its object is shown.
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

  // A number that is higher than those of all components created before.
  long CreationNumber() const { return m_number; }

  // Removes this component from its object, and deletes it at the end of the frame. The object stays.
  void Destroy();

  // After(...) calls a function once, Every(...) again and again, also while the object is hidden. Times are seconds of
  // game time.
  template <class Call>
  TimedCall After(float delay, Call call) {
    return Schedule(delay, 0, AsFunction(std::move(call)));
  }
  template <class Call>
  TimedCall Every(float period, Call call) {
    return Every(period, period, std::move(call));
  }
  template <class Call>
  TimedCall Every(float first, float period, Call call) {
    return Schedule(first, period, AsFunction(std::move(call)));
  }

  void Run(Routine routine);
  // Ends all routines of this component. A routine that calls this itself still runs up to its next co_await.
  void StopRoutines();

  // Calls one of the functions that the class or a base class lists in its OPERATIONS macro, by its name. Returns false
  // if there is none of that name.
  bool Call(std::string_view operation, const OperationArguments& arguments = {});

  // The component's name for the log: "Button on UIBtnClose".
  std::string Describe() const override;

 protected:
  // Requests a call of Arrange before the next drawing. Several requests cause only one call.
  void RequestArrange();
  // To be called by an override of Dragged that ignores the movement, so that the touch can still become a click.
  void DeclineDrag() { m_takes_drags = false; }

 private:
  friend class ClassInfo;
  friend class FrameLoop;
  friend class SceneObject;
  friend class Stage;
  friend class TemplateFile;
  friend class Touches;
  friend class TreeCopy;

  // Called once, when the component becomes part of the scene, even if its object is hidden. The fields that a template
  // sets have their values by then.
  virtual void Created() {}
  virtual void Enabled() {}   // IsActive has become true
  virtual void Disabled() {}  // IsActive has become false, but the component is not being destroyed
  virtual void Start() {}     // called once, after the first Enabled and before the first Step
  // A step of the game while the component is active. The argument is the length of the step in game seconds.
  virtual void Step(float) {}
  virtual void Arrange() {}          // called once before the next drawing, if RequestArrange was called
  virtual void ChildrenChanged() {}  // the object got or lost a child, or one was shown or hidden
  virtual void Destroyed() {}        // called once, before the component is deleted, while its references still work
  virtual void Pressed(bool) {}      // true: a finger touched the object; false: the press has ended
  virtual void Dragged(Vec2) { DeclineDrag(); }  // the finger on the object has moved by this many pixels
  virtual void Clicked() {}                      // the finger was lifted over the object, and no drag was accepted

  // A component that draws something adds itself to the stage here. The stage collects all that is drawn in a frame.
  virtual void AddToStage(class Stage&) {}

  // Builds the look of a component that no XML template describes, and returns its area. The first argument is the name
  // of the object.
  virtual Rect BuildDefaultLook(std::string_view, const DefaultParts& parts) { return SetInLines(parts, WidthOfRows); }

  // Components with lower numbers get their Step first.
  virtual int StepOrder() const { return 0; }

  TimedCall Schedule(float delay, float period, std::function<void()> call);
  template <class Call>
  std::function<void()> AsFunction(Call call) {
    return call;
  }
  template <class Owner>
  std::function<void()> AsFunction(void (Owner::*call)()) {
    return [self = static_cast<Owner*>(this), call] { (self->*call)(); };
  }
  void UpdateActive();
  void UpdateStepping() { m_steps_from = m_active && m_started ? m_first_step : Never; }
  void EndPresses();  // without a click

  static constexpr long Never = std::numeric_limits<long>::max();

  long m_steps_from = Never;  // the first frame with a Step; Never while the component is inactive or not started
  bool m_on = true;
  bool m_active = false;
  bool m_takes_drags = true;
  int m_fingers = 0;  // the number of fingers that press this component
  bool m_created = false;
  bool m_started = false;
  bool m_arrange_requested = false;
  bool m_may_have_routines = false;
  long m_first_step = 0;  // the number of the first frame that may call Step: the one after the component's creation
  long m_number = 0;      // higher than those of all components created before
  SceneObject* m_object = nullptr;
  const ClassInfo* m_class = nullptr;
};

// The StepOrder of animations, such as tweens. Components with a lower StepOrder get their Step earlier.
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
