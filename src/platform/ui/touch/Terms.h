#pragma once

#include <string>

#include "platform/scene/Component.h"
#include "platform/ui/touch/HandRested.h"

// For a button that spends, gives away, begins or ends something: knows where the player reads what. A hand that taps
// on in one place does not press it before it has lain there for a moment, unchanged, and the hand has rested, then or
// before, or until it has tapped there for long: see Touches. Until then it is dark.
class Terms : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // A further press only takes the next step, as of a grade, and needs no more than not to be half of a double click.
  bool IsRepeatable = false;
  // The game goes on meanwhile. So in a panel that has come by itself it waits no longer than what has no terms.
  bool IsUrgent = false;
  // The player's tap has just led to it, so that it only has to be seen.
  bool IsAskedFor = false;
  // It costs what nobody spends unread, and lies where a hand that taps by turns finds something free. Each time it
  // comes, or becomes dear, it waits until the hand has rested, or taps there once more.
  bool NeedsSecondTap = false;

  std::string Read() const;
  bool WaitsForRest() const { return NeedsSecondTap && !m_is_read; }
  void TakeAsRead() { m_is_read = true; }

 private:
  void Enabled() override;
  void Step(float seconds) override;
  void AddToStage(Stage& stage) override;

  Ref<SceneObject> At;  // without it, on the button
  long m_drawn = -1;    // the last frame that has shown it
  HandRest m_seen;
  bool m_is_read = false;  // the hand has rested since this came: before, it may only have waited for it

  FIELDS(Terms, IsRepeatable, IsUrgent, IsAskedFor, NeedsSecondTap)
  OPTIONAL_FIELDS(Terms, At)
};
