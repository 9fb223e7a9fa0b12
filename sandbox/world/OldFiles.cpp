#include "sandbox/world/OldFiles.h"

#include <algorithm>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

using QoNetwork::QoBuffer;

namespace {

// The structs of old files, each with its fields in their order. The kinds of records come first. A field without a
// type is a number of four bytes. The types are:
//
//   1 4 8 a number of that many bytes. 444 are three numbers of four bytes each
//   t     a text
//   Name  a struct from this list
//   [     a list of what follows
//   ?     one of what follows, or nothing
constexpr int KindCount = 21;
constexpr struct {
  std::string_view Name, Fields;
} Structs[] = {
    {"TribeInst",
     "ID ProtoID TribeInstID Type State AccountID ParentID MasterInstID Name:t GroupInstID CurFormationID IsOnline:1 "
     "Grade Exp VIP Diamond ReturnDiamonds TotalPuchaseDiamond Star Friendship PopGrade PopGradeRewardLogs:[4 Power "
     "HorseIDs:[4 WorkPoint FishPoint ChangeNameCount PurchaseGoodsMask TrigerBossRate CreateTimeOA:8 "
     "LastLoginTimeOA:8 LastOfflineTimeOA:8 LastGatherTimeOA:8 LastGetRankRewardTimeOA:8 NextUpdateLastRankTimeOA:8 "
     "LastCheckInTimeOA:8 LastFinishOrderTimeOA:8 LastFinishOrderTimeOA2:8 DiamondCardExpireTimeOA:8 "
     "LastGetDailyDiamondTimeOA:8 BuyDimiandCardTimeOA:8 LastFreeSmallBombTimeOA:8 LastFreeBigBombTimeOA:8 "
     "LastOnlineRewardTimeOA:8 LastCheckSNSTimeOA:8 LastCheckFriendsTimeOA:8 LastCheckFansTimeOA:8 LastPaymentTimeOA:8 "
     "LastFinishHelpMeTimeOA:8 LastLostFarmTimeOA:8 LastPKRankTimeOA:8 LastPKRankStartCDOA:8 LastUpdatePowerTimeOA:8 "
     "LastBuyPowerTimeOA:8 LastUpdateMarketTimeOA:8 LastBossTaskTimeOA:8 LastGetGiftTimeOA:8 LastSendGiftTimeOA:8 "
     "LastSendChatTime:8 TotalLoginDaysCount TotalCheckInCount CurCheckInCount OrderFinishCountToday "
     "OrderFinishCountTotal OrderFinishCountToday2 FeedCount FeedAdCount FreeBombCountToday OnlineRewardCount "
     "PaymentCount PaymentCountDaily FinishHelpMeCountToday FinishHelpMeCountTotal PKRankCountToday PKRankCountTotal "
     "BuyPowerCountToday TodayUpdateMarketCount BossTaskCountToday GetGiftCountDaily SendGiftCountDaily CurRank "
     "LastRank HighestRank HasBeenAttacked:1 LastFinishedNewbieMissionID"},
    {"BuildingInst",
     "ID ProtoID TribeInstID Type State Position LocalPosition Grade Style RoleID ProductID ExtQueueNum IsUpgrading:1 "
     "CreateTimeOA:8 StartWorkTimeOA:8 StartUpgradeTimeOA:8 BindFighterInstID BindFighterDelayTime WarriorID "
     "WarriorDelayTime WarriorSpawnInterval WarriorLiveCount ProduceCount Makeups:[4 LastUpdateMarketTimeOA:8 "
     "TodayUpdateMarketCount"},
    {"AvatarInst",
     "ID ProtoID TribeInstID Type State Name:t Age Grade Exp AttType Stars Friendship HorseInstID HouseInstID "
     "CurBuildingInstID CreateTimeOA:8 StartWorkTimeOA:8 IsUpgrading:1 StartUpgradeTimeOA:8 IsEvoluting:1 "
     "StartEvoTimeOA:8 GrowthExpAttrib0 Point ProducedCount PointGrowthAttribs:4444 AttribGrowthExps:4444 "
     "AttribGrowthPoint:4444 MySkillIDs:[4 CurSkillIDs:[4 SkillGrades:[4 Power LastUpdatePowerTimeOA:8 ProductIDs:[4 "
     "Level"},
    {"TaskInst",
     "ID ProtoID TribeInstID Type State FinishStars FinishTimeOA:8 BindTribeInstID BindTribeTimeOA:8 CurEnermyTribeID "
     "LastUpdateTimeOA:8 LastStartTimeOA:8 ResetCountToday CurRootSpot TotalFinishCount FinishCountToday Point Grade "
     "TribeID LastResetTimeOA:8 ResourceRates:444"},
    {"ActivityInst",
     "ID ProtoID TribeInstID Type State StartTimeOA:8 ExpireTimeOA:8 FinishTimeOA:8 TargetScore TotalScore TargetGrade "
     "PlayerWin:1 TargetTribeInstID TargetTaskID TotalCount CurProgress FinishDataList:[SyncData EndOfWait:8"},
    {"MissionInst",
     "ID ProtoID TribeInstID Type State ParentInstID CurStepValue FinishCount CurStar LastUpdateTimeOA:8 TargetID "
     "TotalCountProto CreateTimeOA:8 ExpireTimeOA:8 ResourceID1 ResourceID2 ResourceID3 ResourceID4 ResourceID5 "
     "ResourceNum1 ResourceNum2 ResourceNum3 ResourceNum4 ResourceNum5"},
    {"StorageInst", "ID ProtoID TribeInstID Type State BuildingInstID Count Rate InSlot:1 IsProducing:1"},
    {"QueueInst", "ID ProtoID TribeInstID Type State BuildingInstID Count IsProducing:1"},
    {"BoxInst",
     "ID ProtoID TribeInstID Type State BindTargetTypeValue BindTargetID Position DialogID ProductIDs:[4 "
     "ProductNums:[4 MoneyID Discount BindInstID CreateTimeOA:8 LifeTime FinishTribeInstID Achieved:1 MyIndex"},
    {"EquipInst", "ID ProtoID TribeInstID Type State Grade RoleInstID"},
    {"AttribInst", "ID ProtoID TribeInstID Type State RoleInstID AttValue"},
    {"PositionInst", "ID ProtoID TribeInstID Type State GroupID AvatarInstID Position"},
    {"OrderInst",
     "ID ProtoID TribeInstID Type State CreateTimeOA:8 RejectTimeOA:8 ProductIDs:[4 ProductNums:[4 RewardIDs:?[4 "
     "RewardNums:?[4 OrderFromID Achieved:1 OrderFromName:t OrderFromSex Info:t"},
    {"IslandInst",
     "ID ProtoID TribeInstID Type State TargetID Grade Position CombatCount CreateTime0A:8 ProductIDs:[4 "
     "ProductNums:[4 ProductID LastGatherTimeOA:8 LastUpdateTimeOA:8 TribeName:t TribeGrade MasterSex"},
    {"ThroneInst", "ID ProtoID TribeInstID Type State Grade LastUpdateTimeOA:8 LastGatherTimeOA:8"},
    {"CombatInst",
     "ID ProtoID TribeInstID Type State TargetTribeInstID StartTimeOA:8 TotalTime AttackWin:1 FinishStars "
     "CombatTypeValue Rewarded:1 AttackRewardIDs:[4 AttackRewardNums:[4 TargetRewardIDs:[4 TargetRewardNums:[4 BindID "
     "MyTribeName:t TargetTribeName:t DefenceDiamonds LastCheckTimeOA:8 IsFake:1 IsFinished:1"},
    {"MailInst",
     "ID ProtoID TribeInstID Type State FromTribeInstID FromName:t Title:t Content:t CreateTimeOA:8 ObjTypeValue ObjID "
     "RewardIDs:[4 RewardNums:[4"},
    {"FriendInst", "ID ProtoID TribeInstID Type State CreateTimeOA:8 TheName:t TheGrade LastSendGiftTimeOA:8"},
    {"FansInst",
     "ID ProtoID TribeInstID Type State CreateTimeOA:8 LastSendGiftTimeOA:8 LastGetGiftTimeOA:8 TheName:t TheGrade"},
    {"ShareInst",
     "ID ProtoID TribeInstID Type State TaskInstID FinishTribeInstID Grade LifeTime ToWorld:1 TribeName:t ShareCount "
     "CreateTimeOA:8 FinishTimeOA:8 ProductIDs:[4 ProductNums:[4"},
    {"PlayerInst",
     "ID ProtoID TribeInstID Type State ActivityInstID Score Rank IsLive:1 PlayerWin:1 RespawnCount PlayCount "
     "CreateTimeOA:8 LastDeathTimeOA:8 LastLeaveTimeOA:8"},
    {"SyncData", "TribeInstID Name:t"},
    {"Account", "ID PasswordHash:t Device:t"},
    {"Customer", "CardsUsed:[t AdFreeUntilOA:8 AdsLeft OfferAdsLeft DayOfAdsOA:8"},
    {"BossRounds", "Running Last"},
};

// The Copy functions copy data from an old file, and convert it if its format has changed. They return false if the
// data is invalid.

bool CopyBytes(QoBuffer& from, QoBuffer& to, std::int64_t size) {
  if (size < 0 || size > from.GetUnreadSize()) return false;
  to.WriteData(from.GetData().subspan(static_cast<std::size_t>(from.GetReadOffset()), static_cast<std::size_t>(size)));
  return from.MoveReadOffset(static_cast<int>(size));
}

bool Copy(QoBuffer& from, QoBuffer& to, std::string_view type);
bool CopyRows(QoBuffer& from, QoBuffer& to, std::string_view fields, int count);

bool CopyItems(QoBuffer& from, QoBuffer& to, std::string_view type, int count) {
  if (count > from.GetUnreadSize()) return false;  // each item has at least one byte
  for (int i = 0; i < count; ++i) {
    if (!Copy(from, to, type)) return false;
  }
  return true;
}

// Copies a value from the old format to the new one. Its type is the name of a struct, or consists of these characters:
// a digit for a number of that many bytes, "t" for a text, "[" for a list of what follows, and "?" for something that
// may be missing. So "[4" is a list of numbers.
bool Copy(QoBuffer& from, QoBuffer& to, std::string_view type) {
  while (!type.empty()) {
    const auto* found = std::ranges::find(Structs, type, [](const auto& each) { return each.Name; });
    if (found != std::end(Structs)) return CopyRows(from, to, found->Fields, 1);
    const char first = type.front();
    type.remove_prefix(1);
    if (first == '[') {
      const int count = from.ReadInt32();
      to.Write(count);
      return CopyItems(from, to, type, count);
    }
    if (first == '?') {
      const int count = from.ReadInt8();  // 0 or 1
      const bool has_value = count > 0;
      to.Write(has_value);
      return CopyItems(from, to, type, count);
    }
    const std::int64_t letters = from.ReadUInt32ByPos(from.GetReadOffset());  // the length, if it is a text
    const std::int64_t size = first == 't' ? 4 + 2 * letters : first - '0';
    if (!CopyBytes(from, to, size)) return false;
  }
  return true;
}

struct Column {
  std::string Name, Type;
  QoBuffer Values;  // in all structs
};

// Creates the columns for a list of fields. For example, "ID Name:t" means a number of four bytes and a text.
std::vector<Column> ColumnsFor(std::string_view fields) {
  std::vector<Column> columns;
  std::istringstream words{std::string(fields)};
  for (std::string word; words >> word;) {
    const std::size_t colon = word.find(':');
    const std::string type = colon == word.npos ? "4" : word.substr(colon + 1);
    columns.push_back({word.substr(0, colon), type, {}});
  }
  return columns;
}

// Copies structs. In the old format they are written one after the other, each with its size in bytes. In the new
// format they are a table: for each field its name, then its values in all structs.
bool CopyRows(QoBuffer& from, QoBuffer& to, std::string_view fields, int count) {
  std::vector<Column> columns = ColumnsFor(fields);
  for (int i = 0; i < count; ++i) {
    const int begin = from.GetReadOffset(), end = begin + from.ReadInt32();
    for (Column& column : columns) {
      const bool has_field = from.GetReadOffset() < end;  // the last fields may be newer than the file
      if (has_field && !Copy(from, column.Values, column.Type)) return false;
    }
    if (from.GetReadOffset() != end) return false;
  }
  std::erase_if(columns, [](const Column& column) { return column.Values.GetAllDataSize() == 0; });
  to.Write(static_cast<int>(columns.size()));
  for (const Column& column : columns) {
    to.Write(column.Name, column.Values.GetAllDataSize());
    to.WriteData(column.Values.GetData());
  }
  return true;
}

// Copies structs that are already a table (see CopyRows).
bool CopyTable(QoBuffer& from, QoBuffer& to) {
  const int fields = from.ReadInt32();
  to.Write(fields);
  for (int field = 0; field < fields; ++field) {
    const auto [name, size] = from.Read<std::string, int>();
    to.Write(name, size);
    if (name.empty() || !CopyBytes(from, to, size)) return false;
  }
  return true;
}

// Copies the value of a Persistent variable. Only the three values with structs have a new format.
bool CopyValue(QoBuffer& from, QoBuffer& to, std::string_view name, int size) {
  if (name == "Accounts") return Copy(from, to, "[tAccount");
  if (name == "Customers") return Copy(from, to, "[4Customer");
  return name == "BossRounds" ? Copy(from, to, name) : CopyBytes(from, to, size);
}

}  // namespace

// Converts a world of version 1 to version 2 by adding the names of all fields, and then to the current version.
std::optional<QoBuffer> ConvertFromVersion1(QoBuffer& world) {
  QoBuffer converted;
  if (!Copy(world, converted, "8")) return std::nullopt;  // the time of saving
  constexpr int NoSetbacks = 0;                           // version 1 did not save when the clock was set back
  converted.Write(NoSetbacks);
  for (int kind = 0; kind < KindCount; ++kind) {
    const auto [last_id, count] = world.Read<int, int>();
    converted.Write(last_id, count);
    if (!CopyRows(world, converted, Structs[kind].Fields, count)) return std::nullopt;
  }
  // A list with five numbers for each tribe: its id, and its victories and defeats in battles for islands and homes.
  if (!Copy(world, converted, "[44444")) return std::nullopt;
  const int variables = world.ReadInt32();
  converted.Write(variables);
  for (int i = 0; i < variables; ++i) {
    const auto [name, size] = world.Read<std::string, int>();
    QoBuffer value;
    if (name.empty() || !CopyValue(world, value, name, size)) return std::nullopt;
    converted.Write(name, value.GetAllDataSize());
    converted.WriteData(value.GetData());
  }
  return ConvertFromVersion2(converted);
}

// Converts a world of version 2 to the current version by adding the names of the kinds of records.
std::optional<QoBuffer> ConvertFromVersion2(QoBuffer& world) {
  QoBuffer converted;
  if (!Copy(world, converted, "8")) return std::nullopt;  // the time of saving
  const int setbacks = world.ReadInt32();                 // the number of setbacks of the clock; their details follow
  converted.Write(setbacks);
  for (int i = 0; i < setbacks; ++i) {
    if (!CopyTable(world, converted)) return std::nullopt;
  }
  converted.Write(KindCount);
  for (int kind = 0; kind < KindCount; ++kind) {
    QoBuffer records;
    const bool has_numbers = Copy(world, records, "44");  // the last id and the number of records
    if (!has_numbers || !CopyTable(world, records)) return std::nullopt;
    converted.Write(Structs[kind].Name, records.GetAllDataSize());
    converted.WriteData(records.GetData());
  }
  if (!CopyBytes(world, converted, world.GetUnreadSize())) return std::nullopt;  // the rest has the same format
  return converted;
}
