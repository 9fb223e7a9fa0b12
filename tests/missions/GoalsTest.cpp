#include "app/openers/MissionOpeners.h"
#include "app/panels/Opened.h"
#include "data/LocalDataManager.h"
#include "missions/MissionManager.h"
#include "missions/guide/UIHelpIndicator.h"
#include "model/tribe/TribeInst.h"
#include "tests/support/OnMission.h"
#include "world/HomeManager.h"

namespace {

// Clicks the Go buttons of a tribe's open missions. The test parameter is the account name, which decides how advanced
// the tribe is.
class Goals : public OnMission, public testing::WithParamInterface<const char*> {
 protected:
  static void CloseEverythingAtHome() {
    Common::CloseUIPointer();
    while (Opened::CloseTopmost()) Run(0.5f);
    HomeManager::Instance->SetCamera(false);
    Run(0.5f);
  }

  // Opens the mission as a player would: on the board for its type, or from the list at the side.
  void OpenDetails(MissionBase& mission) {
    const bool has_board = mission.MyType() == MissionType::Daily || mission.MyType() == MissionType::Main;
    if (has_board) {
      UIManager::ShowUIMissionBoard(mission.MyType());
    } else {
      UIManager::ShowUIAceMissionContent(mission);
    }
    AwaitShown("Mission" + std::to_string(mission.MyInst->ProtoID));
    Run(0.5f);
  }
};

TEST_P(Goals, TheGoButtonOfEachGoalShowsAGuideHandOrAWarning) {
  Enter(GetParam());
  Run(1);
  int guided = 0, without_way = 0;
  for (const Ref<MissionBase>& mission : MissionManager::Instance->CurMissionList) {
    if (!mission || !mission->IsOpen() || mission->MyInst->Type >= MissionType::SevenDays) continue;
    CloseEverythingAtHome();
    OpenDetails(*mission);
    const std::string row = "Mission" + std::to_string(mission->MyInst->ProtoID);
    if (!IsShown(row + "/UIBtnGo")) {
      ++without_way;
      continue;
    }
    // Clicks directly, because the player might have to scroll to the button first.
    Hand::Find(row + "/UIBtnGo")->Get<Button>()->Click();
    const auto is_guided = [] { return IsShown("Fingertip") || IsShown("LableWarningText"); };
    for (float waited = 0; waited < 8 && !is_guided(); waited += 0.1f) Run(0.1f);
    EXPECT_TRUE(is_guided()) << row << " " << mission->MyInst->MyName();
    Snap(row);
    ++guided;
  }
  EXPECT_GT(guided, 20);
  EXPECT_LT(without_way, 5);
}

using GoalPictures = OnMission;

TEST_F(GoalPictures, OfAllGoalsExist) {
  Enter("young");
  for (const MissionData& row : DataBank().MissionList) {
    // No screen shows an icon for missions of these types.
    const MissionType type = row.MyType();
    if (type == MissionType::Battle || type == MissionType::SevenDays || type == MissionType::ChildMission) continue;
    MissionInst* record = MissionInfo::GenerateMissionInst(Tribe().ID, row.ID, {}, 0, 0, {}, 0, 0, 0);
    record->CurStepValue = MissionStep::Finished;
    MissionBase* goal = MissionBase::CreateFor(*record, Engine::Root());
    ASSERT_TRUE(goal) << row.ID;
    const Atlas* atlas = Atlas::Find(goal->IconAtlas);
    EXPECT_TRUE(atlas && atlas->Has(goal->IconName))
        << row.ID << " " << record->MyName() << ": " << goal->IconAtlas << "/" << goal->IconName;
    goal->Object().Destroy();
    MissionInfo::RemoveInst(*record, true);
  }
}

INSTANTIATE_TEST_SUITE_P(Of, Goals, testing::Values("young", "grown"),
                         [](const auto& tribe) { return std::string(tribe.param); });

}  // namespace
