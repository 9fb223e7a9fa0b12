#pragma once

#include <functional>
#include <string>
#include <type_traits>

#include "platform/base/Fields.h"
#include "platform/base/Math.h"

class Component;
class SceneObject;

// What a caller by name has to offer. An operation takes what its parameters ask for, by their type.
struct OperationArguments {
  SceneObject* Sender = nullptr;
  bool Pressed = false;
  Vec2 Place;  // a movement, or a place on the screen
  float Value = 0;
  std::string Text;
};

using Operation = std::function<void(Component&, const OperationArguments&)>;

// The member functions that templates may bind to buttons, tween ends and animation events, named once at the end of
// the class body. Only these can be called by name. The list continues that of the base.
#define OPERATIONS(Class, ...) MEMBER_LIST(VisitOperations, Class, __VA_ARGS__)

template <class Asking, class Visitor>
constexpr void VisitOperations(const void*, std::type_identity<Asking>, Visitor&&) {}

template <class Parameter>
decltype(auto) TakeArgument(const OperationArguments& arguments) {
  using Plain = std::remove_cvref_t<Parameter>;
  if constexpr (std::is_same_v<Plain, SceneObject*>) {
    return arguments.Sender;
  } else if constexpr (std::is_same_v<Plain, bool>) {
    return arguments.Pressed;
  } else if constexpr (std::is_same_v<Plain, Vec2>) {
    return arguments.Place;
  } else if constexpr (std::is_same_v<Plain, float>) {
    return arguments.Value;
  } else {
    static_assert(std::is_same_v<Plain, std::string>, "an operation takes SceneObject*, bool, Vec2, float or a text");
    return (arguments.Text);
  }
}

template <class Class, class... Parameters>
Operation MakeOperation(void (Class::*member)(Parameters...)) {
  return [member](Component& component, [[maybe_unused]] const OperationArguments& arguments) {
    (static_cast<Class&>(component).*member)(TakeArgument<Parameters>(arguments)...);
  };
}
