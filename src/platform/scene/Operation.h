#pragma once

#include <functional>
#include <string>
#include <type_traits>

#include "platform/base/Fields.h"
#include "platform/base/Math.h"

class Component;
class SceneObject;

// The arguments for an operation, which is a member function that XML templates can call by name. Each parameter of the
// operation gets the value that has the same type.
struct OperationArguments {
  SceneObject* Sender = nullptr;
  bool Pressed = false;
  Vec2 Place;  // in pixels: for a press, the position of the finger; for a drag, its movement
  float Value = 0;
  std::string Text;
};

using Operation = std::function<void(Component&, const OperationArguments&)>;

// Lists the member functions that XML templates can call by name, for example for a click of a button.
#define OPERATIONS(Class, ...) MEMBER_LIST(VisitOperations, Class, __VA_ARGS__)

template <class Asking, class Visitor>
constexpr void VisitOperations(const void*, std::type_identity<Asking>, Visitor&&) {}

// Returns the member of `arguments` that has the type `Parameter`: Pressed for a bool, for example.
template <class Parameter>
decltype(auto) ArgumentFor(const OperationArguments& arguments) {
  using Type = std::remove_cvref_t<Parameter>;
  if constexpr (std::is_same_v<Type, SceneObject*>) {
    return arguments.Sender;
  } else if constexpr (std::is_same_v<Type, bool>) {
    return arguments.Pressed;
  } else if constexpr (std::is_same_v<Type, Vec2>) {
    return arguments.Place;
  } else if constexpr (std::is_same_v<Type, float>) {
    return arguments.Value;
  } else {
    static_assert(std::is_same_v<Type, std::string>, "an operation takes SceneObject*, bool, Vec2, float or a text");
    return (arguments.Text);  // in parentheses, so that decltype(auto) is a reference
  }
}

template <class Class, class... Parameters>
Operation MakeOperation(void (Class::*member)(Parameters...)) {
  return [member](Component& component, [[maybe_unused]] const OperationArguments& arguments) {
    (static_cast<Class&>(component).*member)(ArgumentFor<Parameters>(arguments)...);
  };
}
