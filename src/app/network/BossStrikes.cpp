#include "app/network/BossStrikes.h"

#include <algorithm>

#include "model/account/AccountInfo.h"
#include "model/missions/ActivityInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "platform/base/Number.h"

COMPONENT(BossStrikes)

void BossStrikes::Created() {
  constexpr float ReportPeriod = 1;  // seconds
  Instance = this;
  Every(ReportPeriod, [this] { Report(); });
}

void BossStrikes::Add(const ActivityInst& activity, float damage) {
  m_strikes.try_emplace(activity.ID, Strikes{AccountInfo::TribeInstID}).first->second.Unreported += damage;
}

void BossStrikes::AddDefeat(const ActivityInst& activity) {
  Add(activity, 0);
  m_strikes.at(activity.ID).IsDefeated = true;
}

float BossStrikes::UnreportedDamage(const ActivityInst& activity) const {
  const auto found = m_strikes.find(activity.ID);
  return found == m_strikes.end() ? 0 : static_cast<float>(found->second.Unreported);
}

// Reports the damage that the player has done to each boss since the last report. Returns true if the server has yet to
// answer a report.
bool BossStrikes::Report() {
  const auto is_obsolete = [](const auto& entry) {
    const auto& [activity_id, strikes] = entry;
    const ActivityInst* activity = ActivityInfo::GetInst(activity_id);
    const bool has_ended = activity && activity->State != ActivityState::Started;
    const bool is_of_other_player = AccountInfo::TribeInstID > 0 && AccountInfo::TribeInstID != strikes.TribeInstID;
    return has_ended || is_of_other_player;
  };
  std::erase_if(m_strikes, is_obsolete);

  bool is_any_unconfirmed = false;
  for (auto& [activity_id, strikes] : m_strikes) {
    ActivityInst* activity = ActivityInfo::GetInst(activity_id);  // null after a login, until the server sends it again
    PlayerInst* player = activity ? activity->GetPlayerInstByTribeInstID(strikes.TribeInstID) : nullptr;
    if (player && ReportOn(*activity, *player, strikes)) is_any_unconfirmed = true;
  }
  return is_any_unconfirmed;
}

// Reports the damage that the player has done to one boss since the last report. Returns true if the server has yet to
// answer a report about this boss.
bool BossStrikes::ReportOn(ActivityInst& activity, PlayerInst& player, Strikes& strikes) {
  const auto is_answered = [](const auto& report) { return !report.second.Request; };
  std::erase_if(strikes.Pending, is_answered);
  int damage = ToInt(strikes.Unreported);
  // When the player has defeated the boss, the last report removes all hit points that the boss still has on the
  // server.
  const bool is_last_report = strikes.IsDefeated && strikes.Pending.empty();
  if (is_last_report) damage = std::max(damage, activity.TargetScore);
  if (damage > 0 && CanSend()) {
    // Adds the damage to the player's score. Fails while his fighter is dead; the damage is then reported later.
    const bool is_counted = player.DoPlayerAction(PlayerAction::AttackBoss, damage);
    if (is_counted) SendReport(activity, strikes, damage);
  }
  return !strikes.Pending.empty();
}

// Reports the damage to the server. Subtracts it from the boss's hit points in the client's own record (TargetScore)
// now, without waiting for the reply.
void BossStrikes::SendReport(ActivityInst& activity, Strikes& strikes, int damage) {
  strikes.Unreported = std::max(strikes.Unreported - damage, 0.0);  // the damage that is left for the next report
  activity.TargetScore = AmountLeft(activity.TargetScore, damage);
  const int number = ++m_last_number;
  const PendingRequest request = ActivityMessages::SubmitDoPlayerAction(activity.ID, PlayerAction::AttackBoss, damage);
  strikes.Pending[number] = {damage, request};  // kept until the server has answered
  request.OnLost([self = Ref(*this), id = activity.ID, number] {
    if (self) self->OnReportLost(id, number);
  });
}

// A report of damage to a boss was lost. Undoes its changes to the client's records, because the next report will
// make them again.
void BossStrikes::OnReportLost(int activity_inst_id, int number) {
  const auto found = m_strikes.find(activity_inst_id);
  if (found == m_strikes.end()) return;
  Strikes& strikes = found->second;
  const auto sent = strikes.Pending.extract(number);
  if (!sent) return;
  const int damage = sent.mapped().Damage;
  strikes.Unreported += damage;
  ActivityInst* activity = ActivityInfo::GetInst(activity_inst_id);
  PlayerInst* player = activity ? activity->GetPlayerInstByTribeInstID(strikes.TribeInstID) : nullptr;
  if (!player) return;
  player->Score -= damage;
  activity->TargetScore = AddSaturating(activity->TargetScore, damage);  // the boss's hit points
}
