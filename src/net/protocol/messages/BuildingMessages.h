#pragma once

#include "data/ProductStack.h"
#include "net/protocol/RequestUnderWay.h"
#include "platform/base/Event.h"

class BuildingInst;
class StorageInst;
class TribeInst;
struct BuildingInstState;
struct OrderState;

// The village: its buildings, what they make and store, and the orders and the market that take the goods.
class BuildingMessages {
 public:
  // Building and upgrading
  static RequestUnderWay SubmitGetBuildingByID(int building_id);
  static RequestUnderWay SubmitCreateBuilding(int tribe_id, int building_id, bool use_only_storage);
  static RequestUnderWay SubmitCreateFarm(int tribe_id, int position, bool use_res);
  static RequestUnderWay SubmitCreateChildTribe(int tribe_id, int child_id);
  static RequestUnderWay SubmitCancelBuilding(int building_inst_id);
  static RequestUnderWay SubmitBuildingFinishNow(int building_inst_id);
  static RequestUnderWay SubmitBuildingUpgradeNow(int building_inst_id);
  static RequestUnderWay SubmitBuildingStartUpgrade(int building_inst_id, bool use_res);
  static RequestUnderWay SubmitBuildingUpgradeFinNow(int building_inst_id);
  static RequestUnderWay SubmitBuildingInstUpgradeByDiamond(int building_inst_id);
  static RequestUnderWay SubmitRecycleBuilding(int building_inst_id);

  static inline Event<BuildingInst&> OnCreateNewBuildingData;
  static inline Event<int /*tribe_inst_id*/, TribeInst& /*child*/> OnAddNewTribeData;
  static inline Event<BuildingInst*, bool /*ret*/> OnBuildingStartUpgradeData;
  static inline Event<BuildingInst&> OnBuildingFinishUpgradeData;
  static inline Event<int /*building_inst_id*/> OnBuildStepEnded;  // of an upgrade that has succeeded
  static inline Event<int /*building_inst_id*/, bool /*ret*/, const ProductStacks&> OnRecycleBuildingData;

  // Changes of a building
  static RequestUnderWay SubmitBuildingSwap(int building_inst_id1, int building_inst_id2);
  static RequestUnderWay SubmitBuildingChangeMakeup(int building_inst_id, int makeup_id);
  static RequestUnderWay SubmitBuildingChangeState(int building_inst_id, BuildingInstState state);
  static RequestUnderWay SubmitBuildingChangeFrighter(int building_inst_id, int avatar_inst_id);
  static RequestUnderWay SubmitBuildingChangeProductID(int building_inst_id, int product_id);
  static RequestUnderWay SubmitRecyleBuldingBindBoss(int building_inst_id);

  static inline Event<int /*building_inst_id*/, int /*avatar_inst_id*/> OnBuildingChangeFighterData;

  // Production
  static RequestUnderWay SubmitFactorNow(int building_inst_id, int product_id);
  static RequestUnderWay SubmitBuildingAddProductSlot(int building_inst_id, int product_id, bool use_res);
  static RequestUnderWay SubmitBuildingAddWarriorSlot(int building_inst_id, int avatar_inst_id, int count,
                                                      bool use_res);
  static RequestUnderWay SubmitRemoveProductQueue(int building_inst_id, int queue_inst_id, bool return_money);
  static RequestUnderWay SubmitBuildingStartWorking(int building_inst_id, bool is_continuous);
  static RequestUnderWay SubmitBuildingFinishWork(int building_inst_id, bool use_diamond, bool only_top);
  static RequestUnderWay SubmitBuildingTryMine(int building_inst_id);
  static RequestUnderWay SubmitWarriorProduceCount(int warrior_inst_id);
  static RequestUnderWay SubmitFarmInstWeeds(int farm_inst_id, bool use_res);

  static inline Event<const ProductStacks&> OnTryGetWorkRewardData;  // no reply raises it
  static inline Event<int /*product_id*/> OnProductMadeNow;          // one, which is in the store already
  static inline Event<int /*building_inst_id*/, bool /*use_diamond*/, bool /*ret*/> OnBuildingFinishProduceData;

  // Goods
  static RequestUnderWay SubmitGatherStorage2Tribe(int building_inst_id, const ProductStacks& products);
  static RequestUnderWay SubmitBuildingAddStorage(int building_inst_id, int product_id, int count);
  static RequestUnderWay SubmitUseBuildingStorage(int building_inst_id, int product_id, int count);
  static RequestUnderWay SubmitRecycleStorage(int building_inst_id, int product_id, int count);
  static RequestUnderWay SubmitMakeNewItem(int product_id);
  static RequestUnderWay SubmitSellProduct(int product_id, int count, bool is_buy);
  static RequestUnderWay SubmitGatherThroneRewards(int throne_id);
  static RequestUnderWay SubmitRefreshMarket(int building_inst_id, bool manual, bool use_diamond);

  static inline Event<int /*building_inst_id*/, const ProductStacks& /*asked for*/> OnGatherBuildingStorageData;
  static inline Event<StorageInst&> OnGetStorageInstData;
  static inline Event<int /*building_inst_id*/, int /*product_id*/, bool /*ret*/, const ProductStacks&>
      OnRecycleStorageData;
  static inline Event<int /*product_id*/, bool /*ret*/> OnMakeNewItemData;
  static inline Event<int /*product_id*/, int /*count*/, bool /*ret*/, const ProductStacks&> OnSellProductData;
  static inline Event<int /*throne_id*/, bool /*ret*/> OnGatherThroneRewardsData;
  static inline Event<int /*building_inst_id*/> OnRefreshMarketData;

  // Orders, and the popularity that they bring
  static RequestUnderWay SubmitCreateOrder(int tribe_inst_id, int avatar_inst_id);
  static RequestUnderWay SubmitGetOrderByID(int order_inst_id);
  static RequestUnderWay SubmitRemoveOrderByID(int order_inst_id, bool use_diamonds);
  static RequestUnderWay SubmitChangeOrderByID(int order_inst_id, OrderState state);
  static RequestUnderWay SubmitFinishOrder(int order_inst_id, bool use_res, int combat_inst_id);
  static RequestUnderWay SubmitPopUpGrade(int tribe_inst_id);
  static RequestUnderWay SubmitGetPopGradeRewards(int tribe_inst_id, int grade);
  static RequestUnderWay SubmitRebuildAllWayPoint(int memo_inst_id, int task_id);

  static inline Event<int /*order_inst_id*/, bool /*ret*/, const ProductStacks&> OnFinishOrderData;
};
