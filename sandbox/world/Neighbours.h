#pragma once

class ActivityInst;
class CombatInst;
class TribeInst;

// Some tribes are played by the computer. Five of them are neighbours, who attack and help players. The others are
// strangers, who fill the rankings and can become fans of players.

// Whether the player has finished the tutorial and his first day is over. Until then, no neighbour attacks his village.
bool IsSettled(const TribeInst& tribe);

// Returns a neighbour whose grade is similar to the tribe's grade: one of the two with the nearest grades, at random.
const TribeInst& DrawRival(const TribeInst& tribe);
// Adds an unread report of an attack on the tribe. `seconds` is its duration, or 0 if an island was lost without a
// fight.
CombatInst& ReportAttack(TribeInst& tribe, const TribeInst& attacker, double hours_ago, float seconds, bool is_lost);
// Simulates an attack during the player's absence, if one is due. Players who return daily are attacked about every
// third night.
void SimulateAttackDuringAbsence(TribeInst& tribe);

// Lets one of the tribe's friends begin a hunt, at most once a day. Returns null if no hunt begins.
ActivityInst* BeginHuntOfFriend(const TribeInst& tribe);
// Invents when the tribes that the computer plays were last online.
void UpdateLastVisitsOfNeighbours();
// At most once a day, lets tribes that the computer plays raise their VIP level, buy a horse or improve their
// equipment. Players read about it in the news.
void ImproveNeighboursDaily();
// Puts the neighbours' warriors into their formations, and a boss on each of their pedestals.
void GiveNeighboursDefenders();
// Gives goods and experience to the tribes that are played by the computer, unless they have experience already.
void GiveNeighboursGoods();
