#include "sandbox/world/Skirmish.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/SkillRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/buildings/BuildingInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tribe/TribeInst.h"
#include "sandbox/world/Battles.h"
#include "sandbox/world/World.h"

namespace {

constexpr std::array Camps{0.0f, 2000.0f};  // where the attackers and the defenders come from
constexpr float Wall = 1500;                // where the defenders' buildings begin

class Skirmish {
 public:
  explicit Skirmish(const CombatInst& combat) : m_combat(combat) {}
  void Fight();

 private:
  struct Fighter {
    const AvatarInst* Who;
    int Team, GameID;
    float Place, Lane, HP;
    float NextStrike = 0;
    bool Walks = false;
  };

  const TribeInst& TribeOf(int team) const { return team == 0 ? *m_combat.MyTribeInst() : *m_combat.TargetTribeInst(); }
  bool Wins(int team) const { return m_combat.AttackWin == (team == 0); }
  void SendNext(int team);
  void Act(Fighter& fighter, float seconds);
  Fighter* NearestFoe(const Fighter& fighter);
  void ShootFromTowers();
  void Bury();
  void BringDownHome(int team);
  ActionInst& NewAction(ActionType type, int actor_id);
  void Log(const Fighter& fighter, ActionType type, float place, int object = 0, int target = 0);

  const CombatInst& m_combat;
  float m_time = 0;
  bool m_is_decided = false;  // from now on the winner has the upper hand
  int m_last_game_id = 0;
  std::array<std::size_t, 2> m_sent{};
  std::vector<Fighter> m_field;
};

int StrikeOf(const AvatarInst& warrior) {
  for (const int id : warrior.CurSkillIDs) {
    const SkillData* row = id > 0 ? DataBank().GetSkillData(id) : nullptr;
    if (row && row->MyType() == SkillType::NormalAttack && !row->RageMode) return id;
  }
  return 0;
}

void Skirmish::Fight() {
  constexpr float Moment = 0.1f, BetweenWarriors = 4, BetweenShots = 1.5f, TimeToFall = 1.5f;  // seconds
  const float end = m_combat.TotalTime - TimeToFall;
  float next_warriors = 1, next_shots = BetweenShots;
  for (m_time = Moment; m_time < end; m_time += Moment) {
    m_is_decided = m_time > 0.6f * end;
    if (m_time >= next_warriors) {
      next_warriors += BetweenWarriors;
      for (const int team : {0, 1}) {
        if (!m_is_decided || Wins(team)) SendNext(team);
      }
    }
    for (Fighter& each : m_field) Act(each, Moment);
    if (m_time >= next_shots && !(m_is_decided && m_combat.AttackWin)) {
      next_shots += BetweenShots;
      ShootFromTowers();
    }
    Bury();
  }
  for (Fighter& each : m_field) {
    if (!Wins(each.Team)) each.HP = 0;
  }
  Bury();
  BringDownHome(m_combat.AttackWin ? 1 : 0);
}

void Skirmish::SendNext(int team) {
  constexpr int Lanes = 84;
  std::vector<AvatarInst*> warriors = FightersOf(TribeOf(team));
  std::erase_if(warriors, [](const AvatarInst* each) { return each->Type != AvatarType::Warrior; });
  if (warriors.empty()) return;
  const AvatarInst* next = warriors[m_sent[team]++ % warriors.size()];
  const auto lane = static_cast<float>(Dice().Next(0, Lanes));
  m_field.push_back({next, team, ++m_last_game_id, Camps[team], lane, next->CurHP()});
  Log(m_field.back(), ActionType::CreateAvatar, Camps[team]);
}

void Skirmish::Act(Fighter& fighter, float seconds) {
  const AvatarInst& who = *fighter.Who;
  const float forward = fighter.Team == 0 ? 1 : -1;
  Fighter* foe = NearestFoe(fighter);
  const float goal = foe ? foe->Place : fighter.Team == 0 ? Wall : Camps[0];
  const bool is_there = (goal - fighter.Place) * forward <= who.MyData()->ShootDistance;
  if (fighter.Walks == is_there) {
    fighter.Walks = !is_there;
    Log(fighter, is_there ? ActionType::StopMove : ActionType::Movement,
        is_there ? fighter.Place : Camps[1 - fighter.Team]);
  }
  if (!is_there) {
    fighter.Place += forward * who.CurMoveSpeed() * seconds;
  } else if (m_time >= fighter.NextStrike) {
    fighter.NextStrike = m_time + 60 / who.CurAttSpeed();
    Log(fighter, ActionType::UseSkill, 0, StrikeOf(who), foe ? foe->GameID : 0);
    if (foe) foe->HP -= who.CurAttack() * (m_is_decided && Wins(fighter.Team) ? 4.0f : 1.0f);
  }
}

Skirmish::Fighter* Skirmish::NearestFoe(const Fighter& fighter) {
  Fighter* nearest = nullptr;
  for (Fighter& each : m_field) {
    if (each.Team == fighter.Team || each.HP <= 0) continue;
    if (!nearest || std::abs(each.Place - fighter.Place) < std::abs(nearest->Place - fighter.Place)) nearest = &each;
  }
  return nearest;
}

// At the attacker who has come the farthest.
void Skirmish::ShootFromTowers() {
  constexpr float Reach = 500;  // in front of the wall
  Fighter* first = nullptr;
  for (Fighter& each : m_field) {
    if (each.Team == 0 && (!first || each.Place > first->Place)) first = &each;
  }
  if (!first || first->Place < Wall - Reach) return;
  for (const BuildingInst* tower : WatchtowersOf(TribeOf(1))) {
    KeepAction(m_combat, NewAction(ActionType::BuildngUseSkill, tower->ID));
    first->HP -= tower->MyData()->AttPhysx;
  }
}

void Skirmish::Bury() {
  for (const Fighter& each : m_field) {
    if (each.HP <= 0) Log(each, ActionType::AvatarDeath, each.Place);
  }
  std::erase_if(m_field, [](const Fighter& each) { return each.HP <= 0; });
}

// Where the attackers have brought a camp, that stands for their home.
void Skirmish::BringDownHome(int team) {
  const auto homes = TribeOf(team).FindBuildingInstsByType(BuildingType::Home);
  if (homes.empty()) return;
  ActionInst& fall = NewAction(ActionType::BuildingDeath, homes.front()->ID);
  fall.TargetObjcetID = team;
  KeepAction(m_combat, fall);
}

ActionInst& Skirmish::NewAction(ActionType type, int actor_id) {
  ActionInst& action = *Create<ActionInst>();
  action.TribeInstID = m_combat.TribeInstID;
  action.ActionTime = m_time;
  action.ActionTypeValue = type;
  action.ActionInstID = actor_id;
  return action;
}

void Skirmish::Log(const Fighter& fighter, ActionType type, float place, int object, int target) {
  ActionInst& action = NewAction(type, fighter.Who->ID);
  action.ActionGameID = fighter.GameID;
  action.TargetObjcetID = object;
  action.TargetGameID = target;
  action.PosX = place;
  action.PosY = fighter.Lane;
  KeepAction(m_combat, action);
}

}  // namespace

void ImagineFight(const CombatInst& combat) {
  if (combat.MyTribeInst() && combat.TargetTribeInst()) Skirmish(combat).Fight();
}
