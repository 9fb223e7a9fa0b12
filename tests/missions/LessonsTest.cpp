/*
 * Plays battles in which missions teach the player, and checks when the guide hand, the speech
 * bubble and the buttons appear. Lesson rows are added before the tribe is entered;
 * SetOutForBattle then enters it, starts to listen for finished missions and opens the preparation
 * screen. Finished ids gather in Learnt in their order, which the tests wait for or compare. A
 * battle starts only after that, mostly through the start button.
 */
#include "battle/BattleInfo.h"
#include "missions/guide/UIHelpIndicator.h"
#include "model/base/Teams.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "scene/avatars/Avatar.h"
#include "tests/support/OnMission.h"
#include "ui/battle/BattleScreen.h"
#include "ui/battle/controls/BtnCreateSkill.h"

namespace {

class Lessons : public OnMission {
 protected:
  static constexpr int Level = 110301;  // the tribe "guided" has not won it, and so still gets the level's lessons

  // To be called only while a battle screen exists, since the pointer is not checked.
  static BattleScreen& Battle() { return *BattleScreen::Get(); }

  // Ties the lesson to Level, the one that SetOutForBattle begins. The attributes are put into the
  // row as they are.
  void AddLesson(int id, const std::string& attributes) {
    AddMission(FormatText(R"(ID="{0}" Type="1" TaskID="{1}" {2})", id, Level, attributes));
  }
  // Listens only after Enter, so missions that finish during the entry are not in Learnt. If the
  // assertion fails, it ends this function but not the test that called it.
  void SetOutForBattle(const std::string& scene = "battle") {
    Enter("guided");
    m_listener.Listen(MissionBase::OnMissionFinished,
                      [this](MissionBase& each) { Learnt.push_back(each.MyInst->ProtoID); });
    Common::Instance->SceneBattle = scene;
    ASSERT_TRUE(BattleInfo::Instance().BeginTask(Level));
    AwaitShown("UIBattlePrepare");
  }
  // Waits until the player has finished exactly the lessons with these ids, in this order.
  void AwaitLearnt(const std::vector<int>& rows) {
    // Compares the whole list, so a lesson too many or in the wrong order never matches.
    Await([&] { return Learnt == rows; });
  }

  std::vector<int> Learnt;

 private:
  Listener m_listener;
};

TEST_F(Lessons, ACoveringHandPausesTheBattleAndOnlyItsButtonCanBeTapped) {
  // IndicateTypeValue is what sets this lesson apart from the one in the next test, whose hand
  // leaves the pause button free.
  AddLesson(9001, R"(IndicateTypeValue="8" TotalCount="1" PrefabName="MissionBattleWarrior")");
  SetOutForBattle();
  ClickSoon("UIBtnStart");
  AwaitHand();
  Snap("CoveringHand");
  // Compared exactly below: in a paused battle the clock does not move at all, even though a
  // second passes.
  const float time = Battle().CurBattleTime();
  Hand::Touch("UIBtnPause");
  Back();
  Run(1);
  EXPECT_EQ(Read("LableWarningText"), Texts::Get("DontClickMask"));
  EXPECT_FALSE(IsShown("UIBattlePause"));
  EXPECT_EQ(Battle().CurBattleTime(), time);

  TapHand();
  EXPECT_TRUE(Battle().IsFighting());
  AwaitLearnt({9001});
}

TEST_F(Lessons, TheSpeechBubbleIsHiddenWhileThePausePanelIsOpen) {
  AddLesson(9001, R"(TotalCount="1" PrefabName="MissionBattleWarrior")");
  SetOutForBattle();
  ClickSoon("UIBtnStart");
  AwaitHand();
  EXPECT_TRUE(IsShown("UIWordTips"));
  ClickSoon("UIBtnPause");
  AwaitShown("UIBattlePause");
  Run(0.5f);
  EXPECT_FALSE(IsShown("UIWordTips"));
  ClickSoon("UIBattlePause/UIBtnContinue");
  AwaitShown("UIWordTips");
}

TEST_F(Lessons, AreGivenOneAfterTheOtherAndTheVictoryLessonEndsTheBattle) {
  AddLesson(9001, R"(TargetID="1" TotalCount="1" DialogID="101" PrefabName="MissionBattleStart")");
  AddLesson(9002, R"(TotalCount="1" PrefabName="MissionBattleSkill")");
  // A count of 999 is not reached in this battle. So this lesson is still open when the victory
  // lesson ends it, is missing from Learnt, and must leave no record.
  AddLesson(9003, R"(TotalCount="999" PrefabName="MissionBattleWarrior")");
  AddLesson(9004, R"(TotalCount="3" PrefabName="MissionBattleVictory")");
  SetOutForBattle();
  ClickSoon("UIBtnStart");
  // The first lesson has a DialogID, and its dialog has to be heard before the hand can be
  // followed.
  HearDialog();
  Haste = 20;
  FollowHandUntil([] { return !Battle().IsRunning(); });
  EXPECT_EQ(Learnt, (std::vector{9001, 9002, 9004}));
  EXPECT_EQ(Battle().FinishStars(), BattleManager::AllStars);
  Frame();
  EXPECT_FALSE(Common::CurIndicator());
  EXPECT_FALSE(Record(9003));
}

TEST_F(Lessons, TheChiefsSkillIsEnabledEvenIfItsLessonNeverStarts) {
  AddLesson(9001, R"(TotalCount="6" PrefabName="MissionBattleWarrior")");
  AddLesson(9002, R"(TotalCount="1" PrefabName="MissionBattleSkill")");
  SetOutForBattle();
  // The second round replays the level, because the first one has already enabled the button.
  for (const bool is_automatic : {true, false}) {
    ClickSoon("UIBtnStart");
    Run(1);
    const BtnCreateSkill& button = *Hand::Find("SkillButton")->Get<BtnCreateSkill>();
    EXPECT_TRUE(button.StopWork());
    Battle().SetAutoBattleHero(is_automatic);
    Run(45);  // the lesson about the skill never starts, because the player does not finish the one before it
    EXPECT_FALSE(button.StopWork()) << is_automatic;
    Battle().DoQuit();
    AwaitShown("UIBtnContinue");
    ASSERT_TRUE(Battle().TryReplayGame());
    AwaitShown("UIBattlePrepare");
  }
}

TEST_F(Lessons, ATapOnTheChiefsSkillBeforeItsLessonCastsIt) {
  AddLesson(9001, R"(TotalCount="6" PrefabName="MissionBattleWarrior")");
  AddLesson(9002, R"(TotalCount="1" PrefabName="MissionBattleSkill")");
  SetOutForBattle();
  ClickSoon("UIBtnStart");
  Battle().SetAutoBattleHero(false);
  // Has to be shorter than the time after which the button is enabled without its lesson. The test
  // above finds it enabled after 46 seconds.
  Run(20);
  EXPECT_TRUE(Hand::Find("SkillButton")->Get<BtnCreateSkill>()->StopWork());
  Click("SkillButton/UIBtnClick");
  // Only the second lesson is learnt: the tap counts for it although the first is unfinished.
  AwaitLearnt({9002});
  EXPECT_TRUE(Hand::Find("SkillButton")->Get<BtnCreateSkill>()->IsCooling());
}

// The first lesson is to walk 150 units forward, the second to walk 100 units back when an enemy boss is near.
TEST_F(Lessons, TheHandTeachesToWalkForwardAndBack) {
  AddLesson(9001, R"(TotalCount="150" PrefabName="MissionBattleMove")");
  AddLesson(9002, R"(TotalCount="100" PrefabName="MissionBattleMoveBack")");
  SetOutForBattle("battle_hero");
  ClickSoon("UIBtnStart");
  EXPECT_EQ(AwaitHand(), "BtnMoveRight");
  Snap("WalkingLesson");
  Press("BtnMoveRight");
  Release("BtnMoveRight");
  Frame();
  EXPECT_FALSE(IsShown("Fingertip"));
  EXPECT_EQ(AwaitHand(), "BtnMoveRight");  // after a single tap, the chief has not walked far enough
  Battle().SetAutoBattleHero(true);
  Frame();
  EXPECT_FALSE(IsShown("Fingertip"));  // the chief now walks without the player
  Battle().SetAutoBattleHero(false);
  EXPECT_EQ(AwaitHand(), "BtnMoveRight");
  Press("BtnMoveRight");
  AwaitLearnt({9001});
  Release("BtnMoveRight");
  // The second lesson must stay silent until a boss is near, and none has been created yet.
  Run(1);
  EXPECT_FALSE(IsShown("Fingertip"));

  constexpr int Captain = 2003;
  // Measured from where the chief stands now, because the distance walked so far varies.
  const float x = Battle().HeroAvatarList[AttackingTeam]->CurPos().x + 800;
  Battle().CreateWarrior(Battle().BattleRecord(Captain, 1)->ID,
                         {.Team = DefendingTeam, .Position = {x, 0, 2}, .IsBoss = true});
  EXPECT_EQ(AwaitHand(), "BtnMoveLeft");
  Press("BtnMoveLeft");
  AwaitLearnt({9001, 9002});
  Release("BtnMoveLeft");
}

TEST_F(Lessons, TheHandReturnsToACardThatCanBePlayedAgain) {
  // With a count of 4, one tap is not enough: the test ends only if the hand comes back to the
  // cards until the lesson is finished.
  AddLesson(9001, R"(TotalCount="4" PrefabName="MissionBattleWarrior")");
  SetOutForBattle("battle_hero");
  ClickSoon("UIBtnStart");
  FollowHandUntil([this] { return !Learnt.empty(); });
}

TEST_F(Lessons, NoHandAppearsWhileThePlayerWalks) {
  AddLesson(9001, R"(TotalCount="600" PrefabName="MissionBattleMove")");
  SetOutForBattle("battle_hero");
  ClickSoon("UIBtnStart");
  Press("BtnMoveRight");
  // Stops at whichever comes first. If a hand appears during the walk, Learnt is still empty and
  // the next line fails.
  Await([this] { return IsShown("Fingertip") || !Learnt.empty(); });
  EXPECT_EQ(Learnt, (std::vector{9001}));
  Release("BtnMoveRight");
}

TEST_F(Lessons, TheHandShowsTheAttackButtonWhenAnEnemyStopsTheChief) {
  AddLesson(9001, R"(TotalCount="600" PrefabName="MissionBattleMove")");
  SetOutForBattle("battle_hero");
  ClickSoon("UIBtnStart");
  EXPECT_EQ(AwaitHand(), "BtnMoveRight");
  constexpr int Sailor = 2001;
  const float x = Battle().HeroAvatarList[AttackingTeam]->CurPos().x + 300;
  Battle().CreateWarrior(Battle().BattleRecord(Sailor, 1)->ID, {.Team = DefendingTeam, .Position = {x, 0, 2}});
  // The old hand has to go first, or AwaitHand could return the one that still points at the walk
  // button.
  Await([] { return !IsShown("Fingertip"); });
  EXPECT_NE(AwaitHand(), "BtnMoveRight");
  Run(0.5f);
  EXPECT_EQ(Read("UIWordTips/UILabelWords"), Texts::Get("WordsTipsStrike"));
  Snap("HeldUpLesson");
  // Goes through a copy, because an enemy that dies may leave the list during the loop.
  for (Avatar* enemy : Battle().TotalAvatarList[DefendingTeam].Copy()) enemy->ToDie(nullptr);
  Await([] { return !IsShown("Fingertip"); });
  EXPECT_EQ(AwaitHand(), "BtnMoveRight");
}

TEST_F(Lessons, TheAttackIsTaughtOnceAnEnemyIsNear) {
  AddLesson(9001, R"(TotalCount="1" PrefabName="MissionBattleStrike")");
  SetOutForBattle("battle_hero");
  ClickSoon("UIBtnStart");
  // Without an enemy, the lesson must not show its hand, however long the player waits here.
  Run(3);
  EXPECT_FALSE(IsShown("Fingertip"));
  constexpr int Captain = 2003;
  const float x = Battle().HeroAvatarList[AttackingTeam]->CurPos().x + 250;
  Battle().CreateWarrior(Battle().BattleRecord(Captain, 1)->ID,
                         {.Team = DefendingTeam, .Position = {x, 0, 2}, .IsBoss = true});
  TapHand();
  AwaitLearnt({9001});
}

TEST_F(Lessons, TheValleyStartsAgainEachDayButItsLessonsDoNot) {
  constexpr int Valley = 1501, FirstLevel = 150301, WalkingLesson = 161;
  const auto begin_first_level = [this] {
    // After the first win the valley is no longer at this level, so the second call waits here
    // until it has started again.
    Await([] { return Tribe().FindTaskInstByProtoID(Valley)->CurEnermyTribeID == FirstLevel; });
    BattleInfo::Instance().BeginTask(FirstLevel);
    AwaitShown("UIBattlePrepare");
  };
  Enter("guided");
  begin_first_level();
  EXPECT_TRUE(Record(WalkingLesson));
  ClickSoon("UIBtnStart");
  WinAndReturn();
  // Moves the clock far enough for the valley to start again, which the next call waits for.
  sandbox.Tell("game clock 90000");
  begin_first_level();
  EXPECT_FALSE(Record(WalkingLesson));
}

TEST_F(Lessons, TheCountdownWaitsUntilABossIsChosen) {
  AddLesson(9001, R"(TotalCount="1" PrefabName="MissionBattleBossSelect")");
  SetOutForBattle();
  // Nobody touches anything in this time, so a countdown that did not wait would have started the
  // battle.
  Run(12);
  EXPECT_FALSE(Battle().IsRunning());
  // The first tap chooses the boss, and only then does the hand move on to the start button.
  TapHand();
  EXPECT_EQ(TapHand(), "UIBtnStart");
  EXPECT_TRUE(Battle().IsFighting());

  MissionBase& lesson = *Battle().GetBelow<MissionBase>();
  // Finishes the lesson by hand instead of playing on: its count reaches the TotalCount of 1, and
  // the action then lets it notice that.
  lesson.MyInst->FinishCount = 1;
  lesson.DoMissionAction(0);
  AwaitLearnt({9001});
}

TEST_F(Lessons, TheCountdownGoesOnForATribeThatGetsNoGuideHand) {
  AddLesson(9001, R"(TotalCount="1" PrefabName="MissionBattleBossSelect")");
  // Does without SetOutForBattle, because the experience has to arrive after the tribe is entered
  // and before the level begins.
  Enter("guided");
  sandbox.Tell("game give 7 6000");  // gives the tribe 6000 points of experience
  Await([] { return Tribe().Grade > UIHelpIndicator::LastGuidedGrade; });
  ASSERT_TRUE(BattleInfo::Instance().BeginTask(Level));
  AwaitShown("UIBattlePrepare");
  Run(1);
  EXPECT_EQ(Read("UIWordTips/UILabelWords"), Texts::Get("WordsTipsBoss"));
  Snap("WordsOfBoss");
  // Tapped without choosing a boss: where no hand guides the player, the lesson must not hold up
  // the start.
  Click("UIBattlePrepare/UIBtnStart");
  EXPECT_TRUE(Battle().IsFighting());
}

}  // namespace
