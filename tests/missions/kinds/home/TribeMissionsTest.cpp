/*
 * Plays the tribe's own missions in the village: logins, daily tasks, payments, the tribe's grade
 * and name, fans, calls for help and the horse. A test adds its mission rows first, then enters as
 * a prepared tribe and begins or guides a mission; after that it taps what the hand shows, changes
 * the tribe's data or tells the sandbox to act. The tribe and the mission records are shared state
 * that replies change later, so the checks come after a wait for the achievement or for the
 * replies. Several tests cover both ways to achieve a mission: by an event while it is live, and
 * by what the tribe had done before it began.
 */
#include "app/Common.h"
#include "app/openers/MissionOpeners.h"
#include "app/panels/UIBaseMask.h"
#include "data/rows/CommonData.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "net/protocol/messages/StoreMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "tests/missions/kinds/home/OnVillageMission.h"

namespace {

class TribeMissions : public OnVillageMission {
 protected:
  // The tests add no rows for these two missions, so both ids must exist in the data that the game
  // loads.
  static constexpr int VipDaily = 6102, MonthCard = 6103;

  // Reports a payment to the sandbox as a server would see it. "d300,30" becomes "game pay
  // d300,30," followed by the account, the tribe and the game server, so a test must have entered
  // before it calls this. On return the payment has reached the tribe and the replies are in, so
  // that callers can check missions at once.
  void Pay(const std::string& code_and_price) {
    const int payments = Tribe().PaymentCount;
    sandbox.Tell(FormatText("game pay {0},{1},{2},{3}", code_and_price, AccountInfo::AccountID, Tribe().ID,
                            TribeMessages::GetConnectedGameServerID()));
    // The count from before the command is captured by value; a payment is noticed only because
    // the tribe's count exceeds it.
    Await([payments] { return Tribe().PaymentCount > payments; });
    AwaitReplies();
  }
};

// --- daily missions ---

TEST_F(TribeMissions, TheHandLeadsFromTheSeaMapToTodaysCheckIn) {
  AddOwn("MissionCheckIn", R"(TotalCount="3" Star1="3" Star2="7" Star3="9")", MissionType::Main);
  Enter("young");
  Begin(Own);
  GoToSea();
  Guide(6001);
  Follow({"UIBtnBackToHome", "UIBtnIcon"});
  AwaitHand();
  Snap("CheckIn");
  TapHand();
  AwaitAchieved(6001);
  AwaitReplies();
  EXPECT_EQ(Count(Own), 1) << "though both the tribe and the reply tell of it";
}

// The login days are a running total that the tribe keeps. The count of 5009 equals that total,
// and the test's own mission, which needs 5, is achieved as it begins because the total was set to
// 5 just before.
TEST_F(TribeMissions, ALoginAchievesTheDailyPowerAndTheLoginDays) {
  AddOwn("MissionDailyLogin", R"(TotalCount="5")");
  Enter("young");
  AwaitAchieved(6101);
  EXPECT_EQ(Count(5009), Tribe().TotalLoginDaysCount);
  Tribe().TotalLoginDaysCount = 5;
  Begin(Own);
  EXPECT_TRUE(IsAchieved(Own));
}

// Showing the board is not enough: in both rounds the mission is still open while the entry
// Mission6002 is visible, and only the close button achieves it. The second round reaches the
// board by the hand instead of by a call.
TEST_F(TribeMissions, TheDailyBoardCountsWhenItClosesWithOrWithoutGuidance) {
  AddOwn("MissionDailyMission", R"(TotalCount="1")");
  Enter("guided");
  Begin(Own);
  UIManager::ShowUIMissionBoard(MissionType::Daily);
  AwaitShown("Mission6002");
  EXPECT_FALSE(IsAchieved(Own));
  ClickSoon("UIBtnClose");
  AwaitAchieved(Own);

  BeginAnew(Own);
  Guide(Own);
  FollowHandUntil([] { return IsShown("Mission6002"); });
  EXPECT_FALSE(IsAchieved(Own));
  ClickSoon("UIBtnClose");
  AwaitAchieved(Own);
}

// The run times of 0.8 and 1.4 seconds choose the moments for the pictures, so a change to the
// animation's length means adjusting them. The landing achieves nothing; the tap on the button
// does.
TEST_F(TribeMissions, TheFigureFliesToTheButtonForAutomaticDevelopment) {
  AddOwn("MissionDevelop", R"(TotalCount="1")");
  Enter("young");
  Guide(Own);
  Run(0.8f);
  Snap("DevelopShown");
  Guide(Own);
  Run(1.4f);
  Snap("DevelopFlies");
  EXPECT_EQ(AwaitHand(), "ObjBtnBG");
  Snap("DevelopLanded");
  EXPECT_TRUE(IsShown("UIBtnDevelop/UISpriteLog"));
  EXPECT_FALSE(IsAchieved(Own));
  TapHand();
  AwaitAchieved(Own);
}

// --- payments ---

TEST_F(TribeMissions, APaymentAchievesTheMissionsForPayersAndVips) {
  // The payment brings this mission to 1 of 2, and the experience given at the end brings the
  // rest. The same payment counts 2 for mission 7002, so the missions do not all count payments
  // alike.
  AddOwn("MissionPayReturn", R"(TotalCount="2")", MissionType::PayReturn);
  Enter("young");
  Begin(Own);
  EXPECT_EQ(Count(Own), 0);
  EXPECT_FALSE(IsAchieved(VipDaily));
  Guide(7001);
  Follow({"UIBtnPay"});
  Pay("d300,30");
  EXPECT_TRUE(IsAchieved(4001));
  EXPECT_TRUE(IsAchieved(7001));
  EXPECT_TRUE(IsAchieved(VipDaily));
  EXPECT_EQ(Count(7002), 2);
  EXPECT_EQ(Count(Own), 1);
  sandbox.Tell("game give 7 50");  // gives the tribe 50 points of experience
  AwaitAchieved(Own);
}

TEST_F(TribeMissions, TheVipsGiftIsGivenOnceADay) {
  constexpr int Tickets = 19;
  Enter("guided");
  const Ref<MissionBase> mission = Begin(VipDaily);
  const int tickets = Tribe().GetRemainProductStorage(Tickets);
  // Copied, because the mission object is gone by the time the gift is compared.
  const ProductStack gift = mission->MyData()->RewardList().at(0);
  mission->GetReward(false);
  // The second request goes out before the reply to the first can arrive. The tickets may still
  // rise by one gift only.
  mission->GetReward(false);
  // The reference turns empty once the mission has been removed, which shows that the reward went
  // through.
  Await([&mission] { return !mission; });
  AwaitReplies();
  EXPECT_EQ(Tribe().GetRemainProductStorage(Tickets), tickets + gift.Count);

  // Beginning the mission again on the same day must find it finished, not open it for a second
  // gift.
  BeginAnew(VipDaily);
  EXPECT_EQ(Record(VipDaily)->MyStep(), MissionStep::Finished);
}

TEST_F(TribeMissions, TheHandLeadsToTheMonthCardWhichPaysAtOnce) {
  Enter("young");
  Guide(MonthCard);
  Follow({"UIBtnPay"});
  EXPECT_EQ(AwaitHand(), "UIBtnBuy");
  Run(1);
  Snap("MonthCard");
  EXPECT_FALSE(IsAchieved(MonthCard));
  Pay("card30,30");
  ASSERT_TRUE(IsAchieved(MonthCard));

  // Read after the payment, so that diamonds which the purchase itself may bring do not blur the
  // daily amount. Product 1 in the reward is the diamonds: the balance must rise by exactly that
  // number.
  const int diamonds = Tribe().Diamond, daily = CommonManager::MyCommonData().MonthlyCardDiamonds;
  EXPECT_EQ(Record(MonthCard)->GetCurRewards(0), (ProductStacks{{1, daily}}));
  Live(MonthCard)->GetReward(false);
  Await([] { return Record(MonthCard)->MyStep() == MissionStep::Finished; });
  AwaitReplies();
  EXPECT_EQ(Tribe().Diamond, diamonds + daily);
}

// --- the tribe ---

TEST_F(TribeMissions, TheGradeThatTheTribeHasAlreadyCounts) {
  // The tribe "rising" has grade 12 and lacks a single point for grade 13. So the count starts at
  // 12 instead of 0, and one point completes it.
  AddOwn("MissionTribeGrade", R"(TotalCount="13")");
  Enter("rising");
  Begin(Own);
  EXPECT_EQ(Count(Own), 12);
  sandbox.Tell("game give 7 1");  // gives the tribe 1 point of experience
  AwaitAchieved(Own);
}

TEST_F(TribeMissions, TheDialogForTheTribesNameClosesOnlyWithAName) {
  AddOwn("MissionTribeName", R"(TotalCount="1")");
  Enter("young");
  Guide(Own);
  AwaitShown("InputBox");
  Run(0.5f);
  Snap("TribeName");
  EXPECT_FALSE(IsShown("UIBtnClose"));
  // Neither a click on the mask behind the dialog nor going back may dismiss it; the typing below
  // needs the input box to be still there.
  Click(Common::CurMaskUI()->Object().Name());
  Back();
  Run(0.5f);
  EXPECT_FALSE(IsShown("UIMyHeroInfo"));
  Type("InputBox", "椰风部落");
  ClickSoon("UIBtnYes");
  AwaitAchieved(Own);
}

// Confirming the present name without a change is enough. In the second half nobody opens the
// dialog: a ChangeNameCount of 1 achieves the mission as soon as it begins.
TEST_F(TribeMissions, ANameThatWasChosenEarlierCounts) {
  AddOwn("MissionTribeName", R"(TotalCount="1")");
  Enter("young");
  Guide(Own);
  AwaitShown("InputBox");
  Type("InputBox", Tribe().Name);
  ClickSoon("UIBtnYes");
  AwaitAchieved(Own);

  Tribe().ChangeNameCount = 1;
  BeginAnew(Own);
  EXPECT_TRUE(IsAchieved(Own));
}

TEST_F(TribeMissions, ARefusedNameDoesNotCount) {
  const std::string refused = "椰风部落";
  AddOwn("MissionTribeName", R"(TotalCount="1")");
  Enter("young");
  // A copy, since the tribe's name changes during the test and is compared with this one
  // afterwards.
  const std::string before = Tribe().Name;
  Guide(Own);
  AwaitShown("InputBox");
  sandbox.Tell("game refuse EVENT_MGS_CHANGE_TRIBEINSTNAME");
  Type("InputBox", refused);
  ClickSoon("UIBtnYes");
  // The client takes the new name at once and puts the old one back when the refusal arrives.
  // Without this first wait, the second could succeed before anything had changed.
  Await([&] { return Tribe().Name == refused; });
  Await([&] { return Tribe().Name == before; });
  // Leaves time for an achievement that would wrongly come late.
  Run(1);
  EXPECT_FALSE(IsAchieved(Own));
  Logged();  // discards the logged message about the refused request
}

TEST_F(TribeMissions, EachNewFanCountsAtOnce) {
  Enter("young");
  Guide(5020);
  AwaitSaid(Texts::Get("HowToGetFans"));
  Follow({"BtnFriend"});
  AwaitShown("UISNSBoard");
  EXPECT_EQ(Count(5020), 3);
  sandbox.Tell("game fan");
  AwaitAchieved(5020);
}

TEST_F(TribeMissions, TheHandLeadsFromTheSeaMapToTheCallsForHelp) {
  AddOwn("MissionHelpMe", R"(TargetID="8" TotalCount="1")");
  Enter("guided");
  Begin(Own);
  GoToSea();
  Guide(5021);
  Follow({"UIBtnBackToHome", "UIButtonFriend"});
  ClickSoon("UIBtnHelp");
  AwaitAchieved(5021);
  EXPECT_EQ(Count(Own), 0) << "it waits for an explorer's call, and this was a carrier's";
}

// Both missions need 5 and begin with 3 earlier helps on the tribe's account. The plain one starts
// at 3, the one with OnlyFriend at 0, because the total does not tell who was helped. The template
// must be declared before mission 9902 begins, as its row names it.
TEST_F(TribeMissions, EarlierHelpCountsUnlessOnlyFriendsCount) {
  AddOwn("MissionHelpMe", R"(TotalCount="5")");
  AddOther(9902, "HelpAFriend", R"(TotalCount="5")");
  Enter("young");
  Templates::Declare("Mission/HelpAFriend", R"(<MissionHelpMe OnlyFriend="true"/>)");
  Tribe().FinishHelpMeCountTotal = 3;
  Begin(Own);
  Begin(9902);
  EXPECT_EQ(Count(Own), 3);
  EXPECT_EQ(Count(9902), 0);
}

// The waiting mission begins first and has to notice a mission that does not yet run. Taking the
// reward of 6101 leaves it open, while taking that of 9902, which has the type Boat, achieves it.
TEST_F(TribeMissions, AMissionCanWaitForAnotherThatStartsLater) {
  AddOwn("MissionPointMission", R"(TargetID="109" TotalCount="1")");
  AddOther(9902, "MissionDailyPower", R"(TotalCount="1")", MissionType::Boat);
  Enter("young");
  Begin(Own);
  Begin(6101).GetReward(false);
  EXPECT_FALSE(IsAchieved(Own)) << "one of another type";
  Begin(9902).GetReward(false);
  AwaitAchieved(Own);
}

TEST_F(TribeMissions, ALevelThatWasWonEarlierCountsForTheMissionAboutIt) {
  AddOwn("MissionPointMission", R"(TargetID="108" TaskID="110101" TotalCount="1")");
  Enter("guided");
  Begin(Own);
  EXPECT_TRUE(IsAchieved(Own));
}

// Buying the horse does not achieve the mission; the tribe's chief has to ride it, which the
// change button brings about. Between the two steps the live mission is created again from its
// record, and the hand must still find the next button.
TEST_F(TribeMissions, TheHandLeadsThroughTheHomeBuildingToTheHorse) {
  AddOwn("MissionHorse", R"(TargetID="7003" TotalCount="1")");
  Enter("guided");
  Guide(Own);
  Follow({At(GreatHouse), "BtnOperation", "UIBtnBG", "UIBtnIcon"});
  AwaitHand();
  Snap("Horse");
  Follow({"UIBtnBuy"});
  Live(Own)->Create(*Record(Own));  // the same call as after a new login
  EXPECT_FALSE(IsAchieved(Own));
  Follow({"UIBtnChange"});
  AwaitAchieved(Own);
  EXPECT_EQ(Tribe().MasterAvatarInst()->HorseInstID, 7003);
}

}  // namespace
