#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

namespace {

bool CanPay(const TribeInst* tribe, const SkillGradeExpData& cost) {
  return tribe && tribe->GetRemainProductStorage(cost.ResourceID1) >= cost.ResourceNum1;
}

}  // namespace

// Teaches the avatar a skill. Returns false if the avatar already knows the skill or has too few stars, or if the grade
// of the tribe's home is too low.
bool AvatarInst::AddSkill(int skill_id, SkillOptions options) {
  const SkillData* skill = DataBank().GetSkillData(skill_id);
  if (!skill || CheckSkillStudied(skill_id)) return false;
  const TribeInst* tribe = MyTribeInst();
  if (!options.IgnoresHomeGrade && tribe && tribe->GetHomeGrade() < skill->NeedGrade) return false;
  if (Stars < skill->NeedStars) return false;
  MySkillIDs.push_back(skill_id);
  if (options.PutsIntoSlot) CurSkillIDs.push_back(skill_id);  // a learnt skill is used only if it is in a slot
  AvatarInfo::OnAvatarInstAddSkill(*this, skill_id);
  UpdateToDB();
  return true;
}

bool AvatarInst::CheckSkillStudied(int skill_id) const {
  return std::ranges::find(MySkillIDs, skill_id) != MySkillIDs.end();
}
bool AvatarInst::CheckSkillInUse(int skill_id) const {
  return std::ranges::find(CurSkillIDs, skill_id) != CurSkillIDs.end();
}

std::size_t AvatarInst::IndexOfSkill(int skill_id) const {
  return static_cast<std::size_t>(std::ranges::find(MySkillIDs, skill_id) - MySkillIDs.begin());
}

int AvatarInst::GetSkillGrade(int skill_id) const {
  const std::size_t index = IndexOfSkill(skill_id);
  return index < std::min(MySkillIDs.size(), SkillGrades.size()) ? SkillGrades[index] : 1;
}

const SkillGradeExpData* AvatarInst::NextSkillGradeExpData(int skill_id) const {
  return DataBank().GetSkillGradeExpData(skill_id, AddSaturating(GetSkillGrade(skill_id), 1));
}

// Whether a learnt skill can be upgraded. With PayWith::Goods, the tribe must also have the necessary goods.
bool AvatarInst::CheckSkillUpgradeValidate(int skill_id, PayWith pay_with) const {
  const TribeInst* tribe = MyTribeInst();
  const int max_grade = Type == AvatarType::Hero && tribe ? tribe->GetHomeGrade() : Grade;
  const SkillGradeExpData* next = NextSkillGradeExpData(skill_id);
  return next && GetSkillGrade(skill_id) < max_grade && (pay_with == PayWith::GoodsAndDiamonds || CanPay(tribe, *next));
}

bool AvatarInst::CanUpgradeSkill(PayWith pay_with) const {
  return std::ranges::any_of(MySkillIDs, [&](int id) {
    const SkillGradeExpData* next = NextSkillGradeExpData(id);
    return next && GetSkillGrade(id) < Grade && (pay_with == PayWith::GoodsAndDiamonds || CanPay(MyTribeInst(), *next));
  });
}

// Raises a skill by one grade. The tribe pays for that, unless the avatar is temporary.
bool AvatarInst::UpgradeSkill(int skill_id, PayWith pay_with) {
  if (skill_id <= 0 || !CheckSkillStudied(skill_id)) return false;
  const bool has_price = Permanent && MyTribeInst();
  if (has_price && !PaySkillUpgrade(skill_id, pay_with)) return false;
  const std::size_t index = IndexOfSkill(skill_id);
  if (SkillGrades.size() <= index) SkillGrades.resize(index + 1, 1);  // skills without an entry have grade 1
  ++SkillGrades[index];
  if (Permanent) AvatarInfo::OnAvatarInstUpgradeSkill(*this, skill_id);
  UpdateToDB();
  return true;
}

// Pays for the skill's next grade. Returns false if the skill cannot be upgraded or if the tribe cannot pay.
bool AvatarInst::PaySkillUpgrade(int skill_id, PayWith pay_with) {
  if (!CheckSkillUpgradeValidate(skill_id, pay_with)) return false;
  const SkillGradeExpData* next = NextSkillGradeExpData(skill_id);
  const ProductStack price{next->ResourceID1, next->ResourceNum1};
  const bool has_valid_price = price.MyData() != nullptr;
  if (pay_with == PayWith::Goods && !has_valid_price) return false;
  return MyTribeInst()->Pay({price}, pay_with, DiamondEventType::AvatarSkillUpdate);
}

// Puts a skill that the avatar knows into one of the slots for the skills in use. The id 0 empties the slot.
bool AvatarInst::ChangeSkill(int idx, int skill_id) {
  if (idx < 0 || (skill_id != 0 && !CheckSkillStudied(skill_id))) return false;
  const auto slot = static_cast<std::size_t>(idx);
  if (CurSkillIDs.size() <= slot) CurSkillIDs.resize(slot + 1);
  CurSkillIDs[slot] = skill_id;
  UpdateToDB();
  AvatarInfo::OnAvatarInstChangeSkill(*this, idx, skill_id);
  return true;
}

const SkillEvolutionData* AvatarInst::GetNextSkillEvolutionData(int) const { return nullptr; }
bool AvatarInst::CheckSkillEvolutionValidate(int, PayWith) const { return false; }
bool AvatarInst::EvolutionSkill(int, PayWith) { return false; }
