#pragma once

#include <functional>
#include <memory>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"

// Sends the server the progress of one mission, and the claim for its reward. The server has to know the progress
// before the claim.
class RewardClaim {
 public:
  enum class Star { Current, Next };  // a mission can have several stars, each with a reward

  // Reports the player's progress as soon as the server has confirmed his action. Then, if ClaimAfterReport was called,
  // calls `claim` to collect the reward.
  void Report(int mission_inst_id, int count, Star star, std::function<void()> claim);
  bool HasToWait() const;  // whether a claim has to wait, because the progress for the current star is not reported yet
  // If HasToWait returns true, call this to claim the reward as soon as the progress has been reported.
  void ClaimAfterReport();
  void BeginNextStar();
  // Makes HasToWait return false, although earlier reports may still have to be sent.
  void ForgetReports();

  void Submit(int mission_inst_id, bool skip, ProductStacks rewards);
  void ShowRewards() const;  // waits until the server has confirmed the claim, and then shows the reward

 private:
  struct PendingReport {
    bool IsSent = false;
    bool IsRewardClaimed = false;
  };
  // The latest report of progress for the mission's current star, and the latest for its next star.
  std::weak_ptr<PendingReport> m_report, m_next_star_report;
  PendingRequest m_request;
  std::shared_ptr<bool> m_is_confirmed;
  ProductStacks m_rewards;
};
