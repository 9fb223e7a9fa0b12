// Lessons about the buttons of a battle: the warrior cards and the chief's skills.

#include "data/rows/CommonData.h"
#include "data/rows/SkillRows.h"
#include "missions/MissionBattleBase.h"
#include "model/base/CommonManager.h"
#include "model/base/Teams.h"
#include "model/tribe/TribeInst.h"
#include "scene/avatars/Avatar.h"
#include "scene/skills/FightSkill.h"
#include "ui/battle/BattleScreen.h"
#include "ui/battle/controls/BtnCreateFighterByFood.h"
#include "ui/battle/controls/BtnCreateSkill.h"

// Teaches how to send out warriors: the guide hand points at a warrior's card when there is enough food for him.
class MissionBattleWarrior : public MissionBattleBase {
  void Created() override {
    MissionBattleBase::Created();
    Listen(Avatar::OnAvatarSpawn, &MissionBattleWarrior::OnAvatarSpawn);
  }

  void StartIndicator(bool, bool) override { m_cur_step = WaitForMoment; }

  // Waits until a card can be used, then points at it.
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
    if (!m_cur_fighter_btn->Enable()) {  // for example, the player has spent the food on another card
      m_cur_step = WaitForMoment;
      return;
    }
    PointWithWords(m_cur_fighter_btn->UIBtnClick.Get(), MyInst->FinishCount == 0 ? "WordsTipsWarrior" : "");
    for (const Ref<BtnCreateFighterByFood>& card : battle->FighterBtnList()) {
      if (card && card->MyInst) card->SetStopWork(false);
    }
  }

  // Counts the player's new warriors during the lesson.
  void OnAvatarSpawn(Avatar& unit) {
    if (!m_is_started || unit.MyAvatarType() != AvatarType::Warrior || unit.OnlyForDisp) return;
    if (unit.Team != AttackingTeam || !IsTarget(unit.ProtoID)) return;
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

// Teaches a skill of the chief: waits until the skill can be cast, and then points the guide hand at the skill's
// button.
class MissionBattleSkill : public MissionBattleBase {
 protected:
  virtual SkillList SkillsToTeach() const {
    const bool are_unlocked = MyTribe->Grade >= CommonManager::MyCommonData().UnlockSkillGrade;
    return are_unlocked ? OwnHero()->CurSkillList() : SkillList();
  }
  virtual bool IsDisabledAtFirst() const { return !OnlyNu; }
  virtual bool HasMomentCome() const { return !OnlyNu || m_cur_skill_btn->CanCastNu(); }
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

  // Finds the button of the skill that the lesson teaches.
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
    if (IsDisabledAtFirst()) {
      m_cur_skill_btn->SetStopWork(true);
      Listen(m_cur_skill_btn->UIBtnClick->OnClick, &MissionBattleSkill::EnableAndCast);
    }
    for (const Ref<FightSkill>& skill : skills) {
      if (skill) Listen(skill->OnTheSkillFinished, &MissionBattleSkill::OnSkillFinished);
    }
  }

  // If the player taps the button before the lesson switches it on, and the skill is ready, casts the skill.
  void EnableAndCast() {
    if (!m_cur_skill_btn->StopWork() || !m_cur_skill_btn->Enable()) return;
    m_cur_skill_btn->SetStopWork(false);
    m_cur_skill_btn->OnClickAction();
  }

  void Destroyed() override {
    MissionBattleBase::Destroyed();
    if (m_cur_skill_btn) m_cur_skill_btn->SetStopWork(false);
  }

  // Waits until the skill can be cast, then starts the lesson.
  void Step(float seconds) override {
    constexpr float ShortestWait = 0.5f;
    if (!IsGuiding()) return EnableAfterLongWait(seconds);
    if (!m_cur_skill_btn) GuideIfPossible();  // a dead hero's button has disappeared, and the next hero has a new one
    if (m_cur_step != WaitForMoment || !m_cur_skill_btn) return;
    m_time_of_guidance += seconds;
    if (m_time_of_guidance < ShortestWait) return;
    if (!OwnHero() || !m_cur_skill_btn->Enable() || m_cur_skill_btn->IsCooling() || !HasMomentCome()) return;
    m_cur_step = MStep::WaitToAchieve;
    TryToShowDialogAndIndicator();
  }

  // If the skill has been ready for LongestWait and its lesson has not started, switches the skill's button on.
  void EnableAfterLongWait(float seconds) {
    constexpr float LongestWait = 25;
    const bool waits_for_lesson = m_cur_skill_btn && m_cur_skill_btn->StopWork() && m_cur_skill_btn->Enable();
    if (!waits_for_lesson || !BattleManager::Instance->IsFighting()) return;
    m_time_without_lesson += seconds;
    if (m_time_without_lesson >= LongestWait) m_cur_skill_btn->SetStopWork(false);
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

  bool OnlyNu = false;  // true for lessons about the hero's rage (Nu): the skill's button works from the start
  Ref<BtnCreateSkill> m_cur_skill_btn;
  float m_time_of_guidance = 0;     // seconds that the lesson has waited for the right moment
  float m_time_without_lesson = 0;  // seconds for which the skill has been ready without the lesson

  FIELDS(MissionBattleSkill, OnlyNu)
};
COMPONENT(MissionBattleSkill)

// Teaches the chief's normal attack when an enemy is near.
class MissionBattleStrike : public MissionBattleSkill {
  SkillList SkillsToTeach() const override { return {OwnHero()->CurNormalSkill()}; }
  bool IsDisabledAtFirst() const override { return false; }
  bool HasMomentCome() const override {
    constexpr float Near = 300;
    const BattleManager& battle = *BattleManager::Instance;
    return !battle.AutoBattleHero() && battle.FindNearestTarget(*OwnHero(), true, OwnHero()->CurPos(), Near, true);
  }
  const char* Words() const override { return "WordsTipsStrike"; }
};
COMPONENT(MissionBattleStrike)
