// Lessons for a hero who walks on the field. The count of their rows is a distance.

#include <optional>

#include "battle/BattleManager.h"
#include "missions/MissionBattleBase.h"
#include "scene/avatars/Avatar.h"

class MissionBattleMove : public MissionBattleBase {
 protected:
  void Step(float) override {
    if (!m_is_moving || !m_hero || !IsOpen()) return;
    const float walked = *m_start_dist - m_hero->CurDistToTarget;
    const int total = MyInst->TotalCount();
    if ((IsBack() ? std::abs(walked) : walked) >= static_cast<float>(total)) DoMissionAction(total);
  }

  virtual bool IsBack() const { return false; }

 private:
  void Destroyed() override {
    MissionBattleBase::Destroyed();
    RemoveSwipeHint();
  }

  void UpdateIndicator() override {
    MissionBattleBase::UpdateIndicator();
    if (!m_hero && (m_hero = OwnHero())) {
      Listen(m_hero->OnAvatarStartMove, &MissionBattleMove::OnStartMove);
      Listen(m_hero->OnAvatarStopMove, [this] { m_is_moving = false; });
    }
    const bool is_pointing = PointWithWords(FindButton(IsBack() ? "BtnMoveLeft" : "BtnMoveRight"),
                                            IsBack() ? "WordsTipsMoveBack" : "WordsTipsMove");
    RemoveSwipeHint();
    if (IsBack() && !is_pointing) return;
    m_indicator_move = Common::ShowPointerMove(Common::Instance->UILayer(), IsBack());
  }

  void OnStartMove(Avatar& hero) {
    if (!m_start_dist) m_start_dist = hero.CurDistToTarget;
    m_is_moving = true;
    StopPointing();
    RemoveSwipeHint();
  }

  void RemoveSwipeHint() {
    if (const Ref<SceneObject> hint = std::exchange(m_indicator_move, {})) hint->Destroy();
  }

  Ref<Avatar> m_hero;
  std::optional<float> m_start_dist;
  bool m_is_moving = false;
  Ref<SceneObject> m_indicator_move;
};
COMPONENT(MissionBattleMove)

// Begins when the hero has come near a boss.
class MissionBattleMoveBack : public MissionBattleMove {
  bool IsBack() const override { return true; }
  void StartIndicator(bool, bool) override { m_cur_step = MStep::WaitUIMain; }

  void Step(float seconds) override {
    if (m_cur_step == MStep::PointButton) return MissionBattleMove::Step(seconds);
    if (m_cur_step != MStep::WaitUIMain || !IsBossNear()) return;
    m_cur_step = MStep::PointButton;
    TryToShowDialogAndIndicator();
  }

  static bool IsBossNear() {
    constexpr float Near = 900;
    const Avatar* hero = OwnHero();
    return hero && std::ranges::any_of(BattleManager::Instance->EnermyBossList(), [hero](const LifeRef<Avatar>& boss) {
             return boss && std::abs(boss->CurPos().x - hero->CurPos().x) <= Near;
           });
  }
};
COMPONENT(MissionBattleMoveBack)
