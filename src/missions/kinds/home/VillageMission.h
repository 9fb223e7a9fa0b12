#pragma once

#include <algorithm>
#include <vector>

#include "missions/kinds/GuidedMission.h"
#include "world/buildings/Building.h"

class UIStoreContentBase;

// Base of the kinds that are about the village: how they find its buildings, and the pointers that several share.
class VillageMission : public GuidedMission {
 protected:
  using Buildings = std::vector<Building*>;

  // Those on the strip that have a record, the oldest first.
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

  // Shows the hand over the building and awaits its menu. The auto-pilot does not tap it.
  void Indicate(Building& building);
  void PointAtFinishNow(int building_inst_id, float delay);
  // Brings the article into the middle of the shop, once that has come to rest.
  void PointAtArticle(UIStoreContentBase& shop, int the_id, const Vec3& offset = {});

  void RecheckOnStock();  // whether the tribe can pay, when that may have changed
  void WaitToAchieve();   // the record has begun; the server is not told
};
