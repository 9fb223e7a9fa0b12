// Lessons for a hero who walks on the field. The count of their rows is a distance.

#include "battle/BattleManager.h"
#include "missions/MissionBattleBase.h"
#include "scene/avatars/Avatar.h"

// The hand comes only to who stands still, so nobody is taught what he does by himself.
class MissionBattleMove : public MissionBattleBase {
 protected:
  virtual bool IsBack() const { return false; }
  virtual bool IsHisTurn() const { return true; }

 private:
  void StartIndicator(bool, bool) override { m_cur_step = WaitForMoment; }

  void Step(float seconds) override {
    constexpr float Patience = 2;
    Avatar* hero = OwnHero();
    const BattleManager* battle = BattleManager::Instance.Get();
    if (!IsGuiding() || !IsOpen() || !hero || !battle->IsFighting()) return;
    if (battle->AutoBattleHero()) {  // he walks by himself
      StopPointing();
      return RemoveSwipeHint();
    }
    if (m_cur_step == WaitForMoment && !IsHisTurn()) return;
    m_cur_step = MStep::PointButton;
    if (m_hero != hero) m_start_x = hero->CurPos().x;
    m_hero = hero;

    const float walked = hero->CurPos().x - m_start_x;
    const int total = MyInst->TotalCount();
    if ((IsBack() ? std::abs(walked) : walked) >= static_cast<float>(total)) return DoMissionAction(total);
    const bool is_acting = !hero->MoveTarPosQueue.empty() || !hero->CurUsingSkillList.empty();
    const bool is_held_up = IsHeldUp(*hero);
    if (std::exchange(m_is_held_up, is_held_up) != is_held_up || is_acting) StopPointing();
    if (!IsPointing()) RemoveSwipeHint();
    m_still_time = is_acting || IsPointing() ? 0 : m_still_time + seconds;
    if (m_still_time < Patience) return;
    m_still_time = 0;
    TryToShowDialogAndIndicator();
  }

  // By one who fights him on his way. No pad helps him then, but his axe.
  bool IsHeldUp(const Avatar& hero) const {
    const float way = IsBack() ? -1 : 1;
    return BattleManager::Instance->TotalAvatarList[1].First([&](const Avatar& enemy) {
      return (enemy.CurPos().x - hero.CurPos().x) * way >= 0 && BattleManager::IsTargetValid(hero, enemy) &&
             enemy.FarFromHere(hero.CurEdgeFrontPos()) <= hero.ShootDistance;
    });
  }

  void Destroyed() override {
    MissionBattleBase::Destroyed();
    RemoveSwipeHint();
  }

  void UpdateIndicator() override {
    MissionBattleBase::UpdateIndicator();
    RemoveSwipeHint();
    if (m_is_held_up) return void(PointWithWords(FindButton("SkillRootNormal"), "WordsTipsStrike"));
    const bool is_pointing = PointWithWords(FindButton(IsBack() ? "BtnMoveLeft" : "BtnMoveRight"),
                                            IsBack() ? "WordsTipsMoveBack" : "WordsTipsMove");
    if (is_pointing) m_indicator_move = Common::ShowPointerMove(Common::Instance->UILayer(), IsBack());
  }

  void RemoveSwipeHint() {
    if (const Ref<SceneObject> hint = std::exchange(m_indicator_move, {})) hint->Destroy();
  }

  Ref<Avatar> m_hero;
  float m_start_x = 0;
  float m_still_time = 0;
  bool m_is_held_up = false;
  Ref<SceneObject> m_indicator_move;
};
COMPONENT(MissionBattleMove)

// Begins when the hero has come near a boss.
class MissionBattleMoveBack : public MissionBattleMove {
  bool IsBack() const override { return true; }

  bool IsHisTurn() const override {
    constexpr float Near = 900;
    const Avatar* hero = OwnHero();
    return std::ranges::any_of(BattleManager::Instance->EnermyBossList(), [hero](const PooledRef<Avatar>& boss) {
      return boss && std::abs(boss->CurPos().x - hero->CurPos().x) <= Near;
    });
  }
};
COMPONENT(MissionBattleMoveBack)
