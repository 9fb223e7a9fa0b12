#pragma once

#include <string>
#include <type_traits>
#include <utility>

#include "platform/base/Event.h"
#include "platform/scene/Operation.h"
#include "platform/scene/SceneObject.h"
#include "platform/scene/Value.h"

// An event that can also call a function named in an XML template, as in OnClick="OnClickBtnClose". The component
// that has the function must list it in its OPERATIONS.
template <class... Arguments>
class BoundEvent : public Event<Arguments...>, public Binding {
 public:
  void Clear() {
    Operation.clear();
    Event<Arguments...>::Clear();
  }
  bool HasListeners() const { return !Operation.empty() || Event<Arguments...>::HasListeners(); }

  // Raises the event. `owner` is the object whose component has the event.
  void operator()(SceneObject& owner, Arguments... arguments) const {
    OperationArguments for_operation{.Sender = &owner, .Text = {}};
    (SetArgument(for_operation, arguments), ...);
    const typename Event<Arguments...>::Pointers pointers(arguments...);
    this->Raise(pointers.To, [&] { Binding::operator()(owner, for_operation); });
  }

 private:
  static void SetArgument(OperationArguments& arguments, bool pressed) { arguments.Pressed = pressed; }
  static void SetArgument(OperationArguments& arguments, Vec2 place) { arguments.Place = place; }
  static void SetArgument(OperationArguments& arguments, float value) { arguments.Value = value; }
};
