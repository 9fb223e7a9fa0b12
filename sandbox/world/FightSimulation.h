#pragma once

class CombatInst;
class TribeInst;

// Simulates attacks that no client has played, or whose log is missing. They get a result and a log for the replay.

// Returns how many attackers are needed to win, or 61 if even 60 would lose. Assumes that the defender has
// fully trained warriors and no watchtowers.
int AttackersNeededFor(const TribeInst& attacker, const TribeInst& defender);
// Simulates the attack and saves its result, duration and log.
void SimulateFight(CombatInst& combat, int attackers);
// Simulates an attack whose result is already known, to get a log for the replay.
void SimulateKnownFight(CombatInst& combat);
