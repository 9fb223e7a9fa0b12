#pragma once

#include "world/WorldManager.h"
#include "world/buildings/Building.h"

// Names for the kinds of buildings in the village: their ids in LocalBuildingData.xml.
class Village {
 protected:
  static constexpr int GreatHouse = 91, Warehouse = 101, GodHall = 114, BossIdol = 115, Arena = 116, OrderBoard = 117,
                       Market = 118, Lumberyard = 501, GoldHut = 502, MilletField = 503, PalmGrove = 504, Bakery = 505,
                       AnimalFarm = 509, FishingHut = 511, Plot = 1002, WatchTower = 1003;

  // Returns the oldest building of this kind in the current scene.
  template <class Kind = Building>
  static Kind& Standing(int proto_id) {
    return dynamic_cast<Kind&>(*WorldManager::Instance->FindBuildingsByID(proto_id).at(0));
  }
};
