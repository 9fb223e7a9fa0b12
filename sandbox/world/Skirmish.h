#pragma once

class CombatInst;
class TribeInst;

// Fights that nobody has seen, so that they have an outcome and a replay. The attackers come together, the defenders
// one after the other as they wake up; they meet, strike and fall, while each watchtower shoots, and the fight ends
// with the house or with the last attacker.

// How many warriors of that tribe it takes to bring down a village of the defender's grade that has no watchtower.
int UsualBandOf(const TribeInst& attacker, const TribeInst& defender);
// Its outcome, its length and its log.
void ImagineFight(CombatInst& combat, int attackers);
// For a combat that is long over and has no log: with as many attackers as it takes to end as it did. Without a log
// again where it cannot have ended so.
void ImagineFightAgain(CombatInst& combat);
