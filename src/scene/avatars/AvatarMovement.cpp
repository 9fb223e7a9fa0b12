#include <algorithm>

#include "battle/BattleManager.h"
#include "model/tasks/ActionInst.h"
#include "scene/ai/AvatarAIWorker.h"
#include "scene/avatars/Avatar.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

// Where an avatar stands, and how it walks there: straight from each point of its queue to the next.

namespace {

constexpr float CloseEnough = 5;     // to its lane
constexpr float BeforeTheDoor = 30;  // below the foot of a building
constexpr float FarBeyondTheStrip = 2000, LostBeyondTheStrip = 1000;

Vec2 Flat(const Vec3& place) { return {place.x, place.y}; }

}  // namespace

Rect Avatar::MyRect() const {
  constexpr float Below = 500, Height = 1500;  // whatever flies along the strip meets it
  return {Object().Position.x - BodyRect.x / 2, Object().Position.y - Below, BodyRect.x, Height};
}

void Avatar::SetPosition(const Vec3& pos) {
  constexpr float FrontLane = 10;
  const bool is_on_strip = !OnlyForDisp && Object().Parent() == AvatarRoot();
  // In battle it is seen in its lane, also when it has walked up to a door where many meet.
  const float lane = is_on_strip && BattleManager::Instance ? DefaultY : pos.y;
  const float lane_depth = std::min(WorldManager::MaxAvatarZ, (lane - FrontLane) * WorldManager::PosZtoY);
  DrawOffset.y = lane - pos.y;
  SetPositionNoZ(pos.x, pos.y, is_on_strip ? lane_depth : pos.z);
}

void Avatar::SetPositionNoZ(float x, float y, float z) {
  // The parts of a figure differ in depth a little. Those of two in one lane must not lie between each other.
  constexpr int Slots = 32;
  constexpr float FigureDepth = 0.05f;
  m_cur_pos = {x, y, z};
  Object().Position = {x, y, z - static_cast<float>(GameBehaviorID % Slots) * FigureDepth};
  Seat.Moved();
}

// --- the queue ---

void Avatar::MoveToPos(const Vec3& pos, GameBehaviour* target) {
  if (IsDead()) return;
  LeaveCheckedInOtherThan(target);
  MoveTarPosQueue.push_back({pos, target});
  OnAvatarStartMove(*this);
}

void Avatar::MoveToPosContinuous(const Vec3& pos) {
  if (IsDead()) return;
  ForgetWay();
  MoveTarPosQueue.push_back({pos});
  OnAvatarStartMove(*this);
}

void Avatar::ForgetWay() {
  MoveTarPosQueue.clear();
  CurIsWalking = false;
}

void Avatar::CancelWalk(bool to_idle) {
  CurMoveToTarget = nullptr;
  ForgetWay();
  if (to_idle && CurActStateMachine.IsIn(WalkState)) CurActStateMachine.ChangeState(IdleState);
  OnAvatarStopMove(*this);
}

void Avatar::StopWalk(bool arrive_target) {
  const bool arrives = arrive_target && !MoveTarPosQueue.empty();
  GameBehaviour* host = arrives ? MoveTarPosQueue.front().Target.Get() : nullptr;
  if (arrives) MoveTarPosQueue.erase(MoveTarPosQueue.begin());
  if (CurActStateMachine.IsIn(WalkState)) CurActStateMachine.ChangeState(IdleState);
  if (host) DoCheckIn(*host);
  if (arrives && MoveTarPosQueue.empty()) OnAvatarStopMove(*this);
}

// --- walking ---

void Avatar::UpdateWalkActionState(float seconds) {
  if (MoveTarPosQueue.empty()) return CurActStateMachine.ChangeState(IdleState);
  if (!CurIsWalking) {
    CheckWalkFace();
    CurIsWalking = true;
    return;
  }
  const Common* common = Common::Instance.Get();
  UpdateMovement(CurMoveSpeed * CurAnimSpeed() * (common ? common->MoveSpeedRate : 1) * seconds);
}

void Avatar::CheckWalkFace() {
  if (MoveTarPosQueue.empty()) return;
  const float way = MoveTarPosQueue.front().Pos.x - Object().Position.x;
  if (CurFaceToLeft ? way > 0 : way < 0) FaceTo(!CurFaceToLeft);
}

// From wherever it stands now, so that one who was pushed aside walks on from there.
void Avatar::UpdateMovement(float distance) {
  const Vec2 from = Flat(Object().Position), goal = Flat(MoveTarPosQueue.front().Pos);
  if (!CheckCanMove(goal)) return StopWalk(false);
  const float left = (goal - from).Length();
  const bool arrives = left <= std::max(distance, 0.0f);
  const Vec2 to = arrives ? goal : from + (goal - from) * (std::max(distance, 0.0f) / left);

  const WorldManager* world = WorldManager::Instance.Get();
  if (world && (to.x > world->MarginRight() + LostBeyondTheStrip || to.x < world->MarginLeft() - LostBeyondTheStrip)) {
    return RemoveAvatar(false);
  }
  SetPosition({to.x, to.y, 0});
  if (!arrives) return;
  if (MoveTarPosQueue.size() < 2) return StopWalk(true);
  MoveTarPosQueue.erase(MoveTarPosQueue.begin());
  LogAction(ActionType::Movement, 0, MoveTarPosQueue.front().Pos);
  CurIsWalking = false;
}

// Only a hero in battle is held up: by an enemy right in front, and by the ends of the strip.
bool Avatar::CheckCanMove(const Vec2& target) const {
  constexpr float ArmsLength = 50;
  if (!IsHero() || !BattleManager::Instance || (target - Flat(m_cur_pos)).Length() <= 1) return true;
  const Vec3 front = CurEdgeFrontPos();
  if (BattleManager::Instance->FindNearestTarget(*this, true, front, ArmsLength, true)) return false;
  const WorldManager* world = WorldManager::Instance.Get();
  return !world || (target.x > m_cur_pos.x ? front.x < world->MarginRight() : front.x > world->MarginLeft());
}

// --- along the strip ---

void Avatar::ReturnToLane() {
  if (std::abs(m_cur_pos.y - DefaultY) > CloseEnough) MoveToPos({m_cur_pos.x, DefaultY, 0});
}

float Avatar::BeyondTheStrip(float direction) {
  const WorldManager* world = WorldManager::Instance.Get();
  const float end = !world ? 0 : direction > 0 ? world->MarginRight() : world->MarginLeft();
  return end + direction * FarBeyondTheStrip;
}

const Building* Avatar::FindRoadBlock() const {
  const bool attacks_buildings = m_local_data && m_local_data->CheckTargetAvatarTypes(AvatarType::Building);
  if (Team == DefendingTeam || IsHero() || CurLiveStateMachine.IsIn(ThiefState) || !attacks_buildings) return nullptr;
  const Building* first =
      WorldManager::Instance ? WorldManager::Instance->FindFirstBlockBuilding(TargetTeam()) : nullptr;
  return first && first->IsBlockRoad ? first : nullptr;
}

// Where the player has no camp, his enemies hold the place at which his heroes land, and wait for the next.
bool Avatar::IsAfterHeroes() const {
  return Team == DefendingTeam && BattleManager::Instance && WorldManager::Instance &&
         !WorldManager::Instance->HomeList[AttackingTeam];
}

float Avatar::GoalAhead() const {
  constexpr float BeforeTheLanding = 200;
  if (const Building* block = FindRoadBlock()) return block->Object().Position.x;
  if (!IsAfterHeroes()) return BeyondTheStrip(Forward(Team));
  const Avatar* hero = BattleManager::Instance->HeroAvatarList[AttackingTeam].Get();
  const float x = WorldManager::Instance->MarginLeft() + BeforeTheLanding;
  return hero ? std::min(x, hero->CurPos().x) : x;
}

void Avatar::MoveForward() {
  if (IsDead()) return;
  ForgetWay();
  ReturnToLane();
  const float x = GoalAhead();
  if (std::abs(x - m_cur_pos.x) > CloseEnough && CheckCanMove({x, DefaultY})) MoveToPos({x, DefaultY, 0});
}

void Avatar::MoveBackward() {
  if (IsDead()) return;
  ForgetWay();
  ReturnToLane();
  MoveToPos({BeyondTheStrip(-Forward(Team)), DefaultY, 0});
}

void Avatar::ChangeMoveState(bool press, MoveDirection state) {
  if (press) {
    m_cur_press_state |= state;
  } else if ((m_cur_press_state & state) == state) {
    m_cur_press_state &= ~state;
  }
  if (!CurLiveStateMachine.IsIn(NormalState)) return;
  if (CurActStateMachine.IsIn(AutoAttackState)) {
    if (!CurUsingSkillList.empty()) return EndBlowByHand();
    CurActStateMachine.RevertToPrevState();
  }
  if (m_cur_press_state & MoveDirection::Right) {
    MoveForward();
  } else if (m_cur_press_state & MoveDirection::Left) {
    MoveBackward();
  } else {
    CancelWalk(true);
  }
}

// Whoever takes over gets him once the blow that he has begun by himself is done, as after each of his own.
void Avatar::EndBlowByHand() {
  CurActStateMachine.PrevState = &IdleState;
  CurActStateMachine.SetCurState(ManualAttackState);
}

void Avatar::PressMove(bool isPressed, MoveDirection dir) {
  if (IsDead()) return;
  if (!isPressed) {
    // Also the end of an attack must not lead back into the walk.
    if (CurActStateMachine.PrevState == &WalkState) CurActStateMachine.PrevState = &IdleState;
    return CancelWalk(true);
  }
  if (!CurLiveStateMachine.IsIn(NormalState)) return;
  if (dir == MoveDirection::Left) MoveBackward();
  if (dir == MoveDirection::Right) MoveForward();
}

// --- to other objects ---

void Avatar::MoveToTarget(GameBehaviour* target, const Vec3& delta_pos, bool center, bool checkin, bool directly) {
  CancelWalk(true);
  if (!target) return;
  CurMoveToTarget = target;
  Vec3 goal = WorldManager::GetTargetPos(*target, Team) + delta_pos;
  if (center) goal.x += target->BodyRect.x / 2;
  const bool is_in_battle = static_cast<bool>(BattleManager::Instance);
  if (is_in_battle && !directly && std::abs(goal.x - m_cur_pos.x) > CloseEnough) ReturnToLane();
  const auto* building = dynamic_cast<const Building*>(target);
  if (building && !building->IsBlockRoad && !IsHero()) MoveToPos({goal.x, is_in_battle ? DefaultY : m_cur_pos.y, 0});
  if (building && checkin) goal.y -= BeforeTheDoor;
  MoveToPos(goal, checkin ? target : nullptr);
}

void Avatar::MoveToTargetPos(GameBehaviour* target, bool checkin) {
  CancelWalk(true);
  if (target) MoveToPos({WorldManager::GetTargetPos(*target, Team).x, DefaultY, 0}, checkin ? target : nullptr);
}

void Avatar::MoveToTargetImmediatly(GameBehaviour* target, const Vec3& delta_pos, bool in_door, bool checkin) {
  CancelWalk(false);
  LeaveCheckedInOtherThan(target);
  if (!target) return;
  Vec3 place = target->Object().Position + delta_pos + Vec3{target->BodyRect.x / 2, 0, 0};
  const auto* building = dynamic_cast<const Building*>(target);
  if (!in_door) {
    place = {place.x, DefaultY, 0};
  } else if (building && building->MyType == BuildingType::Spawn) {
    place.y -= BeforeTheDoor;
  }
  SetPosition(place);
  if (checkin) DoCheckIn(*target);
}

void Avatar::DoCheckIn(GameBehaviour& target) {
  m_cur_checkin_target = target;
  target.CheckIn(*this);
  if (AvatarAIWorker* worker = HomeManager::Instance ? CurAIWorker() : nullptr) worker->DoCheckIn(target);
}

void Avatar::DoCheckOut(GameBehaviour& target) {
  if (m_cur_checkin_target.Get() != &target) return;
  m_cur_checkin_target = nullptr;
  target.CheckOut(*this);
}

void Avatar::LeaveCheckedInOtherThan(const GameBehaviour* target) {
  GameBehaviour* host = m_cur_checkin_target.Get();
  if (host && host != target) DoCheckOut(*host);
}
