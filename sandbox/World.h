#pragma once

#include <string>

#include "data/ProductStack.h"

class CombatInst;
class TaskInst;
class TribeInst;

// Loads the tables, and makes the rules of the game work as on a server. Once a run, before all else.
void BeginWorld();

// A new player's tribe, as the tables describe it: the village, the chief and two warriors on their seats.
TribeInst* FoundTribe(int account, const std::string& name);

// Ends a battle, and after a victory gives the tribe what the task pays.
struct Battle {
  TaskInst* Task = nullptr;  // that it was about, if any
  ProductStacks Rewards;
};
Battle FinishBattle(CombatInst& combat, float seconds, bool is_won, int stars);
