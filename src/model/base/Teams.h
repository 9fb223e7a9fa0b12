#pragma once

// The two sides of a battle: the values of the field `Team` of units, buildings and logged actions. The attackers start
// at the left end of the battlefield. They are the player's side, except in the replay of a defence.
constexpr int AttackingTeam = 0;
constexpr int DefendingTeam = 1;

// The team of everybody in the village, except raiders (Raid::Team) and a boss that defends the village
// (DefendingTeam).
constexpr int VillageTeam = 0;
