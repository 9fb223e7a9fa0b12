#pragma once

#include <string>

#include "platform/scene/Component.h"
#include "platform/ui/touch/Touches.h"

// For a button that spends, gives away, starts or ends something. If it appears where the player taps, it ignores taps
// until he has had the time to read what it does and costs. See "Taps that come too early" in docs/screens.md.
class Terms : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // For a button that players tap several times in a row. It keeps accepting taps when its price rises.
  bool IsRepeatable = false;
  // An urgent button accepts taps a few seconds after its panel has opened by itself, even if the player has not
  // stopped tapping.
  bool IsUrgent = false;
  // For a button that must not be tapped by mistake, such as one that costs diamonds. It ignores the first tap
  // of a player who has not paused to read it.
  bool NeedsSecondTap = false;

  // Returns what the player should read before a tap, such as the price: the texts, and the names of the icons.
  std::string Read() const;
  // Whether the button ignores the first tap, because the player has not paused to read it.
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
