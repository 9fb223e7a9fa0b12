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

// Defines a friend function that visits the members of the base classes, and then the listed ones. The call for the
// base classes passes this class as `Asking`, so that the function does not call itself. Instead, the compiler chooses
// the function of the nearest base class that has one, or else an empty function such as the one below.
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
