#include "ui/avatars/heroes/UIHeroSkillBase.h"

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/SkillRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/common/cards/UIHomeSkillBlock.h"

COMPONENT(UIHeroSkillBase)

// Lists the skills of the player's chief and selects the first. If the tribe still has grade 0, a text says that skills
// need grade 1.
void UIHeroSkillBase::Start() {
  constexpr int NeededGrade = 1;
  Listen(AvatarInfo::OnAvatarInstEvolutionSkill, &UIHeroSkillBase::OnAvatarInstEvoSkill);
  if (AvatarInst* chief = AccountInfo::MyChief()) {
    Create(*chief);
    const TribeInst* tribe = chief->MyTribeInst();
    const bool is_locked = tribe && tribe->Grade < NeededGrade;
    SetText(UILabelLockTips, is_locked ? Texts::Get("TaskLockedByHomeGrade") : "", Texts::Get("Tribe"), NeededGrade);
  }
  const bool has_skills = !m_item_list.empty();
  SetShown(CurInfo, has_skills);
  if (has_skills) m_item_list[0]->OnClickIcon();
  OnUIHeroSkillBaseOpened(*this);
}

void UIHeroSkillBase::Create(AvatarInst& avatar_inst) {
  MyInst = &avatar_inst;
  m_item_list.Clear();
  UpdateItemList();
}

// Lists the skills that the chief uses. If there are at most two, adds skills that he can learn, to fill the list.
void UIHeroSkillBase::UpdateItemList() {
  constexpr std::size_t Few = 2;
  for (const int id : MyInst->CurSkillIDs) CreateSkillItem(id);
  if (m_item_list.size() <= Few && MyInst->MyData()) {
    const std::array<int, 5> learnable = MyInst->MyData()->SkillIDs();
    for (std::size_t i = m_item_list.size(); i < learnable.size(); ++i) CreateSkillItem(learnable[i]);
  }
  RowRoot(ItemRoot).Arrange();
}

// Adds a skill to the list, unless the list already contains it. Only special skills (type External) are listed.
void UIHeroSkillBase::CreateSkillItem(int skill_id) {
  const SkillData* skill = skill_id > 0 ? DataBank().GetSkillData(skill_id) : nullptr;
  const auto is_this_skill = [skill_id](const UIHomeSkillBlock& each) { return each.SkillID() == skill_id; };
  if (!skill || skill->Type != SkillType::External || m_item_list.Find(is_this_skill)) return;
  UIHomeSkillBlock* block = m_item_list.Add(PrefabUISkillItem, ItemRoot);
  if (!block) return;
  block->Object().SetName(FormatText("Skill_{0}", skill_id));
  const bool has_upgrade_button = CurInfo && CurInfo->UIBtnUpgrade;
  block->IsUpgrade = has_upgrade_button;  // the block's badge then stands for an upgrade, otherwise for an evolution
  block->Create(MyInst, skill_id);
  Listen(block->OnHomeSkillBlockSelected, &UIHeroSkillBase::OnItemClick);
}

// Shows the evolution stages of the skill if this page has a list for them (HasStages). Otherwise shows the skill's
// details.
void UIHeroSkillBase::OnItemClick(UIHomeSkillBlock& item) {
  if (HasStages()) {
    UpdateProtoList(item.SkillID());
  } else if (CurInfo) {
    CurInfo->Create(MyInst, item.SkillID());
  }
  OnUIHeroSkillBaseChanged(*this, item);
}

// Lists the evolution stages of the skill and selects the first.
void UIHeroSkillBase::UpdateProtoList(int skill_id) {
  constexpr int Stages[] = {1, 2, 3};
  m_proto_item_list.Rebuild(PrefabUIProtoItem, ProtoRoot, Stages, [&](UIHomeSkillBlock& block, int stage) {
    block.Create(MyInst, skill_id, stage);
    block.Object().Position = ProtoDeltaPos * static_cast<float>(stage - 1);
    Listen(block.OnHomeSkillBlockSelected, &UIHeroSkillBase::DoClickProtoIcon);
  });
  if (!m_proto_item_list.empty()) DoClickProtoIcon(*m_proto_item_list[0]);
}

// Selects an evolution stage: highlights it, scrolls to it, and shows its details.
void UIHeroSkillBase::DoClickProtoIcon(UIHomeSkillBlock& item) {
  if (m_effect_highlight) m_effect_highlight->RemoveEffect();
  m_effect_highlight = EffectManager::CreateEffect(PrefabEffectHighlight, &item.Object());
  if (UICenterOnChildProtos) UICenterOnChildProtos->Center(item.Object());
  if (CurInfo) CurInfo->Create(MyInst, item.SkillID(), item.MyClasses);
}

// Called when a skill has evolved. If the panel shows this skill's details, selects the skill's next evolution stage.
// At present, no skill can evolve: see AvatarInst::EvolutionSkill.
void UIHeroSkillBase::OnAvatarInstEvoSkill(AvatarInst& avatar, int old_id, int next_id) {
  const bool is_shown = CurInfo && (CurInfo->SkillID() == old_id || CurInfo->SkillID() == next_id);
  if (&avatar != MyInst || !is_shown) return;
  UIHomeSkillBlock* next = m_proto_item_list.Find([&](const UIHomeSkillBlock& each) {
    return each.SkillID() == next_id && each.MyClasses == CurInfo->MyClasses + 1;
  });
  if (next) DoClickProtoIcon(*next);
}
