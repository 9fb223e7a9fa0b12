#pragma once

// Ends the scene, and resets what the game stores in static variables: the player and the settings, the records, the
// tables, the servers. Otherwise the next test of the same process would find them.
void EndRun();
