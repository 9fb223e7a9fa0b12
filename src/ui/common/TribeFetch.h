#pragma once

#include <functional>
#include <map>
#include <vector>

#include "net/protocol/NetProtocol.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

class TribeInst;

// Requests tribes from the server, and calls `then` when all of them have arrived. If a request fails, `then` may never
// be called.
class TribeFetch : public Listener {
 public:
  // Requests the tribes, and calls `then` when they have arrived. Cancels an earlier call that still waits for tribes.
  void Fetch(std::vector<int> tribe_inst_ids, std::function<void()> then);
  void FetchMissing(std::vector<int> tribe_inst_ids, std::function<void()> then);  // only tribes unknown to the client
  // Requests the tribes with all their records, such as their formations. Leaves out tribes that the client has
  // received with all records in the last minute.
  void FetchWhole(std::vector<int> tribe_inst_ids, std::function<void()> then);
  // Like FetchWhole, but also calls `then` if a request fails.
  void FetchWholeIfPossible(std::vector<int> tribe_inst_ids, std::function<void()> then);

  static constexpr float FreshFor = 60;  // seconds for which a record need not be requested again
  static bool IsWholeAndFresh(int tribe_inst_id);

 private:
  struct Options {
    bool WithAllRecords = false;
    bool NeedsAll = true;  // calls `then` only if the server sends all of the tribes
  };
  void Fetch(std::vector<int> tribe_inst_ids, std::function<void()> then, Options options);
  void OnTribeArrived(const TribeInst& tribe, bool is_whole);
  void OnRequestEnded(NetProtocol ended);
  void FinishIfComplete();

  Options m_options;
  std::map<int, PendingRequest> m_pending;  // the requests for tribes that are still missing, by tribe ID
  std::function<void()> m_then;
};
