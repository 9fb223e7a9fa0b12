#pragma once

#include "platform/base/Math.h"
#include "platform/ui/touch/Touches.h"

class SceneObject;
class Terms;
class TimeInSight;

// Protects the player from pressing something that has only just appeared under the finger. For example, the player
// taps again and again, and a shop opens there: the next tap must not buy anything. So for each tap of the player, the
// class Touches, which handles all input, asks this class whether to ignore the tap (see Ignores). The rules are a
// table in docs/screens.md ("Taps that come too early").
//
// The rules are strictest for buttons that spend, give away, start or end something. Such buttons are marked with the
// component Terms. If a button with this component appears where the player tapped last, the button ignores taps until
// the player has had the time to read it. Until then, it is drawn dark.
class EarlyTaps {
 public:
  // If something new appears under the finger between the two taps of a double tap, the second tap is ignored. Usually,
  // two taps only count as a double tap if the second one begins less than this many seconds after the first.
  static constexpr float DoubleTap = 0.2f;
  // In two cases, this longer limit, also in seconds, replaces DoubleTap:
  // - The second tap hits a switch.
  // - The first or the second tap hits something in a panel. But if the second tap hits a button that spends or starts
  //   something (component Terms), the limit is still DoubleTap.
  static constexpr float SlowDoubleTap = 0.48f;
  // How many seconds something new has to be visible, at least, before the player counts as having seen it.
  static constexpr float TimeToSee = 1;
  // Taps on something new may be ignored until the player has made a pause. A pause means that there was no input for
  // this many seconds (see EndPause): the player is then assumed to have looked at the screen. After a shorter time
  // without input, he may not have looked: players stop tapping for such short times even in fights.
  static constexpr float TimeToPause = 1.6f;
  // If the player taps one target again and again without a pause, these taps are ignored for this many seconds at
  // most. Then the next tap is accepted.
  static constexpr float Patience = 5;

  // Decides whether to ignore the tap that begins now, and remembers the tap for later decisions. So it has to be
  // called exactly once for each tap of the player.
  static bool Ignores(SceneObject* touched, Vec2 pixels);
  // Whether a button ignores taps because the player has not had the time to read what a tap on it costs or does. The
  // button is drawn dark then. There are two other reasons to ignore a tap, which this function does not check: the tap
  // is the second one of a double tap, or the whole panel still ignores taps.
  static bool IsTooEarlyFor(const Terms& terms);

  // To be called at each input: when the player touches something, moves a finger or presses the Back key. Typing and
  // the mouse wheel do not count as input here.
  //
  // The time since the last input is the player's pause. While he pauses, he is assumed to look at the screen. So a tap
  // on something new may be ignored if he has not made a long enough pause (TimeToPause) before it.
  static void EndPause();
  // To be called when the player lifts a finger. This is an input, too, so the time since the last input begins again
  // at 0. Also, something new may have appeared under the finger, which has covered it until now. In that case, the
  // time for which the player can see the new object only begins now.
  static void Lift();
  // Taps may be ignored if something new has appeared at the place of the player's last tap. This function forgets that
  // place. To be called when the player has dragged or scrolled something: other objects may lie at the place then, but
  // the player has seen them move there, and may tap them at once.
  static void ForgetPlace();
  // Whether at least TimeToPause has passed since the player's last input.
  static bool IsPausing();
  // Whether at least TimeToPause has passed since the player's last input, and also since the given time.
  static bool HasPausedSince(Touches::Time time);

  // Finds out whether something new has appeared where the player tapped last. The player could tap it by mistake, so
  // such taps may have to be ignored. To be called in each frame. Usually searches the scene only ten times a second,
  // because the search is slow.
  static void WatchPlace();
  // Usually, WatchPlace searches the scene only ten times a second. This function makes the next call of WatchPlace
  // search at once. To be called when a button appears that spends or starts something (component Terms). If the button
  // lies where the player tapped last, it may have to ignore taps at first. It is drawn dark then, but only after
  // WatchPlace has found it.
  static void SearchSoon();
  // To be called when a panel that has opened by itself begins to accept taps, because the player has had the time to
  // see it. `sight` has measured how long the panel was visible.
  //
  // EarlyTaps itself also measures how long an object was visible: the one that lies where the player tapped last. If
  // this object, such as a button, belongs to the panel, `sight` replaces that measurement, because the player has seen
  // the object together with the panel.
  static void SetSeen(const SceneObject& panel, const TimeInSight& sight);
  static void Reset();
};
