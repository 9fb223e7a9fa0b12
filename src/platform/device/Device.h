#pragma once

#include <cstddef>
#include <string>

#include "platform/base/Enum.h"

// DeveloperTool means that the game runs inside a tool of its developers. There, the game is allowed to play by itself,
// and purchases cost no real money.
ENUM(DeviceKind, Desktop, Android, IPhone, DeveloperTool)

// The machine the game runs on.
namespace Device {

// A random id of this device. It can replace the password at a login, so never log more than its beginning.
const std::string& UniqueId();

DeviceKind Kind();
bool IsPhone();
void SetKind(DeviceKind kind);  // for tests

// The version of the game, which consists of digits and dots: "1.2.3".
const std::string& ApplicationVersion();
void SetApplicationVersion(std::string version);

// Keeps the picture in landscape format when the player turns the device.
void KeepLandscape();
void KeepAwake(bool awake);  // true: the screen saver stays off

// How many bytes of memory the program uses.
struct MemoryFigures {
  std::size_t Total = 0;     // despite its name, only the memory in use: Reserved minus Unused
  std::size_t Reserved = 0;  // physical memory that the system has given to the program
  std::size_t Unused = 0;    // about how much of Reserved is free for new objects
  std::size_t HeapSize = 0;  // the whole heap, including parts that are not in physical memory
  std::size_t HeapUsed = 0;  // the part of the heap that is in use
};
MemoryFigures Memory();

}  // namespace Device
