#pragma once

#include "net/protocol/Requests.h"
#include "platform/scene/Component.h"

// Puts right what no server has agreed to: tells the player why nothing came of his touch, and fetches the tribe as it
// really is, until it has come. Battles are left in peace.
class TribeCorrection : public Component {
  void Created() override;
  void OnRequestFailed(NetProtocol id, const Requests::Failure& failure);
  void Tell(const Requests::Failure& failure);
  void FetchSoon();
  void Fetch();
  void OnFetched(int booked_before);

  bool m_closes_panels = false;  // they show what the player has done, and it does not hold
  long m_explained_in = -1;      // the frame in which a reply gave its own reason
  float m_delay = 0;
  TimedCall m_next_fetch;
  RequestUnderWay m_fetch;
};
