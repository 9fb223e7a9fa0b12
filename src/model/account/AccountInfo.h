#pragma once

#include <string>
#include <unordered_map>
#include <utility>

#include "model/account/UserOption.h"
#include "platform/base/DateTime.h"
#include "platform/base/Event.h"

class AvatarInst;
class TribeInst;

// The signed-in player. All of it is class-wide and lives as long as the program.
class AccountInfo {
 public:
  static inline int AccountID = 0;
  static inline int TribeInstID = 0;
  static TribeInst* MyTribe();  // the player's own tribe, or null while it is not loaded
  static AvatarInst* MyChief();
  static int MyStock(int product_id);
  // For what is remembered of each player as long as the game runs. A tribe's id is its own on one server only.
  static std::pair<int, int> CurPlayer() { return {AccountID, TribeInstID}; }

  static inline std::string Token;       // of the login
  static inline std::string ChannelUid;  // the player's id at the sign-in channel
  static inline std::string LastGameID;  // the game server last used
  static inline bool CurServerOffline = false;
  static void SaveTokenAndChannelID(const std::string& token, const std::string& sdk_uid,
                                    const std::string& last_gameid);

  // What was typed on the login screen, and remembered when the server accepts it.
  static inline std::string CacheName;
  static inline std::string CachePassword;
  static void CacheAccountInfo(const std::string& name, const std::string& pwd);
  static void SaveCachedNameAndPassword();

  // Rewarded advertisements of both kinds: those left today, the day's allowance, and when the last was seen.
  static inline int SeeADCount = 10, SeeADCount2 = 10;
  static inline int SeeADMax = 20, SeeADMax2 = 20;
  static inline DateTime LastSeeAdTime = Clock::LocalNow().AddSeconds(-121);
  static inline DateTime LastSeeAdTime2 = LastSeeAdTime;
  static inline DateTime ADVipDate;
  static std::string SeeAddLable();  // "10/20": seen and allowed
  static std::string SeeAddLable2();
  static std::string ADVipDateLable();

  static inline std::unordered_map<int, int> HasNewMessage;  // by MessageType, 1 until the player looks
  static inline double WorldMayCallAgain = 0;                // at so many seconds since the start of the game

  static inline Event<bool /*enabled*/> OnEnableSound;
  static UserOption& Option();
};
