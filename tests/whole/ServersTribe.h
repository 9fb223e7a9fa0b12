#pragma once

// Compares the player's tribe with what the server holds, field by field; the two may have noted a time by clocks that
// were so many seconds apart. It ends the game, as the server's records take the place of the client's.
void ExpectServersTribe(double seconds_apart = 10);
