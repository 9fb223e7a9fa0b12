#pragma once

#include <functional>
#include <vector>

#include "platform/scene/Component.h"
#include "platform/ui/touch/TimeInSight.h"

// Makes a panel that has opened by itself ignore taps until the player has had the time to see it. Then this component
// removes itself. It is usually added to the panel's top object. If it is added to a part of a panel instead, such as a
// button, only that part ignores taps. See "Taps that come too early" in docs/screens.md.
class WaitsUntilSeen : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // Whether the player has opened the panel with a tap. If true, the panel ignores taps for only a third of a second.
  // If false, it ignores taps until the player has had the time to see it.
  //
  // Most panels that the player opens do not have the component WaitsUntilSeen, and accept taps at once. But some
  // messages close at any tap on them, and a quick next tap could close them unread. So their templates have this
  // component, and set IsAskedFor to true. Code that opens such a message without a tap of the player has to set it to
  // false.
  bool IsAskedFor = false;

  // Whether another open panel, which the player has to close first, is drawn above the object.
  static inline std::function<bool(const SceneObject&)> IsCovered;
  // Whether the curtain, the fog between two scenes, covers the screen or a part of it.
  //
  // A panel that has opened by itself accepts taps when two conditions are met. It must have been visible for a second;
  // the time behind the curtain does not count. And the player must have stopped tapping for a moment; it does not
  // matter whether the curtain was still there at that moment.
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
  // At first, the panel ignores all taps, and waits until the player stops tapping for a moment. If he keeps tapping
  // for five seconds, or for two seconds if the panel has no button, this becomes true. The panel then accepts taps,
  // except on buttons that spend, give away, start or end something (component Terms). Of these, it only accepts taps
  // on those whose Terms::IsUrgent is true.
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
