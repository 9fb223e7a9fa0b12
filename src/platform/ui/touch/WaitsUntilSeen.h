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

  // Whether the player has opened the panel with a tap. If true, the panel only ignores taps for a third of a second.
  // If false, it ignores taps until the player has had the time to see it.
  //
  // Most panels that the player opens need no WaitsUntilSeen at all. But some messages close at any tap on them, and a
  // quick next tap could close them unread: their templates set IsAskedFor to true. Code that opens such a message
  // without a tap of the player has to set it to false.
  bool IsAskedFor = false;

  // Whether another open panel, which the player has to close first, is drawn above the object.
  static inline std::function<bool(const SceneObject&)> IsCovered;
  // Whether the curtain, the fog between two scenes, covers the screen or a part of it. The time for which the player
  // must be able to see the panel only begins when the curtain is gone. But if the player pauses while the curtain is
  // there, this does count as the pause that TimeInSight waits for.
  static inline std::function<bool()> IsBehindCurtain;

  // Whether taps on the object are ignored, because the player has not had the time to see the panel that contains it.
  static bool Holds(const SceneObject& object);

 private:
  void Created() override { s_all.push_back(this); }
  // Called when the panel is shown for the first time. It may have been created earlier, as a hidden panel, so the time
  // for which the player has been able to see it only begins now.
  void Start() override { m_sight = TimeInSight(); }
  void Step(float seconds) override;
  void Destroyed() override { std::erase(s_all, this); }

  bool HasWaitedTooLong() const;
  static const WaitsUntilSeen* FindAround(const SceneObject& object);

  static inline std::vector<WaitsUntilSeen*> s_all;
  TimeInSight m_sight;
  // Becomes true if the player keeps tapping for five seconds without a pause, or for two seconds if the panel has no
  // button. From then on, the panel accepts taps. Only buttons that spend, give away, start or end something (component
  // Terms) still ignore them, unless their Terms::IsUrgent is true.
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
