#pragma once

#include "net/protocol/Requests.h"
#include "platform/scene/Component.h"

// Puts right what no server has agreed to: tells the player why nothing came of his touch, and fetches the tribe as it
// really is, until it has come. Battles are left in peace.
class TribeCorrection : public Component {
 public:
  static inline Event<> OnCorrected;  // what the player has done was taken back, and the panels have closed

 private:
  void Created() override;
  void OnRequestFailed(NetProtocol id, const Requests::Failure& failure);
  void Tell(const Requests::Failure& failure);
  void Correct();
  void Fetch();
  void FetchLater();
  void OnFetched();

  bool m_closes_panels = false;  // they may show what does not hold
  float m_delay = 0;
  TimedCall m_next_fetch;
  RequestUnderWay m_fetch;
};
