/*
 * Converts attribute text into typed values, and finds and calls the component function that a
 * binding names. An overload of ReadValue returns false if the text does not fit its type, which
 * TemplateFile logs as an error. Those for vectors and rectangles split the text at commas and
 * pass each part to the float overload.
 */
#include "platform/scene/Value.h"

#include <charconv>

#include "platform/base/Number.h"
#include "platform/scene/Component.h"
#include "platform/storage/Resources.h"

namespace {

// On failure `value` keeps what it held before.
template <class Value, class Parsed>
bool Assign(std::optional<Parsed> parsed, Value& value) {
  if (parsed) value = *parsed;
  return parsed.has_value();
}

}  // namespace

// Searches the object `from`, and then its ancestors, for a component that has the function `Operation`.
Component* Binding::FindTarget(const SceneObject& from) const {
  for (const SceneObject* each = &from; each; each = each->Parent()) {
    for (Component* component : each->All<Component>()) {
      if (component->Class().FindOperation(Operation)) return component;
    }
  }
  return nullptr;
}

// Returns false without a search if no operation is set, and also if no target is found.
bool Binding::operator()(const SceneObject& from, const OperationArguments& arguments) const {
  Component* target = Operation.empty() ? nullptr : FindTarget(from);
  return target && target->Call(Operation, arguments);
}

bool ReadValue(std::string_view text, int& value) { return Assign(ParseInt(text), value); }
bool ReadValue(std::string_view text, float& value) { return Assign(ParseFloat(text), value); }
bool ReadValue(std::string_view text, bool& value) { return Assign(ParseBool(text), value); }
bool ReadValue(std::string_view text, std::string& value) {
  value = text;
  return true;
}
bool ReadValue(std::string_view text, Vec2& value) {
  const auto parts = Split(text, ',');
  // Stops at the first bad part, so "5,a" returns false but has already set x to 5.
  return parts.size() == 2 && ReadValue(parts[0], value.x) && ReadValue(parts[1], value.y);
}
bool ReadValue(std::string_view text, Vec3& value) {
  const auto parts = Split(text, ',');
  // With two parts, z keeps its value: "2,3" turns a scale of 1,1,1 into 2,3,1.
  return (parts.size() == 2 || parts.size() == 3) && ReadValue(parts[0], value.x) && ReadValue(parts[1], value.y) &&
         (parts.size() == 2 || ReadValue(parts[2], value.z));
}
bool ReadValue(std::string_view text, Rect& value) {
  const auto parts = Split(text, ',');
  return parts.size() == 4 && ReadValue(parts[0], value.x) && ReadValue(parts[1], value.y) &&
         ReadValue(parts[2], value.width) && ReadValue(parts[3], value.height);
}

// Reads a colour from "#rrggbb" or "#rrggbbaa". Returns false if the text is anything else.
bool ReadValue(std::string_view text, Color& value) {
  text = Trim(text);
  unsigned number = 0;
  if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return false;
  const auto result = std::from_chars(text.data() + 1, text.data() + text.size(), number, 16);
  // Parsing stops at the first character that is no hex digit, so "#12x456" ends early and is
  // rejected here.
  if (result.ptr != text.data() + text.size()) return false;
  // "#ff8000" becomes 0xFF8000FF, which puts red in the top byte for both lengths.
  if (text.size() == 7) number = number << 8 | 0xFF;  // without an alpha value the colour is opaque
  const auto byte_at = [number](int shift) { return static_cast<float>(number >> shift & 0xFF) / 255; };
  value = {byte_at(24), byte_at(16), byte_at(8), byte_at(0)};
  return true;
}
bool ReadValue(std::string_view text, Binding& value) {
  value.Operation = Trim(text);
  return true;
}
bool ReadValue(std::string_view text, TemplateBase& value) {
  value.SetPath(Trim(text));
  const std::string file = "Bundles/" + std::string(value.Path());
  // Reports a missing file as soon as the attribute is read, yet still returns true. An empty path
  // is not checked.
  if (!value.Path().empty() && Resources::Find(file, {".xml"}).empty()) Resources::ReportDamage(file);
  return true;
}
