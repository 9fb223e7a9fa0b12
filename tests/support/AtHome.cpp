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
    Hand::Click("ConfirmDlg/UIBtnYes");  // why he is back here, if anything has thrown him out
    return Hand::Click("UILoginBoardcast/BtnConfirm").empty();
  });
}

void AtHome::SetOut(const std::string& name) {
  if (!CommonNetwork::Instance) {
    Engine::LoadScene("Login");
  } else if (!EqualsIgnoreCase(Engine::SceneName(), "Login")) {
    CommonNetwork::Instance->ReturnToLogin();  // as players do, also where the connection has just broken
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
  Run(1);  // the display has slid in
}

void AtHome::VisitAFriend() {
  const int host = Tribe().FriendInstList().at(0)->ProtoID;
  TribeMessages::SubmitGetTribeByID(host);
  AwaitReplies();
  HomeManager::Instance->ReloadTribe(host);
  AwaitHome();
  EXPECT_EQ(HomeManager::Instance->TribeInstID(), host);
}

void AtHome::AwaitReplies() {
  // A server answers in the order in which it was asked. What an answer leads to is asked for after it.
  constexpr int LongestChain = 3;
  const float usual = Haste;
  for (int link = 0; link < LongestChain; ++link) {
    Frame();
    const auto is_answered = std::make_shared<bool>();
    PendingRequest question;
    Await([&] {
      if (*is_answered) return true;
      if (!question) {
        question = TribeMessages::SubmitSyncDateTime();  // again where the connection was lost
        question.OnConfirmed([is_answered] { *is_answered = true; });
      }
      // However slow the server is, the game stands still meanwhile. Only a fight has to go on to hear an answer.
      Haste = question && !Engine::HasFixedSteps ? 0 : 1;
      return false;
    });
  }
  Haste = usual;
  Frame();
}

void AtHome::AwaitText(const std::string& name, const std::string& text) {
  Await([&] { return Read(name) == text; });
  EXPECT_EQ(Read(name), text);
}

void AtHome::LetPass(int seconds) {
  const DateTime then = CommonManager::CurDateTime().AddSeconds(seconds - 1);
  sandbox.Tell("game clock " + std::to_string(seconds));
  Await([&] { return CommonManager::CurDateTime() >= then; });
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
