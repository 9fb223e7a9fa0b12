/*
 * Follows the background music through login, home and battle, by comparing the name of the
 * current clip after each change of scene. The steps of a test build on each other, so their order
 * matters.
 */
#include "app/BGMusic.h"
#include "data/rows/TribeRows.h"
#include "tests/ui/battle/InBattle.h"

namespace {

constexpr int FirstLevel = 110101;

std::string Played() { return BGMusic::Instance->CurClip().Name(); }

TEST_F(InBattle, EachSceneHasItsMusicAlsoAfterAnotherLogin) {
  SetOut("new");
  AwaitFight();
  EXPECT_EQ(Played(), "Music/Fight");
  CommonNetwork::Instance->ReturnToLogin();
  AwaitShown("UILoginBoardcast");
  EXPECT_EQ(Played(), "Music/Login");
  SetOut("new2");
  AwaitFight();
  EXPECT_EQ(Played(), "Music/Fight");

  for (const char* name : {"young", "young2"}) {
    CommonNetwork::Instance->ReturnToLogin();
    AwaitShown("UILoginBoardcast");
    Enter(name);
    EXPECT_TRUE(Played() == "Music/Daytime" || Played() == "Music/Night") << Played();
  }
}

TEST_F(InBattle, TwoPiecesAlternateAtHome) {
  constexpr float LongestTurn = 150;  // After this many seconds at most, the other piece of music begins.
  Enter("young");
  Engine::TimeScale = 20;
  const std::string first = Played();
  // Run counts seconds that TimeScale does not stretch: 150 / 20 = 7.5 of them cover 150 seconds
  // of the game.
  Run(LongestTurn / Engine::TimeScale);
  const std::string second = Played();
  EXPECT_NE(second, first);
  Run(LongestTurn / Engine::TimeScale);
  EXPECT_EQ(Played(), first);
}

TEST_F(InBattle, ADefenderWithHisOwnMusicIsFoughtToThatMusicOnly) {
  Enter("young");
  ASSERT_TRUE(Ticket().BeginTask(FirstLevel));
  // Changes the defender's data in place, before the fight begins and the music is chosen.
  auto& enemy = const_cast<TribeData&>(*Ticket().TargetTribeInst()->MyData());
  enemy.Music = "Story";
  AwaitFight();
  EXPECT_EQ(Played(), "Music/Story");
  // Switching the sound off and on must bring back the defender's own piece, not the usual music
  // for fights.
  AccountInfo::Option().SetEnableSound(false);
  AccountInfo::Option().SetEnableSound(true);
  EXPECT_EQ(Played(), "Music/Story");

  Battle().WaitToGameOver(0, 0);
  enemy.Music = "";
  ClickSoon("UIBtnReplay");
  AwaitFight();
  EXPECT_EQ(Played(), "Music/Fight");
}

}  // namespace
