#pragma once

#include "platform/base/Math.h"
#include "platform/ui/touch/Touches.h"

class SceneObject;
class Terms;
class TimeInSight;

// Ignores taps on what the player cannot have seen yet, such as a shop that opens where the player taps again and
// again. The rules are a table in docs/screens.md ("Taps that come too early"). Touches asks for each tap of the player
// whether to ignore it. Buttons are dark while they wait for the player to see them, but not while they only ignore the
// end of a double tap.
class EarlyTaps {
 public:
  // All in seconds.
  static constexpr float DoubleTap = 0.2f;       // the longest time between the two taps of a double tap
  static constexpr float SlowDoubleTap = 0.48f;  // the same for switches, and in panels for all objects without Terms
  static constexpr float TimeToSee = 1;       // how long something new has to be visible before the player has seen it
  static constexpr float TimeToPause = 1.6f;  // shorter pauses do not count: players make them even in fights
  static constexpr float Patience = 5;        // how long taps on one target can be ignored if the player never pauses

  // Whether to ignore the tap that begins now. To be called once for each tap of the player, as it remembers the tap.
  static bool Ignores(SceneObject* touched, Vec2 pixels);
  // Whether the button ignores taps because the player has not had the time to read its Terms. Does not tell whether it
  // ignores the end of a double tap, or whether the panel around it ignores taps.
  static bool IsTooEarlyFor(const Terms& terms);

  // To be called when the player touches something, moves a finger or presses the Back key. The player's pause is the
  // time since the last call.
  static void EndPause();
  // To be called when the player lifts a finger.
  static void Lift();
  // Forgets where the player tapped last. To be called when the player has dragged or scrolled something, because what
  // is under the finger then is not new.
  static void ForgetPlace();
  // Whether the player's pause has lasted for at least TimeToPause.
  static bool IsPausing();
  // The same, but only counts what has passed since the given time.
  static bool HasPausedSince(Touches::Time time);

  // Finds out whether something new has appeared where the player tapped last. To be called in each frame, but it
  // usually searches the scene only ten times a second, because that is slow.
  static void WatchPlace();
  // Lets the next call of WatchPlace search without delay. To be called when a button with Terms, such as one that
  // costs something, appears, so that it is dark at once if it ignores taps.
  static void SearchSoon();
  // To be called when the player has had the time to see a panel that opened by itself. If the place of the last tap is
  // now on this panel, the object there counts as seen.
  static void SetSeen(const SceneObject& panel, const TimeInSight& sight);
  static void Reset();
};
