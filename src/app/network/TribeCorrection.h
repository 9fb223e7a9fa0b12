#pragma once

#include <optional>

#include "net/protocol/PendingRequest.h"
#include "net/protocol/Requests.h"
#include "platform/base/Event.h"
#include "platform/scene/Component.h"

class BaseInst;
class TribeInst;

// Recovers from actions that the server has refused or never answered. If the model has applied them already, it now
// differs from the server. This class shows the player the reason, and requests the tribe again until client and server
// agree. It waits while a battle runs.
class TribeCorrection : public Component {
 public:
  static bool IsUnderWay() { return s_is_under_way; }  // the model may still differ from the server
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
  std::optional<long> m_refused_in_frame;  // frame of the player's last failed action; the model may be wrong since
  float m_delay = 0;                       // seconds before the tribe is requested; doubles until a request succeeds
  TimedCall m_next_fetch;
  float m_backoff = 0;  // seconds that CorrectWithBackoff waits; 0 after a request of a mission has succeeded
  TimedCall m_backoff_end;
  PendingRequest m_fetch;
};
