/*
 * Plays chapters of the sea map: opens them, fights or skips their levels, and collects what they
 * give. The ID of a level begins with that of its chapter, so 110301 belongs to chapter 1103. Many
 * tests put to sea with the tribe "grown", open a level through the map and then act in its panel.
 * Others call the handler of a server message directly to get rewards of their choice. Much of
 * what is checked is order: new warriors come before the list of rewards, and a new grade or a
 * roused boss comes after it. Where the numbers of tickets, power or diamonds matter, they are
 * read before the action and compared afterwards.
 */
#include "app/openers/HomeOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "data/rows/CommonData.h"
#include "model/avatars/AvatarInst.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/messages/TaskMessages.h"
#include "tests/support/Touchscreen.h"
#include "tests/ui/seamap/AtSea.h"
#include "ui/avatars/UIAvatarRecruit.h"
#include "ui/avatars/warriors/UIWarriorUpgrade.h"
#include "ui/common/ProductWidgets.h"
#include "ui/common/cards/UIWarriorItemSlot.h"
#include "ui/seamap/tasks/UIChildTaskBoard.h"
#include "ui/seamap/tasks/UITaskTribeInfo.h"
#include "ui/seamap/tasks/UITaskTribeRewardList.h"
#include "world/HomeManager.h"

namespace {

class Chapters : public AtSea {
 protected:
  // One skip costs one of these.
  static constexpr int Tickets = CommonManager::TicketProductID;

  // Opens the map at the level, which also opens its chapter, and then taps the icon to get the
  // panel of the level itself.
  void OpenLevel(int task_id) {
    HomeManager::Instance->ShowMap(MapType::Task, task_id);
    Tap(IconOf(task_id));
  }
};

TEST_F(Chapters, AfterAVictoryTheChapterOpensAndTheNextLevelIsUnlocked) {
  PutToSea("grown");
  Visit(UITaskBoard::PlaceOfTask(1103).value(),
        "Task1103/UISpriteTitleBG");  // a tap on the name works like one on the picture
  ReadStory();
  // The first level of the chapter has not been won yet, so the second one is locked and the
  // warning names the first.
  ClickSoon(IconOf(110302));
  EXPECT_EQ(Read("LableWarningText"), "先通过“白骨沙滩”吧");
  // The tap has no effect on the selection: the hard levels are not open, so the chapter stays at
  // 0, its normal levels.
  Tap("UIBtnLevel1");
  EXPECT_EQ(TaskBoard().CurChildboard()->CurLevel(), 0);
  Tap("Task110301/UISpriteTitleBG");
  // The panel of the level takes the place of the chapter. A level that has not been won offers no
  // skip.
  EXPECT_FALSE(IsShown("UIChildTaskBoard") || IsShown("SkipRoot"));
  EXPECT_EQ(Read("UILabelStarRuleList1"), FormatText(Texts::Get("RuleFighterDeathLessThan"), 8));
  Snap("NewLevel");
  Click("UIBtnBattle");
  Run(0.5f);
  Snap("Leaving");
  WinAndReturn();
  Snap("AfterVictory");
  // The pointer has moved on from 110301, the level just won, to the next one, which has lost its
  // lock.
  EXPECT_TRUE(IsShown("Task110302/Pointer"));
  EXPECT_FALSE(IsShown("Task110302/UISpriteLock"));
  constexpr int Arena = 1301;
  HomeManager::Instance->ShowMap(MapType::Task, Arena);
  EXPECT_FALSE(IsShown("Fireworks")) << "the victory was at another task";
}

TEST_F(Chapters, AWonChapterOpensAtItsHardLevelsWhenOneOfThemIsOpen) {
  constexpr int FirstChapter = 1101, Elite = 110111;
  PutToSea("grown");
  // Without stars the hard level still has to be won, so the grade alone decides. At grade 3 it is
  // locked and the chapter opens at 0, the normal levels; at grade 4 it is open and the chapter
  // opens at 1.
  Tribe().FindTaskInstByProtoID(Elite)->FinishStars = 0;
  for (const auto& [grade, level] : {std::pair{3, 0}, {4, 1}}) {
    Tribe().Grade = grade;
    Visit(UITaskBoard::PlaceOfTask(FirstChapter).value(), "Task1101/UISpriteTitleBG");
    EXPECT_EQ(TaskBoard().CurChildboard()->CurLevel(), level);
    Click("UIChildTaskBoard/UIBtnClose");
  }
}

TEST_F(Chapters, AfterADefeatTheChapterPointsAtTheSameLevel) {
  constexpr int Swamp = 1102, Palace = 110205;  // a victory in the level "Palace" opens the oracle island
  PutToSea("grown");
  // Reads where the icon of the chapter lies now. The item is looked up at each call, so no
  // pointer to it has to survive the battle.
  const auto place_of_swamp = [] { return TaskBoard().FindTaskItem(Swamp)->Object().WorldPosition().x; };
  OpenLevel(Palace);
  const float before = place_of_swamp();
  Click("UIBtnBattle");
  AwaitFight();
  // Ends the battle without a victory, so no other level opens and the pointer has to stay. The
  // map must also come back to the same position, within 10 units.
  Battle().GameOver();
  AwaitShown("UIBattleResult/UIBtnContinue");
  Leave();
  Run(2);
  EXPECT_TRUE(IsShown("Task110205/Pointer"));
  EXPECT_NEAR(place_of_swamp(), before, 10);
}

TEST_F(Chapters, TheIntroductionOfAChapterIsShownOnce) {
  PutToSea("grown");
  OpenTask(1103);
  ReadStory();
  Tap("UIChildTaskBoard/UIBtnClose");
  // This time no story is read. If the introduction came again, the panel of the chapter would not
  // be there yet.
  OpenTask(1103);
  EXPECT_TRUE(IsShown("UIChildTaskBoard"));
}

TEST_F(Chapters, ThePointerIsAtTheFirstUnplayedLevelIfTheRequestedOneIsLocked) {
  PutToSea("grown");
  // Asks for the third level while the first is still unplayed. Opening the panel directly also
  // avoids the story of the chapter.
  UIManager::Replace<UIChildTaskBoard>(Task(1103), 110303);
  Run(0.5f);
  EXPECT_TRUE(IsShown("Task110301/Pointer"));
}

TEST_F(Chapters, ATapOnALockedLevelShowsTheRequiredGrade) {
  PutToSea("grown");
  // One grade too few: the text below asks for grade 9, so the tribe is put at 8.
  Tribe().Grade = Task(110301).MyData()->HomeGrade - 1;
  UIManager::Replace<UIChildTaskBoard>(Task(1103), 0);
  Run(0.5f);
  EXPECT_FALSE(IsShown("Task110301/Pointer"));
  ClickSoon(IconOf(110301));
  EXPECT_EQ(Read("LableWarningText"), "部落达到9级后开放");
  Snap("LockedByGrade");
}

TEST_F(Chapters, ABattleForAHardLevelRousesABoss) {
  PutToSea("grown");
  OpenLevel(110111);
  EXPECT_TRUE(IsShown("Preview/RewardList4")) << "wood is among the rewards";
  Click("UIBtnBattle");
  WinAndReturn();
  Snap("BossAfterBattle");
  Tap("UIAvatarActivityBossTask/BtnLater");
  EXPECT_TRUE(IsShown("Task110111/Pointer")) << "the victory has opened no other level";
  Tap("UIChildTaskBoard/UIBtnClose");
  // "Later" only puts the boss off, so the button for hunts has to be on the map afterwards.
  EXPECT_TRUE(IsShown("BtnHunts"));
}

TEST_F(Chapters, ARousedBossIsIntroducedAfterTheStoryOfAChapter) {
  PutToSea("grown");
  OpenLevel(110111);
  // Skipping this hard level rouses a boss. His panel is not looked for here but after the story
  // of the next chapter, because the two must not compete for the screen.
  Tap("UIBtnSkipLevel");
  TaskBoard().ClearAllInfo();
  Tap("BtnDone");
  OpenTask(1103);
  ReadStory();
  EXPECT_TRUE(IsShown("UIAvatarActivityBossTask"));
}

TEST_F(Chapters, PowerCanBeBoughtInThePanelOfALevel) {
  PutToSea("grown");
  OpenLevel(110101);
  // Computed before the purchase. The 6 in the text below is the power that one attempt at this
  // level costs.
  const int power = Tribe().Power + CommonManager::MyCommonData().BuyPowerNums;
  Tap("BtnBuyPower");
  Tap("UIBuyPowerDialog/UIBtnBuy");
  Snap("PowerBought");
  EXPECT_EQ(Read("UITaskTribeInfo/UIPricePower"), FormatText("{0}/6", power));
}

TEST_F(Chapters, TheRewardForAllStarsOfAChapterIsGivenOnce) {
  PutToSea("grown");
  HomeManager::Instance->ShowMap(MapType::Task, 110201);
  Tap("UIBtnFullStar");
  EXPECT_EQ(Read("LableWarningText"), Texts::Get("NotFullStars"));
  // Goes from chapter 1102, which lacks stars, to chapter 1101, which has all 15.
  Tap("UIBtnPrev");
  EXPECT_EQ(Read("UILabelStars"), "15/15");
  Run(2);
  Snap("Chapter");
  const int diamonds = Tribe().Diamond;
  sandbox.Tell("game terse");  // from now on, the server sends no message about a new number of diamonds
  Tap("UIBtnFullStar");
  // The server is terse now, so the 60 diamonds must have been added by the game itself when the
  // reward was granted.
  EXPECT_EQ(Tribe().Diamond, diamonds + 60);
  EXPECT_TRUE(IsShown("UIPopGetReward"));
  EXPECT_TRUE(IsShown("Task110112/Pointer")) << "the map opens again at the next level to win";
  // The map has reopened among the hard levels, so the test goes back to the normal ones to see
  // that the button is gone.
  Tap("UIBtnLevel0");
  EXPECT_EQ(Read("UILabelStars"), "15/15");
  EXPECT_FALSE(IsShown("UIBtnFullStar"));
}

TEST_F(Chapters, ALevelWithThreeStarsCanBeSkippedOnceOrTenTimes) {
  // Lives until the end of the test, so that taps go to places on a screen of this size and not to
  // named objects.
  const Touchscreen screen{{768, 384}};
  PutToSea("grown");
  OpenLevel(110101);
  Snap("Level");
  const int tickets = Stock(Tickets), power = Tribe().Power;
  Tap("UIBtnSkipLevel");
  EXPECT_EQ(Read("UiLabelExp"), "+20");
  Tap("BtnDone");
  Tap("UIBtnSkipLevel3");
  Run(5);
  Snap("SkipRewards");
  EXPECT_EQ(Engine::Root().AllBelow<UITaskTribeRewardRow>().size(), 10u);
  // Kept from the time when the button is visible. The later taps must land on the same point
  // after the button has gone.
  const Vec2 done = Touchscreen::PlaceOf("BtnDone");
  for (int taps = 0; taps < 3; ++taps) {
    Touchscreen::Tap(done);
    Run(3);
  }
  EXPECT_FALSE(IsShown("UITaskTribeRewardList"));
  // One skip and then ten make 11 tickets. At 6 power each they also cost the 66 checked next.
  EXPECT_EQ(Stock(Tickets), tickets - 11) << "further taps in the same place skip nothing";
  EXPECT_EQ(Tribe().Power, power - 66);
}

TEST_F(Chapters, ANewGradeIsAnnouncedAfterTheRewardsOfTheSkip) {
  PutToSea("rising");
  OpenLevel(110101);
  Tap("UIBtnSkipLevel");
  Snap("SkipWithGrade");
  // The skip has raised the grade, but the message about it waits until the list of rewards is
  // closed.
  EXPECT_FALSE(IsShown("UIPopTribeUpgrade"));
  Tap("UITaskTribeRewardList/BtnDone");
  EXPECT_TRUE(IsShown("UIPopTribeUpgrade"));
  // The click returns an empty string when it reaches its object, so any other result means that
  // something was in the way.
  EXPECT_NE(Hand::Click("UIBtnSkipLevel"), "") << "the mask of the message covers the button";
}

TEST_F(Chapters, ANewGradeIsAnnouncedAlsoIfTheLevelClosesBeforeTheRewards) {
  PutToSea("grown");
  OpenLevel(110101);
  UIManager::ShowPopTribeUpgrade(3, 4);
  // Plays the part of the server's reply. The message about the grade is already waiting at this
  // point.
  TaskMessages::OnSkipTaskLevelData(Task(110101), 1, {{{100500, 1}}});
  Run(0.5f);
  EXPECT_FALSE(IsShown("UIPopTribeUpgrade"));
  // Closing the level must release the waiting message within one frame, although the rewards were
  // never confirmed.
  UIManager::Close<UITaskTribeInfo>();
  Frame();
  EXPECT_TRUE(IsShown("UIPopTribeUpgrade"));
}

TEST_F(Chapters, FastTapsOnTheMessageAboutAGradeDoNotCloseTheBossPanelBelow) {
  const Touchscreen screen{{768, 384}};
  PutToSea("rising");
  OpenLevel(110111);
  Tap("UIBtnSkipLevel3");
  Tap("UITaskTribeRewardList/BtnDone");
  Touchscreen::Rest(1);
  const Vec2 place = Touchscreen::PlaceOf("UIPopTribeUpgrade/BtnClose");
  // The first taps close the message, and the others land on the boss panel that lies below the
  // same place. That panel has to survive them.
  for (int tap = 0; tap < 8; ++tap) {
    Touchscreen::Tap(place);
    Touchscreen::Rest(0.1f);
  }
  EXPECT_FALSE(IsShown("UIPopTribeUpgrade"));
  EXPECT_TRUE(IsShown("UIAvatarActivityBossTask"));
}

TEST_F(Chapters, NewWarriorsOfASkipAreShownBeforeTheOtherRewards) {
  PutToSea("grown");
  OpenLevel(110101);
  // Two skips, each with one warrior as its reward. Their panels come one after the other, and the
  // list of rewards must stay hidden until the second is closed.
  TaskMessages::OnSkipTaskLevelData(Task(110101), 2, {{{100500, 1}}, {{100501, 1}}});
  for (int recruit = 0; recruit < 2; ++recruit) {
    Run(1);
    EXPECT_FALSE(IsShown("UITaskTribeRewardList"));
    UIManager::Close<UIAvatarRecruit>();
  }
  Run(1);
  EXPECT_TRUE(IsShown("UITaskTribeRewardList"));
}

TEST_F(Chapters, AHardLevelRousesABossAndCanBeResetAfterTheLastBattleOfTheDay) {
  PutToSea("grown");
  OpenLevel(110111);
  Tap("UIBtnSkipLevel3");
  Snap("SkipRewardsHard");
  Tap("BtnDone");
  Snap("BossRoused");
  Tap("UIAvatarActivityBossTask/BtnLater");
  // Three skips have used up the three attempts of the day, so neither a battle nor a skip is
  // offered until the level is reset.
  EXPECT_FALSE(IsShown("UIBtnBattle") || IsShown("SkipRoot"));
  EXPECT_TRUE(IsShown("BtnHunts"));
  Snap("UsedUp");
  // Empties the purse in the game but not on the server, so the refusal comes from the game's own
  // check. The old number must return before the reset that succeeds, or the difference of 20
  // would not match.
  const int diamonds = std::exchange(Tribe().Diamond, 0);
  Tap("UIBtnResetLevel");
  EXPECT_EQ(Read("LableWarningText"), "钻石不够!");
  Tribe().Diamond = diamonds;
  Tap("UIBtnResetLevel");
  EXPECT_EQ(Tribe().Diamond, diamonds - 20);
  EXPECT_EQ(Read("UILabelLevelTimes"), "3/3");
  Tap("UITaskTribeInfo/UIBtnClose");
  Run(1);
  Snap("HardChapter");
}

TEST_F(Chapters, ARewardForStarsGrowsWithTheirNumber) {
  PutToSea("young");
  auto* row = UIManager::Add<UITaskRewardItem>(2, true, ProductStacks{{CommonManager::MoneyProductID, 40}});
  // The 40 are given for one star, so 2 stars make 80.
  EXPECT_EQ(Read("UITaskRewardItem/PriceRoot"), "80");
  EXPECT_EQ(Read("Mark/Text"), Texts::Get("HasGet"));
  // Fills the same row again. For 3 stars it shows StarRoot2 and no longer StarRoot1, and the mark
  // changes too.
  row->Create(3, 100, 10, 2);
  EXPECT_TRUE(IsShown("StarRoot2") && !IsShown("StarRoot1"));
  EXPECT_EQ(Read("Mark/Text"), Texts::Get("HasNotGet"));
}

TEST_F(Chapters, NoTicketIsSpentWithoutAConnection) {
  PutToSea("grown");
  OpenLevel(110101);
  const int tickets = Stock(Tickets);
  NetworkDispatcher::DisconnectGameServer();
  // Clicks the button itself and not its place on the screen, so the click arrives even if
  // something covers it.
  Hand::Find("UIBtnSkipLevel")->Get<Button>()->Click();
  EXPECT_EQ(Stock(Tickets), tickets);
}

TEST_F(Chapters, TheSlotOfAnItemOpensItsLevelAndClosingTheChapterReturnsToTheWarrior) {
  Enter("grown");
  AvatarInst& warrior = *Tribe().FindAvatarInstByProtoID(100500);
  const UIWarriorUpgrade& panel = *UIManager::ShowWarriorUpgrade(nullptr, nullptr, warrior);
  Run(0.5f);
  panel.EvoItemList[0]->OnClickItem();
  // Builds a slot on its own, with item 4101 and level 110102. It stands in no panel, which lets
  // the test destroy it freely.
  Template<UIItemTaskSlot> slot;
  slot.SetPath("UI/UIItemTaskSlot");
  UIItemTaskSlot& source = *slot.Create(Common::Instance->UILayer());
  source.Create(4101, 110102, 0);
  source.Get<Button>()->Click();
  // The slot goes before the level has opened, so the way there and back must not depend on it.
  source.Object().Destroy();
  Run(0.5f);
  EXPECT_TRUE(IsShown("Task110102/Pointer"));
  EXPECT_FALSE(IsShown("UIWarriorUpgrade"));
  // The map was opened from the warrior's panel and not by the player, so closing the chapter
  // closes the map as well. The same warrior and the information about his item come back.
  Tap("UIChildTaskBoard/UIBtnClose");
  EXPECT_FALSE(TaskBoard().IsOpened());
  EXPECT_EQ(UIManager::AvatarInWarriorUpgrade(), warrior.ID);
  EXPECT_TRUE(IsShown("UIWarriorItemInfo"));
}

}  // namespace
