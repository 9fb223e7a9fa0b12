/*
 * Replaces the static server lists and then raises the matching event, so listeners already see
 * the new list. FindServer points into that list, so its result is invalid after the next
 * SetServers.
 */
#include "net/protocol/ServerInfo.h"

#include <algorithm>
#include <utility>

void ServerInfo::SetServers(std::vector<GameServerInfo> servers) {
  m_servers = std::move(servers);
  OnServersUpdate();
}

void ServerInfo::SetRecentServers(std::vector<std::uint32_t> ids) {
  m_recent_servers = std::move(ids);
  OnRecentServersUpdate();
}

const ServerInfo::GameServerInfo* ServerInfo::FindServer(const std::string& name) {
  const auto found = std::ranges::find(m_servers, name, &GameServerInfo::Name);
  return found == m_servers.end() ? nullptr : &*found;
}
