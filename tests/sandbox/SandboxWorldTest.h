#pragma once

#include <gtest/gtest.h>

#include "model/base/CommonManager.h"
#include "platform/base/DateTime.h"
#include "sandbox/world/World.h"

// For tests that use the world of the sandbox directly, without a server or a client. Each test gets a new world.
class SandboxWorldTest : public testing::Test {
 protected:
  explicit SandboxWorldTest(DateTime beginning) {
    Clock::Set(beginning);
    EXPECT_TRUE(BeginWorld());
  }
  ~SandboxWorldTest() override {
    EndWorld();
    Clock::UseDeviceTime();
    CommonManager::SetCurDateTimeOA(Clock::LocalNow().ToOA());
  }
};
