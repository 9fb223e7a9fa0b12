/*
 * Plays out a battle between two tribes in short steps of time along one line, from the attackers'
 * camp to the defenders' house. No step draws on chance, so a band of the same size meets the same
 * end again. This lets BandToWin try larger and larger bands without a log, and lets Decide repeat
 * the chosen fight with one. Fight resets the state that the steps share, so one Skirmish can
 * fight many times.
 */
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
#include "sandbox/world/Replays.h"
#include "sandbox/world/Tribes.h"

namespace {

constexpr std::array Camps{0.0f, 2000.0f};  // where the attackers and the defenders come from
constexpr float Wall = 1500;                // where the defenders' buildings begin
constexpr int LargestBand = 60;

// Several fighters on the field can share one Warrior, because SendNext starts again at the front
// of the list when it has sent everyone.
struct Warrior {
  int ID;  // in the log
  const AvatarInst* Values;
};

// After TrainedTo, the Values in Warriors point to avatars held by Trained, so the two lists must
// stay together.
struct LineUp {
  std::vector<Warrior> Warriors;
  std::vector<TemporaryAvatar> Trained;  // the values of those who are not as they are
};

// Keeps only a reference to the village, which must outlive the skirmish.
class Skirmish {
 public:
  Skirmish(LineUp attackers, LineUp defenders, const TribeInst& village, std::vector<BuildingInst*> towers)
      : m_line_ups{std::move(attackers), std::move(defenders)}, m_village(village), m_towers(std::move(towers)) {}

  bool Fight(int attackers, const CombatInst* log = nullptr);  // true when the house falls
  float Seconds() const { return m_time; }

 private:
  // GameID tells apart fighters who share a warrior. NextStrike starts at 0, so the first strike
  // falls as soon as a target is in reach.
  struct Fighter {
    Warrior Who;
    int Team, GameID;
    float Place, Lane, HP;
    float NextStrike = 0;
    bool Walks = false;
  };

  void SendNext(int team);
  void Act(Fighter& fighter, float seconds);
  Fighter* NearestFoe(const Fighter& fighter);
  void ShootFromTowers();
  void Bury();
  void Log(ActionType type, int actor_id, const Fighter* fighter = nullptr, float place = 0, int object = 0,
           int target = 0);

  const std::array<LineUp, 2> m_line_ups;
  const TribeInst& m_village;
  const std::vector<BuildingInst*> m_towers;
  const CombatInst* m_log = nullptr;
  float m_time = 0, m_house = 0;  // the hit points that it has left
  std::array<int, 2> m_sent{};
  std::vector<Fighter> m_field;
};

// Who has nobody in his formation attacks with all.
LineUp AsTheyAre(const TribeInst& tribe, bool attacks) {
  LineUp line_up;
  // The second list counts only if the first has given no warrior, so a formation without warriors
  // is treated like an empty one. For defenders the second list is empty, and they may end up with
  // nobody.
  for (const auto& list : {FightersOf(tribe), attacks ? tribe.AvatarInstList() : std::vector<AvatarInst*>()}) {
    if (!line_up.Warriors.empty()) break;
    for (const AvatarInst* each : list) {
      if (each->Type == AvatarType::Warrior) line_up.Warriors.push_back({each->ID, each});
    }
  }
  return line_up;
}

// Replaces the values but keeps the ID, so the log still names the tribe's own avatar while the
// generated one of the given grade supplies the strength.
LineUp TrainedTo(int grade, LineUp line_up) {
  for (Warrior& each : line_up.Warriors) {
    AvatarInst* trained = AvatarInfo::GenerateAvatarInst(each.Values->ProtoID, 0, grade, "", false, false);
    line_up.Trained.emplace_back(trained);
    each.Values = trained;
  }
  return line_up;
}

// Neighbours have trained as long as those whom they attack.
LineUp AttackersOf(const TribeInst& tribe, const TribeInst& village) {
  return IsMadeUp(tribe) ? TrainedTo(village.MaxWarriorGrade(), AsTheyAre(tribe, true)) : AsTheyAre(tribe, true);
}

// Takes the first normal attack that is not for rage mode. Returns 0 if there is none; IDs of 0 or
// less are skipped without a lookup.
int StrikeOf(const AvatarInst& warrior) {
  for (const int id : warrior.CurSkillIDs) {
    const SkillData* row = id > 0 ? DataBank().GetSkillData(id) : nullptr;
    if (row && row->MyType() == SkillType::NormalAttack && !row->RageMode) return id;
  }
  return 0;
}

// As on the field.
float DamageOf(const AvatarInst& striker, const AvatarInst& target) {
  const float defence = target.CurDefPhysx();
  return striker.CurAttack() * (1 - defence / (defence + 50 + 5 * static_cast<float>(striker.Grade)));
}

bool Skirmish::Fight(int attackers, const CombatInst* log) {
  constexpr float Moment = 0.1f, LongestFight = 150;             // seconds
  constexpr std::array First{1.0f, 4.0f}, Between{1.0f, 10.0f};  // warriors of each side
  const std::vector<BuildingInst*> houses = m_village.FindBuildingInstsByType(BuildingType::Home);
  m_log = log;
  // Without a house, a single hit point stands in for it, so that the attackers can still win.
  m_house = houses.empty() ? 1 : houses.front()->CurHP();
  m_sent = {};
  m_field.clear();
  std::array next = First;
  float next_shots = 0;
  const auto is_attacker = [](const Fighter& each) { return each.Team == 0; };
  for (m_time = Moment; m_time < LongestFight; m_time += Moment) {
    for (const int team : {0, 1}) {
      // Attackers come at 1, 2, 3 seconds and so on until the band is complete. Defenders come at
      // 4, 14, 24 seconds with no limit but the end of the fight.
      if (m_time < next[team] || (team == 0 && m_sent[0] == attackers)) continue;
      next[team] += Between[team];
      SendNext(team);
    }
    for (Fighter& each : m_field) {
      // Someone struck down earlier in this step is still in the list, but may no longer act.
      if (each.HP > 0) Act(each, Moment);
    }
    if (m_time >= next_shots) {
      constexpr float BetweenShots = 1.5f;
      next_shots += BetweenShots;
      ShootFromTowers();
    }
    Bury();
    // Checked before the attackers are counted, so a house that falls in the same step as the last
    // attacker is still a victory. Running out of time is a defeat.
    if (m_house <= 0) {
      if (!houses.empty()) Log(ActionType::BuildingDeath, houses.front()->ID, nullptr, Wall, 1);
      return true;
    }
    if (m_sent[0] == attackers && std::ranges::none_of(m_field, is_attacker)) return false;
  }
  return false;
}

void Skirmish::SendNext(int team) {
  constexpr int Lanes = 84, BetweenLanes = 37;
  const std::vector<Warrior>& warriors = m_line_ups[team].Warriors;
  // Counts even when there is nobody to send. Otherwise a side without warriors would never
  // complete its band, and Fight would run on until its time is over.
  const int index = m_sent[team]++;
  if (warriors.empty()) return;
  const Warrior& next = warriors[static_cast<std::size_t>(index) % warriors.size()];
  // Attackers get the odd numbers 1, 3, 5 and defenders the even ones 2, 4, 6, so 0 is free to
  // mean no fighter. The number also spreads them over the lanes: 1, 2 and 3 go to lanes 37, 74
  // and 27.
  const int id = 2 * index + team + 1;
  m_field.push_back({next, team, id, Camps[team], static_cast<float>(id * BetweenLanes % Lanes), next.Values->CurHP()});
  Log(ActionType::CreateAvatar, next.ID, &m_field.back(), Camps[team]);
}

void Skirmish::Act(Fighter& fighter, float seconds) {
  const AvatarInst& who = *fighter.Who.Values;
  const float forward = fighter.Team == 0 ? 1 : -1;
  Fighter* foe = NearestFoe(fighter);
  // The house is a target for attackers only, and only while no defender is alive.
  if (!foe && fighter.Team == 1) return;
  const float goal = foe ? foe->Place : Wall;
  // The distance is measured in the fighter's own direction. A foe who is already behind him gives
  // a negative value and thus counts as in reach.
  const bool is_there = (goal - fighter.Place) * forward <= who.MyData()->ShootDistance;
  // True only when walking has to start or stop, so the log gets one action for each change
  // instead of one for each step.
  if (fighter.Walks == is_there) {
    fighter.Walks = !is_there;
    Log(is_there ? ActionType::StopMove : ActionType::Movement, fighter.Who.ID, &fighter,
        is_there ? fighter.Place : Camps[1 - fighter.Team]);
  }
  if (!is_there) {
    fighter.Place += forward * who.CurMoveSpeed() * seconds;
  } else if (m_time >= fighter.NextStrike) {
    // The speed is in strikes per minute: 40 gives a pause of 1.5 seconds.
    fighter.NextStrike = m_time + 60 / who.CurAttSpeed();
    Log(ActionType::UseSkill, fighter.Who.ID, &fighter, 0, StrikeOf(who), foe ? foe->GameID : 0);
    if (foe) {
      foe->HP -= DamageOf(who, *foe->Who.Values);
    } else {
      m_house -= who.CurAttack();
    }
  }
}

// Compares places only and ignores lanes. Of two foes equally near, the one sent earlier is
// chosen.
Skirmish::Fighter* Skirmish::NearestFoe(const Fighter& fighter) {
  Fighter* nearest = nullptr;
  for (Fighter& each : m_field) {
    if (each.Team == fighter.Team || each.HP <= 0) continue;
    if (!nearest || std::abs(each.Place - fighter.Place) < std::abs(nearest->Place - fighter.Place)) nearest = &each;
  }
  return nearest;
}

// Each at the attacker who has come the farthest.
void Skirmish::ShootFromTowers() {
  for (const BuildingInst* tower : m_towers) {
    Fighter* first = nullptr;
    for (Fighter& each : m_field) {
      if (each.Team == 0 && each.HP > 0 && (!first || each.Place > first->Place)) first = &each;
    }
    // Towers count as standing at the wall: with a range of 400, they reach attackers from place
    // 1100 on. Their shots ignore defence.
    if (!first || first->Place < Wall - tower->MyData()->RangeMax) continue;
    Log(ActionType::BuildngUseSkill, tower->ID);
    first->HP -= tower->CurAttack();
  }
}

// The only place where fighters leave the field. Act and ShootFromTowers hold pointers into
// m_field, which erasing during their loops would upset.
void Skirmish::Bury() {
  for (const Fighter& each : m_field) {
    if (each.HP <= 0) Log(ActionType::AvatarDeath, each.Who.ID, &each, each.Place);
  }
  std::erase_if(m_field, [](const Fighter& each) { return each.HP <= 0; });
}

void Skirmish::Log(ActionType type, int actor_id, const Fighter* fighter, float place, int object, int target) {
  // Trial fights have no log and leave no actions behind.
  if (!m_log) return;
  ActionInst& action = *Create<ActionInst>();
  action.TribeInstID = m_log->TribeInstID;
  action.ActionTime = m_time;
  action.ActionTypeValue = type;
  action.ActionInstID = actor_id;
  action.ActionGameID = fighter ? fighter->GameID : 0;
  action.TargetObjcetID = object;
  action.TargetGameID = target;
  action.PosX = place;
  action.PosY = fighter ? fighter->Lane : 0;
  KeepAction(*m_log, action);
}

// Needs both tribes of the combat. The defenders keep their present values, even when the
// attackers are trained to match them.
Skirmish FightOf(const CombatInst& combat) {
  const TribeInst& village = *combat.TargetTribeInst();
  return {AttackersOf(*combat.MyTribeInst(), village), AsTheyAre(village, false), village, WatchtowersOf(village)};
}

// The smallest band that brings down the house.
int BandToWin(Skirmish& skirmish) {
  // Returns LargestBand + 1, that is 61, if even the largest band fails.
  int attackers = 1;
  while (attackers <= LargestBand && !skirmish.Fight(attackers)) ++attackers;
  return attackers;
}

void Decide(CombatInst& combat, Skirmish& skirmish, int attackers) {
  constexpr float TimeToFall = 1.5f;
  combat.AttackWin = skirmish.Fight(attackers, &combat);
  // A victory keeps the stars already set but has at least one; a defeat has none.
  combat.FinishStars = combat.AttackWin ? std::max(combat.FinishStars, 1) : 0;
  combat.TotalTime = skirmish.Seconds() + TimeToFall;
}

}  // namespace

// Leaves out the watchtowers and trains the defenders to their tribe's highest warrior grade,
// unlike the fights that are logged.
int UsualBandOf(const TribeInst& attacker, const TribeInst& defender) {
  Skirmish skirmish(AttackersOf(attacker, defender), TrainedTo(defender.MaxWarriorGrade(), AsTheyAre(defender, false)),
                    defender, {});
  return BandToWin(skirmish);
}

void ImagineFight(CombatInst& combat, int attackers) {
  Skirmish skirmish = FightOf(combat);
  Decide(combat, skirmish, attackers);
}

void ImagineFightAgain(CombatInst& combat) {
  if (!combat.MyTribeInst() || !combat.TargetTribeInst()) return;
  Skirmish skirmish = FightOf(combat);
  // Keeps the known result: a victory gets the smallest band that wins, a defeat one warrior
  // fewer. If 8 are needed, a lost fight is shown with 7. The combat stays unchanged if no band
  // fits, as when one warrior would win a lost fight or 60 cannot win a won one.
  const int attackers = BandToWin(skirmish) - (combat.AttackWin ? 0 : 1);
  if (attackers > 0 && attackers <= LargestBand) Decide(combat, skirmish, attackers);
}
