#include "tests/support/OnMission.h"

namespace {

using LiveMissions = OnMission;

TEST_F(LiveMissions, AFollowerComesWhenItsParentIsClaimed) {
  AddMission(R"(ID="9001" Type="101" TotalCount="1" DialogID="201" PrefabName="Plain")");
  AddMission(R"(ID="9002" Type="101" ParentID="9001" TotalCount="1" PrefabName="Plain")");
  Templates::Declare("Mission/Plain", "<MissionBase/>");
  Enter("young");
  MissionBase& first = Guide(9001);
  HearDialog();
  EXPECT_EQ(first.MyInst->MyStep(), MissionStep::Dialog);
  first.DoMissionAction(1);
  EXPECT_TRUE(IsAchieved(9001));
  EXPECT_FALSE(Live(9002));
  first.GetReward(false);
  Await([] { return Live(9002) != nullptr; });
  EXPECT_FALSE(Live(9001));
}

}  // namespace
