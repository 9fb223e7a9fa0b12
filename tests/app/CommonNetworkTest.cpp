/*
 * Tests how the client logs in, shows warnings, and recovers or gives up when a connection fails.
 * HastyLogin stands in for the login scene and passes control from reply to reply: server list,
 * token, tribe, home. Most tests first call GoHome, then use sandbox.Tell to make the server
 * misbehave, and wait for the dialog, scene or reason that must follow. Orders to the sandbox come
 * before the step that they should affect.
 */
#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/scenes/SceneChange.h"
#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "model/social/MessageInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/LoginMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/draw/Screen.h"
#include "tests/support/Impatience.h"
#include "tests/support/Online.h"

namespace {

// Logs in without a login screen: sends each request as soon as the reply to the previous one has arrived.
class HastyLogin : public SceneController {
  void Start() override {
    // Forgets the previous player, as this scene also starts after ReturnToLogin, when the IDs and
    // instances of the last session may still be there.
    AccountInfo::TribeInstID = AccountInfo::AccountID = 0;
    CommonManager::ClearAllInsts();
    Listen(LoginMessages::OnGetGameServerList,
           [] { NetworkDispatcher::ConnectGameServer(ServerInfo::GameServerCurrent); });
    Listen(TribeMessages::OnValidateLoginToken, [] { CommonNetwork::Instance->TryGetMyTribe(); });
    // Only data with `total` set finishes the login; other tribe data that raises the same event
    // is ignored.
    Listen(RecordEvents::OnGetTribeInstData, [](TribeInst& tribe, bool total) {
      if (total) CommonNetwork::Instance->DoFinishGetTribeData(tribe);
    });
  }
};
COMPONENT(HastyLogin)

class CommonNetworkTest : public Online {
 protected:
  // The small scene must be declared before LoadScene asks for it. The frame then lets HastyLogin
  // start, so that it listens before a test sends its first request.
  CommonNetworkTest() {
    Templates::Declare("Scenes/login", "<HastyLogin><Panel Name='UILayer'/></HastyLogin>");
    Engine::LoadScene("login");
    Frame();
    AccountInfo::CacheAccountInfo("young", "secret");
  }

  static CommonNetwork& Network() { return *CommonNetwork::Instance; }
  // Registers the cached account, so it works only while the name is still free. To come back
  // later, a test calls LoginAccount instead.
  void GoHome() {
    Network().RegNewAccount(false);
    AwaitScene("home");
    Frame();
  }
  // Returns the texts of all warnings on the screen, the oldest first, each followed by "|".
  static std::string Warnings() {
    std::string texts;
    for (const Label* each : Engine::Root().AllBelow<Label>()) {
      if (each->Object().Name() == "LableWarningText") texts += each->Letters() + "|";
    }
    return texts;
  }
};

TEST_F(CommonNetworkTest, ANewPlayerComesHome) {
  GoHome();
  EXPECT_EQ(Engine::SceneName(), "home");
  EXPECT_EQ(Read("UILabelTribeName"), "young的部落");
  EXPECT_EQ(Read("UILabelGrade"), "1");
  EXPECT_TRUE(Common::CheckCurrentMyTribe());
  EXPECT_EQ(Network().CurConnectState(), CommonNetwork::ConnectState::ConnectToGame);
  // The link to the login server is no longer needed once the game server has taken over.
  EXPECT_FALSE(Requests::LoginLink.IsConnected());
}

TEST_F(CommonNetworkTest, TheNameOfANewTribeLeavesOutForbiddenCharacters) {
  AccountInfo::CacheAccountInfo("young_k@1", "secret");
  GoHome();
  // The characters _ and @ are dropped, and the rest is kept in order: young_k@1 becomes youngk1.
  EXPECT_EQ(Read("UILabelTribeName"), "youngk1的部落");
}

TEST_F(CommonNetworkTest, ARepeatedWarningIsShownOnce) {
  // Only a direct repetition is dropped. The second 二 follows another 二 and is left out, but the
  // last 一 follows 二 and is shown again.
  for (const char* text : {"一", "二", "二", "一"}) CommonNetwork::BeginWarning(text);
  Frame();
  EXPECT_EQ(Warnings(), "一|二|一|");
}

TEST_F(CommonNetworkTest, OnlyTheFiveLatestWarningsAreShown) {
  for (const char* text : {"一", "二", "三", "四", "五", "六", "七"}) CommonNetwork::BeginWarning(text);
  Frame();
  // Of seven warnings, the two oldest have made room for the newer ones.
  EXPECT_EQ(Warnings(), "三|四|五|六|七|");
}

TEST_F(CommonNetworkTest, ALongWarningTakesMoreLinesAndStaysLonger) {
  std::string notice;
  for (int i = 0; i < 100; ++i) notice += "长";
  const Ref<WarningDlg> same = CommonNetwork::BeginWarning(notice);
  Run(0.3f);
  const float place = same->Object().Position.y;
  WarningDlg& warning = *CommonNetwork::BeginWarning(notice);
  Run(0.3f);
  // Repeating the notice must not push it away: it is as high as it was 0.3 seconds after its
  // first appearance.
  EXPECT_EQ(warning.Object().Position.y, place);
  const WarningDlg& next = *CommonNetwork::BeginWarning("短");
  // After this, 0.3 + 3.2 = 3.5 seconds have passed since the notice was repeated. A warning of
  // one character is gone after 3.3, as the next test shows, but the long one must still exist to
  // be measured.
  Run(3.2f);
  const Rect area = Widget::BoundsOf(warning.Object());
  EXPECT_LT(area.width, Screen::Units().x);
  // Position is the centre, so half the height is subtracted to get the edge that faces the next
  // warning. That edge must not reach the next warning's centre.
  EXPECT_GT(warning.Object().Position.y - area.height / 2, next.Object().Position.y);
}

TEST_F(CommonNetworkTest, AWarningStaysForTheSameRealTimeAtFourfoldSpeed) {
  Engine::TimeScale = 4;
  CommonNetwork::BeginWarning("一");
  // If the warning followed the game's time, it would be gone after less than one of these
  // seconds. It must last 3 and be gone at 3.3.
  Run(3);
  EXPECT_EQ(Warnings(), "一|");
  Run(0.3f);
  EXPECT_EQ(Warnings(), "");
}

TEST_F(CommonNetworkTest, AFailedLoginSaysWhy) {
  Network().LoginAccount();
  // The second call comes while the first login is still under way. Together they may leave only
  // one request to wait.
  Network().LoginAccount();
  EXPECT_EQ(Warnings(), "正在连接服务器，请稍候|");
  AwaitSaid(Texts::Get("UserNameNotExists"));
  // Creates the account with the password "secret", so that the login with "guess" fails because
  // of the password and the second registration because of the name.
  Network().RegNewAccount(false);
  AwaitScene("home");
  Network().ReturnToLogin();
  AwaitScene("login");
  AccountInfo::CacheAccountInfo("young", "guess");
  Network().LoginAccount();
  AwaitSaid(Texts::Get("PasswordNotRight"));
  Network().RegNewAccount(false);
  AwaitSaid(Texts::Get("UserNameExists"));
}

TEST_F(CommonNetworkTest, ARegistrationThatFoundNoServerIsNotRepeatedLater) {
  const auto await_link = [this](ServerLink::State state) {
    Await([state] { return Requests::LoginLink.GetState() == state; });
  };
  sandbox.Tell("login close");
  Network().RegNewAccount(false);
  await_link(ServerLink::State::Idle);
  sandbox.Tell("login open");
  NetworkDispatcher::ConnectLoginServer();
  await_link(ServerLink::State::Connected);
  // If the new connection had repeated the registration, the account would exist now, and the
  // server would not answer that the name is unknown.
  Network().LoginAccount();
  AwaitSaid(Texts::Get("UserNameNotExists"));
}

TEST_F(CommonNetworkTest, BossAndMessagesOfOnePlayerAreForgottenBeforeTheNext) {
  GoHome();
  Network().ActivityBossTaskID = 5;
  AccountInfo::HasNewMessage[MessageType::World] = 1;
  Network().ReturnToLogin();
  EXPECT_EQ(Network().ActivityBossTaskID, 0);
  EXPECT_TRUE(AccountInfo::HasNewMessage.empty());
}

TEST_F(CommonNetworkTest, ALostConnectionIsRestored) {
  GoHome();
  sandbox.Tell("game close");
  AwaitShown("ConnectingDlg");
  EXPECT_TRUE(Network().IsReconnectingGame());
  bool has_tribe = false;
  Listener ear;
  ear.Listen(RecordEvents::OnGetTribeInstData, [&has_tribe] {
    has_tribe = true;
    // The dialog must stay until the tribe's data has arrived, not just until the link is up
    // again. It may close only in the frame after that.
    EXPECT_TRUE(IsShown("ConnectingDlg"));
  });
  sandbox.Tell("game open");
  Await([&has_tribe] { return has_tribe; });
  Frame();
  EXPECT_FALSE(IsShown("ConnectingDlg"));
  EXPECT_EQ(Engine::SceneName(), "home");
}

TEST_F(CommonNetworkTest, AConnectionLostBetweenTwoScenesOffersTheWayToTheLogin) {
  GoHome();
  sandbox.Tell("game close");
  // The scene change begins while the server is closed, so it gets stuck in the "loading" scene,
  // where the player needs a way out.
  SceneChange::LoadScene("home", AccountInfo::TribeInstID);
  AwaitShown("ConnectingDlg/UIBtnReturnLogin");
  EXPECT_EQ(Engine::SceneName(), "loading");
  Click("UIBtnReturnLogin");
  AwaitScene("login");
}

TEST_F(CommonNetworkTest, ARestoredConnectionWithoutAReplyOffersTheWayToTheLogin) {
  GoHome();
  // The client can connect again, but the reply to its token gets lost. The order must be given
  // before the drop, as reconnecting starts at once.
  sandbox.Tell("game lose EVENT_MGS_VALIDATE_LOGIN_TOKEN2");
  sandbox.Tell("game drop");
  AwaitShown("ConnectingDlg/UIBtnReturnLogin");
  Click("UIBtnReturnLogin");
  AwaitScene("login");
}

TEST_F(CommonNetworkTest, ALostReplyToTheTokenCountsAsAFailedAttempt) {
  GoHome();
  const Impatience one_second(1);
  sandbox.Tell("game lose EVENT_MGS_VALIDATE_LOGIN_TOKEN2");
  sandbox.Tell("game drop");
  AwaitShown("ConnectingDlg");
  // The dialog closes without a click, so after the lost reply another attempt must have
  // succeeded.
  Await([] { return !IsShown("ConnectingDlg"); });
  EXPECT_EQ(Engine::SceneName(), "home");
}

TEST_F(CommonNetworkTest, ReconnectingEndsAtTheLoginAfter300Attempts) {
  GoHome();
  sandbox.Tell("game close");
  Await([] { return Network().IsReconnectingGame(); });
  // Reports the failures directly instead of waiting for real attempts. After 300 of them the
  // player is still at home; the next one sends him to the login.
  for (int attempt = 1; attempt <= 300; ++attempt) Requests::GameLink.OnConnectFailed();
  Frame();
  EXPECT_EQ(Engine::SceneName(), "home");
  Requests::GameLink.OnConnectFailed();
  AwaitScene("login");
  AwaitReason("CannotConnectToGameServer");
  EXPECT_FALSE(Network().IsReconnectingGame());
}

TEST_F(CommonNetworkTest, AConnectionThatEndsBeforeTheTokenIsAcceptedCountsAsAFailedAttempt) {
  GoHome();
  sandbox.Tell("game close");
  Await([] { return Network().IsReconnectingGame(); });
  for (int attempt = 1; attempt <= 301; ++attempt) {
    // A link that comes up must not reset the count of failures. Otherwise these 301 short
    // connections would never reach the limit.
    Requests::GameLink.OnConnected();
    Requests::GameLink.OnDisconnected();
  }
  AwaitScene("login");
  AwaitReason("CannotConnectToGameServer");
}

TEST_F(CommonNetworkTest, ARefusedTokenAfterAReconnectionLeadsToTheLogin) {
  GoHome();
  sandbox.Tell("game refusing");
  sandbox.Tell("game drop");
  AwaitScene("login");
  AwaitReason("CannotConnectToGameServer");
}

TEST_F(CommonNetworkTest, AServerCanSendThePlayerToTheLogin) {
  GoHome();
  sandbox.Tell("game force-off");
  AwaitScene("login");
  AwaitReason("ForceToDisconnect");
  // The login itself succeeds here, but the game server rejects the token, so the player gets a
  // reason and stays in the login scene.
  sandbox.Tell("game refuse-tokens");
  Network().LoginAccount();
  AwaitReason("CannotConnectToGameServer");
  EXPECT_EQ(Engine::SceneName(), "login");
}

TEST_F(CommonNetworkTest, ALoginElsewhereEndsTheGameHere) {
  GoHome();
  static ServerLink elsewhere(NetworkDefine::GameServer);  // static, as the network may still use it after the test
  const auto server = ServerInfo::GameServerCurrent;
  ASSERT_TRUE(server && elsewhere.Connect(server->IP, server->Port));
  Await([] {
    // Handles this link's events by hand, as it is not one of the game's own links. The packets
    // that arrive are ignored.
    elsewhere.Dispatch({[](QoNwkPacket&) {}});
    return elsewhere.IsConnected();
  });
  constexpr int Version = 1;
  // Presents the same token over a second link, as another device would. The server then drops the
  // first link and keeps the newcomer.
  elsewhere.Send(Requests::MakePacket(QoNwkPacket::NPT_REQUEST, NetProtocol::EVENT_MGS_VALIDATE_LOGIN_TOKEN2,
                                      AccountInfo::Token, Version, false, false));
  AwaitScene("login");
  AwaitReason("ForceToDisconnect");
  EXPECT_TRUE(elsewhere.IsConnected());
  elsewhere.Disconnect();
}

TEST_F(CommonNetworkTest, ALoginDuringAnAttackWaitsForItsEnd) {
  sandbox.Tell("game attack");
  Network().RegNewAccount(false);
  Await([] { return Requests::GameLink.IsConnected(); });
  AwaitScene("home");  // a player whose tribe is new does not have to wait for the end of the attack
  Network().ReturnToLogin();
  AwaitScene("login");
  Network().LoginAccount();
  AwaitShown("UIUnderAttackTips");
  const std::string at_first = Read("UILabelRemainTime");
  Run(40);  // longer than the client waits for a server that does not answer
  Snap("UnderAttack");
  EXPECT_TRUE(Requests::GameLink.IsConnected());
  // The remaining time must change while the player waits, which shows that the tip is kept up to
  // date.
  Await([&] { return Read("UILabelRemainTime") != at_first; });
  sandbox.Tell("game peace");
  AwaitScene("home");
}

TEST_F(CommonNetworkTest, TheTribeIsRequestedAgainAfterALongPause) {
  GoHome();
  int tribes = 0;
  Listener listener;
  // Counts only the player's own tribe: the comparison adds 1 for it and 0 for another one.
  listener.Listen(RecordEvents::OnGetTribeInstData,
                  [&tribes](TribeInst& tribe) { tribes += &tribe == AccountInfo::MyTribe(); });
  const auto pause = [](double seconds) {
    // A fixed time makes the length of the pause exact. The device's clock returns at the end, so
    // that the rest of the test runs in normal time.
    Clock::Set(DateTime(2026, 3, 10, 12));
    Engine::OnPause(true);
    Clock::Advance(seconds);
    Engine::OnPause(false);
    Clock::UseDeviceTime();
  };
  pause(300);
  Await([&tribes] { return tribes == 1; });
  // A pause of 300 seconds leads to a new request, one of 299 does not. As a missing request
  // cannot be awaited, the test waits for the reply about the time instead, and then checks that
  // the count is still 1.
  pause(299);
  Listener later;
  bool has_answered = false;
  later.Listen(TribeMessages::OnSyncDateTimeData, [&has_answered] { has_answered = true; });
  Await([&has_answered] { return has_answered; });
  EXPECT_EQ(tribes, 1);
}

TEST_F(CommonNetworkTest, AServerThatStopsAnsweringLeadsToTheLogin) {
  GoHome();
  sandbox.Tell("game silent");
  CommonData& common = DataBank().CommonDB.front();
  common.HeartTickTime = 0.1f;
  AwaitShown("ConnectingDlg");
  // Shortened only after the dialog has been seen. With this limit from the start, the login might
  // appear before the test could notice the dialog.
  common.HeartTimeOut = 0.5f;
  AwaitScene("login");
  AwaitReason("CannotConnectToGameServer");
}

}  // namespace
