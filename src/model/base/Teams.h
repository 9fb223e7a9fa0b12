#pragma once

// The two sides of a battle. The attackers are the player's side, except in the replay of a defence.
constexpr int AttackingTeam = 0;  // starts at the left end of the battlefield
constexpr int DefendingTeam = 1;

// The team of everybody in the village, except raiders (Raid::Team) and a boss that defends the village
// (DefendingTeam).
constexpr int VillageTeam = 0;
