#pragma once

#include <ostream>
#include <string>
#include <vector>

#include "net/protocol/NetProtocol.h"

// What a player does, by the request that comes of it.
struct Deed {
  NetProtocol Request;
  void (*Open)();
  // After that: what is tapped, "type FIELD TEXT", "open" for once more, or a command to the sandbox. The last tap is
  // the deed.
  std::vector<std::string> Steps;
  std::string Tribe = "grown";
};

std::vector<Deed> DeedsOnTheStrip();  // with one's own buildings
std::vector<Deed> DeedsOnPanels();    // which can be opened on a visit, too
inline void PrintTo(const Deed& deed, std::ostream* out) { *out << deed.Request.Name(); }
