#pragma once

#include <string_view>
#include <type_traits>

#include "platform/base/ForEach.h"

// Lists those fields of a class that a data table or an XML template can set, or that the sandbox server saves:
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

// Defines a friend function that visits the listed members of a class. If a class B derives from A, and both have a
// list, the function visits the members of A first, and then those of B.
//
// Each class with a list has its own overload of the function, which accepts a pointer to the class. To visit the
// members of A first, the overload of B calls the function again, with a pointer to B. A's overload accepts this
// pointer, too, but the compiler would prefer B's own overload, which would then call itself. So the call also passes
// the type B as `Asking`, and the condition after `requires` excludes the overload of the class that asks.
//
// If no base class has a list, the compiler chooses the overload for `const void*`, which does nothing. Each function
// needs such an overload. That of VisitFields follows after these macros.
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
