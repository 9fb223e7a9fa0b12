#pragma once

#include <ostream>
#include <string>
#include <vector>

#include "net/protocol/NetProtocol.h"
#include "tests/whole/AtAnyPlace.h"

// An action of the player that sends a request, and the taps that lead to it. Some tests do each of these actions with
// a server that refuses the request, or that does not answer.
struct TestAction {
  NetProtocol Request;  // the request that the action sends
  void (*Open)();       // opens the panel or place where the action begins
  // What the test does after it has called Open. The last step is the action itself. Each step is the name of an object
  // to tap, or one of these:
  //   type FIELD TEXT    types into a text field
  //   await OBJECT       waits until the object is visible
  //   win LEVEL          plays and wins a level
  //   open               calls Open again
  //   game ...           a command to the sandbox
  std::vector<std::string> Steps;
  std::string Tribe = "grown";            // the kind of tribe that the sandbox creates, such as "young"
  Whereabouts Place = Whereabouts::Home;  // where the player is before Open
  std::string Mission;  // attributes of a row that is added to LocalMissionData, if the action needs it
};

std::vector<TestAction> ActionsOnTheStrip();  // in the player's own village
std::vector<TestAction> ActionsOnPanels();   // on panels, most of which also open while the player visits another tribe
std::vector<TestAction> ActionsElsewhere();  // in battles, and before the player first comes home
inline void PrintTo(const TestAction& action, std::ostream* out) { *out << action.Request.Name(); }
