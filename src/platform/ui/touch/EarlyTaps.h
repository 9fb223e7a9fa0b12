#pragma once

#include "platform/base/Math.h"
#include "platform/ui/touch/Touches.h"

class SceneObject;
class Terms;
class TimeInSight;

// Protects the player from pressing something that has only just appeared under the finger. For example, the player
// taps again and again, and a shop opens there: the next tap must not buy anything. So Touches asks for each tap of the
// player whether to ignore it. The rules are a table in docs/screens.md ("Taps that come too early").
//
// The rules are strictest for buttons that spend, give away, start or end something. They have the component Terms. If
// such a button appears where the player tapped last, it ignores taps until the player has had the time to read it.
// Until then, it is drawn dark.
class EarlyTaps {
 public:
  // If something new appears under the finger between the two taps of a double tap, the second tap is ignored. Two taps
  // count as a double tap if the second one begins less than this many seconds after the first.
  static constexpr float DoubleTap = 0.2f;
  // The limit, in seconds, that replaces DoubleTap if the second tap hits a switch. If one of the two taps is in a
  // panel, this limit also holds for a second tap on anything else, except for a button that spends or starts something
  // (component Terms).
  static constexpr float SlowDoubleTap = 0.48f;
  // How many seconds something new has to be visible, at least, before the player counts as having seen it.
  static constexpr float TimeToSee = 1;
  // After this many seconds without input (see EndPause), the player counts as pausing, and has had the time to look at
  // the screen. Shorter breaks between two taps prove nothing: players make them even in fights.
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
  // the mouse wheel do not count as input here. The time since the last input is the player's pause. After a long
  // pause, the player is assumed to have looked at the screen.
  static void EndPause();
  // To be called when the player lifts a finger. Like EndPause, ends the player's pause. If something new has appeared
  // under the finger, the finger has covered it. So the time for which the player has been able to see it only begins
  // now.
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
  // Lets the next call of WatchPlace find out which object is where the player tapped last, even if the last search was
  // less than a tenth of a second ago. To be called when a button with the component Terms appears, such as one that
  // costs something. If this button has to ignore taps, it is then drawn dark sooner.
  static void SearchSoon();
  // To be called when a panel that has opened by itself begins to accept taps, because the player has had the time to
  // see it. `sight` has measured how long the panel was visible. If a button of this panel lies where the player tapped
  // last, this time also counts for the button, because the player has seen the button together with the panel.
  static void SetSeen(const SceneObject& panel, const TimeInSight& sight);
  static void Reset();
};
