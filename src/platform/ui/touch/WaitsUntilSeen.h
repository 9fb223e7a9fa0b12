#pragma once

#include <functional>
#include <vector>

#include "platform/scene/Component.h"
#include "platform/ui/touch/TimeInSight.h"

// Makes a panel that has opened by itself ignore taps until the player has had the time to see it. It is on the panel's
// top object, or on a part such as a button, and removes itself when the wait is over. See "Taps that come too early"
// in docs/screens.md.
class WaitsUntilSeen : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // False for a panel that has opened by itself. True shortens the wait to a third of a second, for a panel that the
  // player has opened with a tap. Most such panels need no WaitsUntilSeen at all. But some messages close at any tap on
  // them, and a quick next tap could close them unread: their templates set IsAskedFor to true. Code that opens such a
  // message without a tap of the player has to set it to false.
  bool IsAskedFor = false;

  // Whether another open panel, which the player has to close first, is drawn above the object.
  static inline std::function<bool(const SceneObject&)> IsCovered;
  // Whether the curtain, the fog between two scenes, covers the screen or a part of it. The time behind the curtain
  // does not count as time in which the player could see the panel. But if he stops tapping meanwhile, that does count
  // as the pause that TimeInSight waits for, because the curtain opens without a tap.
  static inline std::function<bool()> IsBehindCurtain;

  // Whether taps on the object are ignored, because the player has not had the time to see the panel that contains it.
  static bool Holds(const SceneObject& object);

 private:
  void Created() override { s_all.push_back(this); }
  // Measures the time from now on, because the panel may have been hidden since it was created.
  void Start() override { m_sight = TimeInSight(); }
  void Step(float seconds) override;
  void Destroyed() override { std::erase(s_all, this); }

  bool HasWaitedTooLong() const;
  static const WaitsUntilSeen* FindAround(const SceneObject& object);

  static inline std::vector<WaitsUntilSeen*> s_all;
  TimeInSight m_sight;
  // Becomes true if the player has tapped on without a pause for five seconds, or for two if the panel has no button.
  // From then on, the panel accepts taps, except on buttons that spend, give away, start or end something. These have a
  // Terms component. If its IsUrgent is set, they accept taps, too.
  bool m_allows_harmless_taps = false;

  FIELDS(WaitsUntilSeen, IsAskedFor)
};

// Hides a text such as "tap to continue" as long as its panel ignores taps.
class TapHint : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void AddToStage(Stage& stage) override;
};
