/*
 * Plays the way from the announcements through login or registration and the choice of a server
 * into the game, with clicks on real widgets and a sandbox server at the other end. Tests steer
 * that server with text commands that delay, lose or refuse replies, and then wait for what the
 * player would see. The order of commands and clicks decides which request a command affects. The
 * remembered account, the server list and the connections are shared by the program, so several
 * tests return to the login between their rounds.
 */
#include <gmock/gmock.h>

#include "app/Common.h"
#include "app/login/UILoginBoardcast.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/LoginMessages.h"
#include "platform/device/Device.h"
#include "platform/sound/Sound.h"
#include "platform/storage/UserFolders.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"
#include "platform/ui/widgets/TextInput.h"
#include "tests/platform/TemporaryFolder.h"
#include "tests/support/Online.h"

namespace {

// Tests the login screen. It is connected to the sandbox, a small login and game server.
class LoginTest : public Online {
 protected:
  static void Open() {
    Engine::LoadScene("Login");
    Frame();
  }
  // Leads from the announcements to the open login box. A failed ASSERT ends just this helper, and
  // the calling test goes on.
  void OpenLoginBox() {
    Open();
    AwaitShown("BtnConfirm");
    Click("BtnConfirm");
    ASSERT_TRUE(IsShown("BtnLogin"));
    Run(1);  // waits until the login box has slid in
  }
  // Needs the open login box and returns with a logged-in player, ready to enter the game. The
  // password is "secret" whatever the name.
  void Register(const std::string& name) {
    Type("UIInputUsername", name);
    Type("UIInputPassword", "secret");
    Click("BtnRegister");
    AwaitShown("BtnEnterGame");
    Run(1);
  }

  // Searches the whole scene for an active label that carries exactly this text; a label with
  // further words around it does not count.
  static bool IsWritten(std::string_view key) {
    for (const Label* each : Engine::Root().AllBelow<Label>()) {
      if (each->IsActive() && each->Letters() == Texts::Get(key)) return true;
    }
    return false;
  }
  void AwaitWritten(const std::string& key) {
    Await([&key] { return IsWritten(key); });
  }
};

TEST_F(LoginTest, ANewPlayerEntersTheGameAndReturnsToTheLogin) {
  Open();
  AwaitShown("UIBtnClose");
  EXPECT_FALSE(IsShown("BtnLogin"));
  Click("UIBtnClose");
  Run(1);
  // The blanks around the name are cut off, as the name of the tribe shows below.
  Register(" young ");
  EXPECT_EQ(Read("UILabelCurGameServer"), "本机试玩");
  EXPECT_FALSE(IsShown("BtnLogin"));
  Click("BtnEnterGame");
  Await([] { return Read("UILabelTribeName") == "young的部落"; });
  ClickSoon("BtnOption");  // the button reacts when the curtain has opened
  ClickSoon("UIBtnLogin");
  AwaitShown("BtnConfirm");
  EXPECT_EQ(AccountInfo::MyTribe(), nullptr);
}

// The scene changes when the server has answered and the curtain has closed, whichever is later.
TEST_F(LoginTest, WaitsForASlowServerBehindTheCurtain) {
  OpenLoginBox();
  Register("young");
  sandbox.Tell("game stall");
  Click("BtnEnterGame");
  // 1.2 seconds are enough for the curtain to close. As the server still holds its answer, the old
  // scene stays loaded behind it and a tip is shown.
  Run(1.2f);
  EXPECT_FALSE(IsShown("SceneRoot"));
  EXPECT_TRUE(IsShown("TipsRoot"));
  EXPECT_EQ(Engine::SceneName(), "Login");
  sandbox.Tell("game go-on");
  AwaitScene("home");
}

TEST_F(LoginTest, RepeatedTapsOnTheButtonEnterTheGameOnce) {
  OpenLoginBox();
  Register("young");
  const Vec2 door = Camera::ToPixels(Hand::Find("BtnEnterGame")->WorldPosition());
  // Taps in each round of waiting, until the scene changes or a message is said, which the check
  // below reports as a failure.
  Await([&] {
    Touches::Handle({.What = InputEvent::Kind::Press, .Position = door});
    Touches::Handle({.What = InputEvent::Kind::Release, .Position = door});
    return Engine::SceneName() == "loading" || Said("") > 0;
  });
  EXPECT_EQ(Said(""), 0);
  AwaitScene("home");
}

TEST_F(LoginTest, AWarningSaysWhatIsWrongWithNameOrPassword) {
  OpenLoginBox();
  Click("BtnLogin");
  EXPECT_TRUE(IsWritten("PleaseInputUserAndPsw"));
  Type("UIInputUsername", "young");
  Type("UIInputPassword", " ");
  Click("BtnRegister");
  EXPECT_FALSE(IsWritten("InLogining"));
  Type("UIInputPassword", "密码23");
  Click("BtnRegister");
  EXPECT_TRUE(IsWritten("PasswordOnKeys"));
  EXPECT_FALSE(IsWritten("InLogining"));

  // Without the delay, the reply could arrive before the text for the running login is checked.
  sandbox.Tell("login delay 0.3");
  Type("UIInputPassword", "secret");
  Click("BtnLogin");
  EXPECT_TRUE(IsWritten("InLogining"));
  AwaitWritten("UserNameNotExists");
  EXPECT_FALSE(IsWritten("InLogining"));
  sandbox.Tell("login delay 0");
  Register("young");
}

TEST_F(LoginTest, TheServerCreatesARandomAccountAndThePlayerSeesItsPassword) {
  OpenLoginBox();
  Click("BtnAutoNameReg");
  Await([] { return !Read("UIInputUsername").empty(); });
  // The made-up password is readable in the field. A typed one is masked, which is why the x below
  // cannot be read back.
  const std::string password = Read("UIInputPassword");
  EXPECT_THAT(password, testing::MatchesRegex("[a-z0-9]+"));
  Run(0.5f);
  Snap("MadeUpAccount");
  EXPECT_THAT(Read("LableTips"), testing::HasSubstr(password));
  Click("UIBtnYes");
  Type("UIInputPassword", "x");
  EXPECT_THAT(Read("UIInputPassword"), testing::Not(testing::HasSubstr("x")));
  Type("UIInputPassword", password);
  Click("BtnLogin");
  AwaitShown("BtnEnterGame");
  EXPECT_EQ(AccountInfo::Option().Password(), password);

  Click("BtnOption");
  Click("UIBtnLogin");
  AwaitShown("BtnConfirm");
  Click("BtnConfirm");
  EXPECT_EQ(Read("UIInputUsername"), AccountInfo::Option().Username());
  Run(1);
  // The field now holds the name of a remembered account, which the button does not replace.
  Click("BtnAutoNameReg");
  EXPECT_TRUE(IsWritten("账号已注册了，请直接登录"));
}

TEST_F(LoginTest, ARandomAccountReplacesOnlyAnAccountThatTheServerDoesNotKnow) {
  OpenLoginBox();
  Register("young");
  // The server knows "young" but not this password, so that login fails for another reason than
  // the one with the unknown name "gone". Only the unknown name may be replaced.
  AccountInfo::Option().SetPassword("forgotten");
  // Tries to log in with this name, which fails, and then asks for a random account.
  const auto ask_for_random_account = [&](const std::string& name) {
    CommonNetwork::Instance->ReturnToLogin();
    AccountInfo::Option().SetUsername(name);
    OpenLoginBox();
    EXPECT_EQ(Read("UIInputUsername"), name);
    Click("BtnLogin");
    AwaitWritten(name == "young" ? "PasswordNotRight" : "UserNameNotExists");
    Click("BtnAutoNameReg");
  };
  ask_for_random_account("young");
  EXPECT_TRUE(IsWritten("账号已注册了，请直接登录"));
  ask_for_random_account("gone");
  AwaitShown("UIBtnYes");
  EXPECT_NE(Read("UIInputUsername"), "gone");

  Click("UIBtnYes");
  Click("BtnLogin");
  AwaitShown("BtnEnterGame");
  CommonNetwork::Instance->ReturnToLogin();
  // The client had noted that the server does not know the name "gone". The successful login has deleted this note. So
  // the client now takes "gone" for an existing account, and does not replace it with a random one.
  AccountInfo::Option().SetUsername("gone");
  OpenLoginBox();
  Click("BtnAutoNameReg");
  EXPECT_TRUE(IsWritten("账号已注册了，请直接登录"));
}

TEST_F(LoginTest, TheOwnerOfTheServerNeedsNoPassword) {
  const auto press_enter = [] { Touches::Handle({.What = InputEvent::Kind::Key, .Key = KeyCode::Enter}); };
  // The key is in the environment just during the restart, where the sandbox picks it up; later
  // processes do not inherit it.
  setenv("SANDBOX_KEY", "key", 1);
  sandbox.RestartWith("");
  unsetenv("SANDBOX_KEY");
  NetworkDispatcher::LoginServerPort = sandbox.LoginPort();
  OpenLoginBox();
  Register("young");
  AccountInfo::Option().SetPassword("");  // a computer without a keyring does not store it
  CommonNetwork::Instance->ReturnToLogin();
  OpenLoginBox();
  // The name is remembered and the password is missing, so the cursor waits in the password field
  // and Enter works at once.
  EXPECT_EQ(TextInput::Typing()->Object().Name(), "UIInputPassword");
  press_enter();
  EXPECT_TRUE(IsWritten("PleaseInputUserAndPsw"));

  UserOption::OwnersKey = "key";
  press_enter();
  AwaitShown("BtnEnterGame");
  EXPECT_EQ(AccountInfo::Option().Password(), "");

  // OwnersKey is set if the sandbox was started together with the game. Then the button for a random account logs in to
  // the remembered account. It requests a random account only if no name is remembered.
  const auto ask_for_account = [&] {
    CommonNetwork::Instance->ReturnToLogin();
    OpenLoginBox();
    Click("BtnAutoNameReg");
  };
  ask_for_account();
  AwaitShown("BtnEnterGame");
  EXPECT_EQ(AccountInfo::Option().Username(), "young");
  AccountInfo::Option().SetUsername("");
  ask_for_account();
  ClickSoon("UIBtnYes");
  const std::string name = Read("UIInputUsername");
  EXPECT_THAT(name, testing::StartsWith("player"));
  // The name of the new account is now in the field, so the second click logs in to it and
  // requests no other.
  Click("BtnAutoNameReg");
  AwaitShown("BtnEnterGame");
  EXPECT_EQ(AccountInfo::Option().Username(), name);
}

TEST_F(LoginTest, APhoneSavesAPictureOfARandomAccount) {
  const TemporaryFolder folder;
  UserFolders::Open("tribe", folder.Path());
  Device::SetKind(DeviceKind::Android);
  OpenLoginBox();
  Register("young");
  EXPECT_FALSE(UserFolders::HasData("save_account.png"));

  CommonNetwork::Instance->ReturnToLogin();
  AccountInfo::Option().SetUsername("");
  OpenLoginBox();
  Click("BtnAutoNameReg");
  Await([] { return !Read("UIInputUsername").empty(); });
  ClickSoon("UIBtnYes");
  Click("BtnLogin");
  EXPECT_TRUE(UserFolders::HasData("save_account.png"));
  // The temporary folder vanishes at the end of the test, so the user folders must let go of it
  // first.
  UserFolders::Open("tribe", "");
}

TEST_F(LoginTest, TheAnnouncementsCannotBeClosedWhileTheServersAreOffline) {
  sandbox.Tell("login offline");
  Open();
  AwaitShown("BtnConfirm");
  Click("BtnConfirm");
  AwaitWritten("ServerOffline");
  EXPECT_TRUE(IsShown("BtnConfirm"));
  EXPECT_FALSE(IsShown("BtnLogin"));

  sandbox.Tell("login close");
  // The client has to notice the lost connection first; otherwise the click would still use the
  // old one.
  Await([] { return !Requests::LoginLink.IsConnected(); });
  Click("BtnConfirm");
  AwaitWritten("NotConnectToServer");
  sandbox.Tell("login open");
  sandbox.Tell("login online");
  Click("BtnConfirm");
  AwaitShown("BtnLogin");
  EXPECT_FALSE(IsShown("ConnectingDlg"));
}

TEST_F(LoginTest, WaitsForALoginServerThatIsDown) {
  sandbox.Tell("login close");
  Open();
  AwaitWritten("NotConnectToServer");
  EXPECT_FALSE(IsWritten("Waiting"));
  sandbox.Tell("login open");
  // Nothing is clicked here; the client tries to connect again on its own.
  Run(5);
  AwaitShown("BtnConfirm");
}

TEST_F(LoginTest, TheLoginBoxAppearsAlsoWithoutAnnouncements) {
  // After a refusal the login box appears without a long wait. A silent server holds it back until
  // the client stops waiting, after about eleven seconds.
  for (const std::string manner : {"refusing", "silent"}) {
    SCOPED_TRACE(manner);
    sandbox.Tell("login " + manner);
    Open();
    Await([] { return Requests::LoginLink.IsConnected(); });
    if (manner == "silent") {
      EXPECT_TRUE(IsWritten("Waiting"));
      Run(11);
    }
    AwaitShown("BtnLogin");
    NetworkDispatcher::DisconnectLoginServer();
  }
}

TEST_F(LoginTest, ALoginWithoutAReplyCanBeRepeated) {
  OpenLoginBox();
  Type("UIInputUsername", "young");
  Type("UIInputPassword", "secret");
  sandbox.Tell("login silent");
  // First the reply just stays away, then the connection ends as well. Both must lead to the same
  // warning and free the login button again.
  for (const bool ends : {false, true}) {
    Click("BtnLogin");
    if (ends) {
      sandbox.Tell("login drop");
    } else {
      Run(11);
    }
    AwaitWritten("NotConnectToServer");
    EXPECT_FALSE(IsWritten("InLogining"));
    // Gives the warning time to disappear, so that the next round waits for a new one.
    Run(5);
  }
  sandbox.Tell("login good");
  Register("young");
}

TEST_F(LoginTest, ALateVersionReplyDoesNotEndTheWaitForALostLogin) {
  sandbox.Tell("login stall");
  Open();
  Run(11);
  AwaitShown("BtnLogin");
  Type("UIInputUsername", "young");
  Type("UIInputPassword", "secret");
  Click("BtnLogin");
  // The order matters: the login reply must be marked as lost before the server goes on, so that
  // just the older version reply comes through. It must not be taken for an answer to the login,
  // whose wait ends with a warning.
  sandbox.Tell("login lose EVENT_MLS_VALIDATE_NAME_AND_PASSWORD");
  sandbox.Tell("login go-on");
  Run(11);
  AwaitWritten("NotConnectToServer");
  EXPECT_FALSE(IsWritten("InLogining"));
}

TEST_F(LoginTest, ABoardWithoutAnnouncementsClosesSilently) {
  OpenLoginBox();
  int closing_sounds = 0;
  Listener ear;
  ear.Listen(Sound::OnBegin, [&](const std::string& name) { closing_sounds += name == "Sounds/PanelClose"; });
  // The Ref becomes empty when the board is destroyed, which shows that the empty list below has
  // closed it.
  const Ref<UILoginBoardcast> board = Common::ShowLoaginBoardcast(false);
  LoginMessages::OnGetBoardCastMsg({}, false);
  Frame();
  EXPECT_FALSE(board);
  EXPECT_EQ(closing_sounds, 0);
}

TEST_F(LoginTest, AfterALostReplyTheNextTapWorks) {
  const std::pair<const char*, const char*> buttons[] = {{"BtnAutoNameReg", "EVENT_MLS_CREATE_RANDOM_ACCOUNT"},
                                                         {"BtnLogin", "EVENT_MLS_VALIDATE_NAME_AND_PASSWORD"},
                                                         {"BtnRegister", "EVENT_MLS_CREATE_ACCOUNT"}};
  for (const auto& [button, request] : buttons) {
    SCOPED_TRACE(button);
    OpenLoginBox();
    // The first round has made an account, which the second logs in to again. Registering needs a
    // name that does not exist yet.
    if (button == std::string("BtnRegister")) Type("UIInputUsername", "anna");
    sandbox.Tell(std::string("login lose ") + request);
    Click(button);
    AwaitWritten("NotConnectToServer");
    Run(5);
    Click(button);
    if (button == std::string("BtnAutoNameReg")) {
      ClickSoon("UIBtnYes");
      Click("BtnLogin");
    }
    AwaitShown("BtnEnterGame");
    CommonNetwork::Instance->ReturnToLogin();
  }
}

TEST_F(LoginTest, ARegistrationWorksAfterLostRepliesToItselfAndToItsLogin) {
  OpenLoginBox();
  Type("UIInputUsername", "young");
  Type("UIInputPassword", "secret");
  // The first round loses the reply to the registration, the second the reply to the login that
  // follows it. The name stays the same, so the later taps have to cope with an account that the
  // server has already made.
  for (const char* request : {"EVENT_MLS_CREATE_ACCOUNT", "EVENT_MLS_VALIDATE_NAME_AND_PASSWORD"}) {
    sandbox.Tell(std::string("login lose ") + request);
    Click("BtnRegister");
    Run(5);
    EXPECT_TRUE(IsWritten("InLogining"));
    AwaitWritten("NotConnectToServer");
    Run(5);
  }
  Click("BtnRegister");
  AwaitShown("BtnEnterGame");
}

TEST_F(LoginTest, OneLostConnectionBeforeTheGameIsRestoredButManyLeadToTheLogin) {
  OpenLoginBox();
  Register("anna");
  // Without this reply the client stays in the wait for the battle, so the connection is sure to
  // break before the battle starts.
  sandbox.Tell("game lose EVENT_MGS_CREATE_COMBATINST");
  Click("BtnEnterGame");
  AwaitWritten("WaitingForBattle");
  // Replaces the "lose" command above, which is still active if the client has not requested the battle yet.
  sandbox.Tell("game lose EVENT_MGS_DO_CHECK_IN");
  sandbox.Tell("game drop");
  AwaitScene("battle");

  // Here the server hangs up whenever the request comes, so a restored connection breaks again
  // until the client gives up. Each round registers a new player, because somebody who has a tribe
  // would not request one.
  for (const char* request : {"EVENT_MGS_CREATE_COMBATINST", "EVENT_MGS_CREATE_TRIBE2"}) {
    CommonNetwork::Instance->ReturnToLogin();
    OpenLoginBox();
    Register(request == std::string("EVENT_MGS_CREATE_TRIBE2") ? "ben" : "carl");
    sandbox.Tell(std::string("game hang-up ") + request);
    Click("BtnEnterGame");
    AwaitReason("CannotConnectToGameServer");
    Click("UIBtnYes");
  }
}

TEST_F(LoginTest, AGameServerThatIsDownCanBeTriedAgain) {
  OpenLoginBox();
  Register("young");
  sandbox.Tell("game close");
  Click("BtnEnterGame");
  AwaitWritten("CannotConnectToGameServer");
  Run(2);
  EXPECT_TRUE(IsShown("SceneRoot"));
  sandbox.Tell("game open");
  Click("BtnEnterGame");
  AwaitScene("home");
}

TEST_F(LoginTest, AServerThatDoesNotAcceptThePlayerLeadsBackToTheLogin) {
  OpenLoginBox();
  Register("young");
  // A server can reject the token or not answer at all; the second case takes up to the 31 seconds
  // below to be noticed.
  for (const std::string manner : {"refuse-tokens", "silent"}) {
    SCOPED_TRACE(manner);
    sandbox.Tell("game " + manner);
    Click("BtnEnterGame");
    Await([] { return Requests::GameLink.IsConnected(); });
    if (manner == "silent") Run(31);
    AwaitReason("CannotConnectToGameServer");
    // The reason must still be there after five seconds, as the player has to confirm it.
    Run(5);
    Click("UIBtnYes");
    AwaitShown("BtnConfirm");
    Run(2);
    Click("BtnConfirm");
    Click("BtnLogin");
    AwaitShown("BtnEnterGame");
  }
}

TEST_F(LoginTest, WithoutAGameServerTheLoginStartsAgain) {
  sandbox.Tell("login no-servers");
  OpenLoginBox();
  Register("young");
  EXPECT_EQ(Read("UILabelCurGameServer"), Texts::Get("NoGameServerValid"));
  Click("BtnEnterGame");
  AwaitReason("NotConnectToServer");
  AwaitShown("BtnConfirm");
}

TEST_F(LoginTest, WithoutALoginEveryButtonShowsTheLoginBox) {
  OpenLoginBox();
  for (const char* button : {"BtnEnterGame", "BtnServerList"}) {
    Click("BtnCloseInput");
    Run(1);
    EXPECT_EQ(Read("UILabelCurGameServer"), Texts::Get("PleaseLogin"));
    Snap("WithoutAccount");
    Click(button);
    Run(1);
    EXPECT_TRUE(IsShown("BtnLogin") && !IsShown("BtnEnterGame"));
  }
}

TEST_F(LoginTest, ThePlayerCanChooseAServer) {
  OpenLoginBox();
  Register("young");
  // Without the connection, no list from the sandbox can overwrite the one set here.
  NetworkDispatcher::DisconnectLoginServer();
  ServerInfo::SetServers({{.ID = 123, .Name = "贝壳湾", .State = 2, .Version = 7}, {.ID = 124, .Name = "椰子林"}});
  Click("BtnServerList");
  Run(1);
  EXPECT_EQ(Read("CurGameServerItem"), "本机试玩");
  Click("ItemRoot/UILabelVersion");
  EXPECT_FALSE(IsShown("ItemRoot"));
  EXPECT_EQ(Read("UILabelCurGameServer"), "贝壳湾");
}

TEST_F(LoginTest, ThePlayerHasToChooseIfNoServerIsOpenForNewPlayers) {
  OpenLoginBox();
  Register("young");
  NetworkDispatcher::DisconnectLoginServer();
  // With no current server and none that the client selects from the list, the player is asked to
  // choose, and the enter button opens the list.
  ServerInfo::GameServerCurrent.reset();
  ServerInfo::SetServers({{.ID = 123, .Name = "贝壳湾"}, {.ID = 124, .Name = "椰子林"}});
  LoginMessages::OnGetGameServerList(ServerInfo::Servers());
  EXPECT_EQ(Read("UILabelCurGameServer"), Texts::Get("PleaseChooseServer"));
  Click("BtnEnterGame");
  Run(1);
  Snap("NoServerForNewcomers");
  Click("ItemRoot/UILabelVersion");
  EXPECT_EQ(Read("UILabelCurGameServer"), "贝壳湾");
}

TEST_F(LoginTest, TheChosenServerStaysIfTheListArrivesLater) {
  OpenLoginBox();
  Register("young");
  int lists = 0;
  Listener ear;
  ear.Listen(LoginMessages::OnGetGameServerList, [&lists] { ++lists; });
  sandbox.Tell("login delay 0.5");
  ServerInfo::SetServers({{.ID = 124, .Name = "椰子林"}});
  Click("BtnServerList");
  Run(0.3f);
  Click("ItemRoot/UILabelVersion");
  // The choice at 0.3 seconds must come before the list at 0.5 seconds, or the test would show
  // nothing.
  ASSERT_EQ(lists, 0);
  Await([&lists] { return lists == 1; });
  EXPECT_EQ(Read("UILabelCurGameServer"), "椰子林");
  Click("BtnServerList");
  Await([&lists] { return lists == 2; });
  EXPECT_EQ(Read("CurGameServerItem"), "椰子林");
  Click("UIBtnClose");
  EXPECT_EQ(Read("UILabelCurGameServer"), "椰子林");
}

TEST_F(LoginTest, TheOptionsSwitchTheSoundAndLeaveTheGame) {
  OpenLoginBox();
  // Here the Back key opens the options.
  Back();
  Run(0.5f);
  const std::string sound = Read("UILabelSound");
  Click("UIBtnSound");
  EXPECT_NE(Read("UILabelSound"), sound);
  Click("UIBtnSound");
  EXPECT_EQ(Read("UILabelSound"), sound);
  Click("UIBtnClose");
  EXPECT_FALSE(IsShown("UILabelSound"));

  Device::SetKind(DeviceKind::Android);
  Click("BtnOption");
  EXPECT_FALSE(IsShown("UIBtnLogin"));
  EXPECT_FALSE(IsShown("UIBtnExit"));
  Device::SetKind(DeviceKind::Desktop);
  Click("UIBtnClose");
  Click("BtnQuit");
  EXPECT_TRUE(Engine::IsQuitting());
}

}  // namespace
