// Lessons about walking, for battles in which the player moves his hero on the field. The TotalCount of such a lesson
// is the distance that the hero has to walk.

#include "battle/BattleManager.h"
#include "missions/MissionBattleBase.h"
#include "model/base/Teams.h"
#include "scene/avatars/Avatar.h"

// Teaches the player to walk forward. The guide hand appears only after the hero has stood still for a while, because a
// player who already walks needs no lesson.
class MissionBattleMove : public MissionBattleBase {
 protected:
  virtual bool IsBack() const { return false; }
  virtual bool HasMomentCome() const { return true; }

 private:
  void StartIndicator(bool, bool) override { m_cur_step = WaitForMoment; }

  // Checks whether the hero has walked far enough. If he stands still for too long, shows the guide hand.
  void Step(float seconds) override {
    Avatar* hero = OwnHero();
    const BattleManager* battle = BattleManager::Instance.Get();
    if (!IsGuiding() || !IsOpen() || !hero || !battle->IsFighting()) return;
    if (battle->AutoBattleHero()) {  // on automatic, the hero walks without the player
      StopPointing();
      return RemoveSwipeHint();
    }
    if (m_cur_step == WaitForMoment && !HasMomentCome()) return;
    m_cur_step = MStep::PointButton;
    if (HasWalkedFarEnough(*hero)) return DoMissionAction(MyInst->TotalCount());
    PointAfterRest(*hero, seconds);
  }

  // Whether the hero has walked the distance that the lesson asks for. If another hero replaces him, the distance is
  // measured anew.
  bool HasWalkedFarEnough(Avatar& hero) {
    if (m_hero.Get() != &hero) m_start_x = hero.CurPos().x;
    m_hero = hero;
    const float walked = hero.CurPos().x - m_start_x;
    return (IsBack() ? std::abs(walked) : walked) >= static_cast<float>(MyInst->TotalCount());
  }

  // Shows the guide hand when the hero has stood still for a while, and hides it when he walks or fights.
  void PointAfterRest(const Avatar& hero, float seconds) {
    constexpr float LongestRest = 2;  // seconds
    const bool is_acting = !hero.MoveTarPosQueue.empty() || !hero.CurUsingSkillList.empty();
    const bool was_stopped = m_is_stopped_by_enemy;
    m_is_stopped_by_enemy = IsEnemyInTheWay(hero);
    const bool needs_other_button = m_is_stopped_by_enemy != was_stopped;
    if (is_acting || needs_other_button) StopPointing();
    if (!IsPointing()) RemoveSwipeHint();
    m_rest_time = is_acting || IsPointing() ? 0 : m_rest_time + seconds;
    if (m_rest_time < LongestRest) return;
    m_rest_time = 0;
    TryToShowDialogAndIndicator();
  }

  // Whether an enemy is within the hero's reach. The hero cannot walk past an enemy, so the player then needs the
  // attack button, not the buttons for walking.
  bool IsEnemyInTheWay(const Avatar& hero) const {
    const float direction = IsBack() ? -1 : 1;
    return BattleManager::Instance->TotalAvatarList[DefendingTeam].First([&](const Avatar& enemy) {
      return (enemy.CurPos().x - hero.CurPos().x) * direction >= 0 && BattleManager::IsTargetValid(hero, enemy) &&
             enemy.FarFromHere(hero.CurEdgeFrontPos()) <= hero.ShootDistance;
    });
  }

  void Destroyed() override {
    MissionBattleBase::Destroyed();
    RemoveSwipeHint();
  }

  // If an enemy is in the way, points at the attack button. Otherwise points at the button for walking, and an arrow
  // shows the direction.
  void UpdateIndicator() override {
    MissionBattleBase::UpdateIndicator();
    RemoveSwipeHint();
    if (m_is_stopped_by_enemy) {
      PointWithWords(FindButton("SkillRootNormal"), "WordsTipsStrike");
      return;
    }
    const bool is_pointing = PointWithWords(FindButton(IsBack() ? "BtnMoveLeft" : "BtnMoveRight"),
                                            IsBack() ? "WordsTipsMoveBack" : "WordsTipsMove");
    if (is_pointing) m_indicator_move = Common::ShowPointerMove(Common::Instance->UILayer(), IsBack());
  }

  void RemoveSwipeHint() {
    if (const Ref<SceneObject> hint = std::exchange(m_indicator_move, {})) hint->Destroy();
  }

  Ref<Avatar> m_hero;     // the hero whose distance from m_start_x is measured
  float m_start_x = 0;    // where m_hero stood when the measurement began
  float m_rest_time = 0;  // seconds for which the hero has stood still while no guide hand was shown
  bool m_is_stopped_by_enemy = false;
  Ref<SceneObject> m_indicator_move;
};
COMPONENT(MissionBattleMove)

// Teaches the player to walk back, as soon as the hero has come near an enemy boss.
class MissionBattleMoveBack : public MissionBattleMove {
  bool IsBack() const override { return true; }

  bool HasMomentCome() const override {
    constexpr float Near = 900;
    const Avatar* hero = OwnHero();
    return std::ranges::any_of(BattleManager::Instance->EnermyBossList(), [hero](const PooledRef<Avatar>& boss) {
      return boss && std::abs(boss->CurPos().x - hero->CurPos().x) <= Near;
    });
  }
};
COMPONENT(MissionBattleMoveBack)
