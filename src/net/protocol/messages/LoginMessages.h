#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "data/rows/ActivityRows.h"
#include "net/protocol/ServerInfo.h"
#include "net/transport/QoNwkPacket.h"
#include "platform/base/Event.h"

// Requests for accounts, game servers and announcements. They go to the login server, but the game server has
// announcements, too. A login takes these steps:
//
// 1. SubmitValidateNameAndPassword. The reply contains a token and the list of game servers, one of which is chosen.
// 2. The client connects to that server and sends the token: TribeMessages::SubmitValidateLoginToken. The reply has the
//    id of the player's tribe.
// 3. TribeMessages::SubmitGetTribeInstIntegrated fetches the tribe, or SubmitCreateTribe creates one for a new player.
class LoginMessages {
 public:
  static void SubmitGetVersionFromLoginServer();
  static void SubmitGetVersionEntites(std::uint32_t ver);  // the reply is ignored
  static void SubmitCreateRandomAccount(const std::string& device_id);
  static void SubmitCreateAccount(const std::string& username, const std::string& password,
                                  const std::string& device_id);
  static void SubmitValidateNameAndPassword(const std::string& username, const std::string& password);
  static void SubmitUpdateNameAndPassword(const std::string& username, const std::string& password,
                                          const std::string& identifier);
  static void SubmitGetServerListByToken(const std::string& token);
  static void SubmitGetBoardCastMsgList(int message_type, bool ingame);

  // Login with the account of a publisher ("SDK") or with the id of the device
  static void SubmitValidateSDKUID(const std::string& sdk_name, const std::string& uid, const std::string& device_id);
  static void SubmitValidatePhoneIdentifier(const std::string& sdk_name, const std::string& identifier);
  static void SubmitCheckAccountBySDK(const std::string& sdk_name, const std::string& sdk_uid);
  static void SubmitChangeAccountBySDK(const std::string& sdk_name, const std::string& sdk_uid,
                                       const std::string& device_id, bool use_local);
  static void SubmitBindDeviceWithUid(const std::string& sdk_name, const std::string& sdk_uid,
                                      const std::string& device_id);

  static inline Event<std::uint32_t /*current*/, std::uint32_t /*lowest*/, std::uint32_t /*static data*/,
                      const std::string& /*its address*/>
      OnGetCurrentVersion;
  static inline Event<const std::string& /*username*/, const std::string& /*password*/, bool /*random*/>
      OnCreateAccount;
  static inline Event<const std::string& /*token*/, const std::string& /*last_game_id*/> OnValidSDKUid;
  static inline Event<bool /*has_bind*/, bool /*same_account*/> OnCheckAccountBySDK;
  static inline Event<bool /*is_success*/, bool /*use_local*/> OnChangeAccountBySDK;
  static inline Event<const std::vector<ServerInfo::GameServerInfo>&> OnGetGameServerList;
  static inline Event<const std::vector<BoardCastItemInfo>&, bool /*only_notify*/> OnGetBoardCastMsg;
};

// Versions of the client that a server has announced.
struct VersionCtl {
  static inline std::uint32_t ServerVersion = 0;  // the latest version of the client, as told by a server
  static inline std::vector<int> VersionList;     // versions that a server has listed

  // Reads VersionList from a reply, and calls NotifyVersionListUpdate. Unused.
  static void OnParseGetVersionList(QoNetwork::QoNwkPacket& reply);
  static void NotifyVersionListUpdate();   // calls SubmitGetVersionEntites, or raises OnVersionConfirm
  static inline Event<> OnVersionConfirm;  // raised when VersionList is empty
};
