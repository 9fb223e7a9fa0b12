#pragma once

#include <cstddef>
#include <string>

#include "platform/base/Enum.h"

ENUM(DeviceKind, Desktop, Android, IPhone, DeveloperTool)

// The machine the game runs on.
namespace Device {

// A random id that is created once and saved in the game's data folder. A player can log in with it instead of
// a password, so never log more than its beginning.
const std::string& UniqueId();

DeviceKind Kind();
bool IsPhone();
void SetKind(DeviceKind kind);  // for tests

// Digits and dots: "1.2.3".
const std::string& ApplicationVersion();
void SetApplicationVersion(std::string version);

// Allows only landscape format on devices that can turn the picture.
void KeepLandscape();
void KeepAwake(bool awake);  // true: the screen saver stays off

struct MemoryFigures {
  std::size_t Total = 0;     // bytes in use: Reserved minus Unused
  std::size_t Reserved = 0;  // bytes of memory that the system has given to the program
  std::size_t Unused = 0;    // bytes of the heap that are free for new objects
  std::size_t HeapSize = 0;  // bytes of the heap, from which the program allocates its objects
  std::size_t HeapUsed = 0;  // bytes of the heap that are in use
};
MemoryFigures Memory();

}  // namespace Device
