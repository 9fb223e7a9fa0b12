#include "app/network/BossStrikes.h"

#include <algorithm>
#include <set>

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

// Reports the damage done to each boss, and forgets the bosses of other players and of activities that have ended.
bool BossStrikes::Report() {
  bool is_waiting = false;
  std::set<int> ended;
  for (auto& [activity_id, strikes] : m_strikes) {
    ActivityInst* activity = ActivityInfo::GetInst(activity_id);  // null after a login, until the server sends it again
    PlayerInst* player = activity ? activity->GetPlayerInstByTribeInstID(strikes.TribeInstID) : nullptr;
    const bool is_of_other_player = AccountInfo::TribeInstID > 0 && AccountInfo::TribeInstID != strikes.TribeInstID;
    if (is_of_other_player || (activity && activity->State != ActivityState::Started)) {
      ended.insert(activity_id);
    } else if (player) {
      is_waiting |= ReportOn(*activity, *player, strikes);
    }
  }
  std::erase_if(m_strikes, [&ended](const auto& each) { return ended.contains(each.first); });
  return is_waiting;
}

// Reports the collected damage to one boss, and subtracts it from the boss's hit points in the model at once.
bool BossStrikes::ReportOn(ActivityInst& activity, PlayerInst& player, Strikes& strikes) {
  std::erase_if(strikes.Pending, [](const auto& each) { return !each.second.Request; });  // the server has answered
  // The server may count more hit points than this client. If the boss is defeated, reports what the server has left.
  const int rest = strikes.IsDefeated && strikes.Pending.empty() ? activity.TargetScore : 0;
  const int damage = std::max(ToInt(strikes.Unreported), rest);
  if (damage > 0 && CanSend() && player.DoPlayerAction(PlayerAction::AttackBoss, damage)) {
    strikes.Unreported = std::max(strikes.Unreported - damage, 0.0);
    activity.TargetScore = AmountLeft(activity.TargetScore, damage);
    const int number = ++m_last_number;
    SentReport& sent = strikes.Pending[number] = {
        damage, ActivityMessages::SubmitDoPlayerAction(activity.ID, PlayerAction::AttackBoss, damage)};
    sent.Request.OnLost([self = Ref(*this), id = activity.ID, number] {
      if (self) self->OnReportLost(id, number);
    });
  }
  return !strikes.Pending.empty();
}

// A report got no answer. Undoes what ReportOn has changed, so that the next report contains the damage.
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
  activity->TargetScore = AddSaturating(activity->TargetScore, damage);
}
