#include "tests/whole/Goals.h"

#include <gtest/gtest.h>

#include "missions/MissionBase.h"
#include "missions/MissionManager.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"

void ExpectGoalsAsAfterLogin() {
  const auto state = [](const MissionInst& goal) {
    return FormatText("{0} with {1} stars at step {2}", goal.FinishCount, goal.CurStar, goal.CurStepValue);
  };
  for (MissionInst* goal : AccountInfo::MyTribe()->MissionInstList()) {
    const Ref<MissionBase> live = MissionManager::Instance->FindMissionByInstID(goal->ID);
    if (!live) continue;
    const std::string before = state(*goal);
    live->Create(*goal);
    EXPECT_EQ(before, state(*goal)) << goal->MyName() << " " << goal->ProtoID;
  }
}
