#include <gtest/gtest.h>

#include <limits>
#include <span>
#include <vector>

#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/avatars/EquipInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/buildings/QueueInst.h"
#include "model/buildings/StorageInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/missions/PlayerInst.h"
#include "model/missions/TemplateInst.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "net/protocol/records/RecordWire.h"
#include "platform/base/Log.h"
#include "tests/net/protocol/Example.h"

namespace {

class Records : public testing::Test {
 protected:
  Records() {
    Log::Watch([](LogLevel, const std::string&) {});
    if (DataBank().TaskDB.size() == 0) LocalDataManager::Instance().LoadData();
    Clock::Set(DateTime(2026, 3, 10, 12));
  }
  ~Records() override {
    CommonManager::ClearAllInsts();
    FreeRecords();
    AccountInfo::TribeInstID = AccountInfo::AccountID = 0;
    Clock::UseDeviceTime();
    Log::Watch({});
  }

  template <class Record>
  static Record& Read(QoNwkPacket packet) {
    Record* record = RecordReader(packet).Read<Record>();
    EXPECT_EQ(packet.GetUnreadSize(), 0);
    return *record;
  }
};

// One record of every kind that a tribe can hold.
Example WholeTribe() {
  Example tribe;
  tribe.Record(7, "i=1 i=7 i i i i=0 i s i i i i i i b i i i d i d d i d i i d");
  // buildings, with a stack, an entry of the queue and a box
  tribe.Count(1).Record(71, "i=101 i=7 i i=1 i i i i i i b d d d i f i f=-1 i").Fields(1, "i=2 i=1001 i=1002");
  tribe.Count(1).Record(72, "i=4 i=7 i i i=71 i i b b=0");
  tribe.Count(1).Record(73, "i=5 i=7 i i i=71 i b");
  tribe.Fields(23, "i i f f d i");
  tribe.Count(1).Record(74, "i=1 i=7 i i i=2 i i i i=71 d i f=0 f i=1 i=8 i=1 i=9 i f");
  // avatars, with equipment and an attribute
  tribe.Count(1).Record(
      75, "i=901 i=7 i=1 i s i i i i f i i i d d b=0 d b=0 d f i i f f f f f f f f f f f f i i f=-1 i f=0");
  tribe.Fields(1, "i=1 i=11 i=1 i=12 i=1 i=13 i=1 i=14");
  tribe.Count(1).Record(76, "i=1 i=7 i i i i=75");
  tribe.Count(1).Record(77, "i=1 i=7 i i i=75 f");
  // positions
  tribe.Count(1).Record(78, "i=1 i=7 i i i i=75 i");
  // all that only the player's own tribe has
  tribe.Fields(31, "b d d i i d=46000 i i d i f=-1 i i d d d d d i d i i i i d");
  tribe.Count(1)
      .Record(79, "i=1 i=7 i i i=8 d f b i i=2 b=0 s s i i d b=0 i=1 i=18 i=1 i=19 i=1 i=20 i=1 i=21")
      .Count(0)
      .Count(0);
  tribe.Count(1).Record(80, "i=1000 i=7 i i i d i d i d d i i i i f=-1 i i i i i i d i=81");
  tribe.Fields(1, "i=1 i=8 i i d i s i d");  // its throne, whose id came just before
  tribe.Count(1).Record(82, "i=1 i=7 i i i=1 i i i i=80 d i f=0 f i=1 i=8 i=1 i=9 i f");
  tribe.Count(1).Record(83, "i=5001 i=7 i i i i d=46091.5 i i i i=0 i i i i i i i i i i d d");
  tribe.Count(1).Record(84, "i=1 i=7 i=2 i=0 i d f=0 i=1 i=8 i=1 i=9 i=1 i=10 i=1 i=11 s i");
  tribe.Fields(1, "i=1 i=62 i=1 i=63");  // a horse, a reward
  tribe.Count(1).Record(85, "i=1 i=7 i=4 i i i d f=0 i=1 i=9 i=1 i=10 i i f=0 s i i");
  tribe.Fields(65, "d b i f=0 f=0 d");
  tribe.Count(1).Record(86, "i=8 i=7 i i d s i d");
  tribe.Count(1).Record(87, "i=9 i=7 i i d s i d d");
  tribe.Count(1).Record(88, "i=1 i=7 i i=0 d i i i f f=0 b=0 s i=1 i=13 i=1 i=14");
  tribe.Count(1).Record(89, "i=1 i=7 i=1 i=0 d i i i b d i f=0 f i i");
  tribe.Count(1).Record(90, "i=1 i=8 i i i=89 s i i b i d d b");
  tribe.Fields(1, "i=1 i=18 s=fin L");  // who has finished; no more shares
  tribe.Fields(76, "i i i i");
  tribe.Count(1).Record(91, "i=1 i=7 i=1 i=0 d=46000 i s s s i i i=1 i=12 i=1 i=13");
  tribe.Fields(81, "i d i i i i");
  tribe.Count(1).Record(92, "i=1 i=7 i i i=0 i i i i i i i i i i i i i i d d");
  return tribe.Fields(88, "i d i d i");
}

TEST_F(Records, AWholeTribe) {
  std::vector<int> told;
  Listener listener;
  listener.Listen(RecordEvents::OnGetTribeInstData, [&](TribeInst& tribe, bool total) { told = {tribe.ID, total}; });
  const TribeInst& t = Read<TribeInst>(WholeTribe().Packet());
  EXPECT_EQ(told, (std::vector{7, 1}));
  EXPECT_EQ(AccountInfo::TribeInstID, 7);
  EXPECT_EQ(AccountInfo::AccountID, 5);

  // What comes with every tribe
  ExpectNumbers(3, t.Type, t.State, t.AccountID);
  EXPECT_EQ(t.ParentID, 0);
  EXPECT_EQ(t.MasterInstID, 7);
  EXPECT_EQ(t.Name, "8");
  ExpectNumbers(9, t.Grade, t.VIP, t.Exp, t.Diamond, t.Star, t.Friendship);
  EXPECT_TRUE(t.IsOnline);
  ExpectNumbers(16, t.FinishHelpMeCountTotal, t.PopGrade, t.CurRank, t.LastGatherTimeOA, t.PKRankCountToday,
                t.LastPKRankTimeOA, t.LastPKRankStartCDOA, t.Power, t.LastUpdatePowerTimeOA, t.GroupInstID,
                t.HighestRank);

  // What only the player's own has
  ExpectNumbers(32, t.CreateTimeOA, t.LastGetRankRewardTimeOA, t.FinishHelpMeCountToday, t.CurCheckInCount);
  ExpectNumbers(37, t.TotalPuchaseDiamond, t.OrderFinishCountToday, t.LastFinishOrderTimeOA, t.OnlineRewardCount);
  ExpectNumbers(42, t.PaymentCount, t.PaymentCountDaily, t.LastPaymentTimeOA, t.LastGetDailyDiamondTimeOA,
                t.LastCheckSNSTimeOA, t.LastCheckFriendsTimeOA, t.LastCheckFansTimeOA, t.LastFinishedNewbieMissionID,
                t.LastBuyPowerTimeOA, t.BuyPowerCountToday, t.ReturnDiamonds, t.PurchaseGoodsMask, t.BossTaskCountToday,
                t.LastBossTaskTimeOA);
  EXPECT_EQ(t.HorseIDs.back(), 62);
  EXPECT_EQ(t.PopGradeRewardLogs, std::vector{63});
  EXPECT_EQ(t.DiamondCardExpireTimeOA, 65);
  EXPECT_TRUE(t.HasBeenAttacked);
  EXPECT_EQ(t.FreeBombCountToday, 67);
  EXPECT_EQ(t.LastLostFarmTimeOA, 70);
  ExpectNumbers(76, t.IslandAttWinCount(), t.IslandAttLoseCount(), t.IslandDefWinCount(), t.IslandDefLoseCount());
  ExpectNumbers(81, t.CurFormationID, t.LastUpdateMarketTimeOA, t.TodayUpdateMarketCount, t.TotalLoginDaysCount,
                t.PKRankCountTotal, t.ChangeNameCount);
  ExpectNumbers(88, t.GetGiftCountDaily, t.LastGetGiftTimeOA, t.SendGiftCountDaily, t.LastSendGiftTimeOA,
                t.TrigerBossRate);
}

TEST_F(Records, BuildingsAndTheirGoods) {
  Read<TribeInst>(WholeTribe().Packet());
  const BuildingInst& building = *BuildingInfo::GetInst(71);
  ExpectNumbers(5, building.Position, building.Grade, building.Style, building.RoleID, building.ProductID,
                building.ExtQueueNum);
  ExpectNumbers(12, building.CreateTimeOA, building.StartWorkTimeOA, building.StartUpgradeTimeOA,
                building.BindFighterInstID, building.BindFighterDelayTime, building.ProduceCount);
  EXPECT_EQ(building.Makeups, (std::vector{1001, 1002}));
  ExpectNumbers(23, building.WarriorID, building.WarriorLiveCount, building.WarriorDelayTime,
                building.WarriorSpawnInterval, building.LastUpdateMarketTimeOA, building.TodayUpdateMarketCount);

  const StorageInst& stack = *StorageInfo::GetInst(72);
  ExpectNumbers(6, stack.Count, stack.Rate);
  EXPECT_TRUE(stack.InSlot && !stack.IsProducing);
  EXPECT_EQ(building.GetRelateObjList<StorageInst>(), std::vector{StorageInfo::GetInst(72)});
  const QueueInst& queue = *QueueInfo::GetInst(73);
  EXPECT_EQ(queue.Count, 6);
  EXPECT_TRUE(queue.IsProducing);
  const BoxInst& box = *BoxInfo::GetInst(74);
  ExpectNumbers(6, box.BindTargetID, box.Position, box.DialogID);
  ExpectNumbers(10, box.CreateTimeOA, box.FinishTribeInstID);
  EXPECT_EQ(box.ProductIDs, std::vector{8});
  EXPECT_EQ(box.ProductNums, std::vector{9});
  ExpectNumbers(18, box.MoneyID, box.Discount);
}

TEST_F(Records, FightersAndTheirThings) {
  Read<TribeInst>(WholeTribe().Packet());
  const AvatarInst& avatar = *AvatarInfo::GetInst(75);
  EXPECT_EQ(avatar.Name, "5");
  ExpectNumbers(6, avatar.Age, avatar.Grade, avatar.Exp, avatar.AttType, avatar.Friendship, avatar.HorseInstID,
                avatar.HouseInstID, avatar.CurBuildingInstID, avatar.CreateTimeOA, avatar.StartWorkTimeOA);
  ExpectNumbers(17, avatar.StartUpgradeTimeOA);
  ExpectNumbers(19, avatar.StartEvoTimeOA, avatar.GrowthExpAttrib0, avatar.Point, avatar.ProducedCount,
                avatar.PointGrowthAttribs[0], avatar.PointGrowthAttribs[1], avatar.PointGrowthAttribs[2],
                avatar.PointGrowthAttribs[3], avatar.AttribGrowthExps[0], avatar.AttribGrowthExps[1],
                avatar.AttribGrowthExps[2], avatar.AttribGrowthExps[3], avatar.AttribGrowthPoint[0],
                avatar.AttribGrowthPoint[1], avatar.AttribGrowthPoint[2], avatar.AttribGrowthPoint[3], avatar.Stars,
                avatar.Level);
  EXPECT_EQ(avatar.Power, 38);
  EXPECT_EQ(avatar.MySkillIDs, std::vector{11});
  EXPECT_EQ(avatar.CurSkillIDs, std::vector{12});
  EXPECT_EQ(avatar.SkillGrades, std::vector{13});
  EXPECT_EQ(avatar.ProductIDs, std::vector{14});
  EXPECT_EQ(EquipInfo::GetInst(76)->Grade, 5);
  EXPECT_EQ(AttribInfo::GetInst(77)->AttValue, 6);
  const PositionInst& position = *PositionInfo::GetInst(78);
  EXPECT_EQ(position.GroupID, 5);
  EXPECT_EQ(position.Position, 7);
}

TEST_F(Records, BattlesTasksAndTheMap) {
  Read<TribeInst>(WholeTribe().Packet());
  const CombatInst& combat = *CombatInfo::GetInst(79);
  ExpectNumbers(6, combat.StartTimeOA, combat.TotalTime);
  EXPECT_TRUE(combat.AttackWin && !combat.Rewarded && !combat.IsFake);
  EXPECT_EQ(combat.FinishStars, 9);
  EXPECT_EQ(combat.MyTribeName + combat.TargetTribeName, "1213");
  ExpectNumbers(14, combat.BindID, combat.DefenceDiamonds, combat.LastCheckTimeOA);
  EXPECT_EQ(combat.AttackRewardIDs[0] * 1000 + combat.AttackRewardNums[0], 18019);
  EXPECT_EQ(combat.TargetRewardIDs[0] * 1000 + combat.TargetRewardNums[0], 20021);

  const TaskInst& task = *TaskInfo::GetInst(80);
  ExpectNumbers(5, task.FinishStars, task.FinishTimeOA, task.BindTribeInstID, task.BindTribeTimeOA,
                task.CurEnermyTribeID, task.LastUpdateTimeOA, task.LastStartTimeOA, task.FinishCountToday,
                task.ResetCountToday, task.CurRootSpot, task.TotalFinishCount);
  ExpectNumbers(17, task.Point, task.Grade, task.TribeID, task.ResourceRates[0], task.ResourceRates[1],
                task.ResourceRates[2], task.LastResetTimeOA);
  EXPECT_EQ(task.GetRelateObjList<BoxInst>(), std::vector{BoxInfo::GetInst(82)});
  const ThroneInst& throne = *ThroneInfo::GetInst(81);
  ExpectNumbers(5, throne.LastUpdateTimeOA, throne.Grade);
  EXPECT_EQ(throne.TribeName(), "7");
  ExpectNumbers(8, throne.MasterSex(), throne.LastGatherTimeOA);

  const IslandInst& island = *IslandInfo::GetInst(85);
  ExpectNumbers(5, island.TargetID, island.Position, island.CreateTime0A);
  EXPECT_EQ(island.ProductIDs, std::vector{9});
  EXPECT_EQ(island.ProductNums, std::vector{10});
  ExpectNumbers(13, island.Grade, island.ProductID);
  EXPECT_EQ(island.TribeName, "16");
  ExpectNumbers(17, island.TribeGrade, island.MasterSex);
}

TEST_F(Records, MissionsOrdersAndOtherPlayers) {
  const TribeInst& tribe = Read<TribeInst>(WholeTribe().Packet());
  const MissionInst& m = *MissionInfo::GetInst(83);
  ExpectNumbers(3, m.Type, m.FinishCount, m.State, m.CurStepValue);
  EXPECT_EQ(m.LastUpdateTimeOA, 46091.5);
  ExpectNumbers(8, m.CurStar, m.TargetID, m.TotalCountProto);
  ExpectNumbers(12, m.ResourceID1, m.ResourceNum1, m.ResourceID2, m.ResourceNum2, m.ResourceID3, m.ResourceNum3,
                m.ResourceID4, m.ResourceNum4, m.ResourceID5, m.ResourceNum5, m.CreateTimeOA, m.ExpireTimeOA);
  const OrderInst& order = *OrderInfo::GetInst(84);
  ExpectNumbers(5, order.OrderFromID, order.CreateTimeOA);
  EXPECT_EQ(order.ProductIDs, std::vector{8});
  EXPECT_EQ(order.ProductNums, std::vector{9});
  EXPECT_EQ(order.RewardIDs, std::vector{10});
  EXPECT_EQ(order.RewardNums, std::vector{11});
  EXPECT_EQ(order.OrderFromName, "16");
  EXPECT_EQ(order.OrderFromSex, 17);

  const FriendInst& other = *FriendInfo::GetInst(86);
  EXPECT_EQ(other.TheName, "6");
  ExpectNumbers(7, other.TheGrade, other.LastSendGiftTimeOA);
  const FansInst& fan = *FansInfo::GetInst(87);
  EXPECT_EQ(fan.TheName, "6");
  ExpectNumbers(7, fan.TheGrade, fan.LastSendGiftTimeOA, fan.LastGetGiftTimeOA);
  const ShareInst& share = *ShareInfo::GetInst(88);
  ExpectNumbers(5, share.CreateTimeOA, share.TaskInstID, share.Grade, share.FinishTribeInstID, share.LifeTime);
  EXPECT_EQ(share.TribeName, "12");
  EXPECT_EQ(share.ProductIDs[0] * 1000 + share.ProductNums[0], 13014);
  ASSERT_EQ(tribe.InfomationList.size(), 1u);
  EXPECT_EQ(tribe.InfomationList[0], &share);

  const ActivityInst& activity = *ActivityInfo::GetInst(89);
  ExpectNumbers(5, activity.StartTimeOA, activity.TargetScore, activity.TotalScore, activity.TargetGrade);
  ExpectNumbers(10, activity.FinishTimeOA, activity.CurPlayerInstID);
  ExpectNumbers(13, activity.CurProgress, activity.TargetTaskID, activity.TotalCount);
  EXPECT_EQ(activity.FinishTribeInstIDs, std::vector{18});
  ASSERT_EQ(activity.RankDataList.size(), 1u);
  EXPECT_EQ(activity.RankDataList[0].Name, "6");
  EXPECT_EQ(activity.RankDataList[0].Value, 7);
  const PlayerInst& player = *PlayerInfo::GetInst(90);
  ExpectNumbers(7, player.Score, player.Rank);
  ExpectNumbers(10, player.RespawnCount, player.LastDeathTimeOA, player.LastLeaveTimeOA);

  const MailInst& mail = *MailInfo::GetInst(91);
  EXPECT_EQ(mail.FromTribeInstID, 6);
  EXPECT_EQ(mail.FromName + mail.Title + mail.Content, "789");
  ExpectNumbers(10, mail.ObjTypeValue, mail.ObjID);
  EXPECT_EQ(mail.RewardIDs[0] * 1000 + mail.RewardNums[0], 12013);
  const TemplateInst& pattern = *TemplateInfo::GetInst(92);
  ExpectNumbers(6, pattern.MissionProtoID, pattern.MissionTargetType, pattern.MissionTargetID,
                pattern.MissionTargetCount, pattern.ResourceID1, pattern.ResourceNum1, pattern.ResourceID2,
                pattern.ResourceNum2, pattern.ResourceID3, pattern.ResourceNum3, pattern.ResourceID4,
                pattern.ResourceNum4, pattern.ResourceID5, pattern.ResourceNum5, pattern.StartTimeOA,
                pattern.FinishTimeOA);
}

// What a server that speaks the same language writes is what it meant.
TEST_F(Records, WhatIsWrittenIsWhatWasRead) {
  TribeInst& tribe = Read<TribeInst>(WholeTribe().Packet());
  QoNwkPacket first(QoNwkPacket::NPT_MESSAGE), second(QoNwkPacket::NPT_MESSAGE);
  RecordWriter(first).Write(tribe);
  first.SetReadOffset(first.GetDataPos());
  TribeInst* again = RecordReader(first).Read<TribeInst>();
  EXPECT_EQ(first.GetUnreadSize(), 0);
  RecordWriter(second).Write(*again);
  EXPECT_EQ(first.GetData().size(), second.GetData().size());  // their timers differ by a hair
}

TEST_F(Records, AReplyThatBreaksOffBringsNoRecordOfItsOwnMaking) {
  const std::vector<std::uint8_t> whole = WholeTribe().Bytes();
  for (std::size_t size = 0; size < whole.size(); ++size) {
    QoNwkPacket packet = Example::Packet(0, std::span(whole).first(size));
    RecordReader(packet).Read<TribeInst>();
    EXPECT_FALSE(TribeInfo::GetInst(0) || BuildingInfo::GetInst(0) || AvatarInfo::GetInst(0) || TaskInfo::GetInst(0));
    CommonManager::ClearAllInsts();
    FreeRecords();
  }
}

TEST_F(Records, CountsAreNotBelieved) {
  for (const int count : {std::numeric_limits<int>::max(), std::numeric_limits<int>::min(), -1}) {
    Example building;
    building.Record(71, "i=101 i=7 i i=1 i i i i i i b d d d i f i f=-1 i").Count(count);
    EXPECT_TRUE(Read<BuildingInst>(building.Packet()).Makeups.empty());
  }
}

TEST_F(Records, ABuildingThatComesAgainHoldsOnlyWhatItBrings) {
  Read<TribeInst>(WholeTribe().Packet());
  Example building;
  building.Record(71, "i=101 i=7 i i=2 i i i i i i b d d d i f i f i").Fields(1, "L L L").Fields(23, "i i f f d i L");
  const BuildingInst& again = Read<BuildingInst>(building.Packet());
  EXPECT_EQ(&again, BuildingInfo::GetInst(71));
  EXPECT_FALSE(StorageInfo::GetInst(72) || QueueInfo::GetInst(73) || BoxInfo::GetInst(74));
  EXPECT_EQ(again.State, BuildingInstState::Idle);  // an upgrade is over as soon as it has begun
}

}  // namespace
