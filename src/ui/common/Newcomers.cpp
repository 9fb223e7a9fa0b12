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

// The time when the client last began to show rewards
DateTime last_display;

}  // namespace

Newcomers::Newcomers(DateTime action_start)
    : m_action_start(action_start), m_is_opened_by_player(Touches::IsByPlayer()) {
  last_display = CommonManager::CurDateTime();
}

// Estimates when the player earned the rewards: at most LongestReply ago, and after earlier rewards were shown.
Newcomers::Newcomers() {
  constexpr float LongestReply = 30;  // seconds from the tap to the rewards, with the animation in between
  const DateTime now = CommonManager::CurDateTime(), previous_display = last_display;
  last_display = now;
  m_action_start = now.AddSeconds(-LongestReply);
  // `previous_display` can be in the future if the player has changed to a server whose clock is behind.
  if (previous_display < now) m_action_start = std::max(m_action_start, previous_display);
}

// Returns true if the tribe did not have this warrior before the rewards. If they contain two of him, only the first is
// new.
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

// If the reward is a warrior, opens the screen that presents him. If the tribe has him already, `reward` becomes the
// goods that it gets instead.
UIAvatarRecruit* Newcomers::Present(ProductStack& reward, RecruitView view) {
  if (!IsWarrior(reward)) return nullptr;
  const ProductStack won = reward;
  reward = Receive(won);
  // Tells the screen whether the player has opened it. If not, the screen ignores taps at first.
  const Touches::ByPlayer by_player(m_is_opened_by_player);
  m_is_opened_by_player = true;  // the next screen opens when the player closes this one
  view.ChangeToSpirit = reward != won;
  return UIManager::ShowUIAvatarRecruit(won.ProtoID, view);
}
