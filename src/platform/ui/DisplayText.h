#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "platform/base/Text.h"
#include "platform/ui/widgets/Label.h"

// What another player typed, fit for a label or for a place in a sentence: on one line, no longer than so many UTF-16
// units and a "…", and with none of its brackets read as colours.
inline std::string DisplayText(std::string_view text, std::size_t most_units) {
  std::u16string units = ToUtf16(text);
  if (units.size() > most_units) {
    const bool splits_pair = (units[most_units] & 0xFC00) == 0xDC00;
    units.replace(most_units - splits_pair, units.npos, u"…");
  }
  const auto is_control = [](char16_t unit) { return unit < u' '; };
  std::ranges::replace_if(units, is_control, u' ');
  return EscapeMarkup(FromUtf16(units));
}

inline std::string DisplayName(std::string_view name) { return DisplayText(name, 16); }
