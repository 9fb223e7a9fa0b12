#pragma once

#include <functional>
#include <memory>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"

// Sends the server the progress of one mission, and the claim for its reward.
//
// Progress usually comes from a player action, such as an upgrade. It is only reported after the server has confirmed
// this action. If the player claims the reward before that, the claim waits, too, because the server has to know the
// progress first.
class RewardClaim {
 public:
  enum class Star { Current, Next };  // a mission can have several stars, each with a reward

  // Reports progress. If the player claims the reward before the report is sent, `claim` is called after the report.
  void Report(int mission_inst_id, int count, Star star, std::function<void()> claim);
  bool HasToWait() const;  // whether a report for the current star is still pending
  void ClaimAfterReport();
  void BeginNextStar();
  void ForgetReports();  // the pending reports are still sent, but claims no longer wait for them

  void Submit(int mission_inst_id, bool skip, ProductStacks rewards);
  void ShowRewards() const;  // shows the reward as soon as the server has confirmed the claim

 private:
  struct PendingReport {
    bool IsSent = false;
    bool IsRewardClaimed = false;
  };
  // The latest report for the current and the next star. A pointer expires when its report is no longer pending: the
  // report was sent, or the server has refused the player action.
  std::weak_ptr<PendingReport> m_report, m_next_star_report;
  PendingRequest m_request;
  std::shared_ptr<bool> m_is_confirmed;
  ProductStacks m_rewards;
};
