#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "data/KeyedTable.h"
#include "data/ProductStack.h"

// All static tables of the game, with functions that search them. To read the fields of a row, include its header from
// data/rows/.
class LocalData {
 public:
  // Aliases: the row types and their enumerations can also be written as members, such as LocalData::ProductData.
  using ActivityData = struct ActivityData;
  using ActivityRewardData = struct ActivityRewardData;
  using AutoDevelopData = struct AutoDevelopData;
  using AvatarData = struct AvatarData;
  using AvatarLevelData = struct AvatarLevelData;
  using BoardCastItemInfo = struct BoardCastItemInfo;
  using BuffData = struct BuffData;
  using BuffGradeGrowthData = struct BuffGradeGrowthData;
  using BuildingData = struct BuildingData;
  using BuildingGradeGrowthData = struct BuildingGradeGrowthData;
  using BuildingRoleGrowthData = struct BuildingRoleGrowthData;
  using CallingStageDropData = struct CallingStageDropData;
  using CheckInData = struct CheckInData;
  using CommonData = struct CommonData;
  using DialogData = struct DialogData;
  using DiamondByTimeData = struct DiamondByTimeData;
  using DropGroupData = struct DropGroupData;
  using EquipData = struct EquipData;
  using EquipEvolutionData = struct EquipEvolutionData;
  using EquipGradeExpData = struct EquipGradeExpData;
  using EquipGradeGrowthData = struct EquipGradeGrowthData;
  using GiftcardData = struct GiftcardData;
  using GoodsData = struct GoodsData;
  using GroupData = struct GroupData;
  using HorseData = struct HorseData;
  using HorseGradeGrowthData = struct HorseGradeGrowthData;
  using IslandTributeData = struct IslandTributeData;
  using MakeupData = struct MakeupData;
  using MissionData = struct MissionData;
  using OnlineRewardData = struct OnlineRewardData;
  using OrderData = struct OrderData;
  using OrderMAXData = struct OrderMAXData;
  using PowerData = struct PowerData;
  using ProductData = struct ProductData;
  using PromotionData = struct PromotionData;
  using RewardsByRankData = struct RewardsByRankData;
  using RoleAttribExchangeData = struct RoleAttribExchangeData;
  using RoleAttribPointData = struct RoleAttribPointData;
  using RoleEvolutionData = struct RoleEvolutionData;
  using RoleGradeExpData = struct RoleGradeExpData;
  using RoleGradeGrowthData = struct RoleGradeGrowthData;
  using RoleStarGrowthData = struct RoleStarGrowthData;
  using SceneData = struct SceneData;
  using ScheduleData = struct ScheduleData;
  using SkillData = struct SkillData;
  using SkillEvolutionData = struct SkillEvolutionData;
  using SkillGradeExpData = struct SkillGradeExpData;
  using SkillGradeGrowthData = struct SkillGradeGrowthData;
  using StoreData = struct StoreData;
  using StoreGroupData = struct StoreGroupData;
  using TaskData = struct TaskData;
  using TemplateData = struct TemplateData;
  using TribeBuildingCountGrowthData = struct TribeBuildingCountGrowthData;
  using TribeBuildingData = struct TribeBuildingData;
  using TribeData = struct TribeData;
  using TribeExpEventData = struct TribeExpEventData;
  using TribeGradeExpData = struct TribeGradeExpData;
  using TribePopGradeGrowthData = struct TribePopGradeGrowthData;
  using VIPData = struct VIPData;

  using ActivityType = struct ActivityType;
  using AttribType = struct AttribType;
  using AvatarBattleType = struct AvatarBattleType;
  using AvatarCatalog = struct AvatarCatalog;
  using AvatarRace = struct AvatarRace;
  using AvatarType = struct AvatarType;
  using BoardCastType = struct BoardCastType;
  using BuffType = struct BuffType;
  using BuildingTargetType = struct BuildingTargetType;
  using BuildingType = struct BuildingType;
  using CallingTypeEnum = struct CallingTypeEnum;
  using DateType = struct DateType;
  using DialogType = struct DialogType;
  using EquipType = struct EquipType;
  using FlyingStyle = struct FlyingStyle;
  using HeroType = struct HeroType;
  using IndicatorType = struct IndicatorType;
  using LevelColor = struct LevelColor;
  using MakeupType = struct MakeupType;
  using MissionType = struct MissionType;
  using ProductType = struct ProductType;
  using PromotionType = struct PromotionType;
  using SexType = struct SexType;
  using ShopType = struct ShopType;
  using SkillType = struct SkillType;
  using StarRule = struct StarRule;
  using StoreTypeEnum = struct StoreTypeEnum;
  using TargetSortType = struct TargetSortType;
  using TaskEventType = struct TaskEventType;
  using TaskType = struct TaskType;
  using TribeExpEvent = struct TribeExpEvent;
  using TribeType = struct TribeType;

  template <class Row>
  using List = std::vector<Row>;
  template <class Row>
  using Map = KeyedTable<Row>;
  template <class Row>
  using Groups = KeyedTable<std::vector<Row>>;
  template <class Row>
  using MapOfMaps = KeyedTable<KeyedTable<Row>>;

  // A selection of rows.
  template <class Row>
  using Rows = std::vector<const Row*>;

  LocalData();
  ~LocalData();
  LocalData(const LocalData&) = delete;
  LocalData& operator=(const LocalData&) = delete;

  // Loads all tables, from content/ if the path is "". With generate_bin, also writes them into binary files, which
  // only developers need to do.
  void Load(const std::string& xml_path, bool generate_bin);
  // How far Load has come, from 0 to 100. Grows by 1 with each loaded table. There are fewer than 100 tables, so it
  // jumps to 100 when Load is finished.
  int CurLoadingProgress() const { return m_load_progress; }

  List<CommonData> CommonDB;
  List<AutoDevelopData> AutoDevelopDB;
  List<TribePopGradeGrowthData> TribePopGrowthList;
  List<DiamondByTimeData> DiamondByTimeDB;
  List<RewardsByRankData> RewardsByRankDB;  // sorted by Rank, the best first
  List<MissionData> MissionList;
  List<PowerData> PowerDB;
  List<VIPData> VIPDB;
  List<CheckInData> CheckInDB;
  List<OnlineRewardData> OnlineRewardDB;
  Groups<OrderData> OrderDB;  // key: avatar
  Map<OrderMAXData> OrderMAXDB;
  MapOfMaps<SkillGradeExpData> SkillGradeExpDB;              // keys: GradeExpID, then NextGrade
  MapOfMaps<BuildingGradeGrowthData> BuildingGradeGrowthDB;  // keys: GradeGrowthID, then grade
  Map<GroupData> GroupDB;                                    // key: type
  Map<RoleAttribExchangeData> RoleAttribExchangeDB;          // key: AttribType
  Map<ActivityData> ActivityDB;
  Groups<ActivityData> ActivityByType;
  Map<TribeExpEventData> TribeExpEventDB;  // key: TribeExpEvent
  Map<MakeupData> MakeupDB;
  Map<AvatarData> AvatarDB;
  Map<HorseData> HorseDB;
  Map<AvatarLevelData> AvatarLevelDB;
  Map<RoleGradeGrowthData> RoleGradeGrowthDB;
  Map<SkillGradeGrowthData> SkillGradeGrowthDB;
  Map<HorseGradeGrowthData> HorseGradeGrowthDB;
  Map<TaskData> TaskDB;
  Map<IslandTributeData> IslandTributeDB;  // key: grade
  Map<GiftcardData> GiftcardDB;
  Map<BuildingData> BuildingDB;
  Map<BuffGradeGrowthData> BuffGradeGrowthDB;
  Map<EquipGradeGrowthData> EquipGradeGrowthDB;
  Map<EquipEvolutionData> EquipEvolutionDB;
  Map<TribeGradeExpData> TribeGradeExpDB;  // key: next grade
  Map<ProductData> ProductDB;
  Map<EquipData> EquipDB;
  Map<SkillData> SkillDB;
  Map<BuffData> BuffDB;
  Map<TribeData> TribeDB;
  Groups<ActivityRewardData> ActRewardDataDB;                       // key: activity
  Groups<GoodsData> GoodsDB;                                        // key: ShopType
  Groups<SkillEvolutionData> SkillEvolutionDB;                      // key: skill
  Groups<TribeBuildingCountGrowthData> TribeBuildingCountGrowthDB;  // key: building
  Groups<SceneData> SceneDB;
  Groups<PromotionData> PromotionDB;            // key: PromotionType
  Groups<EquipGradeExpData> EquipGradeExpDB;    // key: GradeExpID
  Groups<RoleStarGrowthData> RoleStarGrowthDB;  // key: avatar
  Groups<RoleGradeExpData> RoleGradeExpDB;      // key: GradeExpID
  Groups<RoleEvolutionData> RoleEvolutionDB;
  Groups<TribeBuildingData> TribeBuildingDB;  // key: tribe
  Groups<DialogData> DialogDB;
  Groups<DropGroupData> DropGroupDB;
  Groups<CallingStageDropData> CallingStageDropDB;  // key: CallingTypeEnum
  Groups<StoreGroupData> StoreGroupDB;
  Groups<StoreData> StoreDB;  // key: StoreTypeEnum

  // There are no files for these tables yet, so they are empty.
  Map<BuildingRoleGrowthData> BuildingRoleGrowthDB;
  MapOfMaps<RoleAttribPointData> RoleAttribPointDB;
  Groups<ScheduleData> ScheduleDB;
  List<TemplateData> TemplateList;

  // These functions find rows by their key. If a row is not in memory, they look for a binary file that contains it.
  const ProductData* GetProductData(int id);
  const BuildingData* GetBuildingData(int id);
  const SkillData* GetSkillData(int id);
  const BuffData* GetBuffData(int id);
  const EquipData* GetEquipData(int id);
  const TribeData* GetTribeData(int id);
  const TribeGradeExpData* GetGradeExpData(int grade);
  const EquipGradeGrowthData* GetEquipGradeGrowthData(int grade);
  const BuffGradeGrowthData* GetBuffGradeGrowthData(int grade);
  const EquipEvolutionData* GetEquipEvolutionData(int grade);
  const Map<BuildingGradeGrowthData>& GetBuildingGradeGrowthDataDB(int gradegrowth_id);
  const Map<SkillGradeExpData>& GetSkillGradeExpDataDB(int id);
  const List<TribeBuildingData>& GetTribeBuildingDataList(int id);
  const List<DialogData>& GetDialogDataList(int id);
  const List<EquipGradeExpData>& GetEquipGradeExpDataList(int id);
  const List<RoleStarGrowthData>& GetRoleStarGrowthDataList(int id);
  const List<RoleGradeExpData>& GetRoleGradeExpDataList(int id);
  const List<RoleEvolutionData>& GetRoleEvolutionDataList(int id);

  const RoleEvolutionData* GetRoleEvolutionData(int evo_id, int next_level);
  const RoleGradeExpData* GetRoleGradeExp(int gradeexp_id, int next_grade);
  const RoleStarGrowthData* GetRoleStarData(int proto_id, int next_star);
  const SkillGradeExpData* GetSkillGradeExpData(int skill_id, int next_grade);
  const SkillGradeGrowthData* GetSkillGradeGrowthData(int skill_id);
  const SkillEvolutionData* GetSkillEvolutionDataByNextClasses(int cur_skill_id, int next_classes);

  const CommonData& MyCommonData() const;  // default values if there is no row
  const AutoDevelopData* GetAutoDevelopData() const;
  std::vector<std::string> GetWordsList(int avatar_id, int building_id) const;

  // Buildings, decorations, check-in and goods.
  Rows<TribeBuildingCountGrowthData> GetBuildingCountsByHomeGrade(int home_grade) const;
  const List<TribeBuildingCountGrowthData>& GetBuildingCountsByBuildingID(int proto_id) const;
  int GetMaxBuildingCount(int home_grade, int building_id) const;
  int GetTribeGradeByHomeGrade(int home_grade) const;
  const MakeupData* FindMakeupByWarriorID(int warrior_id) const;
  const Rows<MakeupData>& GetMakeupListByType(MakeupType mtype);
  Rows<CheckInData> GetCheckInListByMonth(int month) const;
  const GoodsData* GetGoodsDataByCode(std::string_view code);
  const GoodsData* GetGoodsDataByPrice(int price);

  // Products.
  const Rows<ProductData>& GetProductsByType(ProductType ptype);
  // All products that a tribe of this grade can make, except coins and wood.
  Rows<ProductData> GetValidProductsByHomeGrade(int home_grade);
  // The products that a building can make as soon as the tribe reaches this grade. Null until the first call of
  // GetValidProductsByHomeGrade.
  const Rows<ProductData>* GetProductListByHomeGrade(int home_grade);
  // Products of this type that need a building whose grade is from min_bgrade to max_bgrade. With bequal, only those
  // that need exactly max_bgrade.
  Rows<ProductData> GetProductListByBuildingGrade(ProductType ptype, bool bequal, int min_bgrade, int max_bgrade);
  // Products of this type that give at most `point` points (ProductData::Point) and need a building of at most this
  // grade. With bequal, only those that need exactly this grade.
  Rows<ProductData> GetProductListByBuildingGradeAndPoint(ProductType ptype, int building_grade, bool bequal,
                                                          int point);
  std::vector<Rows<ProductData>> GetProductListGroupByBuildingGrade(ProductType ptype);
  const Rows<ProductData>& GetDefaultProductList(ProductType ptype);
  int GetMinHomeGradeByProductType(ProductType ptype);
  int MinHomeGradeOfHammer();
  int MinHomeGradeOfFloat();
  float GetTotalProduceTime(int product_id);
  int GetRecycleFishMoney(int fish_id);
  static bool CompareProductDataByPoint(const ProductData* pdata0, const ProductData* pdata1);  // more points first

  // Avatars, skills and tribes.
  const Rows<AvatarData>& WarriorDataList();                                            // sorted by Cost
  const Rows<AvatarData>& BossDataList();                                               // sorted by Grade
  KeyedTable<int> GetAvatarGradeByBuildingGrade(AvatarType atype, int building_grade);  // key: id of the avatar
  const Rows<SkillData>* GetSkillListByAvatar(int avatar_id);                           // null if the avatar has none
  const Rows<SkillData>* GetSkillListByParent(int parent_id);  // null if no skill has this parent
  const Rows<TribeData>& GetTribesByType(TribeType ttype);     // sorted by Grade
  Rows<TribeData> GetTribesByBindID(int bind_id, TribeType ttype);
  Rows<TribeData> GetTribesByTypeAndStar(TribeType ttype, int star);  // the highest grade first
  std::vector<std::pair<AttribType, float>> GetAttribExchangeData(AttribType atribe_type) const;
  static bool CompareAvatarByCost(const AvatarData* a0, const AvatarData* a1);
  static bool CompareAvatarByGrade(const AvatarData* a0, const AvatarData* a1);
  static bool CompareTribeDataByGrade(const TribeData* tdata0, const TribeData* tdata1);

  // Tasks are a tree: ParentID is the task above.
  // Returns the first task of this type among the task parent_id, its parent, and so on. If there is none, returns the
  // topmost task.
  const TaskData* FindTaskParentByType(int parent_id, TaskType task_type) const;
  const Rows<TaskData>& GetTasksByType(TaskType ttype, bool only_top = false);  // only_top: those without a parent
  const KeyedTable<Rows<TaskData>>& TasksByChapter();
  Rows<TaskData> GetTasksByChapterAndLevel(int chapter, int level);
  // The tasks of places on the sea map, sorted by ID. Leaves out the endless tower (TaskType::EndLess) and the battles
  // on islands that the player explores (TaskType::Battle).
  const Rows<TaskData>& MainTaskList();
  // For each product, the ids of battles in which the player can win it again and again. Null before the first call of
  // MainTaskList.
  const KeyedTable<std::vector<int>>* TasksByItem() const;
  // The parent's children with this event, their children with this event, and so on.
  Rows<TaskData> GetChildTaskByEventType(int parent_id, TaskEventType event_type);
  const Rows<TaskData>& GetTasksByParent(int parentid);
  Rows<TaskData> GetTasksByParent(int parentid, TaskType task_type);
  Rows<TaskData> GetTasksByBindID(int bind_id, TaskEventType event_type) const;
  static bool CompareTaskDataByID(const TaskData* task0, const TaskData* task1);

  // These functions leave out missions that are marked as Deleted. The results are not const, because DailyGiftMission
  // sets the rewards of its mission.
  MissionData* GetMissionDataByID(int proto_id);
  const std::vector<MissionData*>* GetMissionsByType(MissionType ttype);  // null if there are none
  std::vector<MissionData*> GetMissionsByParent(MissionType ttype, int parent_id);

  // Ranks, VIP levels and menus.
  ProductStacks GetRewardsByRank(int rank) const;
  const RewardsByRankData* GetCurrentRewardsByRankData(int rank) const;
  const RewardsByRankData* GetNextRewardsByRankData(int rank) const;  // the row for the next better ranks
  std::optional<ProductStack> GetRecordRewardsByRank(int old_best, int new_best) const;
  const VIPData* GetVIPData(int vip) const;
  const List<PromotionData>& GetPromotionListByType(PromotionType pro_type) const;
  const PromotionData* GetPromotionDataByTypeAndName(PromotionType pro_type, std::string_view prefab_name) const;
  static bool CompareScheduleByTime(const ScheduleData& sdata0, const ScheduleData& sdata1);

 private:
  struct Indexes;
  std::unique_ptr<Indexes> m_indexes;
  int m_load_progress = 0;
};
