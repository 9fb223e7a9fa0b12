#pragma once

#include <ostream>
#include <string>
#include <vector>

#include "net/protocol/NetProtocol.h"
#include "tests/whole/Everywhere.h"

// What a player does, by the request that comes of it.
struct Deed {
  NetProtocol Request;
  void (*Open)();
  // After that: what is tapped, "type FIELD TEXT", "await OBJECT", "win LEVEL", "open" for once more, or a command to
  // the sandbox. The last tap is the deed.
  std::vector<std::string> Steps;
  std::string Tribe = "grown";
  Whereabouts Place = Whereabouts::Home;
  std::string Mission;  // the attributes of a row that the game's own table lacks
};

std::vector<Deed> DeedsOnTheStrip();  // with one's own buildings
std::vector<Deed> DeedsOnPanels();    // which can be opened on a visit, too
std::vector<Deed> DeedsElsewhere();   // in battles, and before the first day at home
inline void PrintTo(const Deed& deed, std::ostream* out) { *out << deed.Request.Name(); }
