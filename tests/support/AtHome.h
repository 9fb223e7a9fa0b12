#pragma once

#include <string>

#include "tests/support/Online.h"

class Building;
class TribeInst;

// Plays from the login on, as a tribe that the sandbox chooses by the name: "grown", "young", ...
//
//   TEST_F(AtHome, TheBagOpens) {
//     Enter("grown");
//     Click("BtnBag");
//   }
class AtHome : public Online {
 protected:
  // Registers, and plays on until the curtain has opened on the home.
  void Enter(const std::string& name);
  // Registers and enters the game, wherever that leads.
  void SetOut(const std::string& name);
  // Leaves for the login and enters the game again, wherever that leads.
  void LogInAgain();
  void OpenLoginBox();  // past all that is told before
  void AwaitHome();
  void VisitAFriend();
  // Until all that was asked so far is answered.
  void AwaitReplies();
  void AwaitText(const std::string& name, const std::string& text);
  void LetPass(int seconds);  // on the clock of the server, and until the client has heard of it
  // Buys the second building of its kind, and ends the work on it at once.
  Building& BuildSecond(int proto_id);
  // A battle that has been asked for begins; its preparation is passed over.
  void AwaitFight();

  static TribeInst& Tribe();  // the player's
};
