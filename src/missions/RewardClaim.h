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

  // Reports progress when the server has confirmed the player's action. Then calls `claim` if ClaimAfterReport was
  // called in the meantime.
  void Report(int mission_inst_id, int count, Star star, std::function<void()> claim);
  bool HasToWait() const;  // whether a claim has to wait, because the progress for the current star is not reported yet
  // Call this instead of claiming the reward if HasToWait returns true: the reward is then claimed right after the
  // report.
  void ClaimAfterReport();
  void BeginNextStar();
  // Lets the player claim the reward at once. Reports that still wait are sent all the same.
  void ForgetReports();

  void Submit(int mission_inst_id, bool skip, ProductStacks rewards);
  void ShowRewards() const;  // shows the reward as soon as the server has confirmed the claim

 private:
  struct PendingReport {
    bool IsSent = false;
    bool IsRewardClaimed = false;
  };
  // The latest reports for the current star and for the next star. A pointer becomes empty when its report was sent or
  // given up.
  std::weak_ptr<PendingReport> m_report, m_next_star_report;
  PendingRequest m_request;
  std::shared_ptr<bool> m_is_confirmed;
  ProductStacks m_rewards;
};
