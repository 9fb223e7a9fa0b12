#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "data/rows/ActivityRows.h"
#include "net/protocol/ServerInfo.h"
#include "net/transport/QoNwkPacket.h"
#include "platform/base/Event.h"

// Requests for accounts, game servers and announcements. A login takes these steps:
//
// 1. SubmitValidateNameAndPassword gets a token and the list of game servers.
// 2. TribeMessages::SubmitValidateLoginToken sends the token to one of these servers, and gets the id of the tribe.
// 3. TribeMessages::SubmitGetTribeInstIntegrated fetches the tribe, or SubmitCreateTribe creates one.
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

  // These two log the player in without a password: by his id at a publisher's service ("SDK"), or by the id of his
  // device.
  static void SubmitValidateSDKUID(const std::string& sdk_name, const std::string& uid, const std::string& device_id);
  static void SubmitValidatePhoneIdentifier(const std::string& sdk_name, const std::string& identifier);
  // The next three requests are about linking the player's account to his id at an outside service.
  static void SubmitCheckAccountBySDK(const std::string& sdk_name, const std::string& sdk_uid);
  // Chooses between two accounts for the id: with `use_local` the account of this device, otherwise the account to
  // which the id is already linked.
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
  static inline std::vector<int> VersionList;     // versions of the client, as read by OnParseGetVersionList

  // Reads VersionList from a reply, and then calls NotifyVersionListUpdate.
  static void OnParseGetVersionList(QoNetwork::QoNwkPacket& reply);
  // Sends the first number in VersionList to the login server. If the list is empty, raises OnVersionConfirm instead.
  static void NotifyVersionListUpdate();
  static inline Event<> OnVersionConfirm;
};
