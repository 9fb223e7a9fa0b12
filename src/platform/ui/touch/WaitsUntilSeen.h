#pragma once

#include <functional>
#include <vector>

#include "platform/scene/Component.h"
#include "platform/ui/touch/TimeInSight.h"

// Makes a panel ignore taps until the player has had the time to see it. See "Taps that come too early" in
// docs/screens.md.
class WaitsUntilSeen : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // Whether the player has opened the panel. If so, it accepts taps after a third of a second, even without a pause.
  bool IsAskedFor = false;

  // Whether another open panel, which the player has to close first, is drawn above the object.
  static inline std::function<bool(const SceneObject&)> IsCovered;
  // Whether the curtain, the fog between two scenes, covers the screen or a part of it.
  static inline std::function<bool()> IsBehindCurtain;

  // Whether taps on the object are ignored, because the player has not had the time to see the panel that contains it.
  static bool Holds(const SceneObject& object);

 private:
  void Created() override { s_all.push_back(this); }
  // The player's time to see the panel begins when the panel is first shown, not when it is created.
  void Start() override { m_time_in_sight = TimeInSight(); }
  void Step(float seconds) override;
  void Destroyed() override { std::erase(s_all, this); }

  bool HasWaitedTooLong() const;
  static const WaitsUntilSeen* FindAround(const SceneObject& object);

  static inline std::vector<WaitsUntilSeen*> s_all;
  TimeInSight m_time_in_sight;
  // True after a few seconds: the panel then only ignores taps on buttons with Terms that are not urgent.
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
