#pragma once

#include <set>
#include <string>

// Compares the player's tribe with what the server holds, field by field; the two may have noted a time by clocks that
// were so many seconds apart. Of the kinds that are untold the client may lack records. It ends the game, as the
// server's records take the place of the client's.
void ExpectServersTribe(double seconds_apart = 10, const std::set<std::string>& untold = {});
