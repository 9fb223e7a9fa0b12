#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace QoNetwork {

// An IPv4 address.
class QoNwkAddressIP {
 public:
  QoNwkAddressIP() = default;
  QoNwkAddressIP(std::uint8_t b1, std::uint8_t b2, std::uint8_t b3, std::uint8_t b4) : Sections{b1, b2, b3, b4} {}

  // Reads "10.0.0.1". Any other text gives false and leaves the address as it was.
  static bool StrTo(std::string_view text, QoNwkAddressIP& address);
  std::string GetIP() const;

  std::array<std::uint8_t, 4> Sections{127, 0, 0, 1};
};

}  // namespace QoNetwork
