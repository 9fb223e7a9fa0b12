#pragma once

#include <string>

#include "model/tribe/TribeInst.h"
#include "tests/support/OnMission.h"
#include "tests/support/Village.h"

// Plays missions in the village.
class OnVillageMission : public OnMission, public Village {
 protected:
  static constexpr int Own = 9901;  // the id of the mission that a test adds with AddOwn

  // Adds a row for a mission that starts when the test calls Begin. With the default type, no list of missions shows
  // it.
  void AddOwn(const std::string& kind, const std::string& attributes, MissionType type = MissionType::Activity) {
    AddOther(Own, kind, attributes, type);
  }
  void AddOther(int id, const std::string& kind, const std::string& attributes,
                MissionType type = MissionType::Activity) {
    AddMission(
        FormatText(R"(ID="{0}" Type="{1}" ParentID="9999" PrefabName="{2}" {3})", id, int{type}, kind, attributes));
  }
  void BeginAnew(int row_id) {
    AwaitReplies();  // waits, because progress that arrives later would count for the new mission
    sandbox.Tell("game mission " + std::to_string(row_id));
    AwaitReplies();
  }
  static int Count(int row_id) { return Record(row_id)->GetFinishCount(); }

  // Taps what the guide hand shows, once for each of these targets. Expects them in this order.
  void Follow(std::initializer_list<std::string> targets) {
    for (const std::string& each : targets) ASSERT_EQ(TapHand(), each);
  }
  static std::string At(int proto_id) {
    const std::string& name = Standing(proto_id).Object().Name();
    return name.substr(0, name.find("(Clone)"));
  }

  void GoToSea() {
    ClickSoon("BtnMap");
    AwaitShown("UIBtnBackToHome");
    Run(2);
  }
};
