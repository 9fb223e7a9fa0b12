#pragma once

#include <string_view>
#include <type_traits>

#include "platform/base/ForEach.h"

// Lists the fields of a class whose values can come from files, such as data tables and XML templates:
//
//   struct CheckInData {
//     int ID = 0, Month = 0;
//     FIELDS(CheckInData, ID, Month)
//   };
//
// ForEachField<CheckInData>(visit) calls visit("ID", &CheckInData::ID) and so on for each field.
#define FIELDS(Class, ...) MEMBER_LIST(VisitFields, Class, __VA_ARGS__)

template <class Class, class Visitor>
constexpr void ForEachField(Visitor&& visit) {
  VisitFields(static_cast<const Class*>(nullptr), std::type_identity<void>{}, visit);
}

// Defines a function that visits the members of the base class, and then the listed ones. Without `requires`, its call
// for the base class would call the function itself again.
#define MEMBER_LIST(Function, Class, ...)                                                                           \
  template <class Asking, class Visitor>                                                                            \
  requires(!std::is_same_v<Asking, Class>) friend constexpr void Function(const Class*, std::type_identity<Asking>, \
                                                                          Visitor&& visit) {                        \
    Function(static_cast<const Class*>(nullptr), std::type_identity<Class>{}, visit);                               \
    FOR_EACH(MEMBER_LIST_VISIT, Class, __VA_ARGS__)                                                                 \
  }
#define MEMBER_LIST_VISIT(Class, member) visit(std::string_view(#member), &Class::member);

// For classes that neither have nor inherit FIELDS: visits nothing.
template <class Asking, class Visitor>
constexpr void VisitFields(const void*, std::type_identity<Asking>, Visitor&&) {}
