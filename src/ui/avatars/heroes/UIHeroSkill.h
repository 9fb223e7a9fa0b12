#pragma once

#include <string>
#include <vector>

#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class AvatarInst;
class UIHomeSkillBlock;

// The strip of the hero's screen: the slots of the skills in use, and all skills. A tap puts one on or takes it off.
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
  void Exchange(int old_skill_id, int new_skill_id);
  void OnClickSkillItem(UIHomeSkillBlock& item);

  std::string SlotsKey;  // of the text under the slots
  Ref<Label> UILabelSlots;
  Template<UIHomeSkillBlock> PrefabSkillItem;
  Ref<Grid> AllRoot;
  std::vector<Ref<UIHomeSkillBlock>> SkillItemList;  // the slots

  RowList<UIHomeSkillBlock> m_all_skill_item_list;

  FIELDS(UIHeroSkill, SlotsKey)
  OPTIONAL_FIELDS(UIHeroSkill, UILabelSlots, PrefabSkillItem, AllRoot, SkillItemList)
};
