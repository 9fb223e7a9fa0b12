#pragma once

#include <functional>
#include <string>

#include "missions/MissionBase.h"
#include "tests/support/AtHome.h"
#include "tests/support/OwnTables.h"

// Base of the tests of missions. The test plays like somebody who taps wherever the guide hand points. In tribes above
// grade 10, the hand only points at buttons if the player has asked for help. The sandbox chooses the tribe by the
// player's name, so this name should begin with "guided" (grade 10, with plenty of everything) or "young" (grade 1).
// For example:
//
//   TEST_F(OnMission, TheHandLeadsToTheLumberyard) {
//     AddMission(R"(ID="9001" Type="900" ParentID="9999" PrefabName="MissionBuildingUpgrade" TargetID="501"
//                   TotalCount="2")");
//     Enter("young");
//     Guide(9001);
//     EXPECT_EQ(TapHand(), "Lumberyard");
//     FollowHandUntilAchieved(9001);
//   }
class OnMission : public OwnTables, public AtHome {
 protected:
  // Adds a row to LocalMissionData, for the client and the sandbox. To be called before Enter or SetOut, like AddRows
  // and ChangeRow.
  void AddMission(const std::string& attributes) { AddRows("LocalMissionData", "<Data " + attributes + "/>"); }
  void Enter(const std::string& name);
  void SetOut(const std::string& name);

  // Returns the mission with this ID in LocalMissionData. If it is not running, the sandbox begins it first.
  MissionBase& Begin(int row_id);
  // Begins the mission, and lets the guide hand show the way to its goal.
  MissionBase& Guide(int row_id);
  static MissionBase* Live(int row_id);  // the running mission with this ID in LocalMissionData, or null
  static MissionInst* Record(int row_id);
  static bool IsAchieved(int row_id);  // whether the goal is reached, even if the reward has been collected since
  void AwaitAchieved(int row_id);

  // Waits until the guide hand points at something, and returns the name of that object, without "(Clone)". Until then,
  // taps dialogs to close them.
  std::string AwaitHand();
  std::string TapHand();  // waits for the guide hand, taps where it points, and returns the name of what it pointed at
  // Taps dialogs, and wherever the guide hand points, until the condition holds.
  void FollowHandUntil(const std::function<bool()>& condition);
  void FollowHandUntilAchieved(int row_id);
  void WinAndReturn();  // waits until the battle begins, wins it with all stars and returns home
  void HearDialog();    // waits for a dialog, and taps until it closes
};
