#include "model/social/MailInst.h"

#include "data/rows/ProductData.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"

const ProductStacks& MailInst::RewardList() {
  if (m_attrewards.empty()) m_attrewards = MakeStacks(RewardIDs, RewardNums);
  return m_attrewards;
}

void MailInst::ChangeState(MailState new_state) {
  if (new_state == MyState()) return;
  State = new_state;
  UpdateToDB();
  OnMailInstChangeState(*this);
}

namespace {

// Gives the tribe the diamonds and goods in a mail. Products of the type Diamond are paid as diamonds, whatever their
// id is.
void PayRewards(MailInst& mail, TribeInst& tribe) {
  ProductStacks goods;
  for (const ProductStack& stack : mail.RewardList()) {
    const ProductData* product = stack.MyData();
    if (!product) continue;
    if (product->MyType() == ProductType::Diamond) {
      tribe.AddDiamond(stack.Count, DiamondEventType::MailReward);
    } else {
      goods.push_back(stack);
    }
  }
  tribe.AddStorage(goods, DiamondEventType::MailReward);
}

}  // namespace

// Marks the mail as read, or deletes it. If it was unread, gives the tribe the diamonds and goods in it, and returns
// all its rewards.
ProductStacks MailInst::ReadMail(bool delete_it) {
  ProductStacks rewards;
  TribeInst* tribe = MyTribeInst();
  const bool is_unread = MyState() == MailState::None;
  if (tribe && is_unread) {
    rewards = RewardList();
    PayRewards(*this, *tribe);
  }
  if (delete_it) {
    State = MailState::Deleted;
    MailInfo::RemoveInst(*this, /*delete_db=*/true);
  } else {
    ChangeState(MailState::Readed);
  }
  return rewards;
}

// Adds a mail to the collection. If the game itself sent the mail more than 10 days ago, deletes the mail instead.
bool MailInfo::UpdateInst(MailInst& inst) {
  constexpr int MaxDays = 10;
  const bool is_from_game = inst.FromTribeInstID == -1;
  const bool is_old = inst.CreateTime() < CommonManager::CurDateTime().AddDays(-MaxDays);
  if ((is_from_game && is_old) || !inst.MyTribeInst()) inst.State = MailState::Deleted;
  if (inst.MyState() != MailState::Deleted) return BaseInfo::UpdateInst(inst);
  RemoveInst(inst, /*delete_db=*/true);
  return false;
}
