#pragma once

#include <functional>
#include <map>
#include <vector>

#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

// Asks the server for tribes, and goes on once, when each of them has come. The wait ends with this object, and when a
// tribe will not come: what the player has long given up must not happen later.
class TribeFetch : public Listener {
 public:
  // Each takes the place of the wait before. With nothing to ask for they go on at once.
  void Fetch(std::vector<int> tribe_inst_ids, std::function<void()> then);
  void FetchMissing(std::vector<int> tribe_inst_ids, std::function<void()> then);
  // With the total data, unless they have just come: nothing else tells which formation fights.
  void FetchWhole(std::vector<int> tribe_inst_ids, std::function<void()> then);
  // The same, and goes on without those whom the server does not show.
  void FetchWholeIfPossible(std::vector<int> tribe_inst_ids, std::function<void()> then);

  static constexpr float FreshFor = 60;  // seconds, in which a record need not be fetched again
  static bool IsWholeAndFresh(int tribe_inst_id);

 private:
  void Fetch(std::vector<int> tribe_inst_ids, bool total_datas, std::function<void()> then, bool needs_all = true);
  void GoOnWhenComplete();

  std::map<int, PendingRequest> m_awaited;  // by the tribe
  std::function<void()> m_then;
};
