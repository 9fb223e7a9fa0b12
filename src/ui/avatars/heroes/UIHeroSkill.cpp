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

void UIHeroSkill::Start() {
  if (!SlotsKey.empty()) SetText(UILabelSlots, Texts::Get(SlotsKey));
  MyInst = AccountInfo::MyChief();
  if (MyInst) {
    Listen(AvatarInfo::OnAvatarInstChangeSkill, &UIHeroSkill::UpdateCurSkillList);
    Listen(RecordEvents::OnGetTribeInstData, &UIHeroSkill::UpdateCurSkillList);
    for (const Ref<UIHomeSkillBlock>& slot : SkillItemList) {
      Listen(slot->OnHomeSkillBlockSelected, [this](UIHomeSkillBlock& item) {
        if (item.SkillID() > 0 && !item.LastReleasePress()) Exchange(item.SkillID(), 0);  // learnt or not
      });
    }
    UpdateAllSkillList();
    UpdateCurSkillList();
  }
  OnUIHeroSkillOpened(*this, true);
}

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
  return slot < std::ssize(MyInst->CurSkillIDs) ? MyInst->CurSkillIDs[slot] : 0;
}

void UIHeroSkill::UpdateCurSkillList() {
  for (int i = 0; i < std::ssize(SkillItemList); ++i) SkillItemList[i]->Create(MyInst, SkillInSlot(i));
  for (const Ref<UIHomeSkillBlock>& each : m_all_skill_item_list)
    each->UpdateSelection(MyInst->CheckSkillInUse(each->SkillID()));
}

void UIHeroSkill::OnClickSkillItem(UIHomeSkillBlock& item) {
  if (item.LastReleasePress()) return;
  if (!item.HasStudied()) return Warn("LockedByGrade", Texts::Get("Home"), item.MyData()->NeedGrade);
  item.IsSelected ? Exchange(item.SkillID(), 0) : Exchange(0, item.SkillID());
}

// In the first slot that holds the old one; 0 stands for none.
void UIHeroSkill::Exchange(int old_skill_id, int new_skill_id) {
  for (int slot = 0; slot < std::ssize(SkillItemList); ++slot) {
    if (SkillInSlot(slot) == old_skill_id) return Cards::ChangeSkill(*MyInst, slot, new_skill_id);
  }
  Warn(new_skill_id > 0 ? "SkillSlotsFull" : "SkillAlwaysInUse");
}
