#pragma once

#include <string>
#include <vector>

#include "tests/whole/Everywhere.h"

// Between them these show all that listens to a reply. A screen that begins to listen belongs here, too.
struct ListeningScreen {
  std::string Name;
  Whereabouts Place;
  void (*Open)() = [] {};
  // After that: what is tapped, "type FIELD", "await OBJECT", or a command to the sandbox. A silent server leaves a
  // screen waiting for its answer.
  std::vector<std::string> Steps = {};
  std::string Tribe = "grown";
};

std::vector<ListeningScreen> ListeningScreens();
inline void PrintTo(const ListeningScreen& screen, std::ostream* out) { *out << screen.Name; }
