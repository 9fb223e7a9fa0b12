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
  constexpr float BetweenReports = 1;
  Instance = this;
  Every(BetweenReports, [this] { Tell(); });
}

void BossStrikes::Add(const ActivityInst& activity, float damage) {
  m_strikes.try_emplace(activity.ID, Strikes{AccountInfo::TribeInstID}).first->second.Untold += damage;
}

void BossStrikes::Fell(const ActivityInst& activity) {
  Add(activity, 0);
  m_strikes.at(activity.ID).HaveFelled = true;
}

float BossStrikes::UntoldTo(const ActivityInst& activity) const {
  const auto found = m_strikes.find(activity.ID);
  return found == m_strikes.end() ? 0 : static_cast<float>(found->second.Untold);
}

bool BossStrikes::Tell() {
  bool is_answer_owed = false;
  std::set<int> over;
  for (auto& [activity_id, strikes] : m_strikes) {
    ActivityInst* activity = ActivityInfo::GetInst(activity_id);  // a login forgets it until it comes again
    PlayerInst* player = activity ? activity->GetPlayerInstByTribeInstID(strikes.TribeInstID) : nullptr;
    const bool is_of_another = AccountInfo::TribeInstID > 0 && AccountInfo::TribeInstID != strikes.TribeInstID;
    if (is_of_another || (activity && activity->State != ActivityState::Started)) {
      over.insert(activity_id);
    } else if (player) {
      is_answer_owed |= TellOf(*activity, *player, strikes);
    }
  }
  std::erase_if(m_strikes, [&over](const auto& each) { return over.contains(each.first); });
  return is_answer_owed;
}

bool BossStrikes::TellOf(ActivityInst& activity, PlayerInst& player, Strikes& strikes) {
  std::erase_if(strikes.UnderWay, [](const auto& each) { return !each.second.Request; });
  // Once all is heard, the server's word on what he has left is the last one.
  const int rest = strikes.HaveFelled && strikes.UnderWay.empty() ? activity.TargetScore : 0;
  const int damage = std::max(ToInt(strikes.Untold), rest);
  if (damage > 0 && CanSend() && player.DoPlayerAction(PlayerAction::AttackBoss, damage)) {
    strikes.Untold = std::max(strikes.Untold - damage, 0.0);
    activity.TargetScore = AmountLeft(activity.TargetScore, damage);
    const int number = ++m_last_number;
    Told& told = strikes.UnderWay[number] = {
        damage, ActivityMessages::SubmitDoPlayerAction(activity.ID, PlayerAction::AttackBoss, damage)};
    told.Request.OnLost([self = Ref(*this), id = activity.ID, number] {
      if (self) self->TakeBack(id, number);
    });
  }
  return !strikes.UnderWay.empty();
}

// What a silent server or a lost connection has swallowed is told again.
void BossStrikes::TakeBack(int activity_inst_id, int number) {
  const auto found = m_strikes.find(activity_inst_id);
  if (found == m_strikes.end()) return;
  Strikes& strikes = found->second;
  const auto told = strikes.UnderWay.extract(number);
  if (!told) return;
  const int damage = told.mapped().Damage;
  strikes.Untold += damage;
  ActivityInst* activity = ActivityInfo::GetInst(activity_inst_id);
  PlayerInst* player = activity ? activity->GetPlayerInstByTribeInstID(strikes.TribeInstID) : nullptr;
  if (!player) return;
  player->Score -= damage;
  activity->TargetScore = AddSaturating(activity->TargetScore, damage);
}
