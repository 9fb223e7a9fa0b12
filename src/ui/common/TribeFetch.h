#pragma once

#include <functional>
#include <map>
#include <vector>

#include "net/protocol/NetProtocol.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

class TribeInst;

// Requests tribes from the server. When all of them have arrived, calls the function `then`, but only once. `then` is
// never called if a tribe does not arrive (but see FetchWholeIfPossible), if the requests cannot be sent, or if this
// object is destroyed before.
class TribeFetch : public Listener {
 public:
  // Each call cancels the one before. If there is nothing to request, `then` is called at once.
  void Fetch(std::vector<int> tribe_inst_ids, std::function<void()> then);
  void FetchMissing(std::vector<int> tribe_inst_ids, std::function<void()> then);  // only tribes without a record
  // Requests the tribes with all their records, such as their formations. Leaves out tribes that have arrived with all
  // records in the last minute.
  void FetchWhole(std::vector<int> tribe_inst_ids, std::function<void()> then);
  // Like FetchWhole, but also calls `then` if some of the requested tribes do not arrive.
  void FetchWholeIfPossible(std::vector<int> tribe_inst_ids, std::function<void()> then);

  static constexpr float FreshFor = 60;  // seconds for which a record need not be requested again
  static bool IsWholeAndFresh(int tribe_inst_id);

 private:
  struct Options {
    bool WithAllRecords = false;
    bool NeedsAll = true;  // calls `then` only if every tribe has arrived
  };
  void Fetch(std::vector<int> tribe_inst_ids, std::function<void()> then, Options options);
  void OnTribeArrived(const TribeInst& tribe, bool is_whole);
  void OnRequestEnded(NetProtocol ended);
  void FinishIfComplete();

  Options m_options;
  std::map<int, PendingRequest> m_pending;  // the tribes that have not arrived yet, by id
  std::function<void()> m_then;
};
