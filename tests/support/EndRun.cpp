#include "tests/support/EndRun.h"

#include "battle/BattleInfo.h"
#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/SocialMessages.h"
#include "platform/scene/Engine.h"
#include "platform/storage/Preferences.h"

namespace {

// The game's timeouts for replies. Tests shorten them, and EndRun restores them.
const double UsualAnswerTimeout = Requests::AnswerTimeout, UsualTimeoutOnceOvertaken = Requests::TimeoutOnceOvertaken;

}  // namespace

// Resets the static variables of the game, so that the next test does not find the values of this one.
void EndRun() {
  Engine::Shutdown();
  NetworkDispatcher::DisconnectLoginServer();
  NetworkDispatcher::DisconnectGameServer();
  Requests::Dispatch();  // handles the pending requests as lost now, so that the next test does not have to
  Requests::AnswerTimeout = UsualAnswerTimeout;
  Requests::TimeoutOnceOvertaken = UsualTimeoutOnceOvertaken;
  SocialMessages::ForgetWorldShares();
  ServerInfo::GameServerCurrent.reset();
  ServerInfo::SetServers({});
  ServerInfo::SetRecentServers({});

  BattleInfo::Instance().Initial();
  BattleInfo::Instance().SaveProductInfo(0, 0, 0);
  BattleInfo::Instance().IsFromMap = false;
  AccountInfo::AccountID = AccountInfo::TribeInstID = 0;
  AccountInfo::SaveTokenAndChannelID("", "", "");
  AccountInfo::CacheAccountInfo("", "");
  AccountInfo::HasNewMessage.clear();
  AccountInfo::WorldChatMutedUntil = 0;
  AccountInfo::SeeADCount = AccountInfo::SeeADCount2 = 10;
  AccountInfo::LastSeeAdTime = AccountInfo::LastSeeAdTime2 = AccountInfo::ADVipDate = DateTime();
  CommonManager::ClearAllInsts();
  FreeRecords();
  CommonManager::SetCurDateTimeOA(Clock::LocalNow().ToOA());
  LocalDataManager::Instance() = LocalDataManager();

  UserOption::Realm = UserOption::OwnersKey = UserOption::LastPlayer = "";
  UserOption& option = AccountInfo::Option();
  option.SetPassword("");
  Preferences::Open("");
  option = UserOption();
  option.LoadPref();
}
