/*
 * Keeps the run-time descriptions of component classes findable by name and by C++ type.
 * Registration enters each description in both tables during static initialization, and the
 * lookups then read them. The tables hold only pointers, because each description is a static
 * object inside the Register template.
 */
#include "platform/scene/ClassInfo.h"

#include <cxxabi.h>

#include <cctype>
#include <cstdlib>
#include <stdexcept>
#include <typeindex>
#include <unordered_map>

#include "platform/scene/Component.h"

// The empty first argument leaves out `extern`, so this emits the code that the header only
// declares; without it, linking would fail.
FIELD_TYPES(, PLAIN_FIELD_TYPES)

namespace {

// Created at the first call, so registration works in whatever order the .cpp files are
// initialized. It is never deleted, so it also outlasts static destruction.
std::unordered_map<std::string_view, const ClassInfo*>& ByName() {
  static auto* classes = new std::unordered_map<std::string_view, const ClassInfo*>;
  return *classes;
}
std::unordered_map<std::type_index, const ClassInfo*>& ByType() {
  static auto* classes = new std::unordered_map<std::type_index, const ClassInfo*>;
  return *classes;
}

template <class Map, class Key>
const ClassInfo* FindIn(const Map& classes, const Key& key) {
  const auto found = classes.find(key);
  return found == classes.end() ? nullptr : found->second;
}

}  // namespace

void ClassInfo::Register(const ClassInfo& info, const std::type_info& type) {
  // The key is a view into info.Name, so that string must not change afterwards.
  ByName()[info.Name] = &info;
  ByType()[type] = &info;
}

const ClassInfo* ClassInfo::Find(std::string_view name) { return FindIn(ByName(), name); }
const ClassInfo* ClassInfo::Find(const std::type_info& type) { return FindIn(ByType(), std::type_index(type)); }

std::vector<const ClassInfo*> ClassInfo::All() {
  std::vector<const ClassInfo*> all;
  for (const auto& [type, info] : ByType()) all.push_back(info);
  return all;
}

const ClassInfo& ClassInfo::Known(const std::type_info& type) {
  if (const ClassInfo* info = Find(type)) return *info;
  throw std::logic_error("the line COMPONENT(" + NameOf(type) + ") is missing");
}

std::string ClassInfo::NameOf(const std::type_info& type) {
  // Returns a buffer from malloc, or null on failure; free accepts both.
  char* readable = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
  std::string name = readable ? readable : type.name();
  std::free(readable);
  // Drops namespaces: "game::Button" gives "Button". Without a colon, npos + 1 wraps to 0 and the
  // whole name stays.
  return name.substr(name.rfind(':') + 1);
}

void ClassInfo::Add(ClassField* field) { Fields.emplace_back(field); }
void ClassInfo::Add(std::string_view name, Operation operation) { Operations.emplace_back(name, std::move(operation)); }

// Returns the name that templates use for a member of a class, such as FontSize for m_font_size. Names that do not
// begin with "m_" stay as they are.
std::string ClassField::NameOf(std::string_view member) {
  if (!member.starts_with("m_")) return std::string(member);
  std::string name;
  bool begins_word = true;
  for (char letter : member.substr(2)) {
    // An underscore is dropped but capitalizes the next letter: m_is_on gives IsOn.
    if (letter != '_') name += begins_word ? static_cast<char>(std::toupper(letter)) : letter;
    begins_word = letter == '_';
  }
  return name;
}

const ClassField* ClassInfo::FindField(std::string_view name) const {
  for (const auto& each : Fields) {
    if (each->Name == name) return each.get();
  }
  return nullptr;
}

const Operation* ClassInfo::FindOperation(std::string_view name) const {
  // Searches backwards so that the last entry wins, while FindField returns the first match.
  for (auto each = Operations.rbegin(); each != Operations.rend(); ++each) {
    if (each->first == name) return &each->second;
  }
  return nullptr;
}
