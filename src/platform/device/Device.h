#pragma once

#include <cstddef>
#include <string>

#include "platform/base/Enum.h"

ENUM(DeviceKind, Desktop, Android, IPhone, DeveloperTool)

// The machine the game runs on.
namespace Device {

// Stays the same on this device, and says nothing about it. Accounts hang on it: a log line shows its beginning only.
const std::string& UniqueId();

DeviceKind Kind();
bool IsPhone();
void SetKind(DeviceKind kind);  // for tests of what only one kind does

// Digits and dots: "1.2.3".
const std::string& ApplicationVersion();
void SetApplicationVersion(std::string version);

// Where a screen can be turned, only between the two landscapes.
void KeepLandscape();
void KeepAwake(bool awake);

struct MemoryFigures {
  std::size_t Total = 0;     // in use, in bytes
  std::size_t Reserved = 0;  // taken from the system
  std::size_t Unused = 0;    // the difference
  std::size_t HeapSize = 0, HeapUsed = 0;
};
MemoryFigures Memory();

}  // namespace Device
