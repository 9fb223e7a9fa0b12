/*
 * Takes shares, the requests for help of a tribe, from their creation to their end. A share leaves
 * the lists when its life time is over or when a helper finishes it, either directly through
 * TryFinishShare or by winning a battle bound to it. For a merchant's box, finishing the share
 * also finishes the box, so share, box and task have to fit together. The tests move the clock by
 * hand to let the time run out.
 */
#include "data/rows/CommonData.h"
#include "model/social/ShareInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/CombatInst.h"
#include "tests/model/tasks/TaskTest.h"

namespace {

class Shares : public TaskTest {
 protected:
  // Each share comes from tribe 7 and carries 3 loaves of bread. For a merchant's box, proto_id is
  // the ID of the box.
  static ShareInst* Share(ShareType type, float life_time, bool to_world = false, int proto_id = 0) {
    return ShareInfo::GenerateShareInst(to_world, proto_id, 0, 7, type, 0, life_time, {{Bread, 3}});
  }
};

TEST_F(Shares, ATribeListsItsRequestForHelpUntilItsTimeIsOver) {
  ShareInst* island = Share(ShareType::IslandExplorer, 600);
  ShareInst* port = Share(ShareType::PortCarrier, 100, true);
  // With a life time of 0 the share is over at once and appears in no list.
  Share(ShareType::VIP, 0);
  const auto list = [&](ShareAudience audience) { return tribe->GetShareList(ShareType::None, audience); };
  EXPECT_EQ(list(ShareAudience::Any), std::vector({island, port}));
  EXPECT_EQ(list(ShareAudience::World), std::vector({port}));
  // Exactly the life time of the port's share, so 0 seconds left already counts as over. Its
  // object can still be read after ShareInfo has dropped it.
  Clock::Advance(100);
  EXPECT_EQ(list(ShareAudience::Any), std::vector({island}));
  EXPECT_EQ(port->MyState(), ShareState::Deleted);
  EXPECT_FALSE(ShareInfo::GetInst(port->ID));
  EXPECT_EQ(tribe->ShareInstList.size(), 1u);
}

TEST_F(Shares, AllPlayersSeeRunningShares) {
  ShareInst* shown = Share(ShareType::IslandExplorer, 600, true);
  ShareInst* over = Share(ShareType::IslandExplorer, 5, true);
  Share(ShareType::IslandExplorer, 600);
  const auto world = [] { return ShareInfo::GetWorldShares(ShareType::IslandExplorer); };
  EXPECT_EQ(world(), std::vector({shown, over}));
  Clock::Advance(5);
  Heard changed(ShareInst::OnShareInstChangeStateData);
  // The clock alone changes no state. The first attempt to help finds the time used up and marks
  // the share as expired, and the second finds it so already, which is why one change is heard.
  EXPECT_FALSE(over->TryFinishShare(20));
  EXPECT_FALSE(over->TryFinishShare(20));
  EXPECT_EQ(over->MyState(), ShareState::Expired);
  EXPECT_EQ(changed.Lines.size(), 1u);
  EXPECT_EQ(world(), std::vector({shown}));
  CommonManager::ClearAllInsts();
  EXPECT_TRUE(world().empty());
}

TEST_F(Shares, TheRemainingTimeCanOnlyBeSetWhileAShareIsRunning) {
  ShareInst* share = Share(ShareType::IslandExplorer, 600);
  share->SetRemainTime(120);
  Clock::Advance(20);
  EXPECT_FLOAT_EQ(share->RemainTime(), 100);
  share->ChangeState(ShareState::Finished);
  // The share is no longer running, so the 500 is ignored and the 100 seconds from before remain.
  share->SetRemainTime(500);
  EXPECT_FLOAT_EQ(share->RemainTime(), 100);
}

// A player calls for help with a box of goods that a merchant wants. The helper gets the price of the box and some
// stars.
TEST_F(Shares, HelpingWithAMerchantsBoxPaysThePriceOfTheBox) {
  constexpr int Box = 61;
  const ProductStack thanks{CommonManager::StarProductID, CommonManager::MyCommonData().ShareHelpCredit};
  // 3 loaves at 10 each give the 30 pieces of money expected below while the box is unknown.
  DataBank().ProductDB.Find(Bread)->Money = 10;
  ShareInst* share = Share(ShareType::PortCarrier, 600, true, Box);
  EXPECT_FALSE(share->TryFinishShare(20));  // fails, because the box does not exist
  EXPECT_EQ(share->Rewards(), ProductStacks({{CommonManager::MoneyProductID, 30}, thanks}))
      << "computed from the goods, as the box of another player is not known";
  EXPECT_EQ(Share(ShareType::IslandExplorer, 600)->Rewards(), ProductStacks({{Bread, 3}, thanks}));

  AddTaskRow(20, TaskType::Port, TaskEventType::Carrier);
  TaskInst* port = AddTask(20, 1);
  port->State = TaskState::Running;
  port->LastUpdateTimeOA = port->LastStartTimeOA = Ago(0);
  BoxInst* box = AddBox(Box, *port, BoxType::PortCarrier, {{Bread, 3}});
  EXPECT_FALSE(share->TryFinishShare(20));  // fails, because the box needs no help
  // A running task is not enough: the box itself must be asking for help before anyone can finish
  // the share.
  box->State = BoxState::HelpMe;
  EXPECT_EQ(share->Rewards(), ProductStacks({box->Prices()->front(), thanks}));
  EXPECT_TRUE(share->TryFinishShare(20));
  EXPECT_EQ(box->FinishTribeInstID, 20);
  EXPECT_EQ(box->MyState(), BoxState::Finish);
  EXPECT_EQ(share->FinishTribeInstID, 20);
  EXPECT_EQ(share->MyState(), ShareState::Finished);
  EXPECT_TRUE(ShareInfo::GetWorldShares(ShareType::PortCarrier).empty());

  // A battle for a merchant's box, which fills the box: the rewards are those that the server has sent.
  box->State = BoxState::HelpMe;
  // Both states are set back by hand, because the help above has finished the share and the box.
  share->State = ShareState::Running;
  CombatInst* combat = Add<CombatInst>(1);
  combat->CombatTypeValue = CombatType::HelpMe;
  // The battle is bound to the share, not to the box, and reaches the box through it.
  combat->BindID = share->ID;
  combat->IsFinished = false;
  combat->SaveRewards(true, {{Bread, 9}});
  combat->FinishCombat(60, true, 1, port);
  EXPECT_EQ(share->MyState(), ShareState::Finished);
  // The 9 loaves saved before the end are kept and not replaced by the price of the box.
  EXPECT_EQ(combat->GetAttackRewards(), ProductStacks({{Bread, 9}}));
}

}  // namespace
