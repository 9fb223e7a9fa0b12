#include "app/BGMusic.h"
#include "data/rows/TribeRows.h"
#include "tests/ui/battle/InBattle.h"

namespace {

constexpr int FirstLevel = 110101;

std::string Played() { return BGMusic::Instance->CurClip().Name(); }

TEST_F(InBattle, EachPlaceHasItsMusicAlsoForASecondPlayer) {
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
    EXPECT_EQ(Played(), "Music/Daytime");
  }
}

TEST_F(InBattle, ADefendersOwnMusicLastsAsLongAsTheFightWithHim) {
  Enter("young");
  ASSERT_TRUE(Ticket().BeginTask(FirstLevel));
  auto& enemy = const_cast<TribeData&>(*Ticket().TargetTribeInst()->MyData());
  enemy.Music = "Story";
  AwaitFight();
  EXPECT_EQ(Played(), "Music/Story");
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
