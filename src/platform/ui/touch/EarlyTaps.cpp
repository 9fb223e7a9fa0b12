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

// If another object appears where the player taps repeatedly, the next tap may hit it before he has seen it. This is
// how such taps are found:
// 1. RememberTap remembers the place and the object of each accepted tap.
// 2. WatchPlace notices when another object appears in this place.
// 3. IsTooEarly decides whether the next tap is ignored.

namespace {

using Time = Touches::Time;

constexpr float LargestPlace = 40;  // UI units; two taps that are closer together count as taps on one place
// The longest time from the first to the last tap of a series that counts as one double tap, in seconds.
constexpr float LongestSeries = 2;
constexpr Vec2 OffScreen{-1000, -1000};  // in pixels; stands for "no place"

// Whether at least this many seconds have passed since `time`.
bool IsLongAgo(Time time, float seconds) { return Touches::Now() - time >= std::chrono::duration<float>(seconds); }

bool AreSamePlace(Vec2 a, Vec2 b) { return (a - b).Length() * Screen::UnitsPerPixel() < LargestPlace; }

// Returns the second outermost panel around the object. If the outermost one is the layer of all windows, this is the
// window.
Panel* WindowOf(const SceneObject* object) {
  Panel *window = nullptr, *layer = nullptr;
  while (Panel* each = object ? object->GetAbove<Panel>() : nullptr) {
    window = std::exchange(layer, each);
    object = each->Object().Parent();
  }
  return window ? window : layer;  // a single panel counts as the window
}

// Whether this panel lies in another panel. Most panels of the user interface do. The menu of a building does not,
// because it is part of the scene.
bool IsNested(const Panel* panel) {
  const SceneObject* parent = panel ? panel->Object().Parent() : nullptr;
  return parent && parent->GetAbove<Panel>();
}

std::string WithoutNumbers(std::string text) {
  std::erase_if(text, [](char letter) { return letter >= '0' && letter <= '9'; });
  return text;
}

// Describes what a tap hits. Two objects with equal descriptions are assumed to look alike, so the player sees nothing
// new if one replaces the other.
struct TapTarget {
  Ref<Panel> Window;
  bool IsInNestedPanel = false;
  std::string Name;       // the object's name without digits, so that Card_1 and Card_2 count as equal
  std::string TermsText;  // what a tap on the button costs or does; empty without Terms
  // Tells apart buttons with the same name, as in the rows of a list. Null without Terms or with IsRepeatable.
  Ref<SceneObject> Button;

  TapTarget() = default;
  // `object` is what a tap hits, or null if it hits nothing.
  explicit TapTarget(SceneObject* object) {
    if (!object) return;
    Panel* window = WindowOf(object);
    IsInNestedPanel = IsNested(window);
    Name = WithoutNumbers(object->Name());
    const Terms* terms = object->Get<Terms>();
    if (terms) TermsText = terms->Read();
    // Leaves Window and Button empty for a repeatable button: it counts as unchanged even if its panel is replaced.
    if (terms && terms->IsRepeatable) return;
    Window = window;
    if (terms) Button = object;
  }

  bool operator==(const TapTarget&) const = default;
  // Whether both targets have equal names, and equal texts except for numbers such as the price.
  bool HasSameWordsAs(const TapTarget& other) const {
    return Name == other.Name && WithoutNumbers(TermsText) == WithoutNumbers(other.TermsText);
  }
  // Whether this target equals `before`, or has the same Button and only its price has fallen.
  bool IsStill(const TapTarget& before) const {
    // A price with fewer digits is lower. Prices with equally many digits are compared as texts.
    const bool is_cheaper =
        std::pair(TermsText.size(), TermsText) < std::pair(before.TermsText.size(), before.TermsText);
    return *this == before || (Button && Button == before.Button && HasSameWordsAs(before) && is_cheaper);
  }
};

Time LongAgo() { return Touches::Now() - std::chrono::hours(1); }

Time last_input = LongAgo();   // when the player last used a finger or the Back key
Time last_tap = LongAgo();     // when the player last tapped, even if the tap was ignored
Time last_watch = LongAgo();   // when WatchPlace was last called, usually in the frame before
Time last_search = LongAgo();  // when SearchPlace was last called; SearchSoon sets it back to LongAgo()
bool is_finger_down = false;

// The place of the last accepted tap, what it has hit, and what lies there now.
struct TappedPlace {
  // The position of the last accepted tap. An ignored tap close by, or on ObjectNow, replaces it.
  Vec2 Pixels = OffScreen;
  // What the last accepted tap has hit. Empty if a second tap on it may be ignored, as on a switch.
  TapTarget TappedTarget;
  Time LastTapTime;  // the time of the last accepted tap
  // The buttons with Terms that the player has pressed at the tapped place. He counts as having read them.
  std::vector<TapTarget> PressedButtons;

  Ref<SceneObject> ObjectNow;           // the object that a tap at the position Pixels would hit now
  TapTarget TargetNow;                  // describes ObjectNow, to notice when another object replaces it
  TimeInSight TimeInView;               // measures how long the player has been able to see ObjectNow
  bool HasAppearedBelowFinger = false;  // ObjectNow has appeared while a finger was down, which may cover it

  bool IsNear(Vec2 pixels) const { return AreSamePlace(pixels, Pixels); }
  // Whether the player has pressed this button at the tapped place. A press at a lower price only counts for a
  // repeatable button, which players tap several times in a row.
  bool HasPressed(const TapTarget& target, bool is_repeatable) const {
    return std::ranges::any_of(PressedButtons, [&](const TapTarget& each) {
      return target.IsStill(each) || (is_repeatable && target.HasSameWordsAs(each));
    });
  }
  // Whether the button is new or has changed, and the player has not had the time to read it.
  bool IsUnread(const TapTarget& button, bool is_repeatable) const {
    const bool is_new_or_changed = TargetNow != TappedTarget;
    return is_new_or_changed && !TimeInView.IsEnough() && !HasPressed(button, is_repeatable);
  }
} tapped_place;

// A series of taps on one target, ignored because they came too early. After EarlyTaps::Patience, the next tap is
// accepted.
struct RepeatedTap {
  TapTarget Target;
  Vec2 Pixels = OffScreen;  // roughly the average position of the taps in the series
  Time Since;               // the time of the first tap in the series

  // Adds a tap to the series. After a pause, or on another target or place, a new series begins.
  void Follow(const TapTarget& target, Vec2 pixels) {
    const bool is_repeated = target.IsStill(Target) && AreSamePlace(pixels, Pixels) && !EarlyTaps::IsPausing();
    if (!is_repeated) Since = Touches::Now();
    Target = target;
    Pixels = is_repeated ? (Pixels + pixels) * 0.5f : pixels;
  }
} repeated_tap;

// Whether the tap is the second one of a double tap that began on another target or on a switch.
bool IsSecondOfDoubleTap(const TapTarget& target, bool allows_slow_double_tap) {
  const bool hits_something_new =
      tapped_place.TargetNow != tapped_place.TappedTarget && target != tapped_place.TappedTarget;
  if (!hits_something_new) return false;
  const float longest_gap = allows_slow_double_tap ? EarlyTaps::SlowDoubleTap : EarlyTaps::DoubleTap;
  // After a purchase, quick taps are ignored for a shorter time: the player may want to close the result.
  const bool may_be_series = allows_slow_double_tap && tapped_place.TappedTarget.TermsText.empty();
  const float longest_series = may_be_series ? LongestSeries : longest_gap;
  return !IsLongAgo(last_tap, longest_gap) && !IsLongAgo(tapped_place.LastTapTime, longest_series);
}

bool IsSwitch(const SceneObject* object) {
  const Button* button = object ? object->Get<Button>() : nullptr;
  return button && button->IsSwitch;
}

// Whether a button ignores the tap because the player has not had the time to read what it costs or does.
bool IsBeforeReading(const Terms& terms, const TapTarget& target, Vec2 pixels) {
  constexpr float TimeToSecondTap = 2 * EarlyTaps::DoubleTap;  // in seconds; a tap before that belongs to a double tap
  const bool is_at_last_tap = tapped_place.IsNear(pixels) || tapped_place.ObjectNow == &terms.Object();
  if (is_at_last_tap && tapped_place.IsUnread(target, terms.IsRepeatable)) return true;
  const bool is_second_tap = IsLongAgo(repeated_tap.Since, TimeToSecondTap);
  return terms.WaitsForPause() && !is_second_tap;
}

// Whether to ignore the tap, because the player has not yet seen what it hits, or because it would undo a tap on a
// switch.
bool IsTooEarly(SceneObject* object, const TapTarget& target, Vec2 pixels) {
  const bool is_in_unseen_panel = object && WaitsUntilSeen::Holds(*object);
  if (is_in_unseen_panel) return true;
  const Terms* terms = object ? object->Get<Terms>() : nullptr;
  if (terms && IsBeforeReading(*terms, target, pixels)) return true;
  const bool is_in_nested_panel = target.IsInNestedPanel || tapped_place.TappedTarget.IsInNestedPanel;
  const bool allows_slow_double_tap = IsSwitch(object) || (is_in_nested_panel && !terms);
  return tapped_place.IsNear(pixels) && IsSecondOfDoubleTap(target, allows_slow_double_tap);
}

// Remembers where the player tapped and what he hit, to notice if another object appears there.
void RememberTap(SceneObject* object, const TapTarget& target, Vec2 pixels, bool has_tapped_for_long) {
  Terms* terms = object ? object->Get<Terms>() : nullptr;
  // A button with Terms, which costs or starts something, counts as one place wherever the player taps it.
  const bool is_same_place = tapped_place.IsNear(pixels) || (terms && tapped_place.TargetNow == target);
  if (!is_same_place) tapped_place.PressedButtons.clear();  // they were at another place
  if (terms) {
    const bool is_listed = tapped_place.HasPressed(target, terms->IsRepeatable);
    if (!is_listed) tapped_place.PressedButtons.push_back(target);
    terms->SetRead();
  }
  tapped_place = {.Pixels = pixels,
                  .TappedTarget = target,
                  .LastTapTime = Touches::Now(),
                  .PressedButtons = std::move(tapped_place.PressedButtons),
                  .ObjectNow = object,
                  .TargetNow = target};
  // With an empty TappedTarget, a switch ignores a quick second tap, which would undo the first.
  if (IsSwitch(object)) tapped_place.TappedTarget = {};
  // If this tap ends a long series of ignored taps, the next taps may be ignored again.
  if (has_tapped_for_long) {
    tapped_place.TappedTarget = {};
    tapped_place.PressedButtons.clear();
  }
  repeated_tap = {};
}

// Finds the object that lies where the player last tapped.
void SearchPlace(Time time_of_last_frame) {
  last_search = Touches::Now();
  tapped_place.ObjectNow = Touches::Pick(tapped_place.Pixels);
  TapTarget target(tapped_place.ObjectNow.Get());
  const bool is_new = !target.IsStill(tapped_place.TargetNow);
  if (is_new) {
    // A panel grows as it opens, so its buttons were already visible for a moment before they reached their places.
    constexpr std::chrono::milliseconds OpeningTime(200);
    const Time visible_since = time_of_last_frame - OpeningTime;
    tapped_place.TimeInView = TimeInSight(visible_since);
    tapped_place.HasAppearedBelowFinger = is_finger_down;
  }
  tapped_place.TargetNow = std::move(target);
}

}  // namespace

// Decides whether the tap came too early and is ignored. Remembers the tap for later decisions.
bool EarlyTaps::Ignores(SceneObject* touched, Vec2 pixels) {
  SearchSoon();  // makes WatchPlace search at once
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
    // The next tap is compared with this position, because a series of taps can drift away from the first one.
    tapped_place.Pixels = pixels;
    tapped_place.ObjectNow = touched;  // IsTooEarlyFor checks this, so that the button is drawn dark
    tapped_place.TargetNow = target;
  }
  return is_ignored;
}

bool EarlyTaps::IsTooEarlyFor(const Terms& terms) {
  if (terms.WaitsForPause()) return true;
  return tapped_place.ObjectNow.Get() == &terms.Object() &&
         tapped_place.IsUnread(tapped_place.TargetNow, terms.IsRepeatable);
}

void EarlyTaps::NoteInput() { last_input = Touches::Now(); }

void EarlyTaps::Lift() {
  NoteInput();
  is_finger_down = false;
  if (!tapped_place.HasAppearedBelowFinger) return;
  tapped_place.HasAppearedBelowFinger = false;
  tapped_place.TimeInView = TimeInSight();  // measures from now on, because the finger may have covered the object
}

void EarlyTaps::ForgetPlace() { tapped_place = {}; }

bool EarlyTaps::IsPausing() { return IsLongAgo(last_input, TimeToPause); }
bool EarlyTaps::HasPausedSince(Time time) { return IsLongAgo(std::max(time, last_input), TimeToPause); }

void EarlyTaps::SearchSoon() { last_search = LongAgo(); }  // so that the next call of WatchPlace searches the scene

// Notices when another object appears where the player tapped last, so that his next tap on it can be ignored. The
// search is slow, so it usually runs only ten times a second.
void EarlyTaps::WatchPlace() {
  constexpr std::chrono::milliseconds SearchPeriod(100);
  const Time time_of_last_frame = last_watch;
  last_watch = Touches::Now();
  if (tapped_place.Pixels == OffScreen) return;  // there is no last tap
  const bool is_object_shown = tapped_place.ObjectNow && tapped_place.ObjectNow->IsShown();
  const bool has_disappeared = !tapped_place.TargetNow.Name.empty() && !is_object_shown;  // something was there before
  // While a finger is down, looks for new objects in each frame, to notice them before the finger is lifted.
  const bool is_search_due = is_finger_down || Touches::Now() - last_search >= SearchPeriod;
  if (has_disappeared || is_search_due) SearchPlace(time_of_last_frame);
  tapped_place.TimeInView.Step();  // notices when the player has stopped tapping for a moment
}

void EarlyTaps::SetSeen(const SceneObject& panel, const TimeInSight& sight) {
  const WaitsUntilSeen* waiting = tapped_place.ObjectNow ? tapped_place.ObjectNow->GetAbove<WaitsUntilSeen>() : nullptr;
  if (waiting && &waiting->Object() == &panel) tapped_place.TimeInView = sight;
}

void EarlyTaps::Reset() {
  last_input = last_tap = last_search = LongAgo();
  is_finger_down = false;
  tapped_place = {};
  repeated_tap = {};
}
