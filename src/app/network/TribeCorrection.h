#pragma once

#include <optional>

#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"
#include "platform/scene/Component.h"

// Puts right what no server has agreed to: tells the player why nothing came of his touch, and fetches the tribe as it
// really is, until it has come. Battles are left in peace.
class TribeCorrection : public Component {
 public:
  // Until then the model may hold what does not hold.
  static bool IsUnderWay() { return s_is_under_way; }
  // What the player has done was taken back, and the panels have closed that were open by the end of that frame.
  static inline Event<long /*frame*/> OnCorrected;

 private:
  void Created() override;
  void ListenToFailures();
  void Correct();
  void CorrectLessAndLess();
  void Fetch();
  void FetchLater();
  void OnFetched();

  static inline bool s_is_under_way = false;
  std::optional<long> m_last_deed;  // its frame; the panels of that time may show what does not hold
  float m_delay = 0;
  TimedCall m_next_fetch;
  float m_pause = 0;  // before the next correction for the goals' sake; it grows until one of them is granted something
  TimedCall m_end_of_pause;
  PendingRequest m_fetch;
};
