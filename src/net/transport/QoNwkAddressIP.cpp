/*
 * Converts IPv4 addresses between dotted text and four bytes.
 */
#include "net/transport/QoNwkAddressIP.h"

#include <vector>

#include "platform/base/Text.h"

namespace QoNetwork {

bool QoNwkAddressIP::StrTo(std::string_view text, QoNwkAddressIP& address) {
  const std::vector<std::string_view> parts = Split(text, '.');
  QoNwkAddressIP read;
  if (parts.size() != read.Sections.size()) return false;
  for (std::size_t i = 0; i < parts.size(); ++i) {
    const std::optional<int> value = ParseInt(parts[i]);
    // Checked before the cast, which would turn 256 into 0.
    if (!value || *value < 0 || *value > 255) return false;
    read.Sections[i] = static_cast<std::uint8_t>(*value);
  }
  address = read;
  return true;
}

std::string QoNwkAddressIP::GetIP() const {
  return FormatText("{0}.{1}.{2}.{3}", Sections[0], Sections[1], Sections[2], Sections[3]);
}

}  // namespace QoNetwork
