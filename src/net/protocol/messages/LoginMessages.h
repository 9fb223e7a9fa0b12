#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "data/rows/ActivityRows.h"
#include "net/protocol/ServerInfo.h"
#include "net/transport/QoNwkPacket.h"
#include "platform/base/Event.h"

// What is said to the login server: accounts, the choice of a game server, announcements.
class LoginMessages {
 public:
  static void SubmitGetVersionFromLoginServer();
  static void SubmitGetVersionEntites(std::uint32_t ver);  // its answer is dropped
  static void SubmitCreateRandomAccount(const std::string& device_id);
  static void SubmitCreateAccount(const std::string& username, const std::string& password,
                                  const std::string& device_id);
  static void SubmitValidateNameAndPassword(const std::string& username, const std::string& password);
  static void SubmitUpdateNameAndPassword(const std::string& username, const std::string& password,
                                          const std::string& identifier);
  static void SubmitGetServerListByToken(const std::string& token);
  static void SubmitGetBoardCastMsgList(int message_type, bool ingame);

  // Sign-in with the account of a publisher or of the device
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
  static inline Event<bool /*ret*/, bool /*use_local*/> OnChangeAccountBySDK;
  static inline Event<const std::vector<ServerInfo::GameServerInfo>&> OnGetGameServerList;
  static inline Event<const std::vector<BoardCastItemInfo>&, bool /*only_notify*/> OnGetBoardCastMsg;
};

// The versions of the client, as the login server knows them.
struct VersionCtl {
  static inline std::uint32_t ServerVersion = 0;  // the current one
  static inline std::vector<int> VersionList;     // those that are still to be fetched

  // Takes the list from a reply and goes on with it. No packet id leads here.
  static void OnParseGetVersionList(QoNetwork::QoNwkPacket& reply);
  static void NotifyVersionListUpdate();   // asks for the first of them
  static inline Event<> OnVersionConfirm;  // none is left
};
