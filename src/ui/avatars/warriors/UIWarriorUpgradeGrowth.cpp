#include "app/network/CommonNetwork.h"
#include "app/openers/GoodsOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "ui/avatars/UIAvatarUpgrade.h"
#include "ui/avatars/warriors/UIWarriorLevelUpConfirm.h"
#include "ui/avatars/warriors/UIWarriorUpgrade.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIAvatarItem.h"

// What souls and spirits do: grades; recruiting and stars.

void UIWarriorUpgrade::ListenToGrowth() {
  if (UIBtnAddExp) Listen(UIBtnAddExp->OnPress, &UIWarriorUpgrade::OnPressAddExp);
  Listen(UIWarriorLevelUpConfirm::OnUIClickGradeUp, &UIWarriorUpgrade::UpdateStatus);
  Listen(AvatarInfo::OnAvatarInstUpgrade, [this](AvatarInst& avatar) {
    if (IsShown(&avatar)) Celebrate();
  });
  Listen(AvatarMessages::OnAvatarStartUpgradeData, [this](AvatarInst* avatar, PayWith, bool ret) {
    if (ret && IsShown(avatar)) avatar->IsUpgrading ? UpdateStatus() : Celebrate();
  });
  Listen(AvatarMessages::OnRecruitAvatarInstData, &UIWarriorUpgrade::OnRecruitAvatarInstData);
  Listen(AvatarMessages::OnAvatarInstPlusStarData, &UIWarriorUpgrade::OnAvatarInstPlusStarData);
  Listen(UIAvatarUpgrade::OnUIAvatarUpgradeOpened, [this](UIAvatarUpgrade&, bool opened) { Object().Show(!opened); });
}

// --- grades ---

void UIWarriorUpgrade::UpdateGradeSection() {
  SetShown(UpgradeRoot, !IsTempInst());
  SetText(UILabelCantUpTips, IsTempInst() ? Texts::Get("NotRecruit") : "");
  SetText(UILabelNextGrade, AddSaturating(m_avatar_inst->Grade, 1));
  SetShown(UIBtnAvatarUpgrade, m_avatar_inst->NextGradeExpData() != nullptr);
  SetShown(UIBtnAddExp, m_avatar_inst->CanUpgrade(PayWith::GoodsAndDiamonds));
  UpdateSoulItem();
}

// The souls that there are, and how many of them the next grade takes.
void UIWarriorUpgrade::UpdateSoulItem() {
  constexpr int Soul = CommonManager::ExpWaterProductID;
  if (!UIPriceItemSoul) return;
  const RoleGradeExpData* next = IsTempInst() ? nullptr : m_avatar_inst->NextGradeExpData();
  if (next && next->ResourceID1 > 0)
    return UIPriceItemSoul->CreateCost({next->ResourceID1, next->ResourceNum1}, CostText::WithStock);
  UIPriceItemSoul->Create({Soul, AccountInfo::MyStock(Soul)});
}

void UIWarriorUpgrade::OnClickAvatarUpgrade() {
  const RoleGradeExpData* next = IsTempInst() ? nullptr : m_avatar_inst->NextGradeExpData();
  if (!next) return;
  if (!m_avatar_inst->CanUpgrade(PayWith::GoodsAndDiamonds))
    return Warn("TargetCantGreaterThanHero", EscapeMarkup(m_avatar_inst->Name));
  const auto send = [avatar = m_avatar_inst](PayWith pay_with) {
    if (avatar->CanUpgrade(PayWith::GoodsAndDiamonds)) AvatarMessages::SubmitAvatarStartUp(avatar->ID, pay_with);
  };
  if (m_avatar_inst->CanUpgrade(PayWith::Goods)) return send(PayWith::Goods);
  PayOrOfferDiamonds(*this, next->NeedResources(), send);
}

void UIWarriorUpgrade::OnClickAddExp() {
  const TribeInst* tribe = m_avatar_inst ? m_avatar_inst->MyTribeInst() : nullptr;
  if (m_exp_press.TakeClick() || !tribe) return;
  if (m_avatar_inst->Grade >= tribe->MaxWarriorGrade()) {
    return Warn("TargetCantGreaterThanHero", EscapeMarkup(m_avatar_inst->Name));
  }
  m_warrior_levelup_confirm_info = UIManager::ShowUIWarriorLevelUpConfirm(*m_avatar_inst);
}

// While the button is held the souls go in here, a grade at a time. The server hears of them all at the end.
void UIWarriorUpgrade::OnPressAddExp(bool pressed) {
  if (!pressed) return EndExpFlow();
  m_exp_press.Follow(*this, true, AddExpPressTime, AddExpPressTick, [this] {
    if (PourExp()) return;
    if (m_used_soul_count == 0) m_exp_press.TakeClick();  // nothing went in, so it was a click after all
    EndExpFlow();
  });
}

// False when no more can go in.
bool UIWarriorUpgrade::PourExp() {
  const AvatarInst* chief = AccountInfo::MyChief();
  const RoleGradeExpData* next = IsTempInst() ? nullptr : m_avatar_inst->NextGradeExpData();
  const ProductData* soul = DataBank().GetProductData(CommonManager::ExpWaterProductID);
  if (!chief || !next || !soul || chief->Grade < m_avatar_inst->Grade || !CanSend()) return false;

  const int to_next_grade = CeilToInt(static_cast<double>(AmountLeft(next->NeedExp, m_avatar_inst->Exp)) / soul->Point);
  const int portion = std::min(AccountInfo::MyStock(soul->ID), to_next_grade);
  // The last grade hides the button, and so ends the press in the middle of this portion: nothing is to be sent yet.
  const int earlier = std::exchange(m_used_soul_count, 0);
  const int taken = m_avatar_inst->UseExpWater(soul->ID, portion);
  m_used_soul_count = earlier + taken;
  UpdateStatus();
  return taken > 0 && m_avatar_inst->CanUpgrade(PayWith::GoodsAndDiamonds);
}

void UIWarriorUpgrade::EndExpFlow() {
  m_exp_press.End();
  const int used = std::exchange(m_used_soul_count, 0);
  if (used > 0) AvatarMessages::SubmitAvatarUseExpWater(m_avatar_inst->ID, {{CommonManager::ExpWaterProductID, used}});
}

// --- recruiting and stars ---

const RoleStarGrowthData* UIWarriorUpgrade::UpStarData() const {
  if (!m_avatar_inst) return nullptr;
  return IsTempInst() ? m_avatar_inst->GetStarGrowthData(1) : m_avatar_inst->NextStarData();
}

// What recruiting costs, or else the next star. Of product 0 where there is neither.
ProductStack UIWarriorUpgrade::SpiritCost() const {
  const auto first_pair = [](const auto* row) {
    return row ? ProductStack{row->ResourceID1, row->ResourceNum1} : ProductStack();
  };
  if (!m_avatar_inst) return {};
  return IsTempInst() ? first_pair(DataBank().GetProductData(m_avatar_inst->ProtoID)) : first_pair(UpStarData());
}

bool UIWarriorUpgrade::CanRecruit() const {
  const ProductStack cost = SpiritCost();
  return IsTempInst() && cost.ProtoID > 0 && AccountInfo::MyStock(cost.ProtoID) >= cost.Count;
}

void UIWarriorUpgrade::UpdateStarSection() {
  const ProductStack cost = SpiritCost();
  const bool has_cost = cost.ProtoID > 0;
  const bool is_offered = IsTempInst() ? has_cost : UpStarData() != nullptr;
  const std::string name = EscapeMarkup(m_avatar_inst->Name);
  SetText(UILabelReincarnation, m_avatar_inst->Age);
  SetShown(UpStarRoot, is_offered);
  SetShown(UIBtnUpStar, is_offered && !IsTempInst());
  SetShown(UIBtnRecruit, is_offered && IsTempInst());
  SetShown(UILabelRecruitTitle, is_offered && IsTempInst());
  SetShown(UIPriceItemUpStar, has_cost);
  SetShown(UISliderUpStar, has_cost);
  if (!is_offered) return;

  SetText(UILabelRecruitTitle, Texts::Get("RecruitTitle"), name);
  const char* note = !IsTempInst() ? "UpStarTips" : (CanRecruit() ? "CanRecruit" : "CollectSpiritToRecruit");
  SetText(UILabelUpStarTips, Texts::Get(note), name,
          IsTempInst() ? Cards::PriceName(m_avatar_inst->ProtoID) : Cards::NextStarStage(*m_avatar_inst));
  if (UIPriceItemUpStar && has_cost) UIPriceItemUpStar->CreateCost(cost, CostText::WithStock);
  SetValue(UISliderUpStar, Fraction(AccountInfo::MyStock(cost.ProtoID), cost.Count));
}

void UIWarriorUpgrade::OnClickGetSpirit() {
  const ProductData* price = SpiritCost().MyData();
  if (!price) return;
  price->MyType() == ProductType::Spirit ? UIManager::ShowUIProduceFromInfo(price)
                                         : UIManager::ShowResourceBagProdInfo(price);
}

void UIWarriorUpgrade::OnClickRecruitAvatar() {
  if (CanRecruit()) {
    AvatarMessages::SubmitRecruitAvatarInst(m_avatar_inst->ProtoID, PayWith::Goods);
    return;
  }
  OnClickGetSpirit();
  const ProductData* price = SpiritCost().MyData();
  price && price->MyType() != ProductType::Spirit ? Warn("NotEnoughProduct", price->Name) : Warn("NotEnoughSpirit");
}

void UIWarriorUpgrade::OnRecruitAvatarInstData(bool ret, AvatarInst* avatar) {
  if (!ret || !avatar || !m_avatar_inst || !IsTempInst() || avatar->ProtoID != m_avatar_inst->ProtoID) return;
  m_avatar_inst = avatar;
  UIManager::ShowUIAvatarRecruit(*avatar, {.IsMaskTransparent = true});
  CloseUI();
}

void UIWarriorUpgrade::OnClickAvatarPlusStar() {
  if (!m_avatar_inst) return;
  if (!m_avatar_inst->CanPlusStar() || m_avatar_upgrade) return Warn("NotEnoughSpirit");
  AvatarMessages::SubmitAvatarInstPlusStar(m_avatar_inst->ID);
}

void UIWarriorUpgrade::OnAvatarInstPlusStarData(AvatarInst* avatar, bool ret) {
  if (!ret || !IsShown(avatar)) return;
  m_avatar_upgrade = UIManager::ShowWarriorUpStarResult(*avatar);
  Celebrate();
  DropNewStar();
}

// A large copy of it shrinks into its dark place.
void UIWarriorUpgrade::DropNewStar() {
  constexpr Color Unlit{0.1f, 0.1f, 0.1f};
  const int index = AddSaturating(m_avatar_inst->Stars, -1);
  if (!AvatarRoot || index < 0 || index >= std::ssize(AvatarRoot->StarList)) return;
  const Ref<Sprite> star = AvatarRoot->StarList[index];
  if (m_new_star) m_new_star->Destroy();  // or it would be copied, too
  m_new_star = SceneObject::Copy(&star->Object(), &star->Object());
  if (!m_new_star) return;
  m_new_star->Position = {};
  star->SetColor(Unlit);
  ListenOnce(TweenScale::Begin(*m_new_star, 0.5f, {10, 10, 1}, {1, 1, 1}).OnEnd, [this] {
    m_new_star->Destroy();
    AvatarRoot->UpdateStatus();  // which lights it, if he is still shown
  });
}
