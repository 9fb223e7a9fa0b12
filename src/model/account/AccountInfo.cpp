#include "model/account/AccountInfo.h"

#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"
#include "platform/base/Text.h"

TribeInst* AccountInfo::MyTribe() { return TribeInfo::GetInst(TribeInstID); }
AvatarInst* AccountInfo::MyChief() { return MyTribe() ? MyTribe()->MasterAvatarInst() : nullptr; }
int AccountInfo::MyStock(int product_id) { return MyTribe() ? MyTribe()->GetRemainProductStorage(product_id) : 0; }

void AccountInfo::SaveTokenAndChannelID(const std::string& token, const std::string& sdk_uid,
                                        const std::string& last_gameid) {
  Token = token;
  ChannelUid = sdk_uid;
  LastGameID = last_gameid;
}

void AccountInfo::CacheAccountInfo(const std::string& name, const std::string& pwd) {
  CacheName = name;
  CachePassword = pwd;
}

// Saves the cached name and password, as far as the player's settings allow that.
void AccountInfo::SaveCachedNameAndPassword() {
  Option().SetUsername(Option().RememberAccount() ? CacheName : "");
  // The sandbox server accepts OwnersKey instead of a password. Saving it would overwrite the real password that an
  // earlier login has saved.
  const std::string& key = UserOption::OwnersKey;
  if (!key.empty() && CachePassword == key) return;
  Option().SetPassword(Option().RememberPassword() ? CachePassword : "");
}

std::string AccountInfo::SeeAddLable() {
  return FormatText("{0}/{1}", SubtractSaturating(SeeADMax, SeeADCount), SeeADMax);
}
std::string AccountInfo::SeeAddLable2() {
  return FormatText("{0}/{1}", SubtractSaturating(SeeADMax2, SeeADCount2), SeeADMax2);
}
std::string AccountInfo::ADVipDateLable() { return "免广告到期时间:" + ADVipDate.Format("yyyy/MM/dd HH:mm:ss"); }

// The player's settings on this device. The first call loads them.
UserOption& AccountInfo::Option() {
  static UserOption option;
  static bool is_loaded = false;
  if (!is_loaded) {
    is_loaded = true;  // set first, because LoadPref raises an event whose listeners may call this function
    option.LoadPref();
  }
  return option;
}
