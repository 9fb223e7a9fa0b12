#pragma once

// The two sides of a battle, as units, buildings and combat logs name them in `Team`. The attackers start at the left
// end of the strip. They are the player's side, except in the replay of a defence.
constexpr int AttackingTeam = 0;
constexpr int DefendingTeam = 1;

// Everybody in the village, except for raiders: see Raid::Team.
constexpr int VillageTeam = 0;
