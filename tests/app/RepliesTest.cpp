#include "app/Common.h"
#include "model/social/ShareInst.h"
#include "model/tribe/TribeInst.h"
#include "tests/support/AtHome.h"

namespace {

TEST_F(AtHome, ARankListIsKeptBeforeAnyPanelHearsOfIt) {
  Enter("young");
  std::size_t kept = 0;
  Listener panel;
  panel.Listen(NetworkDispatcher::OnGetRankListData,
               [&kept](TribeRankType type) { kept = Common::Instance->TribeRankInfos[type].size(); });
  NetworkDispatcher::SubmitGetTribeInstIdListByRank(TribeRankType::Star, 3);
  Await([&kept] { return kept == 3; });
}

TEST_F(AtHome, TheNextPlayerDoesNotInheritTheWorldsShares) {
  Enter("young");
  NetworkDispatcher::SubmitGetWorldShareInstList(ShareType::PortCarrier);
  Await([] { return NetworkDispatcher::CheckWorldShareListValid(ShareType::PortCarrier); });
  CommonNetwork::Instance->ReturnToLogin();
  EXPECT_TRUE(NetworkDispatcher::GetWorldShareInstList(ShareType::PortCarrier).empty());
}

}  // namespace
