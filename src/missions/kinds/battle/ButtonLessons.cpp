// Lessons about the buttons that a battle is played with.

#include "data/rows/CommonData.h"
#include "data/rows/SkillRows.h"
#include "missions/MissionBattleBase.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "scene/avatars/Avatar.h"
#include "scene/skills/FightSkill.h"
#include "ui/battle/BattleScreen.h"
#include "ui/battle/controls/BtnCreateFighterByFood.h"
#include "ui/battle/controls/BtnCreateSkill.h"

// Points at a card as soon as there is food for it. A card is played only once, so the hand goes on to the next until
// enough warriors are out. The words come with the first.
class MissionBattleWarrior : public MissionBattleBase {
  void Created() override {
    MissionBattleBase::Created();
    Listen(Avatar::OnAvatarSpawn, &MissionBattleWarrior::OnAvatarSpawn);
  }

  void StartIndicator(bool, bool) override { m_cur_step = WaitForMoment; }

  void Step(float) override {
    const BattleScreen* battle = BattleScreen::Get();
    if (!IsGuiding() || !battle || !battle->IsFighting()) return;
    if (!m_cur_fighter_btn) {
      m_cur_fighter_btn = LastCard(*battle);
      m_cur_step = WaitForMoment;
    }
    if (m_cur_step != WaitForMoment || !m_cur_fighter_btn || !m_cur_fighter_btn->Enable()) return;
    m_is_started = true;
    m_cur_step = MStep::PointButton;
    TryToShowDialogAndIndicator();
  }

  BtnCreateFighterByFood* LastCard(const BattleScreen& battle) const {
    for (const Ref<BtnCreateFighterByFood>& card : battle.FighterBtnList() | std::views::reverse) {
      if (card && card->MyInst && IsTarget(card->MyInst->ProtoID)) return card.Get();
    }
    return nullptr;
  }

  void UpdateIndicator() override {
    MissionBattleBase::UpdateIndicator();
    const BattleScreen* battle = BattleScreen::Get();
    if (!IsOpen() || !m_cur_fighter_btn || !battle || battle->AutoBattleWarrior()) return;
    if (!m_cur_fighter_btn->Enable()) {  // the food has gone to another card meanwhile
      m_cur_step = WaitForMoment;
      return;
    }
    PointWithWords(m_cur_fighter_btn->UIBtnClick.Get(), MyInst->FinishCount == 0 ? "WordsTipsWarrior" : "");
    for (const Ref<BtnCreateFighterByFood>& card : battle->FighterBtnList()) {
      if (card && card->MyInst) card->SetStopWork(false);
    }
  }

  void OnAvatarSpawn(Avatar& unit) {
    if (!m_is_started || unit.MyAvatarType() != AvatarType::Warrior || unit.OnlyForDisp) return;
    if (unit.Team != 0 || !IsTarget(unit.ProtoID)) return;
    Common::CloseWordsTips();
    DoMissionAction(1);
    if (!m_cur_fighter_btn || m_cur_fighter_btn->Enable()) return;
    StopPointing();
    m_cur_fighter_btn = nullptr;
  }

  Ref<BtnCreateFighterByFood> m_cur_fighter_btn;
  bool m_is_started = false;
};
COMPONENT(MissionBattleWarrior)

// Keeps a skill's button dark until its turn has come, and then points at it.
class MissionBattleSkill : public MissionBattleBase {
 protected:
  virtual SkillList SkillsToTeach() const {
    const bool are_unlocked = MyTribe->Grade >= CommonManager::MyCommonData().UnlockSkillGrade;
    return are_unlocked ? OwnHero()->CurSkillList() : SkillList();
  }
  virtual bool IsKeptDark() const { return !OnlyNu; }
  virtual bool IsItsTurn() const { return !OnlyNu || m_cur_skill_btn->CanCastNu(); }
  virtual const char* Words() const { return "WordsTipsSkill"; }

 private:
  void Created() override {
    MissionBattleBase::Created();
    Listen(BattleManager::OnBattleStart, &MissionBattleSkill::ChooseButton);
  }

  void StartIndicator(bool, bool) override {
    m_cur_step = WaitForMoment;
    ChooseButton();
  }

  void ChooseButton() {
    const BattleScreen* battle = BattleScreen::Get();
    if (m_cur_skill_btn || !battle || !OwnHero()) return;
    const SkillList skills = SkillsToTeach();
    const auto& buttons = battle->SkillBtnList();
    const auto found = std::ranges::find_if(buttons, [&](const Ref<BtnCreateSkill>& each) {
      return each && std::ranges::count(skills, each->MySkill(), &Ref<FightSkill>::Get) > 0 && IsTarget(each->ID);
    });
    if (found == buttons.end()) return;
    m_cur_skill_btn = *found;
    if (IsKeptDark()) {
      m_cur_skill_btn->SetStopWork(true);
      Listen(m_cur_skill_btn->UIBtnClick->OnClick, &MissionBattleSkill::GiveToWhoAsks);
    }
    for (const Ref<FightSkill>& skill : skills) {
      if (skill) Listen(skill->OnTheSkillFinished, &MissionBattleSkill::OnSkillFinished);
    }
  }

  // Nobody is taught what he does by himself.
  void GiveToWhoAsks() {
    if (!m_cur_skill_btn->StopWork() || !m_cur_skill_btn->Enable()) return;
    m_cur_skill_btn->SetStopWork(false);
    m_cur_skill_btn->OnClickAction();
  }

  void Destroyed() override {
    MissionBattleBase::Destroyed();
    if (m_cur_skill_btn) m_cur_skill_btn->SetStopWork(false);
  }

  void Step(float seconds) override {
    constexpr float Breath = 0.5f;
    if (!IsGuiding()) return StepInTheDark(seconds);
    if (!m_cur_skill_btn) StartIndicator(false, false);  // another hero has another button
    if (m_cur_step != WaitForMoment || !m_cur_skill_btn || (m_tick_time += seconds) < Breath) return;
    if (!OwnHero() || !m_cur_skill_btn->Enable() || m_cur_skill_btn->IsCooling() || !IsItsTurn()) return;
    m_cur_step = MStep::WaitToAchieve;
    TryToShowDialogAndIndicator();
  }

  // Its turn may never come, as where few warriors are sent.
  void StepInTheDark(float seconds) {
    constexpr float LongestWait = 25;
    const bool is_kept_back = m_cur_skill_btn && m_cur_skill_btn->StopWork() && m_cur_skill_btn->Enable();
    if (!is_kept_back || !BattleManager::Instance->IsFighting()) return;
    if ((m_time_in_the_dark += seconds) >= LongestWait) m_cur_skill_btn->SetStopWork(false);
  }

  void UpdateIndicator() override {
    if (m_cur_skill_btn && IsOpen()) {
      m_cur_skill_btn->SetStopWork(false);
      PointWithWords(m_cur_skill_btn->UIBtnClick.Get(), Words());
      ListenOnce(m_cur_skill_btn->OnBtnClicked, [] { Common::CloseWordsTips(); });
    }
    MissionBattleBase::UpdateIndicator();
  }

  void OnSkillFinished(FightSkill& skill) {
    if (IsTarget(skill.SkillID)) DoMissionAction(1);
  }

  bool OnlyNu = false;  // it is about the skill of his rage
  Ref<BtnCreateSkill> m_cur_skill_btn;
  float m_tick_time = 0;
  float m_time_in_the_dark = 0;  // although it was ready

  FIELDS(MissionBattleSkill, OnlyNu)
};
COMPONENT(MissionBattleSkill)

// The hero's blow is never kept from him, and is taught when an enemy is near.
class MissionBattleStrike : public MissionBattleSkill {
  SkillList SkillsToTeach() const override { return {OwnHero()->CurNormalSkill()}; }
  bool IsKeptDark() const override { return false; }
  bool IsItsTurn() const override {
    constexpr float Near = 300;
    const BattleManager& battle = *BattleManager::Instance;
    return !battle.AutoBattleHero() && battle.FindNearestTarget(*OwnHero(), true, OwnHero()->CurPos(), Near, true);
  }
  const char* Words() const override { return "WordsTipsStrike"; }
};
COMPONENT(MissionBattleStrike)
