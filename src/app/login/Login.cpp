#include "app/login/Login.h"

#include <algorithm>

#include "app/Common.h"
#include "app/login/UIGameServerList.h"
#include "app/login/UILoginBoardcast.h"
#include "app/login/UIOption.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/UIManager.h"
#include "app/scenes/UIFogBoard.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/LoginMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/base/Log.h"
#include "platform/device/Device.h"
#include "platform/device/Kits.h"
#include "platform/draw/Pixels.h"
#include "platform/storage/Credentials.h"
#include "platform/storage/Resources.h"
#include "platform/storage/UserFolders.h"
#include "platform/ui/widgets/Look.h"

COMPONENT(Login)

namespace {

constexpr float AnswerTimeout = 10;   // seconds to wait for a reply of the login server
constexpr float ReconnectPeriod = 5;  // seconds from a failed attempt to connect to the login server until the next one

template <class Kind>
void Hide(const Ref<Kind>& tween) {
  if (tween) tween->Stop();
  SetShown(tween, false);
}

template <class Kind>
void SlideIn(const Ref<Kind>& tween) {
  SetShown(tween, true);
  if (tween) tween->PlayForward();
}

}  // namespace

// Hides the logo, the box for name and password, and the box for entering the game. Each of them appears later.
void Login::Created() {
  SceneController::Created();
  Listen(UIGameServerList::OnGameServerSelected, [this](const ServerInfo::GameServerInfo& info) {
    m_has_chosen_server = true;
    UpdateCurrentGameserver(info);
  });
  SetShown(UILayer, true);
  UpdateCurrentGameserver(std::nullopt);  // none is chosen yet
  SetShown(UITextureLogo, false);
  Hide(TweenLogo);
  Hide(TweenLoginBox);
  Hide(TweenEnterBox);
  SetText(UILabelVersion, Device::ApplicationVersion());
}

// Listens to the servers, whose answers take the player from one step of the login to the next. The listeners are in
// the order of these steps.
void Login::ListenToServers() {
  Listen(Requests::LoginLink.OnConnected, &Login::OnLoginConnected);
  Listen(Requests::LoginLink.OnConnectFailed, &Login::OnLoginConnectFailed);
  Listen(Requests::LoginLink.OnDisconnected, [this] {
    if (m_is_logging_in) OnLoginServerLost();
  });
  Listen(LoginMessages::OnGetCurrentVersion, &Login::OnGetCurrentVersion);
  Listen(Requests::OnError, [this](DBRetType, NetProtocol msg) {
    const bool is_about_version = msg == NetProtocol::EVENT_MLS_GET_CURRENT_VERSION;
    // The client requests the announcements after the server has sent the version. If the request for the version
    // fails, skips the announcements, and continues as if the player had closed them.
    if (is_about_version) OnClickConfirmBoardcast();
  });
  Listen(LoginMessages::OnCreateAccount, &Login::OnCreateAccount);
  Listen(CommonNetwork::OnLoginRefused, &Login::CloseLogining);
  Listen(LoginMessages::OnGetGameServerList, &Login::OnGetGameServerList);
  Listen(Requests::GameLink.OnConnected, &Login::OnGameServerConnected);
  Listen(Requests::GameLink.OnConnectFailed, &Login::OnGameServerConnectFailed);
  Listen(TribeMessages::OnValidateLoginToken, [this] {  // the game server has accepted the player
    m_is_accepted = true;
    LoadGame();
  });
  Listen(RecordEvents::OnGetTribeInstData, [](TribeInst& tribe, bool is_complete) {
    if (is_complete) CommonNetwork::Instance->DoFinishGetTribeData(tribe);  // opens the first scene of the game
  });
}

namespace {

void ClearDataOfLastPlayer() {
  AccountInfo::AccountID = 0;
  AccountInfo::TribeInstID = 0;
  AccountInfo::CurServerOffline = false;
  CommonManager::ClearAllInsts();
}

}  // namespace

// Clears the game data of the last player, fills in the name and password that this device remembers, and connects to
// the login server.
void Login::Start() {
  ListenToServers();
  // Sets a state other than Home, so that entering the village again raises OnGameStateChanged.
  Common::Instance->SetCurGameState(Common::GameState::Loading);
  BGMusic::Instance->PlayBGM();
  // Prepares the curtain, which covers the scene with fog when the player enters the game.
  m_curtain = Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Open);
  FillInAccount();
  ClearDataOfLastPlayer();
  SetShown(UITextureLogo, true);
  // The curtain may still show a loading tip from the last time when the player tried to enter the game. Hides the tip.
  if (m_curtain) m_curtain->AnimatedClearWindow();
  Connect();
}

// Fills in the remembered name and password. A player who has started the sandbox server himself needs no password, and
// the field says so.
void Login::FillInAccount() {
  const std::string& name = AccountInfo::Option().Username();
  if (UIInputUsername && !name.empty()) UIInputUsername->SetValue(name);
  const bool is_owner = !UserOption::OwnersKey.empty();
  if (UIInputPassword && is_owner) UIInputPassword->SetDefaultText(Texts::Get("NoPasswordToLogIn"));
  FillInPassword();
}

void Login::Connect() {
  CommonNetwork::ShowConnecting(*this);
  NetworkDispatcher::ConnectLoginServer();
}

// Fills in the remembered password. If the keyring is locked, tries again every second, as the player may unlock it.
void Login::FillInPassword() {
  constexpr float RetryPeriod = 1;
  if (!UIInputUsername || !UIInputPassword) return;
  const UserOption& option = AccountInfo::Option();
  const std::string password = option.Password();
  if (password.empty()) {
    if (Credentials::IsLocked()) m_retry_password = After(RetryPeriod, &Login::FillInPassword);
    return;
  }
  // The password can only be read once the keyring is unlocked. If the player has typed a password or another name in
  // the meantime, the remembered password is not filled in.
  const bool has_typed_password = !UIInputPassword->Value().empty();
  const bool has_typed_other_name = Trim(UIInputUsername->Value()) != option.Username();
  if (!has_typed_password && !has_typed_other_name) UIInputPassword->SetValue(password);
}

// --- from the start of the scene to the login box ---

// Requests the version of the game. After the reply, the announcements are shown. Without a reply, they are skipped.
void Login::OnLoginConnected() {
  if (m_has_connected) return;
  m_has_connected = true;
  LoginMessages::SubmitGetVersionFromLoginServer();
  m_version_timeout = After(AnswerTimeout, &Login::OnClickConfirmBoardcast);
}

void Login::OnLoginConnectFailed() {
  OnLoginServerLost();
  if (!m_has_connected) m_retry_connect = After(ReconnectPeriod, &Login::Connect);
}

void Login::OnLoginServerLost() {
  CloseLogining();
  Warn("NotConnectToServer");
}

// Shows the announcements of the login server. When they are closed, OnClickConfirmBoardcast continues with the login.
void Login::OnGetCurrentVersion() {
  if (!m_version_timeout.IsPending()) return;  // too late: the player sees the login box already
  m_version_timeout.Cancel();
  UILoginBoardcast* board = Common::ShowLoaginBoardcast(/*in_game=*/false);
  if (!board) return OnClickConfirmBoardcast();
  Listen(board->OnUILoginBoardcastOpened, [this](UILoginBoardcast&, bool opened) {
    CommonNetwork::CloseConnecting(*this);
    if (!opened) OnClickConfirmBoardcast();
  });
}

// Continues with the login. Is called when the announcements are closed, or when none have arrived.
void Login::OnClickConfirmBoardcast() {
  if (m_has_confirmed) return;
  m_has_confirmed = true;
  m_version_timeout.Cancel();
  CommonNetwork::CloseConnecting(*this);
  SlideIn(TweenLogo);
  TryLogin();
}

void Login::TryLogin() {
  if (AccountInfo::CurServerOffline) return Warn("ServerOffline");
  if (TestIOS && Device::Kind() == DeviceKind::DeveloperTool) {
    LoginMessages::SubmitValidatePhoneIdentifier("ios", Device::UniqueId());
    return ShowLogining();
  }
  ShowLoginBox();
}

void Login::ShowLoginBox() {
  SetShown(TweenEnterBox, false);
  SlideIn(TweenLoginBox);
  SetShown(UIBtnSDK, false);
  FocusMissingField();
}

void Login::FocusMissingField() {
  const bool has_name = UIInputUsername && !Trim(UIInputUsername->Value()).empty();
  if (const Ref<TextInput>& field = has_name ? UIInputPassword : UIInputUsername) field->SelectAllAndType();
}

// --- the login box ---

// The player has pressed Enter in the name field.
void Login::OnNameTyped() {
  const bool is_complete = UIInputPassword && !UIInputPassword->Value().empty();
  is_complete ? OnClickLogin() : FocusMissingField();
}

// Stores the typed name and password. If `key` is not empty, it replaces the password.
bool Login::ReadInput(const std::string& key) {
  if (!UIInputUsername || !UIInputPassword) return false;
  const std::string username(Trim(UIInputUsername->Value()));
  const std::string password(key.empty() ? Trim(UIInputPassword->Value()) : key);
  if (username.empty() || password.empty()) {
    Warn("PleaseInputUserAndPsw");
    FocusMissingField();
    return false;
  }
  HidePassword();  // OnCreateAccount may have made it visible
  AccountInfo::CacheAccountInfo(username, password);
  return true;
}

// Logs in, and also starts to check the player's age if it is still unknown.
void Login::OnClickLogin() {
  if (!ReadInput(UserOption::OwnersKey)) return;
  ShowLogining();
  CommonNetwork::Instance->LoginAccount();
  CheckID();
  const bool is_random_account =
      AccountInfo::CacheName == m_random_username && AccountInfo::CachePassword == m_random_password;
  if (is_random_account && Device::Kind() == DeviceKind::Android) SaveAccountPicture();
}

// Creates an account with the typed name and password.
void Login::OnClickRegister() {
  if (!ReadInput()) return;
  // An input method may turn typed letters into others. The player would not see that, because the field shows dots.
  const auto is_on_keyboard = [](char letter) { return letter >= ' ' && letter <= '~'; };
  if (!std::ranges::all_of(AccountInfo::CachePassword, is_on_keyboard)) return Warn("PasswordOnKeys");
  ShowLogining();
  CommonNetwork::Instance->RegNewAccount(/*random=*/false);
}

void Login::OnClickAutoNameReg() {
  const bool is_requested = CommonNetwork::Instance->RegNewAccount(/*random=*/true);
  if (is_requested) ShowLogining();
}

namespace {

// Shows the name and password of a new account. If `is_remembered` is false, asks the player to write them down.
ConfirmDlg* ShowNewAccount(const std::string& username, const std::string& password, bool is_remembered) {
  const std::string title = Texts::Get(is_remembered ? "YourAccount" : "NoteAccountTitle");
  const std::string words = Texts::Get(is_remembered ? "YourAccountIsKnown" : "NoteAccount");
  return Common::CreateConfirmDialog(title, FormatText(words, EscapeMarkup(username), EscapeMarkup(password)),
                                     Texts::Get("GotIt"));
}

}  // namespace

// The server has created an account. Shows its name and password to the player if they are random.
void Login::OnCreateAccount(const std::string& username, const std::string& password, bool random) {
  if (!random) return;  // the player knows his name and password, and CommonNetwork logs him in
  CloseLogining();
  AccountInfo::CacheAccountInfo(username, password);  // does not save them yet
  m_random_username = username;
  m_random_password = password;
  // A player who has started the server himself needs no password, so his saved name is enough for the next login.
  const bool is_owner = !UserOption::OwnersKey.empty();
  if (is_owner) AccountInfo::Option().SetUsername(username);
  ConfirmDlg* note = ShowNewAccount(username, password, /*is_remembered=*/is_owner);
  if (note) Listen(note->OnDlgConfirm, [] {});  // does nothing, but a dialog without listeners would close at once
  if (!UIInputUsername || !UIInputPassword) return;
  UIInputUsername->SetValue(username);
  UIInputPassword->SetValue(password);
  UIInputPassword->SetMasked(false);  // so that the player can note the password, which the server has chosen
  ListenOnce(UIInputPassword->OnChange, &Login::HidePassword);
}

void Login::HidePassword() { UIInputPassword->SetMasked(true); }

void Login::ShowLogining() {
  m_is_logging_in = true;
  m_login_timeout = After(AnswerTimeout, &Login::OnLoginUnanswered);
  CommonNetwork::ShowConnecting(*this, Texts::Get("InLogining"));
}

// No reply has arrived in time. Disconnects to cancel the request, so that the player can send it again.
void Login::OnLoginUnanswered() {
  NetworkDispatcher::DisconnectLoginServer();
  OnLoginServerLost();
}

void Login::CloseLogining() {
  m_is_logging_in = false;
  m_login_timeout.Cancel();
  SetEnabled(m_enter_button, true);
  CommonNetwork::CloseConnecting(*this);
}

// Lets an external service check the player's age, unless it is known. The login does not wait for the result.
void Login::CheckID() {
  AgeCheck& service = *Kits::Current().Age;
  const std::string user = AccountInfo::CacheName;
  const auto on_result = [user](int code) {
    // Every code is logged as an error, even success (MayEnter).
    Log::Write(LogLevel::Error, std::to_string(code));
    if (code == AgeCheck::CheckAgain) Kits::Current().Age->Start(user);
    if (code == AgeCheck::MayEnter) Kits::Current().Age->EnterGame();  // tells the service that the player enters
  };
  const auto on_error = [](const std::string& text) { Log::Write(LogLevel::Error, text); };
  service.Initialise({.ClientId = AgeCheckClientID, .OnResult = on_result, .OnError = on_error});
  const bool is_age_unknown = service.AgeLimit() == -1;
  if (is_age_unknown) service.Start(user);
}

// Saves a picture of a lock and a key in the player's folder, to remind him that he needs his name and password to log
// in.
void Login::SaveAccountPicture() {
  const std::string name = "save_account.png";
  if (UserFolders::HasData(name)) return;
  Log::Write(LogLevel::Log, "save_account png dose not exit. copy one at: " + UserFolders::Data() + "/" + name);
  const auto svg = ReadFile(Resources::Find("Pictures/Login/save_account", {".svg"}));
  Pixels pixels(1024, 576);
  if (svg && pixels.DrawSvg(*svg).empty()) UserFolders::WriteData(name, pixels.ToPng());
}

// --- the choice of a game server ---

// The login server has sent the list of game servers. It does so when it has accepted the player, and again each time
// he opens the panel with this list.
void Login::OnGetGameServerList() {
  const bool is_entering = m_enter_button && !m_enter_button->IsEnabled();
  if (is_entering) return;
  m_is_logged_in = true;
  if (!m_has_chosen_server) UpdateCurrentGameserver(ServerInfo::GameServerCurrent);
  CloseLogining();
  OnClickCloseInput();
}

void Login::OnClickCloseInput() {
  SetShown(TweenLoginBox, false);
  SlideIn(TweenEnterBox);
}

void Login::OnClickServerList() {
  if (!m_is_logged_in) return ShowLoginBox();
  UIManager::Replace<UIGameServerList>(m_cur_gameserver);
}

// True if the player must choose a game server from the list, because none was suggested.
bool Login::HasToChoose() const { return !m_cur_gameserver && !ServerInfo::Servers().empty(); }

// Shows the game server that the player would enter, or says why there is none yet.
void Login::UpdateCurrentGameserver(const std::optional<ServerInfo::GameServerInfo>& info) {
  m_cur_gameserver = info;
  SetShown(UIBtnSDK, info.has_value());
  const char* reason = "NoGameServerValid";
  if (HasToChoose()) reason = "PleaseChooseServer";
  if (!m_is_logged_in) reason = "PleaseLogin";
  SetText(UILabelCurGameServer, info ? EscapeMarkup(info->Name) : Texts::Get(reason));
  if (UILabelCurGameServer) UILabelCurGameServer->SetColor(info ? Look::Leaf : Look::Coral);
}

// --- entering the game ---

// Connects to the chosen game server while the curtain closes. When the curtain is closed and the server has accepted
// the player, LoadGame loads the game.
void Login::OnClickEnterGame() {
  if (!m_is_logged_in) return ShowLoginBox();
  if (HasToChoose()) return OnClickServerList();
  m_enter_button = Button::Current();  // the pressed button
  if (!m_cur_gameserver) return CommonNetwork::Instance->ReturnToLogin(Texts::Get("NotConnectToServer"));
  SetEnabled(m_enter_button, false);  // until the connection is made, or has failed
  CommonNetwork::ShowConnecting(*this);
  if (m_curtain) {
    m_is_curtain_closing = true;
    m_curtain->AnimatedFillWindow();
    m_curtain->WhenFinished(*this, &Login::OnBGFinished);  // called when the curtain is closed
  } else {
    OnBGFinished();
  }
  const bool is_connecting = NetworkDispatcher::ConnectGameServer(m_cur_gameserver);
  if (!is_connecting) OnGameServerConnectFailed();
}

void Login::OnBGFinished() {
  SetShown(SceneRoot, false);
  m_is_curtain_closing = false;
  if (m_curtain) m_curtain->ShowTips(true);  // gives the player something to read while he waits for the server
  LoadGame();
}

void Login::OnGameServerConnected() { CloseLogining(); }

// Opens the curtain again, so that the player can try once more.
void Login::OnGameServerConnectFailed() {
  if (CommonNetwork::Instance->IsReconnectingGame()) return;  // CommonNetwork tries again
  CloseLogining();
  Warn("CannotConnectToGameServer");
  m_is_curtain_closing = false;
  SetShown(SceneRoot, true);
  if (!m_curtain) return;
  // Otherwise, the curtain could still call OnBGFinished, which would hide the scene again.
  m_curtain->WhenFinished(*this, [] {});
  m_curtain->AnimatedClearWindow();  // opens the curtain
}

// Is called when the curtain has closed, and when the game server has accepted the player. Loads the game once both
// have happened.
void Login::LoadGame() {
  if (m_is_curtain_closing || !m_is_accepted) return;
  CloseLogining();
  SetShown(TweenEnterBox, false);
  SetShown(TweenLogo, false);
  Run(WaitToLoadLevel());
}

Routine Login::WaitToLoadLevel() {
  co_await Seconds(0.3f);  // shows the tips first
  Common::LoadTablesIfNeeded();
  CommonNetwork::Instance->TryGetMyTribe();
}

// --- other controls ---

void Login::ShowUIOption() { UIManager::Show<UIOption>(); }

void Login::OnClickQuit() {
  NetworkDispatcher::DisconnectLoginServer();
  Common::QuitApplication();
}

void Login::OnClickTest() {
  NetworkDispatcher::DisconnectLoginServer();
  NetworkDispatcher::ConnectLoginServer();
  if (Button* pressed = Button::Current())
    SetText(Ref<Label>(pressed->GetBelow<Label>()), Texts::Get("ConnectOutside"));
}
