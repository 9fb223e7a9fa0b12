#pragma once

#include <string>

#include "app/scenes/SceneChange.h"
#include "platform/base/Enum.h"
#include "tests/ui/seamap/AtSea.h"
#include "world/HomeManager.h"

// Where a player can be.
ENUM(Whereabouts, Login, FirstBattle, ChiefsCreation, Story, Loading, Home, Visit, Map, Battle, BossBattle, Replay)

// Goes there from the login, as a new account.
class Everywhere : public AtSea {
 protected:
  static constexpr int FirstLevel = 110101;

  Everywhere() { Haste = 20; }

  // The tribe is the kind that gets there; `name` is the rest of the account's name. The scene "loading" stands only
  // while the server is silent, and so it is left.
  void GoTo(Whereabouts place, const std::string& name, const std::string& grown = "grown") {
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
        Enter(grown + name);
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
