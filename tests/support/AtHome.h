#pragma once

#include <string>

#include "tests/support/Online.h"

class Building;
class TribeInst;

// Base of the tests that play with a tribe, in the village or elsewhere. The sandbox is their server. The player's name
// decides which tribe it creates: "grown" has much of everything, "young" has just begun; see the README.
//
//   TEST_F(AtHome, TheBagOpens) {
//     Enter("grown");
//     Click("BtnBag");
//   }
class AtHome : public Online {
 protected:
  // Registers a new account, logs in and waits until the home village is visible.
  void Enter(const std::string& name);
  // Registers a new account and logs in. Does not wait for the village, because some players begin elsewhere: a player
  // with the name "new", for example, begins with a battle.
  void SetOut(const std::string& name);
  // Returns to the login and logs in with the same account, without waiting for a scene.
  void LogInAgain();
  void OpenLoginBox();  // closes the messages that cover the login dialog
  void AwaitHome();     // waits until the curtain opens on a village
  void VisitAFriend();
  // Waits until the server has handled all requests, also those that the client sends because of the replies.
  void AwaitReplies();
  void AwaitText(const std::string& name, const std::string& text);
  void LetPass(int seconds);  // moves the server's clock forward, and waits until the client's clock follows
  // Buys a second building of this kind, and finishes its construction at once.
  Building& BuildSecond(int proto_id);
  // Waits until the requested battle has begun. If the battle has a panel for preparations, presses Start there.
  void AwaitFight();

  static TribeInst& Tribe();  // the player's tribe; throws if there is none
};
