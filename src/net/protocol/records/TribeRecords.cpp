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

// The first tribe without a parent that arrives after the login is the player's own.
void BindAccount(const TribeInst& tribe) {
  if (AccountInfo::TribeInstID == 0 && tribe.ParentID == 0) AccountInfo::TribeInstID = tribe.ID;
  if (AccountInfo::TribeInstID == tribe.ID) AccountInfo::AccountID = tribe.AccountID;
}

template <class Wire>
void TransferOwnFields(Wire& wire, TribeInst& tribe) {
  TransferHead(wire, tribe);
  wire(tribe.AccountID, tribe.ParentID, tribe.MasterInstID, tribe.Name, tribe.Grade, tribe.VIP, tribe.Exp,
       tribe.Diamond, tribe.Star, tribe.Friendship, tribe.IsOnline, tribe.FinishHelpMeCountTotal, tribe.PopGrade,
       tribe.CurRank, tribe.LastGatherTimeOA, tribe.PKRankCountToday, tribe.LastPKRankTimeOA, tribe.LastPKRankStartCDOA,
       tribe.Power, tribe.LastUpdatePowerTimeOA, tribe.GroupInstID, tribe.HighestRank, tribe.LastOfflineTimeOA);
}

template <class Wire>
void TransferTotalDatas(Wire& wire, TribeInst& tribe) {
  wire(tribe.CreateTimeOA, tribe.LastGetRankRewardTimeOA, tribe.FinishHelpMeCountToday, tribe.CurCheckInCount,
       tribe.LastCheckInTimeOA, tribe.TotalPuchaseDiamond, tribe.OrderFinishCountToday, tribe.LastFinishOrderTimeOA,
       tribe.OnlineRewardCount);
  wire.Property(tribe, &TribeInst::RemainOnlineRewardTime, &TribeInst::SetRemainOnlineRewardTime);
  wire(tribe.PaymentCount, tribe.PaymentCountDaily, tribe.LastPaymentTimeOA, tribe.LastGetDailyDiamondTimeOA,
       tribe.LastCheckSNSTimeOA, tribe.LastCheckFriendsTimeOA, tribe.LastCheckFansTimeOA,
       tribe.LastFinishedNewbieMissionID, tribe.LastBuyPowerTimeOA, tribe.BuyPowerCountToday, tribe.ReturnDiamonds,
       tribe.PurchaseGoodsMask, tribe.BossTaskCountToday, tribe.LastBossTaskTimeOA);
  wire.template Children<CombatInst>(tribe);
  wire.MoreOf(tribe.IslandCombatInstList);
  wire.MoreOf(tribe.PKCombatInstList);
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
    // That of the chief has come before the others, with his record.
    std::ranges::stable_sort(tribe.HorseIDs, {}, [&](int horse) { return std::ranges::find(horses, horse); });
  } else {
    wire(tribe.HorseIDs);
  }
  wire.UnlessEmpty(tribe.PopGradeRewardLogs);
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
  wire.MoreOf(tribe.ShareInstList);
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

template <class Wire>
void Transfer(Wire& wire, TribeInst& tribe) {
  if constexpr (Wire::IsReading) tribe.LastGetDataTime = CommonManager::CurDateTime();
  TransferOwnFields(wire, tribe);
  if constexpr (Wire::IsReading) BindAccount(tribe);
  wire.Register(tribe);  // its buildings and avatars look for it
  wire.template Children<BuildingInst>(tribe);
  const std::vector<AvatarInst*> gone = wire.template ChildrenAndGone<AvatarInst>(tribe);  // a bare tribe brings none
  wire.template Children<PositionInst>(tribe);
  wire(tribe.TotalDatas);
  if (tribe.TotalDatas) {
    wire.Remove(gone);
    if constexpr (Wire::IsReading) tribe.RefreshCheckInDatas();
    TransferTotalDatas(wire, tribe);
    if constexpr (Wire::IsReading) {
      Log::Write(LogLevel::Log, "ParseTribePackage FULL : " + std::to_string(tribe.ID));
    }
  }
  wire.Raise(RecordEvents::OnGetTribeInstData, tribe, tribe.TotalDatas);
}
TRANSFERS(TribeInst)

void WriteBareTribe(RecordWriter& writer, TribeInst& tribe) {
  constexpr int NoBuildings = 0, NoAvatars = 0, NoSeats = 0;
  writer(tribe.ID);
  TransferOwnFields(writer, tribe);
  writer(NoBuildings, NoAvatars, NoSeats, false);
}

template <class Wire>
void TransferSummary(Wire& wire, TribeInst& tribe) {
  TransferHead(wire, tribe);
  wire(tribe.AccountID, tribe.ParentID, tribe.MasterInstID, tribe.Name, tribe.Grade, tribe.VIP, tribe.CurRank);
  wire.Register(tribe);
  wire.Raise(RecordEvents::OnGetTribeInstData, tribe, tribe.TotalDatas);
}

TribeInst* ReadTribeSummary(RecordReader& reader, int id) {
  TribeInst* tribe = TribeInfo::GetInst(id);
  if (!tribe) {
    tribe = Create<TribeInst>();
    tribe->ID = id;
  }
  tribe->IsLocal = false;
  TransferSummary(reader, *tribe);
  return tribe;
}

void WriteTribeSummary(RecordWriter& writer, TribeInst& tribe) {
  writer(tribe.ID);
  TransferSummary(writer, tribe);
}

template <class Wire>
void Transfer(Wire& wire, OrderInst& order) {
  TransferHead(wire, order);
  wire(order.OrderFromID, order.CreateTimeOA);
  wire.Property(order, &OrderInst::RemainDeleteTime, &OrderInst::SetRemainDeleteTime);
  wire(order.ProductIDs, order.ProductNums, order.RewardIDs, order.RewardNums, order.OrderFromName, order.OrderFromSex);
  wire.Register(order);
  wire.Raise(RecordEvents::OnGetOrderInstData, order);
}
TRANSFERS(OrderInst)

template <class Wire>
void Transfer(Wire& wire, PositionInst& position) {
  TransferHead(wire, position);
  wire(position.GroupID, position.AvatarInstID, position.Position);
  wire.Register(position);
}
TRANSFERS(PositionInst)
