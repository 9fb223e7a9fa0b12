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
  // For a button that the player may need quickly. In a panel that has opened by itself, it accepts taps as early as
  // buttons without Terms do.
  bool IsUrgent = false;
  // For a button that a player who taps quickly in several places could press by mistake, such as one that costs
  // diamonds. Each time it appears, it ignores taps until the player has paused, or taps it again after a moment.
  bool NeedsSecondTap = false;

  // Returns the texts, and the names of the pictures, that tell what a tap costs or does.
  std::string Read() const;
  // Whether the button still ignores a single tap: it has NeedsSecondTap, and since it appeared the player has neither
  // stopped for a moment nor tapped it a second time.
  bool WaitsForPause() const { return NeedsSecondTap && !m_is_read; }
  void SetRead() { m_is_read = true; }

 private:
  void Enabled() override;
  void Step(float seconds) override;
  void AddToStage(Stage& stage) override;
  void CountAsNew();

  Ref<SceneObject> At;     // the object that shows what a tap costs or does; empty if the button itself shows it
  Touches::Time m_since;   // when the button appeared, or got NeedsSecondTap if that was later
  bool m_is_read = false;  // since m_since, the player has paused or tapped the button a second time

  FIELDS(Terms, IsRepeatable, IsUrgent, NeedsSecondTap)
  OPTIONAL_FIELDS(Terms, At)
};
