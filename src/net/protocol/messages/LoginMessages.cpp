/*
 * Handles the talk with the login server: client version, accounts, the list of game servers and
 * announcements. The Submit methods send a request and write a log line in many cases, and the
 * handlers registered at the end of the namespace read the replies. Several login replies contain
 * a server list, which they all read through ReadServerList, so a current server can be chosen as
 * a side effect of logging in. Version and announcement replies can also come from the game server
 * and share the same handlers.
 */
#include "net/protocol/messages/LoginMessages.h"

#include <algorithm>

#include "model/account/AccountInfo.h"
#include "net/protocol/messages/Replies.h"
#include "platform/base/Log.h"

namespace {

constexpr std::uint32_t LastHiddenServerID = 122;  // players cannot choose servers up to this id
constexpr std::uint8_t StateForNewPlayers = 2;     // GameServerInfo::State of a server that accepts new players

// For the log. A device id works like a password, so only its beginning is shown.
std::string Shorten(const std::string& device_id) { return device_id.substr(0, 4) + "..."; }

using GameServers = std::vector<ServerInfo::GameServerInfo>;

// Every entry is read in full, even that of a hidden server, because the next entry starts right
// behind it in the packet. The filter comes after the read: id 122 is dropped and id 123 is kept.
GameServers ReadVisibleServers(QoNwkPacket& reply) {
  GameServers servers;
  ReadItems(reply, [&] {
    ServerInfo::GameServerInfo server;
    reply.Read(server.ID, server.Name, server.IP, server.Port, server.State, server.Version);
    if (server.ID > LastHiddenServerID) servers.push_back(std::move(server));
  });
  return servers;
}

// Does nothing if a server is already chosen or if the id is not in the list. The second case
// arises when the player last used a server that is hidden now.
void ChooseServerIfNoneChosen(const GameServers& servers, std::uint32_t id) {
  const auto server = std::ranges::find(servers, id, &ServerInfo::GameServerInfo::ID);
  if (!ServerInfo::GameServerCurrent && server != servers.end()) ServerInfo::GameServerCurrent = *server;
}
// The test for a chosen server stands before the loop, not inside it. That is why a later match
// may replace an earlier one: with the states 2, 1, 2 the third server is chosen.
void ChooseServerForNewPlayersIfNoneChosen(const GameServers& servers) {
  if (ServerInfo::GameServerCurrent) return;
  for (const ServerInfo::GameServerInfo& server : servers) {  // if several servers fit, chooses the last one
    if (server.State == StateForNewPlayers) ServerInfo::GameServerCurrent = server;
  }
}

// Reads the list of game servers. If no server is chosen yet, tries to choose one. Returns the id of the server on
// which the player has played last, or 0.
std::uint32_t ReadServerList(QoNwkPacket& reply) {
  const GameServers servers = ReadVisibleServers(reply);
  // The id stands behind the whole list in the packet, so it can be read only after all servers.
  const std::uint32_t last_played_id = reply.ReadUInt32();
  // An id of 0 means that there is no last server. The recent servers then stay unchanged.
  if (last_played_id != 0) {
    ServerInfo::SetRecentServers({last_played_id});
    ChooseServerIfNoneChosen(servers, last_played_id);
  }
  ServerInfo::SetServers(servers);
  // Must come after the attempt with the last played server. That one has priority, and this
  // choice only fills the gap if it has failed.
  ChooseServerForNewPlayersIfNoneChosen(servers);
  // Raised last, so that listeners find both the stored list and the chosen server in place.
  LoginMessages::OnGetGameServerList(servers);
  return last_played_id;
}

void OnParseGetServerVersion(QoNwkPacket& reply) {
  const auto [current, lowest, data_version, data_url] =
      reply.Read<std::uint32_t, std::uint32_t, std::uint32_t, std::string>();
  // Stored before the event, so that listeners can already rely on ServerVersion.
  VersionCtl::ServerVersion = current;
  LogLine("OnParseGetServerVersion, min_ver = " + std::to_string(lowest) +
          ", localdata_ver = " + std::to_string(data_version));
  LoginMessages::OnGetCurrentVersion(current, lowest, data_version, data_url);
}

// The reply looks the same as for an account with a chosen name. Only the flag passed here tells
// listeners which of the two it was.
void OnParseCreateRandomAccount(QoNwkPacket& reply) {
  const auto [username, password] = reply.Read<std::string, std::string>();
  LoginMessages::OnCreateAccount(username, password, /*random=*/true);
}

void OnParseCreateAccount(QoNwkPacket& reply) {
  const auto [username, password] = reply.Read<std::string, std::string>();
  LoginMessages::OnCreateAccount(username, password, /*random=*/false);
}

void OnParseValidSDKUid(QoNwkPacket& reply) {
  const auto [token, last_game_id] = reply.Read<std::string, std::string>();
  LoginMessages::OnValidSDKUid(token, last_game_id);
}

void OnParseValidateNameAndPassword(QoNwkPacket& reply) {
  const std::string token = reply.ReadString();
  // The list stands behind the token in the packet. Its result is kept in a variable because the
  // id has to be saved together with the token; without a last server the text "0" is saved.
  const std::uint32_t recent = ReadServerList(reply);
  AccountInfo::SaveTokenAndChannelID(token, "", std::to_string(recent));
  // The name and password are not in the reply. SubmitValidateNameAndPassword cached them when it
  // sent the request.
  AccountInfo::SaveCachedNameAndPassword();
}

void OnParseValidatePhoneIdentifier(QoNwkPacket& reply) {
  const std::string token = reply.ReadString();
  const std::uint32_t recent = ReadServerList(reply);
  // The channel id is the last value of the reply. ReadServerList has already finished in the
  // statement above, so the position in the packet is right whatever the order of the arguments.
  AccountInfo::SaveTokenAndChannelID(token, reply.ReadString(), std::to_string(recent));
}

void OnParseCheckAccountBySDK(QoNwkPacket& reply) {
  const auto [has_bind, same_account] = reply.Read<bool, bool>();
  LoginMessages::OnCheckAccountBySDK(has_bind, same_account);
}

void OnParseChangeAccountBySDK(QoNwkPacket& reply, QoNwkPacket& request) {
  // Only use_local is needed, but it is the last value, so the four texts before it have to be
  // read first. The order is that of SubmitChangeAccountBySDK.
  const auto [token, sdk_name, sdk_uid, device_id, use_local] =
      request.Read<std::string, std::string, std::string, std::string, bool>();
  LoginMessages::OnChangeAccountBySDK(reply.ReadBoolean(), use_local);
}

// Takes the new name and password from the request, since the reply is not read at all. They must
// be cached first, because the save that follows works on the cache.
void OnParseUpdateNameAndPassword(QoNwkPacket&, QoNwkPacket& request) {
  const auto [username, password] = request.Read<std::string, std::string>();
  AccountInfo::CacheAccountInfo(username, password);
  AccountInfo::SaveCachedNameAndPassword();
}

void OnParseGetServerListByToken(QoNwkPacket& reply) {
  LogLine("OnParseGetServerListByToken!");
  // Discards two values that precede the server list. Without this read, ReadServerList would
  // start at the wrong position.
  reply.Read<bool, std::int32_t>();
  ReadServerList(reply);
}

void OnParseGetGameServerList(QoNwkPacket& reply) { ReadServerList(reply); }

// Reads the announcements of the server, which the game shows to the player.
void OnParseGetBoardCastMsgList(QoNwkPacket& reply) {
  // Only peeks at the number of announcements, because ReadItems reads it below.
  const int count = static_cast<int>(reply.ReadUInt32ByPos(reply.GetReadOffset()));
  // The count is read unsigned and converted to a signed number, so a negative one serves as a
  // signal: 0xFFFFFFFF becomes -1 and sets the flag, while 3 stays 3.
  const bool has_unsent_announcements = count < 0;
  std::vector<BoardCastItemInfo> messages;
  ReadItems(reply, [&] {
    // The reference is used only within this step. The next emplace_back may move the vector's
    // elements and make it invalid.
    BoardCastItemInfo& message = messages.emplace_back();
    reply.Read(message.Id, message.Type, message.Title, message.Content, message.Time);
  });
  LogLine("OnGetBoardcastMsg, count = " + std::to_string(count));
  LoginMessages::OnGetBoardCastMsg(messages, has_unsent_announcements);
}

const ReplyHandlers login_handlers{Server::Login,
                                   {
                                       {Id::EVENT_MLS_GET_CURRENT_VERSION, OnParseGetServerVersion},
                                       {Id::EVENT_MLS_CREATE_RANDOM_ACCOUNT, OnParseCreateRandomAccount},
                                       {Id::EVENT_MLS_CREATE_ACCOUNT, OnParseCreateAccount},
                                       {Id::EVENT_MLS_VALIDATE_SDKNAME_AND_SDKUID, OnParseValidSDKUid},
                                       {Id::EVENT_MLS_VALIDATE_NAME_AND_PASSWORD, OnParseValidateNameAndPassword},
                                       {Id::EVENT_MLS_VALIDATE_PHONEIDENTIFIER, OnParseValidatePhoneIdentifier},
                                       {Id::EVENT_MLS_CHECK_SDK_ACCOUNT, OnParseCheckAccountBySDK},
                                       {Id::EVENT_MLS_CHANGE_SDK_ACCOUNT, OnParseChangeAccountBySDK},
                                       {Id::EVENT_MLS_UPDATE_NAME_AND_PASSWOR, OnParseUpdateNameAndPassword},
                                       {Id::EVENT_MLS_GET_SERVERLIST_BY_TOKEN, OnParseGetServerListByToken},
                                       {Id::EVENT_MLS_GET_SERVERLIST, OnParseGetGameServerList},
                                       {Id::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST, OnParseGetBoardCastMsgList},
                                   }};
// These replies can also arrive from the game server. The announcement request keeps its EVENT_MLS
// id there, because SubmitGetBoardCastMsgList sends the same id in both cases and changes only the
// guard.
const ReplyHandlers shared_with_game_handlers{
    Server::Game,
    {
        {Id::EVENT_MGS_GET_CURRENT_VERSION, OnParseGetServerVersion},
        {Id::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST, OnParseGetBoardCastMsgList},
    }};

}  // namespace

void LoginMessages::SubmitGetVersionFromLoginServer() {
  // The result of Send is used as a condition, so the log line appears only for a request that was
  // really sent. The other methods with a log line do the same.
  if (Requests::Send(Guard::Login, Id::EVENT_MLS_GET_CURRENT_VERSION)) {
    LogLine("SubmitGetVersionFromLoginServer");
  }
}

void LoginMessages::SubmitGetVersionEntites(std::uint32_t ver) {
  Requests::Send(Guard::Login, Id::GetVersionEntites, ver);
}

void LoginMessages::SubmitCreateRandomAccount(const std::string& device_id) {
  if (Requests::Send(Guard::Login, Id::EVENT_MLS_CREATE_RANDOM_ACCOUNT, device_id)) {
    LogLine("SubmitCreateRandomAccount: deviceid = " + Shorten(device_id));
  }
}

void LoginMessages::SubmitCreateAccount(const std::string& username, const std::string& password,
                                        const std::string& device_id) {
  if (Requests::Send(Guard::Login, Id::EVENT_MLS_CREATE_ACCOUNT, username, password, device_id)) {
    LogLine("SubmitCreateAccount: username = " + username);
  }
}

void LoginMessages::SubmitValidateNameAndPassword(const std::string& username, const std::string& password) {
  constexpr std::uint32_t Platform = 1;
  // If nothing was sent, the cache keeps its earlier content. Otherwise the cached pair waits for
  // OnParseValidateNameAndPassword, which saves it.
  if (!Requests::Send(Guard::Login, Id::EVENT_MLS_VALIDATE_NAME_AND_PASSWORD, username, password, Platform)) {
    return;
  }
  LogLine("SubmitValidateNameAndPassword: username = " + username);
  AccountInfo::CacheAccountInfo(username, password);
}

// Does not touch the cached name and password. They change only when the reply arrives and its
// handler reads the new pair back from this request.
void LoginMessages::SubmitUpdateNameAndPassword(const std::string& username, const std::string& password,
                                                const std::string& identifier) {
  if (Requests::Send(Guard::Login, Id::EVENT_MLS_UPDATE_NAME_AND_PASSWOR, username, password, identifier)) {
    LogLine("SubmitUpdateNameAndPassword: username = " + username);
  }
}

void LoginMessages::SubmitGetServerListByToken(const std::string& token) {
  if (Requests::Send(Guard::Login, Id::EVENT_MLS_GET_SERVERLIST_BY_TOKEN, token)) {
    LogLine("SendRequest: EVENT_MLS_GET_SERVERLIST_BY_TOKEN!");
  }
}

void LoginMessages::SubmitGetBoardCastMsgList(int message_type, bool ingame) {
  // During the game the request goes through the game connection, before that through the login
  // server. The reply is read by the same handler either way.
  const Guard guard = ingame ? Guard::GameWithoutReconnect : Guard::Login;
  if (Requests::Send(guard, Id::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST, message_type)) {
    LogLine("SubmitGetBoardCastMsgList");
  }
}

void LoginMessages::SubmitValidateSDKUID(const std::string& sdk_name, const std::string& uid,
                                         const std::string& device_id) {
  if (Requests::Send(Guard::Login, Id::EVENT_MLS_VALIDATE_SDKNAME_AND_SDKUID, sdk_name, uid, device_id)) {
    // The uid is shortened in the log in the same way as a device id.
    LogLine("SubmitValidateSDKNameAndSDKUID: usesdk = " + sdk_name + ", uid = " + Shorten(uid));
  }
}

void LoginMessages::SubmitValidatePhoneIdentifier(const std::string& sdk_name, const std::string& identifier) {
  Requests::Send(Guard::Login, Id::EVENT_MLS_VALIDATE_PHONEIDENTIFIER, sdk_name, identifier);
}

void LoginMessages::SubmitCheckAccountBySDK(const std::string& sdk_name, const std::string& sdk_uid) {
  Requests::Send(Guard::Login, Id::EVENT_MLS_CHECK_SDK_ACCOUNT, AccountInfo::Token, sdk_name, sdk_uid);
}

void LoginMessages::SubmitChangeAccountBySDK(const std::string& sdk_name, const std::string& sdk_uid,
                                             const std::string& device_id, bool use_local) {
  // The handler reads these five values back by position, so a change of their order or types must
  // be made in OnParseChangeAccountBySDK too.
  Requests::Send(Guard::Login, Id::EVENT_MLS_CHANGE_SDK_ACCOUNT, AccountInfo::Token, sdk_name, sdk_uid, device_id,
                 use_local);
}

void LoginMessages::SubmitBindDeviceWithUid(const std::string& sdk_name, const std::string& sdk_uid,
                                            const std::string& device_id) {
  Requests::Send(Guard::Login, Id::EVENT_MLS_BIND_DEVICE_WITH_UID, AccountInfo::Token, sdk_name, sdk_uid, device_id);
}

void VersionCtl::OnParseGetVersionList(QoNwkPacket& reply) {
  // Cleared first, so that a second reply replaces the list instead of extending it.
  VersionList.clear();
  ReadItems(reply, [&reply] { VersionList.push_back(reply.ReadInt32()); });
  NotifyVersionListUpdate();
}

// An empty list means that there is nothing left to fetch, and the version is confirmed. Otherwise
// only the first entry is requested: for the list 5, 6 the request asks for 5. The entry is not
// removed here.
void VersionCtl::NotifyVersionListUpdate() {
  if (VersionList.empty()) return OnVersionConfirm();
  LoginMessages::SubmitGetVersionEntites(static_cast<std::uint32_t>(VersionList.front()));
}
