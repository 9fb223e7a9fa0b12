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

// Like FIELDS, but for references and templates that may stay empty: no default object is created for them.
#define OPTIONAL_FIELDS(Class, ...) MEMBER_LIST(VisitOptionalFields, Class, __VA_ARGS__)

template <class Asking, class Visitor>
constexpr void VisitOptionalFields(const void*, std::type_identity<Asking>, Visitor&&) {}

// Registers a component class, so that XML templates and SceneObject::Add can create it. To be written once for each
// class, in its .cpp file.
#define COMPONENT(Class) [[maybe_unused]] static const ClassInfo& class_info_of_##Class = ClassInfo::Register<Class>();

// Access to one field of a component class by its name in XML templates.
class ClassField {
 public:
  ClassField(std::string_view member, bool optional) : Name(NameOf(member)), IsOptional(optional) {}
  virtual ~ClassField() = default;

  // Sets the field from a text. Returns false if the text is no valid value. References are set by Point instead.
  virtual bool Read(Component& owner, std::string_view text) const = 0;

  // Lets the field refer to `target` or, for a field such as Ref<Label>, to the Label of `target`. If the field is a
  // list, adds the reference to the list.
  virtual bool Point(Component& owner, SceneObject& target) const = 0;
  virtual bool IsReference() const = 0;  // whether the field is a reference or a list of references
  virtual bool IsList() const = 0;
  virtual const class ClassInfo* Target() const = 0;  // the class that a reference points to; null for SceneObject

  // Whether a reference or a Template<T> is empty. Always false for plain values such as numbers.
  virtual bool IsEmpty(const Component& owner) const = 0;
  // If the field is a Template<T> that names no XML file, makes it create simple objects with a component T.
  // Template<SceneObject> stays empty.
  virtual void UseDefaultLook(Component& owner) const = 0;
  virtual const Binding* AsBinding(const Component& owner) const = 0;  // null if the field is no Binding

  virtual void Copy(const Component& from, Component& to) const = 0;
  // After a tree of objects was copied, replaces a reference into the original tree by one into the copy.
  virtual void FollowCopy(Component& copy) const = 0;

  // The field's name in XML templates: FontSize for a member called m_font_size.
  static std::string NameOf(std::string_view member);

  std::string Name;
  bool IsOptional;
};

template <class Value>
class ClassFieldOf;

// Describes a component class at run time: its name, its fields and its operations.
class ClassInfo {
 public:
  // Returns the description of the component class T. Throws if the class was not registered with the macro COMPONENT.
  template <class T>
  static const ClassInfo& Of() {
    static const ClassInfo& info = Known(typeid(T));
    return info;
  }
  template <class T>
  static const ClassInfo& Register() {
    static const ClassInfo info = Describe<T>();
    Register(info, typeid(T));
    return info;
  }
  static const ClassInfo* Find(std::string_view name);
  static const ClassInfo* Find(const std::type_info& type);
  static std::vector<const ClassInfo*> All();
  static std::string NameOf(const std::type_info& type);

  const ClassField* FindField(std::string_view name) const;
  const Operation* FindOperation(std::string_view name) const;

  std::string Name;
  std::vector<std::unique_ptr<ClassField>> Fields;
  std::vector<std::pair<std::string_view, Operation>> Operations;  // if a name is there twice, the last one counts
  std::unique_ptr<Component> (*Make)() = nullptr;                  // creates a component; null for an abstract class
  // False if a reference to this class stays empty when the XML template has no object for it.
  bool HasDefaultLook = true;
  bool TakesSteps = true;  // false if Step is not overridden, and so does nothing

  void CopyFields(const Component& from, Component& to) const {
    for (const auto& each : Fields) each->Copy(from, to);
  }
  void FollowCopies(Component& copy) const {
    for (const auto& each : Fields) each->FollowCopy(copy);
  }

 private:
  void Add(ClassField* field);  // takes ownership
  void Add(std::string_view name, Operation operation);
  template <class T>
  static ClassInfo Describe();
  static void Register(const ClassInfo& info, const std::type_info& type);
  static const ClassInfo& Known(const std::type_info& type);
};

// Implements ClassField for fields of the type Value.
template <class Value>
class ClassFieldOf : public ClassField {
 public:
  using Traits = FieldTraits<Value>;

  ClassFieldOf(std::string_view name, bool optional, Value Component::*member)
      : ClassField(name, optional), m_member(member) {}

  bool Read(Component& owner, std::string_view text) const override { return ReadValue(text, owner.*m_member); }
  bool Point(Component& owner, SceneObject& target) const override { return Traits::Point(owner.*m_member, target); }
  bool IsReference() const override { return Traits::IsReference; }
  bool IsList() const override { return Traits::IsList; }
  const ClassInfo* Target() const override { return Traits::Target(); }
  bool IsEmpty(const Component& owner) const override { return Traits::IsEmpty(owner.*m_member); }
  void UseDefaultLook(Component& owner) const override { Traits::UseDefaultLook(owner.*m_member); }
  const Binding* AsBinding([[maybe_unused]] const Component& owner) const override {
    if constexpr (std::is_base_of_v<Binding, Value>) return &(owner.*m_member);
    return nullptr;
  }
  void Copy(const Component& from, Component& to) const override { to.*m_member = from.*m_member; }
  void FollowCopy(Component& copy) const override { Traits::FollowCopy(copy.*m_member); }

 private:
  Value Component::*m_member;
};

// Instantiates ClassFieldOf for the listed types. If the first argument is `extern`, only declares that another file
// instantiates it.
#define FIELD_TYPES(optional_extern, ...) FOR_EACH(FIELD_TYPE, optional_extern, __VA_ARGS__)
#define FIELD_TYPE(optional_extern, Type) optional_extern template class ClassFieldOf<Type>;
#define PLAIN_FIELD_TYPES int, float, bool, std::string, Vec2, Vec3, Color, Ref<SceneObject>, Template<SceneObject>
FIELD_TYPES(extern, PLAIN_FIELD_TYPES)  // instantiated in ClassInfo.cpp

// Describes the component class T, so that XML templates can create components of this class and set their fields. Runs
// once for each class, when the program starts.
template <class T>
ClassInfo ClassInfo::Describe() {
  ClassInfo info;
  info.Name = NameOf(typeid(T));
  info.HasDefaultLook = T::HasDefaultLook;
  // False if Step is overridden: &T::Step then has another type, or is private.
  constexpr bool inherits_step = requires { requires std::is_same_v<decltype(&T::Step), void (Component::*)(float)>; };
  info.TakesSteps = !inherits_step;

  // ClassFieldOf only takes pointers to members of Component, so `member` is converted to one.
  const auto add_field = [&info]<class Class, class Value>(std::string_view name, Value Class::*member) {
    info.Add(new ClassFieldOf<Value>(name, /*optional=*/false, static_cast<Value Component::*>(member)));
  };
  const auto add_optional_field = [&info]<class Class, class Value>(std::string_view name, Value Class::*member) {
    info.Add(new ClassFieldOf<Value>(name, /*optional=*/true, static_cast<Value Component::*>(member)));
  };
  const auto add_operation = [&info](std::string_view name, auto member) { info.Add(name, MakeOperation(member)); };
  // VisitFields calls add_field for each member that T or one of its base classes lists with FIELDS.
  constexpr const T* class_tag = nullptr;  // only tells the compiler which class is meant
  VisitFields(class_tag, std::type_identity<void>{}, add_field);
  VisitOptionalFields(class_tag, std::type_identity<void>{}, add_optional_field);
  VisitOperations(class_tag, std::type_identity<void>{}, add_operation);

  if constexpr (!std::is_abstract_v<T>) {
    info.Make = [] { return std::unique_ptr<Component>(new T); };
  }
  return info;
}

template <class T>
const ClassInfo* FieldTraits<Ref<T>>::Target() {
  if constexpr (std::is_same_v<T, SceneObject>) {
    return nullptr;
  } else {
    static const ClassInfo unregistered;  // for a T that is not registered with COMPONENT
    const ClassInfo* info = ClassInfo::Find(typeid(T));
    return info ? info : &unregistered;
  }
}

template <class T>
void FieldTraits<Template<T>>::UseDefaultLook(Template<T>& value) {
  if constexpr (!std::is_same_v<T, SceneObject>) value.UseDefaultLook(ClassInfo::Of<T>());
}
