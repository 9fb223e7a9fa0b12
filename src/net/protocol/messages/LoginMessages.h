#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "data/rows/ActivityRows.h"
#include "net/protocol/ServerInfo.h"
#include "net/transport/QoNwkPacket.h"
#include "platform/base/Event.h"

// Requests for accounts, game servers and announcements. All of them go to the login server, with one exception: if
// `ingame` is set, SubmitGetBoardCastMsgList asks the game server for its announcements. A login takes these steps:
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

  // These two log the player in without a password: by his id at a publisher's service ("SDK"), or by the id of his
  // device.
  static void SubmitValidateSDKUID(const std::string& sdk_name, const std::string& uid, const std::string& device_id);
  static void SubmitValidatePhoneIdentifier(const std::string& sdk_name, const std::string& identifier);
  // An account of this game can be bound to the player's id (`sdk_uid`) at an outside service (`sdk_name`), such as
  // that of the phone's vendor. SubmitCheckAccountBySDK asks whether any account is bound to this id.
  // SubmitBindDeviceWithUid binds the current account to it. If a different account is already bound to it,
  // SubmitChangeAccountBySDK tells the server which of the two accounts to keep: with `use_local`, the one that is used
  // on this device.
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
  static inline std::vector<int> VersionList;     // versions of the client, as read by OnParseGetVersionList

  // Reads VersionList from a reply, and then calls NotifyVersionListUpdate. But no reply has this function as its
  // handler, so at present the game calls neither of the two functions.
  static void OnParseGetVersionList(QoNetwork::QoNwkPacket& reply);
  // Asks the login server about the first version in VersionList (SubmitGetVersionEntites). If the list is empty, there
  // is nothing to ask, so raises OnVersionConfirm instead.
  static void NotifyVersionListUpdate();
  static inline Event<> OnVersionConfirm;
};
