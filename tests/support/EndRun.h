#pragma once

// Ends the scene, and forgets all that the game keeps beside it: the player and his settings, the records, the tables,
// the servers. What comes next in this process begins as a new run does.
void EndRun();
