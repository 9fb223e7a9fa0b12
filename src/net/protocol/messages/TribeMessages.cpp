/*
 * Sends the requests that open, keep and end a session on the game server or fetch a tribe, and
 * turns the replies into model changes and events. A Submit method only sends. Its result comes
 * later, when tribe_handlers passes the reply with the same event id to an OnParse function. That
 * function reads the fields in their fixed order, updates the model or the clock first, and then
 * raises an event of TribeMessages if one is due. AccountInfo::TribeInstID links one login to the
 * next, because it decides whether a later login still fits the tribe on the screen.
 */
#include "net/protocol/messages/TribeMessages.h"

#include "data/rows/AvatarRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/ServerInfo.h"
#include "net/protocol/messages/Replies.h"
#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/base/Text.h"
#include "platform/device/Device.h"

namespace {

// The version of the program without its dots: 123 for 1.2.3.
int ClientVersion() { return ParseInt(ReplaceAll(Device::ApplicationVersion(), ".", "")).value_or(0); }

// Reads the game server's answer to a login. The answer can contain the player's whole tribe.
void OnParseValidateLoginToken(QoNwkPacket& reply) {
  // A refused login is recognised by this flag alone, and nothing after it is read.
  const bool is_valid = reply.ReadBoolean();
  if (!is_valid) return TribeMessages::OnLoginTokenRefused();
  const auto [data_version, data_url, server_time, seconds_away, contains_tribe, tribe_id] =
      reply.Read<std::uint32_t, std::string, double, float, bool, std::int32_t>();
  // After a lost connection, the screen still shows the old tribe. If the server now sends another tribe, the player
  // has to log in again.
  const bool has_tribe_changed = AccountInfo::TribeInstID > 0 && tribe_id != AccountInfo::TribeInstID;
  // With 7 as the known tribe, a reply for tribe 9 or 0 is refused, while a known id of 0 accepts
  // whatever tribe is sent. The test comes before the clock, the records and the stored id are
  // touched, so a refusal leaves them all as they were.
  if (has_tribe_changed) return TribeMessages::OnLoginTokenRefused();
  CommonManager::SetClock(server_time);
  // The id was already taken from the packet with the fields above, so it is passed in. Read
  // without an argument would take the tribe's first field for its id.
  if (contains_tribe && tribe_id > 0) RecordReader(reply).Read<TribeInst>(tribe_id);
  // On a new day, TellOfNewDay starts the daily missions again. For that, the tribe's new records must have been read.
  CommonManager::TellOfNewDay();
  // Stored before the events below, so their listeners already find the new id and the tribe's
  // records.
  AccountInfo::TribeInstID = tribe_id;
  TribeMessages::OnValidateLoginToken(tribe_id, data_version, data_url);
  Log::Write(LogLevel::Log, "OnParseValidateLoginToken : tribe_id = " + std::to_string(tribe_id) + ", localdata = " +
                                std::to_string(data_version) + ", push_datas = " + (contains_tribe ? "True" : "False"));
  TribeMessages::OnPlayerWasAway(seconds_away);
}

void OnParseSyncDateTimeData(QoNwkPacket& reply) {
  // The clock is set before the event, so listeners already see the new time.
  CommonManager::SetCurDateTimeOA(reply.ReadDouble());
  TribeMessages::OnSyncDateTimeData();
}

void OnParseCreateTribe(QoNwkPacket& reply) {
  // Without a record in the reply there is no tribe to pass on, and no event is raised.
  if (TribeInst* tribe = ReadOptionalRecord<TribeInst>(reply)) TribeMessages::OnCreateTribeInstData(*tribe);
}

// The returned tribe is dropped, since no event of TribeMessages reports this reply.
void OnParseGetTribeByID(QoNwkPacket& reply) { ReadOptionalRecord<TribeInst>(reply); }

// Reads the player's whole tribe. While the tribe is under attack, the reply only describes the attack.
void OnParseGetTribeInstIntegrated(QoNwkPacket& reply) {
  // This flag decides the layout of the rest: either a tribe record, or the attacker's name, sex
  // and start time. Reading one as the other would yield wrong values.
  const bool is_under_attack = reply.ReadBoolean();
  if (!is_under_attack) {
    UpdateRecord<TribeInst>(reply);
    return;
  }
  const auto [attacker, sex, start] = reply.Read<std::string, std::int32_t, double>();
  TribeMessages::OnTribeUnderAttackData(attacker, sex, start);
}

void OnParseForceToDisconnect(QoNwkPacket&) { TribeMessages::OnForceToDisconnect(); }

// A request whose answer matters here needs its id in this table. EVENT_MGS_SEND_CLIENTOFFLINE is
// listed although no method below sends it, since the server uses it to end the session.
const ReplyHandlers tribe_handlers{Server::Game,
                                   {
                                       {Id::EVENT_MGS_VALIDATE_LOGIN_TOKEN2, OnParseValidateLoginToken},
                                       {Id::EVENT_MGS_SYNC_DATETIME, OnParseSyncDateTimeData},
                                       {Id::EVENT_MGS_CREATE_TRIBE2, OnParseCreateTribe},
                                       {Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID, OnParseGetTribeByID},
                                       {Id::EVENT_MGS_GET_TRIBEINST_INTEGRATED, OnParseGetTribeInstIntegrated},
                                       {Id::EVENT_MGS_SEND_CLIENTOFFLINE, OnParseForceToDisconnect},
                                   }};

}  // namespace

// The outcome arrives as OnValidateLoginToken or OnLoginTokenRefused.
void TribeMessages::SubmitValidateLoginToken(const std::string& token, bool is_reconnect, bool get_datas) {
  Requests::Send(Guard::Game, Id::EVENT_MGS_VALIDATE_LOGIN_TOKEN2, token, ClientVersion(), is_reconnect, get_datas,
                 FakeTribeID);
}

PendingRequest TribeMessages::SubmitSyncDateTime() {
  return Requests::SendPacket(Guard::Game, Requests::MakePacket(QoNwkPacket::NPT_REQUEST, Id::EVENT_MGS_SYNC_DATETIME),
                              Requests::Change::None);
}

void TribeMessages::SubmitCreateTribe(int tribe_id, const std::string& tribe_name, int parent_id, int master_id,
                                      bool default_buildings) {
  Requests::Send(Guard::Game, Id::EVENT_MGS_CREATE_TRIBE2, tribe_id, tribe_name, parent_id, master_id,
                 static_cast<std::uint8_t>(default_buildings));
}

PendingRequest TribeMessages::SubmitGetTribeByID(int tribe_id, bool totaldatas) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID, tribe_id, totaldatas);
}

void TribeMessages::SubmitGetTribeInstIntegrated(int tribe_inst_id) {
  Requests::Send(Guard::Game, Id::EVENT_MGS_GET_TRIBEINST_INTEGRATED, tribe_inst_id);
}

void TribeMessages::SubmitClientOnPause(bool pause) {
  Requests::SendMessage(Guard::GameWithoutReconnect, Id::EVENT_MGS_CLIENT_ON_PAUSE, pause);
}

void TribeMessages::SubmitDisconnectFromGameServer() {
  Requests::SendMessage(Guard::GameWithoutReconnect, Id::EVENT_MGS_OFFLINE_CLIENTSEND_TO_GAMESERVEROFFLINE);
}

std::uint32_t TribeMessages::GetConnectedGameServerID() {
  return ServerInfo::GameServerCurrent ? ServerInfo::GameServerCurrent->ID : 0;
}

int TribeMessages::CompareChildTribeByMaster(const TribeInst& tribe0, const TribeInst& tribe1) {
  // Gives null both for a tribe without a chief and for a chief without a table row.
  const auto row_of_chief = [](const TribeInst& tribe) {
    const AvatarInst* chief = tribe.MasterAvatarInst();
    return chief ? chief->MyData() : nullptr;
  };
  const AvatarData *first = row_of_chief(tribe0), *second = row_of_chief(tribe1);
  // A result of 0 can also mean that a chief's cost is unknown, not only that the costs are equal.
  // Costs of 300 and 100 give 1, and swapping the tribes gives -1.
  if (!first || !second || first->Cost == second->Cost) return 0;
  return first->Cost > second->Cost ? 1 : -1;
}
