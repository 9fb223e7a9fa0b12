#pragma once

#include <functional>
#include <string>

#include "missions/MissionBase.h"
#include "tests/support/AtHome.h"
#include "tests/support/OwnTables.h"

// Plays missions as someone who does what the hand shows. Above grade 10 no hand points at a button, so the tribe is
// "guided" (plenty of everything) or "young".
//
//   TEST_F(OnMission, TheHandLeadsToTheMill) {
//     AddMission(R"(ID="9001" Type="101" TargetID="501" TotalCount="2" PrefabName="MissionBuildingUpgrade")");
//     Enter("young");
//     Guide(9001);
//     EXPECT_EQ(TapHand(), "BuildingWoods");
//     FollowHandUntilAchieved(9001);
//   }
class OnMission : public OwnTables, public AtHome {
 protected:
  // Before Enter or SetOut, as are AddRows and ChangeRow. Client and sandbox both get the row.
  void AddMission(const std::string& attributes) { AddRows("LocalMissionData", "<Data " + attributes + "/>"); }
  void Enter(const std::string& name);
  void SetOut(const std::string& name);

  // The live mission of that row; where the tribe has none, the sandbox is told to begin it.
  MissionBase& Begin(int row_id);
  MissionBase& Guide(int row_id);  // the same, and its guidance starts as by its Go button
  static MissionBase* Live(int row_id);
  static MissionInst* Record(int row_id);
  static bool IsAchieved(int row_id);  // or finished
  void AwaitAchieved(int row_id);

  // Taps dialogues away and waits for the hand. The answer is the name, without "(Clone)", of what lies under its tip.
  std::string AwaitHand();
  std::string TapHand();  // the same, and touches the screen there
  // Taps dialogues, and wherever a hand stands.
  void FollowHandUntil(const std::function<bool()>& condition);
  void FollowHandUntilAchieved(int row_id);
  void WinAndReturn();  // from a battle that has been asked for
  void HearDialog();    // waits for a dialogue and taps it to its end
};
