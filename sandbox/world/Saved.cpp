#include "sandbox/world/Saved.h"

#include <array>
#include <map>
#include <set>

#include "data/rows/BuildingRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/buildings/QueueInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "sandbox/world/Battles.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/Replays.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"

using QoNetwork::QoBuffer;

// SAVE lists the fields of a record that are saved. ID, ProtoID, TribeInstID, Type and State are saved for all records.
#define SAVE(Record, ...)                                                                   \
  template <class Asking, class Visitor>                                                    \
  constexpr void VisitFields(const Record*, std::type_identity<Asking>, Visitor&& visit) {  \
    FOR_EACH(MEMBER_LIST_VISIT, Record, ID, ProtoID, TribeInstID, Type, State, __VA_ARGS__) \
  }
// SAVE_DEADLINE names a field that contains a deadline. If the computer's clock was set back, SavedDates changes other
// dates, but not deadlines.
#define SAVE_DEADLINE(Record, field)                                                          \
  template <class Asking, class Visitor>                                                      \
  constexpr void VisitDeadlines(const Record*, std::type_identity<Asking>, Visitor&& visit) { \
    MEMBER_LIST_VISIT(Record, field)                                                          \
  }
// DO_NOT_SAVE lists the fields of a record that are not saved. A test fails if a public field is neither in SAVE nor in
// DO_NOT_SAVE.
#define DO_NOT_SAVE(Record, ...) FOR_EACH(DO_NOT_SAVE_FIELD, Record, __VA_ARGS__)
#define DO_NOT_SAVE_FIELD(Record, field) static_assert(&Record::field != nullptr);

SAVE(TribeInst, AccountID, ParentID, MasterInstID, Name, GroupInstID, CurFormationID, IsOnline, Grade, Exp, VIP,
     Diamond, ReturnDiamonds, TotalPuchaseDiamond, Star, Friendship, PopGrade, PopGradeRewardLogs, Power, HorseIDs,
     WorkPoint, FishPoint, ChangeNameCount, PurchaseGoodsMask, TrigerBossRate, CreateTimeOA, LastLoginTimeOA,
     LastOfflineTimeOA, LastGatherTimeOA, LastGetRankRewardTimeOA, NextUpdateLastRankTimeOA, LastCheckInTimeOA,
     LastFinishOrderTimeOA, LastFinishOrderTimeOA2, DiamondCardExpireTimeOA, LastGetDailyDiamondTimeOA,
     BuyDimiandCardTimeOA, LastFreeSmallBombTimeOA, LastFreeBigBombTimeOA, LastOnlineRewardTimeOA, LastCheckSNSTimeOA,
     LastCheckFriendsTimeOA, LastCheckFansTimeOA, LastPaymentTimeOA, LastFinishHelpMeTimeOA, LastLostFarmTimeOA,
     LastPKRankTimeOA, LastPKRankStartCDOA, LastUpdatePowerTimeOA, LastBuyPowerTimeOA, LastUpdateMarketTimeOA,
     LastBossTaskTimeOA, LastGetGiftTimeOA, LastSendGiftTimeOA, LastSendChatTime, TotalLoginDaysCount,
     TotalCheckInCount, CurCheckInCount, OrderFinishCountToday, OrderFinishCountTotal, OrderFinishCountToday2,
     FeedCount, FeedAdCount, FreeBombCountToday, OnlineRewardCount, PaymentCount, PaymentCountDaily,
     FinishHelpMeCountToday, FinishHelpMeCountTotal, PKRankCountToday, PKRankCountTotal, BuyPowerCountToday,
     TodayUpdateMarketCount, BossTaskCountToday, GetGiftCountDaily, SendGiftCountDaily, CurRank, LastRank, HighestRank,
     HasBeenAttacked, LastFinishedNewbieMissionID);
SAVE_DEADLINE(TribeInst, DiamondCardExpireTimeOA);
DO_NOT_SAVE(TribeInst, TotalDatas, LastGetDataTime, UnderAttackStartTimeOA, UnderAttackByTribeInstID, RemindAvatarCount,
            RemindDefenseCount, RemindLostCombatCount, LastPKTribeInstIDs, IslandCombatInstList, PKCombatInstList,
            InfomationList, ShareInstList);
SAVE(BuildingInst, Position, LocalPosition, Grade, Style, RoleID, ProductID, ExtQueueNum, IsUpgrading, CreateTimeOA,
     StartWorkTimeOA, StartUpgradeTimeOA, BindFighterInstID, BindFighterDelayTime, WarriorID, WarriorDelayTime,
     WarriorSpawnInterval, WarriorLiveCount, ProduceCount, Makeups, LastUpdateMarketTimeOA, TodayUpdateMarketCount);
SAVE(AvatarInst, Name, Age, Grade, Exp, AttType, Stars, Friendship, HorseInstID, HouseInstID, CurBuildingInstID,
     CreateTimeOA, StartWorkTimeOA, IsUpgrading, StartUpgradeTimeOA, IsEvoluting, StartEvoTimeOA, GrowthExpAttrib0,
     Point, ProducedCount, PointGrowthAttribs, AttribGrowthExps, AttribGrowthPoint, MySkillIDs, CurSkillIDs,
     SkillGrades, Power, LastUpdatePowerTimeOA, ProductIDs, Level);
DO_NOT_SAVE(AvatarInst, Count);
SAVE(TaskInst, FinishStars, FinishTimeOA, BindTribeInstID, BindTribeTimeOA, CurEnermyTribeID, LastUpdateTimeOA,
     LastStartTimeOA, ResetCountToday, CurRootSpot, TotalFinishCount, FinishCountToday, Point, Grade, TribeID,
     LastResetTimeOA, ResourceRates);
SAVE(ActivityInst, StartTimeOA, ExpireTimeOA, FinishTimeOA, TargetScore, TotalScore, TargetGrade, PlayerWin,
     TargetTribeInstID, TargetTaskID, TotalCount, CurProgress, FinishDataList, EndOfWait);
SAVE_DEADLINE(ActivityInst, ExpireTimeOA);
DO_NOT_SAVE(ActivityInst, FinishTribeInstIDs, CurPlayerInstID, RankDataList, WaitToSyncActions);
SAVE(MissionInst, ParentInstID, CurStepValue, FinishCount, CurStar, LastUpdateTimeOA, TargetID, TotalCountProto,
     CreateTimeOA, ExpireTimeOA, ResourceID1, ResourceID2, ResourceID3, ResourceID4, ResourceID5, ResourceNum1,
     ResourceNum2, ResourceNum3, ResourceNum4, ResourceNum5);
SAVE_DEADLINE(MissionInst, ExpireTimeOA);
SAVE(StorageInst, BuildingInstID, Count, Rate, InSlot, IsProducing);
DO_NOT_SAVE(StorageInst, UnreportedGain, ChangeByServers, IsChangedLocally);
SAVE(QueueInst, BuildingInstID, Count, IsProducing);
SAVE(BoxInst, BindTargetTypeValue, BindTargetID, Position, DialogID, ProductIDs, ProductNums, MoneyID, Discount,
     BindInstID, CreateTimeOA, LifeTime, FinishTribeInstID, Achieved, MyIndex);
SAVE(EquipInst, Grade, RoleInstID);
SAVE(AttribInst, RoleInstID, AttValue);
SAVE(PositionInst, GroupID, AvatarInstID, Position);
SAVE(OrderInst, CreateTimeOA, RejectTimeOA, ProductIDs, ProductNums, RewardIDs, RewardNums, OrderFromID, Achieved,
     OrderFromName, OrderFromSex, Info);
SAVE(IslandInst, TargetID, Grade, Position, CombatCount, CreateTime0A, ProductIDs, ProductNums, ProductID,
     LastGatherTimeOA, LastUpdateTimeOA, TribeName, TribeGrade, MasterSex);
SAVE(ThroneInst, Grade, LastUpdateTimeOA, LastGatherTimeOA);
SAVE(CombatInst, TargetTribeInstID, StartTimeOA, TotalTime, AttackWin, FinishStars, CombatTypeValue, Rewarded,
     AttackRewardIDs, AttackRewardNums, TargetRewardIDs, TargetRewardNums, BindID, MyTribeName, TargetTribeName,
     DefenceDiamonds, LastCheckTimeOA, IsFake, IsFinished);
SAVE(MailInst, FromTribeInstID, FromName, Title, Content, CreateTimeOA, ObjTypeValue, ObjID, RewardIDs, RewardNums);
SAVE(FriendInst, CreateTimeOA, TheName, TheGrade, LastSendGiftTimeOA);
SAVE(FansInst, CreateTimeOA, LastSendGiftTimeOA, LastGetGiftTimeOA, TheName, TheGrade);
SAVE(ShareInst, TaskInstID, FinishTribeInstID, Grade, LifeTime, ToWorld, TribeName, ShareCount, CreateTimeOA,
     FinishTimeOA, ProductIDs, ProductNums);
SAVE(PlayerInst, ActivityInstID, Score, Rank, RewardIDs, RewardNums, IsLive, PlayerWin, RespawnCount, PlayCount,
     CreateTimeOA, LastDeathTimeOA, LastLeaveTimeOA);

// Lists the saved fields of SyncData. The macro SAVE cannot be used here, because it adds fields that SyncData does not
// have, such as ProtoID.
template <class Asking, class Visitor>
constexpr void VisitFields(const ActivityInst::SyncData*, std::type_identity<Asking>, Visitor&& visit) {
  FOR_EACH(MEMBER_LIST_VISIT, ActivityInst::SyncData, TribeInstID, Name)
}

namespace {

// Lists all kinds of saved records. Records are read in this order, so each kind comes after the records that own it.
#define ALL_KINDS(Do, kinds)                                                                                       \
  FOR_EACH(Do, kinds, TribeInst, BuildingInst, AvatarInst, TaskInst, ActivityInst, MissionInst, StorageInst,       \
           QueueInst, BoxInst, EquipInst, AttribInst, PositionInst, OrderInst, IslandInst, ThroneInst, CombatInst, \
           MailInst, FriendInst, FansInst, ShareInst, PlayerInst)

// For each tribe: how many attacks it has won and lost, and then how many defences.
using IslandFights = std::map<int, std::array<int, 4>>;

IslandFights GetIslandFights() {
  IslandFights fights;
  for (const TribeInst* tribe : Ranking(TribeRankType::PK)) {
    fights[tribe->ID] = {tribe->IslandAttWinCount(), tribe->IslandAttLoseCount(), tribe->IslandDefWinCount(),
                         tribe->IslandDefLoseCount()};
  }
  return fights;
}

// Gives the tribes their saved numbers of victories and defeats.
void SetIslandFights(const IslandFights& fights) {
  for (const auto& [id, counts] : fights) {
    TribeInst* tribe = TribeInfo::GetInst(id);
    if (!tribe) continue;
    tribe->SetIslandAttWinCount(counts[0]);
    tribe->SetIslandAttLoseCount(counts[1]);
    tribe->SetIslandDefWinCount(counts[2]);
    tribe->SetIslandDefLoseCount(counts[3]);
  }
}

// The ids of all tribes that are saved: players, computer tribes and the bosses of activities, but not the copies for
// replays.
std::set<int> TribesToSave() {
  std::set<int> tribes{0};  // 0: records that belong to no tribe
  for (const TribeInst* tribe : Ranking(TribeRankType::PK)) tribes.insert(tribe->ID);
  for (const ActivityInst* activity : ActivityInfo::All()) tribes.insert(activity->TargetTribeInstID);
  return tribes;
}

// Whether a saved record is no longer needed, such as an old mail. Then it is left out when the world is loaded.
template <class Record>
bool IsExpired(const Record& record) {
  constexpr int DaysToKeep = 10;  // for mails, clients use the same number of days (see MailInfo::UpdateInst)
  const auto was_old_at_save = [](double date) { return date < SavedDates::TimeOfSave() - DaysToKeep; };
  if constexpr (std::is_same_v<Record, CombatInst>) {
    const bool has_report = HasReport(record);  // players can read a report of the battle
    return was_old_at_save(record.StartTimeOA) || (record.IsFinished && !has_report);
  } else if constexpr (std::is_same_v<Record, ShareInst> || std::is_same_v<Record, MailInst>) {
    return was_old_at_save(record.CreateTimeOA);
  } else if constexpr (std::is_same_v<Record, ActivityInst>) {
    const bool is_finished = record.MyState() == ActivityState::Finished;
    return is_finished && was_old_at_save(record.FinishTimeOA);
  } else {
    return false;  // all other records are kept
  }
}

// Whether the owners of a saved record, such as its tribe, and its row in the game's tables still exist.
template <class Record>
bool HasRowAndOwner(const Record& record) {
  const bool belongs_to_tribe = !std::is_same_v<Record, TribeInst> && record.TribeInstID != 0;
  if (belongs_to_tribe && !record.MyTribeInst()) return false;  // ReadRecords then drops the record
  // Records with a function MyData need their table row, except orders: those from tribes that the computer plays have
  // none.
  if constexpr (requires { record.MyData(); } && !std::is_same_v<Record, OrderInst>) {
    if (!record.MyData()) return false;
  }
  // Some kinds of records also need a building, a fan, an avatar or an activity.
  if constexpr (requires { record.BuildingInstID; }) return record.MyBuildingInst() != nullptr;
  if constexpr (std::is_same_v<Record, FansInst>) return record.FansTribeInst() != nullptr;
  if constexpr (requires { record.RoleInstID; }) return record.MyAvatarInst() != nullptr;
  // A record with an ActivityInstID is a participant of an activity, and needs a tribe.
  if constexpr (requires { record.ActivityInstID; }) return record.MyActivityInst() && record.MyTribeInst();
  return true;
}

// Writes all records of one kind that belong to the given tribes.
template <class Record>
void WriteRecords(QoBuffer& file, const std::set<int>& tribes) {
  std::vector<Record*> records = Record::Collection::All();
  std::erase_if(records, [&tribes](const Record* each) { return !tribes.contains(each->TribeInstID); });
  if constexpr (std::is_same_v<Record, PlayerInst>) std::ranges::stable_sort(records, {}, &PlayerInst::Rank);
  file.Write(Record::Collection::LastInstID(), static_cast<int>(records.size()));
  WriteTable<Record>(file, std::vector<const Record*>(records.begin(), records.end()));
}

// Adds a record from the saved world to its collection, for example a tribe to TribeInfo.
template <class Record>
void AddToCollection(Record& record) {
  const int saved_state = record.State;
  if constexpr (std::is_same_v<Record, MailInst>) {
    // Calls the function of the base class, because MailInfo::UpdateInst would remove mails that have become too old
    // since the world was saved.
    BaseInfo<Record>::UpdateInst(record);
  } else {
    // The collection of activities refuses finished ones. So each activity counts as started while it is added, and
    // then gets back its saved state.
    if constexpr (std::is_same_v<Record, ActivityInst>) record.State = ActivityState::Started;
    Record::Collection::UpdateInst(record);
  }
  record.State = saved_state;
}

// Reads all records of one kind, and drops those that have expired or lost their owner.
template <class Record>
bool ReadRecords(QoBuffer& file) {
  // If there is no data, the world was saved by an older version, which did not have this kind of record yet.
  const bool is_new_kind = file.GetAllDataSize() == 0;
  if (is_new_kind) return true;
  Record::Collection::SetLastInstID(file.ReadInt32());
  constexpr int SmallestSize = 5 * sizeof(int);  // each record has at least ID, ProtoID, TribeInstID, Type and State
  const int count = file.ReadInt32();
  if (count < 0 || count > file.GetUnreadSize() / SmallestSize) return false;
  std::vector<Record*> records;
  for (int i = 0; i < count; ++i) records.push_back(Create<Record>());
  if (!ReadTable<Record>(file, records)) return false;
  for (Record* record : records) {
    if (HasRowAndOwner(*record) && !IsExpired(*record)) AddToCollection(*record);
  }
  return true;
}

// When a saved world is loaded, players who were online at the time of the save count as offline since then.
void EndSession(TribeInst& tribe) {
  if (tribe.IsOnline) tribe.LastOfflineTimeOA = SavedDates::TimeOfSave();
  tribe.IsOnline = false;
}

// Whether a mission ended because its time was over, but has time left again because the computer's clock was set back.
bool IsValidAgain(const MissionInst& mission) {
  const bool has_expired = mission.MyStep() == MissionStep::Finished && mission.FinishCount < mission.TotalCount();
  return SavedDates::WasClockSetBack() && has_expired && mission.ExpireTimeOA > CommonManager::CurDateTimeOA();
}

// Computes what the saved world does not contain, and corrects what is no longer true, such as that a player is online.
void RestoreUnsavedState() {
  for (TribeInst* tribe : TribeInfo::All()) {
    if (!tribe->MasterAvatarInst()) tribe->MasterInstID = 0;
    EndSession(*tribe);
  }
  for (AvatarInst* avatar : AvatarInfo::All()) avatar->Convert1stTo2ndAttribs();  // adds their equipment's bonus
  for (ThroneInst* throne : ThroneInfo::All()) ThroneInfo::AddThroneInst(throne->ProtoID, *throne);
  // If the computer's clock was set back, missions that had expired may have time left again. Opens them again.
  for (MissionInst* mission : MissionInfo::All()) {
    if (IsValidAgain(*mission)) mission->CurStepValue = MissionStep::None;
  }
  // The lists of battles in which a tribe was attacked are not saved, so they are filled again.
  for (CombatInst* combat : CombatInfo::All()) {
    TribeInst* target = combat->IsFinished ? combat->TargetTribeInst() : nullptr;
    if (target) target->AddClientCombatInstList(*combat);
  }
}

// Reads everything that WriteWorld has written, in the same order. Returns false if something is invalid.
bool ReadAll(QoBuffer& file) {
  std::map<std::string, QoBuffer> records_by_kind;
  bool is_valid = SavedDates::Read(file) && ReadSaved(file, records_by_kind);
#define READ_KIND(records, Record) is_valid = is_valid && ReadRecords<Record>(records[#Record]);
  ALL_KINDS(READ_KIND, records_by_kind)  // READ_KIND(records_by_kind, TribeInst), and so on for each kind
  IslandFights fights;
  if (!is_valid || !ReadSaved(file, fights)) return false;
  SetIslandFights(fights);
  RestoreUnsavedState();  // computes what the file does not contain
  // Every valid world contains neighbours, which are tribes that the computer plays.
  const bool is_complete = PersistentState::ReadAll(file) && !Neighbours().empty();
  return is_complete;
}

}  // namespace

// Writes everything that is saved. ReadAll reads it in the same order.
void WriteWorld(QoBuffer& file) {
  SavedDates::Write(file);
  const std::set<int> tribes = TribesToSave();
  std::map<std::string, QoBuffer> records_by_kind;
#define WRITE_KIND(records, Record) WriteRecords<Record>(records[#Record], tribes);
  ALL_KINDS(WRITE_KIND, records_by_kind)  // WRITE_KIND(records_by_kind, TribeInst), and so on for each kind
  WriteSaved(file, records_by_kind);
  WriteSaved(file, GetIslandFights());  // how often each tribe has won and lost
  PersistentState::WriteAll(file);      // the variables of the type Persistent
}

// Updates a tribe of a saved world, because the tables and the rules may have changed since it was saved.
void AdaptToNewVersion(TribeInst& tribe) {
  TribeInfo::InitialTribeBuildings(tribe, tribe.Grade, /*auto_upgrade=*/false);
  // Very old versions of the game saved reports of the attacks on a tribe, but not the number of attacks. If no attacks
  // were counted, counts the reports now.
  const int counted_attacks = tribe.IslandDefWinCount() + tribe.IslandDefLoseCount();
  if (counted_attacks == 0) {
    for (const CombatInst* report : tribe.IslandCombatInstList) CountDefence(*report);
  }
  if (IsComputerTribe(tribe)) return;
  ExchangeRebirthStones(tribe);
  // After an update of the tables, the tribe may have enough experience for its next grade. Adding one point raises the
  // grade.
  const TribeGradeExpData* next_grade = tribe.NextGradeExpData();
  if (next_grade && tribe.Exp >= next_grade->NeedExp) tribe.DoAddExp(1);
  for (AvatarInst* avatar : tribe.AvatarInstList()) avatar->TryUpgradeByExp();
  for (BuildingInst* building : tribe.BuildingInstList()) building->ProduceCount = building->MyData()->ProduceCount;
  for (IslandInst* island : tribe.IslandInstList()) ChooseTribute(*island);
  OpenTasks(tribe);
  TakeWonThrones(tribe);  // older versions did not always give them
  UpdateUnusedEliteLevels(tribe);
  BeginNewMissions(tribe);
  BeginDaysAtMidnight(tribe);  // lets the missions of a player's first seven days begin at midnight
}

bool ReadWorld(QoBuffer& file) {
  if (!ReadAll(file)) {
    ClearWorld();
    return false;
  }
  for (TribeInst* tribe : Ranking(TribeRankType::PK)) AdaptToNewVersion(*tribe);
  return true;
}

void ClearWorld() {
  CommonManager::ClearAllInsts();
  FreeRecords();
  PersistentState::ResetAll();
  SavedDates::Reset();
}
