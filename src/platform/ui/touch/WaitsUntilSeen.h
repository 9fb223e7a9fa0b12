#pragma once

#include <functional>

#include "platform/scene/Component.h"
#include "platform/ui/touch/TimeInSight.h"

// On the top object of a panel that has opened by itself: taps on the panel are ignored until the player has seen it.
// Part of the rule in docs/screens.md ("Taps that come too early"). It removes itself once it is over.
class WaitsUntilSeen : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // For a message that any tap closes, in its template: if the player's own tap has opened it, it only has to be
  // visible for a third of a second.
  bool IsAskedFor = false;

  // Whether another panel covers this one, which has to be closed first.
  static inline std::function<bool(const SceneObject&)> IsCovered;
  // Whether the curtain covers the scene. It opens by itself, so a pause behind it counts.
  static inline std::function<bool()> IsBehindCurtain;

  // Whether taps on the object are ignored because the panel around it has yet to be seen.
  static bool Holds(const SceneObject& object);

 private:
  void Created() override { ++s_count; }
  void Start() override { m_sight = TimeInSight(); }  // the panel may have been hidden until now
  void Step(float seconds) override;
  void Destroyed() override { --s_count; }

  static inline int s_count = 0;  // saves each button the search when nothing waits
  TimeInSight m_sight;
  bool m_was_patient = false;  // a player who never pauses is heard now, but not by buttons with Terms

  FIELDS(WaitsUntilSeen, IsAskedFor)
};

// On the words that tell the player to tap. They are invisible as long as taps are ignored.
class TapHint : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void AddToStage(Stage& stage) override;
};
