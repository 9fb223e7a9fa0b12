#pragma once

#include <algorithm>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"
#include "model/base/DiamondEventType.h"
#include "model/base/PayWith.h"

class ActivityInst;
class AvatarInst;
class BuildingInst;
class CombatInst;
class FansInst;
class FriendInst;
class GroupInst;
class IslandInst;
class MailInst;
class MessageInst;
class MissionInst;
class OrderInst;
class PositionInst;
class ShareInst;
class TaskInst;
class TribeInfo;
struct AvatarType;
struct BuildingType;
struct MissionType;
struct OnlineRewardData;
struct ProductType;
struct ShareType;
struct TaskType;
struct TribeData;
struct TribeGradeExpData;
struct TribePopGradeGrowthData;
struct VIPData;

ENUM(TribeRankType, PK = 1, Star = 2, BattlePoint = 3, Island = 4, Grade = 5)
// Who sees a request for help: all players (World), or only the tribe's fans (Friends). With Any, GetShareList
// finds both kinds of requests.
enum class ShareAudience { World, Friends, Any };
ENUM(FriendListType, FriendList = 1, FansList = 2, SNS = 3)

// The record of one tribe. Most other records are its children. Fields whose names end in "OA" are dates (see ToDate);
// 0 means "never".
class TribeInst : public RecordOf<TribeInst, TribeInfo, RecordKind::TribeInst> {
 public:
  TribeInst();

  // Identity
  int AccountID = 0;     // 0 if the tribe was created for a boss or a battle
  int ParentID = 0;      // id of the tribe to which this one belongs; 0 if there is none
  int MasterInstID = 0;  // id of the chief, the tribe's own hero
  std::string Name;
  int GroupInstID = 0;
  int CurFormationID = 0;  // the formation that the player has chosen for battles
  bool IsOnline = false;
  bool TotalDatas = false;  // the server's last record of the tribe had all data, not only buildings and avatars

  // Resources and progress
  int Grade = 1;
  int Exp = 0;
  int VIP = 0;
  int Diamond = 0;
  // Diamonds that the player has paid to finish upgrades and buildings early, while the tribe had at most grade 9. From
  // grade 10 on, he can claim them back.
  int ReturnDiamonds = 0;
  int TotalPuchaseDiamond = 0;
  int Star = 0;
  int Friendship = 0;
  int PopGrade = 0;
  std::vector<int> PopGradeRewardLogs;  // popularity grades whose reward the player has claimed
  int Power = 0;
  std::vector<int> HorseIDs;
  int WorkPoint = 0;
  int FishPoint = 0;
  int ChangeNameCount = 0;
  // Bit mask of the offers that the player has bought with real money. The ids of these offers are powers of two.
  int PurchaseGoodsMask = 0;
  int TrigerBossRate = 0;  // added to the chance that a boss appears, in percentage points

  // Dates. Most of them say when something happened last.
  double CreateTimeOA = 0;
  double LastLoginTimeOA = 0;
  double LastOfflineTimeOA = 0;
  double LastGatherTimeOA = 0;  // when the daily VIP reward was last claimed
  double LastGetRankRewardTimeOA = 0;
  double NextUpdateLastRankTimeOA = 0;
  double LastCheckInTimeOA = 0;
  double LastFinishOrderTimeOA = 0;
  double LastFinishOrderTimeOA2 = 0;  // despite its name: when a warrior was last refined
  double DiamondCardExpireTimeOA = 0;
  double LastGetDailyDiamondTimeOA = 0;
  double BuyDimiandCardTimeOA = 0;
  double LastFreeSmallBombTimeOA = 0;
  double LastFreeBigBombTimeOA = 0;
  double LastOnlineRewardTimeOA = 0;
  double LastCheckSNSTimeOA = 0;
  double LastCheckFriendsTimeOA = 0;
  double LastCheckFansTimeOA = 0;
  double LastPaymentTimeOA = 0;
  double LastFinishHelpMeTimeOA = 0;
  double LastLostFarmTimeOA = 0;
  double LastPKRankTimeOA = 0;
  double LastPKRankStartCDOA = 0;
  double LastUpdatePowerTimeOA = 0;
  double LastBuyPowerTimeOA = 0;
  double LastUpdateMarketTimeOA = 0;
  double LastBossTaskTimeOA = 0;
  double LastGetGiftTimeOA = 0;
  double LastSendGiftTimeOA = 0;
  double UnderAttackStartTimeOA = 0;
  DateTime LastSendChatTime;
  DateTime LastGetDataTime;  // when the record was created or last received; summaries of the tribe do not count

  // Counters
  int TotalLoginDaysCount = 0;
  int TotalCheckInCount = 0;
  int CurCheckInCount = 0;  // check-ins in this month
  int OrderFinishCountToday = 0;
  int OrderFinishCountTotal = 0;
  int OrderFinishCountToday2 = 0;  // despite its name: how often warriors were refined today
  int FeedCount = 0;               // despite its name: how often warriors may be refined in a day; 0 means no limit
  int FeedAdCount = 0;
  int FreeBombCountToday = 0;
  int OnlineRewardCount = 0;
  int PaymentCount = 0;
  int PaymentCountDaily = 0;
  int FinishHelpMeCountToday = 0;
  int FinishHelpMeCountTotal = 0;
  int PKRankCountToday = 0;
  int PKRankCountTotal = 0;
  int BuyPowerCountToday = 0;
  int TodayUpdateMarketCount = 0;
  int BossTaskCountToday = 0;
  int GetGiftCountDaily = 0;
  int SendGiftCountDaily = 0;
  int RemindAvatarCount = 0;
  int RemindDefenseCount = 0;     // counts island battles; not used
  int RemindLostCombatCount = 0;  // counts island battles that the attacker has won; not used

  // Ranks and battles
  int CurRank = 0;      // the current rank in the arena; 1 is the best
  int LastRank = 0;     // the last arena rank before NextUpdateLastRankTime; 0 means no daily reward for the rank
  int HighestRank = 0;  // the best rank ever reached in the arena; 0 means none yet
  int UnderAttackByTribeInstID = 0;
  bool HasBeenAttacked = false;         // an attack has destroyed the home while the player was away
  std::vector<int> LastPKTribeInstIDs;  // tribes that are not allowed as opponents in the arena
  std::vector<RecordPtr<CombatInst>> IslandCombatInstList;  // battles for islands and homes, the oldest first
  std::vector<RecordPtr<CombatInst>> PKCombatInstList;      // battles in the arena, the oldest first

  int LastFinishedNewbieMissionID = 0;               // the highest id of the finished tutorial and story missions
  std::vector<RecordPtr<ShareInst>> InfomationList;  // the tribe's news, replaced when a server sends the whole tribe
  std::vector<RecordPtr<ShareInst>> ShareInstList;   // requests for help

  static inline Event<TribeInst&, int /*old_grade*/, int /*new_grade*/> OnTribeInstUpgrade;
  static inline Event<TribeInst&, int /*nums*/> OnTribeInstAddExp;
  static inline Event<TribeInst&, int /*nums*/> OnTribeInstAddFriendship;
  static inline Event<TribeInst&, int /*old_grade*/, int /*new_grade*/> OnTribeInstPopGradeUp;
  static inline Event<TribeInst&, int /*grade*/> OnTribeInstGetPopGradeRewards;
  static inline Event<TribeInst&> OnTribeInstFinishPK;
  static inline Event<TribeInst&, int /*horse_id*/> OnTribeInstAddHorse;
  static inline Event<TribeInst&> OnTribeNameChange;
  static inline Event<TribeInst&> OnTribeInstVIPUpgrade;
  static inline Event<TribeInst&, int /*old_vip*/, int /*new_vip*/> OnTribeInstPlusVIP;
  static inline Event<TribeInst&> OnTribeInstCheckIn;
  static inline Event<TribeInst&> OnTribeInstGetOnlineReward;
  // Raised for each gift. The TribeInst* is null if the gift is one of many that the player sends or collects together.
  static inline Event<TribeInst*, bool /*success*/, int /*friend_tribe_id*/> OnTribeInstSendGiftToFriends;
  static inline Event<TribeInst*, const std::optional<ProductStacks>&, int /*fan_tribe_id*/> OnTribeInstGetGiftFromFans;
  // Raised once when the player sends gifts to all friends, or collects the gifts of all fans.
  static inline Event<TribeInst&, bool /*success*/> OnTribeInstSendGiftToAllFriends;
  static inline Event<TribeInst&, const std::optional<ProductStacks>&> OnTribeInstGetGiftFromAllFans;

  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  DateTime LastLoginTime() const { return ToDate(LastLoginTimeOA); }
  DateTime LastOfflineTime() const { return ToDate(LastOfflineTimeOA); }
  DateTime LastGatherTime() const { return ToDate(LastGatherTimeOA); }
  DateTime LastGetRankRewardTime() const { return ToDate(LastGetRankRewardTimeOA); }
  DateTime NextUpdateLastRankTime() const { return ToDate(NextUpdateLastRankTimeOA); }
  DateTime LastCheckInTime() const { return ToDate(LastCheckInTimeOA); }
  DateTime LastFinishOrderTime() const { return ToDate(LastFinishOrderTimeOA); }
  DateTime DiamondCardExpireTime() const { return ToDate(DiamondCardExpireTimeOA); }
  DateTime LastGetDailyDiamondTime() const { return ToDate(LastGetDailyDiamondTimeOA); }
  DateTime BuyDimiandCardTime() const { return ToDate(BuyDimiandCardTimeOA); }
  DateTime LastFreeSmallBombTime() const { return ToDate(LastFreeSmallBombTimeOA); }
  DateTime LastFreeBigBombTime() const { return ToDate(LastFreeBigBombTimeOA); }
  DateTime LastOnlineRewardTime() const { return ToDate(LastOnlineRewardTimeOA); }
  DateTime LastCheckSNSTime() const { return ToDate(LastCheckSNSTimeOA); }
  DateTime LastCheckFriendsTime() const { return ToDate(LastCheckFriendsTimeOA); }
  DateTime LastCheckFansTime() const { return ToDate(LastCheckFansTimeOA); }
  DateTime LastPaymentTime() const { return ToDate(LastPaymentTimeOA); }
  DateTime LastFinishHelpMeTime() const { return ToDate(LastFinishHelpMeTimeOA); }
  DateTime LastPKRankTime() const { return ToDate(LastPKRankTimeOA); }
  DateTime LastPKRankStartCD() const { return ToDate(LastPKRankStartCDOA); }
  DateTime LastUpdatePowerTime() const { return ToDate(LastUpdatePowerTimeOA); }
  DateTime LastBuyPowerTime() const { return ToDate(LastBuyPowerTimeOA); }
  DateTime LastUpdateMarketTime() const { return ToDate(LastUpdateMarketTimeOA); }
  DateTime LastBossTaskTime() const { return ToDate(LastBossTaskTimeOA); }
  DateTime LastGetGiftTime() const { return ToDate(LastGetGiftTimeOA); }
  DateTime LastSendGiftTime() const { return ToDate(LastSendGiftTimeOA); }
  DateTime LastInPKTime() const { return ToDate(m_last_in_pk_timeoa); }

  // Table rows
  const TribeData* MyData() const;
  const TribeGradeExpData* CurGradeExpData() const;   // limits for the tribe's grade, such as MaxPower
  const TribeGradeExpData* NextGradeExpData() const;  // the experience that the next grade needs
  const TribeGradeExpData* NextGradeExpDataByGrade(int grade) const;
  const VIPData* MyVIPData() const;
  int MaxWarriorGrade() const;

  // Owner, chief and group
  bool IsFakeTribe() const;  // the tribe has the account id FakeAccountID, so the computer plays it
  bool IsPlayerTribe() const;
  AvatarInst* MasterAvatarInst() const;
  int GetMasterGrade() const;
  TribeInst* ParentTribeInst() const;
  GroupInst* MyGroupInst() const;
  bool ChangeGroupInst(int group_inst_id);

  // The tribe's records
  std::vector<AvatarInst*> AvatarInstList() const;
  std::vector<AvatarInst*> RecruitedAvatars(AvatarType type) const;  // without temporary avatars
  std::vector<BuildingInst*> BuildingInstList() const;
  std::vector<TaskInst*> TaskInstList() const;
  std::vector<IslandInst*> IslandInstList() const;
  std::vector<OrderInst*> OrderInstList() const;
  std::vector<CombatInst*> CombatInstList() const;
  std::vector<MissionInst*> MissionInstList() const;
  std::vector<MailInst*> MailInstList() const;
  std::vector<FriendInst*> FriendInstList() const;
  std::vector<FansInst*> FansInstList() const;
  std::vector<MessageInst*> MessageInstList() const;
  std::vector<ActivityInst*> ActivityInstList() const;
  AvatarInst* FindAvatarInstByProtoID(int proto_id) const;
  TaskInst* FindTaskInstByProtoID(int task_id) const;
  // Finds the first task of this type whose current target (CurEnermyTribeID) is `enermy_id`. With TaskType::None, the
  // task may have any type; with an `enermy_id` of 0, it may have any target.
  TaskInst* FindTaskInstByEnermyID(TaskType task_type, int enermy_id) const;
  ActivityInst* GetActivitiesByProtoID(int protoid) const;
  std::vector<BuildingInst*> FindBuildingInstsByType(BuildingType btype) const;
  std::vector<BuildingInst*> FindBuildingInstsByProtoID(int building_id) const;
  BuildingInst* FindBuildingInstByPosition(int position) const;
  int GetHomeGrade() const;
  std::vector<IslandInst*> GetIslandsByTaskID(int task_id) const;
  int IslandAttWinCount() const { return m_island_att_win_count; }
  int IslandAttLoseCount() const { return m_island_att_lose_count; }
  int IslandDefWinCount() const { return m_island_def_win_count; }
  int IslandDefLoseCount() const { return m_island_def_lose_count; }
  void SetIslandAttWinCount(int count) { m_island_att_win_count = std::max(count, 0); }
  void SetIslandAttLoseCount(int count) { m_island_att_lose_count = std::max(count, 0); }
  void SetIslandDefWinCount(int count) { m_island_def_win_count = std::max(count, 0); }
  void SetIslandDefLoseCount(int count) { m_island_def_lose_count = std::max(count, 0); }
  int GetFreeIslandCount() const;  // how many of the tribe's islands are free of enemies
  int GetMyIslandCount() const;    // how many of these pay a tribute
  int GetTotalIslandTribute(int product_id) const;
  int TotalBattlePoint() const;
  void UpgradeAllAvatarInsts(int grade);
  // Removes most records that belong to the tribe, such as its buildings, avatars, tasks and mails. Some kinds stay,
  // such as its fans and its battles.
  void ClearTribeDatas();

  // Each day, the tribe may only have a certain number of fights against the bosses of boss tasks, and fulfil a certain
  // number of orders. These functions count both.
  int GetRemainBossTaskCountToday();  // how many fights against such bosses are still allowed today
  bool AddBossTaskCount();            // counts a fight against such a boss; returns false if no more are allowed today
  int GetOrderFinishCountToday();     // how many orders the tribe has fulfilled today
  void PlusFinishOrderCount();        // counts an order that the tribe has fulfilled

  // Resources. Money, wood and goods are stacks in the store building; other resources, such as diamonds, are fields of
  // the tribe.
  static constexpr int MaxMoney = std::numeric_limits<int>::max();  // the largest int, because the store has no limit
  static constexpr int MaxWoods = MaxMoney;
  BuildingInst* MyStoreBuilding() const;
  // Returns the goods that the store has gained since the last call. Missions count these goods, so call TakeGains only
  // when the server has confirmed them.
  ProductStacks TakeGains();
  int Money() const;
  int Woods() const;
  int MaxPower() const;
  bool ValidMoney(int nums) const;
  bool ValidWoods(int nums) const;
  bool UseMoney(int nums, DiamondEventType event_type);
  bool UseWoods(int nums, DiamondEventType event_type);
  // AddMoney and UseMoney only raise events, such as TribeInfo::OnTribeMoneyChange: the server sends the new amount of
  // money.
  int AddMoney(int nums, DiamondEventType event_type);
  int AddWoods(int nums, DiamondEventType event_type);
  bool UseDiamond(int nums, DiamondEventType event_type);
  int AddDiamond(int nums, DiamondEventType event_type);
  void UpdateClientDiamonds(int diamonds);  // sets the number that a server has sent
  void UpdateClientReturnDiamonds(int diamonds);
  bool AddStar(int nums);
  bool UseStar(int nums);
  int AddPower(int nums, bool limited);
  bool DoAddExp(int nums);
  bool UpdateClientExp(int cur_grade, int cur_exp);  // raises grade and experience to the server's values
  void AddHorse(int horse_id);

  // ValidStorage checks whether the tribe can pay an amount of a product, and UseStorage pays it.
  bool ValidStorage(int product_id, int nums) const;
  bool ValidStorage(const ProductStack& stack) const;
  bool ValidStorage(const ProductStacks& stacks) const;
  bool UseStorage(int product_id, int nums, DiamondEventType event_type);
  bool UseStorage(const ProductStack& stack, DiamondEventType event_type);
  bool UseStorage(const ProductStacks& stacks, DiamondEventType event_type);
  int AddStorage(int product_id, int nums, DiamondEventType event_type);
  ProductStacks AddStorage(const ProductStacks& stacks, DiamondEventType event_type);
  int ShortOfStorage(int product_id, int nums) const;
  ProductStacks ShortOfStorage(const ProductStacks& stacks) const;
  // Pays a price from the stock, and pays diamonds for what is missing.
  bool UseStorageWithDiamond(const ProductStack& stack, DiamondEventType event_type);
  bool UseStorageWithDiamond(const ProductStacks& stacks, DiamondEventType event_type);
  bool Pay(const ProductStacks& stacks, PayWith pay_with, DiamondEventType event_type) {
    return pay_with == PayWith::Goods ? UseStorage(stacks, event_type) : UseStorageWithDiamond(stacks, event_type);
  }
  // Pays diamonds to skip a wait. The price depends on `seconds`, the time that is left.
  bool SkipWait(float seconds, DiamondEventType event_type);
  int GetRemainProductStorage(int product_id) const;
  ProductStacks GetRemainProductStorage(std::span<const int> product_ids) const;
  bool MakeNewProduct(int product_id);
  bool CheckCanRecruitAvatar(int proto_id) const;
  // If the tribe already has the avatar, returns it. Otherwise pays for it and returns null, because the server sends
  // the avatar.
  AvatarInst* RecruitAvatarInst(int proto_id, PayWith pay_with);

  // Ranks, attacks and popularity
  void SetRankByType(TribeRankType rtype, int rank);
  int GetRankByType(TribeRankType rtype) const;
  bool CanGetRankReward() const;
  ProductStacks GetRankReward(int idx);
  bool TryStartPKBattle(int tribe_inst_id);
  bool FinishPKBattle(int tribe_inst_id);
  void StartUnderAttack(int att_tribe_inst_id);
  void FinishUnderAttack();
  void AddClientCombatInstList(CombatInst& a_inst);
  const TribePopGradeGrowthData* GetPopGradeGrowthData(int grade) const;
  bool AddFriendship(int nums);
  ProductStacks DoPopGradeUp();
  bool CanGetPopGradeReward(int grade) const;
  ProductStacks GetPopGradeRewards(int grade);

  // Check-in, online time, VIP level, payments, month card
  void RefreshCheckInDatas();
  bool HasCheckInToday() const;
  int GetTodayCheckInDays() const;
  ProductStacks DoCheckIn();
  float RemainOnlineRewardTime();  // seconds until the next reward for staying online; the first call starts the clock
  void SetRemainOnlineRewardTime(float seconds);
  const OnlineRewardData* GetNextOnlineRewardData() const;
  ProductStacks GetOnlineReward();
  std::optional<ProductStacks> GetVipDailyRewards(int vip) const;  // what a VIP level gets each day
  bool ValidGetVipDailyRewards() const;                            // today's reward can still be claimed
  std::optional<ProductStacks> GetVipDailyRewards();               // claims today's reward
  void PlusVIP(int new_vip);
  void AddToTotalPurchaseDiamond(int nums);
  int GetPaymentCountToday();
  void AddPaymentCount();
  bool AddDiamondCard(int days);
  bool ValidMonthlyCardExpiration() const;
  bool AlreadyGetMonthlyCardDiamonds() const;
  bool GetMonthlyCardDiamonds();
  ProductStacks UseGiftcard(int proto_id);
  int GetReturnDiamonds();
  int GetRemainOrderCount();

  // Name, horses, bombs, goods
  static constexpr int MaxNameChanges = 5;
  // Renames the tribe. Cuts the new name if it is too long, and replaces forbidden words and characters by "?". `name`
  // then contains the result. `force` ignores MaxNameChanges.
  bool ChangeName(std::string& name, bool force);
  bool ExistsHorse(int horse_id) const;
  bool BuyHorse(int horse_id, PayWith pay_with);
  float RemainFreeSmallBombTime() const;  // seconds
  void SetRemainFreeSmallBombTime(float seconds);
  float RemainFreeBigBombTime() const;
  void SetRemainFreeBigBombTime(float seconds);
  int GetFreeSmallBombCountToday();
  int GetRemainFreeSmallBombCountToday();
  void AddFreeSmallBombCount();
  float GetRemainFreeBombTime(int bomb_id) const;
  std::optional<ProductStack> GetBombPrice(int bomb_id, bool group, int num) const;
  void DoBreakEgg(int bomb_id, bool use_bomb, bool group_mode, int num);
  ProductStack GetProductSellPrice(int product_id, int count) const;
  bool SellProduct(int product_id, int count, bool is_buy);
  std::optional<ProductStack> GetAvatarRecycleProduct(const AvatarInst& avatar_inst) const;
  bool CheckProductCanMake(int product_id) const;
  bool StartFishing(int float_id, PayWith pay_with);
  void AddWorkPoint(int nums);
  bool UseWorkPoint(int nums);
  // Add up to `nums` random products to the list. If `point` is above 0, it is a budget from which each product takes
  // its points (ProductData::Point).
  void GetProductsByBuildingGradeAndPoint(ProductStacks& products, int nums, ProductType ptype, int min_bgrade,
                                          int max_bgrade, int& point) const;
  void GetAvatarProducts(ProductStacks& products, int nums, ProductType ptype, int min_bgrade, int max_bgrade,
                         int& point) const;

  // The player sends gifts to his friends, and gets gifts from his fans: the players who have added him as a friend.
  int GetSendGiftCountToday();
  int GetRemainSendGiftCountToday();
  int GetGetGiftCountToday();
  int GetRemainGetGiftCountToday();
  bool SendGiftToFriends(int tribe_inst_id);                        // 0 means all friends
  std::optional<ProductStacks> GetGiftFromFans(int tribe_inst_id);  // 0 means all fans
  int GetMaxFriendCount() const;
  FriendInst* AddFriend(int to_tribe_inst_id);
  bool IsMyFriend(int tribe_inst_id) const;
  FriendInst* GetFriendInst(int tribe_inst_id) const;
  FansInst* GetFansInst(int tribe_inst_id) const;
  bool RemoveFriend(int to_tribe_inst_id);
  void RemoveFansInst(int tribe_inst_id, bool delete_db);
  void SyncSNSTime(FriendListType ftype);  // stores when the player has last looked at this list

  // Missions
  bool UpdateObjectRelations(BaseInst& child) override;
  bool RemoveObjectRelations(BaseInst& child, bool delete_db) override;
  MissionInst* FindMissionInstByProtoID(int proto_id) const;
  // Despite its name, this only finds a mission and never creates one.
  MissionInst* TryCreateMissionInstByProtoID(int proto_id) const { return FindMissionInstByProtoID(proto_id); }
  const std::unordered_map<int, int>& MissionsByProtoID() const { return m_proto_mission_ids; }
  const std::vector<int>& MissionsByParent() const { return m_missions_by_parent; }
  const std::unordered_map<int, int>& AchievedNewbieMissionsByID() const { return m_missions_by_id; }
  void AddAchievedNewbieMission(int proto_id, int inst_id) { m_missions_by_id.try_emplace(proto_id, inst_id); }
  void AddToTargetMissions(MissionType mtype, int target_id, int inst_id);
  void RemoveFromTargetMissions(MissionType mtype, int target_id);
  int GetTargetMissionInstID(MissionType mtype, int target_id) const;
  void RefreshMissionsByTemplateType(MissionType template_type);
  bool CheckDevelopUnlocked() const;

  // Requests for help
  void AddShareInst(ShareInst& inst);
  void RemoveShareInst(ShareInst& inst);
  std::vector<ShareInst*> GetShareList(ShareType stype, ShareAudience audience);
  void AddToIgnoreShares(int share_inst_id) { m_ignore_share_ids.insert(share_inst_id); }
  void RemoveIgnoreShares(int share_inst_id) { m_ignore_share_ids.erase(share_inst_id); }
  bool IgnoresShare(int share_inst_id) const { return m_ignore_share_ids.contains(share_inst_id); }
  float GetWorldShareRemainTime(ShareType stype) const;  // always 0: asking the whole world for help needs no wait
  int GetFinishHelpMeCountToday();
  void AddFinishHelpMeCount();

  // Battles
  float RemainPKRankCD() const;  // seconds until the next fight in the arena is allowed
  int GetPKRankCountToday();
  int GetRemainPKCountToday();
  bool AddPKRankCount();
  int GetPKRankResetDiamonds() const;
  bool ResetPKRankTime();
  bool CheckPKTribeValidate(int tribe_inst_id) const;
  void AddToIgnorePKList(int tribe_inst_id);
  void RemoveFromIgnorePKList(int tribe_inst_id);
  ActivityInst* TryTriggerBossTask(bool force);

  // Power, which the player needs to play the levels of a chapter. It comes back with time, or for diamonds.
  float TotalRefreshPowerTime() const;  // seconds
  float RemainRefreshPowerTime() const;
  bool CanRefreshPowerByTime() const;
  void RefreshPowerByTime();
  void UsePower(int nums);
  int GetBuyPowerCountToday();
  int GetRemainBuyPowerCountToday();
  ProductStack GetBuyPowerProduct();
  bool BuyPowerByDiamonds();

  // Formations: three groups of places for avatars
  std::vector<PositionInst*> GetGroupPositions(int groupid, AvatarType atype) const;
  bool AddAvatarToPosition(const AvatarInst& avatar_inst, int group_id, int position);
  void TryAutoAddToPosition(const AvatarInst& avatar_inst);
  bool ChangeCurrentGroup(int group_id);
  void DoAddExpToGroupAvatars(int exps);

  // Buildings
  std::vector<BuildingInst*> GetCurBusyBuildingList() const;
  void InsertBuildingPosition(const BuildingInst& insert_inst);
  bool UpgradeBuildingInst(int building_inst_id, PayWith pay_with);
  BuildingInst* GetAvatarBindBuildingInst(AvatarType avatar_type) const;  // the building that trains such avatars

 protected:
  void ReleaseRecords() override;

 private:
  void AddToMissionMaps(const MissionInst& mission);
  void RemoveFromMissionMaps(const MissionInst& mission);

  using ChangeEvent = Event<int, int, bool>;
  int CountInStore(int product_id) const;
  bool UseFromStore(int product_id, const ChangeEvent& on_change, int nums, DiamondEventType event_type);
  int AddToStore(int product_id, const ChangeEvent& on_change, int nums, DiamondEventType event_type);

  mutable RecordPtr<BuildingInst> m_home_building;
  mutable RecordPtr<BuildingInst> m_store_building;

  int m_island_att_win_count = 0;
  int m_island_att_lose_count = 0;
  int m_island_def_win_count = 0;
  int m_island_def_lose_count = 0;

  std::unordered_map<int, int> m_rank_by_type;
  int m_in_pk_tribe_inst_id = 0;   // the opponent in the current arena battle, 0 if there is none
  double m_last_in_pk_timeoa = 0;  // when the current arena battle began

  std::unordered_set<int> m_ignore_share_ids;

  // ProtoID -> ID of the missions without a parent mission, except those types that m_target_missions stores.
  std::unordered_map<int, int> m_proto_mission_ids;
  std::vector<int> m_missions_by_parent;  // despite its name: ids of all missions that have a parent mission
  // Only tutorial and story missions whose goal the player has reached: ProtoID -> ID.
  std::unordered_map<int, int> m_missions_by_id;
  // m_target_missions[type][target_id] is the id of the mission of this type that has this target, such as a building.
  std::unordered_map<int, std::unordered_map<int, int>> m_target_missions;
};
