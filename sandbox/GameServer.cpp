#include "sandbox/GameServer.h"

#include <ranges>

#include "model/base/CommonManager.h"
#include "model/social/MessageInst.h"
#include "model/tasks/CombatInst.h"
#include "net/protocol/ServerLink.h"
#include "sandbox/answers/Pushes.h"
#include "sandbox/answers/TribeRequest.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/Battles.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Neighbours.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"

namespace {

// Writes the record of a tribe into the reply. With all_data, this includes its missions, orders, mails and so on.
void WriteTribe(Call& call, int id, bool all_data) {
  TribeInst* tribe = TribeInfo::GetInst(id);
  if (!tribe) return call.Refuse(DBRetType::NotExistsTribe);
  tribe->TotalDatas = all_data;  // tells Put whether to write all data
  RecoverPowerOfBosses(*tribe);  // before their records are sent
  // Resets the count of free bombs if a new day has begun. The client cannot tell from which day the count is.
  tribe->GetFreeSmallBombCountToday();
  Put(call.Reply, tribe);
  if (all_data) tribe->HasBeenAttacked = false;  // this reply has informed the player about the attack
}

// Makes the changes to a tribe that were due while its player was away, for example an attack by a neighbour.
void UpdateTribeAtLogin(TribeInst& tribe) {
  LeaveBattles(tribe);
  const bool is_new_day = BeginDay(tribe);
  if (is_new_day) {
    LoseIslandDaily(tribe);  // a neighbour takes an island if the tribe holds all of them
    LoseOldThrone(tribe);    // a neighbour takes a throne that the tribe has held for a day
    if (IsSettled(tribe)) PlaceOrdersOfNeighbours(tribe);
  }
  tribe.LastLoginTimeOA = CommonManager::CurDateTimeOA();
  SimulateAttackDuringAbsence(tribe);
  RenewEliteLevels(tribe);
  PlaceOrdersOfWarriors(tribe);
}

// Whether the tribe has begun a battle since the given time and has not finished it.
bool HasOpenBattle(const TribeInst& tribe, double since) {
  return std::ranges::any_of(tribe.CombatInstList(), [since](const CombatInst* combat) {
    return !combat->IsFinished && combat->StartTimeOA > since;
  });
}

}  // namespace

// Finds the tribes of all players in the loaded world, and registers the handlers of all requests.
GameServer::GameServer(Inbox& inbox, FindAccount find_account)
    : m_inbox(inbox), m_node(inbox, NetworkDefine::GameServer), m_find_account(std::move(find_account)) {
  m_node.OnClientLeft = [this](int client) { OnClientLeft(client); };
  for (TribeInst* tribe : Ranking(TribeRankType::PK)) {  // contains all tribes
    if (!IsComputerTribe(*tribe)) m_tribes[tribe->AccountID] = tribe;
  }
  AddLoginHandlers();
  AddTribeHandlers();
  for (const Answer& answer : AllAnswers())
    m_node.On(answer.Request, [this, answer](Call& call) { Handle(answer, call); });
}

// Answers a player's request. Also sends the changes of his tribe that ClientView finds.
void GameServer::Handle(const Answer& answer, Call& call) {
  TribeInst* tribe = TribeOf(call.Client);
  if (!tribe) return call.Refuse(DBRetType::NotExistsTribe);
  TribeRequest request(*this, call, *tribe);
  const bool was_recovering_power = tribe->CanRefreshPowerByTime();
  answer.Handle(request);
  const bool is_recovering_power = tribe->CanRefreshPowerByTime();
  // Power recovers with time, but only while it is not full. If it was full until this request, the recovery begins
  // now.
  if (is_recovering_power && !was_recovering_power) tribe->LastUpdatePowerTimeOA = CommonManager::CurDateTimeOA();
  OpenFollowingMissions(*tribe);  // the request may have fulfilled the condition for a mission
  for (QoNwkPacket& change : request.Changes()) {
    if (answer.When == Answer::PushChangesAfterReply) {
      request.PushAfterReply(std::move(change));
    } else {
      m_node.Push(call.Client, std::move(change));  // sent now; the reply is only sent after this function
    }
  }
}

TribeInst* GameServer::TribeOf(int client) const {
  const auto account = m_accounts.find(client);
  const auto tribe = account == m_accounts.end() ? m_tribes.end() : m_tribes.find(account->second);
  return tribe == m_tribes.end() ? nullptr : tribe->second;
}

std::vector<TribeInst*> GameServer::Tribes() const {
  const auto tribes = m_tribes | std::views::values;
  return {tribes.begin(), tribes.end()};
}

std::vector<TribeInst*> GameServer::TribesOnline() const {
  std::vector<TribeInst*> online = Tribes();
  std::erase_if(online, [](const TribeInst* tribe) { return !tribe->IsOnline; });
  return online;
}

// Returns the tribes of players who have entered the village or the sea map, and are not in a battle.
std::vector<TribeInst*> GameServer::TribesAtHome() const {
  std::vector<TribeInst*> tribes;
  for (const auto& [client, last_seen] : m_last_seen_at_home) {
    TribeInst* tribe = TribeOf(client);
    if (tribe && !HasOpenBattle(*tribe, last_seen)) tribes.push_back(tribe);
  }
  return tribes;
}

// Sends a message to the player of a tribe. If he has two connections, the message goes to the newer one.
void GameServer::Push(const TribeInst& tribe, QoNwkPacket message) {
  for (const auto& [client, account] : m_accounts | std::views::reverse) {
    if (account == tribe.AccountID) return m_node.Push(client, std::move(message));
  }
}

// Handles the end of a client's connection. If the player does not return within ten seconds, he leaves his battles.
void GameServer::OnClientLeft(int client) {
  TribeInst* tribe = TribeOf(client);
  m_accounts.erase(client);
  m_last_seen_at_home.erase(client);
  if (!tribe) return;
  const bool has_other_connection = std::ranges::count(m_accounts | std::views::values, tribe->AccountID) > 0;
  tribe->IsOnline = has_other_connection;
  tribe->LastOfflineTimeOA = CommonManager::CurDateTimeOA();
  if (has_other_connection) return;
  LeaveHunts(*tribe);  // at once, so that others can fight the boss
  constexpr std::chrono::seconds TimeToReconnect(10);
  const auto leave_battles_if_still_offline = [tribe] {
    if (!tribe->IsOnline) LeaveBattles(*tribe);
  };
  m_inbox.Post(leave_battles_if_still_offline, std::chrono::steady_clock::now() + TimeToReconnect);
}

void GameServer::Disconnect(int client) {
  m_node.Push(client, Message(Id::EVENT_MGS_SEND_CLIENTOFFLINE));
  m_node.DropClient(client);
}

void GameServer::ForceOff() {
  for (const int client : m_accounts | std::views::keys) Disconnect(client);
}

void GameServer::BeginAttack() { m_attack_start_oa = CommonManager::CurDateTimeOA(); }

// Ends the simulated attack. Then sends each player who is online the record of his tribe. Players who have logged in
// during the attack have been waiting for this message.
void GameServer::EndAttack() {
  if (!m_attack_start_oa) return;
  m_attack_start_oa.reset();
  for (TribeInst* tribe : TribesOnline()) {
    tribe->TotalDatas = true;
    Push(*tribe, Message(Id::EVENT_MGS_TRIBE_FINISH_PK, tribe));
  }
}

// Registers the handlers for the login, the time of the server, and the announcements.
void GameServer::AddLoginHandlers() {
  m_node.On(Id::EVENT_MGS_VALIDATE_LOGIN_TOKEN2, [this](Call& call) { LogIn(call); });
  m_node.On(Id::EVENT_MGS_SYNC_DATETIME, [](Call& call) { call.Reply.Write(CommonManager::CurDateTimeOA()); });
  m_node.On(Id::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST, [this](Call& call) { SendAnnouncement(call); });
}

// The player logs in, or connects again, with the token that he has got from the login server.
void GameServer::LogIn(Call& call) {
  // The values `version` and `other_tribe` are read but not used.
  const auto [token, version, is_reconnect, wants_tribe, other_tribe] =
      call.Request.Read<std::string, int, bool, bool, int>();
  const int account = RefusesTokens ? 0 : m_find_account(token);  // tests can set RefusesTokens
  const bool is_accepted = account != 0;
  call.Reply.Write(is_accepted);
  if (!is_accepted) return;
  for (const auto& [client, owner] : m_accounts) {
    if (owner == account && client != call.Client) Disconnect(client);  // only one connection for each account
  }
  m_accounts[call.Client] = account;
  TribeInst* tribe = TribeOf(call.Client);  // null for a new player
  if (tribe) tribe->IsOnline = true;
  if (!is_reconnect) UpdateLastVisitsOfNeighbours();
  if (tribe && !is_reconnect) UpdateTribeAtLogin(*tribe);

  const bool sends_tribe = wants_tribe && tribe;
  constexpr std::uint32_t DataVersion = 1;  // the client only logs it
  constexpr float SecondsAway = 0;          // a value above 300 would make the client quit its battle
  call.Reply.Write(DataVersion, /*data_url=*/"", CommonManager::CurDateTimeOA(), SecondsAway, sends_tribe);
  if (sends_tribe) {
    WriteTribe(call, tribe->ID, /*all_data=*/true);
  } else {
    call.Reply.Write(tribe ? tribe->ID : 0);
  }
}

// Replies with the announcement, a short text for players. The first reply on each connection is followed by a welcome.
void GameServer::SendAnnouncement(Call& call) {
  call.Request.ReadInt32();  // type of the announcements
  constexpr int AnnouncementCount = 1, AnnouncementID = 2, NormalType = 1;
  // The title means "News from the sea", the text "Follow other tribes, and you can give each other power every day."
  call.Reply.Write(AnnouncementCount, AnnouncementID, NormalType, "海上消息", "关注别的部落，每天都能互赠体力。",
                   Clock::LocalNow().Format("yyyy-MM-dd"));
  // This request shows that the player is in the village or on the sea map.
  const bool is_first_time = m_last_seen_at_home.insert_or_assign(call.Client, CommonManager::CurDateTimeOA()).second;
  if (!is_first_time) return;
  constexpr int FromServer = 0, ToEverybody = 0;
  // The text means: "Welcome to the Island Tribe. We wish all chiefs a fair wind!"
  MessageInst* welcome = MessageInfo::GenerateMessageInst(MessageType::Marquee, FromServer, ToEverybody,
                                                          "欢迎来到[ffd95a]海岛部落[-]，祝各位酋长一帆风顺！");
  call.MessagesAfterReply.push_back(Message(Id::EVENT_MGS_PUSH_MESSAGE, welcome));
}

// Registers the handlers for the requests that create or fetch a tribe.
void GameServer::AddTribeHandlers() {
  m_node.On(Id::EVENT_MGS_CREATE_TRIBE2, [this](Call& call) { CreateTribe(call); });
  m_node.On(Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID, [this](Call& call) {
    const auto [id, all_data] = call.Request.Read<int, bool>();
    BeginNewDayIfDue(*this);  // clients send this request right after midnight
    WriteTribe(call, id, all_data);
  });
  // Replies with the player's tribe. While it is under attack, replies instead with the attacker's name and sex, and
  // the time when the attack began.
  m_node.On(Id::EVENT_MGS_GET_TRIBEINST_INTEGRATED, [this](Call& call) {
    const int id = call.Request.ReadInt32();
    const bool is_under_attack = m_attack_start_oa.has_value();
    call.Reply.Write(is_under_attack);
    if (!is_under_attack) return WriteTribe(call, id, /*all_data=*/true);
    constexpr int Male = 1;
    call.Reply.Write("海盗王", Male, *m_attack_start_oa);  // "king of the pirates"
  });
}

// Creates the tribe of a player who has none. The request has several parameters, but this server uses only the name.
void GameServer::CreateTribe(Call& call) {
  const auto account = m_accounts.find(call.Client);
  if (account == m_accounts.end()) return call.Refuse();  // not logged in
  if (TribeOf(call.Client)) return call.Refuse(DBRetType::UserTribeExists);
  const auto [proto_id, name, parent_id, master_id, has_buildings] =
      call.Request.Read<int, std::string, int, int, bool>();
  TribeInst* tribe = FoundTribe(account->second, name);
  m_tribes[account->second] = tribe;
  WriteTribe(call, tribe->ID, /*all_data=*/true);
}
