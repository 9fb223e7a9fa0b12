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
  // The longest time between the two taps of a quick double tap, in seconds.
  static constexpr float DoubleTap = 0.2f;
  // The longest time between the two taps of a slow double tap, in seconds. A switch ignores the second tap.
  static constexpr float SlowDoubleTap = 0.48f;
  // How many seconds something new has to be visible, at least, before the player counts as having seen it.
  static constexpr float TimeToSee = 1;
  // After this many seconds without input, the player is assumed to have looked at what is new on the screen.
  static constexpr float TimeToPause = 1.6f;
  // How many seconds the player has to keep tapping an object that ignores his taps, until it accepts one.
  static constexpr float Patience = 5;

  // Whether to ignore the tap that begins now. Must be called exactly once for each tap, because it remembers the tap.
  static bool Ignores(SceneObject* touched, Vec2 pixels);
  // Whether to draw the button with these terms dark, because the player has not had the time to read them.
  static bool IsTooEarlyFor(const Terms& terms);

  // To be called when the player uses a finger or the Back key. The time without input then starts again from 0.
  static void NoteInput();
  // To be called when the player lifts a finger. What has appeared below the finger counts as visible from now on.
  static void Lift();
  // To be called when the player drags or scrolls. Otherwise, an object that he moves to the place of his last tap
  // would count as new, and could ignore his next tap.
  static void ForgetPlace();
  // Whether at least TimeToPause has passed since the player's last input.
  static bool IsPausing();
  // Whether at least TimeToPause has passed since the player's last input, and also since the given time.
  static bool HasPausedSince(Touches::Time time);

  // To be called in each frame. Notices when something new appears where the player tapped last.
  static void WatchPlace();
  // Makes WatchPlace look for new objects in its next call, instead of up to 0.1 seconds later.
  static void SearchSoon();
  // To be called when the player has had the time to see the panel. A button in it that lies where he tapped last then
  // counts as seen, too.
  static void SetSeen(const SceneObject& panel, const TimeInSight& sight);
  static void Reset();
};
