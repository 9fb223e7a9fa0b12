#pragma once

#include <string>
#include <vector>

#include "tests/whole/AtAnyPlace.h"

// A screen on which panels react to replies of the server. DamagedRepliesTest opens all screens that the function
// ListeningScreens returns. If you write a panel that listens to replies, add a screen with this panel there.
struct ListeningScreen {
  std::string Name;
  Whereabouts Place;       // where the player is before Open
  void (*Open)() = [] {};  // opens the panels
  // What the test does after it has called Open. Each step is the name of an object to tap, "type FIELD", "await
  // OBJECT", or a command to the sandbox. After "game silent" the server does not reply, so the screen keeps waiting
  // for a reply.
  std::vector<std::string> Steps = {};
  std::string Tribe = "grown";  // the kind of tribe that the sandbox creates, such as "young"
};

std::vector<ListeningScreen> ListeningScreens();
inline void PrintTo(const ListeningScreen& screen, std::ostream* out) { *out << screen.Name; }
