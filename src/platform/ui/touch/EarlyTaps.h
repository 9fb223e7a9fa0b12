#pragma once

#include "platform/base/Math.h"
#include "platform/ui/touch/Touches.h"

class SceneObject;
class TimeInSight;

// Ignores taps on what the player cannot have seen yet, such as a shop that opens under a finger that taps on. The rule
// is a table in docs/screens.md ("Taps that come too early"). Touches asks for each tap whether to ignore it, and each
// button asks as it is drawn: one that would ignore a tap is dark.
class EarlyTaps {
 public:
  // All in seconds.
  static constexpr float DoubleTap = 0.2f;       // the longest pause between its halves
  static constexpr float SlowDoubleTap = 0.48f;  // the same in a panel, or on a switch
  static constexpr float TimeToSee = 1;          // for which something new has to be visible
  static constexpr float TimeToPause = 1.6f;     // a player who only wants to get on pauses for up to 1.5
  static constexpr float Patience = 5;           // after which a player who never pauses is heard, too

  // Whether to ignore the tap that begins now. To be called once for each tap of the player.
  static bool Ignores(SceneObject* touched, Vec2 pixels);
  // Whether a tap on the button would be ignored now.
  static bool IsTooEarlyFor(const SceneObject& button);

  // The player's pause ends: he has touched or moved something, or pressed a key.
  static void EndPause();
  // The player has lifted a finger.
  static void Lift();
  // The player has moved what was under his finger, so nothing there is new to him.
  static void ForgetPlace();
  // Whether the player pauses, and has done so for long enough.
  static bool IsPausing();
  // The same, but without what came before the given time.
  static bool HasPausedSince(Touches::Time time);

  // Notices what has appeared where the player tapped last. To be called in each frame, but it only searches the scene
  // ten times a second, as that takes about as long as a step of everything in it.
  static void Look();
  // Lets the next call of Look search in any case. To be called when a button with Terms appears, so that it is dark at
  // once if it ignores taps.
  static void SearchSoon();
  // The player has seen the panel that opened by itself, and so the buttons in it.
  static void SetSeen(const SceneObject& panel, const TimeInSight& sight);
  static void Reset();
};
