#include "ui/avatars/heroes/UIHeroSkill.h"

#include <algorithm>

#include "app/network/CommonNetwork.h"
#include "data/LocalDataManager.h"
#include "data/rows/SkillRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIHomeSkillBlock.h"

COMPONENT(UIHeroSkill)

namespace {

constexpr int NoSkill = 0;  // the skill id of an empty slot

}  // namespace

// Shows the skills of the player's chief, and keeps the slots up to date.
void UIHeroSkill::Start() {
  if (!SlotsKey.empty()) SetText(UILabelSlots, Texts::Get(SlotsKey));
  MyInst = AccountInfo::MyChief();
  if (MyInst) {
    Listen(AvatarInfo::OnAvatarInstChangeSkill, &UIHeroSkill::UpdateCurSkillList);
    Listen(RecordEvents::OnGetTribeInstData, &UIHeroSkill::UpdateCurSkillList);
    for (const Ref<UIHomeSkillBlock>& slot : SkillItemList) {
      Listen(slot->OnHomeSkillBlockSelected, &UIHeroSkill::OnClickSlot);
    }
    UpdateAllSkillList();
    UpdateCurSkillList();
  }
  OnUIHeroSkillOpened(*this, /*opened=*/true);
}

// Empties the slot.
void UIHeroSkill::OnClickSlot(UIHomeSkillBlock& slot) {
  const bool is_long_press = slot.LastReleasePress();  // the player only wanted to read the skill's description
  if (slot.SkillID() > 0 && !is_long_press) ReplaceSkill(slot.SkillID(), NoSkill);
}

// Lists all skills of the chief, sorted by the grade of the home that they need.
void UIHeroSkill::UpdateAllSkillList() {
  const LocalData::Rows<SkillData>* of_chief = DataBank().GetSkillListByAvatar(CommonManager::ChiefProtoID);
  LocalData::Rows<SkillData> skills = of_chief ? *of_chief : LocalData::Rows<SkillData>();
  std::ranges::stable_sort(skills, {}, &SkillData::NeedGrade);
  m_all_skill_item_list.Rebuild(PrefabSkillItem, AllRoot, skills,
                                [this](UIHomeSkillBlock& block, const SkillData* skill) {
                                  block.Object().SetName(FormatText("Skill_{0}", skill->ID));
                                  block.Create(MyInst, skill->ID);
                                  Listen(block.OnHomeSkillBlockSelected, &UIHeroSkill::OnClickSkillItem);
                                });
}

int UIHeroSkill::SkillInSlot(int slot) const {
  return slot < std::ssize(MyInst->CurSkillIDs) ? MyInst->CurSkillIDs[slot] : NoSkill;
}

// Shows the skills in the slots, and marks them in the list of all skills.
void UIHeroSkill::UpdateCurSkillList() {
  for (int i = 0; i < std::ssize(SkillItemList); ++i) SkillItemList[i]->Create(MyInst, SkillInSlot(i));
  for (const Ref<UIHomeSkillBlock>& each : m_all_skill_item_list)
    each->UpdateSelection(MyInst->CheckSkillInUse(each->SkillID()));
}

// Puts the skill into a free slot, or takes it out of the slot that it is in.
void UIHeroSkill::OnClickSkillItem(UIHomeSkillBlock& item) {
  const bool is_long_press = item.LastReleasePress();  // the player only wanted to read the skill's description
  if (is_long_press) return;
  if (!item.HasStudied()) return Warn("LockedByGrade", Texts::Get("Home"), item.MyData()->NeedGrade);
  item.IsSelected ? ReplaceSkill(item.SkillID(), NoSkill) : ReplaceSkill(NoSkill, item.SkillID());
}

// Puts new_skill_id into the first slot that contains old_skill_id. Warns if no slot contains it.
void UIHeroSkill::ReplaceSkill(int old_skill_id, int new_skill_id) {
  for (int slot = 0; slot < std::ssize(SkillItemList); ++slot) {
    if (SkillInSlot(slot) == old_skill_id) return Cards::ChangeSkill(*MyInst, slot, new_skill_id);
  }
  Warn(new_skill_id > 0 ? "SkillSlotsFull" : "SkillAlwaysInUse");
}
