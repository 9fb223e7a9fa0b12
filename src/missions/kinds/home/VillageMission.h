#pragma once

#include <algorithm>
#include <vector>

#include "missions/kinds/GuidedMission.h"
#include "world/buildings/Building.h"

class UIStoreContentBase;

// Base class of missions about the village. Has functions that find buildings, and functions that point the guide hand
// at buildings and at articles in the shop.
class VillageMission : public GuidedMission {
 protected:
  using Buildings = std::vector<Building*>;

  // These functions return buildings of the village, the oldest first. Buildings that are still locked are included.
  static Buildings AllBuildings();
  static Buildings BuildingsOf(int building_id);
  static Buildings BuildingsOfType(BuildingType type);
  static Building* First(const Buildings& buildings) { return buildings.empty() ? nullptr : buildings.front(); }
  template <class Test>
  static Building* First(const Buildings& buildings, const Test& test) {
    const auto found = std::ranges::find_if(buildings, [&test](const Building* each) { return test(*each); });
    return found == buildings.end() ? nullptr : *found;
  }
  static bool IsIn(const Building& building, BuildingInstState state) { return building.MyInst->MyState() == state; }

  // Points the guide hand at a building. The guidance continues when the player has opened the building's menu.
  void Indicate(Building& building);
  // Points at the button that finishes the building's present work at once. The button is over the building.
  void PointAtFinishNow(int building_inst_id, float delay);
  // Scrolls the shop to the product or building with the ID `the_id`, and points at its buy button.
  void PointAtArticle(UIStoreContentBase& shop, int the_id, const Vec3& offset = {});

  void RecheckOnStock();  // calls CheckMissionCanAction when the tribe's goods or money change
  void WaitToAchieve();   // raises the record's step to WaitToAchieve, without informing the server
};
