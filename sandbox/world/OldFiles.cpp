#include "sandbox/world/OldFiles.h"

#include <algorithm>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

using QoNetwork::QoBuffer;

namespace {

// The structs in worlds of version 1, with their fields in the order of the file. Fields without a type are numbers of
// four bytes. A type consists of one or more of these signs:
//
//   1 4 8    a number of that many bytes, so "444" means three numbers of four bytes
//   t        a text
//   [        a list of what follows: "[4" is a list of numbers
//   ?        a value that may be missing, of the type that follows
//   Account  a struct from this table, here the struct Account
constexpr int KindCount = 21;  // the first structs are the kinds of records, in the order of versions 1 and 2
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

// The Copy functions read values from an old save file, `from`, and append them to the converted file, `to`. They
// return false if the data is invalid.

bool CopyBytes(QoBuffer& from, QoBuffer& to, std::int64_t size) {
  if (size < 0 || size > from.GetUnreadSize()) return false;
  to.WriteData(from.GetData().subspan(static_cast<std::size_t>(from.GetReadOffset()), static_cast<std::size_t>(size)));
  return from.MoveReadOffset(static_cast<int>(size));
}

bool Copy(QoBuffer& from, QoBuffer& to, std::string_view type);
bool CopyRows(QoBuffer& from, QoBuffer& to, std::string_view fields, int count);

// Copies several values of the same type.
bool CopyItems(QoBuffer& from, QoBuffer& to, std::string_view type, int count) {
  if (count > from.GetUnreadSize()) return false;  // each item has at least one byte
  for (int i = 0; i < count; ++i) {
    if (!Copy(from, to, type)) return false;
  }
  return true;
}

// Copies the values that `type` describes (see Structs). For example, "44" copies two numbers of four bytes.
bool Copy(QoBuffer& from, QoBuffer& to, std::string_view type) {
  while (!type.empty()) {
    const auto* found = std::ranges::find(Structs, type, [](const auto& each) { return each.Name; });
    if (found != std::end(Structs)) return CopyRows(from, to, found->Fields, /*count=*/1);
    const char first = type.front();  // describes the next value
    type.remove_prefix(1);
    if (first == '[') {
      const int count = from.ReadInt32();
      to.Write(count);
      return CopyItems(from, to, type, count);
    }
    if (first == '?') {
      const int count = from.ReadInt8();  // 1 if there is a value, otherwise 0
      const bool has_value = count > 0;
      to.Write(has_value);
      return CopyItems(from, to, type, count);
    }
    // A text begins with its length, counted in units of two bytes. For a number, `first` says how many bytes it has.
    const bool is_text = first == 't';
    const std::int64_t text_length = from.ReadUInt32ByPos(from.GetReadOffset());
    const std::int64_t size = is_text ? 4 + 2 * text_length : first - '0';
    if (!CopyBytes(from, to, size)) return false;
  }
  return true;
}

// The values that one field has in a list of structs.
struct Column {
  std::string Name, Type;
  QoBuffer Values;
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

// Version 1 of the file format saved structs row by row. Converts the rows to columns, one for each field.
bool CopyRows(QoBuffer& from, QoBuffer& to, std::string_view fields, int count) {
  std::vector<Column> columns = ColumnsFor(fields);
  for (int i = 0; i < count; ++i) {
    const int begin = from.GetReadOffset();
    const int row_size = from.ReadInt32();  // in bytes, including the four bytes of this number
    const int end = begin + row_size;
    for (Column& column : columns) {
      // Fields that were added to the game later are missing in all rows of an older file.
      const bool has_field = from.GetReadOffset() < end;
      if (has_field && !Copy(from, column.Values, column.Type)) return false;
    }
    if (from.GetReadOffset() != end) return false;
  }
  // Leaves out fields without values. They get their defaults when the table is read.
  std::erase_if(columns, [](const Column& column) { return column.Values.GetAllDataSize() == 0; });
  to.Write(static_cast<int>(columns.size()));
  for (const Column& column : columns) {
    to.Write(column.Name, column.Values.GetAllDataSize());
    to.WriteData(column.Values.GetData());
  }
  return true;
}

// Copies a table from a file of version 2. The game can still read such tables.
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

// Copies the saved value of a Persistent variable, and converts the structs in it (see CopyRows).
bool CopyValue(QoBuffer& from, QoBuffer& to, std::string_view name, int size) {
  // "[tAccount" is a list ("["). Each item is a player's name, which is a text ("t"), and his Account.
  if (name == "Accounts") return Copy(from, to, "[tAccount");
  // "[4Customer" is a list ("["). Each item is a tribe's id, which is a number of four bytes ("4"), and its Customer.
  if (name == "Customers") return Copy(from, to, "[4Customer");
  if (name == "BossRounds") return Copy(from, to, /*type=*/name);  // a struct BossRounds
  return CopyBytes(from, to, size);
}

}  // namespace

// Converts a world of version 1 to version 2 by adding the names of all fields, and then to the current version.
std::optional<QoBuffer> ConvertFromVersion1(QoBuffer& world) {
  QoBuffer converted;
  if (!Copy(world, converted, "8")) return std::nullopt;  // eight bytes: the time when the world was saved
  // Adds an empty list of setbacks of the computer's clock, because files of version 1 lack this list.
  constexpr int NoSetbacks = 0;
  converted.Write(NoSetbacks);
  for (int kind = 0; kind < KindCount; ++kind) {
    const auto [last_id, count] = world.Read<int, int>();
    converted.Write(last_id, count);
    if (!CopyRows(world, converted, Structs[kind].Fields, count)) return std::nullopt;
  }
  // A list ("[") has five numbers of four bytes ("4") for each tribe: its id, attacks won and lost, and defences won
  // and lost.
  if (!Copy(world, converted, "[44444")) return std::nullopt;
  const int variables = world.ReadInt32();  // the number of Persistent variables, which follow with their names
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

// Converts a world of version 2 to the current version by adding the names of the kinds of records, such as
// "TribeInst".
std::optional<QoBuffer> ConvertFromVersion2(QoBuffer& world) {
  QoBuffer converted;
  if (!Copy(world, converted, "8")) return std::nullopt;  // eight bytes: the time when the world was saved
  // Copies the list of setbacks of the computer's clock (see SavedDates). Each setback is stored as a table.
  const int setbacks = world.ReadInt32();
  converted.Write(setbacks);
  for (int i = 0; i < setbacks; ++i) {
    if (!CopyTable(world, converted)) return std::nullopt;
  }
  converted.Write(KindCount);
  for (int kind = 0; kind < KindCount; ++kind) {
    QoBuffer records;
    // Copies two numbers of four bytes: the counter for the ids of new records, and the number of records.
    const bool has_numbers = Copy(world, records, "44");
    if (!has_numbers || !CopyTable(world, records)) return std::nullopt;
    converted.Write(Structs[kind].Name, records.GetAllDataSize());
    converted.WriteData(records.GetData());
  }
  // The rest of the file is copied unchanged, because the current version can still read it.
  if (!CopyBytes(world, converted, world.GetUnreadSize())) return std::nullopt;
  return converted;
}
