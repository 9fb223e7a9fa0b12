/*
 * Sends requests from a running client and checks its state once a reply, a refusal or a new login
 * has come. Answers come later than the calls, so each test waits before its last check.
 */
#include "app/Common.h"
#include "app/network/TribeCorrection.h"
#include "model/social/ShareInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/SocialMessages.h"
#include "tests/support/AtHome.h"

namespace {

TEST_F(AtHome, ARankListIsStoredBeforePanelsAreNotified) {
  Enter("young");
  std::size_t ranks = 0;
  Listener panel;
  // Takes the size inside the callback: if the notification came before the list was stored,
  // `ranks` would stay 0.
  panel.Listen(BattleMessages::OnGetRankListData,
               [&ranks](TribeRankType type) { ranks = Common::Instance->TribeRankInfos[type].size(); });
  BattleMessages::SubmitGetTribeInstIdListByRank(TribeRankType::Star, 3);
  Await([&ranks] { return ranks == 3; });
}

TEST_F(AtHome, SharedRequestsAreForgottenBeforeTheNextPlayer) {
  Enter("young");
  SocialMessages::SubmitGetWorldShareInstList(ShareType::PortCarrier);
  // Without this wait, the list could be empty at the end because it had never arrived.
  Await([] { return SocialMessages::CheckWorldShareListValid(ShareType::PortCarrier); });
  CommonNetwork::Instance->ReturnToLogin();
  EXPECT_TRUE(SocialMessages::GetWorldShareInstList(ShareType::PortCarrier).empty());
}

TEST_F(AtHome, TheFirstCorrectionAfterALoginDoesNotWaitForRefusalsBeforeIt) {
  Enter("grown");
  sandbox.Tell("game refuse EVENT_MGS_GET_TRIBE_BY_TRIBEID");
  CommonManager::OnNewDay();  // a new day makes the client fetch its tribe again, which the server refuses
  // After each refusal, the client waits twice as long as before until it tries again.
  for (float delay = 0.5f; delay < 10; delay *= 2) {
    Run(delay + 0.1f);
    AwaitReplies();
  }
  sandbox.Tell("game good");
  LogInAgain();
  AwaitHome();
  CommonManager::OnNewDay();
  ASSERT_TRUE(TribeCorrection::IsUnderWay());
  // The last wait in the loop was 8 s, so one second is enough only if the login has reset the
  // delay.
  Run(1);
  AwaitReplies();
  EXPECT_FALSE(TribeCorrection::IsUnderWay());
}

}  // namespace
