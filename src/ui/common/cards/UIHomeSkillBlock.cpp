#include "ui/common/cards/UIHomeSkillBlock.h"

#include <cmath>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UINums.h"
#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/SkillRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "scene/effects/EffectBase.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIAvatarAttribItem.h"

COMPONENT(UIHomeSkillBlock)

namespace {

// Returns the skill's damage, power or chance at this grade: the first of them that grows with the grade, or none.
// Power and chance are in percent.
std::vector<std::pair<AttribType, double>> GrowingValue(const SkillData& skill, int grade) {
  const SkillGradeGrowthData* growth = DataBank().GetSkillGradeGrowthData(skill.ID);
  if (!growth) return {};
  const double upgrades = static_cast<double>(grade) - 1;
  if (growth->Damage > 0) return {{AttribType::Damage, growth->Damage * upgrades + skill.Damage}};
  if (growth->Power > 0) {
    return {{AttribType::SkillPower, RoundTo(skill.Power * 100.0 * std::pow(1.0 + growth->Power, upgrades), 1)}};
  }
  if (growth->ActionChance > 0) {
    return {{AttribType::ActionChance, RoundTo((skill.ActionChance + growth->ActionChance * upgrades) * 100, 1)}};
  }
  return {};
}

}  // namespace

// Lets the block update itself when the avatar's skills change.
void UIHomeSkillBlock::Created() {
  UIHeroItemBase::Created();
  // A button on the block's own object needs no listener: presses on this object call Pressed anyway.
  for (const Ref<Button>& button : {UIBtnIcon, UIBtnBG}) {
    if (button && &button->Object() != &Object()) Listen(button->OnPress, &UIHomeSkillBlock::Pressed);
  }
  Listen(AvatarInfo::OnAvatarInstUpgradeSkill, &UIHomeSkillBlock::OnAvatarInstUpgradeSkill);
  Listen(AvatarInfo::OnAvatarInstStudySkill, &UIHomeSkillBlock::OnAvatarInstStudySkill);
  Listen(AvatarInfo::OnAvatarInstEvolutionSkill, &UIHomeSkillBlock::OnAvatarInstEvoSkill);
  Listen(AvatarMessages::OnAvatarChangeSkillData, [this](int avatar_inst_id, int, bool is_success) {
    if (is_success && IsOf(avatar_inst_id)) UpdateStatus();
  });
}

void UIHomeSkillBlock::Create(AvatarInst* avatar_inst, int skill_id, int classes, bool has_studied) {
  m_avatar_inst = avatar_inst;
  m_skill_id = skill_id;
  m_skill_data = skill_id > 0 ? DataBank().GetSkillData(skill_id) : nullptr;
  MyClasses = classes;
  m_has_studied = has_studied;
  UpdateStatus();
}

bool UIHomeSkillBlock::IsOf(int avatar_inst_id) const { return m_avatar_inst && m_avatar_inst->ID == avatar_inst_id; }
int UIHomeSkillBlock::Grade() const { return m_avatar_inst ? m_avatar_inst->GetSkillGrade(m_skill_id) : 1; }
bool UIHomeSkillBlock::IsOwned() const { return HasStudied() && m_avatar_inst->Permanent; }

bool UIHomeSkillBlock::HasStudied() const {
  return m_skill_data && m_avatar_inst && (m_has_studied || m_avatar_inst->CheckSkillStudied(m_skill_id));
}
bool UIHomeSkillBlock::CanUpgrade() const {
  return HasStudied() && AccountInfo::MyTribe() && m_avatar_inst->CheckSkillUpgradeValidate(m_skill_id, PayWith::Goods);
}
bool UIHomeSkillBlock::CanEvolution() const {
  return HasStudied() && AccountInfo::MyTribe() &&
         m_avatar_inst->CheckSkillEvolutionValidate(m_skill_id, PayWith::Goods);
}
const SkillEvolutionData* UIHomeSkillBlock::NextEvolution() const {
  return m_skill_data && m_avatar_inst ? m_avatar_inst->GetNextSkillEvolutionData(m_skill_id) : nullptr;
}

// --- what it shows ---

// Updates all widgets of the block after a change of the skill or its avatar.
void UIHomeSkillBlock::UpdateStatus() {
  ShowDescription();
  ShowValue();
  ShowLocks();
  ShowEvolution();

  const SkillGradeExpData* next = IsOwned() ? m_avatar_inst->NextSkillGradeExpData(m_skill_id) : nullptr;
  CreateUpgradePriceList(next ? ProductStacks{{next->ResourceID1, next->ResourceNum1}} : ProductStacks(),
                         CostText::Plain);
  SetShown(UIBtnUpgrade, next != nullptr);
  const bool can_study = m_skill_data && m_avatar_inst && m_avatar_inst->Permanent && !HasStudied();
  SetShown(UIBtnStudy, can_study);
  SetText(UILabelGrade, "Lv.{0}", Grade());
  SetText(UILabelGradeNext, AddSaturating(Grade(), 1));
  SetShown(UILabelGrade, IsOwned());
  SetShown(UILabelGradeNext, IsOwned());
  // MyClasses counts the evolution stages from 1, but ShowStarsOfTier counts them from 0.
  Cards::ShowStarsOfTier(StarList, MyClasses - 1);

  UpdateSelection(HasStudied() && m_avatar_inst->CheckSkillInUse(m_skill_id));
  UpdateNums();  // the red badge
  if (m_skill_data && m_avatar_inst) OnHomeSkillBlockOpened(*this);
}

// Describes the skill: its name, its effect, what it costs to use, and so on. If the slot is empty, hides the labels of
// this description.
void UIHomeSkillBlock::ShowDescription() {
  for (const Ref<Label>& label : {UILabelName, UILabelInfo, UILabelType, UILabelCost, UILabelCD}) {
    SetShown(label, m_skill_data != nullptr);
  }
  SetShown(UILabelActionChance, m_skill_data && m_skill_data->ActionChance > 0);
  ShowIcon(m_skill_data ? m_skill_data->Icon : "");
  if (!m_skill_data) return;
  SetText(UILabelName, m_skill_data->Name);
  SetText(UILabelType, m_skill_data->Tips);
  SetText(UILabelCost, m_skill_data->Cost);
  SetText(UILabelCD, m_skill_data->CooldownTime);
  if (UILabelInfo) UILabelInfo->SetText(m_skill_data->GetInfo(Grade()));
  if (!UILabelActionChance) return;
  const float intel = m_avatar_inst ? m_avatar_inst->GetAttribValueByType(AttribType::Intel) : 0;
  const float chance = m_skill_data->ActionChance + intel * CommonManager::MyCommonData().IntelToSkillChance;
  // 0.53f is slightly below 0.53, and would be cut to 52 % without RoundTo.
  UILabelActionChance->SetText("{0}%", FloorToInt(RoundTo(chance * 100.0, 4)));
}

// Shows the skill's damage, power or chance, if it grows with the grade.
void UIHomeSkillBlock::ShowValue() {
  if (CurrentAttribList.empty()) return;
  const auto values =
      m_skill_data ? GrowingValue(*m_skill_data, Grade()) : std::vector<std::pair<AttribType, double>>();
  FillWidgets(CurrentAttribList, values, [](UIAvatarAttribItem& row, const auto& value) {
    row.Create(value.first, static_cast<float>(value.second), UIAvatarAttribItem::NoValue);
  });
}

// Says which grade of the home and how many stars of the avatar are needed to learn the skill.
void UIHomeSkillBlock::ShowLocks() {
  const bool is_unlearnt = m_skill_data && m_avatar_inst && !HasStudied();
  SetShown(UISpriteLock, is_unlearnt);
  SetShown(UISpriteFinished, HasStudied());
  SetShown(UILabelUnLock, is_unlearnt);
  SetShown(UILabelUnLockStar, is_unlearnt && m_skill_data->NeedStars > 0);
  if (!is_unlearnt) return;
  SetText(UILabelUnLock, Texts::Get("LockedByGrade"), Texts::Get("Home"), m_skill_data->NeedGrade);
  // The text begins with a placeholder for a name, which is not needed here.
  SetText(UILabelUnLockStar, Texts::Get("LockedByStar"), "", m_skill_data->NeedStars);
}

// Shows whether the skill can evolve, and what that costs. At present, no skill can: see AvatarInst::EvolutionSkill.
void UIHomeSkillBlock::ShowEvolution() {
  const SkillEvolutionData* next = NextEvolution();
  CreateEvoPriceList(next ? next->StorageInstList() : ProductStacks());

  const bool is_unlearnt = m_skill_data && m_avatar_inst && !HasStudied();
  std::string lock_text = is_unlearnt ? Cards::LockOfHeroTab("PrefabUIHeroSkillEvo") : "";
  if (lock_text.empty() && next && m_avatar_inst->Grade < next->NeedGrade) {
    lock_text = FormatText(Texts::Get("TaskLockedByHomeGrade"), Texts::Get("Tribe"), next->NeedGrade);
  }
  const bool is_next_stage = is_unlearnt && next && next->NextClasses == MyClasses;
  const bool is_offered = is_next_stage && lock_text.empty();
  const bool is_locked = is_unlearnt && !is_offered;
  SetText(UILabelUnLockEvo, lock_text);
  SetShown(UILabelUnLockEvo, is_locked);
  SetShown(UISpriteFromArrow, MyClasses > 1);  // the arrow from the previous evolution stage
  SetColor(UISpriteFromArrow, is_locked ? Palette::Night : Palette::White);
  SetShown(UIBtnEvolution, is_offered);
  if (!UIBtnEvolution || !is_offered) return;
  const TribeInst* tribe = AccountInfo::MyTribe();
  UIBtnEvolution->ShowDisabled(!tribe || !tribe->ValidStorage(next->NeedResources()));
}

void UIHomeSkillBlock::UpdateSelection(bool on_select) {
  IsSelected = on_select;
  SetShown(UISpriteSelect, on_select);
  SetSprite(UISpriteBG, on_select ? "BGResource" : "BGResourceDark");
  const bool can_be_chosen = IsOwned() && !m_avatar_inst->CheckSkillInUse(m_skill_id);
  SetShown(UIBtnSelect, can_be_chosen);
  SetShown(UIBtnSelectForBattleGroup, can_be_chosen);
}

int UIHomeSkillBlock::UpdateNums() { return ShowNums(IsUpgrade ? CanUpgrade() : CanEvolution()); }

void UIHomeSkillBlock::OnOtherHomeSkillBlockSelected(const UIHomeSkillBlock& skill_block) {
  IsCurrentSelected = m_skill_data && skill_block.SkillID() == m_skill_id;
  if (UIBtnIcon) UIBtnIcon->SetNormalSprite(IsCurrentSelected ? "BGBlockOn" : "BGBlock");
}

// --- taps of the player ---

void UIHomeSkillBlock::Pressed(bool pressed) {
  if (!pressed) return m_hold.Release();
  if (PressPopup && m_skill_data) m_hold.Press(*this, m_skill_data->Name, m_skill_data->GetInfo(Grade()));
}

void UIHomeSkillBlock::OnClickIcon() {
  UIHeroItemBase::OnClickIcon();
  OnHomeSkillBlockSelected(*this);
}

// Upgrades the skill, or says why that is not possible. If goods are missing, the player can pay with diamonds.
void UIHomeSkillBlock::OnClickUpgrade() {
  if (!m_avatar_inst) return;
  // False if the skill already has the highest grade that is allowed. Missing goods do not matter, because the player
  // can pay with diamonds instead.
  const bool can_upgrade = m_avatar_inst->CheckSkillUpgradeValidate(m_skill_id, PayWith::GoodsAndDiamonds);
  if (!can_upgrade && m_avatar_inst->MyType() == AvatarType::Hero) {
    // The warning says: "The grade of a skill cannot exceed that of the chief's home".
    CommonNetwork::BeginWarning("技能等级不能高于酋长之家等级");
    return;
  }
  // The warning says: "The grade of a skill cannot exceed that of the warrior".
  if (!can_upgrade) return Warn("TargetCantGreaterThanSelf", Texts::Get("Skill"));
  if (!CanSend()) return;  // no connection, or another tribe is shown
  const SkillGradeExpData& next = *m_avatar_inst->NextSkillGradeExpData(m_skill_id);
  PayOrOfferDiamonds(*this, {{next.ResourceID1, next.ResourceNum1}}, [this, skill_id = m_skill_id](PayWith pay_with) {
    // If the player had to confirm the payment, this UIHomeSkillBlock may show another skill by now.
    const bool shows_same_skill = skill_id == m_skill_id && m_avatar_inst;
    if (!shows_same_skill || !m_avatar_inst->UpgradeSkill(skill_id, pay_with)) return;
    AvatarMessages::SubmitUpAvatarInstUpgradeSkill(m_avatar_inst->ID, skill_id, pay_with);
  });
}

void UIHomeSkillBlock::OnClickEvolution() {
  if (!NextEvolution() || !CanSend()) return;
  const std::string& name = m_skill_data->Name;
  Evolve(PayWith::Goods) ? Warn("SkillEvoluted", name) : Warn("CannotEvolutionSkill");
}

bool UIHomeSkillBlock::Evolve(PayWith pay_with) {
  const int skill_id = m_skill_id;
  if (!NextEvolution() || !CanSend() || !m_avatar_inst->EvolutionSkill(skill_id, pay_with)) return false;
  AvatarMessages::SubmitAvatarInstEvolutionSkill(m_avatar_inst->ID, skill_id, pay_with);
  return true;
}

void UIHomeSkillBlock::OnClickSelect2() {
  if (const TribeInst* tribe = AccountInfo::MyTribe()) PutIntoSlot(tribe->CurFormationID);
}

void UIHomeSkillBlock::PutIntoSlot(int slot) {
  if (m_avatar_inst) Cards::ChangeSkill(*m_avatar_inst, slot, m_skill_id);
}

// --- changes of the avatar ---

void UIHomeSkillBlock::OnAvatarInstUpgradeSkill(AvatarInst& avatar, int skill_id) {
  if (!IsOf(avatar.ID)) return;
  if (skill_id == m_skill_id && m_skill_data) CelebrateUpgrade(m_skill_data->Icon);
  // Also necessary after the upgrade of another skill: it may have used up goods that the tribe needs to upgrade the
  // skill shown here.
  UpdateStatus();
}

void UIHomeSkillBlock::OnAvatarInstStudySkill(int avatar_inst_id, int skill_id) {
  if (!IsOf(avatar_inst_id)) return;
  if (skill_id == m_skill_id && m_skill_data) {
    PlayEffect(m_skill_data->Icon);
    Common::PlaySound(AudioClipStudied);
  }
  UpdateStatus();
}

// Shows the new skill if the block's skill has evolved. In a list of evolution stages, each block keeps its skill.
void UIHomeSkillBlock::OnAvatarInstEvoSkill(AvatarInst& avatar, int old_id, int next_id) {
  if (!IsOf(avatar.ID)) return;
  const bool is_stage = MyClasses > 0;
  if (is_stage || old_id != m_skill_id || !m_skill_data) return UpdateStatus();
  PlayEffect(m_skill_data->Icon);
  Common::PlaySound(AudioClipEvolution);
  Create(&avatar, next_id);
}
