#pragma once

#include <string>

#include "app/Common.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "model/tribe/TribeInst.h"
#include "tests/support/OnMission.h"
#include "ui/home/rewards/UIPopGetReward.h"

// For tests of the panels that list missions.
class AtBoards : public OnMission {
 protected:
  // Adds a mission that makes no progress by itself. The test decides when there is progress, and calls
  // DoMissionAction.
  void AddGoal(int id, MissionType type, const std::string& attributes) {
    AddMission(FormatText(R"(ID="{0}" Type="{1}" PrefabName="MissionSevenDays" {2})", id, int{type}, attributes));
  }
  // Removes all missions of those types from the game's tables.
  void Without(std::initializer_list<MissionType> types) {
    Common::LoadTablesIfNeeded();
    for (const MissionData& row : DataBank().MissionList) {
      if (std::ranges::count(types, row.MyType()) > 0) ChangeRow("LocalMissionData", row.ID, R"(Deleted="True")");
    }
  }

  // The names of the root's children, from the top or from the left.
  static std::string Order(std::string_view root) {
    std::vector<SceneObject*> rows = Hand::Find(root)->Children();
    std::ranges::sort(rows, {}, [](const SceneObject* row) { return row->Position.x - row->Position.y; });
    std::string names;
    for (const SceneObject* row : rows) names += (names.empty() ? "" : " ") + row->Name();
    return names;
  }
  void AwaitOrder(std::string_view root, const std::string& names) {
    SCOPED_TRACE(names);
    Await([&] { return Hand::Find(root) && Order(root) == names; });
    EXPECT_EQ(Order(root), names);
  }
  // Waits for the message with the rewards, and closes it.
  void TakeRewards() {
    AwaitShown("UIPopGetReward");
    Await([] {
      UIManager::Close<UIPopGetReward>();
      return !IsShown("UIPopGetReward");
    });
    AwaitReplies();
  }
};
