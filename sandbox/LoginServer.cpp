#include "sandbox/LoginServer.h"

#include <crypt.h>

#include <algorithm>
#include <random>

#include "model/tribe/TribeInst.h"
#include "net/protocol/ServerLink.h"
#include "platform/base/DateTime.h"
#include "sandbox/Packets.h"
#include "sandbox/world/Tribes.h"

namespace {

constexpr std::uint32_t GameServerID = 123;  // the lowest id that clients show
constexpr std::uint32_t CurrentVersion = 1;

std::string MakeSecret(int letters) {
  static std::random_device random;
  std::string secret;
  for (int i = 0; i < letters; ++i) secret += "abcdefghjkmnpqrstuvwxyz23456789"[random() % 31];
  return secret;
}

// Creates a salt for a new password. The lowest cost makes logins fast. It is enough, because only programs on this
// machine can reach the server.
std::string NewSalt() {
  constexpr unsigned long LowestCost = 1;
  const char* salt = crypt_gensalt(nullptr, LowestCost, nullptr, 0);
  return salt ? salt : "";
}

// Hashes a password. To check a password, pass its old hash as the salt, because each hash begins with its salt.
// Returns "" if the password cannot be hashed.
std::string HashOf(const std::string& password, const std::string& salt) {
  const char* hash = crypt(password.c_str(), salt.c_str());
  return hash && *hash != '*' ? hash : "";
}

}  // namespace

LoginServer::LoginServer(Inbox& inbox) : m_node(inbox, NetworkDefine::LoginServer) {
  AddPublicHandlers();
  AddLoginHandlers();
}

// Registers the handlers for the requests that clients send before the login: the version and the announcements.
void LoginServer::AddPublicHandlers() {
  m_node.On(Id::EVENT_MLS_GET_CURRENT_VERSION, [](Call& call) {
    constexpr std::uint32_t LowestVersion = CurrentVersion, DataVersion = CurrentVersion;
    call.Reply.Write(CurrentVersion, LowestVersion, DataVersion, /*data_url=*/"");
  });
  m_node.On(Id::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST, [this](Call& call) { SendAnnouncement(call); });
}

// Sends the announcement that the player sees at the login. It says, for example, where the world is saved.
void LoginServer::SendAnnouncement(Call& call) const {
  call.Request.ReadInt32();  // type of the announcements
  constexpr int Count = 1, ID = 1, Welcome = 0, Maintenance = 10;
  const std::string today = Clock::LocalNow().Format("yyyy-MM-dd");
  if (IsOffline) {
    call.Reply.Write(Count, ID, Maintenance, "停机维护", "服务器正在维护，请稍后再来。", today);
  } else {
    call.Reply.Write(Count, ID, Welcome, "欢迎来到部落", SaveInfo() + "\n" + HintForLogin(), today);
  }
}

// Returns a text that says which button brings the player into the game.
std::string LoginServer::HintForLogin() const {
  // "Create a random account, then you can go ashore with your people."
  if (m_accounts->empty()) return "点“一键注册”，就能带着你的族人上岛了。";
  // "Log in to return to your tribe. New players: create a random account."
  if (OwnersKey.empty()) return "点“登录”，回到你的部落；新来的点“一键注册”。";
  // "Log in to return to your tribe. New players: choose another name, and register."
  return "点“登录”回到你的部落；新来的换个账号，点“注册”。";
}

// Registers the handlers for the requests to log in, to create accounts, and to list the game servers.
void LoginServer::AddLoginHandlers() {
  m_node.On(Id::EVENT_MLS_VALIDATE_NAME_AND_PASSWORD, [this](Call& call) { CheckPassword(call); });
  m_node.On(Id::EVENT_MLS_GET_SERVERLIST_BY_TOKEN, [this](Call& call) {
    const bool is_logged_in = AccountOf(call.Request.ReadString()) != 0;
    if (!is_logged_in) return call.Refuse();
    call.Reply.Write(true, 0);  // values that the client does not use
    WriteServers(call.Reply);
  });
  m_node.On(Id::EVENT_MLS_CREATE_ACCOUNT, [this](Call& call) {
    const auto [name, password, device] = call.Request.Read<std::string, std::string, std::string>();
    Register(call, name, password);
  });
  m_node.On(Id::EVENT_MLS_CREATE_RANDOM_ACCOUNT, [this](Call& call) {
    call.Request.ReadString();  // the device
    std::size_t number = 1000 + m_accounts->size();
    while (m_accounts->contains("player" + std::to_string(number))) ++number;
    Register(call, "player" + std::to_string(number), MakeSecret(6));
  });
}

// Logs a player in if his password is right. The owner of the server can log in to all accounts with his own key.
void LoginServer::CheckPassword(Call& call) {
  const auto [name, password, platform] = call.Request.Read<std::string, std::string, int>();
  const auto account = m_accounts->find(name);
  if (account == m_accounts->end()) return call.Refuse(DBRetType::UserNameNotExists);
  const std::string& saved_hash = account->second.PasswordHash;
  const bool is_owner = !OwnersKey.empty() && password == OwnersKey;
  const bool is_right = is_owner || HashOf(password, saved_hash) == saved_hash;  // saved_hash begins with its salt
  if (!is_right) return call.Refuse(DBRetType::PasswordNotRight);
  LogIn(call, account->second);
}

int LoginServer::AccountOf(const std::string& token) const {
  const auto found = m_tokens.find(token);
  return found == m_tokens.end() ? 0 : found->second;
}

// Finds the account whose tribe has the latest login time. If no account has a tribe yet, takes the newest account.
std::string LoginServer::LastPlayer() const {
  std::map<int, double> logins;
  for (const TribeInst* tribe : Ranking(TribeRankType::PK)) logins[tribe->AccountID] = tribe->LastLoginTimeOA;
  const auto last = std::ranges::max_element(*m_accounts, {}, [&logins](const auto& account) {
    return std::pair(logins[account.second.ID], account.second.ID);
  });
  return last == m_accounts->end() ? "" : last->first;
}

void LoginServer::LogIn(Call& call, const Account& account) {
  const std::string token = MakeSecret(24);
  m_tokens[token] = account.ID;
  call.Reply.Write(token);
  WriteServers(call.Reply);
}

void LoginServer::Register(Call& call, const std::string& name, const std::string& password) {
  if (m_accounts->contains(name)) return call.Refuse(DBRetType::UserNameExists);
  const std::string hash = HashOf(password, NewSalt());
  if (hash.empty()) return call.Refuse();
  const int id = static_cast<int>(m_accounts->size()) + 1;
  m_accounts->emplace(name, Account{id, hash});
  call.Reply.Write(name, password);
}

// Writes the list of game servers, which has one entry or none, and the id of the server that clients preselect.
void LoginServer::WriteServers(QoNwkPacket& reply) const {
  constexpr std::uint8_t AcceptsNewPlayers = 2;
  if (HasGameServer) {
    reply.Write(1, GameServerID, "本机试玩", "127.0.0.1", GamePort, AcceptsNewPlayers, CurrentVersion);
  } else {
    reply.Write(0);
  }
  reply.Write(HasGameServer ? GameServerID : 0u);
}
