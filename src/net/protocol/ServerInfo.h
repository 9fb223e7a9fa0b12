#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/base/Event.h"

// The game servers that the login server offers, and the one that the client uses.
class ServerInfo {
 public:
  struct GameServerInfo {
    std::uint32_t ID = 0;
    std::string Name;
    std::string IP;
    std::int32_t Port = 0;
    std::uint8_t State = 1;  // 2: the server accepts new players; all other values: it does not
    std::uint32_t Version = 0;
  };

  static inline std::optional<GameServerInfo> GameServerCurrent;
  static inline Event<> OnServersUpdate, OnRecentServersUpdate;

  static const std::vector<GameServerInfo>& Servers() { return m_servers; }
  static void SetServers(std::vector<GameServerInfo> servers);
  // Contains only the id of the server on which the player has played last, or nothing.
  static const std::vector<std::uint32_t>& RecentServers() { return m_recent_servers; }
  static void SetRecentServers(std::vector<std::uint32_t> ids);
  static const GameServerInfo* FindServer(const std::string& name);

 private:
  static inline std::vector<GameServerInfo> m_servers;
  static inline std::vector<std::uint32_t> m_recent_servers;
};
