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

// Base of tests of the screens that show other tribes. The sandbox generates these tribes.
class AmongTribes : public InBattle {
 protected:
  // Clicks as soon as the button accepts it, and waits for the replies and animations that follow.
  void Tap(const std::string& name) {
    ClickSoon(name);
    Settle();
  }
  void Settle() {
    for (int round = 0; round < 2; ++round) {  // the rows of a new list may send requests, too
      AwaitReplies();
      Run(0.45f);
    }
  }
  void OpenChat() {
    Tap("BtnMail");
    Tap("TabChat");
  }

  // Lets the server refuse all requests, clicks the button, and waits until `request` has been refused. Without a
  // `request`, waits for the refusal of any request except a heartbeat. Then the server accepts requests again.
  void ClickToBeRefused(const std::string& name, std::optional<NetProtocol> request = {}) {
    AwaitReplies();
    bool is_refused = false;
    Listener ear;
    ear.Listen(Requests::OnRequestFailed, [&](NetProtocol failed) {
      const bool is_heartbeat = failed == NetProtocol::EVENT_MGS_SYNC_DATETIME;
      if (request ? failed != *request : is_heartbeat) return;
      is_refused = true;
      sandbox.Tell("game good");
    });
    sandbox.Tell("game refusing");
    Click(name);
    Await([&is_refused] { return is_refused; });
    Settle();
  }

  // Returns the texts of all visible labels with that name, from top to bottom.
  static std::vector<std::string> ReadAll(std::string_view name) {
    std::vector<Label*> labels = Engine::Root().AllBelow<Label>();
    std::erase_if(labels, [name](Label* each) { return !each->Object().IsShown() || each->Object().Name() != name; });
    std::ranges::stable_sort(labels, {}, [](Label* each) { return -each->Object().WorldPosition().y; });
    std::vector<std::string> texts;
    for (const Label* each : labels) texts.push_back(each->Letters());
    return texts;
  }

  // Waits until the village of that tribe is shown. It may also be the player's own.
  void AwaitHomeOf(const std::string& name) {
    AwaitText("UILabelTribeName", name);
    Await([] { return !HomeManager::Instance->CurShowMap(); });
    Run(2);
  }
};
