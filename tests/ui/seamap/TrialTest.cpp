#include "model/missions/ActivityInst.h"
#include "tests/ui/seamap/AtSea.h"

namespace {

class Trials : public AtSea {
 protected:
  void SetUp() override { PutToSea("sailor"); }

  void Fight(const std::string& button, CombatType type, const std::string& picture) {
    ClickSoon(button);
    AwaitFight();
    EXPECT_EQ(Ticket().CurCombatType, type);
    PlayFor(8);
    Snap(picture);
  }
};

TEST_F(Trials, TheEliteRoadGoesOnToItsNextLevel) {
  EXPECT_EQ(Read("Task1501/UILabelTitle"), "勇者之路(1/9)");
  OpenTask(1501);
  Snap("Elite");
  Fight("UIBtnBattle", CombatType::Task, "EliteBattle");
  WinAndReturn();
  EXPECT_EQ(Read("Task1501/UILabelTitle"), "勇者之路(2/9)");
}

TEST_F(Trials, TheTrialOfStarsIsFoughtOnceADay) {
  OpenTask(1601);
  EXPECT_FALSE(IsShown("ButtonStart"));
  Tap("StarOpponent");
  Snap("Stars");
  Fight("ButtonStart", CombatType::ThreeStar, "StarBattle");
  WinAndReturn();
  OpenTask(1601);
  EXPECT_EQ(Read("LableWarningText"), Texts::Get("TransportCantStart"));
}

TEST_F(Trials, TheFirstTowerOpensTheEndlessOne) {
  OpenTask(20001);
  EXPECT_EQ(Read("UILabelTaskNum"), "第1层");
  Click("UIBtnBattle");
  WinAndReturn();
  EXPECT_EQ(Read("Task20002/Floor"), "BOOS塔第2层");
  OpenTask(1701);
  Snap("Endless");
  EXPECT_EQ(Read("UILabelTaskNum"), "第1轮");
  Fight("UIBtnBattle", CombatType::Task, "EndlessBattle");
}

TEST_F(Trials, TheWorldBossShowsTheBestAndIsJoined) {
  OpenTask(1401);
  Snap("WorldBoss");
  EXPECT_EQ(Read("RankRoot/UILabelName"), "火山之子");
  Fight("UIBtnStart", CombatType::Act, "WorldBossBattle");
}

TEST_F(Trials, AFriendsGroupIsJoined) {
  OpenTask(1402);
  Snap("GroupBoss");
  EXPECT_TRUE(IsShown("UIBtnStart"));
  Tap("BtnFriends");
  Snap("FriendsGroups");
  EXPECT_EQ(Read("GroupRow/UILabelName"), "小贝壳");
  Fight("UIBtnPlay", CombatType::Act, "GroupBattle");
}

TEST_F(Trials, AHuntListsItsTribesAndGoesWhenItsTimeIsOver) {
  Tap("BtnHunts");
  Snap("Hunts");
  EXPECT_EQ(Read("UILabelProgressValue"), "100.00%");
  Tap("BtnJoined");
  Snap("Hunters");
  EXPECT_EQ(Read("HunterRow/UILabelJoinStatus"), "未助阵");
  Tap("UIBossTaskFriends/UIBtnClose");
  PassTime(7200);
  EXPECT_FALSE(IsShown("UIBossTaskBoard") || IsShown("BtnHunts"));
}

TEST_F(Trials, AHuntIsJoinedFromItsBoard) {
  Tap("BtnHunts");
  Fight("BtnHunt", CombatType::Act, "HuntBattle");
}

}  // namespace
