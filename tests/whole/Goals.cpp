#include "tests/whole/Goals.h"

#include <gtest/gtest.h>

#include "missions/MissionBase.h"
#include "missions/MissionManager.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"

void ExpectGoalsAsAfterLogin() {
  const auto state = [](const MissionBase& live) {
    const MissionInst& goal = *live.MyInst;
    return FormatText("{0} with {1} stars at step {2}{3}", goal.FinishCount, goal.CurStar, goal.CurStepValue,
                      live.IsOpen() && live.CanAction ? ", to be done" : "");
  };
  for (MissionInst* goal : AccountInfo::MyTribe()->MissionInstList()) {
    const Ref<MissionBase> live = MissionManager::Instance->FindMissionByInstID(goal->ID);
    if (!live) continue;
    const std::string before = state(*live);
    live->Create(*goal);
    live->CheckMissionCanAction();
    EXPECT_EQ(before, state(*live)) << goal->MyName() << " " << goal->ProtoID;
  }
}
