#include "sandbox/LoginServer.h"

#include <algorithm>
#include <random>

#include "net/protocol/ServerLink.h"
#include "platform/base/DateTime.h"

namespace {

constexpr std::uint32_t GameServerID = 123;  // the lowest that clients offer
constexpr std::uint32_t CurrentVersion = 1;
constexpr int OfflineAnnouncement = 10;

std::string MakeSecret(int letters) {
  static std::random_device random;
  std::string secret;
  for (int i = 0; i < letters; ++i) secret += "abcdefghjkmnpqrstuvwxyz23456789"[random() % 31];
  return secret;
}

}  // namespace

LoginServer::LoginServer(Inbox& inbox) : m_node(inbox, NetworkDefine::LoginServer) {
  using Id = NetProtocol;
  m_node.On(Id::EVENT_MLS_GET_CURRENT_VERSION, [](int, QoNwkPacket&, QoNwkPacket& reply) -> std::uint32_t {
    reply.Write(CurrentVersion, CurrentVersion, CurrentVersion, "");
    return 0;
  });
  m_node.On(Id::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST, [this](int, QoNwkPacket&, QoNwkPacket& reply) -> std::uint32_t {
    const std::string today = Clock::LocalNow().Format("yyyy-MM-dd");
    if (IsOffline) {
      reply.Write(1, 1, OfflineAnnouncement, "停机维护", "服务器正在维护，请稍后再来。", today);
    } else {
      reply.Write(1, 1, 0, "欢迎来到部落", "这是本机的试玩服务器：账号和部落只在游戏运行时保存。", today);
    }
    return 0;
  });
  m_node.On(Id::EVENT_MLS_VALIDATE_NAME_AND_PASSWORD,
            [this](int, QoNwkPacket& request, QoNwkPacket& reply) -> std::uint32_t {
              const auto [name, password] = request.Read<std::string, std::string>();
              const auto account = m_accounts.find(name);
              if (account == m_accounts.end()) return static_cast<std::uint32_t>(DBRetType::UserNameNotExists);
              if (account->second.Password != password) return static_cast<std::uint32_t>(DBRetType::PasswordNotRight);
              return LogIn(name, reply);
            });
  m_node.On(Id::EVENT_MLS_CREATE_ACCOUNT, [this](int, QoNwkPacket& request, QoNwkPacket& reply) {
    const auto [name, password, device] = request.Read<std::string, std::string, std::string>();
    return Register(name, password, device, reply);
  });
  m_node.On(Id::EVENT_MLS_CREATE_RANDOM_ACCOUNT, [this](int, QoNwkPacket& request, QoNwkPacket& reply) {
    return Register("player" + std::to_string(1000 + m_accounts.size()), MakeSecret(6), request.ReadString(), reply);
  });
  m_node.On(Id::EVENT_MLS_VALIDATE_PHONEIDENTIFIER, [this](int, QoNwkPacket& request, QoNwkPacket& reply) {
    const auto [sdk, device] = request.Read<std::string, std::string>();
    const auto account =
        std::ranges::find_if(m_accounts, [&](const auto& each) { return each.second.Device == device; });
    if (account == m_accounts.end()) return static_cast<std::uint32_t>(DBRetType::PhoneIdentifierNotExists);
    LogIn(account->first, reply);
    reply.Write("");
    return std::uint32_t{0};
  });
  m_node.On(Id::EVENT_MLS_GET_SERVERLIST_BY_TOKEN,
            [this](int, QoNwkPacket& request, QoNwkPacket& reply) -> std::uint32_t {
              if (AccountOf(request.ReadString()) == 0) return Node::Refused;
              reply.Write(true, 0);
              WriteServers(reply);
              return 0;
            });
}

int LoginServer::AccountOf(const std::string& token) const {
  const auto found = m_tokens.find(token);
  return found == m_tokens.end() ? 0 : found->second;
}

std::uint32_t LoginServer::LogIn(const std::string& name, QoNwkPacket& reply) {
  const std::string token = MakeSecret(24);
  m_tokens[token] = m_accounts[name].ID;
  reply.Write(token);
  WriteServers(reply);
  return 0;
}

std::uint32_t LoginServer::Register(const std::string& name, const std::string& password, const std::string& device,
                                    QoNwkPacket& reply) {
  const int id = static_cast<int>(m_accounts.size()) + 1;
  if (!m_accounts.try_emplace(name, Account{id, password, device}).second) {
    return static_cast<std::uint32_t>(DBRetType::UserNameExists);
  }
  reply.Write(name, password);
  return 0;
}

void LoginServer::WriteServers(QoNwkPacket& reply) const {
  constexpr std::uint8_t ForNewcomers = 2;
  const int count = GamePort > 0 ? 1 : 0;
  reply.Write(count);
  if (count > 0) reply.Write(GameServerID, "本机试玩", "127.0.0.1", GamePort, ForNewcomers, CurrentVersion);
  reply.Write(count > 0 ? GameServerID : 0u);
}
