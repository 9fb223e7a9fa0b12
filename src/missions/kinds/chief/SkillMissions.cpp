// Missions about choosing, upgrading and evolving the chief's skills.

#include "data/LocalDataManager.h"
#include "data/rows/SkillRows.h"
#include "missions/kinds/chief/MissionHeroBase.h"
#include "model/tribe/TribeInfo.h"
#include "ui/avatars/heroes/UIHeroSkill.h"
#include "ui/avatars/heroes/UIHeroSkillBase.h"
#include "ui/common/cards/UIHomeSkillBlock.h"

// Goal: put another skill into one of the chief's slots.
class MissionSkill : public MissionHeroBase {
  void Created() override {
    MissionHeroBase::Created();
    Listen(AvatarInfo::OnAvatarInstChangeSkill, [this](AvatarInst&, int, int skill_id) {
      if (skill_id > 0) return DoMissionAction(1);
      // The player has emptied a slot: points at the skill that he can put there.
      if (m_idle && IsGuiding() && IsOpen()) PointAt(m_idle->UIBtnIcon);
    });
    Listen(UIHeroSkill::OnUIHeroSkillOpened, &MissionSkill::OnUIHeroSkillOpened);
  }

  bool CanImprove(const AvatarInst& chief) const override {
    return std::ranges::any_of(chief.CurSkillIDs, [](int id) { return id <= 0; }) &&
           std::ranges::any_of(chief.MySkillIDs, [&](int id) { return id > 0 && !chief.CheckSkillInUse(id); });
  }

  // Points at a skill that the chief knows but does not use. If all slots for skills are taken, points at a slot first,
  // which the player has to empty.
  void OnUIHeroSkillOpened(UIHeroSkill& strip, bool opened) {
    if (!opened || !IsGuiding() || !IsOpen()) return;
    m_idle = strip.AllSkillItemList().Find(
        [](const UIHomeSkillBlock& each) { return !each.IsSelected && each.HasStudied(); });
    if (!m_idle) return;
    const auto& slots = strip.Slots();
    const bool has_room = std::ranges::any_of(slots, [](const auto& slot) { return slot->SkillID() <= 0; });
    PointAt(has_room || slots.empty() ? m_idle->UIBtnIcon : slots.front()->UIBtnIcon);
  }

  Ref<UIHomeSkillBlock> m_idle;  // the list entry of a skill that the chief has learnt, but does not use
};

// Base class of the two missions about improving skills.
class MissionSkillPaneBase : public MissionHeroBase {
 protected:
  void Created() override {
    MissionHeroBase::Created();
    Listen(UIHeroSkillBase::OnUIHeroSkillBaseOpened, [this](UIHeroSkillBase& pane) { OnPaneChanged(pane); });
    Listen(UIHeroSkillBase::OnUIHeroSkillBaseChanged, [this](UIHeroSkillBase& pane) { OnPaneChanged(pane); });
  }

  virtual const Ref<Button>& ActionOn(const UIHomeSkillBlock& details) const = 0;  // the button that improves the skill

  void PointInPane(SceneObject& content) override {
    const UIHeroSkillBase* pane = content.Get<UIHeroSkillBase>();
    if (!pane || !pane->CurInfo) return;
    const UIHomeSkillBlock* item =
        pane->MyItemList().Find([this](const UIHomeSkillBlock& each) { return IsTarget(each.SkillID()); });
    if (item) PointAtItem(pane->CurInfo->SkillID() == item->SkillID(), item->UIBtnIcon, ActionOn(*pane->CurInfo));
  }

  template <class Test>
  bool UsesSkillThat(const AvatarInst& chief, Test test) const {
    return std::ranges::any_of(chief.CurSkillIDs, [&](int id) { return id > 0 && IsTarget(id) && test(id); });
  }
};

// Goal: upgrade a skill to a grade. A daily mission counts the upgrades instead.
class MissionSkillUpgrade : public MissionSkillPaneBase {
  void Created() override {
    MissionSkillPaneBase::Created();
    Listen(AvatarInfo::OnAvatarInstUpgradeSkill, &MissionSkillUpgrade::OnAvatarInstUpgradeSkill);
    Listen(AvatarInfo::OnAvatarInstUpgrade, [this](AvatarInst& avatar) {
      if (&avatar == Chief()) CheckUnlessCanAction();
    });
    Listen(TribeInfo::OnTribeProductsAdd, [this](TribeInst& tribe, int, int nums) {
      if (&tribe == MyTribe && nums > 0) CheckUnlessCanAction();
    });
    Listen(UIHeroSkill::OnUIHeroSkillOpened, &MissionSkillUpgrade::OnUIHeroSkillOpened);
  }

  int Reached() const override {
    int highest = 0;
    if (MyType() == MissionType::Daily || !Chief()) return highest;
    for (const int id : Chief()->MySkillIDs) {
      if (IsTarget(id)) highest = std::max(highest, Chief()->GetSkillGrade(id));
    }
    return highest;
  }

  std::string_view TabWord() const override { return "SkillUpgrade"; }
  const Ref<Button>& ActionOn(const UIHomeSkillBlock& details) const override { return details.UIBtnUpgrade; }

  bool CanImprove(const AvatarInst& chief) const override {
    return UsesSkillThat(chief, [&](int id) {
      const SkillGradeExpData* next = chief.NextSkillGradeExpData(id);
      return next && MyTribe->GetRemainProductStorage(next->ResourceID1) >= next->ResourceNum1;
    });
  }

  void OnAvatarInstUpgradeSkill(AvatarInst& avatar, int skill_id) {
    if (&avatar != Chief() || !IsTarget(skill_id)) return;
    if (MyType() == MissionType::Daily) DoMissionAction(1);
    CheckMissionCanAction();
  }

  // The list of skills has opened. Points at a skill's upgrade button, if the template of the list has such buttons.
  void OnUIHeroSkillOpened(UIHeroSkill& strip, bool opened) {
    if (!opened || !IsGuiding() || !IsOpen()) return;
    const UIHomeSkillBlock* block = strip.AllSkillItemList().Find([this](const UIHomeSkillBlock& each) {
      return TargetID() == 0 ? each.CanUpgrade() : each.SkillID() == TargetID();
    });
    if (block) PointAt(block->UIBtnUpgrade, 0.1f);
  }
};

// Goal: evolve skills. A main mission counts all evolutions since the beginning of the game, any other mission only
// those since it started.
class MissionSkillEvolution : public MissionSkillPaneBase {
  void Created() override {
    MissionSkillPaneBase::Created();
    Listen(AvatarInfo::OnAvatarInstEvolutionSkill, &MissionSkillEvolution::OnAvatarInstEvolutionSkill);
  }

  int Reached() const override { return MyType() == MissionType::Main && Chief() ? EvolutionsSoFar() : 0; }

  std::string_view TabWord() const override { return "SkillEvo"; }
  const Ref<Button>& ActionOn(const UIHomeSkillBlock& details) const override { return details.UIBtnEvolution; }
  bool WaitsForScreen() const override { return false; }

  void OnUIHeroOpened(UIHero& screen) override {
    if (m_cur_step == MStep::WaitUIMain) MissionSkillPaneBase::OnUIHeroOpened(screen);
  }

  bool CanImprove(const AvatarInst& chief) const override {
    return UsesSkillThat(chief, [&](int id) { return chief.CheckSkillEvolutionValidate(id, PayWith::Goods); });
  }

  // How often the chief's skills have evolved. Skills start in class 1, so a skill of class 3 has evolved twice.
  int EvolutionsSoFar() const {
    int count = 0;
    for (const auto& [id, evolutions] : DataBank().SkillEvolutionDB) {
      for (const SkillEvolutionData& each : evolutions) {
        if (Chief()->CheckSkillStudied(each.NextID)) count += std::max(each.NextClasses - 1, 0);
      }
    }
    return count;
  }

  void OnAvatarInstEvolutionSkill(AvatarInst& avatar, int old_id) {
    if (&avatar != Chief()) return;
    if (MyType() != MissionType::Main && IsTarget(old_id)) DoMissionAction(1);
    CheckMissionCanAction();
  }
};

COMPONENT(MissionSkill)
COMPONENT(MissionSkillUpgrade)
COMPONENT(MissionSkillEvolution)
