#pragma once

#include "app/network/WarningDlg.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TribeMessages.h"
#include "tests/support/AtHome.h"

// At home with the sandbox's grown tribe.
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
  // A click, and all that comes of it.
  void Tap(const std::string& name) {
    ClickSoon(name);
    AwaitReplies();
    Run(0.3f);
  }
  // The newest warning on the screen, which is taken off it.
  static std::string Warning() {
    std::string text;
    for (const WarningDlg* each : Engine::Root().AllBelow<WarningDlg>()) {
      text = each->Text();
      each->Object().Destroy();
    }
    return text;
  }
  // The server's values take the place of the client's.
  void FetchTribe() {
    TribeMessages::SubmitGetTribeByID(Tribe().ID, true);
    AwaitReplies();
  }
};
