#pragma once

// The two sides of a battle, as units, buildings and combat logs name them in `Team`. In the village everybody belongs
// to team 0, except for raiders: see Raid::Team.
constexpr int AttackingTeam = 0;  // starts at the left end of the strip; the player's, except in the replay of a defence
constexpr int DefendingTeam = 1;  // starts at the right end
