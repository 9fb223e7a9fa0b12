#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "platform/base/Text.h"
#include "platform/ui/widgets/Label.h"

// Makes a text that a player has typed safe to show in a label: cuts long texts, and disables markup and line breaks.
inline std::string DisplayText(std::string_view text, std::size_t most_units) {
  std::u16string units = ToUtf16(text);
  if (units.size() > most_units) {
    // Some characters, such as emoji, take two units, which must not be separated.
    const bool is_second_of_pair = (units[most_units] & 0xFC00) == 0xDC00;
    const std::size_t end = is_second_of_pair ? most_units - 1 : most_units;
    units.replace(end, units.npos, u"…");
  }
  const auto is_control = [](char16_t unit) { return unit < u' '; };
  std::ranges::replace_if(units, is_control, u' ');
  return EscapeMarkup(FromUtf16(units));
}

// Makes the name of a player or a tribe safe to show in a label, and shortens long names.
inline std::string DisplayName(std::string_view name) { return DisplayText(name, 16); }
