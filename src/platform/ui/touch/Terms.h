#pragma once

#include <string>

#include "platform/scene/Component.h"
#include "platform/ui/touch/Touches.h"

// Marks a button that spends, gives away, starts or ends something. It may ignore taps at first, so that the player
// does not tap it unread. See "Taps that come too early" in docs/screens.md.
class Terms : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // For a button that players tap several times in a row. It accepts taps even if the numbers on it have just changed.
  bool IsRepeatable = false;
  // For a button that the player may need quickly, in a panel that has opened by itself. The panel ignores taps on this
  // button for a few seconds at most.
  bool IsUrgent = false;
  // For a button that must not be tapped by mistake, such as one that costs diamonds. It needs a second tap if the
  // player has not had the time to read it.
  bool NeedsSecondTap = false;

  // Returns the texts, and the names of the pictures, that tell what a tap costs or does.
  std::string Read() const;
  // Whether the button ignores the player's first tap, because NeedsSecondTap is set and he may not have read the
  // button yet.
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
  // For a button with NeedsSecondTap: whether it accepts the first tap, because the player has probably read it.
  bool m_is_read = false;

  FIELDS(Terms, IsRepeatable, IsUrgent, NeedsSecondTap)
  OPTIONAL_FIELDS(Terms, At)
};
