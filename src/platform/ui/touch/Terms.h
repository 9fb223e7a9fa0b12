#pragma once

#include <string>

#include "platform/scene/Component.h"
#include "platform/ui/touch/Touches.h"

// Marks a button that spends, gives away, starts or ends something. If it appears where the player tapped last, it
// ignores taps until the player has had the time to read it. See "Taps that come too early" in docs/screens.md.
class Terms : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // For a button that players tap several times in a row, such as one that raises a grade each time. It accepts taps
  // even if the numbers that the player sees on it have just changed.
  bool IsRepeatable = false;
  // For a button that the player may need quickly, in a panel that has opened by itself. Such a panel ignores all taps
  // until the player has stopped tapping for a moment, and so has had the time to look at it.
  //
  // If he goes on tapping, the panel accepts taps after five seconds, but only on harmless buttons and on those with
  // IsUrgent. Any other button, such as one that spends something, ignores his taps until he has stopped tapping, or
  // has tapped this same button for five seconds.
  bool IsUrgent = false;
  // Protects a button, such as one that costs diamonds, from being pressed by mistake when the player taps quickly in
  // several places. Each time the button appears, it ignores taps until the player has stopped tapping for 1.6 seconds.
  // A player who does not want to wait can tap the button twice, unless it has appeared where the player tapped last.
  // The second tap has to come at least 0.4 seconds after the first, because a quick double tap may be a mistake, too.
  bool NeedsSecondTap = false;

  // Returns the texts, and the names of the pictures, that tell what a tap costs or does.
  std::string Read() const;
  // Whether the button ignores the player's first tap, because NeedsSecondTap is set and he may not have read the
  // button yet. He is assumed to have read it after 1.6 seconds without any input, or when he taps it a second time.
  bool WaitsForPause() const { return NeedsSecondTap && !m_is_read; }
  void SetRead() { m_is_read = true; }

 private:
  void Enabled() override;
  void Step(float seconds) override;
  void AddToStage(Stage& stage) override;
  void CountAsNew();

  // The object that shows what a tap costs, does or applies to. Empty if that object is the button itself.
  Ref<SceneObject> At;
  // The time at which the button appeared. If NeedsSecondTap was only set later: the time of that change.
  Touches::Time m_since;
  // For a button with NeedsSecondTap: whether it accepts the player's first tap, because he has probably read the
  // button. Becomes true when he has made a pause of 1.6 seconds since the button appeared (m_since), or when he has
  // tapped the button a second time.
  bool m_is_read = false;

  FIELDS(Terms, IsRepeatable, IsUrgent, NeedsSecondTap)
  OPTIONAL_FIELDS(Terms, At)
};
