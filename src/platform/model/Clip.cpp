#include "platform/model/Clip.h"

#include <algorithm>
#include <deque>
#include <map>

#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "platform/base/xml/Xml.h"
#include "platform/scene/Value.h"
#include "platform/storage/Resources.h"

namespace {

constexpr float ShortestLength = 0.01f, GreatestLength = 1000;

struct Library {
  std::deque<ClipData> Clips;  // never removed, because objects of the class Clip point to them
  std::map<std::string, std::vector<const ClipData*>, std::less<>> Sets;
};

Library& TheLibrary() {
  static auto* library = new Library;
  return *library;
}

template <class Value>
bool ReadTarget(std::string_view text, Value& value) {
  return ReadValue(text, value);
}
// Reads a scale or a position: "x,y", or one number that is used for x and y.
bool ReadTarget(std::string_view text, Vec2& value) {
  if (text.find(',') != text.npos) return ReadValue(text, value);
  const bool is_valid = ReadValue(text, value.x);
  value.y = value.x;
  return is_valid;
}

// Reads the key frames of an animation track. Returns false if one is invalid, or if they are not sorted by time.
template <class Value>
bool ReadTrack(std::string_view text, ClipTrack<Value>& track) {
  // The text is a list of key frames. Each has a time and a target value, as in "0:0; 0.4:70".
  for (std::string_view each : Split(text, ';')) {
    const std::size_t colon = each.find(':');
    typename ClipTrack<Value>::Key key;
    if (colon == each.npos || !ReadValue(each.substr(0, colon), key.Time)) return false;
    if (!ReadTarget(Trim(each.substr(colon + 1)), key.Target)) return false;
    track.Keys.push_back(key);
  }
  return std::ranges::is_sorted(track.Keys, {}, &ClipTrack<Value>::Key::Time);
}

// Reads a file with a set of clips, which are animations of a model. Logs errors with their lines in the file.
class ClipFile {
 public:
  ClipFile(std::string_view name, std::string text) : m_name(name), m_document(std::move(text)) {}

  std::vector<const ClipData*> Read() {
    std::vector<const ClipData*> clips;
    if (!m_document.Root()) Log::Write(LogLevel::Error, m_name + ": " + m_document.Error());
    for (XmlElement each = m_document.Root().FirstChild(); each; each = each.Next()) {
      clips.push_back(&TheLibrary().Clips.emplace_back(ReadClip(each)));
    }
    return clips;
  }

 private:
  // Reads one clip: its name and length, how it moves the parts of the model, and its events.
  ClipData ReadClip(XmlElement element) {
    ClipData clip;
    element.ForEachAttribute([&](std::string_view name, std::string_view value) {
      Check(element, name, value, [&] {
        if (name == "Name") return ReadValue(value, clip.Name);
        if (name == "Length") return ReadValue(value, clip.Length);
        if (name == "Loop") return ReadValue(value, clip.Loop);
        return false;
      });
    });
    if (!(clip.Length >= ShortestLength && clip.Length <= GreatestLength)) {
      LogError(element, clip.Name + " needs a length in seconds");
      clip.Length = ShortestLength;
    }
    for (XmlElement child = element.FirstChild(); child; child = child.Next()) {
      if (child.Tag() == "Event") {
        clip.Events.push_back(ReadEvent(child));
      } else {
        clip.Parts.push_back(ReadPart(child));
      }
    }
    std::ranges::stable_sort(clip.Events, {}, &ClipData::Event::Time);
    return clip;
  }

  // Reads the name of an event and its time in the clip.
  ClipData::Event ReadEvent(XmlElement element) {
    ClipData::Event event;
    element.ForEachAttribute([&](std::string_view name, std::string_view value) {
      Check(element, name, value, [&] {
        if (name == "Name") return ReadValue(value, event.Name);
        return name == "Time" && ReadValue(value, event.Time);
      });
    });
    return event;
  }

  // Reads how the clip moves one part of the model.
  ClipData::Part ReadPart(XmlElement element) {
    ClipData::Part part;
    element.ForEachAttribute([&](std::string_view name, std::string_view value) {
      Check(element, name, value, [&] {
        if (name == "Name") return ReadValue(value, part.Name);
        if (name == "Position") return ReadTrack(value, part.Position);
        if (name == "Scale") return ReadTrack(value, part.Scale);
        if (name == "Rotation") return ReadTrack(value, part.Rotation);
        return name == "Picture" && ReadTrack(value, part.Picture);
      });
    });
    return part;
  }

  // Calls read(), and logs an error if it returns false.
  template <class Reader>
  void Check(XmlElement element, std::string_view name, std::string_view value, const Reader& read) {
    if (!read()) LogError(element, "\"" + std::string(value) + "\" is no " + std::string(name));
  }
  void LogError(XmlElement element, const std::string& what) {
    Log::Write(LogLevel::Error, m_name + ".xml:" + std::to_string(element.Line()) + ": " + what);
  }

  std::string m_name;
  XmlDocument m_document;
};

// Returns the clips of a set. Reads its file at the first call.
const std::vector<const ClipData*>& FindSet(std::string_view set) {
  const auto found = TheLibrary().Sets.find(set);
  if (found != TheLibrary().Sets.end()) return found->second;
  const std::string name = "Clips/" + std::string(set);
  const std::optional<std::string> text = Resources::Text(name);
  if (!text) Log::Write(LogLevel::Error, "There are no clips " + std::string(set));
  // A missing file becomes an empty set, so that the error is logged only once.
  std::vector<const ClipData*>& clips = TheLibrary().Sets[std::string(set)];
  if (text) clips = ClipFile(name, *text).Read();
  return clips;
}

}  // namespace

template <class Value>
const typename ClipTrack<Value>::Key& ClipTrack<Value>::KeyBefore(float time, float loop_length) const {
  const auto next = std::ranges::upper_bound(Keys, time, {}, &Key::Time);
  if (next != Keys.begin()) return *std::prev(next);
  const bool loops = loop_length > 0;
  return loops ? Keys.back() : Keys.front();
}
template const ClipTrack<std::string>::Key& ClipTrack<std::string>::KeyBefore(float, float) const;

template <class Value>
const typename ClipTrack<Value>::Key& ClipTrack<Value>::KeyAfter(float time, float loop_length) const {
  const auto next = std::ranges::upper_bound(Keys, time, {}, &Key::Time);
  if (next != Keys.end()) return *next;
  const bool loops = loop_length > 0;
  return loops ? Keys.front() : Keys.back();
}

// Returns the value of the track at `time`, interpolated between the key frames before and after it.
template <class Value>
Value ClipTrack<Value>::At(float time, float loop_length) const {
  const Key& before = KeyBefore(time, loop_length);
  const Key& after = KeyAfter(time, loop_length);
  float duration = after.Time - before.Time;
  float passed = time - before.Time;
  // After the last key of a loop comes the first key of the next round, in which the time begins at 0 again.
  const bool is_next_key_in_next_round = after.Time <= before.Time, is_time_in_next_round = time < before.Time;
  if (is_next_key_in_next_round) duration += loop_length;
  if (is_time_in_next_round) passed += loop_length;
  if (duration <= 0) return before.Target;
  const float part = passed / duration;
  const float eased = part * part * (3 - 2 * part);  // begins and ends slowly
  return Lerp(before.Target, after.Target, eased);
}
template Vec2 ClipTrack<Vec2>::At(float, float) const;
template float ClipTrack<float>::At(float, float) const;

// Finds a clip by its path "Set/Name". Logs an error and returns an empty clip if it does not exist.
Clip Clip::Load(std::string_view path) {
  const std::size_t slash = path.rfind('/');
  const std::string_view name = path.substr(slash + 1);
  if (slash != path.npos) {
    for (const ClipData* each : FindSet(path.substr(0, slash))) {
      if (each->Name == name) return Clip(each);
    }
  }
  Log::Write(LogLevel::Error, "There is no clip " + std::string(path));
  return {};
}

std::vector<Clip> Clip::LoadSet(std::string_view set) {
  std::vector<Clip> clips;
  for (const ClipData* each : FindSet(set)) clips.push_back(Clip(each));
  return clips;
}

void Clip::Declare(std::string_view set, std::string text) {
  TheLibrary().Sets[std::string(set)] = ClipFile("Clips/" + std::string(set), std::move(text)).Read();
}

bool ReadValue(std::string_view text, Clip& clip) {
  clip = Trim(text).empty() ? Clip() : Clip::Load(Trim(text));
  return clip || Trim(text).empty();
}
