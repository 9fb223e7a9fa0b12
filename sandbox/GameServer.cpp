#include "sandbox/GameServer.h"

#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/ServerLink.h"
#include "net/protocol/records/RecordWire.h"
#include "sandbox/World.h"

GameServer::GameServer(Inbox& inbox, FindAccount find_account) : m_node(inbox, NetworkDefine::GameServer) {
  m_node.OnClientLeft = [this](int client) { m_accounts.erase(client); };
  AnswerLogins(find_account);
  AnswerTribes();
  AnswerBuildings();
}

TribeInst* GameServer::TribeOf(int client) const {
  const auto account = m_accounts.find(client);
  const auto tribe = account == m_accounts.end() ? m_tribes.end() : m_tribes.find(account->second);
  return tribe == m_tribes.end() ? nullptr : static_cast<TribeInst*>(tribe->second);
}

void GameServer::ForceOff() {
  for (const auto& [client, account] : m_accounts) m_node.Push(client, NetProtocol::EVENT_MGS_SEND_CLIENTOFFLINE);
  m_node.DropClients();
}

void GameServer::AnswerLogins(const FindAccount& find_account) {
  m_node.On(NetProtocol::EVENT_MGS_VALIDATE_LOGIN_TOKEN2,
            [this, find_account](int client, QoNwkPacket& request, QoNwkPacket& reply) -> std::uint32_t {
              const auto [token, version, is_reconnect, wants_tribe] =
                  request.Read<std::string, std::int32_t, bool, bool>();
              const int account = RefusesTokens ? 0 : find_account(token);
              reply.Write(account != 0);
              if (account == 0) return 0;
              m_accounts[client] = account;
              TribeInst* tribe = TribeOf(client);
              const bool tribe_follows = wants_tribe && tribe;
              reply.Write(1u, "", CommonManager::CurDateTimeOA(), 0.0f, tribe_follows, tribe ? tribe->ID : 0);
              if (tribe_follows) {
                RecordWriter writer(reply);
                Transfer(writer, *tribe);
              }
              return 0;
            });
  m_node.On(NetProtocol::EVENT_MGS_SYNC_DATETIME, [](int, QoNwkPacket&, QoNwkPacket& reply) -> std::uint32_t {
    reply.Write(CommonManager::CurDateTimeOA());
    return 0;
  });
  m_node.On(NetProtocol::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST,
            [](int, QoNwkPacket&, QoNwkPacket& reply) -> std::uint32_t {
              reply.Write(0);
              return 0;
            });
}

void GameServer::AnswerTribes() {
  m_node.On(NetProtocol::EVENT_MGS_CREATE_TRIBE2,
            [this](int client, QoNwkPacket& request, QoNwkPacket& reply) -> std::uint32_t {
              const auto account = m_accounts.find(client);
              if (account == m_accounts.end()) return Node::Refused;
              Held<TribeInst>& tribe = m_tribes[account->second];
              if (tribe) return static_cast<std::uint32_t>(DBRetType::UserTribeExists);
              const auto [proto_id, name] = request.Read<std::int32_t, std::string>();
              tribe = FoundTribe(account->second, name);
              RecordWriter(reply).Write(*tribe);
              return 0;
            });
  const auto write_tribe = [](int id, QoNwkPacket& reply) -> std::uint32_t {
    TribeInst* tribe = TribeInfo::GetInst(id);
    if (!tribe) return static_cast<std::uint32_t>(DBRetType::NotExistsTribe);
    RecordWriter(reply).Write(*tribe);
    return 0;
  };
  m_node.On(NetProtocol::EVENT_MGS_GET_TRIBE_BY_TRIBEID, [write_tribe](int, QoNwkPacket& request, QoNwkPacket& reply) {
    return write_tribe(request.ReadInt32(), reply);
  });
  m_node.On(NetProtocol::EVENT_MGS_GET_TRIBEINST_INTEGRATED,
            [this, write_tribe](int, QoNwkPacket& request, QoNwkPacket& reply) -> std::uint32_t {
              reply.Write(IsUnderAttack);
              if (!IsUnderAttack) return write_tribe(request.ReadInt32(), reply);
              reply.Write("海盗王", 1, CommonManager::CurDateTimeOA());
              return 0;
            });
  m_node.On(NetProtocol::EVENT_MGS_GET_TRIBEINST_CURRANKBYSTAR,
            [](int, QoNwkPacket& request, QoNwkPacket& reply) -> std::uint32_t {
              const auto [tribe, rank_type] = request.Read<std::int32_t, std::int32_t>();
              reply.Write(tribe, rank_type, 1);
              return 0;
            });
  m_node.On(NetProtocol::EVENT_MGS_SEARCH_TRIBEINSTS_BY_NAME,
            [](int, QoNwkPacket&, QoNwkPacket& reply) -> std::uint32_t {
              reply.Write(0);
              return 0;
            });
  m_node.On(NetProtocol::EVENT_MGS_REFRESH_TRIBE_POWER,
            [this](int client, QoNwkPacket&, QoNwkPacket& reply) -> std::uint32_t {
              const TribeInst* tribe = TribeOf(client);
              if (!tribe) return Node::Refused;
              reply.Write(tribe->Power, tribe->LastUpdatePowerTimeOA);
              return 0;
            });
}

void GameServer::AnswerBuildings() {
  m_node.On(NetProtocol::EVENT_MGS_FINISH_BUILDINGUPGRADING2,
            [this](int client, QoNwkPacket& request, QoNwkPacket& reply) -> std::uint32_t {
              TribeInst* tribe = TribeOf(client);
              BuildingInst* building = BuildingInfo::GetInst(request.ReadInt32());
              const bool done = tribe && building && building->MyTribeInst() == tribe && building->StartUpgrade(true) &&
                                building->Upgrade(true);
              reply.Write(done);
              if (!done) return 0;
              RecordWriter(reply).Write(*building);
              reply.Write(tribe->Diamond, 0, 0, 0);
              return 0;
            });
}
