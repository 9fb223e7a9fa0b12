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
  // Whether the client is fetching the player's tribe again, because its own records may be wrong.
  static bool IsUnderWay() { return s_is_correcting; }
  // Raised when the client has fetched the tribe again after a failed action of the player. `frame` is the number of
  // the frame in which he acted.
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

  static inline bool s_is_correcting = false;
  // If panels may show wrong values after a failed action of the player: the frame in which he acted.
  std::optional<long> m_refused_in_frame;
  // Seconds that Correct() waits before it requests the tribe. Doubles up to a minute, until the tribe has arrived.
  float m_delay = 0;
  TimedCall m_next_fetch;
  // Seconds that CorrectWithBackoff() waits before it calls Correct(). Grows up to a minute. A successful request of a
  // mission resets it to 0.
  float m_backoff = 0;
  TimedCall m_backoff_end;
  PendingRequest m_fetch;
};
