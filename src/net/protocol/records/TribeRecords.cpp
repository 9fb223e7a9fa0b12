/*
 * Defines the packet layout of a tribe and of its orders and positions. A tribe travels in one of
 * three forms: the record with its children and, if a flag is set, all remaining data; a bare
 * record with empty child lists; and a short summary. Reader and writer share the templates, so
 * the order of calls is the format. Reading also updates client state along the way: it recognizes
 * the player's own tribe, fills the collections, drops avatars that no longer exist and raises
 * events.
 */
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/missions/TemplateInst.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "net/protocol/records/RecordWire.h"
#include "net/protocol/records/TribeSummary.h"
#include "platform/base/Log.h"

namespace {

// The first tribe that the server sends is the player's own.
void RecognizeTribeOfPlayer(const TribeInst& tribe) {
  // An id of 0 means that no tribe has been recognized yet. If tribe 12 without a parent arrives
  // then, the id becomes 12, and the next line stores its account in the same call. A later tribe
  // 30 changes neither value.
  if (AccountInfo::TribeInstID == 0 && tribe.ParentID == 0) AccountInfo::TribeInstID = tribe.ID;
  if (AccountInfo::TribeInstID == tribe.ID) AccountInfo::AccountID = tribe.AccountID;
}

// Shared by the full record and WriteBareTribe, so a field added here appears in both. The summary
// has its own, shorter list.
template <class Wire>
void ReadOrWriteOwnFields(Wire& wire, TribeInst& tribe) {
  ReadOrWriteCommonFields(wire, tribe);
  wire.Fields(tribe.AccountID, tribe.ParentID, tribe.MasterInstID, tribe.Name, tribe.Grade, tribe.VIP, tribe.Exp,
              tribe.Diamond, tribe.Star, tribe.Friendship, tribe.IsOnline, tribe.FinishHelpMeCountTotal, tribe.PopGrade,
              tribe.CurRank, tribe.LastGatherTimeOA, tribe.PKRankCountToday, tribe.LastPKRankTimeOA,
              tribe.LastPKRankStartCDOA, tribe.Power, tribe.LastUpdatePowerTimeOA, tribe.GroupInstID, tribe.HighestRank,
              tribe.LastOfflineTimeOA);
}

// Reads or writes the data that only a complete record of a tribe contains, such as tasks and missions.
template <class Wire>
void ReadOrWriteTotalDatas(Wire& wire, TribeInst& tribe) {
  wire.Fields(tribe.CreateTimeOA, tribe.LastGetRankRewardTimeOA, tribe.FinishHelpMeCountToday, tribe.CurCheckInCount,
              tribe.LastCheckInTimeOA, tribe.TotalPuchaseDiamond, tribe.OrderFinishCountToday,
              tribe.LastFinishOrderTimeOA, tribe.OnlineRewardCount);
  wire.Property(tribe, &TribeInst::RemainOnlineRewardTime, &TribeInst::SetRemainOnlineRewardTime);
  wire.Fields(tribe.PaymentCount, tribe.PaymentCountDaily, tribe.LastPaymentTimeOA, tribe.LastGetDailyDiamondTimeOA,
              tribe.LastCheckSNSTimeOA, tribe.LastCheckFriendsTimeOA, tribe.LastCheckFansTimeOA,
              tribe.LastFinishedNewbieMissionID, tribe.LastBuyPowerTimeOA, tribe.BuyPowerCountToday,
              tribe.ReturnDiamonds, tribe.PurchaseGoodsMask, tribe.BossTaskCountToday, tribe.LastBossTaskTimeOA);
  wire.template Children<CombatInst>(tribe);
  wire.OtherRecords(tribe.IslandCombatInstList);
  wire.OtherRecords(tribe.PKCombatInstList);
  wire.template Children<TaskInst>(tribe);
  wire.template Children<MissionInst>(tribe);
  wire.template AllChildren<OrderInst>(tribe);
  if constexpr (Wire::IsReading) {
    // The packet's horses go into a separate list, because tribe.HorseIDs may already hold horses
    // that must be merged with them.
    std::vector<int> horses;
    wire.Fields(horses);
    if (RecordReader::IsCorrecting()) {
      // With HorseIDs {3, 1} and {1, 2} in the packet, this erases 3. Without correction 3 would
      // stay, and the sort below would move it to the end, because the search for it returns
      // end().
      std::erase_if(tribe.HorseIDs, [&](int horse) { return std::ranges::find(horses, horse) == horses.end(); });
    }
    // The sort after this loop uses each horse's place in the packet as its key: {3, 1, 2} becomes
    // {1, 3, 2} if the packet says {1, 3, 2}.
    for (const int horse : horses) tribe.AddHorse(horse);
    // Puts the horses in the same order as on the server. Otherwise the chief's horse might come first, because it was
    // added when the chief was read.
    std::ranges::stable_sort(tribe.HorseIDs, {}, [&](int horse) { return std::ranges::find(horses, horse); });
  } else {
    wire.Fields(tribe.HorseIDs);
  }
  wire.ReplaceUnlessEmpty(tribe.PopGradeRewardLogs);
  wire.template Children<IslandInst>(tribe);
  wire.Fields(tribe.DiamondCardExpireTimeOA, tribe.HasBeenAttacked, tribe.FreeBombCountToday);
  wire.Property(tribe, &TribeInst::RemainFreeSmallBombTime, &TribeInst::SetRemainFreeSmallBombTime);
  wire.Property(tribe, &TribeInst::RemainFreeBigBombTime, &TribeInst::SetRemainFreeBigBombTime);
  wire.Fields(tribe.LastLostFarmTimeOA);
  wire.template AllChildren<FriendInst>(tribe);
  wire.template AllChildren<FansInst>(tribe);
  // The list stores addresses of shares, not copies. Clearing it first keeps a repeated read from
  // leaving old entries or listing a share twice.
  if constexpr (Wire::IsReading) tribe.InfomationList.clear();
  wire.template Children<ShareInst>(tribe, [&](ShareInst& share) { tribe.InfomationList.push_back(&share); });
  // Not every activity in the packet remains: its own ReadOrWrite removes it again if it was
  // unknown before and belongs to neither the player nor a friend.
  wire.template Children<ActivityInst>(tribe);
  wire.OtherRecords(tribe.ShareInstList);
  wire.Property(tribe, &TribeInst::IslandAttWinCount, &TribeInst::SetIslandAttWinCount);
  wire.Property(tribe, &TribeInst::IslandAttLoseCount, &TribeInst::SetIslandAttLoseCount);
  wire.Property(tribe, &TribeInst::IslandDefWinCount, &TribeInst::SetIslandDefWinCount);
  wire.Property(tribe, &TribeInst::IslandDefLoseCount, &TribeInst::SetIslandDefLoseCount);
  wire.template Children<MailInst>(tribe);
  wire.Fields(tribe.CurFormationID, tribe.LastUpdateMarketTimeOA, tribe.TodayUpdateMarketCount,
              tribe.TotalLoginDaysCount, tribe.PKRankCountTotal, tribe.ChangeNameCount);
  wire.template Children<TemplateInst>(tribe);
  wire.Fields(tribe.GetGiftCountDaily, tribe.LastGetGiftTimeOA, tribe.SendGiftCountDaily, tribe.LastSendGiftTimeOA,
              tribe.TrigerBossRate);
}

}  // namespace

// Reads or writes a tribe: all of its data if TotalDatas is set, otherwise only its main data, such as its buildings.
template <class Wire>
void ReadOrWrite(Wire& wire, TribeInst& tribe) {
  // The summary does not set this time, so it tells when this larger record was last read.
  if constexpr (Wire::IsReading) tribe.LastGetDataTime = CommonManager::CurDateTime();
  ReadOrWriteOwnFields(wire, tribe);
  // Must follow ReadOrWriteOwnFields, which fills ParentID and AccountID, and must precede the
  // combats, whose ReadOrWrite compares their tribes with AccountInfo::TribeInstID.
  if constexpr (Wire::IsReading) RecognizeTribeOfPlayer(tribe);
  wire.AddToCollectionIfReading(tribe);
  wire.template Children<BuildingInst>(tribe);
  // Reads or writes the avatars. If the client is fetching the tribe again, also returns those that the packet lacks.
  const std::vector<AvatarInst*> avatars_missing_in_packet = wire.template ChildrenAndObsolete<AvatarInst>(tribe);
  wire.template Children<PositionInst>(tribe);
  // When reading, this fills the flag that the next line tests. It comes after the avatars, so the
  // missing ones can only be collected above and are removed once the flag is known. A record
  // without all data does not prove that they are gone.
  wire.Fields(tribe.TotalDatas);
  if (tribe.TotalDatas) {
    // The packet contains all data of the tribe, so avatars that are missing in it no longer exist.
    wire.Remove(avatars_missing_in_packet);  // does nothing when writing
    if constexpr (Wire::IsReading) tribe.RefreshCheckInDatas();
    ReadOrWriteTotalDatas(wire, tribe);
    if constexpr (Wire::IsReading) {
      Log::Write(LogLevel::Log, "ParseTribePackage FULL : " + std::to_string(tribe.ID));
    }
  }
  // The flag lets handlers tell a complete record from one with main data only.
  wire.RaiseIfReading(RecordEvents::OnGetTribeInstData, tribe, tribe.TotalDatas);
}
INSTANTIATE_READ_OR_WRITE(TribeInst)

void WriteBareTribe(RecordWriter& writer, TribeInst& tribe) {
  constexpr int NoBuildings = 0, NoAvatars = 0, NoPositions = 0;
  constexpr bool HasTotalDatas = false;
  // The id is not among the fields of ReadOrWriteOwnFields, so it is written in front of them.
  writer.Fields(tribe.ID);
  ReadOrWriteOwnFields(writer, tribe);
  // These values take the place of the three child lists and the flag, so their order and types
  // must match what ReadOrWrite reads for a tribe. The false flag also ends the record, as no
  // further data is expected after it.
  writer.Fields(NoBuildings, NoAvatars, NoPositions, HasTotalDatas);
}

template <class Wire>
void ReadOrWriteSummary(Wire& wire, TribeInst& tribe) {
  ReadOrWriteCommonFields(wire, tribe);
  wire.Fields(tribe.AccountID, tribe.ParentID, tribe.MasterInstID, tribe.Name, tribe.Grade, tribe.VIP, tribe.CurRank);
  wire.AddToCollectionIfReading(tribe);
  // The summary does not contain TotalDatas, so the event carries whatever value the tribe had
  // before.
  wire.RaiseIfReading(RecordEvents::OnGetTribeInstData, tribe, tribe.TotalDatas);
}

// Reads the short form of a tribe into its record, which is created if the client does not know the tribe yet.
TribeInst* ReadTribeSummary(RecordReader& reader, int id) {
  // A known tribe is updated in place, so its buildings, tasks and other data outside the summary
  // are kept.
  TribeInst* tribe = TribeInfo::GetInst(id);
  if (!tribe) {
    tribe = Create<TribeInst>();
    // The id must be set before ReadOrWriteSummary, which adds the tribe to its collection and
    // does not read an id itself.
    tribe->ID = id;
  }
  tribe->IsLocal = false;  // the tribe comes from the server
  ReadOrWriteSummary(reader, *tribe);
  return tribe;
}

// Counterpart of ReadTribeSummary, which takes the id as a parameter. Its caller must therefore
// have read the id from the packet already.
void WriteTribeSummary(RecordWriter& writer, TribeInst& tribe) {
  writer.Fields(tribe.ID);
  ReadOrWriteSummary(writer, tribe);
}

template <class Wire>
void ReadOrWrite(Wire& wire, OrderInst& order) {
  ReadOrWriteCommonFields(wire, order);
  wire.Fields(order.OrderFromID, order.CreateTimeOA);
  // When reading, the setter runs after CreateTimeOA has its new value.
  wire.Property(order, &OrderInst::RemainDeleteTime, &OrderInst::SetRemainDeleteTime);
  wire.Fields(order.ProductIDs, order.ProductNums, order.RewardIDs, order.RewardNums, order.OrderFromName,
              order.OrderFromSex);
  wire.AddToCollectionIfReading(order);
  wire.RaiseIfReading(RecordEvents::OnGetOrderInstData, order);
}
INSTANTIATE_READ_OR_WRITE(OrderInst)

template <class Wire>
void ReadOrWrite(Wire& wire, PositionInst& position) {
  ReadOrWriteCommonFields(wire, position);
  // The avatar is referred to by id only. In a tribe's record the avatars come before the
  // positions.
  wire.Fields(position.GroupID, position.AvatarInstID, position.Position);
  wire.AddToCollectionIfReading(position);
}
INSTANTIATE_READ_OR_WRITE(PositionInst)
