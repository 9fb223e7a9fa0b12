#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Math.h"
#include "platform/base/Text.h"
#include "platform/scene/Ref.h"
#include "platform/scene/Template.h"

class ClassInfo;
class Component;
class SceneObject;
struct OperationArguments;

// Names a function to call, such as "OnClickClose". The call searches `from` and its ancestors for a component that has
// this function.
struct Binding {
  std::string Operation;

  explicit operator bool() const { return !Operation.empty(); }
  Component* FindTarget(const SceneObject& from) const;
  bool operator()(const SceneObject& from, const OperationArguments& arguments) const;
};

// These functions convert the text of an XML attribute into the value of a component's field. They return false if the
// text is not valid.
bool ReadValue(std::string_view text, int& value);
bool ReadValue(std::string_view text, float& value);
bool ReadValue(std::string_view text, bool& value);
bool ReadValue(std::string_view text, std::string& value);
bool ReadValue(std::string_view text, Vec2& value);   // "x,y"
bool ReadValue(std::string_view text, Vec3& value);   // "x,y" or "x,y,z"
bool ReadValue(std::string_view text, Rect& value);   // "x,y,width,height"
bool ReadValue(std::string_view text, Color& value);  // "#rrggbb" or "#rrggbbaa"
bool ReadValue(std::string_view text, Binding& value);
bool ReadValue(std::string_view text, TemplateBase& value);
template <class Enum>
requires requires { Enum::Names(); }
bool ReadValue(std::string_view text, Enum& value) {
  const auto found = Enum::Find(Trim(text));
  if (found) value = *found;
  return found.has_value();
}
template <class T>
bool ReadValue(std::string_view, Ref<T>&) {
  return false;
}
template <class Value>
bool ReadValue(std::string_view text, std::vector<Value>& list) {  // "a;b;c"
  list.clear();
  if (Trim(text).empty()) return true;
  for (std::string_view each : Split(text, ';')) {
    Value value{};
    if (!ReadValue(each, value)) return false;
    list.push_back(std::move(value));
  }
  return true;
}

// Implements functions of ClassField that depend on the type of the field. This version is for plain values such as
// numbers and texts.
template <class Value>
struct FieldTraits {
  static constexpr bool IsReference = false, IsList = false;
  static bool Point(Value&, SceneObject&) { return false; }
  static bool IsEmpty(const Value&) { return false; }
  static const ClassInfo* Target() { return nullptr; }
  static void UseDefaultLook(Value&) {}
  static void FollowCopy(Value&) {}
};

template <class T>
struct FieldTraits<Template<T>> : FieldTraits<int> {
  static bool Point(Template<T>&, SceneObject&) { return false; }
  static bool IsEmpty(const Template<T>& value) { return !value; }
  static void UseDefaultLook(Template<T>& value);
  static void FollowCopy(Template<T>&) {}
};

template <class T>
struct FieldTraits<Ref<T>> {
  static constexpr bool IsReference = true, IsList = false;
  static bool Point(Ref<T>& ref, SceneObject& target);
  static bool IsEmpty(const Ref<T>& ref) { return !ref; }
  static const ClassInfo* Target();
  static void UseDefaultLook(Ref<T>&) {}
  static void FollowCopy(Ref<T>& ref) { ref.FollowCopy(); }
};

template <class T>
struct FieldTraits<std::vector<Ref<T>>> {
  static constexpr bool IsReference = true, IsList = true;
  static bool Point(std::vector<Ref<T>>& list, SceneObject& target) {
    Ref<T> ref;
    if (!FieldTraits<Ref<T>>::Point(ref, target)) return false;
    list.push_back(std::move(ref));
    return true;
  }
  static bool IsEmpty(const std::vector<Ref<T>>& list) { return list.empty(); }
  static const ClassInfo* Target() { return FieldTraits<Ref<T>>::Target(); }
  static void UseDefaultLook(std::vector<Ref<T>>&) {}
  static void FollowCopy(std::vector<Ref<T>>& list) {
    for (Ref<T>& each : list) each.FollowCopy();
  }
};
