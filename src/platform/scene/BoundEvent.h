#pragma once

#include <string>
#include <type_traits>
#include <utility>

#include "platform/base/Event.h"
#include "platform/scene/Operation.h"
#include "platform/scene/SceneObject.h"
#include "platform/scene/Value.h"

// An event of a component that a template may bind to an operation, too: OnClick="OnClickBtnClose". The operation
// comes before the handlers that code has added, and ends with them when the event is cleared.
template <class... Arguments>
class BoundEvent : public Event<Arguments...>, public Binding {
 public:
  void Clear() {
    Operation.clear();
    Event<Arguments...>::Clear();
  }
  bool HasListeners() const { return !Operation.empty() || Event<Arguments...>::HasListeners(); }

  // Raised by the component on the object that has the event.
  void operator()(SceneObject& owner, Arguments... arguments) const {
    OperationArguments offered{.Sender = &owner, .Text = {}};
    (Offer(offered, arguments), ...);
    const typename Event<Arguments...>::Pointers pointers(arguments...);
    this->Raise(pointers.To, [&] { Binding::operator()(owner, offered); });
  }

 private:
  static void Offer(OperationArguments& offered, bool pressed) { offered.Pressed = pressed; }
  static void Offer(OperationArguments& offered, Vec2 place) { offered.Place = place; }
  static void Offer(OperationArguments& offered, float value) { offered.Value = value; }
};
