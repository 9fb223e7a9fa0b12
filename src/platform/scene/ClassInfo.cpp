#include "platform/scene/ClassInfo.h"

#include <cxxabi.h>

#include <cctype>
#include <cstdlib>
#include <unordered_map>

#include "platform/scene/Component.h"

namespace {

std::unordered_map<std::string_view, const ClassInfo*>& Classes() {
  static auto* classes = new std::unordered_map<std::string_view, const ClassInfo*>;
  return *classes;
}

}  // namespace

void ClassInfo::Register(const ClassInfo& info) { Classes()[info.Name] = &info; }

const ClassInfo* ClassInfo::Find(std::string_view name) {
  const auto found = Classes().find(name);
  return found == Classes().end() ? nullptr : found->second;
}

std::string ClassInfo::NameOf(const std::type_info& type) {
  char* readable = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
  std::string name = readable ? readable : type.name();
  std::free(readable);
  return name.substr(name.rfind(':') + 1);
}

std::string ClassField::NameOf(std::string_view member) {
  if (!member.starts_with("m_")) return std::string(member);
  std::string name;
  bool begins_word = true;
  for (char letter : member.substr(2)) {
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
  for (auto each = Operations.rbegin(); each != Operations.rend(); ++each) {
    if (each->first == name) return &each->second;
  }
  return nullptr;
}
