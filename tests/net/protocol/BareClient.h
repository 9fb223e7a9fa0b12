/*
 * Gives each test the client's loaded tables and a running sandbox, and afterwards resets the
 * global state that the test may have changed.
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

// The client's protocol layer, without any screen, beside a sandbox of its own.
class BareClient : public testing::Test {
 protected:
  BareClient() { LocalDataManager::Instance().LoadData(); }
  ~BareClient() override {
    Requests::LoginLink.Disconnect();
    Requests::GameLink.Disconnect();
    SocialMessages::ForgetWorldShares();
    ServerInfo::GameServerCurrent.reset();
    AccountInfo::TribeInstID = 0;
    CommonManager::SetCurDateTimeOA(Clock::LocalNow().ToOA());
    CommonManager::ClearAllInsts();
    FreeRecords();
  }

  // Declared before the sandbox, so the watch is constructed first and destroyed last, and covers
  // the sandbox's whole life.
  const LogWatch log;
  Sandbox sandbox;
};
