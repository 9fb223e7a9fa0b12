#pragma once

// Ends the scene, and resets everything that the game stores in static variables: the player and the settings, the
// records, the tables, the servers. The next test of the same process then begins as if the program had just started.
void EndRun();
