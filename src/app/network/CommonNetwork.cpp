#include "app/network/CommonNetwork.h"

#include "app/Common.h"
#include "app/network/BossStrikes.h"
#include "app/network/CommonHeartTick.h"
#include "app/network/ConnectingDlg.h"
#include "app/network/PassingTribes.h"
#include "app/network/TribeCorrection.h"
#include "app/network/UIUnderAttackTips.h"
#include "app/network/WarningDlg.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/UIManager.h"
#include "app/scenes/SceneChange.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/CombatReport.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/LoginMessages.h"
#include "net/protocol/messages/ReplyEvents.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/base/Number.h"
#include "platform/base/Texts.h"
#include "platform/device/Device.h"
#include "platform/scene/Engine.h"
#include "platform/storage/Credentials.h"
#include "platform/ui/DisplayText.h"

COMPONENT(CommonNetwork)

namespace {

constexpr float ReconnectPeriod = 1;  // seconds before each attempt to restore the connection to the game server
// After more failed attempts in a row than this, the client stops reconnecting, and the player has to log in again.
constexpr int MaxReconnects = 300;
// If more connections than this are lost before the player has entered the game, the client stops reconnecting.
constexpr int MaxLossesAtLogin = 5;
constexpr float AnswerTimeout = 30;    // seconds to wait for the server's answers when the player enters the game
constexpr double LongPause = 300;      // seconds; after a longer pause of the application the tribe is requested again
constexpr float NewActivityTime = 20;  // seconds for which an activity counts as just begun

void LogWarning(const std::string& text) { Log::Write(LogLevel::Warning, text); }

// True for the requests that belong to a login or a registration.
bool IsLogin(NetProtocol msg) {
  return msg == NetProtocol::EVENT_MLS_VALIDATE_NAME_AND_PASSWORD || msg == NetProtocol::EVENT_MLS_CREATE_ACCOUNT ||
         msg == NetProtocol::EVENT_MLS_CREATE_RANDOM_ACCOUNT || msg == NetProtocol::EVENT_MLS_GET_SERVERLIST_BY_TOKEN ||
         msg == NetProtocol::EVENT_MLS_VALIDATE_PHONEIDENTIFIER;
}

std::pair<std::string, std::string> CachedAccount() { return {AccountInfo::CacheName, AccountInfo::CachePassword}; }

// True for the requests without which the player cannot enter the game.
bool IsNeededToEnter(NetProtocol msg) {
  return msg == NetProtocol::EVENT_MGS_VALIDATE_LOGIN_TOKEN2 || msg == NetProtocol::EVENT_MGS_CREATE_TRIBE2 ||
         msg == NetProtocol::EVENT_MGS_GET_TRIBEINST_INTEGRATED;
}

bool IsAtLogin() { return EqualsIgnoreCase(Engine::SceneName(), "login"); }

// Names the tribe after the account, if possible. Names of tribes may contain only letters and digits.
std::string NameOfNewTribe() {
  std::u16string letters = ToUtf16(AccountInfo::CacheName);
  std::erase_if(letters, [](char16_t unit) { return !IsLetterOrDigit(unit); });
  return Common::IsChannelVersion() || letters.empty() ? Texts::Get("TheTribe")
                                                       : FromUtf16(letters) + Texts::Get("HomeOf");
}

}  // namespace

// Creates components that, like this one, exist as long as the program runs, and listens to the servers.
void CommonNetwork::Created() {
  if (!RegisterOrDestroy()) return;  // there is a CommonNetwork already, so this one was destroyed
  if (!NetworkDispatcher::Instance) SceneObject::Create("NetworkDispatcher", &Object())->Add<NetworkDispatcher>();
  Object().Add<PassingTribes>();    // frees the memory of tribes that the client has only received as search results
  Object().Add<TribeCorrection>();  // fetches the player's tribe again if the client's records may be wrong
  Object().Add<BossStrikes>();      // reports to the server how much damage the player does to bosses

  ListenToLoginServer();
  ListenToGameServer();

  // Messages for the player
  Listen(ReplyEvents::OnWarning, [](const std::string& text) { BeginWarning(text); });
  Listen(ReplyEvents::OnRewards, UIManager::ShowPopGetReward);
  Listen(BattleMessages::OnGetCombatInstData, [](const CombatInst& combat) {
    const bool is_new_attack_on_player = IsNews(combat);
    if (!is_new_attack_on_player) return;
    const bool has_player_won = !combat.AttackWin;
    Warn("AttackReported", DisplayName(combat.MyTribeName), Common::GetCombatDefenseMessage(combat, has_player_won));
  });
  // An attack on the player's village is over. If the server has already sent his whole tribe, OnGetTribeInstData has
  // closed the note.
  Listen(BattleMessages::OnAttackEnded, [this] {
    if (m_attack_note) RequestTribeAfterAttack();
  });

  Listen(Engine::OnPause, &CommonNetwork::OnPause);
  Listen(Engine::OnSceneLoaded, &CommonNetwork::OnSceneLoaded);
  Listen(RecordEvents::OnGetActivityInstBossTaskData, &CommonNetwork::OnGetActivityInstBossTaskData);
  Listen(SocialMessages::OnSearchTribeInstsByNameData, [this](const std::vector<TribeInst*>& found) {
    MyCurrentSearchTribeDataList.assign(found.begin(), found.end());
  });
}

// Handles failed requests, and the events of the login server.
void CommonNetwork::ListenToLoginServer() {
  Listen(Requests::OnError, &CommonNetwork::OnNetworkError);  // a server has sent an error code
  Listen(Requests::OnRequestFailed, [this](NetProtocol msg, const Requests::Failure& failure) {
    if (!failure.IsAnswered) OnAnswerLost(msg);
  });
  Listen(Requests::LoginLink.OnConnected, &CommonNetwork::OnLoginConnected);
  Listen(Requests::LoginLink.OnConnectFailed, [this] {
    LogWarning("OnLoginConnectFailed");
    m_action_after_connect = ConnAction::None;
  });
  Listen(Requests::LoginLink.OnDisconnected, [] { Log::WritePlain(LogLevel::Log, "OnEventDisconnectLoginServer"); });
  Listen(LoginMessages::OnCreateAccount, &CommonNetwork::OnCreateAccount);
  Listen(LoginMessages::OnGetGameServerList, [this] {
    m_name_unknown_to_server.clear();  // the server has accepted the player's name
    m_action_after_connect = ConnAction::None;
  });
}

// Restores the connection to the game server when it is lost, and reacts to the messages that let the player into the
// game or keep him out.
void CommonNetwork::ListenToGameServer() {
  Listen(Requests::GameLink.OnConnected, &CommonNetwork::OnGameServerConnected);
  Listen(Requests::GameLink.OnConnectFailed, &CommonNetwork::OnGameServerConnectFailed);
  Listen(Requests::GameLink.OnDisconnected, &CommonNetwork::OnDisconnectGameServer);
  Listen(Requests::OnGameServerMissing, [this] { SetIsReconnectingGame(true); });  // needed, but not connected
  Listen(TribeMessages::OnValidateLoginToken, [this] {
    m_is_login_token_pending = false;
    m_reconnect_count = 0;
    CloseConnecting(*this);  // no longer needs the waiting sign
  });
  Listen(TribeMessages::OnLoginTokenRefused, &CommonNetwork::GiveUp);
  Listen(TribeMessages::OnTribeUnderAttackData, &CommonNetwork::OnTribeUnderAttackData);
  Listen(RecordEvents::OnGetTribeInstData, &CommonNetwork::OnGetTribeInstData);
  Listen(TribeMessages::OnForceToDisconnect, &CommonNetwork::OnForceToDisconnect);
}

void CommonNetwork::Destroyed() {
  if (Instance.Get() != this) return;
  NetworkDispatcher::DisconnectLoginServer();
  NetworkDispatcher::DisconnectGameServer();
}

CommonNetwork::ConnectState CommonNetwork::CurConnectState() const {
  if (m_is_in_game) return ConnectState::ConnectToGame;
  return Requests::LoginLink.IsConnected() ? ConnectState::ConnectToLogin : ConnectState::Prepare;
}

// --- the login server ---

// Returns true if the login server is connected. Otherwise starts to connect, and OnLoginConnected then runs the
// action. If another action is already waiting for the connection, shows a warning instead.
bool CommonNetwork::ConnectToLoginFirst(ConnAction action) {
  if (Requests::LoginLink.IsConnected()) return true;
  const bool is_connecting = Requests::LoginLink.GetState() == ServerLink::State::Connecting;
  if (is_connecting && m_action_after_connect != ConnAction::None) {
    Warn("ConnectingToServerAndWait");
    return false;
  }
  m_action_after_connect = action;
  NetworkDispatcher::ConnectLoginServer();
  return false;
}

void CommonNetwork::LoginAccount() {
  if (!ConnectToLoginFirst(ConnAction::Login)) return;
  LoginMessages::SubmitValidateNameAndPassword(AccountInfo::CacheName, AccountInfo::CachePassword);
}

// Returns false if the player should rather log in with the account that this device remembers. A warning then says so.
bool CommonNetwork::CanCreateRandomAccount() {
  const UserOption& option = AccountInfo::Option();
  const bool remembers_account = !option.Username().empty() && option.Username() != m_name_unknown_to_server;
  if (!remembers_account) return true;
  if (!option.Password().empty()) {
    BeginWarning("账号已注册了，请直接登录");  // "You have an account already. Please log in."
    return false;
  }
  // No password was found. But if the keyring is locked, it may contain one that cannot be read now.
  const bool may_have_password = option.RememberPassword() && Credentials::IsLocked();
  if (!may_have_password) return true;
  Credentials::Unlock();
  Warn("PasswordIsLocked");
  return false;
}

bool CommonNetwork::RegNewAccount(bool random) {
  if (random) return CreateRandomAccount();
  if (ConnectToLoginFirst(ConnAction::Register)) {
    LoginMessages::SubmitCreateAccount(AccountInfo::CacheName, AccountInfo::CachePassword, Device::UniqueId());
  }
  return true;
}

// Requests an account whose name and password the server chooses. Returns false if the player should log in to his old
// account instead.
bool CommonNetwork::CreateRandomAccount() {
  // A player who has started the server himself is logged in to his old account at once. The server accepts OwnersKey
  // instead of his password.
  const std::string& remembered_name = AccountInfo::Option().Username();
  const bool is_owner = !UserOption::OwnersKey.empty();
  if (is_owner && !remembered_name.empty()) {
    AccountInfo::CacheAccountInfo(remembered_name, UserOption::OwnersKey);
    LoginAccount();
    return true;
  }
  if (!CanCreateRandomAccount()) return false;
  const bool is_connected = ConnectToLoginFirst(ConnAction::RegisterRandom);
  if (is_connected) LoginMessages::SubmitCreateRandomAccount(Device::UniqueId());
  return true;
}

// The login server is connected. Starts the login or registration that was waiting for the connection, if there is one.
void CommonNetwork::OnLoginConnected() {
  LogLine("CommonNetwork.OnLoginConnected");
  const ConnAction action = std::exchange(m_action_after_connect, ConnAction::None);
  if (action == ConnAction::Login) {
    LoginAccount();
  } else if (action != ConnAction::None) {
    RegNewAccount(/*random=*/action == ConnAction::RegisterRandom);
  }
}

// The server has created an account. Logs in with it, unless its name and password are random: then the login scene
// first shows the player its name and password.
void CommonNetwork::OnCreateAccount(const std::string& username, const std::string& password, bool random) {
  LogLine("OnCreateAccount");
  if (random) {
    AccountInfo::CacheAccountInfo(username, password);
  } else {
    LoginMessages::SubmitValidateNameAndPassword(username, password);
  }
}

// A server has sent an error code. Handles errors at the login. For those during the game, see TribeCorrection.
void CommonNetwork::OnNetworkError(DBRetType code, NetProtocol msg) {
  const std::string name(msg.Name());
  LogWarning(FormatText("OnNetworkError : {0}   {1}", static_cast<std::uint32_t>(code),
                        name.empty() ? std::to_string(static_cast<std::uint32_t>(msg)) : name));

  // The name may exist because an earlier registration has succeeded, although its reply was lost.
  const bool name_exists = msg == NetProtocol::EVENT_MLS_CREATE_ACCOUNT && code == DBRetType::UserNameExists;
  const bool is_registered_already = name_exists && m_unconfirmed_account == CachedAccount();
  const bool is_entering = m_answer_timeout.IsPending() || m_is_login_token_pending;
  if (is_registered_already) {
    LoginAccount();
  } else if (IsLogin(msg)) {
    ShowWhyLoginFailed(code);
  } else if (IsNeededToEnter(msg) && is_entering) {
    GiveUp();
  }
}

void CommonNetwork::ShowWhyLoginFailed(DBRetType code) {
  m_action_after_connect = ConnAction::None;
  const bool is_remembered = AccountInfo::CacheName == AccountInfo::Option().Username();
  if (code == DBRetType::UserNameNotExists && is_remembered) m_name_unknown_to_server = AccountInfo::CacheName;
  const bool is_reason_known = !code.Name().empty();
  BeginWarning(Texts::Get(is_reason_known ? code.Name() : "NotConnectToServer"));
  OnLoginRefused();
}

// The answer to a request was lost. If the request was a registration, the account may exist nevertheless.
void CommonNetwork::OnAnswerLost(NetProtocol msg) {
  if (IsLogin(msg)) m_unconfirmed_account = CachedAccount();
  if (msg == NetProtocol::EVENT_MGS_VALIDATE_LOGIN_TOKEN2 && m_is_login_token_pending &&
      Requests::GameLink.IsConnected()) {
    ReconnectGameServer();
  }
}

// --- the game server ---

// The game server is connected. Sends it the token that the player has got from the login server, to identify him.
void CommonNetwork::OnGameServerConnected() {
  LogLine("OnGameServerConnected");
  NetworkDispatcher::DisconnectLoginServer();
  Common::LoadTablesIfNeeded();  // reading the records of a game server needs the static tables
  const bool is_reconnect = m_is_reconnecting;
  m_is_reconnecting = false;
  m_next_attempt.Cancel();
  m_is_login_token_pending = true;
  m_is_in_game = true;  // from now on, a lost connection is restored
  // The timeout is for players who wait at the login. After a reconnect, the player is usually in the game already.
  if (!is_reconnect) StartAnswerTimeout();
  // The server refuses nearly all requests before this one.
  LogLine("SubmitValidateLoginToken");
  // If the client does not know the player's tribe yet, TryGetMyTribe requests the tribe's data later.
  const bool has_tribe = AccountInfo::TribeInstID > 0;
  TribeMessages::SubmitValidateLoginToken(AccountInfo::Token, is_reconnect, /*get_datas=*/has_tribe);
}

// The player waits behind the curtain until the server has sent everything that the first scene needs. If that takes
// too long, he returns to the login.
void CommonNetwork::StartAnswerTimeout() { m_answer_timeout = After(AnswerTimeout, &CommonNetwork::GiveUp); }

void CommonNetwork::GiveUp() { ReturnToLogin(Texts::Get("CannotConnectToGameServer")); }

// Starts to restore a lost connection, or ends the attempts, and shows or hides the waiting sign.
void CommonNetwork::SetIsReconnectingGame(bool reconnecting) {
  if (m_is_reconnecting == reconnecting) return;
  if (reconnecting && !m_is_in_game) return;  // there is nothing to restore
  m_is_reconnecting = reconnecting;
  if (reconnecting) {
    ReconnectLater();
    ShowConnecting(*this, Texts::Get("Reconnecting"));
  } else {
    m_next_attempt.Cancel();
    CloseConnecting(*this);
  }
}

void CommonNetwork::ReconnectLater() {
  const float period = ReconnectPeriod * Engine::TimeScale;  // so that a battle at double speed does not shorten it
  m_next_attempt = After(period, [] { NetworkDispatcher::ConnectGameServer(ServerInfo::GameServerCurrent); });
}

void CommonNetwork::OnGameServerConnectFailed() {
  LogWarning("OnGameServerConnectFailed");
  if (!m_is_reconnecting) return SetIsReconnectingGame(true);
  if (++m_reconnect_count > MaxReconnects) return GiveUp();
  ReconnectLater();
}

// The connection to the game server was lost. If the player is still in the game, tries to restore it.
void CommonNetwork::OnDisconnectGameServer() {
  LogWarning("OnDisconnectGameServerConfirm");
  if (!m_is_in_game) return ReturnToLogin();
  if (m_is_login_token_pending) {
    // A connection that ends before the server has accepted the login token counts as a failed attempt.
    m_is_login_token_pending = false;
    ++m_reconnect_count;
    if (m_reconnect_count > MaxReconnects) return GiveUp();
  }
  SetIsReconnectingGame(true);
  if (!IsReconnectingAtLogin()) return;  // the player has already left the login scene
  // A server may accept the player and then end the connection, again and again. So the number of attempts is limited.
  ++m_losses_at_login;
  if (m_losses_at_login > MaxLossesAtLogin) GiveUp();
}

void CommonNetwork::ReconnectGameServer() {
  NetworkDispatcher::DisconnectGameServer();
  OnDisconnectGameServer();
}

bool CommonNetwork::IsReconnectingAtLogin() const { return m_is_reconnecting && IsAtLogin(); }

// The server is about to end the connection. Clears m_is_in_game, so that the player then returns to the login.
void CommonNetwork::OnForceToDisconnect() {
  m_reason = Texts::Get("ForceToDisconnect");
  BeginWarning(m_reason);
  m_is_in_game = false;
}

void CommonNetwork::SafetyDisconnectGameServer() {
  OnBeforeDisconnect();
  m_is_in_game = false;
  TribeMessages::SubmitDisconnectFromGameServer();
}

// Disconnects from the login server and the game server, and loads the login scene.
void CommonNetwork::ReturnToLogin(const std::string& reason) {
  LogLine("CommonNetwork.ReturnToLogin");
  if (!reason.empty()) m_reason = reason;  // OnSceneLoaded shows it
  NetworkDispatcher::DisconnectLoginServer();
  m_action_after_connect = ConnAction::None;
  SetIsReconnectingGame(false);
  SafetyDisconnectGameServer();  // tells the server that the player leaves
  NetworkDispatcher::DisconnectGameServer();
  m_next_attempt.Cancel();
  m_answer_timeout.Cancel();
  m_is_login_token_pending = false;
  m_reconnect_count = m_losses_at_login = 0;

  MyCurrentSearchTribeDataList.clear();
  AccountInfo::HasNewMessage.clear();
  AccountInfo::WorldChatMutedUntil = 0;
  SocialMessages::ForgetWorldShares();
  m_has_seen_home = false;
  ActivityBossTaskID = 0;
  SceneChange::Forget();
  OnReturnToLogin();
  Engine::LoadScene("login");
}

// --- the tribe and the first scene ---

// Requests the player's tribe. For a new player, requests that the server creates a tribe.
void CommonNetwork::TryGetMyTribe() {
  StartAnswerTimeout();
  const bool has_tribe = AccountInfo::TribeInstID != 0;
  if (!has_tribe) {
    LogLine("Request Create New Tribe");
    TribeMessages::SubmitCreateTribe(CommonManager::PlayerTribeProtoID, NameOfNewTribe(), /*parent_id=*/0,
                                     /*master_id=*/0, /*default_buildings=*/true);
    return;
  }
  LogLine("Request GetTribeByID = " + std::to_string(AccountInfo::TribeInstID));
  // FakeTribeID is for developers. They get the tribe even while it is under attack.
  if (TribeMessages::FakeTribeID > 0) {
    TribeMessages::SubmitGetTribeByID(AccountInfo::TribeInstID, /*totaldatas=*/true);
  } else {
    TribeMessages::SubmitGetTribeInstIntegrated(AccountInfo::TribeInstID);
  }
}

// Opens the first battle if the player has not won it yet, the choice of a chief if he has none, or else the home.
void CommonNetwork::DoFinishGetTribeData(TribeInst& tribe_inst) {
  if (tribe_inst.ID != AccountInfo::TribeInstID) return;
  m_next_attempt.Cancel();
  if (!HasWonFirstBattle(tribe_inst) && TribeMessages::FakeTribeID == 0) return Common::BeginFirstBattle();
  const bool needs_chief = tribe_inst.MasterInstID == 0;
  SceneChange::LoadScene(needs_chief ? Common::Instance->SceneCreateRole : Common::Instance->SceneHome);
}

bool CommonNetwork::HasWonFirstBattle(const TribeInst& tribe) {
  const TaskInst* first_task = tribe.FindTaskInstByProtoID(CommonManager::FirstTaskProtoID);
  return first_task && first_task->FinishStars > 0;
}

// Another tribe is attacking the player's home. Shows by whom, and for how long at most.
void CommonNetwork::OnTribeUnderAttackData(const std::string& att_name, int att_sex, double start_timeoa) {
  m_answer_timeout.Cancel();
  std::string_view tip_template = "UIUnderAttackTips";  // fills the screen: the player has to wait
  // A player who is in the game already gets a small note instead, and can play on during the attack.
  if (AccountInfo::MyTribe()) tip_template = Requests::IsInBattle() ? "UIUnderAttackNoteBattle" : "UIUnderAttackNote";
  m_attack_note = UIManager::Replace<UIUnderAttackTips>({.Template = tip_template}, att_name, att_sex, start_timeoa);
  if (m_attack_note) Listen(m_attack_note->OnTimeIsOver, &CommonNetwork::RequestTribeAfterAttack);
}

// Is called when the attack on the player's village should be over. Requests his tribe.
void CommonNetwork::RequestTribeAfterAttack() {
  if (!AccountInfo::MyTribe() && !m_answer_timeout.IsPending()) StartAnswerTimeout();
  TribeMessages::SubmitGetTribeInstIntegrated(AccountInfo::TribeInstID);
}

void CommonNetwork::OnGetTribeInstData(TribeInst& tribe, bool total_datas) {
  if (!total_datas || &tribe != AccountInfo::MyTribe()) return;
  m_answer_timeout.Cancel();
  // Closes the note about the attack on the player's village.
  if (m_attack_note) std::exchange(m_attack_note, {})->Object().Destroy();
}

void CommonNetwork::OnHomeLoadTribeFinish() {
  m_has_seen_home = true;
  SocialMessages::SubmitSearchTribeInstsByName(false, "", 10);
}

// Remembers a boss activity that has just begun, so that the sea map can show it.
void CommonNetwork::OnGetActivityInstBossTaskData(ActivityInst& inst) {
  const auto* rows = DataBank().ActivityByType.Find(ActivityType::BossTask);
  if (!rows || rows->empty() || inst.State != ActivityState::Started || !m_has_seen_home) return;
  const float passed = static_cast<float>(rows->front().TotalTime) - inst.RemainTime();
  const bool has_just_begun = passed < NewActivityTime;
  if (!has_just_begun || inst.ID == m_last_boss_task_id) return;
  m_last_boss_task_id = inst.ID;
  ActivityBossTaskID = inst.ID;
}

// --- the application ---

// The player has left the application or has come back. After a long pause the tribe may have changed, so it is
// requested again.
void CommonNetwork::OnPause(bool paused) {
  if (!m_is_in_game) return;
  TribeMessages::SubmitClientOnPause(paused);
  if (paused) {
    m_last_pause_time = Clock::LocalNow();
    return;
  }
  const bool can_request = Requests::CheckGameServerConnect() && AccountInfo::TribeInstID > 0;
  const bool was_long = Clock::LocalNow().SecondsSince(m_last_pause_time) >= LongPause;
  if (can_request && was_long) TribeMessages::SubmitGetTribeInstIntegrated(AccountInfo::TribeInstID);
}

// Shows the messages again that were destroyed with the last scene, if they still apply.
void CommonNetwork::OnSceneLoaded() {
  if (!m_reason.empty() && IsAtLogin()) ShowReason();
  if (m_is_reconnecting) ShowConnecting(*this, Texts::Get("Reconnecting"));
}

void CommonNetwork::ShowReason() {
  constexpr int AboveWaitingSign = 950;  // depth at which the waiting sign does not cover the dialog
  ConfirmDlg* note = Common::CreateConfirmDialog(Texts::Get("BackAtLogin"), m_reason, Texts::Get("GotIt"));
  if (!note) return;
  if (Panel* panel = note->Get<Panel>()) panel->SetDepth(AboveWaitingSign);
  Listen(note->OnDlgConfirm, [this] { m_reason.clear(); });
}

const SceneObject* CommonNetwork::LoadResource(ResourceType rtype, const std::string& name) {
  const std::string path = std::string(rtype.Name()) + "/" + name;
  return Templates::Has(path) ? Templates::Find(path) : nullptr;
}
