/*
 * Declares the requests that the client can send about the village and the events that report the
 * answers. The class has only static members, so no object of it is needed. A caller subscribes to
 * an event, calls a Submit method and gets a PendingRequest back; the event follows when the reply
 * has been read. The events differ in whether they are raised after a refusal, so a listener must
 * not assume that every request leads to one.
 */
#pragma once

#include "data/ProductStack.h"
#include "model/base/PayWith.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

// Declarations are enough here, because the events below use these types only through pointers and
// references. Code that looks inside them must include their own headers.
class BuildingInst;
class StorageInst;
class TribeInst;
// These two are passed by value, which a function declaration allows for an incomplete type. A
// caller of such a method needs the full definition.
struct BuildingInstState;
struct OrderState;

// The village: its buildings, production, stored goods, orders and the market.
class BuildingMessages {
 public:
  // Building and upgrading
  static PendingRequest SubmitGetBuildingByID(int building_id);
  static PendingRequest SubmitCreateBuilding(int tribe_id, int building_id, PayWith pay_with);
  static PendingRequest SubmitCreateFarm(int tribe_id, int position, PayWith pay_with);
  static PendingRequest SubmitCreateChildTribe(int tribe_id, int child_id);
  static PendingRequest SubmitCancelBuilding(int building_inst_id);
  static PendingRequest SubmitBuildingFinishNow(int building_inst_id);
  static PendingRequest SubmitBuildingUpgradeNow(int building_inst_id);
  static PendingRequest SubmitBuildingStartUpgrade(int building_inst_id, PayWith pay_with);
  static PendingRequest SubmitBuildingUpgradeFinNow(int building_inst_id);
  static PendingRequest SubmitBuildingInstUpgradeByDiamond(int building_inst_id);
  static PendingRequest SubmitRecycleBuilding(int building_inst_id);

  // Raised only after a success. The static inline members are defined here in the header, and the
  // whole program still shares one object for each event.
  static inline Event<BuildingInst&> OnCreateNewBuildingData;
  // The first value is the parent id that was given to SubmitCreateChildTribe, not the id of the
  // child.
  static inline Event<int /*tribe_inst_id*/, TribeInst& /*child*/> OnAddNewTribeData;
  // Answers both SubmitBuildingUpgradeNow and SubmitBuildingStartUpgrade, also after a refusal.
  // The building can then be null, so listeners should check is_success before they use it.
  static inline Event<BuildingInst*, bool /*is_success*/> OnBuildingStartUpgradeData;
  // Raised after SubmitBuildingUpgradeFinNow has succeeded, but not after
  // SubmitBuildingInstUpgradeByDiamond.
  static inline Event<BuildingInst&> OnBuildingFinishUpgradeData;
  static inline Event<int /*building_inst_id*/> OnBuildStepEnded;  // SubmitBuildingUpgradeNow has succeeded
  // Not raised after a refusal, so is_success is true whenever a listener is called.
  static inline Event<int /*building_inst_id*/, bool /*is_success*/, const ProductStacks&> OnRecycleBuildingData;

  // Changes of a building
  static PendingRequest SubmitBuildingSwap(int building_inst_id1, int building_inst_id2);
  static PendingRequest SubmitBuildingChangeMakeup(int building_inst_id, int makeup_id);
  static PendingRequest SubmitBuildingChangeState(int building_inst_id, BuildingInstState state);
  static PendingRequest SubmitBuildingChangeFrighter(int building_inst_id, int avatar_inst_id);
  static PendingRequest SubmitBuildingChangeProductID(int building_inst_id, int product_id);
  static PendingRequest SubmitRecyleBuldingBindBoss(int building_inst_id);

  // Raised only if the server has accepted the change. Both ids are those of the request.
  static inline Event<int /*building_inst_id*/, int /*avatar_inst_id*/> OnBuildingChangeFighterData;

  // Production
  static PendingRequest SubmitFactorNow(int building_inst_id, int product_id);
  static PendingRequest SubmitBuildingAddProductSlot(int building_inst_id, int product_id, PayWith pay_with);
  static PendingRequest SubmitBuildingAddWarriorSlot(int building_inst_id, int avatar_inst_id, int count,
                                                     PayWith pay_with);
  static PendingRequest SubmitRemoveProductQueue(int building_inst_id, int queue_inst_id, bool return_money);
  static PendingRequest SubmitBuildingStartWorking(int building_inst_id, bool is_continuous);
  static PendingRequest SubmitBuildingFinishWork(int building_inst_id, bool use_diamond, bool only_top);
  static PendingRequest SubmitBuildingTryMine(int building_inst_id);
  static PendingRequest SubmitWarriorProduceCount(int warrior_inst_id);
  static PendingRequest SubmitFarmInstWeeds(int farm_inst_id, PayWith pay_with);

  // The game does not raise this event at present.
  static inline Event<const ProductStacks&> OnTryGetWorkRewardData;
  // The server has made one product at once, without production time, and has put it directly into the tribe's storage.
  static inline Event<int /*product_id*/> OnProductMadeNow;
  // Raised after a refusal too. After a success the finished products and the new state of a known
  // building have been applied before listeners run.
  static inline Event<int /*building_inst_id*/, bool /*use_diamond*/, bool /*is_success*/> OnBuildingFinishProduceData;

  // Goods
  static PendingRequest SubmitGatherStorage2Tribe(int building_inst_id, const ProductStacks& products);
  static PendingRequest SubmitBuildingAddStorage(int building_inst_id, int product_id, int count);
  static PendingRequest SubmitUseBuildingStorage(int building_inst_id, int product_id, int count);
  static PendingRequest SubmitRecycleStorage(int building_inst_id, int product_id, int count);
  static PendingRequest SubmitMakeNewItem(int product_id);
  static PendingRequest SubmitSellProduct(int product_id, int count, bool is_buy);
  static PendingRequest SubmitGatherThroneRewards(int throne_id);
  static PendingRequest SubmitRefreshMarket(int building_inst_id, bool manual, bool use_diamond);

  // Has no success flag and is raised even after a refusal, so the list must not be taken for
  // goods that have arrived.
  static inline Event<int /*building_inst_id*/, const ProductStacks& /*asked for*/> OnGatherBuildingStorageData;
  static inline Event<StorageInst&> OnGetStorageInstData;
  // Like OnRecycleBuildingData, raised only after a success. The list is the one sent by the
  // server.
  static inline Event<int /*building_inst_id*/, int /*product_id*/, bool /*is_success*/, const ProductStacks&>
      OnRecycleStorageData;
  // Raised with either result.
  static inline Event<int /*product_id*/, bool /*is_success*/> OnMakeNewItemData;
  // Raised with either result; after a refusal the list is empty. The event does not tell a sale
  // from a purchase.
  static inline Event<int /*product_id*/, int /*count*/, bool /*is_success*/, const ProductStacks&> OnSellProductData;
  // is_success means that the reply contained at least one reward.
  static inline Event<int /*throne_id*/, bool /*is_success*/> OnGatherThroneRewardsData;
  // By the time this is raised, the market's old boxes have been replaced by the new ones. A
  // refused refresh raises nothing.
  static inline Event<int /*building_inst_id*/> OnRefreshMarketData;

  // Orders and popularity
  static PendingRequest SubmitCreateOrder(int tribe_inst_id, int avatar_inst_id);
  static PendingRequest SubmitGetOrderByID(int order_inst_id);
  static PendingRequest SubmitRemoveOrderByID(int order_inst_id, bool use_diamonds);
  static PendingRequest SubmitChangeOrderByID(int order_inst_id, OrderState state);
  static PendingRequest SubmitFinishOrder(int order_inst_id, PayWith pay_with, int combat_inst_id);
  static PendingRequest SubmitPopUpGrade(int tribe_inst_id);
  static PendingRequest SubmitGetPopGradeRewards(int tribe_inst_id, int grade);
  static PendingRequest SubmitRebuildAllWayPoint(int memo_inst_id, int task_id);

  // After a refusal the list is empty and is_success is false.
  static inline Event<int /*order_inst_id*/, bool /*is_success*/, const ProductStacks&> OnFinishOrderData;
};
