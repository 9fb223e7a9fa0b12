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
// 3. RememberTap remembers the place and the object of each accepted tap, that is, each tap that is not ignored. This
//    object then usually counts as seen, and accepts further taps. But a switch, for example, ignores the second tap of
//    a double tap, which would switch it back.

namespace {

using Time = Touches::Time;

constexpr float LargestPlace = 40;  // UI units; two taps that are closer together count as taps on one place
// After an accepted tap, further quick taps may count as the rest of a double tap, and are then ignored, but for no
// more than this many seconds.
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

// Describes the object that a tap hits. By comparing such descriptions, this code notices when something new has
// appeared where the player tapped last.
//
// Two objects with equal descriptions are assumed to look alike to the player. So if one replaces the other, the player
// sees nothing new. For example, the rows of a list may have moved up, and the button of the next row is now in the
// place of the same button of the previous row.
struct TapTarget {
  Ref<Panel> Window;
  bool IsInPanel = false;  // also false in panels that belong to the scene, such as the menu of a building
  std::string Name;        // the object's name without digits, so that the names are equal in all rows of a list
  // For a button with the component Terms: the result of Terms::Read, which tells what a tap costs or does. Empty for
  // other objects.
  std::string TermsText;
  // The described object itself, if it is a button that spends or starts something (component Terms) and is not meant
  // to be tapped several times in a row (Terms::IsRepeatable); otherwise empty. Each row of a list may have such a
  // button, with the same name and the same texts. This member makes their descriptions differ, so that the button of
  // another row counts as new.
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
  // Whether both objects have the same name and the same texts about the price or the effect of a tap, except for
  // numbers. That is so, for example, when a button has raised a grade and now offers the next one.
  bool IsNextStepOf(const TapTarget& other) const {
    return Name == other.Name && WithoutNumbers(TermsText) == WithoutNumbers(other.TermsText);
  }
  // Whether the player still sees what `before` describes. If only the price on a button has fallen, the button counts
  // as unchanged, because many prices fall while time passes. This does not apply to buttons that are meant to be
  // tapped several times in a row (Terms::IsRepeatable). HasPressed has another rule for them, by which the price may
  // also rise.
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

// The place where the player tapped last, and the object that a tap there would hit now. If this object has appeared
// since the last accepted tap, the player may not have seen it yet, and taps on it may have to be ignored.
struct TappedPlace {
  // The position of the last accepted tap. If the player then taps near this position, or on ObjectNow, and the tap is
  // ignored, this becomes the position of the ignored tap.
  Vec2 Pixels = OffScreen;
  // Describes the object that the last accepted tap has hit. If TargetNow differs from it, something new has appeared
  // where the player tapped, and taps on the new object may be ignored.
  //
  // After a tap on a switch, RememberTap leaves this member empty. So the switch itself counts as new, and ignores the
  // second tap of a double tap, which would switch it back.
  TapTarget LastTarget;
  Time LastTapTime;  // the time of the last accepted tap
  // The buttons that the player has already pressed in this place. Only contains buttons that spend or start something
  // (component Terms). When such a button appears where the player tapped last, it usually ignores taps until the
  // player has had the time to read it. But if HasPressed finds it in this list, it counts as read.
  std::vector<TapTarget> PressedButtons;

  Ref<SceneObject> ObjectNow;           // the object that a tap on this place would hit now
  TapTarget TargetNow;                  // describes ObjectNow, to notice when another object appears in this place
  TimeInSight TimeInView;               // measures how long the player has been able to see ObjectNow
  bool HasAppearedBelowFinger = false;  // ObjectNow has appeared while a finger was down, which may cover it

  bool IsNear(Vec2 pixels) const { return AreSamePlace(pixels, Pixels); }
  // Whether the player has pressed this button in this place before. If the button has become more expensive since, it
  // counts as another one, unless it is repeatable, that is, meant to be tapped several times in a row.
  bool HasPressed(const TapTarget& target, bool is_repeatable) const {
    return std::ranges::any_of(PressedButtons, [&](const TapTarget& each) {
      return target.IsStill(each) || (is_repeatable && target.IsNextStepOf(each));
    });
  }
  // Whether the player has probably not read yet what a tap on the button costs or does. That is so if all of this is
  // true:
  // - TargetNow differs from LastTarget. Usually, that is because another object has appeared where the player tapped
  //   last, or because the text of the button has changed.
  // - The player has not had the time to see that (TimeInView).
  // - The player has not pressed the button in this place before.
  bool IsUnread(const TapTarget& button, bool is_repeatable) const {
    const bool is_new_or_changed = TargetNow != LastTarget;
    return is_new_or_changed && !TimeInView.IsEnough() && !HasPressed(button, is_repeatable);
  }
} tapped_place;

// A series of ignored taps on one target. When it has lasted for EarlyTaps::Patience, the next tap is accepted.
struct RepeatedTap {
  TapTarget Target;
  Vec2 Pixels = OffScreen;  // roughly the average position of the taps in the series
  Time Since;               // the time of the first tap in the series

  // Adds a tap to the series. If the tap hits another target or another place, or if the player has made a pause before
  // it, a new series begins with this tap.
  void Follow(const TapTarget& target, Vec2 pixels) {
    const bool is_repeated = target.IsStill(Target) && AreSamePlace(pixels, Pixels) && !EarlyTaps::IsPausing();
    if (!is_repeated) Since = Touches::Now();
    Target = target;
    Pixels = is_repeated ? (Pixels + pixels) * 0.5f : pixels;
  }
} repeated_tap;

// Whether the tap on `target` is probably the second half of a double tap, and `target` was not there yet at the first
// half. The player then meant to tap the object that was there before. A switch also counts as new when it has just
// been tapped, because the second half of a double tap would switch it back.
//
// Usually, the two halves are at most 0.2 seconds apart (DoubleTap). If `allows_slow_double_tap` is true, they may be
// up to 0.48 seconds apart (SlowDoubleTap).
bool EndsDoubleTap(const TapTarget& target, bool allows_slow_double_tap) {
  const bool is_new = tapped_place.TargetNow != tapped_place.LastTarget && target != tapped_place.LastTarget;
  if (!is_new) return false;
  const float longest_gap = allows_slow_double_tap ? EarlyTaps::SlowDoubleTap : EarlyTaps::DoubleTap;
  // Players also tap more than twice in a row. So if `allows_slow_double_tap` is true, a whole series of quick taps
  // counts as one double tap, for up to two seconds (LongestSeries) after the first tap.
  //
  // But if the first tap has hit a button that spends or starts something (component Terms), players tap quickly to
  // close the result. These taps must not be ignored for two seconds, so they do not count as such a series.
  const bool may_be_series = allows_slow_double_tap && tapped_place.LastTarget.TermsText.empty();
  const float longest_series = may_be_series ? LongestSeries : longest_gap;
  return !IsLongAgo(last_tap, longest_gap) && !IsLongAgo(tapped_place.LastTapTime, longest_series);
}

bool IsSwitch(const SceneObject* object) {
  const Button* button = object ? object->Get<Button>() : nullptr;
  return button && button->IsSwitch;
}

// Whether a button ignores the tap because the player has not had the time to read what it costs or does (`terms`). A
// button with Terms::NeedsSecondTap also ignores the first tap, unless the player has stopped tapping for 1.6 seconds
// (TimeToPause) since the button appeared.
bool IsBeforeReading(const Terms& terms, const TapTarget& target, Vec2 pixels) {
  constexpr float TimeToSecondTap = 2 * EarlyTaps::DoubleTap;  // in seconds; a tap before that belongs to a double tap
  // A button that has appeared where the player tapped last ignores taps until he has had the time to read it. Until
  // then, the whole button is drawn dark. So it has to ignore taps on all its parts, even if they are far from the last
  // tap.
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
  // Usually, two taps only count as a double tap if the second one comes within 0.2 seconds (DoubleTap). In two cases,
  // it may come later (SlowDoubleTap):
  // - The second tap hits a switch.
  // - One of the two taps hits something in a panel, and the second tap does not hit a button that spends or starts
  //   something (component Terms). For such a button, IsBeforeReading has already checked whether the tap comes too
  //   early.
  const bool is_in_panel = target.IsInPanel || tapped_place.LastTarget.IsInPanel;
  const bool allows_slow_double_tap = IsSwitch(object) || (is_in_panel && !terms);
  return tapped_place.IsNear(pixels) && EndsDoubleTap(target, allows_slow_double_tap);
}

// Remembers an accepted tap. If another object appears in the tapped place, later taps there may have to be ignored.
// But the tapped object itself usually accepts further taps, because the player is assumed to have seen it.
// `has_tapped_for_long` is true if the player has tapped the object again and again for five seconds, and all taps
// before this one were ignored.
void RememberTap(SceneObject* object, const TapTarget& target, Vec2 pixels, bool has_tapped_for_long) {
  Terms* terms = object ? object->Get<Terms>() : nullptr;
  // Two taps on the same button that spends or starts something (component Terms) count as taps on one place, even if
  // the button is large and the taps are far apart.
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
  // The player has tapped this object again and again for five seconds, and so this tap was accepted without a check.
  // But he may still not have looked at the object. So it counts as new, and may ignore his next taps.
  if (has_tapped_for_long) {
    tapped_place.LastTarget = {};
    tapped_place.PressedButtons.clear();
  }
  repeated_tap = {};
}

// Finds out which object is in the place of the last tap now. If another object has appeared there, starts to measure
// how long the player can see it, as some buttons ignore taps until he has had the time to read them.
void SearchPlace(Time last_frame) {
  last_search = Touches::Now();
  tapped_place.ObjectNow = Touches::Pick(tapped_place.Pixels);
  TapTarget target(tapped_place.ObjectNow.Get());
  const bool is_new = !target.IsStill(tapped_place.TargetNow);
  if (is_new) {
    // The player may have seen the object before it reached this place: a panel grows as it opens, for about 200 ms,
    // and its buttons move to their places meanwhile. So the time in view counts from 200 ms before the last frame.
    constexpr std::chrono::milliseconds OpeningTime(200);
    const Time visible_since = last_frame - OpeningTime;
    tapped_place.TimeInView = TimeInSight(visible_since);
    tapped_place.HasAppearedBelowFinger = is_finger_down;
  }
  tapped_place.TargetNow = std::move(target);
}

}  // namespace

// Returns whether to ignore the tap that begins now, because the player may not have had the time to see what it hits.
// But if the player has tapped the same target again and again for five seconds (Patience), and all these taps were
// ignored, this tap is accepted. Also remembers the tap, because later taps near it may have to be ignored.
bool EarlyTaps::Ignores(SceneObject* touched, Vec2 pixels) {
  // Finds out which object is now where the player tapped last. WatchPlace usually searches for it only ten times a
  // second. After SearchSoon, it searches at once.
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
    // The player taps nearly the same place or the same object again. Remembers the position of this tap instead of the
    // last one: repeated taps may slowly move away from the first one, but each is near the one before.
    //
    // Also remembers the touched object. If it is a button that spends or starts something, it is drawn dark while it
    // ignores taps. IsTooEarlyFor decides that, and for this compares the button with ObjectNow.
    tapped_place.Pixels = pixels;
    tapped_place.ObjectNow = touched;
    tapped_place.TargetNow = target;
  }
  return is_ignored;
}

// Whether the button ignores taps because the player has not had the time to read what it costs or does.
// Terms::AddToStage calls this function whenever the button is drawn, and draws it dark if the result is true. So this
// function must not change anything.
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
  tapped_place.TimeInView = TimeInSight();  // begins now, as the finger has covered the object until now
}

void EarlyTaps::ForgetPlace() { tapped_place = {}; }

bool EarlyTaps::IsPausing() { return IsLongAgo(last_input, TimeToPause); }
bool EarlyTaps::HasPausedSince(Time time) { return IsLongAgo(std::max(time, last_input), TimeToPause); }

void EarlyTaps::SearchSoon() { last_search = LongAgo(); }  // so that the next call of WatchPlace searches the scene

// Called in each frame. Notices when another object appears where the player tapped last. The player may then tap this
// object by mistake, so taps on it may have to be ignored at first.
//
// To notice that, SearchPlace finds out which object a tap on this place would hit now. This is slow, so it is usually
// done only ten times a second. There are two exceptions:
// - While a finger is down, it is done in each frame.
// - It is done at once if the object that was found last has disappeared, or if SearchSoon was called.
void EarlyTaps::WatchPlace() {
  constexpr std::chrono::milliseconds SearchPeriod(100);
  const Time last_frame = last_watch;  // SearchPlace assumes that a new object has appeared since then
  last_watch = Touches::Now();
  if (tapped_place.Pixels == OffScreen) return;  // there is no last tap
  const bool is_object_shown = tapped_place.ObjectNow && tapped_place.ObjectNow->IsShown();
  const bool has_disappeared = !tapped_place.TargetNow.Name.empty() && !is_object_shown;  // something was there before
  // While a finger is down, searches in each frame, not only once per SearchPeriod: SearchPlace has to notice what
  // appears below the finger before the finger is lifted. After a call of SearchSoon, a search is due at once, because
  // SearchSoon sets last_search to a time long ago.
  const bool is_search_due = is_finger_down || Touches::Now() - last_search >= SearchPeriod;
  if (has_disappeared || is_search_due) SearchPlace(last_frame);
  // TimeInView measures how long the player can see the object that is there now. Each frame also has to check whether
  // he has stopped tapping for a while, because he is then assumed to have looked at the object.
  tapped_place.TimeInView.Step();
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
