#pragma once

#include <string>
#include <vector>

#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class AvatarInst;
class UIHomeSkillBlock;

// Lists the chief's skills. A tap on a skill puts it into a free slot, or takes it out of its slot.
class UIHeroSkill : public Component {
 public:
  static inline Event<UIHeroSkill&, bool /*opened*/> OnUIHeroSkillOpened;

  const RowList<UIHomeSkillBlock>& AllSkillItemList() const { return m_all_skill_item_list; }
  const std::vector<Ref<UIHomeSkillBlock>>& Slots() const { return SkillItemList; }

  RecordPtr<AvatarInst> MyInst;

 private:
  void Start() override;
  void Destroyed() override { OnUIHeroSkillOpened(*this, false); }

  void UpdateAllSkillList();
  void UpdateCurSkillList();
  int SkillInSlot(int slot) const;
  void ReplaceSkill(int old_skill_id, int new_skill_id);
  void OnClickSlot(UIHomeSkillBlock& slot);
  void OnClickSkillItem(UIHomeSkillBlock& item);

  std::string SlotsKey;  // the key of the text under the slots
  Ref<Label> UILabelSlots;
  Template<UIHomeSkillBlock> PrefabSkillItem;
  Ref<Grid> AllRoot;
  std::vector<Ref<UIHomeSkillBlock>> SkillItemList;  // the slots

  RowList<UIHomeSkillBlock> m_all_skill_item_list;

  FIELDS(UIHeroSkill, SlotsKey)
  OPTIONAL_FIELDS(UIHeroSkill, UILabelSlots, PrefabSkillItem, AllRoot, SkillItemList)
};
