#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Math.h"

// What a clip makes of one value of a part, over time. Between two keys the value changes gently.
template <class Value>
struct ClipTrack {
  struct Key {
    float Time = 0;
    Value What{};
  };
  std::vector<Key> Keys;

  // `length` is that of a loop, whose last key leads to its first; 0 for a clip that ends. There must be a key.
  const Key& KeyBefore(float time, float length) const;
  Value At(float time, float length) const;
};

// A movement of a model: what its parts do, relative to how they stand, and what happens when.
struct ClipData {
  struct Part {
    std::string Name;
    ClipTrack<Vec2> Position, Scale;
    ClipTrack<float> Rotation;
    ClipTrack<std::string> Picture;  // from the folder of the part's own picture; holds until the next key
  };
  struct Event {
    std::string Name;
    float Time = 0;
  };

  std::string Name;
  float Length = 0;  // in seconds
  bool Loop = false;
  std::vector<Part> Parts;
  std::vector<Event> Events;  // by their time
};

// A clip, or none. Clips are known without a display, as their lengths and events decide battles. They stand in sets
// in content/Clips; values are written "time:value", for example
//
//   <Clips>
//     <Clip Name="Attack" Length="0.8">
//       <Part Name="ArmFront" Rotation="0:0; 0.4:70; 0.5:-40; 0.8:0"/>
//       <Event Name="Shoot" Time="0.5"/>
//     </Clip>
//   </Clips>
class Clip {
 public:
  Clip() = default;

  // "Human/Walk" is the clip Walk of content/Clips/Human.xml. A missing one is a line in the log.
  static Clip Load(std::string_view path);
  static std::vector<Clip> LoadSet(std::string_view set);
  static void Declare(std::string_view set, std::string text);  // instead of a file, for tests

  explicit operator bool() const { return m_data != nullptr; }
  const ClipData* operator->() const { return m_data; }
  bool operator==(const Clip&) const = default;

 private:
  explicit Clip(const ClipData* data) : m_data(data) {}
  const ClipData* m_data = nullptr;
};

bool ReadValue(std::string_view text, Clip& clip);
