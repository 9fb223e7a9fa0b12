#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "platform/base/Fields.h"
#include "platform/scene/Operation.h"
#include "platform/scene/Value.h"

class Component;
class SceneObject;

// Like FIELDS, for references that get no default look when a template does not mention them, because the class
// behaves differently without them.
#define OPTIONAL_FIELDS(Class, ...) MEMBER_LIST(VisitOptionalFields, Class, __VA_ARGS__)

template <class Asking, class Visitor>
constexpr void VisitOptionalFields(const void*, std::type_identity<Asking>, Visitor&&) {}

// Makes a component class known to templates by its name. Once, in the class's .cpp file.
#define COMPONENT(Class) [[maybe_unused]] static const ClassInfo& class_info_of_##Class = ClassInfo::Register<Class>();

// One field of a component class, for those who know it only by name.
class ClassField {
 public:
  ClassField(std::string_view member, bool optional) : Name(NameOf(member)), IsOptional(optional) {}
  virtual ~ClassField() = default;

  // Sets a value from its text; false when the text is none, and for references.
  virtual bool Read(Component& owner, std::string_view text) const = 0;

  // References: to the object or its component of the right class; false when the object has none. A list gets one
  // more entry.
  virtual bool Point(Component& owner, SceneObject& target) const = 0;
  virtual bool IsReference() const = 0;
  virtual bool IsList() const = 0;
  virtual const class ClassInfo* Target() const = 0;  // null for a reference to a plain object

  virtual bool IsEmpty(const Component& owner) const = 0;
  virtual void UseDefaultLook(Component& owner) const = 0;
  virtual const Binding* AsBinding(const Component& owner) const = 0;  // null for any other value

  // As templates write it: a member called m_font_size is FontSize.
  static std::string NameOf(std::string_view member);

  std::string Name;
  bool IsOptional;
};

// What is known of a component class at run time: its name, its fields and its operations.
class ClassInfo {
 public:
  template <class T>
  static const ClassInfo& Of() {
    static const ClassInfo info = Describe<T>();
    return info;
  }
  template <class T>
  static const ClassInfo& Register() {
    Register(Of<T>());
    return Of<T>();
  }
  static const ClassInfo* Find(std::string_view name);
  static std::string NameOf(const std::type_info& type);

  const ClassField* FindField(std::string_view name) const;
  const Operation* FindOperation(std::string_view name) const;

  std::string Name;
  std::vector<std::unique_ptr<ClassField>> Fields;
  std::vector<std::pair<std::string_view, Operation>> Operations;  // of equal names the last holds
  std::unique_ptr<Component> (*Make)() = nullptr;                  // null for an abstract class
  bool HasDefaultLook = true;
  void (*CopyFields)(const Component& from, Component& to) = nullptr;
  void (*FollowCopies)(Component& copy) = nullptr;  // see Ref::FollowCopy

 private:
  template <class T>
  static ClassInfo Describe();
  static void Register(const ClassInfo& info);
};

template <class Class, class Value>
class ClassFieldOf : public ClassField {
 public:
  using Traits = FieldTraits<Value>;

  ClassFieldOf(std::string_view name, bool optional, Value Class::*member)
      : ClassField(name, optional), m_member(member) {}

  bool Read(Component& owner, std::string_view text) const override { return ReadValue(text, ValueOf(owner)); }
  bool Point(Component& owner, SceneObject& target) const override { return Traits::Point(ValueOf(owner), target); }
  bool IsReference() const override { return Traits::IsReference; }
  bool IsList() const override { return Traits::IsList; }
  const ClassInfo* Target() const override { return Traits::Target(); }
  bool IsEmpty(const Component& owner) const override {
    return Traits::IsEmpty(ValueOf(const_cast<Component&>(owner)));
  }
  void UseDefaultLook(Component& owner) const override { Traits::UseDefaultLook(ValueOf(owner)); }
  const Binding* AsBinding([[maybe_unused]] const Component& owner) const override {
    if constexpr (std::is_base_of_v<Binding, Value>) return &ValueOf(const_cast<Component&>(owner));
    return nullptr;
  }

 private:
  Value& ValueOf(Component& owner) const { return static_cast<Class&>(owner).*m_member; }
  Value Class::*m_member;
};

// Visits the fields of both lists.
template <class T, class Visitor>
constexpr void ForEachClassField(Visitor&& visit) {
  constexpr const T* none = nullptr;
  VisitFields(none, std::type_identity<void>{}, visit);
  VisitOptionalFields(none, std::type_identity<void>{}, visit);
}

template <class T>
ClassInfo ClassInfo::Describe() {
  ClassInfo info;
  info.Name = NameOf(typeid(T));
  info.HasDefaultLook = T::HasDefaultLook;
  const auto add_field = [&info](bool optional) {
    return [&info, optional]<class Class, class Value>(std::string_view name, Value Class::*member) {
      info.Fields.push_back(std::make_unique<ClassFieldOf<Class, Value>>(name, optional, member));
    };
  };
  constexpr const T* none = nullptr;
  VisitFields(none, std::type_identity<void>{}, add_field(false));
  VisitOptionalFields(none, std::type_identity<void>{}, add_field(true));
  VisitOperations(none, std::type_identity<void>{}, [&info](std::string_view name, auto member) {
    info.Operations.emplace_back(name, MakeOperation(member));
  });
  if constexpr (!std::is_abstract_v<T>) {
    info.Make = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
  }
  info.CopyFields = [](const Component& from, Component& to) {
    ForEachClassField<T>(
        [&](std::string_view, auto member) { static_cast<T&>(to).*member = static_cast<const T&>(from).*member; });
  };
  info.FollowCopies = [](Component& copy) {
    ForEachClassField<T>([&](std::string_view, auto member) {
      auto& value = static_cast<T&>(copy).*member;
      FieldTraits<std::remove_reference_t<decltype(value)>>::FollowCopy(value);
    });
  };
  return info;
}

template <class T>
const ClassInfo* FieldTraits<Ref<T>>::Target() {
  if constexpr (std::is_same_v<T, SceneObject>) {
    return nullptr;
  } else {
    return &ClassInfo::Of<T>();
  }
}

template <class T>
void FieldTraits<Template<T>>::UseDefaultLook(Template<T>& value) {
  if constexpr (!std::is_same_v<T, SceneObject>) value.UseDefaultLook(ClassInfo::Of<T>());
}
