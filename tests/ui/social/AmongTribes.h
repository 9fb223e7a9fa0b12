#pragma once

#include <string>
#include <vector>

#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/Requests.h"
#include "platform/base/Texts.h"
#include "platform/ui/Ui.h"
#include "platform/ui/touch/Hand.h"
#include "tests/ui/battle/InBattle.h"
#include "world/HomeManager.h"

// Plays the screens about other tribes, against a sandbox and its made-up tribes.
class AmongTribes : public InBattle {
 protected:
  // With all that follows from it, until the panels stand still.
  void Tap(const std::string& name) {
    ClickSoon(name);
    Settle();
  }
  void Settle() {
    for (int round = 0; round < 2; ++round) {  // rows ask for their tribes
      AwaitReplies();
      Run(0.45f);
    }
  }
  void OpenChat() {
    Tap("BtnMail");
    Tap("TabChat");
  }

  // The server refuses what the button asks for, and nothing else.
  void ClickToBeRefused(const std::string& name, std::optional<NetProtocol> request = {}) {
    AwaitReplies();
    bool is_refused = false;
    Listener ear;
    ear.Listen(Requests::OnRequestFailed, [&](NetProtocol failed) {
      if (request ? failed != *request : failed == NetProtocol::EVENT_MGS_SYNC_DATETIME) return;  // not the heartbeat
      is_refused = true;
      sandbox.Tell("game good");
    });
    sandbox.Tell("game refusing");
    Click(name);
    Await([&is_refused] { return is_refused; });
    Settle();
  }

  // What stands on the shown labels of that name, from the top down.
  static std::vector<std::string> ReadAll(std::string_view name) {
    std::vector<Label*> labels = Engine::Root().AllBelow<Label>();
    std::erase_if(labels, [name](Label* each) { return !each->Object().IsShown() || each->Object().Name() != name; });
    std::ranges::stable_sort(labels, {}, [](Label* each) { return -each->Object().WorldPosition().y; });
    std::vector<std::string> texts;
    for (const Label* each : labels) texts.push_back(each->Letters());
    return texts;
  }

  // Until another tribe stands on the strip, or with the player's name his own.
  void AwaitHomeOf(const std::string& name) {
    AwaitText("UILabelTribeName", name);
    Await([] { return !HomeManager::Instance->CurShowMap(); });
    Run(2);
  }
};
