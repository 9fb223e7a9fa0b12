#pragma once

class ActivityInst;
class CombatInst;
class TribeInst;

// Some tribes are played by the computer, so that the world is alive for a single player. This file is about what these
// tribes do. Five of them are neighbours, who attack and help players. The others are strangers, who fill the rankings
// and become fans.

// Whether the player has finished the tutorial, and his first day is over. Before that, neighbours do not attack his
// village and place no orders with his tribe.
bool IsSettled(const TribeInst& tribe);

// Returns a neighbour whose grade is similar to the tribe's grade: one of the two with the nearest grades, at random.
const TribeInst& DrawRival(const TribeInst& tribe);
// Adds an unread report of a finished attack on the tribe. `seconds` is how long the battle has lasted. It is 0 if the
// tribe has lost an island without a fight, or if SimulateFight sets the duration later.
CombatInst& ReportAttack(TribeInst& tribe, const TribeInst& attacker, double hours_ago, float seconds, bool is_lost);
// Simulates an attack during the player's absence, if one is due. Players who return daily are attacked about every
// third night. There are usually about enough attackers to defeat a village without watchtowers, and more after each
// failed attack.
void SimulateAttackDuringAbsence(TribeInst& tribe);

// Lets one of the tribe's friends begin to hunt a boss, so that the player can help. Chooses only among friends that
// are played by the computer. That happens at most once a day. Returns null if no hunt begins.
ActivityInst* BeginHuntOfFriend(const TribeInst& tribe);
// Invents when the tribes that the computer plays were last online: each neighbour at some time in the last few hours,
// each stranger at some time in the last day.
void UpdateLastVisitsOfNeighbours();
// At most once a day, lets neighbours or strangers raise their VIP level, buy a horse and improve their equipment.
// Players read about it in the news.
void ImproveNeighboursDaily();
// Puts the neighbours' warriors into their formations, and a boss on each of their pedestals.
void GiveNeighboursDefenders();
// Gives goods and experience to the tribes that are played by the computer. The amounts fit the grades of the tribes.
// Leaves out tribes that have experience already.
void GiveNeighboursGoods();
