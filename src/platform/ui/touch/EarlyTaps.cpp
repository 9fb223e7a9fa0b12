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
// 1. Look finds out what a tap would hit there now. When that changes, it begins to measure for how long the player can
//    see the new object.
// 2. IsTooEarly decides whether the next tap is ignored.
// 3. Accept remembers each tap that is not ignored. Its target is no longer new.

namespace {

using Time = Touches::Time;

constexpr float OnePlace = 40;           // UI units; two taps that are closer together count as taps on one place
constexpr float LongestSeries = 2;       // seconds for which a series of quick taps counts as one double tap
constexpr Vec2 OffScreen{-1000, -1000};  // pixels

bool IsOver(Time since, float seconds) { return Touches::Now() - since >= std::chrono::duration<float>(seconds); }

bool IsOnePlace(Vec2 a, Vec2 b) { return (a - b).Length() * Screen::UnitsPerPixel() < OnePlace; }

// The outermost panel around the object, not counting the one that contains all panels of the screen. Null if the
// object is in no panel.
Panel* WindowOf(const SceneObject* object) {
  Panel *window = nullptr, *layer = nullptr;
  while (Panel* each = object ? object->GetAbove<Panel>() : nullptr) {
    window = std::exchange(layer, each);
    object = each->Object().Parent();
  }
  return window ? window : layer;
}

// Whether the panel belongs to the screen, where one panel contains all others. The price over a house is a panel, too,
// but belongs to the scene.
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
  bool IsInPanel = false;   // false also for a panel that belongs to the scene
  std::string Name;         // the object's name without digits, so that all rows of a list have the same
  std::string Price;        // if the object has Terms: their text
  Ref<SceneObject> Button;  // if it has Terms: the object itself, as the next row is something new at any price

  TapTarget() = default;
  // Describes the object that a tap hits. It is null if the tap hits nothing.
  explicit TapTarget(SceneObject* object) {
    if (!object) return;
    Panel* window = WindowOf(object);
    IsInPanel = IsOnLayer(window);
    Name = WithoutNumbers(object->Name());
    const Terms* terms = object->Get<Terms>();
    if (terms) Price = terms->Read();
    // A repeatable button stays the same even if its panel is created again after each tap. So Window and Button
    // stay empty.
    if (terms && terms->IsRepeatable) return;
    Window = window;
    if (terms) Button = object;
  }

  bool operator==(const TapTarget&) const = default;
  // Whether only the numbers differ, as for the next grade at a higher price.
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

Time last_input = LongAgo();  // the beginning of the player's pause
Time last_tap = LongAgo();
Time last_look = LongAgo();    // the last call of Look
Time last_search = LongAgo();  // the last time that Look has searched the scene
bool is_finger_down = false;

// The place of the last tap, and what has appeared there since.
struct TappedPlace {
  Vec2 Pixels = OffScreen;
  TapTarget Tapped;               // the target of the last tap that was not ignored
  Time TappedAt;                  // the time of that tap
  std::vector<TapTarget> Agreed;  // the buttons with Terms that the player has pressed in this place

  Ref<SceneObject> Top;                 // the object that a tap on this place would hit now
  TapTarget There;                      // the description of Top
  TimeInSight Sight;                    // whether the player has had the time to see Top
  bool HasAppearedBelowFinger = false;  // Top has appeared while a finger was down, which may cover it

  bool IsNear(Vec2 pixels) const { return IsOnePlace(pixels, Pixels); }
  // Whether the player has pressed this button here before. For a repeatable one, a press at another price counts, too.
  bool HasAgreedTo(const TapTarget& target, bool is_repeatable) const {
    return std::ranges::any_of(Agreed, [&](const TapTarget& each) {
      return target.IsStill(each) || (is_repeatable && target.IsNextStepOf(each));
    });
  }
  // Whether a button with Terms has appeared here that the player has not had the time to read.
  bool IsUnread(const TapTarget& button, bool is_repeatable) const {
    return There != Tapped && !Sight.IsEnough() && !HasAgreedTo(button, is_repeatable);
  }
} place;

// A series of ignored taps on one target. When it has lasted for EarlyTaps::Patience, the next tap is accepted.
struct RepeatedTap {
  TapTarget What;
  Vec2 Pixels = OffScreen;  // about the middle of these taps
  Time Since;               // the time of the first one

  // Adds a tap to the series. A tap on something else, or after a pause, begins a new one.
  void Follow(const TapTarget& target, Vec2 pixels) {
    const bool is_repeated = target.IsStill(What) && IsOnePlace(pixels, Pixels) && !EarlyTaps::IsPausing();
    if (!is_repeated) Since = Touches::Now();
    What = target;
    Pixels = is_repeated ? (Pixels + pixels) * 0.5f : pixels;
  }
} repeated_tap;

// Whether a tap on something new still belongs to a double tap on the object that was there before. Where double taps
// may be slow, a series of more than two quick taps counts as one, too, for up to two seconds. That does not apply
// after a tap on a button with Terms, because players then tap quickly to close its result.
bool IsSecondHalf(const TapTarget& target, bool may_be_slow) {
  const bool is_new = place.There != place.Tapped && target != place.Tapped;
  if (!is_new) return false;
  const float double_tap = may_be_slow ? EarlyTaps::SlowDoubleTap : EarlyTaps::DoubleTap;
  const bool may_be_series = may_be_slow && place.Tapped.Price.empty();
  const float longest = may_be_series ? LongestSeries : double_tap;
  return !IsOver(last_tap, double_tap) && !IsOver(place.TappedAt, longest);
}

bool IsSwitch(const SceneObject* object) {
  const Button* button = object ? object->Get<Button>() : nullptr;
  return button && button->IsSwitch;
}

// Whether the tap has to be ignored. The rules are explained in docs/screens.md ("Taps that come too early").
bool IsTooEarly(SceneObject* object, const TapTarget& target, Vec2 pixels) {
  constexpr float TimeToSecondTap = 2 * EarlyTaps::DoubleTap;  // in seconds; a tap before that belongs to a double tap
  const bool is_in_unseen_panel = object && WaitsUntilSeen::Holds(*object);
  if (is_in_unseen_panel) return true;
  const Terms* terms = object ? object->Get<Terms>() : nullptr;
  if (terms) {
    // A button that ignores taps is dark as a whole. So a large one also ignores taps far from the last tap.
    const bool is_there = place.IsNear(pixels) || place.Top == object;
    if (is_there && place.IsUnread(target, terms->IsRepeatable)) return true;
    const bool is_second_tap = IsOver(repeated_tap.Since, TimeToSecondTap);
    if (terms->WaitsForPause() && !is_second_tap) return true;
  }
  const bool may_be_slow = IsSwitch(object) || (!terms && (target.IsInPanel || place.Tapped.IsInPanel));
  return place.IsNear(pixels) && IsSecondHalf(target, may_be_slow);
}

// Remembers a tap that is not ignored, so that its target is not new to the player any more. `was_patient` means that
// the player has already tapped there for five seconds, so that the tap is accepted in any case.
void Accept(SceneObject* object, const TapTarget& target, Vec2 pixels, bool was_patient) {
  Terms* terms = object ? object->Get<Terms>() : nullptr;
  // Two taps on one large button count as the same place, too, even if they are far apart.
  const bool is_same_place = place.IsNear(pixels) || (terms && place.There == target);
  if (!is_same_place) place.Agreed.clear();
  if (terms && !place.HasAgreedTo(target, terms->IsRepeatable)) place.Agreed.push_back(target);
  if (terms) terms->SetRead();
  place = {.Pixels = pixels, .Tapped = target, .TappedAt = Touches::Now(), .Agreed = std::move(place.Agreed)};
  place.Top = object;
  place.There = target;
  // The next tap on a switch does the opposite, so the switch counts as something new.
  if (IsSwitch(object)) place.Tapped = {};
  // After five seconds of ignored taps, only a single tap is accepted. The next five seconds start now.
  if (was_patient) {
    place.Tapped = {};
    place.Agreed.clear();
  }
  repeated_tap = {};
}

}  // namespace

// Decides about a tap, and remembers it.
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
    // Follows the finger, as no two taps hit exactly the same place. The button under this tap is the dark one from now
    // on, even if the last tap was beside it.
    place.Pixels = pixels;
    place.Top = touched;
    place.There = target;
  }
  return is_ignored;
}

// Called whenever a button with Terms is drawn, so it changes nothing.
bool EarlyTaps::IsTooEarlyFor(const Terms& terms) {
  if (terms.WaitsForPause()) return true;
  return place.Top.Get() == &terms.Object() && place.IsUnread(place.There, terms.IsRepeatable);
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

// Finds out whether something else is now on top in the place of the last tap. If so, the time to see that begins. The
// scene is only searched ten times a second, unless the object that was there has disappeared or SearchSoon was called.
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
      place.Sight = TimeInSight(last_frame - OpeningTime);  // the last frame has already shown Top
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
