#pragma once

#include "app/network/WarningDlg.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TribeMessages.h"
#include "tests/support/AtHome.h"

// Base of tests with an advanced tribe, which has warriors, bosses and goods. The sandbox creates such a tribe for a
// player whose name begins with "grown". The tests begin in its village, unless they override SetUp.
class GrownTribe : public AtHome {
 protected:
  static constexpr int Spearman = 100500, Archer = 100501, Bear = 100217, Panther = 100218, Drake = 100400,
                       DragonGuard = 100401, Captain = 100901, CrocKing = 100902, BoneKing = 100903;
  static constexpr int Soul = 6, GreatSoul = 3701;

  void SetUp() override { Enter("grown"); }

  static AvatarInst& Own(int proto_id) { return *Tribe().FindAvatarInstByProtoID(proto_id); }
  static int Stock(int product_id) { return Tribe().GetRemainProductStorage(product_id); }

  void SetStock(int product_id, int count) {
    const int more = count - Stock(product_id);
    if (more != 0) sandbox.Tell(FormatText("game {0} {1} {2}", more > 0 ? "give" : "take", product_id, std::abs(more)));
    Await([&] { return Stock(product_id) == count; });
  }
  // Clicks the button as soon as it accepts clicks, and waits for the replies of the server. Then plays 0.3 seconds
  // more, in which animations go on.
  void Tap(const std::string& name) {
    ClickSoon(name);
    AwaitReplies();
    Run(0.3f);
  }
  // Returns the text of the newest warning. Removes all warnings, so that the next call only finds new ones.
  static std::string Warning() {
    std::string text;
    for (const WarningDlg* each : Engine::Root().AllBelow<WarningDlg>()) {
      text = each->Text();
      each->Object().Destroy();
    }
    return text;
  }
  // Replaces the client's copy of the tribe by the server's, so that a test can see what the server has accepted.
  void FetchTribe() {
    TribeMessages::SubmitGetTribeByID(Tribe().ID, true);
    AwaitReplies();
  }
};
