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

// Players often tap one place several times. If another object appears there, the next tap may hit it before the player
// has seen it. So this code watches the place of the last tap:
// 1. WatchPlace finds out which object a tap on this place would hit now. If that is another object than before, it
//    starts to measure how long the player can see it.
// 2. IsTooEarly decides whether the next tap is ignored.
// 3. RememberTap remembers the place and the object of each tap that is not ignored. Usually this object counts as seen
//    from then on, and accepts further taps.

namespace {

using Time = Touches::Time;

constexpr float LargestPlace = 40;  // UI units; two taps that are closer together count as taps on one place
// For how many seconds after an accepted tap the player's further quick taps can be ignored, because they count as the
// rest of a double tap.
constexpr float LongestSeries = 2;
constexpr Vec2 OffScreen{-1000, -1000};  // in pixels; stands for "no place"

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

// Whether this panel lies in another panel. Most panels of the user interface do. The menu of a building does not,
// because it is part of the scene.
bool IsOnLayer(const Panel* window) {
  const SceneObject* parent = window ? window->Object().Parent() : nullptr;
  return parent && parent->GetAbove<Panel>();
}

std::string WithoutNumbers(std::string text) {
  std::erase_if(text, [](char letter) { return letter >= '0' && letter <= '9'; });
  return text;
}

// Describes the object that a tap hits, as the player sees it. If the object is replaced by one with an equal
// description, nothing new has appeared for the player: a list may have been created again, or its next row has moved
// up.
struct TapTarget {
  Ref<Panel> Window;
  bool IsInPanel = false;  // also false in panels that belong to the scene, such as the menu of a building
  std::string Name;        // the object's name without digits, so that the names are equal in all rows of a list
  // For a button with the component Terms: the result of Terms::Read, which tells what a tap costs or does. Empty for
  // other objects.
  std::string TermsText;
  // The tapped button, if it spends or starts something (component Terms) and is not meant to be tapped several times
  // in a row (Terms::IsRepeatable); otherwise empty. Tells apart the buttons in two rows of a list, whose descriptions
  // may otherwise be equal.
  Ref<SceneObject> Button;

  TapTarget() = default;
  // `object` is what a tap hits, or null if it hits nothing.
  explicit TapTarget(SceneObject* object) {
    if (!object) return;
    Panel* window = WindowOf(object);
    IsInPanel = IsOnLayer(window);
    Name = WithoutNumbers(object->Name());
    const Terms* terms = object->Get<Terms>();
    if (terms) TermsText = terms->Read();
    // A repeatable button is meant to be tapped several times in a row. Window and Button stay empty for it. So if its
    // panel is created again between two taps, the new button can still count as the same target.
    if (terms && terms->IsRepeatable) return;
    Window = window;
    if (terms) Button = object;
  }

  bool operator==(const TapTarget&) const = default;
  // Whether the names are equal, and the texts that tell what a tap costs or does differ at most in their numbers. That
  // is so when a button has raised a grade and now offers the next one.
  bool IsNextStepOf(const TapTarget& other) const {
    return Name == other.Name && WithoutNumbers(TermsText) == WithoutNumbers(other.TermsText);
  }
  // Whether the player still sees what `before` describes. A button also counts as unchanged if only its price has
  // fallen, because many prices fall while time passes. This exception does not apply to buttons that are meant to be
  // tapped several times in a row (Terms::IsRepeatable).
  bool IsStill(const TapTarget& before) const {
    // Compares the texts of the prices: of two numbers, the one with fewer digits is lower.
    const bool is_cheaper =
        std::pair(TermsText.size(), TermsText) < std::pair(before.TermsText.size(), before.TermsText);
    return *this == before || (Button && Button == before.Button && IsNextStepOf(before) && is_cheaper);
  }
};

Time LongAgo() { return Touches::Now() - std::chrono::hours(1); }

Time last_input = LongAgo();   // when the player last used a finger or the Back key
Time last_tap = LongAgo();     // when the player last tapped, even if the tap was ignored
Time last_watch = LongAgo();   // when WatchPlace was last called, usually in the frame before
Time last_search = LongAgo();  // when SearchPlace was last called; SearchSoon sets it back to LongAgo()
bool is_finger_down = false;

// The place of the last accepted tap, and the object that a tap there would hit now. If the player then taps near this
// place or on this object, and that tap is ignored, the place of the ignored tap is stored instead.
struct TappedPlace {
  Vec2 Pixels = OffScreen;
  // Describes the object that the last accepted tap has hit. But RememberTap empties this after a tap on a switch, for
  // example: the next tap is then checked as if the switch had just appeared.
  TapTarget LastTarget;
  Time LastTapTime;  // the time of the last accepted tap
  // The buttons that the player has pressed in this place and that spend or start something (component Terms). If such
  // a button disappears and comes back, the player usually need not read it again before he can tap it.
  std::vector<TapTarget> PressedButtons;

  Ref<SceneObject> ObjectNow;           // the object that a tap on this place would hit now
  TapTarget TargetNow;                  // the description of ObjectNow
  TimeInSight Sight;                    // measures how long the player has been able to see ObjectNow
  bool HasAppearedBelowFinger = false;  // ObjectNow has appeared while a finger was down, which may cover it

  bool IsNear(Vec2 pixels) const { return AreSamePlace(pixels, Pixels); }
  // Whether the player has pressed this button in this place before. If the button has become more expensive since, it
  // counts as another one, unless it is repeatable, that is, meant to be tapped several times in a row.
  bool HasPressed(const TapTarget& target, bool is_repeatable) const {
    return std::ranges::any_of(PressedButtons, [&](const TapTarget& each) {
      return target.IsStill(each) || (is_repeatable && target.IsNextStepOf(each));
    });
  }
  // Whether the player probably still has to read what a tap on the button costs or does. That is so if the button has
  // appeared in this place, or its text has changed, since the last accepted tap. But a button counts as read if the
  // player has had the time to see it (Sight.IsEnough), or has pressed it here before.
  bool IsUnread(const TapTarget& button, bool is_repeatable) const {
    const bool is_new_or_changed = TargetNow != LastTarget;
    return is_new_or_changed && !Sight.IsEnough() && !HasPressed(button, is_repeatable);
  }
} tapped_place;

// A series of ignored taps on one target. When it has lasted for EarlyTaps::Patience, the next tap is accepted.
struct RepeatedTap {
  TapTarget Target;
  Vec2 Pixels = OffScreen;  // roughly the average position of these taps
  Time Since;               // the time of the first of these taps

  // Adds a tap to the series. If the tap hits another target or another place, or if the player has made a pause before
  // it, a new series begins with this tap.
  void Follow(const TapTarget& target, Vec2 pixels) {
    const bool is_repeated = target.IsStill(Target) && AreSamePlace(pixels, Pixels) && !EarlyTaps::IsPausing();
    if (!is_repeated) Since = Touches::Now();
    Target = target;
    Pixels = is_repeated ? (Pixels + pixels) * 0.5f : pixels;
  }
} repeated_tap;

// Whether the tap hits an object that has just appeared, but was probably meant for the object that was there before,
// as the second half of a double tap. A switch that was just tapped also counts as new: see RememberTap. If
// `may_be_slow` is true, more time may pass between the two taps.
bool EndsDoubleTap(const TapTarget& target, bool may_be_slow) {
  const bool is_new = tapped_place.TargetNow != tapped_place.LastTarget && target != tapped_place.LastTarget;
  if (!is_new) return false;
  const float longest_gap = may_be_slow ? EarlyTaps::SlowDoubleTap : EarlyTaps::DoubleTap;
  // Players also tap more than twice in a row. If `may_be_slow` is true, all these taps count as one double tap, as
  // long as they come quickly one after the other, but for no more than two seconds (LongestSeries). This does not
  // apply if the first tap has bought or started something (a button with Terms), because players then tap quickly to
  // close the result.
  const bool may_be_series = may_be_slow && tapped_place.LastTarget.TermsText.empty();
  const float longest_series = may_be_series ? LongestSeries : longest_gap;
  return !IsLongAgo(last_tap, longest_gap) && !IsLongAgo(tapped_place.LastTapTime, longest_series);
}

bool IsSwitch(const SceneObject* object) {
  const Button* button = object ? object->Get<Button>() : nullptr;
  return button && button->IsSwitch;
}

// Whether a button ignores the tap because the player has not had the time to read what it costs or does (`terms`). A
// button with Terms::NeedsSecondTap also ignores the first tap, unless the player has paused since the button appeared.
bool IsBeforeReading(const Terms& terms, const TapTarget& target, Vec2 pixels) {
  constexpr float TimeToSecondTap = 2 * EarlyTaps::DoubleTap;  // in seconds; a tap before that belongs to a double tap
  // If an unread button lies at the place of the last tap, the whole button is drawn dark. So it has to ignore taps on
  // all its parts, even on those that are far from that place.
  const bool is_at_last_tap = tapped_place.IsNear(pixels) || tapped_place.ObjectNow == &terms.Object();
  if (is_at_last_tap && tapped_place.IsUnread(target, terms.IsRepeatable)) return true;
  const bool is_second_tap = IsLongAgo(repeated_tap.Since, TimeToSecondTap);
  return terms.WaitsForPause() && !is_second_tap;
}

// Whether the tap has to be ignored, because the player cannot have seen yet what it hits. These are the rules in
// short. For the details, see "Taps that come too early" in docs/screens.md.
// 1. A panel that has opened by itself ignores all taps until the player has had the time to see it.
// 2. Buttons that spend, give away, start or end something have the component Terms. If such a button has appeared
//    where the player tapped last, it ignores taps until the player has had the time to read it.
// 3. Anything else that has appeared where the player tapped last only ignores the rest of a double tap.
bool IsTooEarly(SceneObject* object, const TapTarget& target, Vec2 pixels) {
  const bool is_in_unseen_panel = object && WaitsUntilSeen::Holds(*object);
  if (is_in_unseen_panel) return true;
  const Terms* terms = object ? object->Get<Terms>() : nullptr;
  if (terms && IsBeforeReading(*terms, target, pixels)) return true;
  // A double tap may be slower if its second tap hits a switch. In panels, it may also be slower on everything else,
  // except for buttons that spend or start something (component Terms).
  const bool is_in_panel = target.IsInPanel || tapped_place.LastTarget.IsInPanel;
  const bool may_be_slow = IsSwitch(object) || (is_in_panel && !terms);
  return tapped_place.IsNear(pixels) && EndsDoubleTap(target, may_be_slow);
}

// Remembers an accepted tap, because later taps near it may have to be ignored. Usually the player is assumed to have
// seen the object that he has tapped, so this object accepts further taps. `has_tapped_for_long` is true if the player
// has tapped the object for five seconds, and all these taps were ignored.
void RememberTap(SceneObject* object, const TapTarget& target, Vec2 pixels, bool has_tapped_for_long) {
  Terms* terms = object ? object->Get<Terms>() : nullptr;
  // A large button that spends or starts something (component Terms) counts as one place, even if two taps on it are
  // far apart.
  const bool is_same_place = tapped_place.IsNear(pixels) || (terms && tapped_place.TargetNow == target);
  if (!is_same_place) tapped_place.PressedButtons.clear();  // the list is only about one place
  if (terms) {
    const bool is_listed = tapped_place.HasPressed(target, terms->IsRepeatable);
    if (!is_listed) tapped_place.PressedButtons.push_back(target);
    terms->SetRead();  // a button with NeedsSecondTap now also accepts single taps
  }
  tapped_place = {.Pixels = pixels,
                  .LastTarget = target,
                  .LastTapTime = Touches::Now(),
                  .PressedButtons = std::move(tapped_place.PressedButtons),
                  .ObjectNow = object,
                  .TargetNow = target};
  // On a switch, the second tap of a double tap would undo the first. So the next tap is checked as if the switch had
  // just appeared, and is ignored if it comes quickly.
  if (IsSwitch(object)) tapped_place.LastTarget = {};
  // After five seconds of ignored taps, the next tap is always accepted. But the player may still not have looked at
  // the object. So later taps are checked as if the object had just appeared, and may be ignored again.
  if (has_tapped_for_long) {
    tapped_place.LastTarget = {};
    tapped_place.PressedButtons.clear();
  }
  repeated_tap = {};
}

// Finds out which object is in the place of the last tap now. If another object has appeared there, starts to measure
// how long the player can see it, as some buttons ignore taps until he has had the time to read them.
void SearchPlace(Time last_frame) {
  // A panel grows as it opens. So the player can see its buttons for about this time before they reach their places.
  constexpr std::chrono::milliseconds OpeningTime(200);
  last_search = Touches::Now();
  tapped_place.ObjectNow = Touches::Pick(tapped_place.Pixels);
  TapTarget target(tapped_place.ObjectNow.Get());
  const bool is_new = !target.IsStill(tapped_place.TargetNow);
  if (is_new) {
    // Nothing has recorded when the object became visible, so this is an estimate. The last frame may already have
    // shown the object, and before that, its panel may have been growing for OpeningTime.
    const Time visible_since = last_frame - OpeningTime;
    tapped_place.Sight = TimeInSight(visible_since);
    tapped_place.HasAppearedBelowFinger = is_finger_down;
  }
  tapped_place.TargetNow = std::move(target);
}

}  // namespace

// Returns whether to ignore the tap that begins now, because the player may not have had the time to see what it hits.
// But if the player has tapped the same target for longer than Patience, the tap counts. Also remembers the tap,
// because later taps near it may have to be ignored.
bool EarlyTaps::Ignores(SceneObject* touched, Vec2 pixels) {
  SearchSoon();  // lets WatchPlace find out now which object is in the place of the last tap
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
    // The player taps nearly the same place or the same object again. Stores the new position, because repeated taps
    // rarely hit exactly the same pixel. Also stores the object: if it is a button that has ignored the tap,
    // IsTooEarlyFor needs it to decide whether the button is drawn dark.
    tapped_place.Pixels = pixels;
    tapped_place.ObjectNow = touched;
    tapped_place.TargetNow = target;
  }
  return is_ignored;
}

// Whether the button ignores taps because the player has not had the time to read what it costs or does. It is dark
// then, so this function is called whenever the button is drawn, and must not change anything.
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

void EarlyTaps::SearchSoon() { last_search = LongAgo(); }  // so that the next call of WatchPlace searches the scene

// Called in each frame, to notice when another object appears in the place of the last tap. While a finger is down,
// searches the scene for this object in each frame. Otherwise, as the search is slow, it is only done ten times a
// second, or at once if the object that was found last has disappeared or SearchSoon was called.
void EarlyTaps::WatchPlace() {
  constexpr std::chrono::milliseconds SearchPeriod(100);
  const Time last_frame = last_watch;
  last_watch = Touches::Now();
  if (tapped_place.Pixels == OffScreen) return;  // there is no last tap
  const bool is_object_shown = tapped_place.ObjectNow && tapped_place.ObjectNow->IsShown();
  const bool has_disappeared = !tapped_place.TargetNow.Name.empty() && !is_object_shown;
  // While a finger is down, no frame is left out: SearchPlace has to notice what appears below the finger before the
  // finger is lifted.
  const bool is_search_due = is_finger_down || Touches::Now() - last_search >= SearchPeriod;
  if (has_disappeared || is_search_due) SearchPlace(last_frame);
  tapped_place.Sight.Step();  // notices when the player pauses, and so has the time to see the object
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
