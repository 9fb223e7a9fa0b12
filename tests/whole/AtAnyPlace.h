#pragma once

#include <string>

#include "app/scenes/SceneChange.h"
#include "platform/base/Enum.h"
#include "tests/ui/seamap/AtSea.h"
#include "world/HomeManager.h"

// The places where a player can be. To reach one of those after Story, GoTo first enters the player's own village.
ENUM(Whereabouts, Login, FirstBattle, ChiefsCreation, Story, Loading, Home, Visit, Map, Battle, BossBattle, Replay)

// Base of the tests that are repeated in several scenes: GoTo leads from the login to any place of the game.
class AtAnyPlace : public AtSea {
 protected:
  static constexpr int FirstLevel = 110101;

  AtAnyPlace() { Haste = 20; }

  // Creates an account and plays until the player is at `place`. Only Whereabouts::Login needs no account.
  //
  // The name of the account decides which tribe the sandbox creates for it. So the account's name is a word such as
  // "new" or "prepare", followed by `name`. For places that are reached from home, this word is `tribe`.
  //
  // For Whereabouts::Loading, the server stops answering requests, because the scene "loading" ends when the server
  // sends the tribe.
  void GoTo(Whereabouts place, const std::string& name, const std::string& tribe = "grown") {
    switch (place) {
      case Whereabouts::Login:
        if (!IsAtLogin()) Engine::LoadScene("Login");
        return AwaitShown("UILoginBoardcast/BtnConfirm");
      case Whereabouts::FirstBattle:
        SetOut("new" + name);
        return AwaitScene("battle");
      case Whereabouts::ChiefsCreation:
      case Whereabouts::Story:
        SetOut("prepare" + name);
        ClickSoon("BtnChoice0");
        if (place == Whereabouts::Story) NameTheChief(name);
        return;
      default:
        Enter(tribe + name);
        if (!HasFatalFailure()) LeaveHomeFor(place);
    }
  }
  void GoToMap() {
    Tap("BtnMap");
    ASSERT_TRUE(HomeManager::Instance->CurShowMap());
  }
  void GoToBattle() {
    ASSERT_TRUE(Ticket().BeginTask(FirstLevel));
    AwaitFight();
  }

  static bool IsAtLogin() { return EqualsIgnoreCase(Engine::SceneName(), "login"); }

  // Goes from home to a place that can only be reached from there.
  void LeaveHomeFor(Whereabouts place) {
    switch (place) {
      case Whereabouts::Loading:
        sandbox.Tell("game silent");
        SceneChange::LoadScene("home", Tribe().ID);
        AwaitScene("loading");
        return Run(0.2f);
      case Whereabouts::Visit:
        return VisitAFriend();
      case Whereabouts::Map:
        return GoToMap();
      case Whereabouts::Battle:
        GoToMap();
        return GoToBattle();
      case Whereabouts::BossBattle:
        JoinTheWorldBoss();
        return;
      case Whereabouts::Replay:
        ASSERT_TRUE(Ticket().BeginCombatReplay(*Tribe().IslandCombatInstList.at(0)));
        return AwaitFight();
      default:
        return;
    }
  }

 private:
  void NameTheChief(const std::string& name) {
    Type("InputBox", name);
    ClickSoon("UIBtnContinue");
    AwaitScene("play");
  }
};
