#include "sandbox/world/FightSimulation.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/Teams.h"
#include "model/buildings/BuildingInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tribe/TribeInst.h"
#include "sandbox/world/Battles.h"
#include "sandbox/world/Replays.h"
#include "sandbox/world/Tribes.h"

namespace {

// Positions along the strip on which the battle takes place: where the attackers and the defenders start, and where the
// buildings are.
constexpr std::array StartPositions{0.0f, 2000.0f};
constexpr float BuildingsPosition = 1500;
constexpr int MaxAttackers = 60;

struct Warrior {
  int ID;                    // id of the warrior's record, for the replay
  const AvatarInst* Values;  // attack, hit points and so on
};

// The warriors of one side. They enter the field in this order; after the last one, the first one comes again.
struct Squad {
  std::vector<Warrior> Warriors;
  std::vector<TemporaryAvatar> Trained;  // owns the avatars to which `Warriors` points, if they are temporary
};

class FightSimulation {
 public:
  FightSimulation(Squad attackers, Squad defenders, const TribeInst& village, std::vector<BuildingInst*> towers)
      : m_squads{std::move(attackers), std::move(defenders)}, m_village(village), m_towers(std::move(towers)) {}

  bool Fight(int attackers, const CombatInst* battle_to_log = nullptr);
  float Seconds() const { return m_time; }

 private:
  struct Fighter {
    Warrior Source;
    int Team, GameID;
    float Position, Lane, HP;
    float NextStrike = 0;  // when the fighter can attack again, in seconds since the battle began
    bool IsWalking = false;
  };

  // An action that is saved for the replay.
  struct Entry {
    ActionType Type;
    int ActorRecordID;               // id of the record of a warrior or a building
    const Fighter* Actor = nullptr;  // null for buildings
    float Position = 0;
    int SkillOrTeam = 0;   // the skill that a warrior uses, or the team of a destroyed building
    int TargetGameID = 0;  // GameID of the fighter that a skill hits
  };

  void Reset(const CombatInst* battle_to_log);
  void SpawnWarriors(int attackers);
  void SpawnNext(int team);
  void Act(Fighter& fighter, float seconds);
  void SetWalking(Fighter& fighter, bool is_walking);
  void Strike(Fighter& fighter, Fighter* enemy);
  Fighter* NearestEnemy(const Fighter& fighter);
  void ShootFromTowers();
  void RemoveDead();
  void LogFallOfHouse();
  void Log(const Entry& entry);

  const std::array<Squad, 2> m_squads;
  const TribeInst& m_village;
  const std::vector<BuildingInst*> m_towers;
  const CombatInst* m_battle_to_log = nullptr;  // if not null, the actions are saved for the replay of this battle
  float m_time = 0;                             // seconds since the beginning
  const BuildingInst* m_house = nullptr;        // the main house
  float m_house_hp = 0;                         // its hit points
  std::array<int, 2> m_spawned{};               // how many warriors of each team have come so far
  std::array<float, 2> m_next_spawn{};          // when the next warrior of each team comes
  float m_next_shots = 0;                       // when the watchtowers shoot again
  std::vector<Fighter> m_fighters;
};

Squad WarriorsAmong(const std::vector<AvatarInst*>& avatars) {
  Squad squad;
  for (const AvatarInst* each : avatars) {
    if (each->Type == AvatarType::Warrior) squad.Warriors.push_back({each->ID, each});
  }
  return squad;
}

Squad WarriorsInFormation(const TribeInst& tribe) { return WarriorsAmong(FightersOf(tribe)); }

// A tribe without warriors in its formation attacks with all its warriors.
Squad WarriorsForAttack(const TribeInst& tribe) {
  Squad squad = WarriorsInFormation(tribe);
  if (squad.Warriors.empty()) return WarriorsAmong(tribe.AvatarInstList());
  return squad;
}

// Gives the warriors of a squad the values that they would have at another grade.
Squad TrainedTo(int grade, Squad squad) {
  for (Warrior& each : squad.Warriors) {
    AvatarInst* trained = AvatarInfo::GenerateTemporary(each.Values->ProtoID, grade);
    squad.Trained.emplace_back(trained);
    each.Values = trained;
  }
  return squad;
}

// Returns the warriors with whom a tribe attacks a village. If the computer plays the attacking tribe, its warriors get
// the highest grade that the warriors of the village can reach.
Squad AttackersOf(const TribeInst& tribe, const TribeInst& village) {
  if (!IsComputerTribe(tribe)) return WarriorsForAttack(tribe);
  return TrainedTo(village.MaxWarriorGrade(), WarriorsForAttack(tribe));
}

// Returns the id of the skill for the warrior's normal attack, or 0 if he has none.
int NormalAttackOf(const AvatarInst& warrior) {
  for (const int id : warrior.CurSkillIDs) {
    const SkillData* row = id > 0 ? DataBank().GetSkillData(id) : nullptr;
    if (row && row->MyType() == SkillType::NormalAttack && !row->RageMode) return id;
  }
  return 0;
}

// Returns the damage of one strike. Simpler than in real battles: all attacks count as physical, and the attribute
// DeDef does not reduce the target's defence.
float DamageOf(const AvatarInst& striker, const AvatarInst& target) {
  const float defence = target.CurDefPhysx();
  return striker.CurAttack() * (1 - defence / (defence + 50 + 5 * static_cast<float>(striker.Grade)));
}

// Simulates an attack by the given number of warriors. Returns whether they destroy the main house. If `battle_to_log`
// is given, saves all actions for its replay.
bool FightSimulation::Fight(int attackers, const CombatInst* battle_to_log) {
  constexpr float Step = 0.1f, MaxSeconds = 150;
  const auto is_attacker = [](const Fighter& each) { return each.Team == AttackingTeam; };
  Reset(battle_to_log);
  for (m_time = Step; m_time < MaxSeconds; m_time += Step) {
    SpawnWarriors(attackers);
    for (Fighter& each : m_fighters) {
      if (each.HP > 0) Act(each, Step);
    }
    ShootFromTowers();
    RemoveDead();
    if (m_house_hp <= 0) {
      LogFallOfHouse();
      return true;
    }
    const bool have_all_come = m_spawned[AttackingTeam] == attackers;
    if (have_all_come && std::ranges::none_of(m_fighters, is_attacker)) return false;
  }
  return false;
}

// Prepares the simulation for another attack.
void FightSimulation::Reset(const CombatInst* battle_to_log) {
  const std::vector<BuildingInst*> houses = m_village.FindBuildingInstsByType(BuildingType::Home);
  m_house = houses.empty() ? nullptr : houses.front();
  m_house_hp = m_house ? m_house->CurHP() : 1;  // without a main house, the village has one hit point
  m_battle_to_log = battle_to_log;              // null if the actions are not saved for a replay
  m_spawned = {};
  m_next_spawn = {1, 4};  // seconds until the first attacker and the first defender
  m_next_shots = 0;       // the watchtowers can shoot immediately
  m_fighters.clear();
}

// Lets the next warrior of each team enter the field if it is time for that. Only the number of attackers is limited.
void FightSimulation::SpawnWarriors(int attackers) {
  constexpr std::array SecondsBetweenSpawns{1.0f, 10.0f};  // attackers, defenders
  for (const int team : {AttackingTeam, DefendingTeam}) {
    const bool is_complete = team == AttackingTeam && m_spawned[AttackingTeam] == attackers;
    if (is_complete || m_time < m_next_spawn[team]) continue;
    m_next_spawn[team] += SecondsBetweenSpawns[team];
    SpawnNext(team);
  }
}

// Lets the next warrior of a team enter the field. After the last one of the squad, the first one comes again.
void FightSimulation::SpawnNext(int team) {
  const std::vector<Warrior>& warriors = m_squads[team].Warriors;
  const int index = m_spawned[team];
  ++m_spawned[team];
  if (warriors.empty()) return;
  const Warrior& next = warriors[static_cast<std::size_t>(index) % warriors.size()];
  const int game_id = 2 * index + team + 1;  // odd for attackers, even for defenders, so that all ids differ
  // Spreads the fighters over the parallel lanes in which they walk in the replay.
  constexpr int Lanes = 84, LanesToNextFighter = 37;
  const auto lane = static_cast<float>(game_id * LanesToNextFighter % Lanes);
  const float position = StartPositions[team], hit_points = next.Values->CurHP();
  m_fighters.push_back({next, team, game_id, position, lane, hit_points});
  Log({ActionType::CreateAvatar, next.ID, &m_fighters.back(), position});
}

// Lets a fighter walk to the nearest enemy or attack him, for one step of time. Without enemies, attackers go to the
// main house and attack it, and defenders wait.
void FightSimulation::Act(Fighter& fighter, float seconds) {
  const AvatarInst& values = *fighter.Source.Values;
  const float direction = fighter.Team == AttackingTeam ? 1 : -1;
  Fighter* enemy = NearestEnemy(fighter);
  if (!enemy && fighter.Team == DefendingTeam) return;
  const float goal = enemy ? enemy->Position : BuildingsPosition;
  const float distance = (goal - fighter.Position) * direction;
  const bool is_in_reach = distance <= values.MyData()->ShootDistance;
  SetWalking(fighter, !is_in_reach);
  if (!is_in_reach) {
    fighter.Position += direction * values.CurMoveSpeed() * seconds;
  } else if (m_time >= fighter.NextStrike) {
    Strike(fighter, enemy);
  }
}

// If a fighter begins to walk, logs where he walks to. If he stops, logs where he stands.
void FightSimulation::SetWalking(Fighter& fighter, bool is_walking) {
  if (fighter.IsWalking == is_walking) return;
  fighter.IsWalking = is_walking;
  if (is_walking) {
    const float destination = StartPositions[1 - fighter.Team];  // the place where his enemies enter the field
    Log({ActionType::Movement, fighter.Source.ID, &fighter, destination});
  } else {
    Log({ActionType::StopMove, fighter.Source.ID, &fighter, fighter.Position});
  }
}

// Damages the enemy or, without one, the main house.
void FightSimulation::Strike(Fighter& fighter, Fighter* enemy) {
  const AvatarInst& values = *fighter.Source.Values;
  fighter.NextStrike = m_time + 60 / values.CurAttSpeed();  // the speed is the number of attacks in a minute
  Log({.Type = ActionType::UseSkill,
       .ActorRecordID = fighter.Source.ID,
       .Actor = &fighter,
       .SkillOrTeam = NormalAttackOf(values),
       .TargetGameID = enemy ? enemy->GameID : 0});
  if (enemy) {
    enemy->HP -= DamageOf(values, *enemy->Source.Values);
  } else {
    m_house_hp -= values.CurAttack();
  }
}

// Returns the living enemy who is nearest to the fighter, or null if there is none.
FightSimulation::Fighter* FightSimulation::NearestEnemy(const Fighter& fighter) {
  Fighter* nearest = nullptr;
  float shortest_distance = 0;
  for (Fighter& each : m_fighters) {
    if (each.Team == fighter.Team || each.HP <= 0) continue;
    const float distance = std::abs(each.Position - fighter.Position);
    if (nearest && distance >= shortest_distance) continue;
    nearest = &each;
    shortest_distance = distance;
  }
  return nearest;
}

// Lets each watchtower shoot at the attacker who is farthest ahead, if it is time for that and he is within reach.
void FightSimulation::ShootFromTowers() {
  constexpr float SecondsBetweenShots = 1.5f;
  if (m_time < m_next_shots) return;
  m_next_shots += SecondsBetweenShots;
  for (const BuildingInst* tower : m_towers) {
    Fighter* target = nullptr;
    for (Fighter& each : m_fighters) {
      const bool is_living_attacker = each.Team == AttackingTeam && each.HP > 0;
      if (is_living_attacker && (!target || each.Position > target->Position)) target = &each;
    }
    const float reach_begins_at = BuildingsPosition - tower->MyData()->RangeMax;
    if (!target || target->Position < reach_begins_at) continue;
    Log({ActionType::BuildngUseSkill, tower->ID});
    target->HP -= tower->CurAttack();
  }
}

void FightSimulation::RemoveDead() {
  for (const Fighter& each : m_fighters) {
    if (each.HP <= 0) Log({ActionType::AvatarDeath, each.Source.ID, &each, each.Position});
  }
  std::erase_if(m_fighters, [](const Fighter& each) { return each.HP <= 0; });
}

void FightSimulation::LogFallOfHouse() {
  if (!m_house) return;
  Log({.Type = ActionType::BuildingDeath,
       .ActorRecordID = m_house->ID,
       .Position = BuildingsPosition,
       .SkillOrTeam = DefendingTeam});
}

// Writes one action in the format of real battles, so that the client can replay it.
void FightSimulation::Log(const Entry& entry) {
  if (!m_battle_to_log) return;
  ActionInst& action = *Create<ActionInst>();
  action.TribeInstID = m_battle_to_log->TribeInstID;
  action.ActionTime = m_time;
  action.ActionTypeValue = entry.Type;
  action.ActionInstID = entry.ActorRecordID;
  action.ActionGameID = entry.Actor ? entry.Actor->GameID : 0;
  action.TargetObjcetID = entry.SkillOrTeam;
  action.TargetGameID = entry.TargetGameID;
  action.PosX = entry.Position;
  action.PosY = entry.Actor ? entry.Actor->Lane : 0;
  SaveAction(*m_battle_to_log, action);
}

FightSimulation SimulationOf(const CombatInst& combat) {
  const TribeInst& village = *combat.TargetTribeInst();
  return {AttackersOf(*combat.MyTribeInst(), village), WarriorsInFormation(village), village, WatchtowersOf(village)};
}

// The smallest number of attackers that destroy the main house, or MaxAttackers + 1 if even MaxAttackers cannot.
int AttackersToWin(FightSimulation& simulation) {
  int attackers = 1;
  while (attackers <= MaxAttackers && !simulation.Fight(attackers)) ++attackers;
  return attackers;
}

// Simulates the attack, saves its actions for the replay, and writes the result into the record of the battle.
void SaveResult(CombatInst& combat, FightSimulation& simulation, int attackers) {
  constexpr float SecondsToCollapse = 1.5f;  // makes the replay long enough to show how the main house collapses
  combat.AttackWin = simulation.Fight(attackers, /*battle_to_log=*/&combat);
  combat.FinishStars = combat.AttackWin ? std::max(combat.FinishStars, 1) : 0;
  combat.TotalTime = simulation.Seconds() + SecondsToCollapse;
}

}  // namespace

int AttackersNeededFor(const TribeInst& attacker, const TribeInst& defender) {
  FightSimulation simulation(AttackersOf(attacker, defender),
                             TrainedTo(defender.MaxWarriorGrade(), WarriorsInFormation(defender)), defender, {});
  return AttackersToWin(simulation);
}

void SimulateFight(CombatInst& combat, int attackers) {
  FightSimulation simulation = SimulationOf(combat);
  SaveResult(combat, simulation, attackers);
}

void SimulateKnownFight(CombatInst& combat) {
  if (!combat.MyTribeInst() || !combat.TargetTribeInst()) return;
  FightSimulation simulation = SimulationOf(combat);
  const int needed = AttackersToWin(simulation);
  // To simulate a failed attack, uses one attacker fewer than a victory needs.
  const int attackers = combat.AttackWin ? needed : needed - 1;
  if (attackers > 0 && attackers <= MaxAttackers) SaveResult(combat, simulation, attackers);
}
