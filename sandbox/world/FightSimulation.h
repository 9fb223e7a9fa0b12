#pragma once

class CombatInst;
class TribeInst;

// Simulates attacks that no client has played, or whose log is missing. They get a result and a log for the replay.

// Returns how many attackers would defeat the defender if his warriors were fully trained, but he had no watchtowers.
// 61 means that 60 are not enough.
int AttackersNeededFor(const TribeInst& attacker, const TribeInst& defender);
// Simulates the attack and saves its result, duration and log.
void SimulateFight(CombatInst& combat, int attackers);
// Creates the missing log of an old attack, by simulating an attack that ends with the known result. If that is not
// possible, there is no log.
void SimulateKnownFight(CombatInst& combat);
