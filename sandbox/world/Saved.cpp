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
#include "sandbox/world/Kept.h"
#include "sandbox/world/Replays.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"

using QoNetwork::QoBuffer;

// The fields of the records. What the wire carries is not enough, as servers know more: hence lists of their own.
#define KEEP(Record, ...)                                                                   \
  template <class Asking, class Visitor>                                                    \
  constexpr void VisitFields(const Record*, std::type_identity<Asking>, Visitor&& visit) {  \
    FOR_EACH(MEMBER_LIST_VISIT, Record, ID, ProtoID, TribeInstID, Type, State, __VA_ARGS__) \
  }
// Of those that last, the ones until which something holds.
#define KEEP_DEADLINE(Record, field)                                                          \
  template <class Asking, class Visitor>                                                      \
  constexpr void VisitDeadlines(const Record*, std::type_identity<Asking>, Visitor&& visit) { \
    MEMBER_LIST_VISIT(Record, field)                                                          \
  }
// Those that end with the program. A test finds a field that stands in neither list.
#define FORGET(Record, ...) FOR_EACH(FORGET_FIELD, Record, __VA_ARGS__)
#define FORGET_FIELD(Record, field) static_assert(&Record::field != nullptr);

KEEP(TribeInst, AccountID, ParentID, MasterInstID, Name, GroupInstID, CurFormationID, IsOnline, Grade, Exp, VIP,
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
     HasBeenAttacked, LastFinishedNewbieMissionID)
KEEP_DEADLINE(TribeInst, DiamondCardExpireTimeOA)
FORGET(TribeInst, TotalDatas, LastGetDataTime, UnderAttackStartTimeOA, UnderAttackByTribeInstID, RemindAvatarCount,
       RemindDefenseCount, RemindLostCombatCount, LastPKTribeInstIDs, IslandCombatInstList, PKCombatInstList,
       InfomationList, ShareInstList)
KEEP(BuildingInst, Position, LocalPosition, Grade, Style, RoleID, ProductID, ExtQueueNum, IsUpgrading, CreateTimeOA,
     StartWorkTimeOA, StartUpgradeTimeOA, BindFighterInstID, BindFighterDelayTime, WarriorID, WarriorDelayTime,
     WarriorSpawnInterval, WarriorLiveCount, ProduceCount, Makeups, LastUpdateMarketTimeOA, TodayUpdateMarketCount)
KEEP(AvatarInst, Name, Age, Grade, Exp, AttType, Stars, Friendship, HorseInstID, HouseInstID, CurBuildingInstID,
     CreateTimeOA, StartWorkTimeOA, IsUpgrading, StartUpgradeTimeOA, IsEvoluting, StartEvoTimeOA, GrowthExpAttrib0,
     Point, ProducedCount, PointGrowthAttribs, AttribGrowthExps, AttribGrowthPoint, MySkillIDs, CurSkillIDs,
     SkillGrades, Power, LastUpdatePowerTimeOA, ProductIDs, Level)
FORGET(AvatarInst, Count)
KEEP(TaskInst, FinishStars, FinishTimeOA, BindTribeInstID, BindTribeTimeOA, CurEnermyTribeID, LastUpdateTimeOA,
     LastStartTimeOA, ResetCountToday, CurRootSpot, TotalFinishCount, FinishCountToday, Point, Grade, TribeID,
     LastResetTimeOA, ResourceRates)
KEEP(ActivityInst, StartTimeOA, ExpireTimeOA, FinishTimeOA, TargetScore, TotalScore, TargetGrade, PlayerWin,
     TargetTribeInstID, TargetTaskID, TotalCount, CurProgress, FinishDataList, EndOfWait)
KEEP_DEADLINE(ActivityInst, ExpireTimeOA)
FORGET(ActivityInst, FinishTribeInstIDs, CurPlayerInstID, RankDataList, WaitToSyncActions)
KEEP(MissionInst, ParentInstID, CurStepValue, FinishCount, CurStar, LastUpdateTimeOA, TargetID, TotalCountProto,
     CreateTimeOA, ExpireTimeOA, ResourceID1, ResourceID2, ResourceID3, ResourceID4, ResourceID5, ResourceNum1,
     ResourceNum2, ResourceNum3, ResourceNum4, ResourceNum5)
KEEP_DEADLINE(MissionInst, ExpireTimeOA)
KEEP(StorageInst, BuildingInstID, Count, Rate, InSlot, IsProducing)
FORGET(StorageInst, UntoldGain, Drift, HasLocalChange)
KEEP(QueueInst, BuildingInstID, Count, IsProducing)
KEEP(BoxInst, BindTargetTypeValue, BindTargetID, Position, DialogID, ProductIDs, ProductNums, MoneyID, Discount,
     BindInstID, CreateTimeOA, LifeTime, FinishTribeInstID, Achieved, MyIndex)
KEEP(EquipInst, Grade, RoleInstID)
KEEP(AttribInst, RoleInstID, AttValue)
KEEP(PositionInst, GroupID, AvatarInstID, Position)
KEEP(OrderInst, CreateTimeOA, RejectTimeOA, ProductIDs, ProductNums, RewardIDs, RewardNums, OrderFromID, Achieved,
     OrderFromName, OrderFromSex, Info)
KEEP(IslandInst, TargetID, Grade, Position, CombatCount, CreateTime0A, ProductIDs, ProductNums, ProductID,
     LastGatherTimeOA, LastUpdateTimeOA, TribeName, TribeGrade, MasterSex)
KEEP(ThroneInst, Grade, LastUpdateTimeOA, LastGatherTimeOA)
KEEP(CombatInst, TargetTribeInstID, StartTimeOA, TotalTime, AttackWin, FinishStars, CombatTypeValue, Rewarded,
     AttackRewardIDs, AttackRewardNums, TargetRewardIDs, TargetRewardNums, BindID, MyTribeName, TargetTribeName,
     DefenceDiamonds, LastCheckTimeOA, IsFake, IsFinished)
KEEP(MailInst, FromTribeInstID, FromName, Title, Content, CreateTimeOA, ObjTypeValue, ObjID, RewardIDs, RewardNums)
KEEP(FriendInst, CreateTimeOA, TheName, TheGrade, LastSendGiftTimeOA)
KEEP(FansInst, CreateTimeOA, LastSendGiftTimeOA, LastGetGiftTimeOA, TheName, TheGrade)
KEEP(ShareInst, TaskInstID, FinishTribeInstID, Grade, LifeTime, ToWorld, TribeName, ShareCount, CreateTimeOA,
     FinishTimeOA, ProductIDs, ProductNums)
KEEP(PlayerInst, ActivityInstID, Score, Rank, RewardIDs, RewardNums, IsLive, PlayerWin, RespawnCount, PlayCount,
     CreateTimeOA, LastDeathTimeOA, LastLeaveTimeOA)

template <class Asking, class Visitor>
constexpr void VisitFields(const ActivityInst::SyncData*, std::type_identity<Asking>, Visitor&& visit) {
  FOR_EACH(MEMBER_LIST_VISIT, ActivityInst::SyncData, TribeInstID, Name)
}

namespace {

// Every record comes after those that it belongs to.
#define ALL_KINDS(Do, kinds)                                                                                       \
  FOR_EACH(Do, kinds, TribeInst, BuildingInst, AvatarInst, TaskInst, ActivityInst, MissionInst, StorageInst,       \
           QueueInst, BoxInst, EquipInst, AttribInst, PositionInst, OrderInst, IslandInst, ThroneInst, CombatInst, \
           MailInst, FriendInst, FansInst, ShareInst, PlayerInst)

// By tribe: its victories and defeats on islands, which it tells only when it is asked.
using IslandFights = std::map<int, std::array<int, 4>>;

IslandFights CountIslandFights() {
  IslandFights fights;
  for (const TribeInst* tribe : Ranking(TribeRankType::PK)) {
    fights[tribe->ID] = {tribe->IslandAttWinCount(), tribe->IslandAttLoseCount(), tribe->IslandDefWinCount(),
                         tribe->IslandDefLoseCount()};
  }
  return fights;
}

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

// Those that somebody plays or meets: neither the copies that replays show, nor the bosses of activities that are over.
std::set<int> LivingTribes() {
  std::set<int> living{0};  // what belongs to nobody
  for (const TribeInst* tribe : Ranking(TribeRankType::PK)) living.insert(tribe->ID);
  for (const ActivityInst* activity : ActivityInfo::All()) living.insert(activity->TargetTribeInstID);
  return living;
}

// As long as clients show a mail. Only some fights can be looked at again.
template <class Record>
bool IsForgotten(const Record& record) {
  const auto is_old = [](double date) { return date < KeptDates::LastSure() - 10; };
  if constexpr (std::is_same_v<Record, CombatInst>) {
    return is_old(record.StartTimeOA) || (record.IsFinished && !IsReported(record));
  } else if constexpr (std::is_same_v<Record, ShareInst> || std::is_same_v<Record, MailInst>) {
    return is_old(record.CreateTimeOA);
  } else if constexpr (std::is_same_v<Record, ActivityInst>) {
    return record.MyState() == ActivityState::Finished && is_old(record.FinishTimeOA);
  }
  return false;
}

// Its row and its owner are there.
template <class Record>
bool HasPlace(const Record& record) {
  if (record.TribeInstID != 0 && !std::is_same_v<Record, TribeInst> && !record.MyTribeInst()) return false;
  if constexpr (requires { record.MyData(); } && !std::is_same_v<Record, OrderInst>) {
    if (!record.MyData()) return false;
  }
  if constexpr (requires { record.BuildingInstID; }) return record.MyBuildingInst();
  if constexpr (std::is_same_v<Record, FansInst>) return record.FansTribeInst();
  if constexpr (requires { record.RoleInstID; }) return record.MyAvatarInst();
  if constexpr (requires { record.ActivityInstID; }) return record.MyActivityInst() && record.MyTribeInst();
  return true;
}

template <class Record>
void WriteRecords(QoBuffer& file, const std::set<int>& living) {
  std::vector<Record*> records = Record::Collection::All();
  std::erase_if(records, [&living](const Record* each) { return !living.contains(each->TribeInstID); });
  if constexpr (std::is_same_v<Record, PlayerInst>) std::ranges::stable_sort(records, {}, &PlayerInst::Rank);
  file.Write(Record::Collection::LastInstID(), static_cast<int>(records.size()));
  WriteTable<Record>(file, std::vector<const Record*>(records.begin(), records.end()));
}

template <class Record>
bool ReadRecords(QoBuffer& file) {
  if (file.GetAllDataSize() == 0) return true;  // a kind that is new
  Record::Collection::SetLastInstID(file.ReadInt32());
  constexpr int SmallestSize = 5 * sizeof(int);  // as each has these of a BaseInst
  const int count = file.ReadInt32();
  if (count < 0 || count > file.GetUnreadSize() / SmallestSize) return false;
  std::vector<Record*> records(static_cast<std::size_t>(count));
  std::ranges::generate(records, Create<Record>);
  if (!ReadTable<Record>(file, records)) return false;
  for (Record* record : records) {
    if (!HasPlace(*record) || IsForgotten(*record)) continue;
    const int state = record->State;
    if (std::is_same_v<Record, ActivityInst>)
      record->State = ActivityState::Started;  // their collection takes no other
    std::is_same_v<Record, MailInst> ? BaseInfo<Record>::UpdateInst(*record) : Record::Collection::UpdateInst(*record);
    record->State = state;
  }
  return true;
}

// The lists that no field holds, and the players who were there when the file was written.
void Connect() {
  for (TribeInst* tribe : TribeInfo::All()) {
    if (!tribe->MasterAvatarInst()) tribe->MasterInstID = 0;
    if (std::exchange(tribe->IsOnline, false)) tribe->LastOfflineTimeOA = KeptDates::LastSure();
  }
  for (AvatarInst* avatar : AvatarInfo::All()) avatar->Convert1stTo2ndAttribs();  // with its equipment
  for (ThroneInst* throne : ThroneInfo::All()) ThroneInfo::AddThroneInst(throne->ProtoID, *throne);
  for (MissionInst* mission : MissionInfo::All()) {
    const bool has_run_out = mission->MyStep() == MissionStep::Finished && mission->FinishCount < mission->TotalCount();
    if (KeptDates::WereAhead() && has_run_out && mission->ExpireTimeOA > CommonManager::CurDateTimeOA())
      mission->CurStepValue = 0;
  }
  for (CombatInst* combat : CombatInfo::All()) {
    if (TribeInst* target = combat->IsFinished ? combat->TargetTribeInst() : nullptr)
      target->AddClientCombatInstList(*combat);
  }
}

bool ReadAll(QoBuffer& file) {
  std::map<std::string, QoBuffer> kinds;
  bool fits = KeptDates::Read(file) && ReadKept(file, kinds);
#define READ_KIND(kinds, Record) fits = fits && ReadRecords<Record>(kinds[#Record]);
  ALL_KINDS(READ_KIND, kinds)
  IslandFights fights;
  if (!fits || !ReadKept(file, fights)) return false;
  SetIslandFights(fights);
  Connect();
  return KeptState::ReadAll(file) && !Neighbours().empty();
}

}  // namespace

void WriteWorld(QoBuffer& file) {
  KeptDates::Write(file);
  const std::set<int> living = LivingTribes();
  std::map<std::string, QoBuffer> kinds;
#define WRITE_KIND(kinds, Record) WriteRecords<Record>(kinds[#Record], living);
  ALL_KINDS(WRITE_KIND, kinds)
  WriteKept(file, kinds);
  WriteKept(file, CountIslandFights());
  KeptState::WriteAll(file);
}

bool ReadWorld(QoBuffer& file) {
  if (!ReadAll(file)) {
    ForgetWorld();
    return false;
  }
  for (TribeInst* tribe : Ranking(TribeRankType::PK)) {
    TribeInfo::InitialTribeBuildings(*tribe, tribe->Grade, false);
    if (tribe->IslandDefWinCount() + tribe->IslandDefLoseCount() == 0) {  // older worlds have only the reports
      for (const CombatInst* each : tribe->IslandCombatInstList) CountDefence(*each);
    }
    if (IsMadeUp(*tribe)) continue;
    BuyBackStones(*tribe);
    // A grade may ask for less by now than he has, and comes with the next point. His warriors may be allowed more.
    if (const TribeGradeExpData* next = tribe->NextGradeExpData(); next && tribe->Exp >= next->NeedExp)
      tribe->DoAddExp(1);
    for (AvatarInst* each : tribe->AvatarInstList()) each->TryUpgradeByExp();
    for (BuildingInst* building : tribe->BuildingInstList()) building->ProduceCount = building->MyData()->ProduceCount;
    for (IslandInst* island : tribe->IslandInstList()) ChooseTribute(*island);
    OpenTasks(*tribe);
    TakeThronesThatAreWon(*tribe);
    ChangeUnusedRoads(*tribe);
    BeginNewMissions(*tribe);
    BeginDaysAtMidnight(*tribe);
  }
  return true;
}

void ForgetWorld() {
  CommonManager::ClearAllInsts();  // some hold each other
  FreeRecords();
  KeptState::ForgetAll();
  KeptDates::Forget();
}
