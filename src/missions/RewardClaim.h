#pragma once

#include <functional>
#include <memory>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"

// Claims the reward of one mission from the server, and reports the progress that earns it.
//
// A report has to wait until the server has confirmed the player action that counted. The player can claim the reward
// before that: the claim then waits, too, because the server must hear of the progress first.
class RewardClaim {
 public:
  enum class Star { Current, Next };  // while the reward of one star waits, progress already counts for the next

  // `claim` is called after the report if the player has claimed the reward meanwhile.
  void Report(int mission_inst_id, int count, Star star, std::function<void()> claim);
  bool HasToWait() const;  // a report for the current star is still pending
  void ClaimAfterReport();
  void BeginNextStar();
  void ForgetReports();  // claims no longer wait for the pending reports, which still go out

  void Submit(int mission_inst_id, bool skip, ProductStacks rewards);
  void ShowRewards() const;  // after the server has confirmed the claim; never if it refuses

 private:
  struct PendingReport {
    bool IsSent = false;
    bool IsRewardClaimed = false;
  };
  // The latest report for each star. It expires if the server refuses the player action.
  std::weak_ptr<PendingReport> m_report, m_next_star_report;
  PendingRequest m_request;
  std::shared_ptr<bool> m_is_confirmed;
  ProductStacks m_rewards;
};
