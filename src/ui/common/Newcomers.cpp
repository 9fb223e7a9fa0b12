#include "ui/common/Newcomers.h"

#include <algorithm>
#include <utility>

#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "platform/ui/touch/Touches.h"

namespace {

bool IsWarrior(const ProductStack& reward) {
  return reward.Count > 0 && reward.MyData() && reward.MyData()->MyType() == ProductType::Warrior;
}

// When the client last began to show rewards. Warriors who had joined the tribe by then do not count as new when the
// client shows rewards again.
DateTime last_display;

}  // namespace

Newcomers::Newcomers(DateTime action_start) : m_action_start(action_start), m_is_asked_for(Touches::IsByPlayer()) {
  last_display = CommonManager::CurDateTime();
}

// Newcomers finds out which warriors among the rewards are new to the tribe: those who have joined it since the player
// began the action that has brought the rewards (m_action_start). This constructor estimates that time: after the
// client began to show the previous rewards, and at most 30 seconds ago.
Newcomers::Newcomers() {
  constexpr float LongestReply = 30;  // seconds from the tap to the rewards, with the animation in between
  const DateTime now = CommonManager::CurDateTime(), previous_display = last_display;
  last_display = now;
  m_action_start = now.AddSeconds(-LongestReply);
  // The previous rewards can seem to be from the future, for example if the player has changed to a server whose clock
  // is behind. Their time is then ignored.
  if (previous_display < now) m_action_start = std::max(m_action_start, previous_display);
}

// Whether a warrior among the rewards is new: the tribe had no warrior of his kind before the player's action that has
// brought the rewards. Returns true only once for each kind, because a second warrior of the same kind is not new.
bool Newcomers::IsNewInTribe(int warrior_proto_id) {
  const TribeInst* tribe = AccountInfo::MyTribe();
  const AvatarInst* warrior = tribe ? tribe->FindAvatarInstByProtoID(warrior_proto_id) : nullptr;
  const bool was_there = warrior && warrior->CreateTime() < m_action_start;
  if (was_there || std::ranges::count(m_joined, warrior_proto_id) > 0) return false;
  m_joined.push_back(warrior_proto_id);
  return true;
}

ProductStack Newcomers::Receive(const ProductStack& reward) {
  if (!IsWarrior(reward) || IsNewInTribe(reward.ProtoID)) return reward;
  return {reward.MyData()->ResourceID1, reward.MyData()->ResourceNum1};
}

// Opens the screen that presents a warrior. If the tribe already has him, sets `reward` to what it gets instead of him.
UIAvatarRecruit* Newcomers::Present(ProductStack& reward, RecruitView view) {
  if (!IsWarrior(reward)) return nullptr;
  const ProductStack won = reward;
  reward = Receive(won);
  const Touches::ByPlayer by_player(m_is_asked_for);  // whether the screen counts as opened by the player
  m_is_asked_for = true;  // the screen for another warrior only opens after the player has closed this one by a tap
  view.ChangeToSpirit = reward != won;
  return UIManager::ShowUIAvatarRecruit(won.ProtoID, view);
}
