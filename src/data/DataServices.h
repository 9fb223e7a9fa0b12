#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/base/DateTime.h"
#include "platform/storage/Resources.h"

// Functions that the code in src/data calls. Other parts of the game can replace them.
namespace DataServices {

// Returns the content of a binary file, such as "BinaryProductData_100500", or nothing if there is none.
inline std::function<std::optional<std::string>(const std::string& name)> LoadBinary = [](const std::string& name) {
  return Resources::Bytes("Bundles/BinDB/" + name);
};

// The current date and time: those of this machine, until Common replaces the function by the game server's clock.
inline std::function<DateTime()> CurDateTime = Clock::LocalNow;

}  // namespace DataServices
