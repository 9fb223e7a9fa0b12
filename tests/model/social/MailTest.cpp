#include "model/social/MailInst.h"
#include "tests/model/ModelTest.h"

namespace {

class Mails : public ModelTest {
 protected:
  // Adds a mail that a server has sent this number of days ago. By default, the test's tribe gets it.
  static MailInst* Receive(int id, int from, int days_ago, int to = 7) {
    MailInst* mail = Make<MailInst>(id);
    mail->TribeInstID = to;
    mail->FromTribeInstID = from;
    mail->CreateTimeOA = CommonManager::CurDateTimeOA() - days_ago;
    MailInfo::UpdateInst(*mail);
    return mail;
  }
};

TEST_F(Mails, OldMailsFromTheGameAreRemoved) {
  Heard published(MailInfo::OnDataInstUpdate);
  EXPECT_EQ(Receive(1, -1, 11)->MyState(), MailState::Deleted);
  EXPECT_EQ(published.Lines.size(), 1u);
  Receive(2, -1, 9);
  Receive(3, 20, 11);
  Receive(4, 20, 0, 99);  // tribe 99 does not exist
  std::vector<int> ids;
  for (const MailInst* each : tribe->MailInstList()) ids.push_back(each->ID);
  EXPECT_EQ(ids, std::vector({2, 3}));

  // A server deletes a mail by sending it again with another state.
  MailInst* deleted = Make<MailInst>(2);
  deleted->State = MailState::Deleted;
  EXPECT_FALSE(MailInfo::UpdateInst(*deleted));
  EXPECT_FALSE(MailInfo::GetInst(2));
}

TEST_F(Mails, TheRewardsOfAMailArePaidOnce) {
  Heard changed(MailInst::OnMailInstChangeState);
  StorageInst* bread = Stock(Bread, 1);
  MailInst* mail = Receive(1, 20, 0);
  mail->RewardIDs = {CommonManager::DiamondProductID, Bread, 777, Bread};
  mail->RewardNums = {5, 3, 1};
  EXPECT_EQ(mail->ReadMail(false), ProductStacks({{CommonManager::DiamondProductID, 5}, {Bread, 3}, {777, 1}}));
  EXPECT_TRUE(mail->ReadMail(true).empty());
  EXPECT_EQ(tribe->Diamond, 5);
  EXPECT_EQ(bread->Count, 4);
  EXPECT_EQ(changed.Lines.size(), 1u);
  EXPECT_FALSE(MailInfo::GetInst(1));
}

}  // namespace
