#pragma once

#include "battle/BattleInfo.h"
#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "net/protocol/NetworkDispatcher.h"
#include "platform/scene/Engine.h"
#include "platform/storage/Preferences.h"

// Ends the scene, and forgets all that the game keeps beside it: the player and his settings, the records, the tables,
// the servers. What comes next in this process begins as a new run does.
inline void EndRun() {
  Engine::Shutdown();
  NetworkDispatcher::DisconnectLoginServer();
  NetworkDispatcher::DisconnectGameServer();
  NetworkDispatcher::ForgetWorldShares();
  ServerInfo::GameServerCurrent.reset();
  ServerInfo::SetServers({});
  ServerInfo::SetRecentServers({});

  BattleInfo::Instance().Initial();
  BattleInfo::Instance().SaveProductInfo(0, 0, 0);
  AccountInfo::AccountID = AccountInfo::TribeInstID = 0;
  AccountInfo::SaveTokenAndChannelID("", "", "");
  AccountInfo::CacheAccountInfo("", "");
  AccountInfo::HasNewMessage.clear();
  AccountInfo::SeeADCount = AccountInfo::SeeADCount2 = 10;
  AccountInfo::LastSeeAdTime = AccountInfo::LastSeeAdTime2 = DateTime();
  CommonManager::ClearAllInsts();
  FreeRecords();
  CommonManager::SetCurDateTimeOA(Clock::LocalNow().ToOA());
  LocalDataManager::Instance() = LocalDataManager();

  UserOption& option = AccountInfo::Option();
  option.SetPassword("");
  Preferences::Open("");
  option = UserOption();
  option.LoadPref();
}
