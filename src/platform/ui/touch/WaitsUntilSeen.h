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

  // Whether the player has opened the panel with a tap. Then it accepts taps once it was visible for a third of a
  // second. Some templates set this to true, for messages that any tap closes. Code that opens such a message without a
  // tap has to set it to false.
  bool IsAskedFor = false;

  // Whether another open panel, which the player has to close first, is drawn above the object.
  static inline std::function<bool(const SceneObject&)> IsCovered;
  // Whether the curtain hides the scene, as it does while the game changes from one scene to another. The panel does
  // not count as visible then, but a pause of the player does count, because the curtain opens by itself.
  static inline std::function<bool()> IsBehindCurtain;

  // Whether taps on the object are ignored because the panel around it has yet to be seen.
  static bool Holds(const SceneObject& object);

 private:
  void Created() override { s_all.push_back(this); }
  void Start() override { m_sight = TimeInSight(); }  // begins again, as the panel may have been hidden
  void Step(float seconds) override;
  void Destroyed() override { std::erase(s_all, this); }

  bool HasWaitedTooLong() const;
  static const WaitsUntilSeen* FindAround(const SceneObject& object);

  static inline std::vector<WaitsUntilSeen*> s_all;
  TimeInSight m_sight;
  // True after a wait of five seconds, or two if the panel has no button. From then on, only buttons with Terms that
  // are not urgent ignore taps.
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
