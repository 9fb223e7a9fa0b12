#pragma once

#include <string_view>
#include <type_traits>

#include "platform/base/ForEach.h"

// The fields of a class that data may set, named once, at the end of its body:
//
//   struct CheckInData {
//     int ID = 0, Month = 0;
//     FIELDS(CheckInData, ID, Month)
//   };
//
// The list continues that of the nearest base with a list of its own. ForEachField<T>(visit) calls
// visit("ID", &CheckInData::ID) for each of them, the base's fields first.
#define FIELDS(Class, ...) MEMBER_LIST(VisitFields, Class, __VA_ARGS__)

template <class Class, class Visitor>
constexpr void ForEachField(Visitor&& visit) {
  VisitFields(static_cast<const Class*>(nullptr), std::type_identity<void>{}, visit);
}

// Writes a function that visits the named members after those of the nearest base. A class that asks for its base's
// list does not see its own, so that the next best match is the nearest base; without one it is the function below.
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
