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
  // A call cancels an earlier one that still waits for tribes. If there is nothing to request, `then` is called at
  // once.
  void Fetch(std::vector<int> tribe_inst_ids, std::function<void()> then);
  void FetchMissing(std::vector<int> tribe_inst_ids, std::function<void()> then);  // only tribes unknown to the client
  // Requests the tribes with all their records, such as their formations. Leaves out tribes that the client has
  // received with all records in the last minute.
  void FetchWhole(std::vector<int> tribe_inst_ids, std::function<void()> then);
  // Like FetchWhole, but if some of the tribes do not arrive, calls `then` nevertheless.
  void FetchWholeIfPossible(std::vector<int> tribe_inst_ids, std::function<void()> then);

  static constexpr float FreshFor = 60;  // seconds for which a record need not be requested again
  static bool IsWholeAndFresh(int tribe_inst_id);

 private:
  struct Options {
    bool WithAllRecords = false;
    bool NeedsAll = true;  // if false, `then` is called even if the server does not send all of the tribes
  };
  void Fetch(std::vector<int> tribe_inst_ids, std::function<void()> then, Options options);
  void OnTribeArrived(const TribeInst& tribe, bool is_whole);
  void OnRequestEnded(NetProtocol ended);
  void FinishIfComplete();

  Options m_options;
  std::map<int, PendingRequest> m_pending;  // requests for tribes that have not arrived yet; the key is the tribe's ID
  std::function<void()> m_then;
};
