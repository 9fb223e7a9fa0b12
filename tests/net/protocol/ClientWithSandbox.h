/*
 * Starts a sandbox and loads the client's tables for each test, then clears the connections, clock
 * and records that tests share through static state.
 */
#pragma once

#include <gtest/gtest.h>

#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/base/RecordPtr.h"
#include "net/protocol/Requests.h"
#include "net/protocol/ServerInfo.h"
#include "net/protocol/messages/SocialMessages.h"
#include "tests/platform/LogWatch.h"
#include "tests/support/Sandbox.h"

// For tests with the protocol layer of the client, without screens. Each test starts its own sandbox.
class ClientWithSandbox : public testing::Test {
 protected:
  ClientWithSandbox() { LocalDataManager::Instance().LoadData(); }
  ~ClientWithSandbox() override {
    // The destructor's body runs before the members are destroyed, so both links are closed while
    // the sandbox still exists.
    Requests::LoginLink.Disconnect();
    Requests::GameLink.Disconnect();
    SocialMessages::ForgetWorldShares();
    ServerInfo::GameServerCurrent.reset();
    AccountInfo::TribeInstID = 0;
    CommonManager::SetCurDateTimeOA(Clock::LocalNow().ToOA());
    CommonManager::ClearAllInsts();
    FreeRecords();
  }

  const LogWatch log;
  Sandbox sandbox;
};
