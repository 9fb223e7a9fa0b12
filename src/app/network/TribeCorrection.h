#pragma once

#include <optional>

#include "net/protocol/PendingRequest.h"
#include "net/protocol/Requests.h"
#include "platform/base/Event.h"
#include "platform/scene/Component.h"

class BaseInst;
class TribeInst;

// Recovers from actions that the server has refused or never answered. If the client has already changed its records,
// they may now differ from the server's. This class shows the player the reason, and starts a correction: it requests
// the whole tribe from the server until client and server agree. During a battle, the correction waits.
class TribeCorrection : public Component {
 public:
  // Whether a correction is running. As long as it is, the client's records may differ from the server's.
  static bool IsUnderWay() { return s_is_under_way; }
  // Raised when the tribe was fetched again because an action of the player had failed. `frame` is the number of the
  // frame in which he acted. The panels (UIGameBehavier) that were open in that frame are closed already, because they
  // may show wrong values.
  static inline Event<long /*frame*/> OnCorrected;

 private:
  void Created() override;
  void OnRequestFailed(NetProtocol id, const Requests::Failure& failure);
  void ShowReasonLater(const Requests::Failure& failure);
  void OnOverwritten(const BaseInst& record);
  void OnGetTribeInstData(const TribeInst& tribe, bool is_whole);
  void CorrectIfUnconfirmed();
  void Reset();
  void Correct();
  void CorrectWithBackoff();
  void Fetch();
  void RetryFetch();
  void OnFetched();

  static inline bool s_is_under_way = false;
  // Is set if an action of the player has failed and the client's records may therefore be wrong. The value is the
  // number of the frame in which he acted. Panels that were open in this frame may show wrong values.
  std::optional<long> m_refused_in_frame;
  // Seconds that Correct() last waited before it requested the tribe from the server: half a second the first time,
  // then twice as long each time, up to a minute. Back to 0 when the server has sent the tribe.
  float m_delay = 0;
  TimedCall m_next_fetch;
  // Seconds that CorrectWithBackoff waits before it calls Correct(). 0 at first, then half a second, and twice as long
  // each time, up to a minute. Back to 0 when the server accepts a mission's progress or the request for its reward.
  float m_backoff = 0;
  TimedCall m_backoff_end;
  PendingRequest m_fetch;
};
