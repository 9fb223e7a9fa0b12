#include "ui/avatars/warriors/UIWarriorLevelUpConfirm.h"

#include <algorithm>

#include "app/network/CommonNetwork.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "platform/ui/Lists.h"
#include "ui/avatars/warriors/UIWarriorItemInfo.h"
#include "ui/common/cards/CardRules.h"

COMPONENT(UIWarriorLevelUpConfirm)

UIWarriorLevelUpConfirm* UIManager::ShowUIWarriorLevelUpConfirm(AvatarInst& avatar) {
  Close<UIWarriorItemInfo>();
  return Replace<UIWarriorLevelUpConfirm>(avatar);
}

void UIWarriorLevelUpConfirm::Start() {
  UIProductBase::Start();
  Cards::RefreshAfterReplies(*this, [this] {  // the chosen target stays as long as the plan holds
    const auto& souls = DataBank().GetProductsByType(ProductType::Soul);
    if (MyAvatarInst && MyAvatarInst->TryGetTargetLevelAndCostDic(souls) != m_plan) Create(*MyAvatarInst);
  });
  OnUIWarriorLevelUpConfirmOpened(*this, true);
}

void UIWarriorLevelUpConfirm::Destroyed() {
  UIProductBase::Destroyed();
  OnUIWarriorLevelUpConfirmOpened(*this, false);
}

void UIWarriorLevelUpConfirm::Create(AvatarInst& avatar_inst) {
  MyAvatarInst = &avatar_inst;
  MyData = DataBank().GetProductData(CommonManager::ExpWaterProductID);
  if (const AvatarData* row = avatar_inst.MyData()) SetSprite(UIWarriorIcon, row->Icon);

  const auto& souls = DataBank().GetProductsByType(ProductType::Soul);
  m_plan = avatar_inst.TryGetTargetLevelAndCostDic(souls);
  SetTargetLevel(m_plan.empty() ? 0 : m_plan.rbegin()->first);
  const bool has_souls =
      std::ranges::any_of(souls, [](const ProductData* each) { return AccountInfo::MyStock(each->ID) > 0; });
  if (!has_souls) SetLabelTips(Tip::NoStock);
  SetEnabled(UIBtnAddTargetLevel, has_souls);
  SetEnabled(UIBtnReduceTargetLevel, has_souls);
}

void UIWarriorLevelUpConfirm::SetTargetLevel(int grade) {
  m_target_grade = grade;
  ProductStacks cost = m_plan.contains(grade) ? m_plan[grade] : ProductStacks();
  SetText(UITargetLevellLabel, grade > 0 ? grade : MyAvatarInst->Grade);
  SetLabelTips(cost.empty() ? Tip::NoHigherGrade : Tip::Cost);
  SetEnabled(UIBtnConfirm, !cost.empty());
  if (SoulItemList.empty()) return;
  cost.resize(std::min(cost.size(), SoulItemList.size() - 1));
  ShowChips(SoulItemList, cost);
}

void UIWarriorLevelUpConfirm::SetLabelTips(Tip tip) {
  for (int i = 0; i < std::ssize(UILabelsList); ++i) SetShown(UILabelsList[i], i == static_cast<int>(tip));
}

void UIWarriorLevelUpConfirm::OnClickAddWarriorTargetLevel() {
  const TribeInst* tribe = MyAvatarInst->MyTribeInst();
  if (tribe && m_target_grade >= tribe->MaxWarriorGrade()) {
    return Warn("TargetCantGreaterThanMax", EscapeMarkup(MyAvatarInst->Name));
  }
  const auto next = m_plan.upper_bound(m_target_grade);
  if (next == m_plan.end()) return Warn("NotEnoughProduct", Cards::ProductName(CommonManager::ExpWaterProductID));
  SetTargetLevel(next->first);
}

void UIWarriorLevelUpConfirm::OnClickReduceWarriorTargetLevel() {
  if (m_target_grade <= MyAvatarInst->Grade)
    return Warn("TargetCantLowerThanCurrent", EscapeMarkup(MyAvatarInst->Name));
  const auto present = m_plan.lower_bound(m_target_grade);
  SetTargetLevel(present == m_plan.begin() ? MyAvatarInst->Grade : std::prev(present)->first);
}

void UIWarriorLevelUpConfirm::OnClickWarriorLevelUp() {
  const ProductStacks cost = std::exchange(m_plan, {})[m_target_grade];
  if (CanSend() && MyAvatarInst->UseExpWater(cost) > 0) {
    AvatarMessages::SubmitAvatarUseExpWater(MyAvatarInst->ID, cost);
    OnUIClickGradeUp();
    if (const SoundPlayer* sound = Get<SoundPlayer>()) sound->Play();
  }
  CloseUI();
}
