#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace QoNetwork {

struct QoNwkAddressIP {
  std::array<std::uint8_t, 4> Sections{127, 0, 0, 1};

  // Parses a text such as "10.0.0.1". If the text is no address, returns false and leaves the result unchanged.
  static bool StrTo(std::string_view text, QoNwkAddressIP& address);
  std::string GetIP() const;
};

}  // namespace QoNetwork
