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

// Of two x coordinates, FartherBack returns the one nearer to the team's own end of the field, and FartherAhead the one
// nearer to the enemy's end.
float FartherBack(int team, float a, float b) { return team == AttackingTeam ? std::min(a, b) : std::max(a, b); }
float FartherAhead(int team, float a, float b) { return team == AttackingTeam ? std::max(a, b) : std::min(a, b); }

// Whether SpawnPoint may place new units behind this one.
bool CanBeLeader(const Avatar& unit) {
  return !unit.IsHero() && !unit.IsFlying() && !unit.CurLiveStateMachine.IsIn(ThiefState) &&
         unit.MyData()->CheckTargetAvatarTypes(AvatarType::Building);
}

float DistanceToGoal(const Avatar* unit) { return unit ? unit->CurDistToTarget : 100000; }

}  // namespace

// If a team has another hero who waits, brings him in some seconds after the previous one has died.
void BattleManager::StepWaitingHeroes(float seconds) {
  for (const int team : {AttackingTeam, DefendingTeam}) {
    const bool is_hero_waiting = m_next_hero_seconds[team] > 0 && !WaitHeroInstList[team].empty();
    if (!is_hero_waiting) continue;
    m_next_hero_seconds[team] -= seconds;
    if (m_next_hero_seconds[team] <= 0) CreateNextHero(team);
  }
}

// Brings in the first waiting hero, who takes over the dead hero's food.
void BattleManager::CreateNextHero(int team) {
  std::vector<RecordPtr<AvatarInst>>& waiting = WaitHeroInstList[team];
  const RecordPtr<AvatarInst> next = waiting.front();
  waiting.erase(waiting.begin());
  Avatar* hero = CreateHeroAvatar(team, next);
  if (!hero) return;
  hero->SetCurFood(m_inherited_food[team]);
  m_inherited_food[team] = 0;
}

// Called about ten times a second: brings in new units, sorts both teams from front to rear, and updates the camera.
void BattleManager::TickField(float seconds) {
  if (IsNormalPlay() && !IsDecided()) {
    TickSpawnQueue(AttackingTeam, seconds);
    TickSpawnQueue(DefendingTeam, seconds);
  }
  const WorldManager& world = *WorldManager::Instance;
  TotalAvatarList[AttackingTeam].Sort(/*goal_x=*/world.MarginRight());
  TotalAvatarList[DefendingTeam].Sort(/*goal_x=*/world.MarginLeft());
  m_temporary_units.Sort(0);  // the order does not matter; sorting removes the gaps that dead units have left
  // Spreads out the figures of warriors who crowd on one spot.
  FormRanks(TotalAvatarList[AttackingTeam]);
  FormRanks(TotalAvatarList[DefendingTeam]);
  // From these distances, UIBattleTopBar computes how far the foremost unit of each team has advanced.
  NearestFriendsDist = DistanceToGoal(Foremost(AttackingTeam));
  NearestMonsterDist = DistanceToGoal(Foremost(DefendingTeam));
  // From NearestWarriorsDist, AvatarAIHero computes where its hero has to walk.
  const auto is_no_hero = [](const Avatar& unit) { return !unit.IsHero(); };
  NearestWarriorsDist = DistanceToGoal(TotalAvatarList[AttackingTeam].First(is_no_hero));
  if (!IsDecided()) TickCamera(seconds);
}

// Returns the foremost unit of a team. Ignores heroes in battles in which they stay outside the screen.
Avatar* BattleManager::Foremost(int team) const {
  return TotalAvatarList[team].First([this](const Avatar& unit) { return DoHeroesWalkOnField() || !unit.IsHero(); });
}

// --- the queue ---

// Sends all units of a warrior into the field, one after the other. Returns their number, or 0 if they cannot be sent,
// for example because the hero has too little food.
int BattleManager::TryCreateWarriorByResources(AvatarInst* inst, const WarriorOrder& order) {
  if (!inst || !inst->MyData() || IsReplay() || !BattleInfo::Instance().CurCombatInst) return 0;
  Avatar* payer = order.CostsFood ? HeroAvatarList[order.Team].Get() : nullptr;
  const bool has_paid = !payer || payer->UseFood(static_cast<float>(inst->CurCost()));
  if (!has_paid) return 0;

  const int units = inst->MyData()->Space;  // how many units one order sends
  m_spawn_queues[order.Team].push_back(
      {.InstID = inst->ID, .Count = units, .BindBuildingID = order.BindBuildingID, .IsBoss = order.IsBoss});
  OnTryCreateWarrior(*inst, units);
  if (order.Team == AttackingTeam) {  // the player's team
    MoveToEndOfTurns(*inst);          // automatic play sends his warriors in turn: this one is now the last
    UpdateFighterIcons();
  }
  return units;
}

// In automatic play, the player's warriors are sent into the field in turn. The given warrior has just been sent, so he
// becomes the last in the order.
void BattleManager::MoveToEndOfTurns(AvatarInst& warrior) {
  const auto turn = std::ranges::find(m_next_warriors, RecordPtr<AvatarInst>(&warrior));
  if (turn != m_next_warriors.end()) std::rotate(turn, turn + 1, m_next_warriors.end());
}

// In automatic play, presses the card of the warrior that has waited longest.
void BattleManager::PlayNextCard() {
  if (!m_auto_battle_warrior || m_next_warriors.empty()) return;
  PressFighterIcon(*m_next_warriors.front());
  IndicateNextFighterIcon(*m_next_warriors.front());
}

// Creates the next unit of each entry in the queue, if it is due. An entry can stand for several units.
void BattleManager::TickSpawnQueue(int team, float seconds) {
  constexpr float BetweenUnits = 0.2f;  // seconds
  // Empties the queue. Entries that still have units to create are added again below.
  const std::vector<WaitCreateAvatar> queue = std::exchange(m_spawn_queues[team], {});
  for (WaitCreateAvatar entry : queue) {
    entry.TickTime -= seconds;
    const bool is_unit_due = entry.TickTime <= 0;
    if (is_unit_due) {
      CreateWarrior(entry.InstID, {.Team = team, .BindBuildingID = entry.BindBuildingID, .IsBoss = entry.IsBoss});
      entry.TickTime = BetweenUnits;
      --entry.Count;
    }
    const bool is_finished = is_unit_due && entry.Count <= 0;
    if (!is_finished) m_spawn_queues[team].push_back(entry);
  }
}

// Puts one unit, such as a warrior or a boss, on the field.
Avatar* BattleManager::CreateWarrior(int inst_id, const UnitPlacement& placement) {
  const AvatarInst* record = AvatarInfo::GetInst(inst_id);
  if (!record) return nullptr;
  const int team = placement.Team;
  if (team == AttackingTeam) AddAvatarResultValue(inst_id, {.SpawnCount = 1});
  const bool has_position = placement.Position.Length() > 1;  // the origin means that no position was given
  const Vec3 start = has_position ? placement.Position : SpawnPoint(team);
  Avatar* unit = AvatarManager::CreateAvatar(inst_id, {.Pooled = record->Type == AvatarType::Warrior,
                                                       .Team = team,
                                                       .HasAI = true,
                                                       .StartPos = start,
                                                       .IsBoss = placement.IsBoss});
  if (!unit) return nullptr;
  if (placement.UnitID > 0) unit->GameBehaviorID = placement.UnitID;  // the caller wants the unit to have this ID
  OnCreateWarrior(*unit, placement.BindBuildingID);
  return unit;
}

// Returns where the warriors and bosses that a team sends into the field appear.
Vec3 BattleManager::SpawnPoint(int team) const {
  constexpr float BehindHero = 200, BehindFront = 600;
  const Avatar* hero = HeroAvatarList[team].Get();
  if (DoHeroesWalkOnField() && hero) return hero->CurPos() - Vec3{Forward(team) * BehindHero};

  const Vec3 own_end = team == AttackingTeam ? WorldManager::Instance->StartLine : WorldManager::Instance->EndLine;
  if (team == DefendingTeam && !BattleInfo::Instance().IsDuel()) return own_end;
  const Avatar* leader = TotalAvatarList[team].First(CanBeLeader);
  if (!leader) return own_end;
  // The front of the team is where its leader stands. But if the leader has already walked past the enemy's front, the
  // enemy's front counts instead.
  const float leader_x = leader->CurEdgeFrontPos().x;
  const float enemy_x = EnemyFront(team, /*base=*/own_end).value_or(leader_x);
  const float front = FartherBack(team, leader_x, enemy_x);
  // New units appear at a distance behind the front (BehindFront), but never behind the team's own end of the field.
  const float behind_front = front - Forward(team) * BehindFront;
  const float spawn_x = FartherAhead(team, own_end.x, behind_front);
  return {spawn_x};
}

// Returns the x coordinate of the enemy's building or ground unit that is nearest to `base`. For attackers, both must
// exist.
std::optional<float> BattleManager::EnemyFront(int team, Vec3 base) const {
  constexpr float Missing = -10000;  // position of a missing building or unit: farther left than any real one
  const int enemy = OpponentOf(team);
  const Building* building = WorldManager::Instance->FindNearestBuilding(base, enemy);
  const Avatar* unit = TotalAvatarList[enemy].First([](const Avatar& each) { return !each.IsFlying(); });
  const float unit_x = unit ? unit->CurPos().x : Missing;
  const float building_x = building ? building->CurPos().x : Missing;
  // For attackers, `front` is Missing if the building or the unit is missing; for defenders, only if both are.
  const float front = FartherBack(team, building_x, unit_x);
  return front == Missing ? std::nullopt : std::optional(front);
}

// --- new units ---

void BattleManager::OnAvatarSpawn(Avatar& avatar) {
  if (avatar.OnlyForDisp) return;
  (avatar.IsTempLife ? m_temporary_units : TotalAvatarList[avatar.Team]).Add(avatar);
  if (avatar.IsHero()) OnHeroSpawn(avatar);
  if (avatar.MyAvatarType() == AvatarType::Boss) OnBossSpawn(avatar);
}

// A hero has been created or has returned to life. Stores him as his team's present hero, and updates the screen.
void BattleManager::OnHeroSpawn(Avatar& hero) {
  const int team = hero.Team;
  if (MeshColor* look = hero.CurMeshColor()) look->StopFlash();  // ends the red glow of a hero in danger (ShowDanger)
  m_is_in_danger[team] = false;
  CurHeroInstList[team] = hero.MyInst();
  HeroAvatarList[team] = hero;
  if (DoHeroesWalkOnField()) ShowOnBoard(hero);  // only a hero on the field has a panel with his hit points
  ShowSkillsOf(hero);
  if (UIHpBar* food_bar = FoodBar(team)) {
    food_bar->Create(/*width=*/0, /*height=*/0, CeilToInt(hero.MaxFood));  // 0 keeps the size
    food_bar->SetVisible(IsNormalPlay());                                  // hidden in a replay
    UpdateFoodBar(team);
  }
  if (team == AttackingTeam) OnPlayersHeroSpawn(hero);
}

// Shows the hero's hit points in a panel on the screen. From now on, OnHeroHPChanged is called when his hit points
// change, and OnAvatarChangeRageState when his rage begins or ends.
void BattleManager::ShowOnBoard(Avatar& hero) {
  StopListeningTo(hero);  // so that no listener is added twice
  Listen(hero.OnHPChanged, &BattleManager::OnHeroHPChanged);
  Listen(hero.OnAvatarChangeRageState, &BattleManager::OnAvatarChangeRageState);
  if (hero.Team == AttackingTeam) {
    CreateFriendInfo(hero);
  } else {
    CreateTargetInfo(hero);
  }
}

void BattleManager::OnPlayersHeroSpawn(Avatar& hero) {
  if (DoHeroesWalkOnField() && m_auto_battle_hero) hero.SetAIFighter(true);
  TryUpdateBindingCamera(&hero, 0.5f);
  if (IsWorldBoss()) SetEnemyAwake(true);  // the enemies have stood still while the hero was dead
  if (IsFighting()) KeepFallenHeroDown();
}

void BattleManager::StopListeningTo(Avatar& hero) {
  StopListening(hero.OnHPChanged);
  StopListening(hero.OnAvatarChangeRageState);
}

// Adds a new boss to the list of his team. If he is a defender, also updates the screen and the field.
void BattleManager::OnBossSpawn(Avatar& boss) {
  std::vector<PooledRef<Avatar>>& bosses = boss.Team == AttackingTeam ? m_attacking_bosses : m_defending_bosses;
  const bool is_known = std::ranges::count(bosses, PooledRef<Avatar>(&boss)) > 0;
  if (is_known) return;
  bosses.push_back(&boss);
  if (boss.Team == AttackingTeam) return;

  if (!IsPlayersTeam(boss.Team)) SetText(UILabelTargetName, boss.MyData()->Name);  // instead of the tribe's name
  if (m_activity_inst && IsNormalPlay()) OnActivityBossSpawn(boss);                // not in a replay
  // If the boss is beyond the end of the field and cannot walk, the field is extended up to it.
  WorldManager& world = *WorldManager::Instance;
  const bool can_walk = boss.CurMoveSpeed > 0;
  if (!can_walk && boss.CurPos().x > world.EndLine.x) {
    world.EndLine.x = boss.CurPos().x;
    world.ReCalcRightMargin();
  }
}

// --- the camera ---

// Lets the camera follow a unit. If the player has dragged the camera away, it returns after a second.
void BattleManager::TickCamera(float seconds) {
  constexpr float GlideSeconds = 1;  // the higher this value, the more slowly the camera glides to a unit
  const WorldManager& world = *WorldManager::Instance;
  if (world.CameraIsFree()) {
    constexpr float LongestFreedom = 1;  // seconds until a free camera follows a unit again
    m_free_camera_seconds += seconds;
    if (m_free_camera_seconds <= LongestFreedom) return;
    m_followed_unit = nullptr;
    return FollowForemostUnit(GlideSeconds);  // if there is none, the next tick tries again
  }
  const bool follows_a_unit = world.CurBindTarget() != nullptr;
  Avatar* foremost = Foremost(AttackingTeam);
  const bool has_overtaken = foremost && !foremost->IsFlying() && foremost != m_followed_unit.Get();
  if (follows_a_unit && has_overtaken) TryUpdateBindingCamera(foremost, GlideSeconds);
}

// Lets the camera follow the given unit. With null, the camera keeps its present unit. If that unit is dead or missing,
// UnitToFollow chooses a new one.
void BattleManager::TryUpdateBindingCamera(Avatar* avatar, float seconds) {
  if (!IsFighting() && m_stage != BattleStage::Over) return;
  // If heroes walk on the field, ignores all other units. Otherwise, ignores heroes.
  if (avatar && avatar->IsHero() != DoHeroesWalkOnField()) return;
  WorldManager& world = *WorldManager::Instance;
  if (const Avatar* followed = m_followed_unit.Get()) {
    const bool is_replaced_by_attacker = avatar && avatar->Team < followed->Team;  // AttackingTeam < DefendingTeam
    // A dead unit has to be released, so that UnitToFollow can choose another one.
    if (followed->IsDead() || is_replaced_by_attacker) {
      m_followed_unit = nullptr;
      world.StopBindingCamera();
    }
  }
  if (!avatar && !m_followed_unit) avatar = UnitToFollow();
  if (!avatar) return;
  m_followed_unit = avatar;   // replaces the unit that the camera has followed until now, if there was one
  m_free_camera_seconds = 0;  // how long the camera has been free (CameraIsFree)
  const float ahead = Forward(avatar->Team) * m_hero_delta_cam;  // how far the camera looks ahead of the unit
  world.SetBindingCamera(*avatar, ahead, seconds, /*check_bound=*/true);
}

// Chooses the unit that the camera follows: usually an attacker.
Avatar* BattleManager::UnitToFollow() const {
  Avatar* attacker = DoHeroesWalkOnField() ? AttackingHero() : Foremost(AttackingTeam);
  return attacker ? attacker : Foremost(DefendingTeam);
}

void BattleManager::OnCameraStopBind() {
  m_followed_unit = nullptr;
  m_free_camera_seconds = 0;
}
