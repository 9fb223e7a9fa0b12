/*
 * Plays missions about warriors through the game's panels against a sandbox server, and checks
 * both the progress they count and the button the guide hand points at. Mission rows are added
 * first, then Enter() loads a prepared tribe, and Begin() or Guide() starts a mission, the latter
 * with the hand. Taps, clicks or direct calls to the model then make progress, which shows in
 * Record(row)->FinishCount and IsAchieved(). Requests are answered later, so the tests wait for
 * replies, frames or panels before they check a result. Claiming a reward does not always end a
 * mission at once, as open panels can keep it live.
 */
#include <gmock/gmock.h>

#include "app/network/TribeCorrection.h"
#include "app/openers/ArenaOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "tests/support/OnMission.h"
#include "ui/battle/prepare/UIBattleFormation.h"

namespace {

class WarriorMissions : public OnMission {
 protected:
  static constexpr int Row = 9401;
  static constexpr int Spearman = 100500, Archer = 100501, Drake = 100400, DragonGuard = 100401, CrocKing = 100902;

  // Dereferences the result of the search at once, so call it only after Enter() and for a kind of
  // warrior that the tribe owns.
  static AvatarInst& Own(int proto_id) { return *Tribe().FindAvatarInstByProtoID(proto_id); }

  // Adds the row of a mission whose ParentID is 9400. Call it before Enter(), as the tests here
  // do. A second mission in the same test needs its own row, usually Row + 1. Target 0 names no
  // warrior.
  void AddStep(const std::string& kind, int target, int count, int row = Row) {
    AddMission(FormatText(R"(ID="{0}" Type="101" ParentID="9400" TargetID="{1}" TotalCount="{2}" PrefabName="{3}" )"
                          R"(ResourceID1="1" ResourceNum1="5")",
                          row, target, count, kind));
  }
  // Follows the guide hand until the panel of the formation is open.
  void FollowHandToFormation() {
    // The condition does more than check: it also clicks UIBtnGo whenever it is evaluated.
    FollowHandUntil([] {
      // If the panel with the mission's details is open, its button UIBtnGo lets the guide hand show the way.
      Hand::Click("UIBtnGo");
      // The panel where warriors are chosen is UIBattleGroup. UIBattleFormation is a different
      // panel, which only the last test opens.
      return IsShown("UIBattleGroup");
    });
  }
  // Claims the reward, and returns whether the mission has ended.
  bool Claim(int row = Row) {
    // The mission must still be live here, as the pointer is used unchecked. A result of false is
    // no failure: several tests expect it while panels are open, and see the mission end after
    // closing them.
    Live(row)->GetReward(false);
    AwaitReplies();
    return !Live(row);
  }
};

// The mission asks for grade 2 and counts the archer's present grade 1 at once, so a single
// upgrade takes it from 1 to 2 and achieves it.
TEST_F(WarriorMissions, AnUpgradeMissionEndsWhenBothPanelsAreClosed) {
  AddStep("MissionWarriorUpgrade", Archer, 2);
  Enter("young");
  sandbox.Tell("game give 6 100");  // gives the tribe 100 souls
  const MissionBase& mission = Guide(Row);
  EXPECT_EQ(Record(Row)->FinishCount, 1) << "the grade that the warrior has already";
  // The mission may not be ready for action right after Guide(), so the test waits before it
  // follows the hand.
  Await([&mission] { return mission.CanAction; });
  FollowHandToFormation();
  EXPECT_EQ(AwaitHand(), "MyAvatarItem");
  Snap("HandOnSeat");
  TapHand();
  EXPECT_EQ(TapHand(), "UIBtnAddExp");
  EXPECT_EQ(TapHand(), "UIBtnConfirm");
  EXPECT_TRUE(IsAchieved(Row));
  // The spearman still has his first grade, which shows that the hand chose the archer's seat and
  // not just any seat.
  EXPECT_EQ(Own(Spearman).Grade, 1);

  EXPECT_FALSE(Claim());
  ClickSoon("UIWarriorUpgrade/UIBtnClose");
  Frame();
  // The upgrade panel was opened from the formation, which is still open below it. That is enough
  // to keep the mission live.
  EXPECT_TRUE(Live(Row));
  ClickSoon("UIBattleGroup/UIBtnClose");
  Frame();
  EXPECT_FALSE(Live(Row));
}

// One upgrade of the spearman is seen by three missions with different rules: the daily one adds
// 1, the goal takes the highest grade in the tribe, and the step for the archer keeps the archer's
// own grade.
TEST_F(WarriorMissions, ADailyMissionCountsUpgradesAndAGoalTheHighestGrade) {
  constexpr int Daily = Row + 1, Goal = 5004;
  AddStep("MissionWarriorUpgrade", Archer, 20);
  AddMission(FormatText(R"(ID="{0}" Type="3" TotalCount="3" PrefabName="MissionWarriorUpgrade")", Daily));
  Enter("guided");
  Begin(Row);
  AvatarInst& spearman = Own(Spearman);
  // The upgrade happens directly in the model, without a panel. So the test itself reports the
  // finished upgrade and then the changed model, before it reads the counts.
  spearman.Upgrade(true);
  AvatarMessages::OnAvatarInstFinishUpgradeData(true, &spearman, false);
  Requests::OnModelChanged();
  EXPECT_EQ(Record(Daily)->FinishCount, 1);
  EXPECT_EQ(Record(Goal)->FinishCount, spearman.Grade);
  EXPECT_EQ(Record(Row)->FinishCount, Own(Archer).Grade);

  AvatarMessages::OnAvatarStartUpgradeData(&Own(Archer), PayWith::Goods, true);
  // No reply or frame is awaited before this check, so the step has to change during the call
  // itself.
  EXPECT_EQ(Record(Row)->MyStep(), MissionStep::WaitToAchieve);
}

TEST_F(WarriorMissions, TheHandDisappearsWhenAnotherButtonAchievesTheGoal) {
  AddStep("MissionWarriorUpgrade", Archer, 2);
  Enter("young");
  sandbox.Tell("game give 6 100");  // gives the tribe 100 souls
  AwaitReplies();
  Guide(Row);
  FollowHandUntil([] { return IsShown("UIWarriorUpgrade"); });
  EXPECT_EQ(AwaitHand(), "UIBtnAddExp");
  ClickSoon("UIBtnAvatarUpgrade");
  AwaitAchieved(Row);
  // Gives a delayed hand a second to show up, so that the check does not pass merely because it
  // came too early.
  Run(1);
  EXPECT_FALSE(Common::CurIndicator());
}

// The mission asks for an upgrade of the archer, so the guide hand points at the button that upgrades him. If the
// player selects another warrior, the guide hand has to disappear.
TEST_F(WarriorMissions, TheHandNeverPointsAtTheUpgradeOfAnotherWarrior) {
  AddStep("MissionWarriorUpgrade", Archer, 2);
  Enter("young");
  sandbox.Tell("game give 6 100");  // gives the tribe 100 souls
  AwaitReplies();
  Guide(Row);
  FollowHandUntil([] { return IsShown("UIWarriorUpgrade"); });
  EXPECT_EQ(AwaitHand(), "UIBtnAddExp");
  const auto tap_card = [this](int warrior) { ClickSoon(FormatText("UIWarriorUpgrade/Card_{0}", warrior)); };
  // The hand has to vanish with the selection itself, so nothing is awaited between this tap and
  // the check.
  tap_card(Spearman);
  EXPECT_FALSE(Common::CurIndicator());
  tap_card(Archer);
  EXPECT_EQ(AwaitHand(), "UIBtnAddExp");
  // Selecting the archer again makes the hand due after a short delay. Leaving him after 0.2
  // seconds checks that the pending hand is dropped too.
  tap_card(Archer);
  Run(0.2f);
  tap_card(Spearman);  // selects the other warrior just before the hand would appear
  // Checks frame by frame, because a hand that shows up for a single frame would be missed by one
  // check at the end.
  for (int frame = 0; frame < 30; ++frame) {
    Frame();
    EXPECT_FALSE(Common::CurIndicator());
  }
  // Opens the confirmation for the spearman's upgrade. The hand must not point there either,
  // though it would for the archer.
  ClickSoon("UIBtnAddExp");
  AwaitShown("UIWarriorLevelUpConfirm");
  Run(1);
  EXPECT_FALSE(Common::CurIndicator());
}

// Claiming the reward of step 1008 starts step 1014 without a call to Guide(). The hand then has
// to leave the goal for the spearman and lead to the archer's upgrade.
TEST_F(WarriorMissions, ATutorialStepThatStartsByItselfEndsOtherGuidance) {
  constexpr int LastStep = 1008, StepForArcher = 1014, GoalForSpearman = 5043;
  Enter("young");
  sandbox.Tell("game give 6 100");  // gives the tribe 100 souls
  Begin(LastStep).DoMissionAction(1);
  AwaitReplies();
  Guide(GoalForSpearman);
  // Waits until the hand for the goal is visible, so that there really is other guidance to end.
  AwaitHand();
  Live(LastStep)->GetReward(false);
  HearDialog();
  EXPECT_TRUE(Live(StepForArcher));
  for (const char* target : {"UIBtnIcon", "MyAvatarItem", "UIBtnAddExp"}) {
    EXPECT_EQ(AwaitHand(), target);
    Run(1);  // the player looks at the screen before the next tap
    TapHand();
  }
}

// The first mission asks for a certain grade of the archer, mission 5004 for a certain grade of any warrior. If the
// tribe has too few souls, the hand points at the price in souls. A tap on it shows where to get more.
TEST_F(WarriorMissions, IfSoulsAreMissingTheHandPointsAtWhereToGetThem) {
  constexpr int Goal = 5004;  // for any warrior
  AddStep("MissionWarriorUpgrade", Archer, 4);
  Enter("young");
  sandbox.Tell("game give 6 1");  // gives the tribe 1 soul
  AwaitReplies();
  Guide(Row);
  FollowHandUntil([] { return IsShown("UIWarriorUpgrade"); });
  for (const char* target : {"UIBtnAddExp", "UIBtnConfirm", "UIPriceItemSoul"}) EXPECT_EQ(TapHand(), target);
  AwaitShown("UIProductInfo");

  // Closes the panels, so that the next guidance has to find its way from the start.
  UIManager::ClearUIs();
  Guide(Goal);
  FollowHandUntil([] { return IsShown("UIWarriorUpgrade"); });
  // No soul has been given since the confirmed upgrade, so the hand points at the price without a
  // tap on UIBtnAddExp. With one more soul, the part below starts at that button again.
  EXPECT_EQ(AwaitHand(), "UIPriceItemSoul");

  UIManager::ClearUIs();
  sandbox.Tell("game give 6 1");  // gives the tribe 1 soul
  AwaitReplies();
  Guide(Goal);
  FollowHandUntil([] { return IsShown("UIWarriorUpgrade"); });
  EXPECT_EQ(AwaitHand(), "UIBtnAddExp");
  // Holding the button spends souls without UIBtnConfirm, so this is a second way to run out of
  // them.
  Press("UIBtnAddExp");
  Run(0.5f);
  Release("UIBtnAddExp");
  EXPECT_EQ(AwaitHand(), "UIPriceItemSoul") << "also after a long press";
}

// The stars need 1, 20 and 30. The archer meets the first as soon as the mission begins, so its
// reward is due before the refused upgrade, and the refusal must not cost the player that star.
TEST_F(WarriorMissions, AStarIsPaidEvenIfAnActionForTheNextStarIsRefused) {
  AddMission(FormatText(R"(ID="{0}" Type="10" TargetID="{1}" TotalCount="1" Star1="1" Star2="20" Star3="30" )"
                        R"(PrefabName="MissionWarriorUpgrade")",
                        Row, Archer));
  Enter("young");
  sandbox.Tell("game give 6 100");  // gives the tribe 100 souls
  Begin(Row);
  AwaitReplies();
  ASSERT_TRUE(IsAchieved(Row));
  sandbox.Tell("game refuse EVENT_MGS_AVATARINST_USE_EXPWATER");
  UIManager::ShowUIWarriorLevelUpConfirm(Own(Archer));
  ClickSoon("UIWarriorLevelUpConfirm/UIBtnConfirm");
  Frame();
  Live(Row)->GetReward(false);
  AwaitReplies();
  // After a refusal the tribe is corrected to match the server. Checking earlier could see a state
  // that is about to be replaced.
  Await([] { return !TribeCorrection::IsUnderWay(); });
  // The first star is paid, and the mission now waits for 20, which the archer has not reached.
  EXPECT_FALSE(IsAchieved(Row));
  Logged();  // discards the logged message about the refused request
}

TEST_F(WarriorMissions, ProgressThatOnlyTheServerCountsIsShown) {
  constexpr int Newcomer = 100401, Warriors = 5003;
  // The high target of 20 keeps both missions running, so that the test can read their counts
  // after an upgrade.
  AddStep("MissionWarriorUpgrade", CrocKing, 20);
  AddStep("MissionWarriorUpgrade", Archer, 20, Row + 1);
  Enter("guided");
  for (const auto& [row, warrior] : {std::pair(Row, CrocKing), std::pair(Row + 1, Archer)}) {
    Begin(row);
    // The grade is read before the upgrade, as the expected count is one more than that: a warrior
    // of grade 4 would have to give 5.
    const int grade = Own(warrior).Grade;
    UIManager::ShowWarriorUpgrade(nullptr, nullptr, Own(warrior));
    ClickSoon("UIBtnAvatarUpgrade");
    AwaitReplies();
    EXPECT_EQ(Record(row)->FinishCount, grade + 1);
    ClickSoon("UIWarriorUpgrade/UIBtnClose");
    Run(0.5f);
  }
  // Goal 5003 counts the warriors of the tribe. The count is compared with its earlier value, so
  // the test does not depend on the size of the tribe.
  const int warriors = Record(Warriors)->FinishCount;
  sandbox.Tell(FormatText("game give {0} 1", Newcomer));
  AwaitReplies();
  EXPECT_EQ(Record(Warriors)->FinishCount, warriors + 1);
}

TEST_F(WarriorMissions, IfTheBestWarriorCannotBeUpgradedTheTribeHasToGrowFirst) {
  constexpr int Goal = 5004;
  Enter("guided");
  Claim(Goal);  // claims the first reward, because the warriors of this tribe have already reached the first goal
  EXPECT_TRUE(Begin(Goal).CanAction);
  // Raises the spearman to the highest grade the tribe allows. Rewards are claimed on the way, so
  // that the goal moves on and ends up asking for a grade above that limit.
  while (Own(Spearman).Grade < Tribe().MaxWarriorGrade()) {
    Own(Spearman).Upgrade(true);
    Requests::OnModelChanged();
    if (IsAchieved(Goal)) Claim(Goal);
  }
  EXPECT_TRUE(Own(Archer).CanUpgrade(PayWith::Goods)) << "but that would not help to reach the goal";
  // The goal looks at the highest grade only. The archer's possible upgrade must not make the hand
  // appear, and the player is told the reason instead.
  EXPECT_FALSE(Guide(Goal).CanAction);
  AwaitSaid(FormatText(Texts::Get("TargetCantGreaterThanHero"), Texts::Get("Warrior")));
  EXPECT_FALSE(Common::CurIndicator());
}

TEST_F(WarriorMissions, TheHandScrollsToARecruitFarDownTheList) {
  AddStep("MissionAvatarRecruit", DragonGuard, 1);
  Enter("guided");
  sandbox.Tell("game give 5008 100");
  AwaitReplies();
  const int recruited = Record(5003)->FinishCount;
  // Makes sure that the list is long enough: the recruit comes after these seven warriors, so the
  // hand has to scroll to him.
  EXPECT_EQ(recruited, 7);
  EXPECT_TRUE(Guide(Row).CanAction);
  FollowHandToFormation();
  EXPECT_EQ(AwaitHand(), "UIBtnMsgClick");
  Run(1);
  Snap("HandOnRecruit");
  TapHand();
  EXPECT_EQ(TapHand(), "UIBtnRecruit");
  AwaitAchieved(Row);
  EXPECT_FALSE(Claim());
  ClickSoon("UIBtnContinue");
  ClickSoon("UIBattleGroup/UIBtnClose");
  Frame();
  EXPECT_FALSE(Live(Row));
}

// The drake has to be placed in the formation, while the archer is in it already and counts as
// soon as his mission is guided.
TEST_F(WarriorMissions, AWarriorCountsWhenHeJoinsTheFormationOrIsInIt) {
  AddStep("MissionWarriorGroup", Drake, 1);
  AddStep("MissionWarriorGroup", Archer, 1, Row + 1);
  Enter("guided");
  Guide(Row);
  FollowHandToFormation();
  EXPECT_EQ(TapHand(), "UIBtnMsgClick");
  EXPECT_EQ(TapHand(), "UIBtnAdd");
  // UIBtnAdd only picks the warrior. He counts once a seat has been clicked for him.
  EXPECT_FALSE(IsAchieved(Row));
  ClickSoon("Seat0/MyAvatarItem");
  EXPECT_TRUE(IsAchieved(Row));

  Guide(Row + 1);
  AwaitAchieved(Row + 1);
  EXPECT_FALSE(Claim());
  Back();
  Frame();
  EXPECT_FALSE(Live(Row));
}

TEST_F(WarriorMissions, AWarriorInTheFormationCountsWithoutGuidance) {
  AddStep("MissionWarriorGroup", Archer, 1);
  AddStep("MissionWarriorGroup", Drake, 1, Row + 1);
  Enter("guided");
  // Begin() starts the missions without the guide hand, so progress has to come from the panel
  // alone.
  Begin(Row);
  Begin(Row + 1);
  UIManager::ShowUIBattleGroup();
  Run(0.5f);
  EXPECT_TRUE(IsAchieved(Row)) << "the archer is in the formation already";
  // Drags the card to the first seat: press, hold for 0.2 seconds, release over the seat. This is
  // the other way to place a warrior, besides UIBtnAdd.
  Press(FormatText("Card{0}/UIBtnMsgClick", Drake));
  Run(0.2f);
  Release("Seat0/MyAvatarItem");
  EXPECT_TRUE(IsAchieved(Row + 1));
}

TEST_F(WarriorMissions, TheHandPointsAtASlotForTheFirstItemThenAtTheButtonForAll) {
  AddStep("MissionWarriorItemUse", Spearman, 3);
  Enter("guided");
  Guide(Row);
  FollowHandUntil([] { return IsShown("UIWarriorUpgrade"); });
  // The hand shows a single slot first, so that the player learns how an item is used. After that,
  // UIBtnQuickEquip does the rest in one tap.
  EXPECT_EQ(TapHand(), "EvoItemList0");
  ClickSoon("UIBtnUse");
  EXPECT_EQ(TapHand(), "UIBtnQuickEquip");
  AwaitAchieved(Row);

  EXPECT_FALSE(Claim());
  ClickSoon("UIWarriorUpgrade/UIBtnClose");
  // The hand also leads out of the last panel, and the mission ends once that is closed.
  EXPECT_EQ(TapHand(), "UIBtnClose");
  Await([] { return !Live(Row); });
}

TEST_F(WarriorMissions, IfNoItemIsInStockTheHandPointsAtOneThatCanBeMade) {
  constexpr int Goal = 5042, FirstItem = 4001, LastItem = 4009;
  Enter("guided");
  for (int item = FirstItem; item <= LastItem; ++item) {
    // Takes exactly what is in stock and skips items that the tribe does not have.
    if (const int count = Tribe().GetRemainProductStorage(item); count > 0)
      sandbox.Tell(FormatText("game take {0} {1}", item, count));
  }
  Await([] { return Tribe().GetRemainProductStorage(FirstItem) == 0; });
  AwaitReplies();
  Guide(Goal);
  FollowHandUntil([] { return IsShown("UIWarriorUpgrade"); });
  // Which slot has an item that can be made depends on the warrior, so only the start of the name
  // is checked.
  EXPECT_THAT(TapHand(), testing::StartsWith("EvoItemList"));
  AwaitShown("UIBtnShowMake");
}

TEST_F(WarriorMissions, TheHandSkipsAWarriorWhoseGradeIsTooLowForHisItem) {
  constexpr int Goal = 5042;
  Enter("guided");
  // The spearman is the first warrior in the formation. At grade 1, he cannot use any items yet.
  Own(Spearman).Grade = 1;
  Guide(Goal);
  FollowHandUntil([] { return IsShown("UIWarriorUpgrade"); });
  EXPECT_THAT(TapHand(), testing::StartsWith("EvoItemList"));
  ClickSoon("UIBtnUse");
  // The count arrives some time after the click, so the test waits for it.
  Await([] { return Record(Goal)->FinishCount == 1; });
}

TEST_F(WarriorMissions, TheHandLeadsThroughTheItemsToAnEvolution) {
  AddStep("MissionWarriorEvolution", Drake, 1);
  Enter("guided");
  Guide(Row);
  FollowHandToFormation();
  // The order matters: the items have to be in their slots before the evolution can start, so
  // UIBtnQuickEquip comes before UIBtnEvolution.
  for (const char* target : {"UIBtnMsgClick", "UIBtnInfo", "UIBtnQuickEquip", "UIBtnEvolution"}) {
    EXPECT_EQ(TapHand(), target);
  }
  AwaitAchieved(Row);
  EXPECT_EQ(Record(5040)->FinishCount, 1) << "the goal counts every warrior";
}

TEST_F(WarriorMissions, TheHandOpensTheSkillsBeforeItPointsAtAnUpgrade) {
  constexpr int Goal = 5043;
  Enter("guided");
  Guide(Goal);
  FollowHandUntil([] { return IsShown("UIWarriorUpgrade"); });
  // The upgrade button belongs to the list of skills, so the hand has to open that list first.
  EXPECT_EQ(TapHand(), "UIBtnShowSkill");
  EXPECT_EQ(TapHand(), "UIBtnUpgrade");
  AwaitAchieved(Goal);
}

TEST_F(WarriorMissions, TheHandLeadsFromTheBoardOfAChapterToANewStar) {
  AddStep("MissionWarriorUpStar", Spearman, 1);
  Enter("guided");
  // Opens the board of a chapter first, so that the guidance starts there and not on the home
  // screen.
  Click("BtnMap");
  AwaitReplies();
  Run(0.5f);
  ClickSoon("Task1101/UIBtnClick");
  AwaitShown("UIChildTaskBoard");
  EXPECT_TRUE(Guide(Row).CanAction);
  for (const char* target : {"UIBtnIcon", "MyAvatarItem", "UIBtnUpStar"}) EXPECT_EQ(TapHand(), target);
  AwaitAchieved(Row);
  EXPECT_EQ(Record(5041)->FinishCount, 1);
}

// The goal names no warrior, so the hand itself has to open the panel of one whose next star can
// be had now.
TEST_F(WarriorMissions, WithoutATargetTheHandFindsAWarriorWhoCanGetAStar) {
  constexpr int Goal = 5041;
  Enter("guided");
  Guide(Goal);
  FollowHandUntil([] { return IsShown("UIWarriorUpgrade"); });
  EXPECT_EQ(TapHand(), "UIBtnUpStar");
  AwaitAchieved(Goal);
}

TEST_F(WarriorMissions, MealsAndRefiningsCount) {
  AddStep("MissionWarriorFeed", CrocKing, 1);
  AddStep("MissionWarriorFeed", Spearman, 1, Row + 1);
  Enter("guided");
  Begin(Row + 1);
  Begin(Row);
  // With the panel already open, the hand starts at UIBtnFeed and skips the way through the
  // formation.
  UIManager::ShowWarriorUpgrade(nullptr, nullptr, Own(CrocKing));
  Guide(Row);
  EXPECT_EQ(TapHand(), "UIBtnFeed");
  EXPECT_THAT(TapHand(), testing::StartsWith("Food_"));
  EXPECT_EQ(TapHand(), "UIBtnQuick");
  EXPECT_EQ(TapHand(), "UIBtnFeed");
  EXPECT_TRUE(IsAchieved(Row));
  // Both missions are running, but only the one for the warrior who was fed may count the meal.
  EXPECT_FALSE(IsAchieved(Row + 1));

  // Feeds the spearman by a direct message, without panel or hand, which has to count as well.
  AvatarMessages::SubmitFeedAvatarByProduct(Own(Spearman).ID, 1);
  AwaitAchieved(Row + 1);
}

TEST_F(WarriorMissions, TheHandLeadsToTheFormationWhichTheServerCounts) {
  AddStep("MissionFormation", 0, 1);
  Enter("young");
  MissionBase& mission = Guide(Row);
  FollowHandToFormation();
  // Opening the panel is not enough, as the mission relies on a count from the server.
  EXPECT_FALSE(IsAchieved(Row));
  Back();

  UIManager::Show<UIBattleFormation>();
  Frame();
  // Plays the part of the server by writing the count into the record. DoMissionAction() then
  // makes the mission notice it.
  Record(Row)->FinishCount = 1;
  mission.DoMissionAction(0);
  EXPECT_TRUE(IsAchieved(Row));
  EXPECT_FALSE(Claim());
  Back();
  Frame();
  EXPECT_FALSE(Live(Row));
}

}  // namespace
