#pragma once

// Compares the player's tribe with what the server holds, field by field. It ends the game, as the server's records take
// the place of the client's.
void ExpectServersTribe();
