#pragma once

#include <optional>

#include "net/protocol/PendingRequest.h"
#include "net/protocol/Requests.h"
#include "platform/base/Event.h"
#include "platform/scene/Component.h"

class BaseInst;
class TribeInst;

// Requests the player's tribe from the server again if the client's records may have become wrong, for example because
// the server has refused an action.
class TribeCorrection : public Component {
 public:
  // Whether a correction is running. As long as it is, the client's records may differ from the server's.
  static bool IsUnderWay() { return s_is_under_way; }
  // Raised when the tribe was fetched again because an action of the player had failed. He acted in the frame with this
  // number.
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
  // The last frame in which the player did something that failed. Panels that were open then may show wrong values.
  std::optional<long> m_refused_in_frame;
  // Seconds that Correct() last waited before it requested the tribe. Back to 0 when the tribe has arrived.
  float m_delay = 0;
  TimedCall m_next_fetch;
  // Seconds that CorrectWithBackoff() waits next time before it calls Correct(). Back to 0 when the server accepts a
  // mission's request.
  float m_backoff = 0;
  TimedCall m_backoff_end;
  PendingRequest m_fetch;
};
