#pragma once

class CombatInst;
class TribeInst;

// Simulates attacks that no client has played, or whose log is missing. They get a result and a log for the replay.
//
// The attackers start one second apart, the defenders ten seconds apart. When they meet, they fight, and watchtowers
// shoot at the attackers. The attack ends when the main house is destroyed, when no attacker is left, or after 150
// seconds.

// Returns how many attackers it takes to destroy the defender's main house, or 61 if 60 are not enough. Leaves out the
// defender's watchtowers, and assumes that all his warriors have the highest grade that they can reach. So building
// watchtowers or upgrading warriors does not increase this number.
int AttackersNeededFor(const TribeInst& attacker, const TribeInst& defender);
// Simulates the attack and saves its result, duration and log.
void SimulateFight(CombatInst& combat, int attackers);
// For an old attack whose result is known, but whose log is missing: creates a log by simulating the attack. Chooses
// the number of attackers so that the simulation ends with the known result. If that is not possible, there is no log.
void SimulateKnownFight(CombatInst& combat);
