#pragma once

#include <gtest/gtest.h>

#include "model/base/CommonManager.h"
#include "platform/base/DateTime.h"
#include "sandbox/world/World.h"

// The sandbox's world in this process, without a server or a client: a new one for each test.
class OwnWorld : public testing::Test {
 protected:
  explicit OwnWorld(DateTime beginning) {
    Clock::Set(beginning);
    EXPECT_TRUE(BeginWorld());
  }
  ~OwnWorld() override {
    EndWorld();
    Clock::UseDeviceTime();
    CommonManager::SetCurDateTimeOA(Clock::LocalNow().ToOA());
  }
};
