#include "scene/avatars/States.h"

#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "model/tasks/ActionInst.h"
#include "scene/ai/AvatarAIFighter.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/outfit/Horse.h"
#include "world/HomeManager.h"

namespace {

// Right before each attack, the AI looks for a target again.
void AttackByItself(Avatar& avatar) {
  if (avatar.IsAttackDue() && avatar.IsFightingByItself()) {
    avatar.CurAIFighter()->UpdateBattleStatus(avatar.TargetTeam());
  }
  if (avatar.CurActStateMachine.IsIn(AutoAttackState)) avatar.TryAutoAttack(/*only_normal=*/false);
}

// Whether this is a hero in battle who does not fight by himself.
bool IsSteered(const Avatar& avatar) {
  return BattleManager::Instance && avatar.IsHero() && !avatar.OnlyForDisp && !avatar.IsFightingByItself();
}

// Enter function of IdleState: the avatar stands still. A hero that the player steers walks on if a direction is still
// pressed.
void BeginToStand(Avatar& avatar) {
  avatar.CurIdlingTime = 0;
  avatar.CurIsWalking = false;
  avatar.PlayAnimation("Idle");
  if (!BattleManager::Instance) return;
  bool has_nothing_to_do = !avatar.CurTarget;
  if (IsSteered(avatar)) {
    avatar.ObeyPressedKeys();
    has_nothing_to_do = avatar.CurMovePressState() == 0;  // no direction is pressed
  }
  const bool is_enemy_on_left = avatar.Team == DefendingTeam;
  if (has_nothing_to_do) avatar.FaceTo(/*face_left=*/is_enemy_on_left);
}

// Enter function of WalkState: starts the animation. If the player presses a direction, his hero walks there instead of
// along the path.
void BeginToWalk(Avatar& avatar) {
  avatar.CheckWalkFace();
  const bool runs = avatar.CurLiveState() == Avatar::AvatarLiveState::RunAway && avatar.HasAnimationClip("Run");
  avatar.PlayAnimation(runs ? "Run" : "Walk");
  if (IsSteered(avatar)) {
    const bool is_key_pressed = avatar.CurMovePressState() != 0;
    if (is_key_pressed) avatar.ObeyPressedKeys();
  } else if (!avatar.MoveTarPosQueue.empty()) {
    avatar.LogAction(ActionType::Movement, /*target_id=*/0, avatar.MoveTarPosQueue.front().Pos);  // for replays
  }
}

void EndAttack(Avatar& avatar) { avatar.StopCurSkills(/*include_internal=*/false); }

void ChangeLeaderSkills(Avatar& avatar, bool to_rage) {
  FinishSkills(avatar.GetLeaderSkillList(!to_rage));
  UseSkillsOn(avatar, avatar.GetLeaderSkillList(to_rage));
}

}  // namespace

// --- states of CurActStateMachine: what an avatar is doing ---

const State IdleState{
    .Enter = BeginToStand,
    .Execute =
        [](Avatar& avatar, float seconds) {
          if (avatar.CanExcuteActionState()) avatar.CurIdlingTime += seconds;
        },
};
const State WalkState{
    .Enter = BeginToWalk,
    .Execute =
        [](Avatar& avatar, float seconds) {
          if (avatar.CanExcuteActionState()) avatar.UpdateWalkActionState(seconds);
        },
    .Exit = [](Avatar& avatar) { avatar.LogAction(ActionType::StopMove, 1, avatar.CurPos()); },
};

const State AttackState{.Exit = EndAttack};
const State AutoAttackState{
    .Base = &AttackState,
    .Execute =
        [](Avatar& avatar, float) {
          const BattleManager* battle = BattleManager::Instance.Get();
          if ((!battle || battle->IsFighting()) && avatar.CanExcuteActionState()) AttackByItself(avatar);
        },
    .Exit = EndAttack,
};
const State ManualAttackState{
    .Base = &AttackState,
    .Enter =
        [](Avatar& avatar) {
          if (avatar.CurHorse()) avatar.CurHorse()->PlayAnimation("Idle");
          avatar.AppendOutOfControl();
        },
    .Exit =
        [](Avatar& avatar) {
          EndAttack(avatar);
          avatar.ReleaseOutOfControl();
        },
};

const State HardState{.Enter = [](Avatar& avatar) { avatar.PlayAnimation("Hard"); }};
const State HardNoAnimState{
    .Base = &HardState,
    .Enter =
        [](Avatar& avatar) {
          if (!avatar.TempActionName.empty()) avatar.PlayAnimation(avatar.TempActionName, avatar.TempActionFlip);
        },
};

const State WaitingState{.Enter = [](Avatar& avatar) { avatar.PlayAnimation("Idle"); }};
const State CheerState{.Enter = [](Avatar& avatar) { avatar.PlayAnimation("Cheer"); }};
const State WorkProducingState{.Enter = [](Avatar& avatar) { avatar.PlayAnimation("Work"); }};
const State TalkState{.Enter = [](Avatar& avatar) { avatar.PlayAnimation("Talk"); }};
const State DieState{.Enter = [](Avatar& avatar) { avatar.PlayAnimation("Die"); }};
const State SleepingState{
    .Enter = [](Avatar& avatar) { avatar.PlayAnimation("Sleep"); },
    .Execute = [](Avatar& avatar, float seconds) { avatar.CurIdlingTime += seconds; },
};
const State BornState{
    .Enter = [](Avatar& avatar) { avatar.PlayAnimation("Born"); },
    .Execute =
        [](Avatar& avatar, float) {
          if (!avatar.IsAnimationPlaying("Born")) avatar.CurActStateMachine.ChangeState(IdleState);
        },
};

// --- states of CurLiveStateMachine: whether an avatar is normal, hidden, in a rage, dead and so on ---

const State NormalState{};
const State ThiefState{.Base = &NormalState};
const State HiddenState{
    .Base = &ThiefState,
    .Enter = [](Avatar& avatar) { avatar.SetModelVisible(false); },
    .Exit = [](Avatar& avatar) { avatar.SetModelVisible(true); },
};
const State RageState{
    .Base = &NormalState,
    .Enter = [](Avatar& avatar) { ChangeLeaderSkills(avatar, /*to_rage=*/true); },
    .Exit = [](Avatar& avatar) { ChangeLeaderSkills(avatar, /*to_rage=*/false); },
};

const State OutofControlState{};
const State RunAwayState{.Base = &OutofControlState, .Enter = [](Avatar& avatar) { avatar.MoveBackward(); }};

const State DeadState{
    .Enter =
        [](Avatar& avatar) {
          if (HomeManager::Instance || !avatar.MyBuilding) avatar.CurActStateMachine.ChangeState(DieState);
        },
};
