#pragma once

#include <string>

#include "platform/scene/Component.h"
#include "platform/ui/touch/Touches.h"

// For a button that spends, gives away, starts or ends something. If it appears where the player taps, it ignores taps
// until he has had the time to read its terms. See "Taps that come too early" in docs/screens.md.
class Terms : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // For a button that players tap several times in a row. It accepts taps even if the numbers on it have just changed.
  bool IsRepeatable = false;
  // Lets the button accept taps a few seconds after its panel has opened by itself, even if the player keeps tapping.
  bool IsUrgent = false;
  // For a button that must not be tapped by mistake, such as one that costs diamonds. It needs a second tap if the
  // player has not had the time to read it.
  bool NeedsSecondTap = false;

  // Returns the texts, and the names of the pictures, that tell what a tap costs or does.
  std::string Read() const;
  // Whether the button still needs a second tap. After a pause without taps, one tap is enough.
  bool WaitsForPause() const { return NeedsSecondTap && !m_is_read; }
  void SetRead() { m_is_read = true; }

 private:
  void Enabled() override;
  void Step(float seconds) override;
  void AddToStage(Stage& stage) override;
  void CountAsNew();

  // The object that the player has to read before he taps, such as the price. If empty, it is the button itself.
  Ref<SceneObject> At;
  // When the button appeared, or when NeedsSecondTap was set, whichever is later.
  Touches::Time m_since;
  // If true, one tap is enough despite NeedsSecondTap, because the player has probably read the button.
  bool m_is_read = false;

  FIELDS(Terms, IsRepeatable, IsUrgent, NeedsSecondTap)
  OPTIONAL_FIELDS(Terms, At)
};
