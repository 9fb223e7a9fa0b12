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

// When the client last began to show rewards. A warrior who joined the tribe earlier is not new in the next rewards.
DateTime last_action;

}  // namespace

Newcomers::Newcomers(DateTime action_start) : m_action_start(action_start), m_is_asked_for(Touches::IsByPlayer()) {
  last_action = CommonManager::CurDateTime();
}

// Estimates when the player did what brought these rewards: after the previous rewards, and at most 30 seconds ago.
Newcomers::Newcomers() {
  constexpr float LongestReply = 30;  // seconds from the tap to the rewards, with the animation in between
  const DateTime now = CommonManager::CurDateTime(), last = last_action;
  last_action = now;
  m_action_start = now.AddSeconds(-LongestReply);
  // Ignores a previous action that seems to be in the future: the player has changed to a server whose clock is behind.
  if (last < now) m_action_start = std::max(m_action_start, last);
}

// Whether the tribe had no warrior of this kind before it got these rewards. If they contain two of a kind, only the
// first is new.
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

// Opens the screen that presents a warrior. If the tribe already has him, sets `reward` to what it gets instead.
UIAvatarRecruit* Newcomers::Present(ProductStack& reward, RecruitView view) {
  if (!IsWarrior(reward)) return nullptr;
  const ProductStack won = reward;
  reward = Receive(won);
  const Touches::ByPlayer by_player(m_is_asked_for);
  m_is_asked_for = true;  // by closing this screen, the player asks for any further one
  view.ChangeToSpirit = reward != won;
  return UIManager::ShowUIAvatarRecruit(won.ProtoID, view);
}
