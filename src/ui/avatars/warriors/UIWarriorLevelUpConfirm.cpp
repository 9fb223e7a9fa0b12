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

// Keeps the panel up to date from now on: fills it again if the server sends data that change the costs.
void UIWarriorLevelUpConfirm::Start() {
  UIProductBase::Start();
  Cards::RefreshAfterReplies(*this, [this] {
    const auto& souls = DataBank().GetProductsByType(ProductType::Soul);
    const bool have_costs_changed = MyAvatarInst && MyAvatarInst->TryGetTargetLevelAndCostDic(souls) != m_costs;
    // Without new costs, the panel stays as it is, because Create would reset the grade that the player has chosen.
    if (have_costs_changed) Create(*MyAvatarInst);
  });
  OnUIWarriorLevelUpConfirmOpened(*this, true);
}

void UIWarriorLevelUpConfirm::Destroyed() {
  UIProductBase::Destroyed();
  OnUIWarriorLevelUpConfirmOpened(*this, false);
}

// Shows the warrior, and proposes the highest grade that the player can pay with his souls. Souls are goods that give a
// warrior experience.
void UIWarriorLevelUpConfirm::Create(AvatarInst& avatar_inst) {
  MyAvatarInst = &avatar_inst;
  MyData = DataBank().GetProductData(CommonManager::ExpWaterProductID);  // souls
  if (const AvatarData* row = avatar_inst.MyData()) SetSprite(UIWarriorIcon, row->Icon);

  const auto& souls = DataBank().GetProductsByType(ProductType::Soul);
  m_costs = avatar_inst.TryGetTargetLevelAndCostDic(souls);
  const int highest_grade = m_costs.empty() ? 0 : m_costs.rbegin()->first;  // 0: no higher grade to choose
  SetTargetLevel(highest_grade);
  const bool has_souls =
      std::ranges::any_of(souls, [](const ProductData* soul) { return AccountInfo::MyStock(soul->ID) > 0; });
  if (!has_souls) SetLabelTips(Tip::NoStock);
  SetEnabled(UIBtnAddTargetLevel, has_souls);
  SetEnabled(UIBtnReduceTargetLevel, has_souls);
}

// Chooses the grade that the warrior shall reach, and shows what it costs. 0 means that there is none to choose.
void UIWarriorLevelUpConfirm::SetTargetLevel(int grade) {
  m_target_grade = grade;
  ProductStacks cost = m_costs.contains(grade) ? m_costs[grade] : ProductStacks();
  const bool can_upgrade = !cost.empty();  // m_costs only contains grades above the present one
  SetText(UITargetLevellLabel, grade > 0 ? grade : MyAvatarInst->Grade);
  SetLabelTips(can_upgrade ? Tip::Cost : Tip::NoHigherGrade);
  SetEnabled(UIBtnConfirm, can_upgrade);
  if (SoulItemList.empty()) return;
  // The last icon is not needed, because there are more icons than kinds of souls.
  const std::size_t usable_icons = SoulItemList.size() - 1;
  cost.resize(std::min(cost.size(), usable_icons));
  ShowChips(SoulItemList, cost);
}

void UIWarriorLevelUpConfirm::SetLabelTips(Tip tip) {
  for (int i = 0; i < std::ssize(UILabelsList); ++i) SetShown(UILabelsList[i], i == static_cast<int>(tip));
}

// Chooses the next higher grade. Warns if the tribe does not allow it yet, or has too few souls.
void UIWarriorLevelUpConfirm::OnClickAddWarriorTargetLevel() {
  const TribeInst* tribe = MyAvatarInst->MyTribeInst();
  if (tribe && m_target_grade >= tribe->MaxWarriorGrade()) {
    return Warn("TargetCantGreaterThanMax", EscapeMarkup(MyAvatarInst->Name));
  }
  const auto next = m_costs.upper_bound(m_target_grade);
  if (next == m_costs.end()) return Warn("NotEnoughProduct", Cards::ProductName(CommonManager::ExpWaterProductID));
  SetTargetLevel(next->first);
}

// Chooses the next lower grade, down to the warrior's present one.
void UIWarriorLevelUpConfirm::OnClickReduceWarriorTargetLevel() {
  if (m_target_grade <= MyAvatarInst->Grade)
    return Warn("TargetCantLowerThanCurrent", EscapeMarkup(MyAvatarInst->Name));
  const auto present = m_costs.lower_bound(m_target_grade);
  SetTargetLevel(present == m_costs.begin() ? MyAvatarInst->Grade : std::prev(present)->first);
}

// Upgrades the warrior to the chosen grade, and closes the panel.
void UIWarriorLevelUpConfirm::OnClickWarriorLevelUp() {
  const ProductStacks souls = m_costs[m_target_grade];
  m_costs.clear();  // so that a second tap in the same frame finds no cost and uses no souls
  const int used_souls = CanSend() ? MyAvatarInst->UseExpWater(souls) : 0;
  if (used_souls > 0) {
    AvatarMessages::SubmitAvatarUseExpWater(MyAvatarInst->ID, souls);
    OnUIClickGradeUp();  // raises an event, after which the panel of the warrior updates itself
    if (const SoundPlayer* sound = Get<SoundPlayer>()) sound->Play();
  }
  CloseUI();
}
