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

// Finds out which tribe is the player's own: the first one without a parent that arrives after the login.
void BindAccount(const TribeInst& tribe) {
  if (AccountInfo::TribeInstID == 0 && tribe.ParentID == 0) AccountInfo::TribeInstID = tribe.ID;
  if (AccountInfo::TribeInstID == tribe.ID) AccountInfo::AccountID = tribe.AccountID;
}

template <class Wire>
void ReadOrWriteOwnFields(Wire& wire, TribeInst& tribe) {
  ReadOrWriteHead(wire, tribe);
  wire(tribe.AccountID, tribe.ParentID, tribe.MasterInstID, tribe.Name, tribe.Grade, tribe.VIP, tribe.Exp,
       tribe.Diamond, tribe.Star, tribe.Friendship, tribe.IsOnline, tribe.FinishHelpMeCountTotal, tribe.PopGrade,
       tribe.CurRank, tribe.LastGatherTimeOA, tribe.PKRankCountToday, tribe.LastPKRankTimeOA, tribe.LastPKRankStartCDOA,
       tribe.Power, tribe.LastUpdatePowerTimeOA, tribe.GroupInstID, tribe.HighestRank, tribe.LastOfflineTimeOA);
}

// Reads or writes the part of a tribe that the server sends only with TotalDatas.
template <class Wire>
void ReadOrWriteTotalDatas(Wire& wire, TribeInst& tribe) {
  wire(tribe.CreateTimeOA, tribe.LastGetRankRewardTimeOA, tribe.FinishHelpMeCountToday, tribe.CurCheckInCount,
       tribe.LastCheckInTimeOA, tribe.TotalPuchaseDiamond, tribe.OrderFinishCountToday, tribe.LastFinishOrderTimeOA,
       tribe.OnlineRewardCount);
  wire.Property(tribe, &TribeInst::RemainOnlineRewardTime, &TribeInst::SetRemainOnlineRewardTime);
  wire(tribe.PaymentCount, tribe.PaymentCountDaily, tribe.LastPaymentTimeOA, tribe.LastGetDailyDiamondTimeOA,
       tribe.LastCheckSNSTimeOA, tribe.LastCheckFriendsTimeOA, tribe.LastCheckFansTimeOA,
       tribe.LastFinishedNewbieMissionID, tribe.LastBuyPowerTimeOA, tribe.BuyPowerCountToday, tribe.ReturnDiamonds,
       tribe.PurchaseGoodsMask, tribe.BossTaskCountToday, tribe.LastBossTaskTimeOA);
  wire.template Children<CombatInst>(tribe);
  wire.OtherRecords(tribe.IslandCombatInstList);
  wire.OtherRecords(tribe.PKCombatInstList);
  wire.template Children<TaskInst>(tribe);
  wire.template Children<MissionInst>(tribe);
  wire.template AllChildren<OrderInst>(tribe);
  if constexpr (Wire::IsReading) {
    std::vector<int> horses;
    wire(horses);
    if (RecordReader::IsCorrecting()) {
      std::erase_if(tribe.HorseIDs, [&](int horse) { return std::ranges::find(horses, horse) == horses.end(); });
    }
    for (const int horse : horses) tribe.AddHorse(horse);
    // Sorts the horses as the server does. Otherwise the chief's horse might come first, as it was added with the
    // chief.
    std::ranges::stable_sort(tribe.HorseIDs, {}, [&](int horse) { return std::ranges::find(horses, horse); });
  } else {
    wire(tribe.HorseIDs);
  }
  wire.KeepIfEmpty(tribe.PopGradeRewardLogs);
  wire.template Children<IslandInst>(tribe);
  wire(tribe.DiamondCardExpireTimeOA, tribe.HasBeenAttacked, tribe.FreeBombCountToday);
  wire.Property(tribe, &TribeInst::RemainFreeSmallBombTime, &TribeInst::SetRemainFreeSmallBombTime);
  wire.Property(tribe, &TribeInst::RemainFreeBigBombTime, &TribeInst::SetRemainFreeBigBombTime);
  wire(tribe.LastLostFarmTimeOA);
  wire.template AllChildren<FriendInst>(tribe);
  wire.template AllChildren<FansInst>(tribe);
  if constexpr (Wire::IsReading) tribe.InfomationList.clear();
  wire.template Children<ShareInst>(tribe, [&](ShareInst& share) { tribe.InfomationList.push_back(&share); });
  wire.template Children<ActivityInst>(tribe);
  wire.OtherRecords(tribe.ShareInstList);
  wire.Property(tribe, &TribeInst::IslandAttWinCount, &TribeInst::SetIslandAttWinCount);
  wire.Property(tribe, &TribeInst::IslandAttLoseCount, &TribeInst::SetIslandAttLoseCount);
  wire.Property(tribe, &TribeInst::IslandDefWinCount, &TribeInst::SetIslandDefWinCount);
  wire.Property(tribe, &TribeInst::IslandDefLoseCount, &TribeInst::SetIslandDefLoseCount);
  wire.template Children<MailInst>(tribe);
  wire(tribe.CurFormationID, tribe.LastUpdateMarketTimeOA, tribe.TodayUpdateMarketCount, tribe.TotalLoginDaysCount,
       tribe.PKRankCountTotal, tribe.ChangeNameCount);
  wire.template Children<TemplateInst>(tribe);
  wire(tribe.GetGiftCountDaily, tribe.LastGetGiftTimeOA, tribe.SendGiftCountDaily, tribe.LastSendGiftTimeOA,
       tribe.TrigerBossRate);
}

}  // namespace

// Reads or writes a tribe with its buildings and avatars. With TotalDatas, everything else that belongs to the tribe
// follows.
template <class Wire>
void ReadOrWrite(Wire& wire, TribeInst& tribe) {
  if constexpr (Wire::IsReading) tribe.LastGetDataTime = CommonManager::CurDateTime();
  ReadOrWriteOwnFields(wire, tribe);
  if constexpr (Wire::IsReading) BindAccount(tribe);  // the first tribe after the login is the player's own
  wire.AddToCollection(tribe);
  wire.template Children<BuildingInst>(tribe);
  const std::vector<AvatarInst*> obsolete = wire.template ChildrenAndObsolete<AvatarInst>(tribe);
  wire.template Children<PositionInst>(tribe);
  wire(tribe.TotalDatas);
  if (tribe.TotalDatas) {
    // Only here, because a tribe without its total data may have been sent without its avatars.
    wire.Remove(obsolete);
    if constexpr (Wire::IsReading) tribe.RefreshCheckInDatas();
    ReadOrWriteTotalDatas(wire, tribe);
    if constexpr (Wire::IsReading) {
      Log::Write(LogLevel::Log, "ParseTribePackage FULL : " + std::to_string(tribe.ID));
    }
  }
  wire.RaiseAfterReading(RecordEvents::OnGetTribeInstData, tribe, tribe.TotalDatas);
}
INSTANTIATE_READ_OR_WRITE(TribeInst)

void WriteBareTribe(RecordWriter& writer, TribeInst& tribe) {
  constexpr int NoBuildings = 0, NoAvatars = 0, NoPositions = 0;
  constexpr bool HasTotalDatas = false;
  writer(tribe.ID);
  ReadOrWriteOwnFields(writer, tribe);
  writer(NoBuildings, NoAvatars, NoPositions, HasTotalDatas);
}

template <class Wire>
void ReadOrWriteSummary(Wire& wire, TribeInst& tribe) {
  ReadOrWriteHead(wire, tribe);
  wire(tribe.AccountID, tribe.ParentID, tribe.MasterInstID, tribe.Name, tribe.Grade, tribe.VIP, tribe.CurRank);
  wire.AddToCollection(tribe);
  wire.RaiseAfterReading(RecordEvents::OnGetTribeInstData, tribe, tribe.TotalDatas);
}

TribeInst* ReadTribeSummary(RecordReader& reader, int id) {
  TribeInst* tribe = TribeInfo::GetInst(id);
  if (!tribe) {
    tribe = Create<TribeInst>();
    tribe->ID = id;
  }
  tribe->IsLocal = false;
  ReadOrWriteSummary(reader, *tribe);
  return tribe;
}

void WriteTribeSummary(RecordWriter& writer, TribeInst& tribe) {
  writer(tribe.ID);
  ReadOrWriteSummary(writer, tribe);
}

template <class Wire>
void ReadOrWrite(Wire& wire, OrderInst& order) {
  ReadOrWriteHead(wire, order);
  wire(order.OrderFromID, order.CreateTimeOA);
  wire.Property(order, &OrderInst::RemainDeleteTime, &OrderInst::SetRemainDeleteTime);
  wire(order.ProductIDs, order.ProductNums, order.RewardIDs, order.RewardNums, order.OrderFromName, order.OrderFromSex);
  wire.AddToCollection(order);
  wire.RaiseAfterReading(RecordEvents::OnGetOrderInstData, order);
}
INSTANTIATE_READ_OR_WRITE(OrderInst)

template <class Wire>
void ReadOrWrite(Wire& wire, PositionInst& position) {
  ReadOrWriteHead(wire, position);
  wire(position.GroupID, position.AvatarInstID, position.Position);
  wire.AddToCollection(position);
}
INSTANTIATE_READ_OR_WRITE(PositionInst)
