#pragma once

#include "platform/base/Math.h"
#include "platform/ui/touch/Touches.h"

class SceneObject;
class Terms;
class TimeInSight;

// Ignores taps on what has only just appeared under the finger. For example, the player taps again and again, and a
// shop opens there: the next tap must not buy anything.
//
// The rules are in docs/screens.md ("Taps that come too early"). They are strictest for buttons that spend, give away,
// start or end something, which have the component Terms.
class EarlyTaps {
 public:
  // The longest time between the two taps of a double tap, in seconds.
  static constexpr float DoubleTap = 0.2f;
  // Replaces DoubleTap for switches, and for most taps in panels.
  static constexpr float SlowDoubleTap = 0.48f;
  // How many seconds something new has to be visible, at least, before the player counts as having seen it.
  static constexpr float TimeToSee = 1;
  // After this many seconds without input, the player is assumed to have looked at the screen. Shorter pauses happen
  // even in fights.
  static constexpr float TimeToPause = 1.6f;
  // If the player taps one target again and again, these taps are ignored for this many seconds at most.
  static constexpr float Patience = 5;

  // Whether to ignore the tap that begins now. Must be called exactly once for each tap, because it remembers the tap.
  static bool Ignores(SceneObject* touched, Vec2 pixels);
  // Whether the button ignores taps, and is drawn dark, because the player has not had the time to read it.
  static bool IsTooEarlyFor(const Terms& terms);

  // To be called when the player uses a finger or the Back key. He is then no longer pausing (see TimeToPause).
  static void EndPause();
  // To be called when the player lifts a finger. He can only see now what has appeared under it.
  static void Lift();
  // Forgets the place of the last tap. After dragging or scrolling, the player knows what is there, and may tap it at
  // once.
  static void ForgetPlace();
  // Whether at least TimeToPause has passed since the player's last input.
  static bool IsPausing();
  // Whether at least TimeToPause has passed since the player's last input, and also since the given time.
  static bool HasPausedSince(Touches::Time time);

  // To be called in each frame. Notices when something new appears where the player tapped last.
  static void WatchPlace();
  // Makes the next call of WatchPlace search the scene, which it usually does only ten times a second.
  static void SearchSoon();
  // `sight` tells how long the player has seen the panel. The panel's buttons then count as seen for just as long.
  static void SetSeen(const SceneObject& panel, const TimeInSight& sight);
  static void Reset();
};
