#include "tests/support/RestlessFinger.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

#include "platform/base/Number.h"
#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/BoxCollider.h"
#include "platform/ui/touch/Hand.h"
#include "platform/ui/touch/Touches.h"
#include "platform/ui/widgets/TextInput.h"

namespace {

constexpr float FrameSeconds = 0.1f;

int FromEnvironment(const char* name, int otherwise) {
  const char* value = std::getenv(name);
  return ParseInt(value ? value : "").value_or(otherwise);
}

void Wait(float seconds) {
  for (; seconds > 0; seconds -= FrameSeconds) Engine::Frame(FrameSeconds);
}

std::string PathOf(const SceneObject& object) {
  return object.Parent() ? PathOf(*object.Parent()) + "/" + object.Name() : "";
}

// Whether the finger must not touch the object. Most of these buttons quit the game. The last one feeds a boss: in
// tests the client does not inform the server about that, so client and server would differ afterwards.
bool IsLeftAlone(const SceneObject* object) {
  constexpr std::string_view buttons[] = {"/UIBtnExit", "/BtnQuit", "UIMyHeroInfo(Clone)/UIBtnQuit",
                                          "UIWarriorFeedInfo(Clone)/UIBtnFeed"};
  const std::string path = object ? PathOf(*object) : "";
  return std::ranges::any_of(buttons, [&path](std::string_view button) { return path.ends_with(button); });
}

void FindColliders(const SceneObject& object, std::vector<const BoxCollider*>& found) {
  if (!object.IsShown()) return;
  if (const BoxCollider* collider = object.Get<BoxCollider>()) found.push_back(collider);
  for (const SceneObject* each : object.Children()) FindColliders(*each, found);
}

}  // namespace

unsigned RestlessFinger::Seed() { return static_cast<unsigned>(FromEnvironment("RESTLESS_SEED", 1)); }
int RestlessFinger::MovesOr(int otherwise) { return FromEnvironment("RESTLESS_MOVES", otherwise); }

// Returns everything that reacts to touches and has its middle on the screen, even if something else covers it.
std::vector<RestlessFinger::Target> RestlessFinger::FindTargets() {
  std::vector<const BoxCollider*> colliders;
  FindColliders(Engine::Root(), colliders);
  const Rect screen{0, 0, Screen::Pixels().x, Screen::Pixels().y};
  std::vector<Target> targets;
  for (const BoxCollider* each : colliders) {
    const Rect area = each->Bounds();
    const Vec2 middle = each->Object().WorldPlacement()({area.x + area.width / 2, area.y + area.height / 2});
    const Vec2 pixels = Camera::ToPixels({middle.x, middle.y, 0});
    if (screen.Contains(pixels)) targets.push_back({PathOf(each->Object()), pixels, &each->Object()});
  }
  return targets;
}

// Picks targets at random until one is not covered by something else, and touches it. Returns false if all are covered.
bool RestlessFinger::TouchAny(const std::vector<Target>& targets, float seconds, Vec2 way) {
  // The more often a target was touched, the less likely it is picked again.
  constexpr double WeightOfNewTarget = 4;
  std::vector<double> weights;
  for (const Target& each : targets) {
    const auto times = m_times_touched.find(each.Name);
    weights.push_back(times == m_times_touched.end() ? WeightOfNewTarget : 1.0 / times->second);
  }
  for (std::size_t left = targets.size(); left > 0; --left) {
    const std::size_t drawn = std::discrete_distribution<std::size_t>(weights.begin(), weights.end())(m_random);
    const Target& target = targets[drawn];
    weights[drawn] = 0;
    const bool is_covered = Touches::Pick(target.Pixels) != target.Object;
    if (is_covered) continue;
    ++m_times_touched[target.Name];
    Touch(target, seconds, way);
    return true;
  }
  return false;
}

// Picks a random number from 0 to 99, which decides the kind of the move. Most moves are short taps on something.
void RestlessFinger::Move() {
  const auto up_to = [this](float most) { return most * static_cast<float>(Below(1000)) / 1000; };
  const Target anywhere{"anywhere", {up_to(Screen::Pixels().x), up_to(Screen::Pixels().y)}};
  const Vec2 way{up_to(1600) - 800, up_to(600) - 300};
  const int die = Below(100);
  if (TextInput::Typing() && die < 70) {
    Type();
  } else if (die < 4) {
    Back();
  } else if (die < 7) {
    Touch(anywhere, /*seconds=*/0);
  } else if (die < 15) {
    Touch(anywhere, /*seconds=*/0.3f, way);  // drags
  } else if (die < 19) {
    TouchAny(FindTargets(), /*seconds=*/0.3f, way);
  } else {
    TouchAny(FindTargets(), /*seconds=*/die < 24 ? up_to(2) : 0);  // holds the finger down, or only taps
  }
  // One time out of ten, the next move follows at once, without a frame in between.
  if (Below(10) > 0) Wait(Below(4) == 0 ? FrameSeconds : 0.4f);
}

// Makes a random move that probably closes something. Sometimes touches anything, in case a panel can only be left in
// another way.
void RestlessFinger::MoveHomeward() {
  // Words in the names of buttons that close something
  constexpr std::string_view ways_out[] = {"Close", "Back", "Cancel", "Continue", "Skip"};
  std::vector<Target> targets = FindTargets(), exits;
  for (const Target& each : targets) {
    const std::string_view name = std::string_view(each.Name).substr(each.Name.rfind('/'));
    if (std::ranges::any_of(ways_out, [name](auto word) { return name.find(word) != name.npos; }))
      exits.push_back(each);
  }
  const int die = Below(10);  // this random number decides about the move
  if (TextInput::Typing() && die < 5) {
    Type();
  } else {
    // Usually touches a button that closes something, unless all of them are covered.
    const bool has_touched_exit = die < 8 && TouchAny(exits);
    // Otherwise touches anything or presses Back, each about half of the time.
    const bool has_touched = has_touched_exit || (die % 2 == 1 && TouchAny(targets));
    if (!has_touched) Back();
  }
  Wait(1);
}

// Presses the target, moves the finger by `way` in small steps, and lifts it. If `seconds` is 0, lifts it at once.
void RestlessFinger::Touch(const Target& target, float seconds, Vec2 way) {
  if (IsLeftAlone(Touches::Pick(target.Pixels))) return;
  Note((way != Vec2() ? "drag " : seconds > 0 ? "hold " : "tap ") + target.Name);
  Touches::Handle({.What = InputEvent::Kind::Press, .Position = target.Pixels});
  for (float done = FrameSeconds; done < seconds + FrameSeconds; done += FrameSeconds) {
    Touches::Handle({.What = InputEvent::Kind::Move, .Position = target.Pixels + way * std::min(done / seconds, 1.0f)});
    Wait(FrameSeconds);
  }
  Touches::Handle({.What = InputEvent::Kind::Release, .Position = target.Pixels + way});
}

void RestlessFinger::Type() {
  const std::string texts[] = {"海岛", "anna", "GIFT0001", "[ff0000]x[-]", "%s'\"<", "-1", " ", std::string(5000, 'w')};
  const std::string& text = texts[Below(std::size(texts))];
  Note("type " + text.substr(0, 20));
  Touches::Handle({.What = InputEvent::Kind::Text, .Text = text});
}

void RestlessFinger::Back() {
  Note("back");
  Hand::Back();
  Wait(FrameSeconds);
}

void RestlessFinger::Note(std::string move) {
  m_last_moves.push_back(std::move(move));
  if (m_last_moves.size() > 12) m_last_moves.pop_front();
}

std::string RestlessFinger::LastMoves() const {
  std::string text;
  for (const std::string& each : m_last_moves) text += "  " + each + "\n";
  return text;
}
