#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Math.h"

// The animation of one property, such as the rotation of an arm: its values at certain times. Numbers are interpolated
// smoothly between them.
template <class Value>
struct ClipTrack {
  struct Key {
    float Time = 0;
    Value Target{};
  };
  std::vector<Key> Keys;

  // There must be at least one key. `loop_length` is the clip's length if it loops, otherwise 0.
  const Key& KeyBefore(float time, float loop_length) const;
  const Key& KeyAfter(float time, float loop_length) const;
  Value At(float time, float loop_length) const;
};

// An animation of a model: how its parts move, relative to their normal pose, and which events happen when.
struct ClipData {
  struct Part {
    std::string Name;
    ClipTrack<Vec2> Position, Scale;
    ClipTrack<float> Rotation;
    ClipTrack<std::string> Picture;  // the name of a picture from the model's Skin, shown until the next key
  };
  struct Event {
    std::string Name;
    float Time = 0;
  };

  std::string Name;
  float Length = 0;  // in seconds
  bool Loop = false;
  std::vector<Part> Parts;
  std::vector<Event> Events;  // sorted by their time
};

// An animation clip, which may be empty. Each file in content/Clips is a set of clips. The keys of a track are written
// "time:value":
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

  // Loads a clip by its path. "Human/Walk", for example, is the clip Walk from content/Clips/Human.xml. Returns an
  // empty clip and logs an error if there is none.
  static Clip Load(std::string_view path);
  static std::vector<Clip> LoadSet(std::string_view set);
  static void Declare(std::string_view set, std::string text);  // adds a set whose XML is `text`, for tests

  explicit operator bool() const { return m_data != nullptr; }
  const ClipData* operator->() const { return m_data; }
  bool operator==(const Clip&) const = default;

 private:
  explicit Clip(const ClipData* data) : m_data(data) {}
  const ClipData* m_data = nullptr;
};

bool ReadValue(std::string_view text, Clip& clip);
