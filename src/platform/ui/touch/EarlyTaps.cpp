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

// The rule follows the place of the player's last tap:
// 1. Look compares in each frame what a tap would hit there with the target of that tap. From the moment in which
//    something else appears, it measures for how long the player can see that.
// 2. IsTooEarly decides about the next tap.
// 3. Accept remembers the tap if it is not ignored. From then on its target is no longer new.

namespace {

using Time = Touches::Time;

constexpr float OnePlace = 40;           // UI units within which the taps of one finger scatter
constexpr float LongestSeries = 2;       // seconds for which a series of quick taps counts as one double tap
constexpr Vec2 OffScreen{-1000, -1000};  // pixels

bool IsOver(Time since, float seconds) { return Touches::Now() - since >= std::chrono::duration<float>(seconds); }

bool IsOnePlace(Vec2 a, Vec2 b) { return (a - b).Length() * Screen::UnitsPerPixel() < OnePlace; }

// The outermost panel around the object, not counting the layer that holds all panels. Null for objects in the world.
Panel* WindowOf(const SceneObject* object) {
  Panel *window = nullptr, *layer = nullptr;
  while (Panel* each = object ? object->GetAbove<Panel>() : nullptr) {
    window = std::exchange(layer, each);
    object = each->Object().Parent();
  }
  return window ? window : layer;
}

// Whether the panel is one of the screen. The price over a house is a panel, too, but belongs to the world.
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
  bool IsInPanel = false;
  std::string Name;         // without the numbers of rows and records
  std::string Price;        // all words on a button with Terms
  Ref<SceneObject> Button;  // only with Terms, where the next row is something new even at the same price

  TapTarget() = default;
  explicit TapTarget(SceneObject* object) {
    if (!object) return;
    Panel* window = WindowOf(object);
    IsInPanel = IsOnLayer(window);
    Name = WithoutNumbers(object->Name());
    const Terms* terms = object->Get<Terms>();
    if (terms) Price = terms->Read();
    // The panel of a repeatable button may be created again after each tap.
    if (terms && terms->IsRepeatable) return;
    Window = window;
    if (terms) Button = object;
  }

  bool operator==(const TapTarget&) const = default;
  bool IsNextStepOf(const TapTarget& other) const {
    return Name == other.Name && WithoutNumbers(Price) == WithoutNumbers(other.Price);
  }
  // Whether this is the same as before, or the same button at a lower price: many prices fall while time passes.
  bool IsStill(const TapTarget& before) const {
    const bool is_cheaper = std::pair(Price.size(), Price) < std::pair(before.Price.size(), before.Price);
    return *this == before || (Button && Button == before.Button && IsNextStepOf(before) && is_cheaper);
  }
};

Time LongAgo() { return Touches::Now() - std::chrono::hours(1); }

Time last_input = LongAgo();  // the beginning of the player's pause
Time last_tap = LongAgo();
Time last_look = LongAgo();    // the last call of Look
Time last_search = LongAgo();  // the last time that Look has searched the scene
bool is_finger_down = false;

// The place of the last tap, and what has appeared there since.
struct TappedPlace {
  Vec2 Pixels = OffScreen;
  TapTarget Tapped;  // the target of the last tap that was not ignored
  Time TappedAt;
  std::vector<TapTarget> Agreed;  // buttons with Terms that the player has pressed in this place

  Ref<SceneObject> Top;  // the object that a tap would reach now
  TapTarget There;       // the description of Top
  TimeInSight Sight;     // of There, since it appeared
  bool HasAppearedBelowFinger = false;

  bool IsNear(Vec2 pixels) const { return IsOnePlace(pixels, Pixels); }
  bool HasAgreedTo(const TapTarget& target, bool is_repeatable) const {
    return std::ranges::any_of(Agreed, [&](const TapTarget& each) {
      return target.IsStill(each) || (is_repeatable && target.IsNextStepOf(each));
    });
  }
  // Whether a button with Terms has appeared there and the player has yet to read it.
  bool IsUnread(const TapTarget& button, bool is_repeatable) const {
    return There != Tapped && !Sight.IsEnough() && !HasAgreedTo(button, is_repeatable);
  }
} place;

// The target that the player taps again and again while his taps are ignored.
struct RepeatedTap {
  TapTarget What;
  Vec2 Pixels = OffScreen;  // about the middle of his taps
  Time Since;

  void Follow(const TapTarget& target, Vec2 pixels) {
    const bool is_repeated = target.IsStill(What) && IsOnePlace(pixels, Pixels) && !EarlyTaps::IsPausing();
    if (!is_repeated) Since = Touches::Now();
    What = target;
    Pixels = is_repeated ? (Pixels + pixels) * 0.5f : pixels;
  }
} repeated_tap;

// Whether a tap on something new is the second half of a double tap on what was there before. In a panel, all further
// taps of a quick series count as such, up to two seconds. But after a tap on a button with Terms, players tap quickly
// to close its result.
bool IsSecondHalf(const TapTarget& target, bool is_slow) {
  if (place.There == place.Tapped || target == place.Tapped) return false;
  const float double_tap = is_slow ? EarlyTaps::SlowDoubleTap : EarlyTaps::DoubleTap;
  const bool may_be_series = is_slow && place.Tapped.Price.empty();
  return !IsOver(last_tap, double_tap) && !IsOver(place.TappedAt, may_be_series ? LongestSeries : double_tap);
}

bool IsSwitch(const SceneObject* object) {
  const Button* button = object ? object->Get<Button>() : nullptr;
  return button && button->IsSwitch;
}

// The table of docs/screens.md, row by row.
bool IsTooEarly(SceneObject* object, const TapTarget& target, Vec2 pixels) {
  constexpr float SecondTap = 2 * EarlyTaps::DoubleTap;  // the shortest pause before it; a double tap counts as one
  if (object && WaitsUntilSeen::Holds(*object)) return true;
  const Terms* terms = object ? object->Get<Terms>() : nullptr;
  if (terms) {
    // A large button is dark as a whole, so it also ignores taps at its other end.
    const bool is_there = place.IsNear(pixels) || place.Top == object;
    if (is_there && place.IsUnread(target, terms->IsRepeatable)) return true;
    if (terms->WaitsForPause() && !IsOver(repeated_tap.Since, SecondTap)) return true;
  }
  const bool is_switch = IsSwitch(object);
  const bool is_slow = is_switch || (!terms && (target.IsInPanel || place.Tapped.IsInPanel));
  return place.IsNear(pixels) && IsSecondHalf(target, is_slow);
}

// Remembers a tap that is not ignored.
void Accept(SceneObject* object, const TapTarget& target, Vec2 pixels, bool was_patient) {
  Terms* terms = object ? object->Get<Terms>() : nullptr;
  const bool is_same_place = place.IsNear(pixels) || (terms && place.There == target);
  if (!is_same_place) place.Agreed.clear();
  if (terms && !place.HasAgreedTo(target, terms->IsRepeatable)) place.Agreed.push_back(target);
  if (terms) terms->SetRead();
  place = {.Pixels = pixels, .Tapped = target, .TappedAt = Touches::Now(), .Agreed = std::move(place.Agreed)};
  place.Top = object;
  place.There = target;
  // The next tap on a switch does the opposite, so the switch counts as something new.
  if (IsSwitch(object)) place.Tapped = {};
  // A player who never pauses is heard once. Then the five seconds start again.
  if (was_patient) {
    place.Tapped = {};
    place.Agreed.clear();
  }
  repeated_tap = {};
}

}  // namespace

bool EarlyTaps::Ignores(SceneObject* touched, Vec2 pixels) {
  SearchSoon();
  Look();
  const TapTarget target(touched);
  repeated_tap.Follow(target, pixels);
  const bool was_patient = IsOver(repeated_tap.Since, Patience);
  const bool is_ignored = !was_patient && IsTooEarly(touched, target, pixels);
  last_tap = Touches::Now();
  is_finger_down = true;
  if (!is_ignored) {
    Accept(touched, target, pixels, was_patient);
  } else if (place.IsNear(pixels) || place.Top == touched) {
    // No two taps hit exactly the same place. The touched button is dark from now on, even if it lies beside the last
    // tap.
    place.Pixels = pixels;
    place.Top = touched;
    place.There = target;
  }
  return is_ignored;
}

bool EarlyTaps::IsTooEarlyFor(const SceneObject& button) {
  if (WaitsUntilSeen::Holds(button)) return true;
  const Terms* terms = button.Get<Terms>();
  if (!terms || !terms->IsActive()) return false;
  return terms->WaitsForPause() || (place.Top.Get() == &button && place.IsUnread(place.There, terms->IsRepeatable));
}

void EarlyTaps::EndPause() { last_input = Touches::Now(); }

void EarlyTaps::Lift() {
  EndPause();
  is_finger_down = false;
  if (!place.HasAppearedBelowFinger) return;
  place.HasAppearedBelowFinger = false;
  place.Sight = TimeInSight();  // the finger has covered it until now
}

void EarlyTaps::ForgetPlace() { place = {}; }

bool EarlyTaps::IsPausing() { return IsOver(last_input, TimeToPause); }
bool EarlyTaps::HasPausedSince(Time time) { return IsOver(std::max(time, last_input), TimeToPause); }

void EarlyTaps::SearchSoon() { last_search = LongAgo(); }

void EarlyTaps::Look() {
  constexpr std::chrono::milliseconds SearchPeriod(100);
  // A panel grows as it opens, so its buttons are visible for a moment before they reach their places.
  constexpr std::chrono::milliseconds OpeningTime(200);
  const Time last_frame = std::exchange(last_look, Touches::Now());
  if (place.Pixels == OffScreen) return;
  const bool has_disappeared = !place.There.Name.empty() && !(place.Top && place.Top->IsShown());
  if (has_disappeared || Touches::Now() - last_search >= SearchPeriod) {
    last_search = Touches::Now();
    place.Top = Touches::Pick(place.Pixels);
    TapTarget there(place.Top.Get());
    if (!there.IsStill(place.There)) {
      place.Sight = TimeInSight(last_frame - OpeningTime);  // the last frame has already shown it
      place.HasAppearedBelowFinger = is_finger_down;
    }
    place.There = std::move(there);
  }
  place.Sight.Step();
}

void EarlyTaps::SetSeen(const SceneObject& panel, const TimeInSight& sight) {
  const WaitsUntilSeen* waiting = place.Top ? place.Top->GetAbove<WaitsUntilSeen>() : nullptr;
  if (waiting && &waiting->Object() == &panel) place.Sight = sight;
}

void EarlyTaps::Reset() {
  last_input = last_tap = last_search = LongAgo();
  is_finger_down = false;
  place = {};
  repeated_tap = {};
}
