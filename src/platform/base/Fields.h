#pragma once

#include <string_view>
#include <type_traits>

#include "platform/base/ForEach.h"

// Lists the fields of a class that tables or templates may set, or that the sandbox server saves:
//
//   struct CheckInData {
//     int ID = 0, Month = 0;
//     FIELDS(CheckInData, ID, Month)
//   };
//
// ForEachField<CheckInData>(visit) calls visit("ID", &CheckInData::ID) and so on for each field, after those that the
// base classes have listed.
#define FIELDS(Class, ...) MEMBER_LIST(VisitFields, Class, __VA_ARGS__)

template <class Class, class Visitor>
constexpr void ForEachField(Visitor&& visit) {
  VisitFields(static_cast<const Class*>(nullptr), std::type_identity<void>{}, visit);
}

// Defines a friend function that visits the members of the base classes, and then the listed ones. Each class with such
// a list has its own overload of the function. To visit the members of the base classes, the overload calls the
// function again, with its own class as `Asking`. The condition after `requires` excludes the overload of this class,
// so the compiler chooses that of the nearest base class. If no base class has one, it chooses an empty function such
// as the one below.
#define MEMBER_LIST(Function, Class, ...)                                                                           \
  template <class Asking, class Visitor>                                                                            \
  requires(!std::is_same_v<Asking, Class>) friend constexpr void Function(const Class*, std::type_identity<Asking>, \
                                                                          Visitor&& visit) {                        \
    Function(static_cast<const Class*>(nullptr), std::type_identity<Class>{}, visit);                               \
    FOR_EACH(MEMBER_LIST_VISIT, Class, __VA_ARGS__)                                                                 \
  }
#define MEMBER_LIST_VISIT(Class, member) visit(std::string_view(#member), &Class::member);

template <class Asking, class Visitor>
constexpr void VisitFields(const void*, std::type_identity<Asking>, Visitor&&) {}
