/*
 * Plays the scene in which a new player chooses a chief and enters a name, and disturbs it with
 * refusals, lost replies and broken connections. SetUp leaves each test in that scene with the
 * first candidate chosen. The tests then press the button to continue, and check that the game
 * begins or that the player can try again.
 */
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/TribeMessages.h"
#include "scene/avatars/Avatar.h"
#include "tests/support/AtHome.h"
#include "ui/common/cards/UIAvatarItem.h"

class GamePrepareTest : public AtHome {
 protected:
  void SetUp() override {
    SetOut("prepare1");
    AwaitScene("prepare");
    ClickSoon("BtnChoice0");
  }
  static const UIAvatarItem& Card(const char* name) { return *Hand::Find(name)->Get<UIAvatarItem>(); }
  // Whether the player can try again. The enabled button is not enough, because the dialog about
  // the connection may still be open.
  static bool IsFree() { return Hand::Find("UIBtnContinue")->Get<Button>()->IsEnabled() && !IsShown("ConnectingDlg"); }
};

// The player chooses a chief, enters a name, and sees the four slides of the story before the village.
TEST_F(GamePrepareTest, AWomanCanBecomeChiefAndSeesHerOwnVersionOfTheStory) {
  EXPECT_TRUE(Card("Choice0").MyAvatar()->IsAnimationPlaying("Walk"));
  // Remembered before the scene changes, because the test later checks that this candidate no
  // longer exists.
  const int candidate = Card("Choice1").MyInst->ID;
  Click("BtnChoice1");
  Run(1.5f);
  Snap("prepare");
  EXPECT_EQ(Card("SelectedAvatar").MyInst->ID, candidate);
  EXPECT_NEAR(Hand::Find("SelectMarker")->WorldPosition().x, Hand::Find("Choice1")->WorldPosition().x, 1);
  Type("InputBox", "浪花");
  Click("UIBtnContinue");

  AwaitScene("play");
  Frame();
  EXPECT_FALSE(AvatarInfo::GetInst(candidate));
  EXPECT_EQ(SceneController::Current->Music(), BGMusic::BGMType::Story);
  for (const char* slide : {"1", "2", "3F", "4F"}) {
    EXPECT_FALSE(IsShown("UILabelTips"));
    Click("BtnNext");  // is ignored, because the player cannot have read the slide yet
    // Long enough for the hint UILabelTips to appear. From then on, a click leads to the next
    // slide.
    Run(3.5f);
    Snap(std::string("slide") + slide);
    EXPECT_EQ(Read("Words"), Texts::Get(std::string("Story") + slide));
    EXPECT_TRUE(IsShown("UILabelTips"));
    Click("BtnNext");
  }
  AwaitHome();
  EXPECT_EQ(Tribe().Name, "浪花");
  EXPECT_EQ(Tribe().MasterAvatarInst()->MyData()->MySex(), SexType::Female);
}

TEST_F(GamePrepareTest, ANameNeedsAtLeastTwoLetters) {
  // This single letter takes three bytes in UTF-8, so a check that counted bytes would wrongly
  // accept it.
  Type("InputBox", "浪");
  Click("UIBtnContinue");
  EXPECT_TRUE(IsShown("LableWarningText"));
  EXPECT_TRUE(IsFree());
}

TEST_F(GamePrepareTest, AfterARefusalOrNoReplyThePlayerCanTryAgain) {
  Requests::AnswerTimeout = 1;
  for (const char* fault : {"game refusing", "game silent"}) {
    sandbox.Tell(fault);
    Click("UIBtnContinue");
    Await(IsFree);
    AwaitShown("LableWarningText");
    EXPECT_EQ(Engine::SceneName(), "prepare");
    // The warning must vanish before the next round, or AwaitShown would find the old one and
    // prove nothing.
    Await([] { return !IsShown("LableWarningText"); });
  }
}

TEST_F(GamePrepareTest, TheGameBeginsEvenIfTheReplyWithTheNewChiefWasLost) {
  sandbox.Tell("game lose EVENT_MGS_CREATE_ROLEINST");
  Requests::AnswerTimeout = 1;
  Click("UIBtnContinue");
  AwaitScene("play");
  EXPECT_NE(Tribe().MasterAvatarInst(), nullptr);
}

TEST_F(GamePrepareTest, AfterADamagedReplyThePlayerCanTryAgain) {
  sandbox.Tell("game nonsense");
  Click("UIBtnContinue");
  AwaitSaid(Texts::Get("RefusedByServer"));
  Await(IsFree);
  sandbox.Tell("game good");
  Click("UIBtnContinue");
  AwaitScene("play");
}

TEST_F(GamePrepareTest, AfterALostConnectionThePlayerCanTryAgain) {
  // The server falls silent first, so that the request is still unanswered when the connection
  // closes.
  sandbox.Tell("game silent");
  Click("UIBtnContinue");
  sandbox.Tell("game close");
  Await([] { return CommonNetwork::Instance->IsReconnectingGame(); });
  sandbox.Tell("game good");
  bool is_back = false;
  Listener ear;
  ear.Listen(TribeMessages::OnValidateLoginToken, [&] { is_back = true; });
  sandbox.Tell("game open");
  // IsFree only looks at the button and the dialog, so the test also waits until the login has
  // been validated again.
  Await([&] { return is_back && IsFree(); });
  ClickSoon("UIBtnContinue");
  AwaitScene("play");
}
