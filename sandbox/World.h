#pragma once

#include <string>

class TribeInst;

// Loads the tables, and makes the rules of the game work as on a server. Once a run, before all else.
void BeginWorld();

// A new player's tribe, as the tables describe it: the village, the chief and two warriors on their seats.
TribeInst* FoundTribe(int account, const std::string& name);
