#include <algorithm>

#include "battle/BattleManager.h"
#include "model/tasks/ActionInst.h"
#include "scene/ai/AvatarAIWorker.h"
#include "scene/avatars/Avatar.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

// The position of an avatar, and its walk: straight from each point of MoveTarPosQueue to the next.

namespace {

constexpr float CloseEnough = 5;  // in the checks below, a distance up to this one counts as 0
// An avatar that walks to a building (MoveToTarget) stops this far below the building's lower edge.
constexpr float BelowBuilding = 30;
// An avatar that marches without a nearer goal walks towards a point this far beyond the end of the strip of land.
constexpr float MarchBeyondEnd = 2000;
// An avatar that walks this far beyond the left or right edge of the world is removed.
constexpr float RemovalBeyondEnd = 1000;

Vec2 Flat(const Vec3& place) { return {place.x, place.y}; }

bool IsFarOutsideWorld(float x) {
  const WorldManager* world = WorldManager::Instance.Get();
  return world && (x > world->MarginRight() + RemovalBeyondEnd || x < world->MarginLeft() - RemovalBeyondEnd);
}

// Returns the z coordinate of an avatar at this height on the screen: higher means farther away, up to MaxAvatarZ.
float DepthAt(float height) {
  constexpr float FrontHeight = 10;  // the height at which z is 0
  // PosZtoY is how much z grows with each unit of height.
  return std::min(WorldManager::MaxAvatarZ, (height - FrontHeight) * WorldManager::PosZtoY);
}

}  // namespace

Rect Avatar::MyRect() const {
  constexpr float Below = 500, Height = 1500;  // very high, so that projectiles hit it at any height
  return {Object().Position.x - BodyRect.x / 2, Object().Position.y - Below, BodyRect.x, Height};
}

// Moves the avatar to this position. In battle, its picture is drawn at the height DefaultY instead of pos.y.
void Avatar::SetPosition(const Vec3& pos) {
  const bool is_in_world = !OnlyForDisp && Object().Parent() == AvatarRoot();
  const float drawn_y = is_in_world && BattleManager::Instance ? DefaultY : pos.y;
  const float depth = DepthAt(drawn_y);
  DrawOffset.y = drawn_y - pos.y;
  SetPositionNoZ(pos.x, pos.y, is_in_world ? depth : pos.z);
}

// Moves the avatar to this position. NoZ means that the function computes no z, but uses the given one.
void Avatar::SetPositionNoZ(float x, float y, float z) {
  // Figures in one lane get slightly different depths. Otherwise, parts of one figure could be drawn between those of
  // another.
  constexpr int Slots = 32;
  constexpr float FigureDepth = 0.05f;
  m_cur_pos = {x, y, z};
  Object().Position = {x, y, z - static_cast<float>(GameBehaviorID % Slots) * FigureDepth};
  Seat.Moved();
}

// --- the path ---

void Avatar::MoveToPos(const Vec3& pos, GameBehaviour* target) {
  if (IsDead()) return;
  CheckOutUnlessAt(target);
  MoveTarPosQueue.push_back({pos, target});
  OnAvatarStartMove(*this);
}

void Avatar::MoveToPosContinuous(const Vec3& pos) {
  if (IsDead()) return;
  ClearPath();
  MoveTarPosQueue.push_back({pos});
  OnAvatarStartMove(*this);
}

void Avatar::ClearPath() {
  MoveTarPosQueue.clear();
  CurIsWalking = false;
}

void Avatar::CancelWalk(bool to_idle) {
  CurMoveToTarget = nullptr;
  ClearPath();
  if (to_idle && CurActStateMachine.IsIn(WalkState)) CurActStateMachine.ChangeState(IdleState);
  OnAvatarStopMove(*this);
}

// Stops, but keeps the path. With arrive_target, the next point of the path counts as reached.
void Avatar::StopWalk(bool arrive_target) {
  const bool arrives = arrive_target && !MoveTarPosQueue.empty();
  GameBehaviour* destination = arrives ? MoveTarPosQueue.front().Target.Get() : nullptr;
  if (arrives) MoveTarPosQueue.erase(MoveTarPosQueue.begin());
  if (CurActStateMachine.IsIn(WalkState)) CurActStateMachine.ChangeState(IdleState);
  if (destination) DoCheckIn(*destination);
  if (arrives && MoveTarPosQueue.empty()) OnAvatarStopMove(*this);
}

// --- walking ---

// Called in each frame while the avatar walks. Before it walks to a point of its path, it turns towards that point,
// which takes one frame.
void Avatar::UpdateWalkActionState(float seconds) {
  const bool has_arrived = MoveTarPosQueue.empty();
  if (has_arrived) return CurActStateMachine.ChangeState(IdleState);
  if (!CurIsWalking) {
    CheckWalkFace();  // turns the avatar
    CurIsWalking = true;
    return;
  }
  const Common* common = Common::Instance.Get();
  const float common_rate = common ? common->MoveSpeedRate : 1;
  WalkBy(CurMoveSpeed * CurAnimSpeed() * common_rate * seconds);
}

// Turns the avatar towards the next point of its path.
void Avatar::CheckWalkFace() {
  if (MoveTarPosQueue.empty()) return;
  const float distance = MoveTarPosQueue.front().Pos.x - Object().Position.x;
  const bool looks_away = CurFaceToLeft ? distance > 0 : distance < 0;
  if (looks_away) FaceTo(!CurFaceToLeft);
}

// Walks the given distance towards the next point of the path. The direction is computed in each step, because a buff
// may have pushed the avatar back.
void Avatar::WalkBy(float distance) {
  const Vec2 from = Flat(Object().Position), goal = Flat(MoveTarPosQueue.front().Pos);
  if (!CheckCanMove(goal)) return StopWalk(/*arrive_target=*/false);
  const float step = std::max(distance, 0.0f);  // buffs can reduce the speed below 0
  const float distance_left = (goal - from).Length();
  const bool arrives = distance_left <= step;
  const Vec2 to = arrives ? goal : from + (goal - from) * (step / distance_left);
  if (IsFarOutsideWorld(to.x)) return RemoveAvatar(/*delay_remove=*/false);
  SetPosition({to.x, to.y, 0});
  if (arrives) ContinuePath();
}

// The avatar has reached a point of its path. Continues to the next one, or stops if this was the last.
void Avatar::ContinuePath() {
  const bool was_last_point = MoveTarPosQueue.size() < 2;
  if (was_last_point) return StopWalk(/*arrive_target=*/true);
  MoveTarPosQueue.erase(MoveTarPosQueue.begin());
  LogAction(ActionType::Movement, /*target_id=*/0, MoveTarPosQueue.front().Pos);
  CurIsWalking = false;  // the avatar has to turn first
}

// Whether the way to the target is free. Only heroes in battle can be stopped, for example by an enemy right in front
// of them.
bool Avatar::CheckCanMove(const Vec2& target) const {
  constexpr float MinDistanceToEnemy = 50;
  const BattleManager* battle = BattleManager::Instance.Get();
  if (!IsHero() || !battle) return true;
  const bool is_at_target = (target - Flat(m_cur_pos)).Length() <= 1;
  if (is_at_target) return true;  // the hero has arrived, so nothing can block his way any more
  const Vec3 front_of_body = CurEdgeFrontPos();
  const bool is_enemy_in_the_way = battle->FindNearestTarget(*this, /*only_front=*/true, front_of_body,
                                                             MinDistanceToEnemy, /*include_building=*/true);
  if (is_enemy_in_the_way) return false;
  const WorldManager* world = WorldManager::Instance.Get();
  if (!world) return true;
  const bool walks_right = target.x > m_cur_pos.x;
  return walks_right ? front_of_body.x < world->MarginRight() : front_of_body.x > world->MarginLeft();
}

// --- along the strip ---

// Lets an avatar that has left its lane walk back to it. The lane is at the height DefaultY.
void Avatar::ReturnToLane() {
  if (std::abs(m_cur_pos.y - DefaultY) > CloseEnough) MoveToPos({m_cur_pos.x, DefaultY, 0});
}

// Returns an x coordinate far beyond the end of the strip of land: beyond the right end if `direction` is 1, or beyond
// the left end if it is -1.
float Avatar::BeyondStripEnd(float direction) {
  const WorldManager* world = WorldManager::Instance.Get();
  float end = 0;
  if (world) end = direction > 0 ? world->MarginRight() : world->MarginLeft();
  return end + direction * MarchBeyondEnd;
}

// Returns the enemy building to which this avatar marches, or null if it does not march to a building.
const Building* Avatar::FindRoadBlock() const {
  const bool attacks_buildings = m_local_data && m_local_data->CheckTargetAvatarTypes(AvatarType::Building);
  if (Team == DefendingTeam || IsHero() || CurLiveStateMachine.IsIn(ThiefState) || !attacks_buildings) return nullptr;
  const Building* first =
      WorldManager::Instance ? WorldManager::Instance->FindFirstBlockBuilding(TargetTeam()) : nullptr;
  return first && first->IsBlockRoad ? first : nullptr;
}

// Whether the avatar guards the place where enemy heroes arrive. Defenders do this in battles where the attackers have
// no home.
bool Avatar::IsGuardingLanding() const {
  return Team == DefendingTeam && BattleManager::Instance && WorldManager::Instance &&
         !WorldManager::Instance->HomeList[AttackingTeam];
}

// Returns the x coordinate to which the avatar marches.
float Avatar::GoalX() const {
  constexpr float DistanceToLanding = 200;
  if (const Building* block = FindRoadBlock()) return block->Object().Position.x;
  if (!IsGuardingLanding()) return BeyondStripEnd(Forward(Team));
  const Avatar* hero = BattleManager::Instance->HeroAvatarList[AttackingTeam].Get();
  const float landing_x = WorldManager::Instance->MarginLeft() + DistanceToLanding;
  // The avatar marches to the place where enemy heroes land, or to a hero who stands farther to the left.
  return hero ? std::min(landing_x, hero->CurPos().x) : landing_x;
}

// Marches towards the enemy. An avatar that has left its lane walks back to the lane first.
void Avatar::MoveForward() {
  if (IsDead()) return;
  ClearPath();
  ReturnToLane();
  const float x = GoalX();
  if (std::abs(x - m_cur_pos.x) > CloseEnough && CheckCanMove({x, DefaultY})) MoveToPos({x, DefaultY, 0});
}

// Marches away from the enemy. An avatar that has left its lane walks back to the lane first.
void Avatar::MoveBackward() {
  if (IsDead()) return;
  ClearPath();
  ReturnToLane();
  MoveToPos({BeyondStripEnd(-Forward(Team)), DefaultY, 0});
}

// Remembers that the player has pressed or released a direction, and lets the hero obey.
void Avatar::ChangeMoveState(bool press, MoveDirection direction) {
  if (press) {
    m_pressed_directions |= direction;
  } else {
    m_pressed_directions &= ~direction;
  }
  ObeyPressedKeys();
}

// Lets the hero walk in the direction that the player presses now, or stand if none is pressed. Does nothing while the
// hero cannot obey, for example because he is stunned.
void Avatar::ObeyPressedKeys() {
  const bool can_obey = CurLiveStateMachine.IsIn(NormalState);
  if (!can_obey) return;
  if (CurActStateMachine.IsIn(AutoAttackState)) {
    const bool is_striking = !CurUsingSkillList.empty();
    if (is_striking) return LetAttackFinish();
    CurActStateMachine.RevertToPrevState();
  }
  if (m_pressed_directions & MoveDirection::Right) {
    MoveForward();
  } else if (m_pressed_directions & MoveDirection::Left) {
    MoveBackward();
  } else {
    CancelWalk(/*to_idle=*/true);
  }
}

// The player has taken over a hero in the middle of an automatic attack. The attack continues as if the player had
// started it, and afterwards the hero obeys the player.
void Avatar::LetAttackFinish() {
  CurActStateMachine.PrevState = &IdleState;
  CurActStateMachine.SetCurState(ManualAttackState);
}

// The player has pressed or released a button that moves the hero.
void Avatar::PressMove(bool isPressed, MoveDirection dir) {
  if (IsDead()) return;
  if (!isPressed) {
    // When an attack ends, the hero returns to PrevState. He must not walk on then, because the player has released the
    // button that moves him.
    if (CurActStateMachine.PrevState == &WalkState) CurActStateMachine.PrevState = &IdleState;
    return CancelWalk(/*to_idle=*/true);
  }
  const bool can_obey = CurLiveStateMachine.IsIn(NormalState);  // false while the hero is stunned, for example
  if (!can_obey) return;
  // The player's hero attacks from left to right, so his way back is to the left.
  if (dir == MoveDirection::Left) MoveBackward();
  if (dir == MoveDirection::Right) MoveForward();
}

// --- to other objects ---

// Walks to the object. When the avatar arrives there, DoCheckIn is called: the avatar may then begin to work or to
// attack, for example.
void Avatar::MoveToTarget(GameBehaviour* target, const Approach& approach) {
  CancelWalk(/*to_idle=*/true);
  if (!target) return;
  CurMoveToTarget = target;
  Vec3 goal = WorldManager::GetTargetPos(*target, Team);
  if (approach.ToMiddle) goal.x += target->BodyRect.x / 2;
  const bool is_in_battle = static_cast<bool>(BattleManager::Instance);
  const bool is_far = std::abs(goal.x - m_cur_pos.x) > CloseEnough;
  // Builds the path: ReturnToLane and MoveToPos append points to it.
  if (is_in_battle && is_far && !approach.Directly) ReturnToLane();

  if (const auto* building = dynamic_cast<const Building*>(target)) {
    const bool is_beside_road = !building->IsBlockRoad;
    const float lane_y = is_in_battle ? DefaultY : m_cur_pos.y;
    // Avatars stay in their lane until they are in front of a building beside the road. Only heroes go straight to it.
    if (is_beside_road && !IsHero()) MoveToPos({goal.x, lane_y, 0});
    goal.y -= BelowBuilding;  // a place in front of the building
  }
  MoveToPos(goal, target);
}

// Walks to the point of the avatar's lane that is next to the target. If `checkin` is set, DoCheckIn is called when the
// avatar arrives there.
void Avatar::MoveToTargetPos(GameBehaviour* target, bool checkin) {
  CancelWalk(/*to_idle=*/true);
  if (target) MoveToPos({WorldManager::GetTargetPos(*target, Team).x, DefaultY, 0}, checkin ? target : nullptr);
}

// Puts the avatar at the target at once, without a walk, and reports its arrival (DoCheckIn).
void Avatar::MoveToTargetImmediatly(GameBehaviour& target, const Vec3& delta_pos) {
  CancelWalk(/*to_idle=*/false);
  CheckOutUnlessAt(&target);
  Vec3 place = target.Object().Position + delta_pos + Vec3{target.BodyRect.x / 2, 0, 0};
  const auto* building = dynamic_cast<const Building*>(&target);
  if (building && building->MyType == BuildingType::Spawn) place.y -= BelowBuilding;
  SetPosition(place);
  DoCheckIn(target);
}

// The avatar has arrived at an object. The object's function CheckIn decides what the avatar does there; in the
// village, the avatar's worker AI may then begin to work.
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

void Avatar::CheckOutUnlessAt(const GameBehaviour* target) {
  GameBehaviour* visited = m_cur_checkin_target.Get();
  if (visited && visited != target) DoCheckOut(*visited);
}
