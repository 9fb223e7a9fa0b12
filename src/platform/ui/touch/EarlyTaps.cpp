#include "platform/ui/touch/EarlyTaps.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "platform/draw/Screen.h"
#include "platform/scene/SceneObject.h"
#include "platform/ui/touch/Terms.h"
#include "platform/ui/touch/TimeInSight.h"
#include "platform/ui/touch/WaitsUntilSeen.h"
#include "platform/ui/widgets/Button.h"
#include "platform/ui/widgets/Panel.h"

// Most taps that come too early hit the place of the last tap, where something new has appeared. So this code watches
// that place:
// 1. WatchPlace finds out what a tap would hit there now. When that changes, it begins to measure how long the player
//    can see the new object.
// 2. IsTooEarly decides whether the next tap is ignored.
// 3. RememberTap remembers each tap that is not ignored. Usually its target is then no longer new.

namespace {

using Time = Touches::Time;

constexpr float LargestPlace = 40;       // UI units; two taps that are closer together count as taps on one place
constexpr float LongestSeries = 2;       // seconds for which a series of quick taps counts as one double tap
constexpr Vec2 OffScreen{-1000, -1000};  // pixels

// Whether at least this many seconds have passed since `time`.
bool IsLongAgo(Time time, float seconds) { return Touches::Now() - time >= std::chrono::duration<float>(seconds); }

bool AreSamePlace(Vec2 a, Vec2 b) { return (a - b).Length() * Screen::UnitsPerPixel() < LargestPlace; }

// The second outermost panel around the object, because the outermost one usually contains all panels of the screen. If
// there is only one panel, returns that one; null if there is none.
Panel* WindowOf(const SceneObject* object) {
  Panel *window = nullptr, *layer = nullptr;
  while (Panel* each = object ? object->GetAbove<Panel>() : nullptr) {
    window = std::exchange(layer, each);
    object = each->Object().Parent();
  }
  return window ? window : layer;
}

// Whether another panel contains this one, as is usual for the panels of the screen. The menu that a tap on a building
// opens is a panel, too, but belongs to the scene.
bool IsOnLayer(const Panel* window) {
  const SceneObject* parent = window ? window->Object().Parent() : nullptr;
  return parent && parent->GetAbove<Panel>();
}

std::string WithoutNumbers(std::string text) {
  std::erase_if(text, [](char letter) { return letter >= '0' && letter <= '9'; });
  return text;
}

// Describes an object as the player sees it. If another object takes its place and the description is equal, nothing
// new has appeared: a list may have been created again, or its next row has moved up.
struct TapTarget {
  Ref<Panel> Window;
  bool IsInPanel = false;   // panels in the scene, such as the menu of a building, do not count
  std::string Name;         // the object's name without digits, so that all rows of a list have the same
  std::string Price;        // what a tap costs or does; "" for a button without Terms
  Ref<SceneObject> Button;  // only set for Terms that are not repeatable, to tell the buttons of two rows apart

  TapTarget() = default;
  // Describes the object that a tap hits. It is null if the tap hits nothing.
  explicit TapTarget(SceneObject* object) {
    if (!object) return;
    Panel* window = WindowOf(object);
    IsInPanel = IsOnLayer(window);
    Name = WithoutNumbers(object->Name());
    const Terms* terms = object->Get<Terms>();
    if (terms) Price = terms->Read();
    // Window and Button stay empty for a repeatable button, so that it counts as the same even if its panel is created
    // again after each tap.
    if (terms && terms->IsRepeatable) return;
    Window = window;
    if (terms) Button = object;
  }

  bool operator==(const TapTarget&) const = default;
  // Whether only numbers in the name and the price differ, as for the next grade at a higher price.
  bool IsNextStepOf(const TapTarget& other) const {
    return Name == other.Name && WithoutNumbers(Price) == WithoutNumbers(other.Price);
  }
  // Whether this is the same as before, or the same button at a lower price: many prices fall while time passes.
  bool IsStill(const TapTarget& before) const {
    // Compares the texts of the prices: of two numbers, the one with fewer digits is lower.
    const bool is_cheaper = std::pair(Price.size(), Price) < std::pair(before.Price.size(), before.Price);
    return *this == before || (Button && Button == before.Button && IsNextStepOf(before) && is_cheaper);
  }
};

Time LongAgo() { return Touches::Now() - std::chrono::hours(1); }

Time last_input = LongAgo();  // the last call of EndPause
Time last_tap = LongAgo();
Time last_watch = LongAgo();   // the last call of WatchPlace
Time last_search = LongAgo();  // the last time that WatchPlace has searched the scene; SearchSoon sets it back
bool is_finger_down = false;

// The place of the last accepted tap, and what has appeared there since. The place moves to each ignored tap nearby.
struct TappedPlace {
  Vec2 Pixels = OffScreen;
  TapTarget LastTarget;                   // the target of the last accepted tap; empty if that target counts as new
  Time LastTapTime;                       // the time of that tap
  std::vector<TapTarget> PressedButtons;  // the buttons with a Terms component that were pressed in this place

  Ref<SceneObject> ObjectNow;           // the object that a tap on this place would hit now
  TapTarget TargetNow;                  // the description of ObjectNow
  TimeInSight Sight;                    // whether the player has had the time to see ObjectNow
  bool HasAppearedBelowFinger = false;  // ObjectNow has appeared while a finger was down, which may cover it

  bool IsNear(Vec2 pixels) const { return AreSamePlace(pixels, Pixels); }
  // Whether the player has pressed this button here before. If its price has changed since, the press only counts if
  // the button is repeatable or has become cheaper.
  bool HasPressed(const TapTarget& target, bool is_repeatable) const {
    return std::ranges::any_of(PressedButtons, [&](const TapTarget& each) {
      return target.IsStill(each) || (is_repeatable && target.IsNextStepOf(each));
    });
  }
  // Whether a button with Terms has appeared here, and the player has not had the time to read it.
  bool IsUnread(const TapTarget& button, bool is_repeatable) const {
    return TargetNow != LastTarget && !Sight.IsEnough() && !HasPressed(button, is_repeatable);
  }
} tapped_place;

// A series of ignored taps on one target. When it has lasted for EarlyTaps::Patience, the next tap is accepted.
struct RepeatedTap {
  TapTarget What;
  Vec2 Pixels = OffScreen;  // about the middle of these taps
  Time Since;               // the time of the first one

  // Adds a tap to the series. A tap on something else, in another place or after a pause begins a new one.
  void Follow(const TapTarget& target, Vec2 pixels) {
    const bool is_repeated = target.IsStill(What) && AreSamePlace(pixels, Pixels) && !EarlyTaps::IsPausing();
    if (!is_repeated) Since = Touches::Now();
    What = target;
    Pixels = is_repeated ? (Pixels + pixels) * 0.5f : pixels;
  }
} repeated_tap;

// Whether a tap on something new still belongs to a double tap on the object that was there before. With `may_be_slow`,
// a longer series of quick taps also counts as a double tap, for up to two seconds. That does not hold after a tap on a
// button with Terms, because players then tap quickly to close the result.
bool EndsDoubleTap(const TapTarget& target, bool may_be_slow) {
  const bool is_new = tapped_place.TargetNow != tapped_place.LastTarget && target != tapped_place.LastTarget;
  if (!is_new) return false;
  const float double_tap = may_be_slow ? EarlyTaps::SlowDoubleTap : EarlyTaps::DoubleTap;
  const bool may_be_series = may_be_slow && tapped_place.LastTarget.Price.empty();
  const float longest = may_be_series ? LongestSeries : double_tap;
  return !IsLongAgo(last_tap, double_tap) && !IsLongAgo(tapped_place.LastTapTime, longest);
}

bool IsSwitch(const SceneObject* object) {
  const Button* button = object ? object->Get<Button>() : nullptr;
  return button && button->IsSwitch;
}

// Whether a button with Terms, such as one that costs something, ignores the tap because the player has not had the
// time to read it. A button with NeedsSecondTap also ignores the first tap, unless the player has paused since the
// button appeared.
bool IsBeforeReading(const Terms& terms, const TapTarget& target, Vec2 pixels) {
  constexpr float TimeToSecondTap = 2 * EarlyTaps::DoubleTap;  // in seconds; a tap before that belongs to a double tap
  // All of a button is dark while it ignores taps. So a large one also ignores taps far from the last tap.
  const bool is_at_last_tap = tapped_place.IsNear(pixels) || tapped_place.ObjectNow == &terms.Object();
  if (is_at_last_tap && tapped_place.IsUnread(target, terms.IsRepeatable)) return true;
  const bool is_second_tap = IsLongAgo(repeated_tap.Since, TimeToSecondTap);
  return terms.WaitsForPause() && !is_second_tap;
}

// Whether the tap has to be ignored. The rules are explained in docs/screens.md ("Taps that come too early").
bool IsTooEarly(SceneObject* object, const TapTarget& target, Vec2 pixels) {
  const bool is_in_unseen_panel = object && WaitsUntilSeen::Holds(*object);
  if (is_in_unseen_panel) return true;
  const Terms* terms = object ? object->Get<Terms>() : nullptr;
  if (terms && IsBeforeReading(*terms, target, pixels)) return true;
  // SlowDoubleTap holds for switches, and in panels for all objects without Terms.
  const bool is_in_panel = target.IsInPanel || tapped_place.LastTarget.IsInPanel;
  const bool may_be_slow = IsSwitch(object) || (is_in_panel && !terms);
  return tapped_place.IsNear(pixels) && EndsDoubleTap(target, may_be_slow);
}

// Remembers a tap that is not ignored. Usually its target is then no longer new to the player. `has_tapped_for_long` is
// true if the player has already tapped there for five seconds.
void RememberTap(SceneObject* object, const TapTarget& target, Vec2 pixels, bool has_tapped_for_long) {
  Terms* terms = object ? object->Get<Terms>() : nullptr;
  // Two taps on one large button with Terms count as the same place, too, even if they are far apart.
  const bool is_same_place = tapped_place.IsNear(pixels) || (terms && tapped_place.TargetNow == target);
  if (!is_same_place) tapped_place.PressedButtons.clear();
  if (terms) {
    const bool is_listed = tapped_place.HasPressed(target, terms->IsRepeatable);
    if (!is_listed) tapped_place.PressedButtons.push_back(target);
    terms->SetRead();
  }
  tapped_place = {.Pixels = pixels,
                  .LastTarget = target,
                  .LastTapTime = Touches::Now(),
                  .PressedButtons = std::move(tapped_place.PressedButtons),
                  .ObjectNow = object,
                  .TargetNow = target};
  // The next tap on a switch does the opposite, so the switch counts as new for that tap.
  if (IsSwitch(object)) tapped_place.LastTarget = {};
  // After five seconds of ignored taps, this tap is accepted, but its target still counts as new for the next tap.
  if (has_tapped_for_long) {
    tapped_place.LastTarget = {};
    tapped_place.PressedButtons.clear();
  }
  repeated_tap = {};
}

// Finds out what a tap on the place of the last tap would hit now. If that is something new, begins to measure how long
// the player can see it.
void SearchPlace(Time last_frame) {
  // A panel grows as it opens, so its buttons are visible for a moment before they reach their places.
  constexpr std::chrono::milliseconds OpeningTime(200);
  last_search = Touches::Now();
  tapped_place.ObjectNow = Touches::Pick(tapped_place.Pixels);
  TapTarget target(tapped_place.ObjectNow.Get());
  const bool is_new = !target.IsStill(tapped_place.TargetNow);
  if (is_new) {
    tapped_place.Sight = TimeInSight(last_frame - OpeningTime);  // the last frame has already shown the object
    tapped_place.HasAppearedBelowFinger = is_finger_down;
  }
  tapped_place.TargetNow = std::move(target);
}

}  // namespace

// Returns whether to ignore the tap that begins now, and remembers it for the decision about the next taps.
bool EarlyTaps::Ignores(SceneObject* touched, Vec2 pixels) {
  SearchSoon();
  WatchPlace();
  const TapTarget target(touched);
  repeated_tap.Follow(target, pixels);
  const bool has_tapped_for_long = IsLongAgo(repeated_tap.Since, Patience);
  const bool is_ignored = !has_tapped_for_long && IsTooEarly(touched, target, pixels);
  last_tap = Touches::Now();
  is_finger_down = true;
  if (!is_ignored) {
    RememberTap(touched, target, pixels, has_tapped_for_long);
  } else if (tapped_place.IsNear(pixels) || tapped_place.ObjectNow == touched) {
    // The place moves to this tap, as no two taps hit exactly the same place. The button there becomes dark.
    tapped_place.Pixels = pixels;
    tapped_place.ObjectNow = touched;
    tapped_place.TargetNow = target;
  }
  return is_ignored;
}

// Called whenever a button with Terms is drawn, because it is dark while it ignores taps. So it must not change
// anything.
bool EarlyTaps::IsTooEarlyFor(const Terms& terms) {
  if (terms.WaitsForPause()) return true;
  return tapped_place.ObjectNow.Get() == &terms.Object() &&
         tapped_place.IsUnread(tapped_place.TargetNow, terms.IsRepeatable);
}

void EarlyTaps::EndPause() { last_input = Touches::Now(); }

void EarlyTaps::Lift() {
  EndPause();
  is_finger_down = false;
  if (!tapped_place.HasAppearedBelowFinger) return;
  tapped_place.HasAppearedBelowFinger = false;
  tapped_place.Sight = TimeInSight();  // begins now, as the finger has covered the object until now
}

void EarlyTaps::ForgetPlace() { tapped_place = {}; }

bool EarlyTaps::IsPausing() { return IsLongAgo(last_input, TimeToPause); }
bool EarlyTaps::HasPausedSince(Time time) { return IsLongAgo(std::max(time, last_input), TimeToPause); }

void EarlyTaps::SearchSoon() { last_search = LongAgo(); }

// Called in each frame. While no finger is down, only searches the place of the last tap ten times a second, unless the
// object there has disappeared or SearchSoon was called.
void EarlyTaps::WatchPlace() {
  constexpr std::chrono::milliseconds SearchPeriod(100);
  const Time last_frame = last_watch;
  last_watch = Touches::Now();
  if (tapped_place.Pixels == OffScreen) return;  // there is no last tap
  const bool is_object_shown = tapped_place.ObjectNow && tapped_place.ObjectNow->IsShown();
  const bool has_disappeared = !tapped_place.TargetNow.Name.empty() && !is_object_shown;
  // SearchPlace has to know whether the finger was down when something new appeared.
  const bool is_search_due = is_finger_down || Touches::Now() - last_search >= SearchPeriod;
  if (has_disappeared || is_search_due) SearchPlace(last_frame);
  tapped_place.Sight.Step();
}

void EarlyTaps::SetSeen(const SceneObject& panel, const TimeInSight& sight) {
  const WaitsUntilSeen* waiting = tapped_place.ObjectNow ? tapped_place.ObjectNow->GetAbove<WaitsUntilSeen>() : nullptr;
  if (waiting && &waiting->Object() == &panel) tapped_place.Sight = sight;
}

void EarlyTaps::Reset() {
  last_input = last_tap = last_search = LongAgo();
  is_finger_down = false;
  tapped_place = {};
  repeated_tap = {};
}
