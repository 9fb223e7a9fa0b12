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

  // Reports the mission's progress to the server. The report may have to wait, as described above. `claim` is a
  // function that claims the reward. It is only called if ClaimAfterReport was called before the report was sent.
  void Report(int mission_inst_id, int count, Star star, std::function<void()> claim);
  bool HasToWait() const;  // whether a claim has to wait, because the progress for the current star is not reported yet
  // Call this instead of claiming the reward if HasToWait returns true: the reward is then claimed right after the
  // report.
  void ClaimAfterReport();
  void BeginNextStar();
  // Lets the player claim the reward at once, even if some progress is not reported yet. This does not cancel the
  // reports: they are still sent when the server has confirmed the player's actions.
  void ForgetReports();

  void Submit(int mission_inst_id, bool skip, ProductStacks rewards);
  void ShowRewards() const;  // shows the reward as soon as the server has confirmed the claim

 private:
  struct PendingReport {
    bool IsSent = false;
    bool IsRewardClaimed = false;
  };
  // The latest report of progress towards the current star, and the latest towards the next star. After a report was
  // sent, its pointer becomes empty. The pointer also becomes empty if the report will never be sent, because the
  // server has refused or not answered the player action that made the progress.
  std::weak_ptr<PendingReport> m_report, m_next_star_report;
  PendingRequest m_request;
  std::shared_ptr<bool> m_is_confirmed;
  ProductStacks m_rewards;
};
