#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/base/DateTime.h"
#include "platform/storage/Resources.h"

// What the tables need from the layers above them, which put their own in place here.
namespace DataServices {

// The binary asset of a name such as "BinaryProductData_30001", or none.
inline std::function<std::optional<std::string>(const std::string& name)> LoadBinary = [](const std::string& name) {
  return Resources::Bytes("Bundles/BinDB/" + name);
};

// The date and time by the game server's clock.
inline std::function<DateTime()> CurDateTime = Clock::LocalNow;

}  // namespace DataServices
