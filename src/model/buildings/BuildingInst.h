#pragma once

#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"
#include "model/base/DiamondEventType.h"
#include "model/base/PayWith.h"
#include "model/buildings/QueueInst.h"
#include "model/buildings/StorageInst.h"

class BoxInst;
class BuildingInfo;
struct BuildingData;
struct BuildingGradeGrowthData;
struct BuildingType;
struct MakeupType;

ENUM(BuildingInstState, Locked = -1, PreBuild = 0, Idle = 1, Upgrade = 2, InBuild = 99, Destoy = 100, InPackage = 999)

// The record of one building: its place, its grade and state, what it produces and what it stores.
class BuildingInst : public RecordOf<BuildingInst, BuildingInfo, RecordKind::BuildingInst> {
 public:
  int Position = 0;       // place in the village, counted from left to right
  int LocalPosition = 0;  // place on the battlefield, counted from left to right
  int Grade = 1;
  int Style = 1;
  int RoleID = 0;
  // What the building is working on: the id of a product, or of the avatar that it trains. 0 for nothing.
  int ProductID = 0;
  int ExtQueueNum = 0;  // places in the production queue that the player has bought
  bool IsUpgrading = false;
  double CreateTimeOA = 0;  // the start of construction
  double StartWorkTimeOA = 0;
  double StartUpgradeTimeOA = 0;
  int BindFighterInstID = 0;
  float BindFighterDelayTime = 0;
  int WarriorID = 0;  // the kind of warriors that the building sends into battle
  float WarriorDelayTime = 0;
  float WarriorSpawnInterval = 0;
  int WarriorLiveCount = 0;  // the building sends more warriors only while fewer than this number of them are alive
  // Units produced in an hour at grade 1. For a building that sends warriors: how many times it can do so in a battle,
  // or 0 for no limit.
  int ProduceCount = 0;
  std::vector<int> Makeups = std::vector<int>(10);  // decorations by slot, 0 for an empty one
  double LastUpdateMarketTimeOA = 0;
  // How many times the player has renewed the market's offers today before they were due. May still contain the number
  // of an earlier day: GetRemainFreeRefreshMarketToday resets it.
  int TodayUpdateMarketCount = 0;

  static inline Event<BuildingInst&, int /*product_id*/> OnBuldingInstStartProduce;
  static inline Event<BuildingInst&, int /*product_id*/, int /*count*/> OnBuldingInstFinishProduce;
  static inline Event<BuildingInst&, int /*product_id*/, bool /*start_produce*/> OnBuldingInstAddQueueNum;
  static inline Event<BuildingInst&, QueueInst&, bool /*finish_produce*/> OnBuldingInstRemoveQueueNum;
  static inline Event<BuildingInst&, int /*avatar_inst_id*/> OnBuldingInstChangeBindFighter;

  const BuildingData* MyData() const;
  BuildingType MyType() const;
  BuildingInstState MyState() const { return BuildingInstState(State); }
  bool IsSite() const { return State == BuildingInstState::PreBuild || State == BuildingInstState::InBuild; }
  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  DateTime StartWorkTime() const { return ToDate(StartWorkTimeOA); }
  DateTime StartUpgradeTime() const { return ToDate(StartUpgradeTimeOA); }
  DateTime LastUpdateMarketTime() const { return ToDate(LastUpdateMarketTimeOA); }

  std::vector<StorageInst*> Products() const;
  std::vector<QueueInst*> ProduceQueueList() const;
  std::vector<BoxInst*> BoxInstList() const;

  // The table row of a grade: the price of the upgrade to it, and the bonus that the grade gives, such as hit points.
  const BuildingGradeGrowthData* GetGradeGrowthData(int grade) const;
  const BuildingGradeGrowthData* GradeGrowthData() const;
  const BuildingGradeGrowthData* NextGradeGrowthData() const;
  float UpgradeTime() const;
  bool CanProductInStorage() const;
  int CurProduceCount() const;
  float CurProduceSpeedUp() const;
  float GetProduceTime(int product_id) const;
  float CurHP() const;
  float CurAttPhysx() const;
  float CurAttMagic() const;
  float CurAttack() const;

  // State and grade

  // Seconds until construction, upgrade, production or training ends, depending on the state.
  float RemainTime() const;
  // Sets the start of construction, upgrade or production so that the given number of seconds is left.
  void SetRemainTime(float seconds);
  bool ChangeState(BuildingInstState state);
  bool FinishBuild(bool skip);
  bool CanFinishBuildImmediately() const;
  bool CanUpgradeByHomeGrade() const;
  bool StartUpgrade(PayWith pay_with);
  bool Upgrade(bool skip_proc);
  bool CanFinishUpgradingImmediately() const;
  int GetFastUpgradeDiamonds() const;

  bool ChangeProductID(int product_id);
  bool ChangeBindFighterID(int avatar_inst_id);
  bool ChangePosition(int position);  // changes the position; the result is always false and means nothing
  // Despite its name, returns no id, but the Position of the nearest building on the left or on the right.
  int GetNextBuildingInstID(bool to_left) const;

  // The goods that the building stores
  int AddStorage(int product_id, int count, DiamondEventType event_type);
  bool UseStorage(int product_id, int count, DiamondEventType event_type);
  bool ValidStorage(int product_id, int count) const;
  int GetStorageByProductID(int product_id) const;
  int GatherStorageToTribe(int product_id, int count);
  int TryProduceWithMine();
  bool RecycleStorage(int product_id, int count);

  // Decorations
  int GetMakupIndex(int makeup_id) const;
  int GetMakupIndexByType(MakeupType type) const;
  bool AddMakeup(int makeup_id);
  bool RemoveMakeup(int makeup_id);
  bool ChangeMakeup(int makeup_id);

  // The offers of a market
  bool TryRefreshMaketBoxes(bool manual, bool use_diamond);
  int GetRemainFreeRefreshMarketToday();

  // The production queue
  int QueueNum() const;
  int CurInProducingCount() const;
  bool IsProduceQueueValible() const;
  QueueInst* GetProductQueueSlot(int inst_id) const;
  bool InsertProductSlot(int product_id, PayWith pay_with);
  bool ReduceItemInProduceQueue(int slot_id, bool finish_produce);
  bool TryStartProduce(double start_time_oa);

 private:
  void DelayProductionByUpgrade();
  // Pays diamonds for renewing the market's offers `seconds` early. Returns false if the tribe has too few diamonds.
  bool PayToSkipWait(float seconds);
  bool ReplaceMakeup(int old_id, int new_id);
};

class BuildingInfo : public BaseInfo<BuildingInst> {
 public:
  static inline Event<BuildingInst&, int /*product_id*/, int /*count*/> OnBuildingStorageAdded;
  static inline Event<BuildingInst&, int /*product_id*/, int /*count*/> OnBuldingStorageUsed;
  static inline Event<BuildingInst&> OnBuildingStorageUpdate;
  static inline Event<BuildingInst&> OnBuildingChangeState;
  static inline Event<BuildingInst&> OnBuildingUpgrade;

  static bool UpdateInst(BuildingInst& inst);
  static bool RemoveInst(BuildingInst& inst, bool delete_db);

  // Creates a building. The tribe's other buildings from `position` on move one place to the right.
  static BuildingInst* GenerateBuildingInst(int tribe_inst_id, int building_id, int position, int grade,
                                            BuildingInstState state, bool permanent);
  // Creates a building, but leaves the tribe's other buildings in place, even if one of them stands at `position`.
  static BuildingInst* PlaceBuildingInst(int tribe_inst_id, int building_id, int position, int grade,
                                         BuildingInstState state, bool permanent);
  // How much wood the battle screen would show for a destroyed building. At present it shows none, because no template
  // calls Building::OnEffectWoodsFinish.
  static int GetWoodsByDestroy(int building_id, int grade);

 private:
  static BuildingInst* NewBuilding(int tribe_inst_id, int building_id, int position, int grade, BuildingInstState state,
                                   bool permanent);
  // Adds the first stock of a new lumberyard or gold hut.
  static void FillFirstStock(BuildingInst& building);
};
