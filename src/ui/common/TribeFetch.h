#pragma once

#include <functional>
#include <map>
#include <vector>

#include "net/protocol/NetProtocol.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

class TribeInst;

// Requests the data of tribes from the server. When the client has received all of them, calls the function `then`
// once. Never calls `then` if the requests cannot be sent, or if this object is destroyed before. If the data of a
// tribe is not received, only FetchWholeIfPossible calls `then`.
class TribeFetch : public Listener {
 public:
  // Each call cancels the one before. If there is nothing to request, `then` is called at once.
  void Fetch(std::vector<int> tribe_inst_ids, std::function<void()> then);
  void FetchMissing(std::vector<int> tribe_inst_ids, std::function<void()> then);  // only tribes unknown to the client
  // Requests the tribes with all their records, such as their formations. Leaves out tribes that the client has
  // received with all records in the last minute.
  void FetchWhole(std::vector<int> tribe_inst_ids, std::function<void()> then);
  // Like FetchWhole, but also calls `then` if the client does not receive some of the tribes.
  void FetchWholeIfPossible(std::vector<int> tribe_inst_ids, std::function<void()> then);

  static constexpr float FreshFor = 60;  // seconds for which a record need not be requested again
  static bool IsWholeAndFresh(int tribe_inst_id);

 private:
  struct Options {
    bool WithAllRecords = false;
    bool NeedsAll = true;  // calls `then` only if every tribe was received
  };
  void Fetch(std::vector<int> tribe_inst_ids, std::function<void()> then, Options options);
  void OnTribeArrived(const TribeInst& tribe, bool is_whole);
  void OnRequestEnded(NetProtocol ended);
  void FinishIfComplete();

  Options m_options;
  std::map<int, PendingRequest> m_pending;  // the requests for tribes that were not received yet, by the tribe's ID
  std::function<void()> m_then;
};
