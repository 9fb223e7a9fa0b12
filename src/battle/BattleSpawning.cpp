#include <algorithm>

#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "battle/Ranks.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/PlayerInst.h"
#include "platform/ui/Ui.h"
#include "scene/MeshColor.h"
#include "scene/UIHpBar.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

namespace {

constexpr int OpponentOf(int team) { return team == AttackingTeam ? DefendingTeam : AttackingTeam; }

// Of two x coordinates, returns the one that the team reaches first. Attackers walk to the right, defenders to the
// left.
float NearerFor(int team, float a, float b) { return team == AttackingTeam ? std::min(a, b) : std::max(a, b); }

// Whether a unit counts as the front of its team, behind which new units appear. Heroes, flying units, thieves and
// units that do not attack buildings do not count.
bool HoldsTheFront(const Avatar& unit) {
  return !unit.IsHero() && !unit.IsFlying() && !unit.CurLiveStateMachine.IsIn(ThiefState) &&
         unit.MyData()->CheckTargetAvatarTypes(AvatarType::Building);
}

float DistanceToGoal(const Avatar* unit) { return unit ? unit->CurDistToTarget : 100000; }

}  // namespace

// Brings in the next hero of a team some seconds after its last one has died. The new hero takes over the food of the
// dead one.
void BattleManager::StepWaitingHeroes(float seconds) {
  for (const int team : {AttackingTeam, DefendingTeam}) {
    std::vector<RecordPtr<AvatarInst>>& waiting = WaitHeroInstList[team];
    if (m_next_hero_seconds[team] <= 0 || waiting.empty()) continue;
    m_next_hero_seconds[team] -= seconds;
    if (m_next_hero_seconds[team] > 0) continue;

    const RecordPtr<AvatarInst> next = waiting.front();
    waiting.erase(waiting.begin());
    if (Avatar* hero = CreateHeroAvatar(team, next)) {
      hero->SetCurFood(m_inherited_food[team]);
      m_inherited_food[team] = 0;
    }
  }
}

// About ten times a second: brings in new units, sorts both teams from front to rear, and updates the camera.
void BattleManager::TickField(float seconds) {
  if (IsNormalPlay() && !IsDecided()) {
    TickSpawnQueue(AttackingTeam, seconds);
    TickSpawnQueue(DefendingTeam, seconds);
  }
  TotalAvatarList[AttackingTeam].Sort(WorldManager::Instance->MarginRight());
  TotalAvatarList[DefendingTeam].Sort(WorldManager::Instance->MarginLeft());
  m_temporary_units.Sort(0);  // the order does not matter; sorting removes the gaps that dead units have left
  FormRanks(TotalAvatarList[AttackingTeam]);
  FormRanks(TotalAvatarList[DefendingTeam]);
  NearestFriendsDist = DistanceToGoal(Foremost(AttackingTeam));
  NearestMonsterDist = DistanceToGoal(Foremost(DefendingTeam));
  NearestWarriorsDist =
      DistanceToGoal(TotalAvatarList[AttackingTeam].First([](const Avatar& unit) { return !unit.IsHero(); }));
  if (!IsDecided()) TickCamera(seconds);
}

// The unit of a team that is nearest to the enemy's end. Heroes count only if they walk on the field.
Avatar* BattleManager::Foremost(int team) const {
  return TotalAvatarList[team].First([this](const Avatar& unit) { return ShowHero || !unit.IsHero(); });
}

// --- the queue ---

// Queues all units of a warrior, if the team's hero can pay for them. TickSpawnQueue then brings them into the field
// one after the other.
int BattleManager::TryCreateWarriorByResources(AvatarInst* inst, const WarriorOrder& order) {
  if (!inst || !inst->MyData() || IsReplay() || !BattleInfo::Instance().CurCombatInst) return 0;
  Avatar* hero = order.CostsFood ? HeroAvatarList[order.Team].Get() : nullptr;
  if (hero && !hero->UseFood(static_cast<float>(inst->CurCost()))) return 0;
  const int count = inst->MyData()->Space;
  m_spawn_queues[order.Team].push_back(
      {.InstID = inst->ID, .Count = count, .BindBuildingID = order.BindBuildingID, .IsBoss = order.IsBoss});
  OnTryCreateWarrior(*inst, count);
  if (order.Team != AttackingTeam) return count;

  const auto turn = std::ranges::find(m_next_warriors, RecordPtr<AvatarInst>(inst));
  // The warrior moves to the end of the queue for automatic play.
  if (turn != m_next_warriors.end()) std::rotate(turn, turn + 1, m_next_warriors.end());
  UpdateFighterIcons();
  return count;
}

// Called once a second. If automatic play is on, presses the card of the warrior that has waited longest. Only works in
// battles whose cards can be used again and again (ShowHero). In other battles, BuildingHomePK plays the cards, unless
// the level brings its own warriors.
void BattleManager::SendNextInTurn() {
  if (!m_auto_battle_warrior || m_next_warriors.empty()) return;
  PressFighterIcon(*m_next_warriors.front());
  IndicateNextFighterIcon(*m_next_warriors.front());
}

// The units of one warrior come into the field one after the other.
void BattleManager::TickSpawnQueue(int team, float seconds) {
  constexpr float BetweenUnits = 0.2f;  // seconds
  // Works on a copy, because a new unit may add to the queue.
  const std::vector<WaitCreateAvatar> queue = std::exchange(m_spawn_queues[team], {});
  for (WaitCreateAvatar entry : queue) {
    entry.TickTime -= seconds;
    if (entry.TickTime <= 0) {
      CreateWarrior(entry.InstID, {.Team = team, .BindBuildingID = entry.BindBuildingID, .IsBoss = entry.IsBoss});
      entry.TickTime = BetweenUnits;
      --entry.Count;
      if (entry.Count <= 0) continue;
    }
    m_spawn_queues[team].push_back(entry);
  }
}

// Creates one unit of a warrior at once, and counts it for the result. Returns null if the warrior has no record any
// more.
Avatar* BattleManager::CreateWarrior(int inst_id, const UnitPlacement& placement) {
  const AvatarInst* record = AvatarInfo::GetInst(inst_id);
  if (!record) return nullptr;
  const int team = placement.Team;
  if (team == AttackingTeam) AddAvatarResultValue(inst_id, {.SpawnCount = 1});
  const bool has_position = placement.Position.Length() > 1;  // the origin stands for SpawnPoint
  Avatar* unit = AvatarManager::CreateAvatar(inst_id, {.Pooled = record->Type == AvatarType::Warrior,
                                                       .Team = team,
                                                       .HasAI = true,
                                                       .StartPos = has_position ? placement.Position : SpawnPoint(team),
                                                       .IsBoss = placement.IsBoss});
  if (!unit) return nullptr;
  if (placement.UnitID > 0) unit->GameBehaviorID = placement.UnitID;
  OnCreateWarrior(*unit, placement.BindBuildingID);
  return unit;
}

// Where new units of a team appear: a little behind the team's hero or front, so that they do not have to walk across
// the whole field. Defenders without a hero on the field start at their end of it, except in duels.
Vec3 BattleManager::SpawnPoint(int team) const {
  constexpr float BehindHero = 200, BehindFront = 600;
  const Avatar* hero = HeroAvatarList[team].Get();
  if (ShowHero && hero) return hero->CurPos() - Vec3{Forward(team) * BehindHero};

  const Vec3 base = team == AttackingTeam ? WorldManager::Instance->StartLine : WorldManager::Instance->EndLine;
  if (team == DefendingTeam && !BattleInfo::Instance().IsDuel()) return base;
  const Avatar* leader = TotalAvatarList[team].First(HoldsTheFront);
  if (!leader) return base;
  const float own_front = leader->CurEdgeFrontPos().x;
  // If the leader has walked past an enemy, this enemy marks the front. New units never appear behind the team's own
  // end of the field.
  const float front = NearerFor(team, own_front, EnemyFront(team, base).value_or(own_front));
  return {NearerFor(OpponentOf(team), base.x, front - Forward(team) * BehindFront)};
}

// The x coordinate of the enemy's foremost building or of his foremost unit on the ground, whichever the team reaches
// first. The attackers get a value only if the enemy has both.
std::optional<float> BattleManager::EnemyFront(int team, Vec3 base) const {
  constexpr float Missing = -10000;  // less than any real x, so for attackers a missing building or unit always wins
  const int enemy = OpponentOf(team);
  const Building* building = WorldManager::Instance->FindNearestBuilding(base, enemy);
  const Avatar* unit = TotalAvatarList[enemy].First([](const Avatar& each) { return !each.IsFlying(); });
  const float front = NearerFor(team, building ? building->CurPos().x : Missing, unit ? unit->CurPos().x : Missing);
  return front == Missing ? std::nullopt : std::optional(front);
}

// --- new units ---

void BattleManager::OnAvatarSpawn(Avatar& avatar) {
  if (avatar.OnlyForDisp) return;
  (avatar.IsTempLife ? m_temporary_units : TotalAvatarList[avatar.Team]).Add(avatar);
  if (avatar.IsHero()) OnHeroSpawn(avatar);
  if (avatar.MyAvatarType() == AvatarType::Boss) OnBossSpawn(avatar);
}

// Connects a new hero with his team's boards, skill buttons and food bar.
void BattleManager::OnHeroSpawn(Avatar& hero) {
  const int team = hero.Team;
  if (MeshColor* look = hero.CurMeshColor()) look->StopFlash();
  m_is_in_danger[team] = false;
  CurHeroInstList[team] = hero.MyInst();
  HeroAvatarList[team] = hero;
  if (ShowHero) {
    StopListeningTo(hero);  // so that no listener is added twice
    Listen(hero.OnHPChanged, &BattleManager::OnHeroHPChanged);
    Listen(hero.OnAvatarChangeRageState, &BattleManager::OnAvatarChangeRageState);
    if (team == AttackingTeam) {
      CreateFriendInfo(hero);
    } else {
      CreateTargetInfo(hero);
    }
  }
  ShowSkillsOf(hero);
  if (UIHpBar* bar = FoodBar(team)) {
    bar->Create(0, 0, CeilToInt(hero.MaxFood));
    bar->SetVisible(IsNormalPlay());
    UpdateFoodBar(team);
  }
  if (team != AttackingTeam) return;
  if (ShowHero && m_auto_battle_hero) hero.SetAIFighter(true);
  TryUpdateBindingCamera(&hero, 0.5f);
  if (IsWorldBoss()) SetEnemyAwake(true);  // the enemies have stood still while the hero was dead
  if (IsFighting()) KeepFallenHeroDown();
}

void BattleManager::StopListeningTo(Avatar& hero) {
  StopListening(hero.OnHPChanged);
  StopListening(hero.OnAvatarChangeRageState);
}

// Called when a boss comes into the field. An enemy boss gives the enemy its name on the screen. The boss of an
// activity gets the hit points that the attacks of other players have left.
void BattleManager::OnBossSpawn(Avatar& boss) {
  std::vector<PooledRef<Avatar>>& bosses = boss.Team == AttackingTeam ? m_own_bosses : m_enemy_bosses;
  if (std::ranges::count(bosses, PooledRef<Avatar>(&boss)) > 0) return;
  bosses.push_back(&boss);
  if (boss.Team == AttackingTeam) return;

  if (!IsPlayersTeam(boss.Team)) SetText(UILabelTargetName, boss.MyData()->Name);
  if (m_activity_inst && IsNormalPlay()) OnActivityBossSpawn(boss);
  WorldManager& world = *WorldManager::Instance;
  const bool is_beyond_end = boss.CurMoveSpeed <= 0 && boss.CurPos().x > world.EndLine.x;
  if (is_beyond_end) {  // the boss cannot walk, so the field is extended up to it
    world.EndLine.x = boss.CurPos().x;
    world.ReCalcRightMargin();
  }
}

// --- the camera ---

// Keeps the camera on the player's hero or, if heroes do not walk on the field, on the attackers' foremost unit. If the
// player has dragged the camera away, it returns after a second.
void BattleManager::TickCamera(float seconds) {
  if (!WorldManager::Instance->CameraIsFree()) {
    Avatar* leader = Foremost(AttackingTeam);
    const bool is_new = leader && !leader->IsFlying() && leader != m_followed_unit.Get();
    if (is_new && WorldManager::Instance->CurBindTarget()) TryUpdateBindingCamera(leader, 1);
    return;
  }
  constexpr float FreeSeconds = 1;  // after the player has dragged the camera, until it follows a unit again
  m_free_camera_seconds += seconds;
  if (m_free_camera_seconds <= FreeSeconds) return;
  m_followed_unit = nullptr;
  TryUpdateBindingCamera(nullptr, 1);
}

// Lets the camera follow a unit. If the given unit is null and the camera follows none, this chooses the attackers'
// hero on the field or, in battles without one, their foremost unit. If they have none, it chooses the foremost
// defender.
void BattleManager::TryUpdateBindingCamera(Avatar* avatar, float seconds) {
  if (!IsFighting() && m_stage != BattleStage::Over) return;
  // If heroes walk on the field, the camera only follows heroes. Otherwise they are outside the screen.
  if (avatar && avatar->IsHero() != ShowHero) return;
  WorldManager& world = *WorldManager::Instance;
  const Avatar* followed = m_followed_unit.Get();
  // The camera leaves a dead unit, and a defender if the given unit is an attacker.
  const bool is_to_be_left = followed && (followed->IsDead() || (avatar && avatar->Team < followed->Team));
  if (is_to_be_left) {
    m_followed_unit = nullptr;
    world.StopBindingCamera();
  }
  if (!avatar && !m_followed_unit) {
    avatar = ShowHero ? AttackingHero() : Foremost(AttackingTeam);
    if (!avatar) avatar = Foremost(DefendingTeam);
  }
  if (!avatar) return;
  m_followed_unit = avatar;
  m_free_camera_seconds = 0;
  world.SetBindingCamera(*avatar, Forward(avatar->Team) * m_hero_delta_cam, seconds, true);
}

void BattleManager::OnCameraStopBind() {
  m_followed_unit = nullptr;
  m_free_camera_seconds = 0;
}
