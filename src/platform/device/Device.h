#pragma once

#include <cstddef>
#include <string>

#include "platform/base/Enum.h"

ENUM(DeviceKind, Desktop, Android, IPhone, DeveloperTool)

// The machine the game runs on.
namespace Device {

// A random id that is created once and then stays the same on this device. It gives access to accounts, so never log
// more than its beginning.
const std::string& UniqueId();

DeviceKind Kind();
bool IsPhone();
void SetKind(DeviceKind kind);  // for tests

// Digits and dots: "1.2.3".
const std::string& ApplicationVersion();
void SetApplicationVersion(std::string version);

// Keeps a screen that can be rotated from changing to portrait.
void KeepLandscape();
void KeepAwake(bool awake);

struct MemoryFigures {
  std::size_t Total = 0;     // in use, in bytes
  std::size_t Reserved = 0;  // taken from the system
  std::size_t Unused = 0;    // Reserved minus Total
  std::size_t HeapSize = 0;  // the size of the heap, from which the program allocates
  std::size_t HeapUsed = 0;  // the part of the heap that is in use
};
MemoryFigures Memory();

}  // namespace Device
