/*
 * Plays whole conversations between the client and the game server: battles, islands, ports,
 * missions, chats, hunts and the passing of days. A test enters with a tribe, sends requests, and
 * compares the gains and losses that Step returns with prices and rewards from the model and its
 * tables. Fight, FinishEvent and ExpectPaid wrap the steps that many tests share, and MoveClock
 * replaces waiting. Amounts are usually noted before a request, because the reply changes the same
 * records. The last part lets requests fail or makes the server faulty, and checks that the client
 * keeps its records.
 */
#include <gmock/gmock.h>

#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/MissionRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/social/MessageInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/CombatReport.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/TribeInfo.h"
#include "tests/net/protocol/Conversation.h"
#include "tests/net/protocol/ConversationIds.h"

namespace {

using namespace Row;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::Gt;
using testing::IsEmpty;
using testing::Lt;
using testing::Not;
using testing::Pair;

// Adds battles to Conversation. A listener keeps the latest battle and its defenders in the two
// members below, and Fight passes the battle's id on to the request that ends it.
class ConversationWithBattles : public Conversation {
 protected:
  static constexpr int Hour = 3600;

  ConversationWithBattles() {
    // A refusal has to arrive here as a null battle: Fight does not clear `combat` beforehand, and
    // tests expect it to throw even after earlier victories.
    Listen(Net::OnCreateCombatInstData, [this](CombatInst* begun, TribeInst*, const std::vector<AvatarInst*>& theirs) {
      combat = begun;
      defenders = theirs;
    });
  }

  // Begins and finishes a battle, and fetches the tribe. Returns what the tribe has gained and lost.
  Wealth Fight(CombatType type, int target_tribe_id, int target_id, int stars = 0b111) {
    // The battle must have begun before it can be finished, because its id comes with the reply.
    // `stars` has one bit for each star, so 0b101 means two of the three, and 0 means a defeat.
    // Each battle is reported with 60 seconds and 2 collected souls.
    Net::SubmitCombatInstCreate(type, Tribe().ID, target_tribe_id, target_id, false);
    WaitForReplies();
    if (!combat) throw std::runtime_error("the battle was refused");
    Net::SubmitCombatInstFin(combat->ID, 60, stars > 0, stars, 2);
    Net::SubmitGetTribeByID(Tribe().ID);
    return Step();
  }

  static void ExpectPaid(Wealth change, const ProductStacks& rewards) {
    // An empty list would make the loop below check nothing.
    EXPECT_THAT(rewards, Not(IsEmpty()));
    // The change has one total for each product, so the rewards are brought into that form first.
    // Only the listed products are compared; the tribe may have gained or paid others as well.
    for (const ProductStack& each : CommonManager::ConvertStorageListToDict(rewards)) {
      EXPECT_EQ(change[each.ProtoID], each.Count) << "of product " << each.ProtoID;
    }
  }

  // Ends an event at a port, and returns the reward. Usually the port then waits for the next event.
  Wealth FinishEvent(TaskInst& port, TaskState next = TaskState::Waiting) {
    // Afterwards `shown` contains only the rewards of this event, so that a test can pass it to
    // ExpectPaid.
    shown.clear();
    const Wealth change = Step(Net::SubmitTryFinishPortEvent(port.ID));
    EXPECT_EQ(port.MyState(), next);
    return change;
  }

  // Counts the islands that have an opponent, whose id is in TargetID. A conquered island has 0
  // there.
  static int IslandsToFightFor() {
    const std::vector<IslandInst*> islands = Tribe().IslandInstList();
    return static_cast<int>(std::ranges::count_if(islands, [](const IslandInst* each) { return each->TargetID > 0; }));
  }

  CombatInst* combat = nullptr;
  std::vector<AvatarInst*> defenders;
};

// --- battles and ranks ---

TEST_F(ConversationWithBattles, AVictoryGivesRewardsAndOpensTheNextLevel) {
  Enter("grown");
  ASSERT_FALSE(Tribe().FindTaskInstByProtoID(Graveyard));
  const TaskData& level = *TaskOf(BoneBeach).MyData();
  // A defeat costs the power of the level and changes nothing else, so the whole change is
  // compared.
  EXPECT_EQ(Fight(CombatType::Task, 0, BoneBeach, 0), (Wealth{{Power, -level.Power()}}));
  Wealth change = Fight(CombatType::Task, 0, BoneBeach, 0b101);
  EXPECT_EQ(change[Gold], level.Money);
  EXPECT_EQ(change[Exp], level.Exp);
  EXPECT_EQ(change[Souls], 2);  // only the number of souls that Fight reports as collected
  EXPECT_TRUE(Tribe().FindTaskInstByProtoID(Graveyard));
  // The stars of several victories are combined: 0b101 and 0b011 together give 0b111, which are
  // three stars, although neither battle has won them all.
  Fight(CombatType::Task, 0, BoneBeach, 0b011);
  EXPECT_EQ(TaskOf(BoneBeach).GetFinishStars(), 3);
  EXPECT_GT(Fight(CombatType::Task, 0, BoneBeach)[Souls], 2) << "all souls, because the tribe has won all stars";
}

TEST_F(ConversationWithBattles, AWarriorJoinsOnlyAfterTheFirstVictory) {
  Enter("young");
  Fight(CombatType::Task, 0, Shallows);
  Fight(CombatType::Task, 0, Wreck);
  // A young tribe begins with three avatars, so one warrior has joined.
  EXPECT_EQ(Tribe().AvatarInstList().size(), 4u);
  for (const AvatarInst* warrior : Tribe().RecruitedAvatars(AvatarType::Warrior)) {
    // Each recruited warrior must also have brought an order, which names him by his id.
    const auto is_his = [warrior](const OrderInst& order) { return order.OrderFromID == warrior->ID; };
    EXPECT_TRUE(Tribe().FindChild<OrderInst>(is_his)) << warrior->Name;
  }
  // Listens only from here on, so it checks the second victory over this level and not the first.
  // A warrior among the rewards would have an id that AvatarDB contains.
  Listen(Net::OnFinishCombatData, [](int, const ProductStacks& rewards) {
    for (const ProductStack& each : rewards) EXPECT_FALSE(DataBank().AvatarDB.Find(each.ProtoID));
  });
  Fight(CombatType::Task, 0, Wreck);
}

// The player wins a rank, then loses a battle and has to wait, and ends the waiting time with diamonds.
TEST_F(ConversationWithBattles, TheArenaGivesRanksAndMakesLosersWait) {
  Enter("grown");
  std::vector<TribeInst*> opponents;
  Listen(Net::OnGetPKTribeListData, [&opponents](const std::vector<TribeInst*>& tribes) { opponents = tribes; });
  Step(Net::SubmitGetRandomPKTribes(Tribe().CurRank, 20, 3));
  ASSERT_EQ(opponents.size(), 3u);
  // Keeps the first three opponents, because the listener replaces the list with each reply.
  const std::vector<TribeInst*> first = opponents;
  for (int tap = 0; tap < 2; ++tap) {
    Step(Net::SubmitGetRandomPKTribes(Tribe().CurRank, 20, 3));
    for (const TribeInst* each : opponents) EXPECT_EQ(std::ranges::count(first, each), 0) << each->Name;
  }
  ASSERT_EQ(opponents.size(), 3u);
  // The winner takes over the rank of the loser, so it is noted before the fight.
  const int rank = opponents[0]->CurRank;
  EXPECT_EQ(Fight(CombatType::PK, opponents[0]->ID, 0), (Wealth{{Stars, CommonManager::MyCommonData().PKAttackWin}}));
  EXPECT_EQ(Tribe().CurRank, rank);

  Fight(CombatType::PK, opponents[0]->ID, 0, 0);
  // After the defeat the server refuses the next duel until the waiting time is over. Fight turns
  // the refusal into an exception, and the player gets one warning.
  EXPECT_THROW(Fight(CombatType::PK, opponents[1]->ID, 0), std::runtime_error);
  EXPECT_EQ(warnings.size(), 1u);
  EXPECT_LT(Step(Net::SubmitResetPKRankCD())[Diamonds], 0);
  Fight(CombatType::PK, opponents[1]->ID, 0);

  std::vector<TribeRankInfo> ranks;
  Listen(Net::OnGetRankListData, [&ranks](TribeRankType, const std::vector<TribeRankInfo>& list) { ranks = list; });
  for (const EnumName& each : TribeRankType::Names()) {
    const TribeRankType type(each.Value);
    Net::SubmitGetTribeInstIdListByRank(type, 100);
    Step(Net::SubmitGetTribeInstCurRankByStar(type, Tribe().ID));
    // Ranks count from 1 and the list from 0. If the tribe is not in the list, at() throws and the
    // test fails instead of reading past the end.
    EXPECT_EQ(ranks.at(static_cast<std::size_t>(Tribe().GetRankByType(type) - 1)).Name, "grown") << each.Name;
  }
  // The client takes the reward in its own records first, and the request then reports it to the
  // server.
  const ProductStacks reward = Tribe().GetRankReward(0);
  ExpectPaid(Step(Net::SubmitGetRankReward(Tribe().ID, 0)), reward);
}

TEST_F(ConversationWithBattles, ConqueredIslandsPayTribute) {
  Enter("grown");
  const int tribute = Tribe().GetTotalIslandTribute(Gold);
  ASSERT_GT(tribute, 0);
  EXPECT_NEAR(Step(Net::SubmitGatherTotalIslandRes(Gold))[Gold], tribute, 1);
  EXPECT_EQ(Tribe().GetTotalIslandTribute(Gold), 0);

  IslandInst& island = *Tribe().FindChild<IslandInst>([](const IslandInst& each) { return each.TargetID > 0; });
  // The search writes the new opponent into the same record, so the old one is saved first.
  const int first_holder = island.TargetID;
  EXPECT_LT(Step(Net::SubmitSearchIslandInstPkTribe(island.ID, IfTooEarly::PayDiamonds))[Diamonds], 0);
  EXPECT_NE(island.TargetID, first_holder);
  Step(Net::SubmitGetIslandInstByTribeInst(island.ID));
  // Taken before the fight, because the victory changes the island: it loses its opponent and gets
  // another product.
  const ProductStacks prize = island.Rewards();
  ExpectPaid(Fight(CombatType::Island, island.TargetID, island.ID), prize);
  EXPECT_THAT(defenders, Not(IsEmpty()));
  EXPECT_EQ(island.TargetID, 0);
  EXPECT_EQ(island.ProductID, CommonManager::WoodsProductID) << "islands alternate between gold and wood";
}

TEST_F(ConversationWithBattles, OneIslandIsLostEachDay) {
  Enter("grown");
  // On each day the tribe conquers the only island that still has an opponent, and after 24 hours
  // exactly one has an opponent again.
  for (int day = 1; day <= 2; ++day) {
    const auto islands = Tribe().IslandInstList();
    const IslandInst& held = **std::ranges::find_if(islands, [](const IslandInst* each) { return each->TargetID > 0; });
    Fight(CombatType::Island, held.TargetID, held.ID);
    ASSERT_EQ(IslandsToFightFor(), 0);
    MoveClock(86400);
    ASSERT_TRUE(WaitUntil([] { return IslandsToFightFor() == 1; }));
  }
  Step();
  MailInst& mail = *Tribe().MailInstList().back();
  EXPECT_GT(IslandInfo::GetInst(mail.ObjID)->TargetID, 0);
  // Copied before the request, which also deletes the mail.
  const ProductStacks tribute = mail.RewardList();
  ExpectPaid(Step(Net::SubmitReadMail(mail.ID, true)), tribute);
}

TEST_F(ConversationWithBattles, PowerRecoversUpToItsMaximum) {
  constexpr int Day = 86400;
  Enter("grown");
  const int most = Tribe().MaxPower();
  ASSERT_EQ(Tribe().Power, most);
  // The day passes while the power is at its maximum, so it must not be credited later: right
  // after the battle, the refresh still gives most - price.
  MoveClock(Day);
  const int price = -Fight(CombatType::Task, 0, Shallows, 0)[Power];
  Step(Net::SubmitRefreshTribePower(Tribe().ID));
  EXPECT_EQ(Tribe().Power, most - price);
  MoveClock(14 * Day);
  Step(Net::SubmitRefreshTribePower(Tribe().ID));
  EXPECT_EQ(Tribe().Power, most);
}

// The reply for a replay contains a copy of the player's tribe. Each action in the replay must belong to this copy or
// to the attacker.
TEST_F(ConversationWithBattles, AReplayDoesNotChangeTheTribe) {
  Enter("grown");
  const auto& defences = Tribe().IslandCombatInstList;
  const CombatInst& lost = **std::ranges::find_if(defences, [](const auto& each) { return each->AttackWin; });
  // The checks are in the listener, so without this flag the test would pass if the reply never
  // came.
  bool has_come = false;
  Listen(Net::OnGetCombatReplayDatas, [&](int, TribeInst* attacker, TribeInst* target,
                                          const std::vector<ActionInst*>& actions) {
    has_come = true;
    ASSERT_TRUE(attacker && target && !actions.empty());
    // The copy of the tribe has an id of its own, moved by CombatDeltaID, which keeps it apart
    // from the player's tribe in the records.
    EXPECT_EQ(target->ID, Tribe().ID + CommonManager::CombatDeltaID);
    EXPECT_EQ(target->GetHomeGrade(), Tribe().GetHomeGrade());
    int shots_from_towers = 0;
    for (const ActionInst* action : actions) {
      const int actor = action->ActionInstID;
      // Null if the actor is not a building. It is dereferenced only for the two kinds of action
      // that belong to buildings, and the actors of all others are looked up among the avatars.
      const BuildingInst* building = BuildingInfo::GetInst(actor);
      const bool is_shot = action->ActionTypeValue == ActionType::BuildngUseSkill;
      const bool is_by_building = is_shot || action->ActionTypeValue == ActionType::BuildingDeath;
      const TribeInst* owner = is_by_building ? building->MyTribeInst() : AvatarInfo::GetInst(actor)->MyTribeInst();
      EXPECT_TRUE(owner == attacker || owner == target);
      shots_from_towers += is_shot && owner == target;
    }
    EXPECT_GT(shots_from_towers, 0);
  });
  // Asks for the replay twice, because the second reply brings copies with the same ids again.
  // Neither may change the wealth of the tribe.
  for (int time = 0; time < 2; ++time) EXPECT_THAT(Step(Net::SubmitGetCombatRelayDatas(lost.ID)), IsEmpty());
  EXPECT_TRUE(has_come);

  EXPECT_EQ(std::ranges::count_if(defences, [](const auto& each) { return IsNews(*each); }), 1);
  CombatInst& won = **std::ranges::find_if(defences, [](const auto& each) { return each->DefenceDiamonds > 0; });
  const ProductStacks reward = won.GetDefenceRewards();
  ExpectPaid(Step(Net::SubmitGetCombatInstDefenceRewards(won.ID)), reward);
}

// --- levels, routes, ports and missions ---

TEST_F(ConversationWithBattles, SkipsAndResetsALevel) {
  Enter("grown");
  TaskInst& level = TaskOf(HardShallows);
  const int plays = level.GetRemainCountToday();
  // SkipLevel and ResetLevel decide in the client's own model whether the action is possible; the
  // request follows only if they agree.
  ASSERT_TRUE(level.SkipLevel(plays, PayWith::Goods));
  Wealth change = Step(Net::SubmitSkipTaskLevel(level.ID, plays, PayWith::Goods));
  // Each skipped play costs one ticket and the power of the level, and pays its gold.
  EXPECT_EQ(change[Tickets], -plays);
  EXPECT_EQ(change[Power], -plays * level.MyData()->Power());
  EXPECT_EQ(change[Gold], plays * level.MyData()->Money);
  EXPECT_EQ(level.GetRemainCountToday(), 0);

  const int price = level.GetLevelResetPrice().Count;
  ASSERT_TRUE(level.ResetLevel());
  EXPECT_EQ(Step(Net::SubmitResetTaskLevel(level.ID)), (Wealth{{Diamonds, -price}}));
  EXPECT_GT(level.GetRemainCountToday(), 0);

  change = Step(Net::SubmitTaskInstFin(Tribe().ID, FirstChapter, 3, 0));
  ExpectPaid(change, shown);
  // The chapter pays its reward only once: the same request changes nothing the second time.
  EXPECT_THAT(Step(Net::SubmitTaskInstFin(Tribe().ID, FirstChapter, 3, 0)), IsEmpty());
}

// A route leads to an island. There the player wins all battles of an exploration, and with them the island's throne,
// which pays rewards.
TEST_F(ConversationWithBattles, SailsToAnIslandAndExploresIt) {
  Enter("grown");
  TaskInst& route = TaskOf(OracleIsland);
  int treasure = 0, islands = 0;
  // Some steps bring the boat to an island or a treasure. The listener counts the islands and
  // keeps the id of the latest treasure.
  Listen(Net::OnTaskBoatGoForwardData, [&](TaskInst&, IslandInst* island, BoxInst* box) {
    islands += island != nullptr;
    if (box) treasure = box->ID;
  });
  for (int step = 0; step < route.MyData()->RootStep; ++step) {
    const int fare = route.GetForwardResources().Count;
    // A step costs exactly its fare in gold. A treasure that it finds pays nothing until it is
    // opened with a request of its own.
    EXPECT_EQ(Step(Net::SubmitTaskInstForwardBoat(route.ID, PayWith::Goods))[Gold], -fare);
    if (step == 0) {
      EXPECT_GT(Step(Net::SubmitGetBoxInstRewards(treasure, PayWith::GoodsAndDiamonds))[Gold], 0);
    }
  }
  EXPECT_EQ(route.FinishStars, 1);
  EXPECT_EQ(islands, 1);

  Step(Net::SubmitStartPortEvent(route.ID, IfTooEarly::PayDiamonds));
  // Once the exploration has started, CurEnermyTribeID of the route contains the id of the throne.
  const ThroneInst* throne = ThroneInfo::GetInst(route.CurEnermyTribeID);
  ASSERT_TRUE(throne);
  EXPECT_EQ(throne->TribeName(), "火山之子");
  for (const TaskData* battle : DataBank().GetChildTaskByEventType(OracleIsland, TaskEventType::Explorer)) {
    Fight(CombatType::Task, 0, battle->ID, 1);
  }
  EXPECT_EQ(throne->TribeInstID, Tribe().ID);
  const Wealth change = FinishEvent(route);
  ExpectPaid(change, shown);
  Step(Net::SubmitStartPortEvent(route.ID, IfTooEarly::PayDiamonds));
  for (const TaskInst* battle : route.GetChilds(OracleIsland, TaskEventType::Explorer)) {
    EXPECT_EQ(battle->FinishStars, 0) << "the level can be played again";
  }
  // After twice the reward time, two rounds of rewards are due.
  MoveClock(2 * CommonManager::MyCommonData().ThroneRewardTime);
  ExpectPaid(Step(Net::SubmitGatherThroneRewards(throne->ID)), *throne->GetRewardsByRounds(2));
}

TEST_F(ConversationWithBattles, TreasuresOnARouteStayUntilTheyAreTaken) {
  constexpr int GoldenSands = 120301;
  Enter("grown");
  TaskInst& route = TaskOf(GoldenSands);
  const auto treasures = [&route] {
    const std::vector<BoxInst*> boxes = route.BoxInstList();
    return std::ranges::count(boxes, BoxType::Treature, &BoxInst::Type);
  };
  for (int step = 0; step < route.MyData()->RootStep; ++step)
    Step(Net::SubmitTaskInstForwardBoat(route.ID, PayWith::GoodsAndDiamonds));
  EXPECT_EQ(treasures(), 2);
  // The sea map also sends the request of FinishEvent when it asks for the next event. It must not remove the
  // treasures.
  FinishEvent(route, TaskState::None);
  EXPECT_EQ(treasures(), 2);
}

TEST_F(ConversationWithBattles, FinishesADiscovery) {
  Enter("grown");
  TaskInst& port = PortOf(TaskEventType::Discover);
  BoxInst& box = *port.BoxInstList().at(1);
  const int price = box.Prices()->at(0).Count;
  EXPECT_EQ(Step(Net::SubmitStartPortEvent(port.ID, box.ID, PayWith::Goods)), (Wealth{{Gold, -price}}));
  EXPECT_THAT(Step(Net::SubmitTryFinishPortEvent(port.ID)), IsEmpty());  // the event is not finished yet
  EXPECT_LT(Step(Net::SubmitTryAchievePortEvent(port.ID, true))[Diamonds], 0);
  ExpectPaid(FinishEvent(port), box.Products());
  EXPECT_GT(port.BoxInstList().back()->GetTotalProductTime(), 3 * Hour) << "a few times a day";
}

TEST_F(ConversationWithBattles, FillsTheBoxesOfAMerchant) {
  Enter("grown");
  TaskInst& port = PortOf(TaskEventType::Carrier);
  Step(Net::SubmitStartPortEvent(port.ID, IfTooEarly::PayDiamonds));
  BoxInst& box = *port.BoxInstList().at(0);
  const ProductStack goods = box.Products().at(0);
  const int pay = box.Prices()->at(0).Count;
  // The tribe delivers the goods of one box and gets its price in gold at once.
  EXPECT_EQ(Step(Net::SubmitGoPortEvent(Tribe().ID, port.ID, box.ID, PayWith::Goods)),
            (Wealth{{goods.ProtoID, -goods.Count}, {Gold, pay}}));
  // With true, the event may be completed for diamonds, and it still pays gold.
  EXPECT_GT(Step(Net::SubmitTryAchievePortEvent(port.ID, true))[Gold], 0);
  const Wealth change = FinishEvent(port);
  ExpectPaid(change, shown);

  Step(Net::SubmitStartPortEvent(port.ID, IfTooEarly::PayDiamonds));
  BoxInst& heavy = *port.BoxInstList().at(0);
  // The model accepts the call for help before the request asks other players. Afterwards,
  // BindTargetID of the box contains the id of the share.
  ASSERT_TRUE(heavy.DoHelpMe(true, false));
  Step(Net::SubmitBoxInstHelpMe(true, heavy.ID, false));
  EXPECT_TRUE(ShareInfo::GetInst(heavy.BindTargetID));
}

TEST_F(ConversationWithBattles, AMerchantReturnsAfterSomeHours) {
  const float away = static_cast<float>(CommonManager::MyCommonData().CarrierCheckInTime);
  const int moored = CommonManager::MyCommonData().CarrierCheckOutTime;
  EXPECT_GT(away, 3 * Hour) << "a few times a day";
  Enter("grown");
  TaskInst& port = PortOf(TaskEventType::Carrier);
  Step(Net::SubmitStartPortEvent(port.ID, IfTooEarly::PayDiamonds));
  FinishEvent(port);  // the merchant leaves
  EXPECT_NEAR(port.RemainTime(), away, 5);
  // The clock goes past the whole visit of the next merchant: he arrives after `away` seconds,
  // leaves after `moored` more, and one hour later the one after him has `away - Hour` seconds
  // left.
  MoveClock(ToInt(away) + moored + Hour);
  FinishEvent(port);
  EXPECT_NEAR(port.RemainTime(), away - Hour, 5) << "the next merchant has been on the way since the last one left";
  MoveClock(7 * 24 * Hour);
  FinishEvent(port);
  MoveClock(1);  // one more second, in case the merchant arrives exactly now
  EXPECT_EQ(port.CheckPortEventState(), TaskState::Running) << "after a week, there is a merchant";
  EXPECT_GT(port.RemainTime(), Hour);
}

TEST_F(ConversationWithBattles, BuysOnTheMarketOfAPort) {
  Enter("sailor");
  TaskInst& port = PortOf(TaskEventType::Market);
  // One second after the market is due, so the event can start without diamonds: with
  // IfTooEarly::Fail, an early start would not be possible.
  MoveClock(CommonManager::MyCommonData().CarrierCheckInTime + 1);
  EXPECT_THAT(Step(Net::SubmitStartPortEvent(port.ID, IfTooEarly::Fail)), IsEmpty());
  BoxInst& box = *port.BoxInstList().at(0);
  const ProductStack goods = box.Products().at(0), price = box.Prices()->at(0);
  EXPECT_EQ(Step(Net::SubmitGoPortEvent(Tribe().ID, port.ID, box.ID, PayWith::Goods)),
            (Wealth{{goods.ProtoID, goods.Count}, {price.ProtoID, -price.Count}}));
  Step(Net::SubmitTryAchievePortEvent(port.ID, false));
  EXPECT_THAT(FinishEvent(port), IsEmpty());
}

TEST_F(ConversationWithBattles, TransportsGoldDespitePirates) {
  Enter("sailor");
  TaskInst& port = PortOf(TaskEventType::Transport);
  const BoxInst& load = *port.BoxInstList().at(1);  // pirates and a treasure are on the route of this ship
  const int cargo = load.Products().at(0).Count;
  Step(Net::SubmitStartPortEvent(port.ID, load.ID, PayWith::Goods));
  // Each of these requests sails the ship one stretch further. CurRootSpot then names the spot
  // where a box waits: first a treasure, then the pirates.
  Step(Net::SubmitGoPortEvent(Tribe().ID, port.ID, 0, PayWith::Goods));
  const int treasure = port.GetBoxInstListByPosition(port.CurRootSpot).at(0)->ID;
  EXPECT_THAT(Step(Net::SubmitGetBoxInstRewards(treasure, PayWith::GoodsAndDiamonds)), ElementsAre(Pair(Gt(0), Gt(0))));
  // Removes the treasure from the client's records, as the sea map does when the player has taken a treasure.
  BoxInfo::RemoveInst(*port.FindBoxInst(treasure), true);
  Step(Net::SubmitGoPortEvent(Tribe().ID, port.ID, 0, PayWith::Goods));
  const int pirates = port.GetBoxInstListByPosition(port.CurRootSpot).at(0)->ID;
  Net::SubmitCombatInstCreate(CombatType::Pirate, Tribe().ID, 0, pirates, false);
  WaitForReplies();
  // Reports a loss of 30 to the pirates. This needs the battle's id, hence the wait above. Fight
  // then begins another battle against the same pirates, and the loss still counts in the end: the
  // ship pays cargo - 30 gold.
  Net::SubmitReduceCombatPoint(combat->ID, 30);
  EXPECT_GT(Fight(CombatType::Pirate, 0, pirates)[Gold], 0);
  Step(Net::SubmitGoPortEvent(Tribe().ID, port.ID, 0, PayWith::Goods));
  Step(Net::SubmitTryAchievePortEvent(port.ID, false));
  EXPECT_EQ(FinishEvent(port, TaskState::None), (Wealth{{Gold, cargo - 30}}));
  EXPECT_THAT(FinishEvent(port, TaskState::None), IsEmpty()) << "the daily limit is reached";
  MoveClock(86400);
  EXPECT_THAT(FinishEvent(port), IsEmpty());
}

TEST_F(ConversationWithBattles, TheNextMissionBeginsAfterTheReward) {
  Enter("young");
  sandbox.Tell("game mission 1001");
  Step();
  MissionInst& first = *Tribe().FindMissionInstByProtoID(1001);
  // The next mission is the one whose parent is this mission. It must not exist before the reward
  // is taken.
  const int next_id = DataBank().GetMissionsByParent(MissionType::Newbie, first.ProtoID).at(0)->ID;
  ASSERT_FALSE(Tribe().FindMissionInstByProtoID(next_id));
  // Counts in the client first and then reports the same count to the server, which needs it
  // before it pays the reward.
  first.AddFinishCount(first.TotalCount());
  Net::SubmitMissionAddFinCount(first.ID, first.TotalCount());
  ASSERT_TRUE(first.GetReward(false));
  ExpectPaid(Step(Net::SubmitMissionGetReward(first.ID, false)), first.RewardList());
  EXPECT_TRUE(Tribe().FindMissionInstByProtoID(next_id));
}

TEST_F(ConversationWithBattles, AMissionFinishedInItsLastSecondGivesItsReward) {
  Enter("young");
  MissionInst& orders = *Tribe().FindMissionInstByProtoID(8113);
  const DateTime end = MissionInfo::GetInst(orders.ParentInstID)->ExpireTime();
  // Moves the clock to one second before the end, and the client finishes the mission in time.
  // Three seconds later, two after the end, the server gets the report and must still accept it.
  MoveClock(ToInt(end.SecondsSince(CommonManager::CurDateTime())) - 1);
  ASSERT_TRUE(orders.AddFinishCount(2));
  MoveClock(3);
  Net::SubmitMissionAddFinCount(orders.ID, 2);
  ASSERT_TRUE(orders.GetReward(false));
  ExpectPaid(Step(Net::SubmitMissionGetReward(orders.ID, false)), orders.RewardList());
}

TEST_F(ConversationWithBattles, TheDailyMissionForEliteLevelsBeginsOnceTheyAreOpen) {
  constexpr int EliteLevels = 6006, LevelsOfTheBay = 5;
  Enter("young");
  sandbox.Tell("game give 7 360");  // enough experience for the required grade
  // The five levels have consecutive ids, starting with Shallows. Before each battle the mission
  // must still be missing, so only the fifth victory may open it.
  for (int level = 0; level < LevelsOfTheBay; ++level) {
    EXPECT_FALSE(Tribe().FindMissionInstByProtoID(EliteLevels));
    Fight(CombatType::Task, 0, Shallows + level);
  }
  EXPECT_TRUE(Tribe().FindMissionInstByProtoID(EliteLevels));
}

// --- other players, eggs and the world boss ---

TEST_F(ConversationWithBattles, ReadsMailAndChats) {
  Enter("grown");
  sandbox.Tell("game mail 你好");
  Step();
  MailInst& mail = *Tribe().MailInstList().back();
  EXPECT_EQ(mail.Content, "你好");
  EXPECT_EQ(Step(Net::SubmitReadMail(mail.ID, true)), (Wealth{{Diamonds, 10}, {Woods, 100}}));
  EXPECT_THAT(Step(Net::SubmitReadMail(mail.ID, true)), IsEmpty());

  std::vector<SendError> results;
  Listen(Net::OnSendMessageData, [&results](SendError result) { results.push_back(result); });
  // Sends two lines without a pause, so the server accepts the first and refuses the second as too
  // quick.
  for (const char* line : {"大家好", "有人吗"}) Net::SubmitSendChatMessage(MessageType::World, 0, line);
  sandbox.Tell("game chat 欢迎");
  sandbox.Tell("game notice 小心");
  Step();
  EXPECT_THAT(results, ElementsAre(SendError::OK, SendError::TooQuick));
  // The line from the sandbox is the only message in the list: the notice appears as a warning,
  // and the player's own line is not there.
  ASSERT_EQ(Tribe().MessageInstList().size(), 1u);
  EXPECT_EQ(Tribe().MessageInstList()[0]->Words, "欢迎");
  EXPECT_THAT(warnings, ElementsAre("小心"));
}

TEST_F(ConversationWithBattles, MakesFriendsAndHelpsOthers) {
  Enter("grown");
  const int neighbour = Neighbours().at(3)->ID;
  Step(Net::SubmitAddFriend(neighbour));
  // The methods for gifts change the client's records, and the request after each of them tells
  // the server the same.
  ASSERT_TRUE(Tribe().SendGiftToFriends(neighbour));
  Step(Net::SubmitSendFriendGift(neighbour));
  const ProductStacks gift = *Tribe().GetGiftFromFans(0);
  ExpectPaid(Step(Net::SubmitGetFansGift(0)), gift);
  Step(Net::SubmitRemoveFriend(neighbour));
  EXPECT_FALSE(Tribe().IsMyFriend(neighbour));
  const std::size_t fans = Tribe().FansInstList().size();
  sandbox.Tell("game fan");
  Step();
  EXPECT_EQ(Tribe().FansInstList().size(), fans + 1);

  MoveClock(86400);  // a day later, other tribes call for help again
  Step(Net::SubmitGetWorldShareInstList(ShareType::PortCarrier));
  const ShareInst& share = *Net::GetWorldShareInstList(ShareType::PortCarrier).at(0);
  const ProductStack goods = share.Products().at(0);
  Wealth change = Step(Net::SubmitTryFinishShareInst(share.ID, false));
  EXPECT_EQ(change[goods.ProtoID], -goods.Count);
  ExpectPaid(change, shown);

  Step(Net::SubmitGetWorldShareInstList(ShareType::IslandExplorer));
  const ShareInst& call = *Net::GetWorldShareInstList(ShareType::IslandExplorer).at(0);
  change = Fight(CombatType::HelpMe, 0, call.ID);
  ExpectPaid(change, *call.Rewards());
  EXPECT_GT(change[CommonManager::FriendshipProductID], 0);
  // The delivery to the merchant and the won battle each count as one help.
  EXPECT_EQ(Tribe().FinishHelpMeCountTotal, 2);
  EXPECT_EQ(call.MyState(), ShareState::Finished);
  EXPECT_THROW(Fight(CombatType::HelpMe, 0, call.ID), std::runtime_error);
}

TEST_F(ConversationWithBattles, BreaksEggs) {
  Enter("grown");
  std::size_t finds = 0;
  Listen(Net::OnDoBreakEggData, [&finds](int, bool, const ProductStacks& list) { finds = list.size(); });
  EXPECT_THAT(Step(Net::SubmitDoBreakEgg(SmallHammer, false, false)),
              Each(Pair(Gt(0), Gt(0))));  // the first egg is free
  EXPECT_GT(finds, 0u);
  EXPECT_EQ(Tribe().FreeBombCountToday, 1);
  EXPECT_EQ(Step(Net::SubmitDoBreakEgg(SmallHammer, true, true))[SmallHammer], -1);
  const int price = Tribe().GetBombPrice(BigBomb, true, 10)->Count;
  const ProductData& bomb = *DataBank().GetProductData(BigBomb);
  // Breaks 100 eggs for this price, as the fixed reward of 100 * ResourceNum1 shows. The request
  // after it costs ten times as much.
  auto hundred = Step(Net::SubmitDoBreakEgg2(BigBomb, false, true));
  EXPECT_EQ(hundred[Diamonds], -price);
  EXPECT_GE(hundred[bomb.ResourceID1], 100 * bomb.ResourceNum1) << "each egg also gives a fixed reward";
  const auto thousand = Step(Net::SubmitDoBreakEgg3(BigBomb, false, true));
  int worth = 0;
  for (const auto& [product, count] : thousand) {
    // Counts only gains. The price appears as a negative number of diamonds and must not reduce
    // the worth.
    if (count > 0) worth += CommonManager::ConvertResourcesToDiamond(product, count);
  }
  EXPECT_EQ(thousand.at(Diamonds), -10 * price);
  EXPECT_GT(worth, 10 * price);
  EXPECT_GT(finds, 10u) << "the event reports all eggs, although the panel shows only ten";
  MoveClock(86400);
  Step(Net::SubmitGetTribeByID(Tribe().ID, true));
  EXPECT_EQ(Tribe().GetFreeSmallBombCountToday(), 0) << "there are free eggs again each day";
}

TEST_F(ConversationWithBattles, DefeatsTheWorldBoss) {
  Enter("grown");
  Step(Net::SubmitGetActivitiesByType(ActivityType::World, false));
  ActivityInst& boss = *ActivityInfo::GetActivitiesByType(ActivityType::World).at(0);
  EXPECT_THAT(boss.RankDataList, Not(IsEmpty()));
  Step(Net::SubmitCreateNewPlayer(boss.ID));
  ASSERT_TRUE(boss.TargetTribeInst());
  const int left = boss.TargetScore;
  // The sandbox takes 7 points from the boss and the player 100, so 107 are missing afterwards.
  sandbox.Tell("game boss 7");
  Step(Net::SubmitDoPlayerAction(boss.ID, PlayerAction::AttackBoss, 100));
  EXPECT_EQ(boss.TargetScore, left - 107);
  // Both attacks wait here until the activity has been fetched again, which clears the list.
  EXPECT_EQ(boss.WaitToSyncActions.size(), 2u);
  Step(Net::SubmitGetActivityInst(boss.ID));
  EXPECT_THAT(boss.WaitToSyncActions, IsEmpty()) << "the ranking already contains them";
  // The boss has left - 107 points, so an attack with `left` defeats him. The whole attack counts
  // for the reward, 100 + left in total, although fewer points remained.
  Step(Net::SubmitDoPlayerAction(boss.ID, PlayerAction::AttackBoss, left));
  EXPECT_TRUE(boss.PlayerWin);
  EXPECT_EQ(boss.RankDataList.at(0).Name, "grown");
  ExpectPaid(Step(Net::SubmitFinishActivity(boss.ID)),
             ActivityInfo::GetRewardsByRank(boss.ProtoID, true, 1, left + 100));
  EXPECT_THAT(Step(Net::SubmitFinishActivity(boss.ID)), IsEmpty());
}

// Only one player at a time can fight the boss of a hunt. A player who is refused must not keep others from fighting.
TEST_F(ConversationWithBattles, CannotJoinAHuntAfterTheDailyLimit) {
  Enter("grown");
  MoveClock(24 * 3600);  // moves to the second day, because friends begin no hunts on the first
  Step(Net::SubmitGetActivitiesByType(ActivityType::BossTask, false));
  const ActivityInst& hunt = *ActivityInfo::GetActivitiesByType(ActivityType::BossTask).at(0);
  while (Tribe().GetRemainBossTaskCountToday() > 0) Fight(CombatType::Act, 0, hunt.ID, 0);
  // The lost battles above have used up the daily limit, so this attempt to join must be refused.
  // The fetched hunt then shows a free place: CurPlayerInstID is 0.
  Step(Net::SubmitCreateNewPlayer(hunt.ID));
  Step(Net::SubmitGetActivityInst(hunt.ID));
  EXPECT_EQ(hunt.CurPlayerInstID, 0);
  EXPECT_FALSE(hunt.GetPlayerInstByTribeInstID(Tribe().ID));
}

TEST_F(ConversationWithBattles, AFriendBeginsANewHuntAfterYesterdaysHasEnded) {
  Enter("grown");
  const DateTime now = CommonManager::CurDateTime();
  // Goes to 23:00 of the next day. From noon, for example, the midnight that ends the next day is
  // 36 hours away, so the clock moves by 35 hours.
  MoveClock(static_cast<int>(now.Midnight().AddDays(2).SecondsSince(now)) - Hour);
  const auto hunts = [] { return ActivityInfo::GetActivitiesByType(ActivityType::BossTask); };
  Step(Net::SubmitGetActivitiesByType(ActivityType::BossTask, false));
  const int yesterdays = hunts().at(0)->ID;
  // Now it is 00:30, and after the next move 01:30. Only then has the old hunt ended and another,
  // with a new id, begun.
  MoveClock(Hour + Hour / 2);
  Step(Net::SubmitGetActivitiesByType(ActivityType::BossTask, false));
  EXPECT_EQ(hunts().size(), 1u) << "the hunt of yesterday is still running";
  MoveClock(Hour);
  EXPECT_TRUE(
      WaitUntil([&] { return std::ranges::any_of(hunts(), [&](auto* each) { return each->ID != yesterdays; }); }));
}

// --- what time brings ---

TEST_F(ConversationWithBattles, EliteLevelsAreReplacedByLevelsForTheCurrentGrade) {
  constexpr int EliteLevels = 1501, Levels = 9, ForGrade12 = 150401, ForGrade14 = 150501;
  Enter("grown");
  sandbox.Tell("game give 50 1000");  // gives the tribe 1000 points of power
  TaskInst& elite_levels = TaskOf(EliteLevels);
  EXPECT_EQ(elite_levels.CurEnermyTribeID, ForGrade12);
  // CurEnermyTribeID contains the elite level to be played next. It is read anew for each battle,
  // as the victories move it on, and after the ninth it is 0.
  for (int level = 0; level < Levels; ++level) Fight(CombatType::Task, 0, elite_levels.CurEnermyTribeID);
  EXPECT_EQ(elite_levels.CurEnermyTribeID, 0);
  sandbox.Tell("game give 7 20000");  // gives the tribe 20000 points of experience
  // New levels come when the time of the old ones is over, now for the higher grade.
  MoveClock(CommonManager::MyCommonData().EliteTaskDuration);
  EXPECT_TRUE(WaitUntil([&] { return elite_levels.CurEnermyTribeID == ForGrade14; }));
}

TEST_F(ConversationWithBattles, RewardsOfTheFirstContestsComeByMail) {
  Enter("grown");
  const auto mails = [](const std::string& title) {
    const std::vector<MailInst*> all = Tribe().MailInstList();
    return std::ranges::count(all, title, &MailInst::Title);
  };
  MoveClock(7 * 24 * 3600);
  EXPECT_TRUE(WaitUntil([&] { return mails("冲级大赛") == 1 && mails("战力大赛") == 1; }));
  EXPECT_THAT(Tribe().MailInstList().back()->RewardIDs, Contains(Diamonds));
  EXPECT_THAT(ActivityInfo::GetActivitiesByType(ActivityType::GradeRank), IsEmpty());
}

TEST_F(ConversationWithBattles, ANewDayIsCountedAndFansSendPower) {
  Enter("grown");
  MoveClock(24 * 3600);
  // The fans send on their own after the day has changed, so the test waits for a push instead of
  // a reply.
  EXPECT_TRUE(WaitUntil([] {
    return std::ranges::any_of(Tribe().FansInstList(),
                               [](const FansInst* fan) { return CommonManager::IsToday(fan->LastSendGiftTime()); });
  }));
  Step(Net::SubmitGetTribeByID(Tribe().ID, true));
  EXPECT_EQ(Tribe().TotalLoginDaysCount, 2);
}

// --- when things go wrong ---

TEST_F(ConversationWithBattles, RequestsThatTheTribeCannotPayAreRefused) {
  Enter("young");
  // Takes 9999 of each of these products, so that the tribe cannot pay for the requests below.
  for (const char* product : {"1", "4", "5", "50"}) sandbox.Tell(std::string("game take ") + product + " 9999");
  Step();
  const int bakery = BuildingOf(Bakery).ID, spearman = AvatarOf(Spearman).ID;
  // The requests are sent without asking the model first, so the server has to refuse what the
  // tribe cannot pay.
  Net::SubmitBuildingUpgradeNow(BuildingOf(Lumberyard).ID);
  Net::SubmitBuildingInstUpgradeByDiamond(BuildingOf(Lumberyard).ID);
  Net::SubmitBuildingAddProductSlot(bakery, Flatbread, PayWith::GoodsAndDiamonds);
  Net::SubmitFactorNow(bakery, Flatbread);
  Net::SubmitFinishOrder(Tribe().OrderInstList().at(0)->ID, PayWith::GoodsAndDiamonds, 0);
  Net::SubmitSellProduct(Flatbread, 1, false);
  Net::SubmitSellProduct(Flatbread, 1, true);
  Net::SubmitBuyGoodsCode(Tribe().ID, "gold500");
  Net::SubmitBuyPowerByDiamonds();
  Net::SubmitGetMonthlyCardDiamonds();
  Net::SubmitRecruitAvatarInst(DragonGuard, PayWith::GoodsAndDiamonds);
  Net::SubmitAvatarStartUp(spearman, PayWith::GoodsAndDiamonds);
  Net::SubmitAvatarInstPlusStar(spearman);
  Net::SubmitFeedAvatarByProduct(spearman, 1);
  Net::SubmitBuyHorseByTH(Tribe().ID, Stag, PayWith::GoodsAndDiamonds);
  Net::SubmitDoBreakEgg2(BigBomb, false, true);
  Net::SubmitCombatInstCreate(CombatType::Task, Tribe().ID, 0, Shallows, false);
  WaitForReplies();
  // std::exchange empties the list as it is counted, so that Step begins without old refusals.
  EXPECT_EQ(std::exchange(refusals, {}).size(), 1u)
      << "only the refusal for the horse is an error code, because its reply cannot say no";
  EXPECT_THAT(Step(), IsEmpty());
  EXPECT_EQ(warnings.size(), 4u);  // warnings about the upgrade, the flatbread, the refining and the battle
}

// Sends requests about buildings, orders, warriors, tasks and so on, all with the same id. As a record is only of one
// kind, most of them are wrong. Tests use them to check that wrong requests, or faulty replies, do no harm.
void SendRequestsAbout(int id) {
  // Nothing here waits, so callers must end with Step or WaitForReplies before they compare
  // anything.
  Net::SubmitBuildingUpgradeNow(id);
  Net::SubmitBuildingInstUpgradeByDiamond(id);
  Net::SubmitBuildingAddProductSlot(id, Flatbread, PayWith::Goods);
  Net::SubmitBuildingFinishWork(id, /*use_diamond=*/true, /*only_top=*/true);
  Net::SubmitBuildingTryMine(id);
  Net::SubmitGatherStorage2Tribe(id, {{Woods, 0}});
  Net::SubmitRefreshMarket(id, /*manual=*/true, /*use_diamond=*/true);
  Net::SubmitGatherThroneRewards(id);
  Net::SubmitFinishOrder(id, PayWith::GoodsAndDiamonds, /*combat_inst_id=*/0);
  Net::SubmitRemoveOrderByID(id, /*use_diamonds=*/true);
  Net::SubmitAvatarStartUp(id, PayWith::GoodsAndDiamonds);
  Net::SubmitAvatarInstStartEvolution(id, PayWith::GoodsAndDiamonds);
  Net::SubmitAvatarInstPlusStar(id);
  Net::SubmitEquipUp2(id, /*slot=*/0);
  Net::SubmitAddAvatarInstPower(id, PayWith::GoodsAndDiamonds);
  Net::SubmitAvatarInstChangePosition(0, id, /*position=*/0);  // in group 0
  Net::SubmitCombatInstFin(id, /*total_time=*/1, /*is_win=*/true, /*stars=*/1, /*souls=*/1);
  Net::SubmitSkipTaskLevel(id, /*times=*/1, PayWith::GoodsAndDiamonds);
  Net::SubmitTaskInstForwardBoat(id, PayWith::GoodsAndDiamonds);
  Net::SubmitGetBoxInstRewards(id, PayWith::GoodsAndDiamonds);
  Net::SubmitSearchIslandInstPkTribe(id, IfTooEarly::PayDiamonds);
  Net::SubmitStartPortEvent(id, id, PayWith::Goods);
  Net::SubmitGoPortEvent(AccountInfo::TribeInstID, id, id, PayWith::Goods);
  Net::SubmitTryAchievePortEvent(id, /*use_diamond=*/true);
  Net::SubmitTryFinishPortEvent(id);
  Net::SubmitMissionGetReward(id, /*skip=*/true);
  Net::SubmitReadMail(id, /*deleted=*/true);
  Net::SubmitBoxInstHelpMe(true, id, /*use_diamond=*/true);  // asks all players
}

TEST_F(ConversationWithBattles, RequestsAboutRecordsOfOthersAreRefused) {
  Enter("grown");
  const TribeInst& other = *Neighbours().at(1);
  // Needed for the loops below: it brings the other tribe's buildings, avatars and tasks into the
  // client's records, and with them the ids.
  Net::SubmitGetTribeByID(other.ID, true);
  WaitForReplies();
  // Covers zero, a negative id, and the id of a tribe where a building, an order or a mail would
  // be expected.
  for (const int id : {0, -1, other.ID}) SendRequestsAbout(id);
  for (const BuildingInst* each : other.BuildingInstList()) SendRequestsAbout(each->ID);
  SendRequestsAbout(other.AvatarInstList().back()->ID);
  for (const TaskInst* each : other.TaskInstList()) {
    SendRequestsAbout(each->ID);
    for (const BoxInst* box : each->BoxInstList()) SendRequestsAbout(box->ID);
  }
  EXPECT_THAT(Step(), IsEmpty());
}

// Runs its test once for each word in Faults. The test completes the word to a command such as
// "game cut-off".
class FaultyServer : public ConversationWithBattles, public testing::WithParamInterface<const char*> {};

// The server refuses all requests, cuts off its replies, or fills them with nonsense. The client must not believe that
// the store is empty.
TEST_P(FaultyServer, DoesNotEmptyTheStoreOfTheClient) {
  Enter("grown");
  const Wealth before = WealthOfClient();
  // Ids of several kinds of records, so that some of the requests are valid and the client has to
  // handle faulty replies to them. They are collected while the server still works.
  const std::vector<int> ids{BuildingOf(Store).ID,
                             BuildingOf(Bakery).ID,
                             Tribe().OrderInstList().at(0)->ID,
                             AvatarOf(Archer).ID,
                             TaskOf(Shallows).ID,
                             PortOf(TaskEventType::Carrier).ID,
                             Tribe().IslandInstList().at(1)->ID};
  sandbox.Tell(std::string("game ") + GetParam());
  for (const int id : ids) SendRequestsAbout(id);
  for (const auto ask :
       {Net::SubmitBuyPowerByDiamonds, Net::SubmitBuyPowerByAD, Net::SubmitDoCheckIn, Net::SubmitGetMonthlyCardDiamonds,
        Net::SubmitGetVipDailyRewards, Net::SubmitGetReturnRewards, Net::SubmitGetAdCount}) {
    ask();
  }
  Net::SubmitRefreshTribePower(Tribe().ID);
  Net::SubmitDoBreakEgg(SmallHammer, true, true);
  Net::SubmitCombatInstCreate(CombatType::Task, Tribe().ID, 0, Shallows, false);
  Net::SubmitGetBuildingByID(ids[0]);
  WaitForReplies();
  Wealth after = WealthOfClient();
  for (const auto& [product, count] : before) {
    // Negative product numbers and stocks below 50 are exempt: a stock of 30 that falls to 0
    // passes, but one of 80 that falls to 0 fails.
    EXPECT_TRUE(product < 0 || count < 50 || after[product] != 0) << "product " << product;
  }
}
INSTANTIATE_TEST_SUITE_P(Faults, FaultyServer, testing::Values("refusing", "cut-off", "nonsense"));

// The last part of the test runs without a connection, so no request can be sent. Some requests report a change that
// the client has already made in its own records, such as SubmitGetRankReward. If such a request cannot be sent, the
// next call of Dispatch reports its failure. Most requests also make the client connect again (OnGameServerMissing).
TEST_F(ConversationWithBattles, APendingRequestEndsWithAnswerRefusalOrDisconnection) {
  Enter("young");
  std::vector<NetProtocol> failed;
  PendingRequest request;
  Listen(Net::OnRequestFailed, [&](NetProtocol id) {
    // When the client reports the end of a request, the request must no longer count as pending.
    // The same is checked for the success below.
    EXPECT_FALSE(request);
    failed.push_back(id);
  });
  Listen(Net::OnMakeNewItemData, [&] { EXPECT_FALSE(request); });
  for (const char* command : {"game good", "game refusing"}) {
    sandbox.Tell(command);
    // Assigns and checks at once: the listeners need the request in this variable, and it must be
    // pending after it has been sent.
    EXPECT_TRUE(request = Net::SubmitMakeNewItem(Bracer));
    EXPECT_TRUE(WaitUntil([&] { return !request; }));
  }
  // Without an answer, only the lost connection can end this request.
  sandbox.Tell("game silent");
  request = Net::SubmitDoCheckIn();
  sandbox.Tell("game drop");
  EXPECT_TRUE(WaitUntil([&] { return !request; }));
  EXPECT_THAT(failed, ElementsAre(NetProtocol::EVENT_MGS_MAKE_NEW_ITEM,  // the reply refuses the item
                                  NetProtocol::EVENT_MGS_MAKE_NEW_ITEM, NetProtocol::EVENT_MGS_DO_CHECK_IN));

  int reconnections = 0;
  Listen(Net::OnGameServerMissing, [&reconnections] { ++reconnections; });
  // Returns false because there is no connection. The failure is reported not inside this call but
  // by the next Dispatch, and this request does not make the client connect again.
  EXPECT_FALSE(Net::SubmitGetRankReward(1, 0));
  Requests::Dispatch();
  EXPECT_EQ(failed.back(), NetProtocol::EVENT_MGS_GET_RANK_REWARD) << "the client has already changed its model";
  EXPECT_EQ(reconnections, 0);
  EXPECT_FALSE(CanSend(Guard::OwnTribe));
  EXPECT_FALSE(Net::SubmitMakeNewItem(Bracer));
  // CanSend raises the event too, so the two calls above make 2.
  EXPECT_EQ(reconnections, 2);
}

}  // namespace
