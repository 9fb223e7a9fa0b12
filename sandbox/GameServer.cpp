#include "sandbox/GameServer.h"

#include "data/rows/BuildingRows.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/ServerLink.h"
#include "net/protocol/records/RecordWire.h"
#include "sandbox/World.h"

using Id = NetProtocol;

GameServer::GameServer(Inbox& inbox, FindAccount find_account) : m_node(inbox, NetworkDefine::GameServer) {
  m_node.OnClientLeft = [this](int client) { m_accounts.erase(client); };
  AnswerLogins(find_account);
  AnswerTribes();
  AnswerBuildings();
  AnswerBattles();
}

void GameServer::ForceOff() {
  for (const auto& [client, account] : m_accounts) {
    m_node.Push(client, Id::EVENT_MGS_SEND_CLIENTOFFLINE, [](QoNwkPacket&) {});
  }
  m_node.DropClients();
}

TribeInst* GameServer::TribeOf(int client) const {
  const auto account = m_accounts.find(client);
  const auto tribe = account == m_accounts.end() ? m_tribes.end() : m_tribes.find(account->second);
  return tribe == m_tribes.end() ? nullptr : static_cast<TribeInst*>(tribe->second);
}

void GameServer::OnTribe(NetProtocol id, TribeHandler handler) {
  m_node.On(id, [this, handler = std::move(handler)](Call& call) {
    TribeInst* tribe = TribeOf(call.Client);
    if (!tribe) return call.Refuse(DBRetType::NotExistsTribe);
    handler(call, *tribe);
  });
}

void GameServer::PushStocks(int client, TribeInst& tribe, const ProductStacks& products) {
  const BuildingInst* store = tribe.MyStoreBuilding();
  for (const ProductStack& product : products) {
    StorageInst* stack = store ? store->GetRelateObjByProtoID<StorageInst>(product.ProtoID) : nullptr;
    if (!stack) continue;
    m_node.Push(client, Id::EVENT_MGS_GET_STORAGE_INST,
                [stack](QoNwkPacket& message) { RecordWriter(message).Write(*stack); });
  }
}

void GameServer::PushExp(int client, const TribeInst& tribe) {
  m_node.Push(client, Id::EVENT_MGS_UPDATE_TRIBE_EXP,
              [&tribe](QoNwkPacket& message) { message.Write(tribe.ID, tribe.Grade, tribe.Exp); });
}

void GameServer::AnswerLogins(const FindAccount& find_account) {
  m_node.On(Id::EVENT_MGS_VALIDATE_LOGIN_TOKEN2, [this, find_account](Call& call) {
    const auto [token, version, is_reconnect, wants_tribe] = call.Request.Read<std::string, std::int32_t, bool, bool>();
    const int account = RefusesTokens ? 0 : find_account(token);
    call.Reply.Write(account != 0);
    if (account == 0) return;
    m_accounts[call.Client] = account;
    TribeInst* tribe = TribeOf(call.Client);
    const bool tribe_follows = wants_tribe && tribe;
    constexpr std::uint32_t DataVersion = 1;
    constexpr float SecondsAway = 0;
    call.Reply.Write(DataVersion, "", CommonManager::CurDateTimeOA(), SecondsAway, tribe_follows,
                     tribe ? tribe->ID : 0);
    if (tribe_follows) {
      RecordWriter writer(call.Reply);
      Transfer(writer, *tribe);
    }
  });
  m_node.On(Id::EVENT_MGS_SYNC_DATETIME, [](Call& call) { call.Reply.Write(CommonManager::CurDateTimeOA()); });
  m_node.On(Id::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST, [](Call& call) { call.Reply.Write(0); });
}

namespace {

void WriteTribe(Call& call, int id, bool total_datas) {
  TribeInst* tribe = TribeInfo::GetInst(id);
  if (!tribe) return call.Refuse(DBRetType::NotExistsTribe);
  tribe->TotalDatas = total_datas;
  RecordWriter(call.Reply).Write(*tribe);
}

}  // namespace

void GameServer::AnswerTribes() {
  m_node.On(Id::EVENT_MGS_CREATE_TRIBE2, [this](Call& call) {
    const auto account = m_accounts.find(call.Client);
    if (account == m_accounts.end()) return call.Refuse();
    Held<TribeInst>& tribe = m_tribes[account->second];
    if (tribe) return call.Refuse(DBRetType::UserTribeExists);
    const auto [proto_id, name] = call.Request.Read<std::int32_t, std::string>();
    tribe = FoundTribe(account->second, name);
    WriteTribe(call, tribe->ID, true);
  });
  m_node.On(Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID, [](Call& call) {
    const auto [id, total_datas] = call.Request.Read<std::int32_t, bool>();
    WriteTribe(call, id, total_datas);
  });
  m_node.On(Id::EVENT_MGS_GET_TRIBEINST_INTEGRATED, [this](Call& call) {
    call.Reply.Write(IsUnderAttack);
    if (!IsUnderAttack) return WriteTribe(call, call.Request.ReadInt32(), true);
    constexpr int Male = 1;
    call.Reply.Write("海盗王", Male, CommonManager::CurDateTimeOA());
  });
  m_node.On(Id::EVENT_MGS_GET_TRIBEINST_CURRANKBYSTAR, [](Call& call) {
    const auto [tribe, rank_type] = call.Request.Read<std::int32_t, std::int32_t>();
    constexpr int Rank = 1;
    call.Reply.Write(tribe, rank_type, Rank);
  });
  m_node.On(Id::EVENT_MGS_SEARCH_TRIBEINSTS_BY_NAME, [](Call& call) { call.Reply.Write(0); });
  OnTribe(Id::EVENT_MGS_REFRESH_TRIBE_POWER, [](Call& call, TribeInst& tribe) {
    tribe.RefreshPowerByTime();
    call.Reply.Write(tribe.Power, tribe.LastUpdatePowerTimeOA);
  });
  OnTribe(Id::EVENT_MGS_GET_AD_COUNT4, [](Call& call, TribeInst&) {
    constexpr int Left = 20, Allowed = 20;  // advertisements of both kinds
    call.Reply.Write(Left, Left, Allowed, Allowed, CommonManager::CurDateTimeOA(), 0.0);
  });
  OnTribe(Id::EVENT_MGS_Feed_Count, [](Call& call, TribeInst& tribe) {
    call.Reply.Write(tribe.OrderFinishCountToday2, tribe.FeedCount, tribe.FeedAdCount, tribe.LastFinishOrderTimeOA2);
  });
}

void GameServer::AnswerBuildings() {
  OnTribe(Id::EVENT_MGS_FINISH_BUILDINGUPGRADING2, [this](Call& call, TribeInst& tribe) {
    BuildingInst* building = BuildingInfo::GetInst(call.Request.ReadInt32());
    const bool is_own = building && building->MyTribeInst() == &tribe;
    const BuildingGradeGrowthData* next = is_own ? building->NextGradeGrowthData() : nullptr;
    const bool is_paid = next && building->StartUpgrade(true);
    call.Reply.Write(is_paid);
    if (!is_paid) return;
    building->Upgrade(true);
    tribe.DoAddExp(TribeInfo::GetTribeExpByEventType(TribeExpEvent::UpgradeBuilding, building->Grade - 1));
    RecordWriter(call.Reply).Write(*building);
    call.Reply.Write(tribe.Diamond, 0, 0, 0);
    PushStocks(call.Client, tribe, next->NeedResources());
    PushExp(call.Client, tribe);
  });
}

namespace {

// Without an id a stack is only shown.
std::vector<StorageInst*> RecordsOf(const ProductStacks& stacks) {
  std::vector<StorageInst*> records;
  for (const ProductStack& stack : stacks) {
    StorageInst* record = records.emplace_back(Create<StorageInst>());
    record->ProtoID = stack.ProtoID;
    record->Count = stack.Count;
  }
  return records;
}

}  // namespace

void GameServer::AnswerBattles() {
  OnTribe(Id::EVENT_MGS_CREATE_COMBATINST, [](Call& call, TribeInst& tribe) {
    const auto [attacker, target, time, type, bind_id] =
        call.Request.Read<std::int32_t, std::int32_t, double, std::int32_t, std::int32_t>();
    CombatErrorEnum error;
    CombatInst* combat = CombatInfo::GenerateCombatInst(CombatType(type), tribe.ID, target, bind_id, error);
    if (!combat) return call.Reply.Write(0, static_cast<std::int32_t>(error));
    RecordWriter(call.Reply).Write(*combat);
    WriteTribe(call, tribe.ID, true);
  });
  OnTribe(Id::EVENT_MGS_CREATE_ACTIONINST, [](Call& call, TribeInst&) { call.Reply.Write(true); });
  OnTribe(Id::EVENT_MGS_FINISH_COMBATINST, [](Call& call, TribeInst& tribe) {
    const auto [id, time, is_won, stars, souls] =
        call.Request.Read<std::int32_t, float, bool, std::int32_t, std::int32_t>();
    CombatInst* combat = CombatInfo::GetInst(id);
    if (!combat || combat->MyTribeInst() != &tribe) return call.Refuse(DBRetType::NotExistsCombatInst);
    const Battle battle = FinishBattle(*combat, time, is_won, stars);
    call.Reply.Write(id, time, is_won, stars, souls);
    RecordWriter writer(call.Reply);
    writer.WriteList(RecordsOf(battle.Rewards));
    writer.WriteList(battle.Task ? std::vector{battle.Task} : std::vector<TaskInst*>());
    constexpr int NoIslands = 0, NoActivity = 0;
    call.Reply.Write(NoIslands, NoActivity);
  });
}
