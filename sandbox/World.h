#pragma once

#include <string>

class TribeInst;

// A new player's tribe, as the tables describe it: the village, the chief and two warriors on their seats.
TribeInst* FoundTribe(int account, const std::string& name);

// Servers count their records from a low number on, far from those that clients make themselves.
void CountRecordsAsServersDo();
