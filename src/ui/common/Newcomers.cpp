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

// The time when the client last began to show rewards, and created a Newcomers object for them. The constructor without
// parameters uses this time for the next rewards: warriors who joined the tribe before it are not new.
DateTime last_display;

}  // namespace

Newcomers::Newcomers(DateTime action_start) : m_action_start(action_start), m_is_asked_for(Touches::IsByPlayer()) {
  last_display = CommonManager::CurDateTime();
}

// Estimates when the player began the action that has brought the rewards. The estimate, m_action_start, is the later
// of two times: 30 seconds ago, and the time when the client began to show the previous rewards. Warriors who joined
// the tribe before m_action_start are not new.
Newcomers::Newcomers() {
  constexpr float LongestReply = 30;  // seconds from the tap to the rewards, with the animation in between
  const DateTime now = CommonManager::CurDateTime(), previous_display = last_display;
  last_display = now;
  m_action_start = now.AddSeconds(-LongestReply);
  // Uses the time of the previous rewards only if it is in the past. It can be in the future, for example, if the
  // player has changed to a server whose clock is behind.
  if (previous_display < now) m_action_start = std::max(m_action_start, previous_display);
}

// Returns whether a warrior among the rewards is new. He is not new if the tribe already had a warrior of his kind when
// the player began the action that has brought the rewards (m_action_start). If the rewards contain two warriors of the
// same kind, only the first one is new.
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
  // As long as `by_player` exists, it tells UIManager whether the player has asked for the screen that opens below. If
  // not, the whole screen ignores taps until the player has had the time to see it. Otherwise, only its button does.
  const Touches::ByPlayer by_player(m_is_asked_for);
  // If the rewards contain another warrior, his screen opens when the player has closed this one by a tap. So the
  // player has asked for that screen.
  m_is_asked_for = true;
  view.ChangeToSpirit = reward != won;
  return UIManager::ShowUIAvatarRecruit(won.ProtoID, view);
}
