#pragma once

#include <vector>

#include "app/openers/ArenaOpeners.h"
#include "app/openers/BuildingOpeners.h"
#include "app/openers/GoodsOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "data/rows/StoreRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tasks/IslandInst.h"
#include "model/tribe/TribeInst.h"
#include "tests/support/Village.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskDrag.h"
#include "world/HomeManager.h"
#include "world/buildings/BuildingOverlays.h"
#include "world/production/BuildingProductItem.h"

// What leads a test to where a player begins his deeds, without an argument: for its tables.

// What stands on the strip, and the ids of what it works with.
struct Strip : Village {
  static constexpr int Spearman = 100500, Panther = 100218, Flatbread = 3001, Bracer = 4001;

  template <int building>
  static void Upgrade() {
    UIManager::ShowBuildingInfoUpgrqade(Standing(building));
  }
  static void Harvest() {
    Building& yard = Standing(Lumberyard);
    WorldManager::Instance->MoveCameraToTarget(yard, 0, 0.01f, true);
    yard.ProductItemList().at(0)->Object().SetName("Bubble");
  }
  static void Eggs() { UIManager::ShowUIBombBoard(&Standing(GodHall)); }
  static void Bosses() { UIManager::ShowBossList(&Standing(BossIdol)); }
  static void Factory() { UIManager::ShowFactory(Standing(Bakery)); }
  static void Arrows() { Standing(Bakery).BeginMoveState(); }
  // Opens the store, and looks at what was bought there the next time.
  static void Site() {
    const std::vector<Building*> yards = WorldManager::Instance->FindBuildingsByID(Lumberyard);
    if (yards.size() < 2) return void(UIManager::ShowStoreBuilding());
    yards[1]->Object().GetBelow<UIBuildingInBuild>()->UIBtnFinish->Object().SetName("FinishNow");
  }
  // As after a defeat.
  static void RestingArena() {
    AccountInfo::MyTribe()->LastPKRankStartCDOA = CommonManager::CurDateTimeOA();
    UIManager::ShowUIChallengeBoard(nullptr);
  }
};

inline void ToMarket() { UIManager::ShowUIMarketBoard(StoreTypeEnum::EliteMarket, CommonManager::EliteMarketProtoID); }
inline void ToChief() { UIManager::ShowUIHero(); }
template <int warrior>
void ToWarrior() {
  UIManager::ShowWarriorUpgrade(nullptr, nullptr, *AccountInfo::MyTribe()->FindAvatarInstByProtoID(warrior));
}
template <int level>
void ToLevel() {
  HomeManager::Instance->ShowMap(MapType::Task, level);
}
template <int port>
void ToPort() {
  HomeManager::Instance->ShowMap(MapType::Task, port);
  UITaskBoard::ShowPortEvent(*SeaMap::MyTask(port));
}
// To the second island of the tribe, as who sails by sees it: beside the next one of the route, and below.
inline void SailToIsland() {
  constexpr int FirstLevel = 110101;
  ToLevel<FirstLevel>();
  UIManager::ClearUIs();
  const IslandInst& island = *AccountInfo::MyTribe()->IslandInstList().at(1);
  TaskBoard().DragMapControler->MoveTo(*UITaskBoard::PlaceOfIsland(island.ProtoID, island.Position) + Vec2{-256, 307});
}
