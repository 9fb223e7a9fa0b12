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
  void StartIndicator(bool, bool) override { m_cur_step = MStep::WaitUIMain; }

  void Step(float seconds) override {
    constexpr float Patience = 2;
    Avatar* hero = OwnHero();
    const BattleManager* battle = BattleManager::Instance.Get();
    if (!IsGuiding() || !IsOpen() || !hero || !battle->IsFighting() || battle->AutoBattleHero()) return;
    if (m_cur_step == MStep::WaitUIMain && !IsHisTurn()) return;
    m_cur_step = MStep::PointButton;
    if (m_hero != hero) m_start_x = hero->CurPos().x;
    m_hero = hero;

    const float walked = hero->CurPos().x - m_start_x;
    const int total = MyInst->TotalCount();
    if ((IsBack() ? std::abs(walked) : walked) >= static_cast<float>(total)) return DoMissionAction(total);
    const bool is_walking = !hero->MoveTarPosQueue.empty();
    if (is_walking) StopPointing();
    if (!IsPointing()) RemoveSwipeHint();
    m_still_time = is_walking || IsPointing() ? 0 : m_still_time + seconds;
    if (m_still_time < Patience) return;
    m_still_time = 0;
    TryToShowDialogAndIndicator();
  }

  void Destroyed() override {
    MissionBattleBase::Destroyed();
    RemoveSwipeHint();
  }

  void UpdateIndicator() override {
    MissionBattleBase::UpdateIndicator();
    RemoveSwipeHint();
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
  Ref<SceneObject> m_indicator_move;
};
COMPONENT(MissionBattleMove)

// Begins when the hero has come near a boss.
class MissionBattleMoveBack : public MissionBattleMove {
  bool IsBack() const override { return true; }

  bool IsHisTurn() const override {
    constexpr float Near = 900;
    const Avatar* hero = OwnHero();
    return std::ranges::any_of(BattleManager::Instance->EnermyBossList(), [hero](const LifeRef<Avatar>& boss) {
      return boss && std::abs(boss->CurPos().x - hero->CurPos().x) <= Near;
    });
  }
};
COMPONENT(MissionBattleMoveBack)
