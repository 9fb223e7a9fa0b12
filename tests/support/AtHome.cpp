#include "tests/support/AtHome.h"

#include <memory>

#include "app/scenes/UIFogBoard.h"
#include "battle/BattleManager.h"
#include "model/social/FriendInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

void AtHome::Enter(const std::string& name) {
  SetOut(name);
  AwaitHome();
}

void AtHome::OpenLoginBox() {
  Await([] {
    Hand::Click("ConfirmDlg/UIBtnYes");  // the message that explains why the player is back at the login, if any
    return Hand::Click("UILoginBoardcast/BtnConfirm").empty();
  });
}

// Returns to the login if necessary, registers a new account and enters the game.
void AtHome::SetOut(const std::string& name) {
  if (!CommonNetwork::Instance) {
    Engine::LoadScene("Login");
  } else if (!EqualsIgnoreCase(Engine::SceneName(), "Login")) {
    CommonNetwork::Instance->ReturnToLogin();
  }
  OpenLoginBox();
  Await([&name] { return Hand::Type("UIInputUsername", name).empty(); });
  Await([] { return Hand::Type("UIInputPassword", "secret").empty(); });
  ClickSoon("BtnRegister");
  ClickSoon("BtnEnterGame");
}

void AtHome::LogInAgain() {
  AwaitReplies();
  CommonNetwork::Instance->ReturnToLogin();
  OpenLoginBox();
  ClickSoon("BtnLogin");
  ClickSoon("BtnEnterGame");
}

void AtHome::AwaitHome() {
  bool is_open = false;
  Listener ear;
  ear.Listen(UIFogBoard::OnFogFilled,
             [&is_open](UIFogBoard&, bool filled) { is_open = !filled && Engine::SceneName() == "home"; });
  Await([&is_open] { return is_open; });
  AwaitReplies();
  Run(1);  // until the buttons at the edges of the screen have slid in
}

void AtHome::VisitAFriend() {
  const int host = Tribe().FriendInstList().at(0)->ProtoID;
  TribeMessages::SubmitGetTribeByID(host);
  AwaitReplies();
  HomeManager::Instance->ReloadTribe(host);
  AwaitHome();
  EXPECT_EQ(HomeManager::Instance->TribeInstID(), host);
}

// Waits until the server has handled all requests. For this, asks the server for the time, and waits for the answer. As
// the server handles requests in order, it has handled all earlier ones by then, too. This is done three times, because
// a reply can make the client send further requests.
//
// Game time stops while an answer is pending. Otherwise more game time would pass with a slow server than with a fast
// one.
void AtHome::AwaitReplies() {
  constexpr int MostRequestsInAChain = 3;
  const float usual_haste = Haste;
  for (int round = 0; round < MostRequestsInAChain; ++round) {
    Frame();
    const auto is_answered = std::make_shared<bool>();
    PendingRequest time_request;
    Await([&] {
      if (*is_answered) return true;
      if (!time_request) {  // not sent yet, or lost
        time_request = TribeMessages::SubmitSyncDateTime();
        time_request.OnConfirmed([is_answered] { *is_answered = true; });
      }
      // Haste is the speed of game time in Await. There are two cases in which game time must not stop. In a battle,
      // frames without game time do nothing, so they would not read the answer. And if the request could not be sent,
      // the client has to reconnect first, which it does after a second of game time.
      const bool can_stop_time = time_request && !Engine::HasFixedSteps;  // HasFixedSteps is true in battles
      Haste = can_stop_time ? 0 : 1;
      return false;
    });
  }
  Haste = usual_haste;
  Frame();
}

void AtHome::AwaitText(const std::string& name, const std::string& text) {
  Await([&] { return Read(name) == text; });
  EXPECT_EQ(Read(name), text);
}

void AtHome::LetPass(int seconds) {
  const DateTime new_time = CommonManager::CurDateTime().AddSeconds(seconds - 1);
  sandbox.Tell("game clock " + std::to_string(seconds));
  Await([&] { return CommonManager::CurDateTime() >= new_time; });
}

Building& AtHome::BuildSecond(int proto_id) {
  BuildingMessages::SubmitCreateBuilding(Tribe().ID, proto_id, PayWith::Goods);
  AwaitReplies();
  ClickSoon("UIBtnMoveOK");
  Building& second = *WorldManager::Instance->FindBuildingsByID(proto_id).at(1);
  ClickSoon("BtnFinish_" + std::to_string(second.InstID));
  AwaitReplies();
  return second;
}

void AtHome::AwaitFight() {
  Await([] {
    Hand::Click("UIBattlePrepare/UIBtnStart");
    return BattleManager::Instance && BattleManager::Instance->IsFighting();
  });
}

TribeInst& AtHome::Tribe() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) throw std::runtime_error("the player has no tribe");
  return *tribe;
}
