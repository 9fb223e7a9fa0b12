#include "missions/RewardClaim.h"

#include "app/openers/HomeOpeners.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/TaskMessages.h"

// Waits until the server has confirmed the player's action, and then reports the mission's progress. If
// ClaimAfterReport was called by then, also calls `claim`.
void RewardClaim::Report(int mission_inst_id, int count, Star star, std::function<void()> claim) {
  const auto report = std::make_shared<PendingReport>();
  (star == Star::Current ? m_report : m_next_star_report) = report;
  Requests::OnceLocalChangeIsConfirmed([mission_inst_id, count, report, claim = std::move(claim)] {
    TaskMessages::SubmitMissionAddFinCount(mission_inst_id, count);
    report->IsSent = true;
    if (report->IsRewardClaimed) claim();
  });
}

bool RewardClaim::HasToWait() const {
  const auto report = m_report.lock();
  return report && !report->IsSent;
}

void RewardClaim::ClaimAfterReport() {
  if (const auto report = m_report.lock()) report->IsRewardClaimed = true;
}

void RewardClaim::BeginNextStar() { m_report = std::exchange(m_next_star_report, {}); }

void RewardClaim::ForgetReports() { m_report = m_next_star_report = {}; }

void RewardClaim::Submit(int mission_inst_id, bool skip, ProductStacks rewards) {
  m_rewards = std::move(rewards);
  m_is_confirmed = std::make_shared<bool>(false);
  m_request = TaskMessages::SubmitMissionGetReward(mission_inst_id, skip);
  m_request.OnConfirmed([is_confirmed = m_is_confirmed] { *is_confirmed = true; });
}

// Shows the reward once the server has confirmed the claim. If the server refuses the claim, shows nothing.
void RewardClaim::ShowRewards() const {
  const auto show = [rewards = m_rewards] { UIManager::ShowPopGetReward(rewards); };
  if (m_request) {
    m_request.OnConfirmed(show);
  } else if (m_is_confirmed && *m_is_confirmed) {
    show();
  }
}
