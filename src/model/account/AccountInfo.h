#pragma once

#include <string>
#include <unordered_map>
#include <utility>

#include "model/account/UserOption.h"
#include "platform/base/DateTime.h"
#include "platform/base/Event.h"

class AvatarInst;
class TribeInst;

// The player who is logged in. All members are static.
class AccountInfo {
 public:
  static inline int AccountID = 0;
  static inline int TribeInstID = 0;
  static TribeInst* MyTribe();  // the player's own tribe, or null while it is not loaded
  static AvatarInst* MyChief();
  static int MyStock(int product_id);
  // Identifies the player who is logged in. The tribe's id is not enough, because tribes on different servers may have
  // the same id.
  static std::pair<int, int> CurPlayer() { return {AccountID, TribeInstID}; }

  static inline std::string Token;              // proves the login to the game servers
  static inline std::string ChannelUid;         // the player's id at the external sign-in service
  static inline std::string LastGameID;         // id of the game server that the player used last
  static inline bool CurServerOffline = false;  // an announcement on the login screen says that the server is closed
  static void SaveTokenAndChannelID(const std::string& token, const std::string& sdk_uid,
                                    const std::string& last_gameid);

  // The name and password for the login. They are saved only after the server has accepted them.
  static inline std::string CacheName;
  static inline std::string CachePassword;
  static void CacheAccountInfo(const std::string& name, const std::string& pwd);
  static void SaveCachedNameAndPassword();

  // The player gets rewards for watching advertising videos. Names that end in 2 are for the videos in panels, the
  // others for the button BtnAD on the home screen.
  static inline int SeeADCount = 10, SeeADCount2 = 10;  // how many videos the player may still watch today
  static inline int SeeADMax = 20, SeeADMax2 = 20;      // how many videos are allowed in a day
  // LastSeeAdTime2 is when the player may watch the next video in a panel. LastSeeAdTime is always in the past, because
  // the video button on the home screen has no waiting time.
  static inline DateTime LastSeeAdTime = Clock::LocalNow().AddSeconds(-121);  // any time in the past would do
  static inline DateTime LastSeeAdTime2 = LastSeeAdTime;
  // Until this date, the player gets the rewards for advertising videos without watching them. The only exception is
  // the reward of the button BtnAD on the home screen.
  static inline DateTime ADVipDate;
  static std::string SeeAddLable();  // such as "10/20": videos watched today, and videos allowed in a day
  static std::string SeeAddLable2();
  static std::string ADVipDateLable();

  // For each channel of the chat, 1 if it has messages that the player has not seen, otherwise 0. The key is the
  // channel's MessageType, such as MessageType::World.
  static inline std::unordered_map<int, int> HasNewMessage;
  // Until this time (see Clock::SecondsSinceStart), the chat button ignores new messages of the world channel.
  static inline double WorldChatMutedUntil = 0;

  static inline Event<bool /*enabled*/> OnEnableSound;
  static UserOption& Option();
};
