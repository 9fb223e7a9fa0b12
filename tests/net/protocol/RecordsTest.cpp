/*
 * Checks that the fields of server packets arrive in the right members of the model's records.
 * Most tests read the one large packet of WholeTribe through ReadWholeTribe, and then look up its
 * records by their ids, 71 to 92. As most fields contain their own position, a run such as
 * ExpectNumbers(5, ...) also proves the order in which fields are read. Gaps between runs are
 * lists, fixed values, or fields compared separately or not at all. The last two tests build small
 * packets of their own, and the last also compares the size of a written summary.
 */
#include "tests/net/protocol/RecordsTest.h"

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
#include "model/social/GroupInst.h"
#include "model/social/MailInst.h"
#include "model/social/MessageInst.h"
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
#include "net/protocol/records/TribeSummary.h"
#include "platform/base/Log.h"

namespace {

// In WholeTribe, the value of most fields is their position in the record: the third field after the id contains 3. So
// the test expects these positions.
TEST_F(Records, ReadAllFieldsOfATribe) {
  std::vector<int> event;
  Listener listener;
  // The listener must be in place before the tribe is read, because the event is raised during the
  // reading. `total` is stored as an int, so true becomes the 1 in the expected {7, 1}.
  listener.Listen(RecordEvents::OnGetTribeInstData, [&](TribeInst& tribe, bool total) { event = {tribe.ID, total}; });
  const TribeInst& t = ReadWholeTribe();
  EXPECT_EQ(event, (std::vector{7, 1}));
  // Reading the tribe has also set the ids of the account: 7 is the id of the record, and 5 is its
  // fifth field. The fixture sets both back to 0 after each test, so that they do not reach the
  // next one.
  EXPECT_EQ(AccountInfo::TribeInstID, 7);
  EXPECT_EQ(AccountInfo::AccountID, 5);

  // Fields of all tribes
  ExpectNumbers(3, t.Type, t.State, t.AccountID);
  EXPECT_EQ(t.ParentID, 0);
  EXPECT_EQ(t.MasterInstID, 7);
  EXPECT_EQ(t.Name, "8");
  ExpectNumbers(9, t.Grade, t.VIP, t.Exp, t.Diamond, t.Star, t.Friendship);
  // Field 15 is a boolean and cannot contain its position, so true is expected here and the next
  // run begins at 16.
  EXPECT_TRUE(t.IsOnline);
  ExpectNumbers(16, t.FinishHelpMeCountTotal, t.PopGrade, t.CurRank, t.LastGatherTimeOA, t.PKRankCountToday,
                t.LastPKRankTimeOA, t.LastPKRankStartCDOA, t.Power, t.LastUpdatePowerTimeOA, t.GroupInstID,
                t.HighestRank);

  // Fields that servers send only if TotalDatas is set
  ExpectNumbers(32, t.CreateTimeOA, t.LastGetRankRewardTimeOA, t.FinishHelpMeCountToday, t.CurCheckInCount);
  // This run leaves out field 36, which has the fixed value 46000, and the next one leaves out
  // field 41, which is -1. The positions before 32 are taken too: the lists of buildings, avatars
  // and positions count as one position each, 28 to 30, and the flag TotalDatas is at 31.
  ExpectNumbers(37, t.TotalPuchaseDiamond, t.OrderFinishCountToday, t.LastFinishOrderTimeOA, t.OnlineRewardCount);
  ExpectNumbers(42, t.PaymentCount, t.PaymentCountDaily, t.LastPaymentTimeOA, t.LastGetDailyDiamondTimeOA,
                t.LastCheckSNSTimeOA, t.LastCheckFriendsTimeOA, t.LastCheckFansTimeOA, t.LastFinishedNewbieMissionID,
                t.LastBuyPowerTimeOA, t.BuyPowerCountToday, t.ReturnDiamonds, t.PurchaseGoodsMask, t.BossTaskCountToday,
                t.LastBossTaskTimeOA);
  // 62 comes from the tribe's own list, which stands at position 62. 11 is the HorseInstID of
  // avatar 75, the eleventh field of that record, so the list of horses has two sources.
  EXPECT_EQ(t.HorseIDs, (std::vector{62, 11})) << "the horse of an avatar was added before the list";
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

TEST_F(Records, ReadBuildingsAndTheirGoods) {
  ReadWholeTribe();
  // ReadWholeTribe throws if one of the records 71 to 92 is missing, so the pointers that GetInst
  // returns here and in the next tests can be dereferenced without a check.
  const BuildingInst& building = *BuildingInfo::GetInst(71);
  ExpectNumbers(5, building.Position, building.Grade, building.Style, building.RoleID, building.ProductID,
                building.ExtQueueNum);
  ExpectNumbers(12, building.CreateTimeOA, building.StartWorkTimeOA, building.StartUpgradeTimeOA,
                building.BindFighterInstID, building.BindFighterDelayTime, building.ProduceCount);
  EXPECT_EQ(building.Makeups, (std::vector{1001, 1002}));
  // The list of makeups, the stacks and the queue take the positions 20 to 22. So the building's
  // remaining fields, from WarriorID at 23, follow in the packet only after the records of its
  // stacks and its queue.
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
  // Inside a record, a list takes one position for its length and one for each entry. The two
  // lists above use 14 to 17 (1, 8, 1, 9), so the next field is 18.
  ExpectNumbers(18, box.MoneyID, box.Discount);
}

TEST_F(Records, ReadAvatarsAndTheirEquipment) {
  ReadWholeTribe();
  const AvatarInst& avatar = *AvatarInfo::GetInst(75);
  EXPECT_EQ(avatar.Name, "5");
  ExpectNumbers(6, avatar.Age, avatar.Grade, avatar.Exp, avatar.AttType, avatar.Friendship, avatar.HorseInstID,
                avatar.HouseInstID, avatar.CurBuildingInstID, avatar.CreateTimeOA, avatar.StartWorkTimeOA);
  ExpectNumbers(17, avatar.StartUpgradeTimeOA);
  // Covers 18 positions without a gap, 19 to 36. The three arrays have four entries each and no
  // length in front, unlike the lists of skills below.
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

TEST_F(Records, ReadBattlesTasksAndIslands) {
  ReadWholeTribe();
  const CombatInst& combat = *CombatInfo::GetInst(79);
  ExpectNumbers(6, combat.StartTimeOA, combat.TotalTime);
  EXPECT_TRUE(combat.AttackWin && !combat.Rewarded && !combat.IsFake);
  EXPECT_EQ(combat.FinishStars, 9);
  EXPECT_EQ(combat.MyTribeName + combat.TargetTribeName, "1213");
  ExpectNumbers(14, combat.BindID, combat.DefenceDiamonds, combat.LastCheckTimeOA);
  // Combines an id and a count into one number, so that one comparison checks both: id 18 and
  // count 19 give 18 * 1000 + 19 = 18019.
  EXPECT_EQ(combat.AttackRewardIDs[0] * 1000 + combat.AttackRewardNums[0], 18019);
  EXPECT_EQ(combat.TargetRewardIDs[0] * 1000 + combat.TargetRewardNums[0], 20021);

  const TaskInst& task = *TaskInfo::GetInst(80);
  ExpectNumbers(5, task.FinishStars, task.FinishTimeOA, task.BindTribeInstID, task.BindTribeTimeOA,
                task.CurEnermyTribeID, task.LastUpdateTimeOA, task.LastStartTimeOA, task.FinishCountToday,
                task.ResetCountToday, task.CurRootSpot, task.TotalFinishCount);
  ExpectNumbers(17, task.Point, task.Grade, task.TribeID, task.ResourceRates[0], task.ResourceRates[1],
                task.ResourceRates[2], task.LastResetTimeOA);
  // The box is linked to the task by its ninth field, 80. Box 74 has the id of building 71 there,
  // so the two boxes end up with different owners.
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

TEST_F(Records, ReadMissionsOrdersAndOtherPlayers) {
  const TribeInst& tribe = ReadWholeTribe();
  const MissionInst& m = *MissionInfo::GetInst(83);
  ExpectNumbers(3, m.Type, m.FinishCount, m.State, m.CurStepValue);
  // Counted in days since the start of OLE Automation dates, 46091.5 is the noon at which the
  // fixture has stopped the clock.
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
  // The size is asserted first, because there is no entry 0 to read in an empty list. The entry
  // must be the same object that ShareInfo finds under the id 88, not a copy.
  ASSERT_EQ(tribe.InfomationList.size(), 1u);
  EXPECT_EQ(tribe.InfomationList[0], &share);

  const ActivityInst& activity = *ActivityInfo::GetInst(89);
  ExpectNumbers(5, activity.StartTimeOA, activity.TargetScore, activity.TotalScore, activity.TargetGrade);
  ExpectNumbers(10, activity.FinishTimeOA, activity.CurPlayerInstID);
  ExpectNumbers(13, activity.CurProgress, activity.TargetTaskID, activity.TotalCount);
  EXPECT_EQ(activity.FinishTribeInstIDs, std::vector{18});
  // The packet has no separate ranking. The entry repeats player 90, who is linked to activity 89
  // by his fifth field: field 6 is the name and field 7 the score.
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
  const TemplateInst& mission_template = *TemplateInfo::GetInst(92);
  ExpectNumbers(6, mission_template.MissionProtoID, mission_template.MissionTargetType,
                mission_template.MissionTargetID, mission_template.MissionTargetCount, mission_template.ResourceID1,
                mission_template.ResourceNum1, mission_template.ResourceID2, mission_template.ResourceNum2,
                mission_template.ResourceID3, mission_template.ResourceNum3, mission_template.ResourceID4,
                mission_template.ResourceNum4, mission_template.ResourceID5, mission_template.ResourceNum5,
                mission_template.StartTimeOA, mission_template.FinishTimeOA);
}

TEST_F(Records, ReadGroupsMessagesAndActions) {
  Payload reply;
  // Here the first field of each record contains 1 instead of a fixed value. The member names
  // group 101 in its fifth field, and Count(1) in front of it gives the length of the list of
  // members.
  reply.Record(101, "i i=7 i i s i d").Count(1).Record(102, "i i=7 i i i=101 d");
  const GroupInst& group = Read<GroupInst>(reply.Packet());
  ExpectNumbers(3, group.Type, group.State);
  EXPECT_EQ(group.Name, "5");
  ExpectNumbers(6, group.MiniGrade, group.CreateTimeOA);
  ASSERT_EQ(group.GetMemberInstList().size(), 1u);
  EXPECT_EQ(group.GetMemberInstList()[0]->CreateTimeOA, 6);

  const MessageInst& message = Read<MessageInst>(Payload().Record(103, "i i=7 i i d i s s s i i").Packet());
  ExpectNumbers(5, message.CreateTimeOA, message.ToTribeInstID);
  EXPECT_EQ(message.FromName + message.ToName + message.Words, "789");
  ExpectNumbers(10, message.Grade, message.GroupInstID);

  const ActionInst& action = Read<ActionInst>(Payload().Record(104, "i i=7 i i i f i i i i i f f f").Packet());
  ExpectNumbers(5, action.CombatInstID, action.ActionTime, action.ActionTypeValue, action.ActionInstID,
                action.ActionGameID, action.TargetObjcetID, action.TargetGameID, action.PosX, action.PosY, action.PosZ);
}

TEST_F(Records, ReadAndWriteSummariesOfTribes) {
  // A summary has fields of a tribe but not its id, so Fields is used instead of Record, and the
  // caller of ReadTribeSummary supplies the id, 105.
  QoNwkPacket reply = Payload().Fields(1, "i i i i i i i s i i i").Packet();
  RecordReader reader(reply);
  TribeInst& tribe = *ReadTribeSummary(reader, 105);
  EXPECT_EQ(reply.GetUnreadSize(), 0);
  // Unlike in WholeTribe, the fields 1, 2 and 6 are not fixed here, so one run covers 1 to 7:
  // TribeInstID is 2, and ParentID is 6.
  ExpectNumbers(1, tribe.ProtoID, tribe.TribeInstID, tribe.Type, tribe.State, tribe.AccountID, tribe.ParentID,
                tribe.MasterInstID);
  EXPECT_EQ(tribe.Name, "8");
  ExpectNumbers(9, tribe.Grade, tribe.VIP, tribe.CurRank);

  QoNwkPacket written(QoNwkPacket::NPT_MESSAGE);
  RecordWriter writer(written);
  WriteTribeSummary(writer, tribe);
  EXPECT_EQ(written.GetRealDataSize(), reply.GetRealDataSize() + 4);  // 4 bytes for the id, which `reply` lacks
}

}  // namespace
