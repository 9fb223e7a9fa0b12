#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace QoNetwork {

struct QoNwkAddressIP {
  std::array<std::uint8_t, 4> Sections{127, 0, 0, 1};

  // Reads "10.0.0.1". Any other text gives false and leaves the address as it was.
  static bool StrTo(std::string_view text, QoNwkAddressIP& address);
  std::string GetIP() const;
};

}  // namespace QoNetwork
