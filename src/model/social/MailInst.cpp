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

// Marks the mail as read, or removes it if `deleted` is set. If it was unread, the tribe gets its rewards.
ProductStacks MailInst::ReadMail(bool deleted) {
  ProductStacks rewards;
  TribeInst* tribe = MyTribeInst();
  if (tribe && MyState() == MailState::None) {
    rewards = RewardList();
    ProductStacks goods;
    for (const ProductStack& stack : rewards) {
      const ProductData* product = stack.MyData();
      if (!product) continue;
      if (product->MyType() == ProductType::Diamond) {
        tribe->AddDiamond(stack.Count, DiamondEventType::MailReward);
      } else {
        goods.push_back(stack);
      }
    }
    tribe->AddStorage(goods, DiamondEventType::MailReward);
  }
  if (deleted) {
    State = MailState::Deleted;
    MailInfo::RemoveInst(*this, /*delete_db=*/true);
  } else {
    ChangeState(MailState::Readed);
  }
  return rewards;
}

// Adds a mail to the collection. Removes a mail instead if it is marked as deleted, if it has no tribe, or if the game
// itself has sent it more than ten days ago.
bool MailInfo::UpdateInst(MailInst& inst) {
  constexpr int MaxDays = 10;
  const bool is_from_game = inst.FromTribeInstID == -1;
  const bool is_old = inst.CreateTime() < CommonManager::CurDateTime().AddDays(-MaxDays);
  if ((is_from_game && is_old) || !inst.MyTribeInst()) inst.State = MailState::Deleted;
  if (inst.MyState() != MailState::Deleted) return BaseInfo::UpdateInst(inst);
  RemoveInst(inst, /*delete_db=*/true);
  return false;
}
