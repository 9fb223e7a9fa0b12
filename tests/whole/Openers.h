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

// Functions that open the panel or place where an action of the player begins. They have no parameters, so that tables
// of test cases can contain pointers to them.

// Functions that open the panels of buildings in the player's village, or show a building, so that the test can tap it.
// The buildings stand side by side on a strip of land.
struct Strip : Village {
  static constexpr int Spearman = 100500, Panther = 100218, Flatbread = 3001, Bracer = 4001;

  template <int building>
  static void Upgrade() {
    UIManager::ShowBuildingInfoUpgrqade(Standing(building));
  }
  // Shows the lumberyard, and names the bubble with its wood "Bubble", so that tests can tap it.
  static void Harvest() {
    Building& yard = Standing(Lumberyard);
    WorldManager::Instance->MoveCameraToTarget(yard, 0, 0.01f, true);
    yard.ProductItemList().at(0)->Object().SetName("Bubble");
  }
  static void Eggs() { UIManager::ShowUIBombBoard(&Standing(GodHall)); }
  static void Bosses() { UIManager::ShowBossList(&Standing(BossIdol)); }
  static void Factory() { UIManager::ShowFactory(Standing(Bakery)); }
  // Shows the arrows that move the bakery to another place.
  static void Arrows() { Standing(Bakery).BeginMoveState(); }
  // The first call opens the store, where the test buys a second lumberyard. After that, another call renames the
  // button that finishes the construction at once: it gets the name "FinishNow", so that the test can tap it.
  static void Site() {
    const std::vector<Building*> yards = WorldManager::Instance->FindBuildingsByID(Lumberyard);
    if (yards.size() < 2) return void(UIManager::ShowStoreBuilding());
    yards[1]->Object().GetBelow<UIBuildingInBuild>()->UIBtnFinish->Object().SetName("FinishNow");
  }
  // Opens the arena with its cool-down running, as after a defeat.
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
// Shows the tribe's second island on the sea map. The island is not in the middle of the screen, but below it to the
// right. When the player taps the island, its panel opens, and the buttons of this panel are near the same place. So
// tests can check how these buttons react to quick taps.
inline void SailToIsland() {
  constexpr int FirstLevel = 110101;
  ToLevel<FirstLevel>();
  UIManager::ClearUIs();
  const IslandInst& island = *AccountInfo::MyTribe()->IslandInstList().at(1);
  TaskBoard().DragMapControler->MoveTo(*UITaskBoard::PlaceOfIsland(island.ProtoID, island.Position) + Vec2{-256, 307});
}
