#pragma once

#include <string>

#include "platform/scene/Component.h"
#include "platform/ui/touch/Touches.h"

// Marks a button that spends, gives away, starts or ends something. If it appears under a finger that taps on, taps on
// it are ignored until the player has read it. See "Taps that come too early" in docs/screens.md.
class Terms : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // A further tap takes the next step, such as the next grade. The player need not read the next price.
  bool IsRepeatable = false;
  // The game goes on meanwhile. So in a panel that has opened by itself it waits no longer than a button without Terms.
  bool IsUrgent = false;
  // A player who taps two places by turns finds it where something free was before. So each time it appears, it
  // ignores taps until he has paused, or taps it a second time.
  bool NeedsSecondTap = false;

  // The words and pictures that tell the price.
  std::string Read() const;
  bool WaitsForPause() const { return NeedsSecondTap && !m_is_read; }
  void SetRead() { m_is_read = true; }

 private:
  void Enabled() override;
  void Step(float seconds) override;
  void CountAsNew();

  Ref<SceneObject> At;  // where the price is; by default on the button itself
  Touches::Time m_since;
  bool m_is_read = false;  // since it appeared

  FIELDS(Terms, IsRepeatable, IsUrgent, NeedsSecondTap)
  OPTIONAL_FIELDS(Terms, At)
};
