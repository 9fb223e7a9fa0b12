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

constexpr float AnswerTimeout = 10;   // seconds until the login server counts as lost
constexpr float ReconnectPeriod = 5;  // seconds between two attempts to connect to the login server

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

// Hides the logo, the box for name and password, and the box for entering the game. Each of them slides in later.
void Login::Created() {
  SceneController::Created();
  Listen(UIGameServerList::OnGameServerSelected, [this](const ServerInfo::GameServerInfo& info) {
    m_has_chosen = true;
    UpdateCurrentGameserver(info);
  });
  SetShown(UILayer, true);
  UpdateCurrentGameserver({});
  SetShown(UITextureLogo, false);
  Hide(TweenLogo);
  Hide(TweenLoginBox);
  Hide(TweenEnterBox);
  SetText(UILabelVersion, Device::ApplicationVersion());
}

// Listens to everything that takes the player from one step of the login to the next.
void Login::ListenToServers() {
  Listen(Requests::LoginLink.OnConnected, &Login::OnLoginConnected);
  Listen(Requests::LoginLink.OnConnectFailed, &Login::OnLoginConnectFailed);
  Listen(Requests::LoginLink.OnDisconnected, [this] {
    if (m_is_logining) OnLoginServerLost();
  });
  Listen(LoginMessages::OnGetCurrentVersion, &Login::OnGetCurrentVersion);
  Listen(LoginMessages::OnCreateAccount, &Login::OnCreateAccount);
  Listen(LoginMessages::OnGetGameServerList, &Login::OnGetGameServerList);
  Listen(Requests::GameLink.OnConnected, &Login::OnGameServerConnected);
  Listen(Requests::GameLink.OnConnectFailed, &Login::OnGameServerConnectFailed);
  Listen(TribeMessages::OnValidateLoginToken, [this] {
    m_loaddb_finish = true;
    LoadGame();
  });
  Listen(RecordEvents::OnGetTribeInstData, [](TribeInst& tribe, bool total_datas) {
    if (total_datas) CommonNetwork::Instance->DoFinishGetTribeData(tribe);
  });
  Listen(CommonNetwork::OnLoginRefused, &Login::CloseLogining);
  Listen(Requests::OnError, [this](DBRetType, NetProtocol msg) {
    if (msg == NetProtocol::EVENT_MLS_GET_CURRENT_VERSION) OnClickConfirmBoardcast();
  });
}

// Clears the game data of the last player, fills in the name and password that this device remembers, and connects to
// the login server.
void Login::Start() {
  ListenToServers();
  Common::Instance->SetCurGameState(Common::GameState::Loading);  // so that the next scene raises OnGameStateChanged
  BGMusic::Instance->PlayBGM();
  m_fog_board = Common::Instance->ShowFogBoard(FogRoot.Get(), Curtain::Open);
  const UserOption& option = AccountInfo::Option();
  if (UIInputUsername && !option.Username().empty()) UIInputUsername->SetValue(option.Username());
  if (UIInputPassword && !UserOption::OwnersKey.empty())
    UIInputPassword->SetDefaultText(Texts::Get("NoPasswordToLogIn"));
  FillInPassword();
  AccountInfo::AccountID = 0;
  AccountInfo::TribeInstID = 0;
  AccountInfo::CurServerOffline = false;
  CommonManager::ClearAllInsts();
  SetShown(UITextureLogo, true);

  if (m_fog_board) m_fog_board->AnimatedClearWindow();
  Connect();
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
  } else if (UIInputPassword->Value().empty() && Trim(UIInputUsername->Value()) == option.Username()) {
    UIInputPassword->SetValue(password);
  }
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

// The login server has answered. Shows its announcements, and continues when the player has closed them.
void Login::OnGetCurrentVersion() {
  if (!m_version_timeout.IsPending()) return;  // too late: the player sees the login box already
  m_version_timeout.Cancel();
  UILoginBoardcast* board = Common::ShowLoaginBoardcast(false);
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

// Stores the typed name and password for the next request. If `key` is not empty, stores it instead of the password:
// the sandbox server, which a player can start on his own machine, accepts this key for every account.
bool Login::ReadInput(const std::string& key) {
  if (!UIInputUsername || !UIInputPassword) return false;
  const std::string username(Trim(UIInputUsername->Value()));
  const std::string password(key.empty() ? Trim(UIInputPassword->Value()) : key);
  if (username.empty() || password.empty()) {
    Warn("PleaseInputUserAndPsw");
    FocusMissingField();
    return false;
  }
  HidePassword();
  AccountInfo::CacheAccountInfo(username, password);
  return true;
}

// Logs in, and starts the check of the player's age. If the server has created the account with a random name, also
// saves a picture on Android that reminds the player to remember name and password.
void Login::OnClickLogin() {
  if (!ReadInput(UserOption::OwnersKey)) return;
  ShowLogining();
  CommonNetwork::Instance->LoginAccount();
  CheckID();
  const bool is_random_account =
      AccountInfo::CacheName == m_cur_username_temp && AccountInfo::CachePassword == m_cur_password_temp;
  if (is_random_account && Device::Kind() == DeviceKind::Android) SaveAccountPicture();
}

// Creates an account with the typed name and password.
void Login::OnClickRegister() {
  if (!ReadInput()) return;
  // A new password may contain only characters that are on every keyboard. The field shows dots, so the player cannot
  // see whether an input method has turned his letters into something else.
  const auto is_on_keyboard = [](char letter) { return letter >= ' ' && letter <= '~'; };
  if (!std::ranges::all_of(AccountInfo::CachePassword, is_on_keyboard)) return Warn("PasswordOnKeys");
  ShowLogining();
  CommonNetwork::Instance->RegNewAccount(false);
}

void Login::OnClickAutoNameReg() {
  if (CommonNetwork::Instance->RegNewAccount(true)) ShowLogining();
}

// The server has created a random account. Shows its name and password and fills them in, as the player will need them.
void Login::OnCreateAccount(const std::string& username, const std::string& password, bool random) {
  if (!random) return;
  CloseLogining();
  AccountInfo::CacheAccountInfo(username, password);
  m_cur_username_temp = username;
  m_cur_password_temp = password;
  // A player who has started the sandbox server himself needs no password there. His name is saved at once, so that the
  // next tap on the button finds the same tribe.
  const bool is_owner = !UserOption::OwnersKey.empty();
  if (is_owner) AccountInfo::Option().SetUsername(username);
  const std::string title = Texts::Get(is_owner ? "YourAccount" : "NoteAccountTitle");
  const std::string words = Texts::Get(is_owner ? "YourAccountIsKnown" : "NoteAccount");
  ConfirmDlg* note = Common::CreateConfirmDialog(
      title, FormatText(words, EscapeMarkup(username), EscapeMarkup(password)), Texts::Get("GotIt"));
  if (note) Listen(note->OnDlgConfirm, [] {});  // a dialog without listeners closes by itself
  if (!UIInputUsername || !UIInputPassword) return;
  UIInputUsername->SetValue(username);
  UIInputPassword->SetValue(password);
  UIInputPassword->SetMasked(false);  // the player has never seen this password and should write it down
  ListenOnce(UIInputPassword->OnChange, &Login::HidePassword);
}

void Login::HidePassword() { UIInputPassword->SetMasked(true); }

void Login::ShowLogining() {
  m_is_logining = true;
  m_login_timeout = After(AnswerTimeout, &Login::OnLoginUnanswered);
  CommonNetwork::ShowConnecting(*this, Texts::Get("InLogining"));
}

// No reply has arrived in time. Ends the connection, because the next attempt would still have to wait for that reply.
void Login::OnLoginUnanswered() {
  NetworkDispatcher::DisconnectLoginServer();
  OnLoginServerLost();
}

void Login::CloseLogining() {
  m_is_logining = false;
  m_login_timeout.Cancel();
  SetEnabled(m_login_btn, true);
  CommonNetwork::CloseConnecting(*this);
}

// Lets an external service check the player's age. It runs beside the login, which does not wait for it.
void Login::CheckID() {
  AgeCheck& kit = *Kits::Current().Age;
  const std::string user = AccountInfo::CacheName;
  kit.Initialise({.ClientId = AgeCheckClientID,
                  .OnResult =
                      [user](int code) {
                        Log::Write(LogLevel::Error, std::to_string(code));
                        if (code == AgeCheck::CheckAgain) Kits::Current().Age->Start(user);
                        if (code == AgeCheck::MayEnter) Kits::Current().Age->EnterGame();
                      },
                  .OnError = [](const std::string& text) { Log::Write(LogLevel::Error, text); }});
  const bool is_age_unknown = kit.AgeLimit() == -1;
  if (is_age_unknown) kit.Start(user);
}

// Saves a picture of a lock and its key in the player's folder, unless it is there already. It reminds him that he
// needs both name and password.
void Login::SaveAccountPicture() {
  const std::string name = "save_account.png";
  if (UserFolders::HasData(name)) return;
  Log::Write(LogLevel::Log, "save_account png dose not exit. copy one at: " + UserFolders::Data() + "/" + name);
  const auto svg = ReadFile(Resources::Find("Pictures/Login/save_account", {".svg"}));
  Pixels pixels(1024, 576);
  if (svg && pixels.DrawSvg(*svg).empty()) UserFolders::WriteData(name, pixels.ToPng());
}

// --- the choice of a game server ---

// The login server sends this list when it has accepted the player, and again when he opens the list of game servers.
void Login::OnGetGameServerList() {
  const bool is_entering = m_login_btn && !m_login_btn->IsEnabled();
  if (is_entering) return;
  m_is_logged_in = true;
  if (!m_has_chosen) UpdateCurrentGameserver(ServerInfo::GameServerCurrent);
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

// Connects to the chosen game server while the curtain closes. LoadGame continues after both.
void Login::OnClickEnterGame() {
  if (!m_is_logged_in) return ShowLoginBox();
  if (HasToChoose()) return OnClickServerList();
  m_login_btn = Button::Current();
  if (!m_cur_gameserver) return CommonNetwork::Instance->ReturnToLogin(Texts::Get("NotConnectToServer"));
  SetEnabled(m_login_btn, false);
  CommonNetwork::ShowConnecting(*this);
  if (m_fog_board) {
    m_wait_to_fog_fill = true;
    m_fog_board->AnimatedFillWindow();
    m_fog_board->WhenFinished(*this, &Login::OnBGFinished);
  } else {
    OnBGFinished();
  }
  if (!NetworkDispatcher::ConnectGameServer(m_cur_gameserver)) OnGameServerConnectFailed();
}

void Login::OnBGFinished() {
  SetShown(SceneRoot, false);
  m_wait_to_fog_fill = false;
  if (m_fog_board) m_fog_board->ShowTips(true);  // gives the player something to read while he waits for the server
  LoadGame();
}

void Login::OnGameServerConnected() { CloseLogining(); }

// Opens the curtain again, so that the player can try once more.
void Login::OnGameServerConnectFailed() {
  if (CommonNetwork::Instance->IsReconnectingGame()) return;  // CommonNetwork tries again
  CloseLogining();
  Warn("CannotConnectToGameServer");
  m_wait_to_fog_fill = false;
  SetShown(SceneRoot, true);
  if (!m_fog_board) return;
  m_fog_board->WhenFinished(*this, [] {});  // replaces OnBGFinished, which would hide the scene
  m_fog_board->AnimatedClearWindow();
}

// Is called when the curtain has closed, and when the game server has accepted the player. Loads the game once both
// have happened.
void Login::LoadGame() {
  if (m_wait_to_fog_fill || !m_loaddb_finish) return;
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
