#include "data/rows/CommonData.h"
#include "data/rows/TribeRows.h"
#include "model/social/FriendInst.h"
#include "tests/model/ModelTest.h"

namespace {

class Friends : public ModelTest {
 protected:
  Friends() {
    AddRow(DataBank().TribeGradeExpDB, 1);
    DataBank().VIPDB = {{.VIP = 0, .MaxFriendCount = 3, .ReceiveGiftsDaily = 2, .SendGiftsDaily = 2}};
  }

  static TribeInst* AddTribe(int id) {
    TribeInst* other = Make<TribeInst>(id);
    other->TribeInstID = id;
    TribeInfo::UpdateInst(*other);
    return other;
  }
};

TEST_F(Friends, AFriendCreatesAFanForTheOtherTribeAndBothAreRemovedTogether) {
  TribeInst* liked = AddTribe(20);
  EXPECT_TRUE(tribe->AddFriend(20));
  EXPECT_FALSE(tribe->AddFriend(20));
  EXPECT_TRUE(tribe->AddFriend(21));  // succeeds, although the client has no record of tribe 21
  EXPECT_TRUE(tribe->AddFriend(22));
  EXPECT_FALSE(tribe->AddFriend(23));  // the limit is reached
  EXPECT_TRUE(liked->GetFansInst(7));
  EXPECT_TRUE(tribe->RemoveFriend(20));
  EXPECT_FALSE(tribe->RemoveFriend(20));
  EXPECT_FALSE(liked->GetFansInst(7));
  EXPECT_FALSE(tribe->IsMyFriend(20));
}

TEST_F(Friends, EachFriendCanBeSentOneGiftADayUpToADailyLimit) {
  for (const int id : {20, 21, 22}) tribe->AddFriend(id);
  Heard sent(TribeInst::OnTribeInstSendGiftToFriends);
  Heard sent_to_all(TribeInst::OnTribeInstSendGiftToAllFriends);
  EXPECT_FALSE(tribe->SendGiftToFriends(99));
  EXPECT_TRUE(tribe->SendGiftToFriends(21));
  EXPECT_FALSE(tribe->SendGiftToFriends(21));
  // The limit allows one more gift, which goes to the first friend who has none yet.
  EXPECT_TRUE(tribe->SendGiftToFriends(0));
  EXPECT_FALSE(tribe->SendGiftToFriends(0));
  EXPECT_EQ(sent.Lines, std::vector<std::string>({"1 21", "0 21", "1 20"}));
  EXPECT_EQ(sent_to_all.Lines, std::vector<std::string>({"1"}));
  Clock::Advance(86400);
  EXPECT_EQ(tribe->GetRemainSendGiftCountToday(), 2);
  EXPECT_TRUE(tribe->GetFriendInst(20)->CanSendGift());
}

TEST_F(Friends, AGiftFromAFanCanBeTakenOnce) {
  const int power = CommonManager::MyCommonData().FriendGiftPower;
  const auto gifts = [&](int count) {
    return std::optional(ProductStacks{{CommonManager::PowerProductID, power * count}});
  };
  EXPECT_EQ(tribe->GetGiftFromFans(0), std::nullopt);  // the tribe has no fans yet
  for (const int id : {20, 21, 22, 23}) FansInfo::GenerateFansInst(7, id);
  EXPECT_EQ(tribe->GetGiftFromFans(0), ProductStacks());  // the tribe has fans, but none of them has sent a gift
  EXPECT_EQ(tribe->GetGiftFromFans(21), std::nullopt);
  for (FansInst* fan : tribe->FansInstList()) EXPECT_TRUE(fan->SendGift());
  Clock::Advance(1);
  EXPECT_EQ(tribe->GetGiftFromFans(0), gifts(2));
  EXPECT_EQ(tribe->GetGiftFromFans(22), std::nullopt);  // the daily limit is reached
  EXPECT_EQ(tribe->Power, 2 * power);
  Clock::Advance(86400);
  EXPECT_EQ(tribe->GetGiftFromFans(21), std::nullopt);  // this gift was already taken
  EXPECT_EQ(tribe->GetGiftFromFans(22), gifts(1));
}

}  // namespace
