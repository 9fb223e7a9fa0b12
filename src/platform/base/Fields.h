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
#define FIELDS(Class, ...)                                                                         \
  template <class Asking, class Visitor>                                                           \
    requires(!std::is_same_v<Asking, Class>)                                                       \
  friend constexpr void VisitFields(const Class*, std::type_identity<Asking>, Visitor&& visit) {   \
    VisitFields(static_cast<const Class*>(nullptr), std::type_identity<Class>{}, visit);           \
    FOR_EACH(FIELDS_VISIT, Class, __VA_ARGS__)                                                     \
  }
#define FIELDS_VISIT(Class, field) visit(std::string_view(#field), &Class::field);

// Reached when no base has a list. A class that asks for its base's list does not see its own, so the next
// best match is the nearest base.
template <class Asking, class Visitor>
constexpr void VisitFields(const void*, std::type_identity<Asking>, Visitor&&) {}

template <class Class, class Visitor>
constexpr void ForEachField(Visitor&& visit) {
  VisitFields(static_cast<const Class*>(nullptr), std::type_identity<void>{}, visit);
}
