#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "platform/base/ForEach.h"

struct EnumName {
  std::string_view Name;
  int Value;
};

// Declares an enumeration that knows the names of its members:
//
//   ENUM(ProductType, None = 0, Money = 4, Woods)
//
// A member converts to int implicitly. An int converts only explicitly: ProductType(row.Type).
//
// Names, Name and Find are templates, so that only files that call them have to compile them.
#define ENUM(Enum, ...)                                                         \
  struct Enum {                                                                 \
    enum Values : int { __VA_ARGS__ };                                          \
    constexpr Enum() = default;                                                 \
    constexpr Enum(Values value) : m_value(value) {}                            \
    constexpr explicit Enum(int value) : m_value(static_cast<Values>(value)) {} \
    constexpr operator Values() const { return m_value; }                       \
    template <class = void>                                                     \
    static std::span<const EnumName> Names() {                                  \
      static constexpr EnumName names[] = {FOR_EACH(ENUM_NAME, , __VA_ARGS__)}; \
      return names;                                                             \
    }                                                                           \
    template <class = void>                                                     \
    std::string_view Name() const {                                             \
      return NameOfValue(Names(), m_value);                                     \
    }                                                                           \
    template <class = void>                                                     \
    static std::optional<Enum> Find(std::string_view name) {                    \
      const EnumName* found = FindByName(Names(), name);                        \
      return found ? std::optional(Enum(found->Value)) : std::nullopt;          \
    }                                                                           \
                                                                                \
   private:                                                                     \
    Values m_value = static_cast<Values>(0);                                    \
  };
#define ENUM_NAME(unused, member) EnumName{WithoutValue(#member), (KeepEnumValue)member},

// ENUM_NAME creates expressions such as `(KeepEnumValue)Money = 4`. This type ignores the assignment, so the result is
// the value of Money.
struct KeepEnumValue {
  int Value;
  constexpr explicit KeepEnumValue(int value) : Value(value) {}
  constexpr const KeepEnumValue& operator=(int) const { return *this; }
  constexpr operator int() const { return Value; }
};

constexpr std::string_view WithoutValue(std::string_view member) {
  return member.substr(0, member.find_first_of(" ="));
}

// The name of the first member with that value, or "" if there is none.
constexpr std::string_view NameOfValue(std::span<const EnumName> names, int value) {
  for (const EnumName& each : names) {
    if (each.Value == value) return each.Name;
  }
  return {};
}

constexpr const EnumName* FindByName(std::span<const EnumName> names, std::string_view name) {
  for (const EnumName& each : names) {
    if (each.Name == name) return &each;
  }
  return nullptr;
}
