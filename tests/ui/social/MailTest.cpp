/*
 * Plays through the mailbox as a player would and compares what the panels show with the tribe's
 * data. A test enters as the "young" or the "grown" tribe, opens mails with clicks and then checks
 * labels, rewards or the place a mail leads to. Commands to the sandbox make a mail arrive or drop
 * the connection; their effect comes later, so the tests wait for it before they go on.
 */
#include <gmock/gmock.h>

#include "app/openers/SocialOpeners.h"
#include "app/panels/UIManager.h"
#include "model/social/MailInst.h"
#include "model/tasks/CombatInst.h"
#include "net/protocol/NetworkDispatcher.h"
#include "tests/ui/social/AmongTribes.h"
#include "ui/social/UISNSBoard.h"

namespace {

class Mailing : public AmongTribes {
 protected:
  // Titles are compared exactly. If no row has the title, nothing is clicked and no failure is
  // reported here.
  void OpenMail(const std::string& title) {
    for (SceneObject* row : Hand::Find("Mails/ItemRoot")->Children()) {
      if (Hand::Read(*row->FindBelow("UILabelTitle")) == title) row->Get<Button>()->Click();
    }
    Settle();
  }
};

TEST_F(Mailing, RewardsArriveOnceAndAfterTheLastMailTheSocialPanelCloses) {
  Enter("young");
  const int diamonds = Tribe().Diamond, woods = Tribe().Woods();
  Tap("BtnMail");
  EXPECT_EQ(Read("BtnMail/UILabelNUms"), "1") << "a mail in the list does not count as read";
  sandbox.Tell("game mail");
  AwaitText("BtnMail/UILabelNUms", "2");
  EXPECT_THAT(ReadAll("UILabelTitle"), testing::ElementsAre("欢迎来到海岛", "漂流瓶"));
  UIManager::ClearUIs();
  Tap("MailRow");
  EXPECT_EQ(Read("BtnMail/UILabelNUms"), "1");
  Snap("Mail");

  Tap("UIBtnReward");
  EXPECT_TRUE(IsShown("UIPopGetReward"));
  EXPECT_EQ(Tribe().Diamond, diamonds + 50);
  EXPECT_EQ(Tribe().Woods(), woods + 200);
  Tap("MailRow");
  Tap("UIBtnReward");
  // The first mail brought 50 diamonds, so 60 in total means 10 from the second.
  EXPECT_EQ(Tribe().Diamond, diamonds + 60);
  EXPECT_FALSE(UISNSBoard::Current());
  Tap("BtnMail");
  EXPECT_FALSE(IsShown("MailRow"));
}

TEST_F(Mailing, AMailSentWhileTheConnectionWasLostArrivesLater) {
  Enter("young");
  sandbox.Tell("game drop");
  sandbox.Tell("game mail");
  AwaitText("BtnMail/UILabelNUms", "2");
}

TEST_F(Mailing, WithoutAConnectionTheRewardButtonDoesNotDeleteTheMail) {
  Enter("young");
  UIManager::ShowUIMailBoxBoard();
  Settle();
  Snap("MailBoxAlone");
  Tap("MailRow");
  NetworkDispatcher::DisconnectGameServer();
  // Nothing waits between the disconnection and the checks, so the client is still reconnecting
  // and the mail has to be in the list.
  Hand::Find("UIBtnReward")->Get<Button>()->Click();
  EXPECT_TRUE(CommonNetwork::Instance->IsReconnectingGame());
  EXPECT_EQ(Tribe().MailInstList().size(), 1);
}

TEST_F(Mailing, AMailAboutAnIslandLeadsToIt) {
  Enter("grown");
  Tap("BtnMail");
  OpenMail("岛上来了外人");
  EXPECT_FALSE(IsShown("UIBtnReplay"));
  Tap("Mail/UIBtnGo");
  EXPECT_TRUE(HomeManager::Instance->CurShowMap());
  AwaitShown("UIIslandTribeInfo");
}

TEST_F(Mailing, AMailAboutABattleReplaysIt) {
  Enter("grown");
  // Takes the battles named by the mails away from the client, so the replay cannot rely on an
  // instance that is already there.
  for (const MailInst* mail : Tribe().MailInstList()) {
    if (mail->ObjType() == MailObjType::Combat) CombatInfo::RemoveInst(*CombatInfo::GetInst(mail->ObjID), false);
  }
  Tap("BtnMail");
  OpenMail("岛屿失守");
  ClickSoon("UIBtnReplay");
  AwaitFight();
  EXPECT_TRUE(Battle().IsReplay());
}

TEST_F(Mailing, TheListOfMessagesContainsOnlyBattlesAgainstPirates) {
  Enter("grown");
  Tap("BtnMail");
  Tap("BtnMessages");
  EXPECT_TRUE(IsShown("UIMessageBoard/EmptyListTip"));
  Tap("UIMessageBoard/UIBtnClose");
  // Both battles are finished and differ only in type, so the single message expected below
  // depends on the type alone.
  for (const CombatType type : {CombatType::Pirate, CombatType::Task}) {
    CombatErrorEnum error;
    CombatInfo::GenerateCombatInst(type, Tribe().ID, 0, 0, error)->IsFinished = true;
  }
  Tap("BtnMail");
  Tap("BtnMessages");
  Snap("Messages");
  EXPECT_EQ(ReadAll("UILabelMessage").size(), 1);
}

}  // namespace
