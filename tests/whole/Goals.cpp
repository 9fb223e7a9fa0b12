#include "tests/whole/Goals.h"

#include <gtest/gtest.h>

#include "missions/MissionBase.h"
#include "missions/MissionManager.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"

// Compares the progress of each mission before and after it is created again from its record, as at a login.
void ExpectMissionsCountedRight() {
  const auto progress = [](const MissionBase& mission) {
    const MissionInst& record = *mission.MyInst;
    return FormatText("{0} with {1} stars at step {2}{3}", record.FinishCount, record.CurStar, record.CurStepValue,
                      mission.IsOpen() && mission.CanAction ? ", to be done" : "");
  };
  for (MissionInst* record : AccountInfo::MyTribe()->MissionInstList()) {
    const Ref<MissionBase> mission = MissionManager::Instance->FindMissionByInstID(record->ID);
    if (!mission) continue;
    const std::string before = progress(*mission);
    mission->Create(*record);
    mission->CheckMissionCanAction();
    EXPECT_EQ(before, progress(*mission)) << record->MyName() << " " << record->ProtoID;
  }
}
