/*
 * Checks following and unfollowing tribes, gifts, suggestions, the search, visits and the rewards
 * of friendship. The tests act through the rows of the social panel and compare Tribe() before and
 * after. Where the client could be ahead of the server, they load the tribe again with
 * SubmitGetTribeByID and wait for the replies. Refusals come from ClickToBeRefused, which lets the
 * server accept requests again before it returns, so a later attempt can succeed.
 */
#include <gmock/gmock.h>

#include "app/Common.h"
#include "app/openers/SocialOpeners.h"
#include "app/panels/UIManager.h"
#include "data/rows/CommonData.h"
#include "model/social/FriendInst.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/messages/TribeMessages.h"
#include "tests/ui/social/AmongTribes.h"
#include "ui/social/Social.h"

namespace {

using Befriending = AmongTribes;

// Friends are tribes that the player follows, and fans are tribes that follow the player.
TEST_F(Befriending, GiftsAreSentAndCollectedOneByOneOrAllAtOnce) {
  Enter("grown");
  // Both values are read at the start, so the sums below hold for any account and any size of a
  // gift.
  const int power = Tribe().Power, gift = CommonManager::MyCommonData().FriendGiftPower;
  EXPECT_EQ(Read("BtnFriend/UILabelNUms"), "1");
  Tap("BtnFriend");
  Tap("TabFans");
  Tap("Tribe1/UIButtonGetGift");
  EXPECT_TRUE(Said(FormatText("领取体力+{0}", gift)));
  EXPECT_TRUE(IsShown("Tribe1/UIButtonGetGift/icon_dark"));
  Tap("Tribe0/UIButtonAddAttention");
  Tap("Tribe2/UIButtonAddAttention");
  EXPECT_EQ(Read("Tribe2/UIButtonAddAttention"), "已关注");
  Run(3);
  Snap("Fans");
  Tap("UIButtonGetGiftAll");
  // One gift was collected alone before, and three are left for the button. Together they make the
  // 4 * gift that the server confirms below.
  EXPECT_TRUE(Said(FormatText("已成功一键领取体力+{0}", 3 * gift)));
  EXPECT_FALSE(Hand::Find("UIButtonGetGiftAll")->Get<Button>()->IsEnabled()) << "all gifts are collected";

  Tap("TabFriends");
  const int sends = Tribe().GetRemainSendGiftCountToday();
  Tap("Tribe0/UIButtonSendGift");
  Tap("UIButtonSendGiftAll");
  // One gift is sent alone and the button sends two more. The friend who already has one must not
  // be counted again.
  EXPECT_EQ(Read("UILabelSendRemainCount"), std::to_string(sends - 3));

  TribeMessages::SubmitGetTribeByID(Tribe().ID, true);  // the server must have the same numbers
  AwaitReplies();
  EXPECT_EQ(Tribe().Power, power + 4 * gift);
  EXPECT_EQ(Tribe().GetRemainSendGiftCountToday(), sends - 3);

  // The place of the second row is kept, because the third has to move up into it without a gap.
  const float second = Hand::Find("Tribe1")->Position.y;
  Tap("Tribe1/UIButtonCancelAttention");
  EXPECT_EQ(Hand::Find("Tribe2")->Position.y, second);
}

TEST_F(Befriending, WithoutAConnectionNoGiftIsCollected) {
  Enter("grown");
  Tap("BtnFriend");
  Tap("TabFans");
  const int power = Tribe().Power;
  NetworkDispatcher::DisconnectGameServer();
  // Presses the button directly, right after the connection was cut. The power must not change
  // even for a moment in the hope of a later reply.
  Hand::Find("UIButtonGetGiftAll")->Get<Button>()->Click();
  EXPECT_EQ(Tribe().Power, power);
  EXPECT_TRUE(CommonNetwork::Instance->IsReconnectingGame());
}

// Collects a reward in five panels while the server refuses it. No panel may show the reward, and the player can still
// collect it later.
TEST_F(Befriending, ARewardThatTheServerRefusesIsNotShownAndCanBeCollectedLater) {
  Enter("grown");
  // Names no request, so any refused request except a heartbeat ends the wait. This lets the same
  // steps serve all five panels.
  const auto refused = [this](const std::string& button) {
    ClickToBeRefused(button);
    EXPECT_FALSE(IsShown("UIPopGetReward"));
    Logged();  // discards the logged warning about the refused request
  };
  const int power = Tribe().Power, diamonds = Tribe().Diamond, gift = CommonManager::MyCommonData().FriendGiftPower;
  const std::string success = FormatText("领取体力+{0}", gift);

  Tap("BtnMore");
  Tap("BtnFriendship");
  refused("UIBtnGetReward");
  EXPECT_EQ(Tribe().Diamond, diamonds);
  // The reward has to stay open in the data as well, not just keep its button.
  EXPECT_TRUE(Tribe().CanGetPopGradeReward(2));

  Tap("BtnFriend");
  Tap("TabFans");
  refused("Tribe1/UIButtonGetGift");
  EXPECT_FALSE(Said(success));
  EXPECT_EQ(Tribe().Power, power);
  // Goes through the list again after the refusal. The same gift has to be offered there and can
  // now be collected.
  Tap("BtnFriend");
  Tap("TabFans");
  Tap("Tribe1/UIButtonGetGift");
  EXPECT_TRUE(Said(success));

  const std::size_t mails = Tribe().MailInstList().size();
  Tap("TabMail");
  Tap("MailRow");
  refused("UIBtnReward");
  // A mail must not disappear before the server has handed out its reward.
  EXPECT_EQ(Tribe().MailInstList().size(), mails);

  Tap("BtnCombat");
  refused("Combat/RewardRoot");
  EXPECT_EQ(Tribe().Diamond, diamonds);
  Tap("BtnCombat");
  EXPECT_TRUE(IsShown("Combat/RewardRoot"));
  UIManager::ClearUIs();

  Tap("BtnRankings");
  refused("MyPKRewardRoot/RewardItemList1");
  Tap("BtnRankings");
  // The last panel is taken to the end: after the refusal, a second click has to bring the reward.
  ClickSoon("MyPKRewardRoot/RewardItemList1");
  AwaitShown("UIPopGetReward");
}

TEST_F(Befriending, ANewFanGetsARowButAFanWhoseTribeIsMissingDoesNot) {
  Enter("young");
  FansInst& lost = *Tribe().FansInstList().front();
  // Points to a tribe that the server does not know. Its request is refused, which explains the
  // warning discarded below.
  lost.ProtoID = 77;
  Tap("BtnFriend");
  EXPECT_TRUE(IsShown("UILabelNoFriendsOrFans"));
  EXPECT_FALSE(IsShown("UIButtonSendGiftAll"));
  Tap("TabFans");
  EXPECT_FALSE(IsShown("Tribe0"));
  // The first fan gets no row, and the next one has to start at the top instead of leaving an
  // empty place.
  EXPECT_EQ(Hand::Find("Tribe1")->Position.y, 0);
  Logged();  // discards the logged warning about the refused request

  // Counts the rows before the new fan arrives, because a name in a toast would not prove that the
  // list has grown.
  const std::size_t rows = ReadAll("UILabelOnline").size();
  sandbox.Tell("game fan");
  Settle();
  EXPECT_TRUE(Said("火山之子关注了你"));
  EXPECT_TRUE(Hand::Reads("UILabelName", "火山之子"));
  EXPECT_GT(ReadAll("UILabelOnline").size(), rows);
}

TEST_F(Befriending, ThePlayerCannotFollowMoreTribesThanAllowedUntilHeUnfollowsOne) {
  Enter("grown");
  const std::size_t friends = Tribe().FriendInstList().size();
  Tap("BtnRankings");
  const std::size_t most = static_cast<std::size_t>(Tribe().GetMaxFriendCount());
  // A copy, so the order stays the one that the player saw even if the game loads the ranking
  // again.
  const std::vector<TribeRankInfo> ranked = Common::Instance->TribeRankInfos[TribeRankType::PK];
  // Fills the list up to the limit with generated friends: with 2 friends and a limit of 5, the
  // numbers 1 to 3 are used. Each needs an ID of its own, or it would replace another one. The
  // assertion also ends the loop if a friend is not added, which would otherwise run forever.
  for (int id = 1; Tribe().FriendInstList().size() < most; ++id) {
    FriendInst& generated = *Create<FriendInst>();
    generated.ID = generated.ProtoID = 9'000'000 + id;
    generated.TribeInstID = Tribe().ID;
    FriendInfo::UpdateInst(generated);
    ASSERT_EQ(Tribe().FriendInstList().size(), friends + static_cast<std::size_t>(id));
  }
  Tap("Rank2/BtnFollow");
  EXPECT_TRUE(Said(Texts::Get("FriendIsFull")));
  // The first tribe of the ranking is already followed, so this tap unfollows it and frees the
  // place that the next tap uses.
  Tap("Rank1/BtnFollow");
  Tap("Rank2/BtnFollow");
  EXPECT_FALSE(Tribe().IsMyFriend(ranked.at(0).TribeInstID));
  EXPECT_TRUE(Tribe().IsMyFriend(ranked.at(1).TribeInstID));
}

TEST_F(Befriending, ThePlayerCanTrainAgainstAFriend) {
  Enter("grown");
  Tap("BtnFriend");
  Tap("Tribe0/BtnTribe");
  Snap("Friends");
  ClickSoon("BtnCompare");
  AwaitFight();
  EXPECT_EQ(Ticket().CurCombatType, CombatType::Train);
}

// The server suggests some tribes that the player could follow. He can ask for other suggestions every 20 seconds.
TEST_F(Befriending, OtherSuggestionsHaveACoolDownUnlessTheRequestWasRefused) {
  Enter("young");
  Tap("BtnFriend");
  Tap("TabSuggested");
  Snap("Suggested");
  const std::string first = Read("SuggestedRow/UILabelName");
  ClickToBeRefused("UIButtonChange");
  // A refused request has brought no new suggestions, so it must not start the wait of 20 seconds.
  EXPECT_FALSE(IsShown("UIButtonChange/icon_dark"));
  Tap("UIButtonChange");
  EXPECT_NE(Read("SuggestedRow/UILabelName"), first);
  // Leaving the page and returning must not end the wait.
  Tap("TabFriend");
  Tap("TabSuggested");
  EXPECT_TRUE(IsShown("UIButtonChange/icon_dark"));
  // One second more than the wait, after which the button has to show its usual text again.
  sandbox.Tell("game clock 21");
  Settle();
  EXPECT_EQ(Read("UILabelChange"), "换一批");

  // The field is still empty, so the search asks for at least one character instead of sending a
  // request.
  Tap("UIBtnSearch");
  EXPECT_TRUE(Said(FormatText(Texts::Get("NeedInputMore"), 1)));
  Type("UIInputName", " nobody ");
  Tap("UIBtnSearch");
  EXPECT_TRUE(Said("未发现此部落"));
  Tap("UIBtnCancel");
  EXPECT_TRUE(IsShown("UIBtnSearch"));
}

TEST_F(Befriending, OtherSuggestionsHaveACoolDownDuringAVisitToo) {
  Enter("grown");
  VisitAFriend();
  Tap("BtnFriend");
  Tap("TabSuggested");
  Tap("UIButtonChange");
  EXPECT_TRUE(IsShown("UIButtonChange/icon_dark"));
}

// The player looks for a tribe by its name, and visits it. During the visit, he cannot collect the rewards of a mail or
// of friendship.
TEST_F(Befriending, AFoundTribeCanBeVisitedAndMeanwhileNoRewardsAreCollected) {
  Enter("grown");
  Tap("BtnFriend");
  Tap("SearchTab");
  // Spaces at the ends do not count. One character remains, which is less than the two that this
  // search needs, and the hint appears in the field itself.
  Type("InputName", " 椰 ");
  Click("BtnSearch");
  EXPECT_EQ(Read("InputName"), FormatText(Texts::Get("NeedInputMore"), 2));
  Tap("BtnSearch");  // the field now shows a hint, for which the game must not search
  EXPECT_FALSE(IsShown("EmptyListTip"));
  Type("InputName", "没有这样的部落");
  Tap("BtnSearch");
  EXPECT_TRUE(IsShown("EmptyListTip"));
  // A part of the name is enough to find the tribe, whose full name is awaited after the visit
  // begins.
  Type("InputName", "椰风");
  Tap("BtnSearch");
  Snap("Search");
  Tap("FoundRow/BtnVisit");
  AwaitHomeOf("椰风寨");
  EXPECT_FALSE(IsShown("UISNSBoard"));
  Click("UIBtnAddOrDeFriending");
  AwaitText("UIBtnAddOrDeFriending/UILabelName", Texts::Get("UnFollow"));
  Snap("Visit");

  const std::size_t mails = Tribe().MailInstList().size();
  Tap("BtnMail");
  Tap("MailRow");
  // During the visit, the tap has to give a hint and leave the mail with its reward untouched.
  Tap("UIBtnReward");
  EXPECT_TRUE(Said(Texts::Get("OnlyAtHome")));
  EXPECT_EQ(Tribe().MailInstList().size(), mails);
  UIManager::ShowFriendshipBoard();
  Tap("UIBtnGetReward");
  EXPECT_TRUE(Tribe().PopGradeRewardLogs.empty());
}

TEST_F(Befriending, TribesCanBeVisitedFromEachListBothFromTheVillageAndFromTheSeaMap) {
  Enter("grown");
  // The message puts a name into the chat, which the second way needs for its tap.
  sandbox.Tell("game chat");
  // Each way lists the buttons in the order in which they are tapped, and all of them have to lead
  // to the same tribe.
  const std::vector<std::string> ways[] = {{"BtnFriend", "SearchTab", "BtnSearch", "FoundRow/BtnVisit"},
                                           {"BtnMail", "TabChat", "NameLabel", "BtnVisit"},
                                           {"BtnRankings", "Rank1/UIBtnVisit"}};
  for (const bool from_sea : {false, true}) {
    for (const std::vector<std::string>& way : ways) {
      SCOPED_TRACE(way.front() + (from_sea ? " at sea" : " at home"));
      // Each visit ends in the player's own village, so the sea map has to be opened again for
      // every way.
      if (from_sea) Tap("BtnMap");
      for (const std::string& button : way) {
        // The field has to be filled before this button is tapped, since the search needs a name.
        if (button == "BtnSearch") Type("InputName", "火山之子");
        Tap(button);
      }
      AwaitHomeOf("火山之子");
      EXPECT_TRUE(IsShown("UIBtnAddOrDeFriending"));
      Tap("UIBtnBackHome");
      AwaitHomeOf(Tribe().Name);
      EXPECT_FALSE(IsShown("UIBtnAddOrDeFriending"));
    }
  }
}

TEST_F(Befriending, TheRewardForALevelOfFriendshipIsCollectedOnce) {
  Enter("grown");
  const int diamonds = Tribe().Diamond;
  Tap("BtnMore");
  Tap("BtnFriendship");
  // The labels are read from top to bottom: first the progress, then the levels from the highest
  // to the lowest. With 70 points, the levels at 20 and 60 are reached and the one at 150 is next.
  EXPECT_THAT(ReadAll("UILabelFriendship"), testing::ElementsAre("70/150", "300", "150", "60", "20"));
  Tap("UIBtnGetReward");
  Snap("Friendship");
  Tap("UIBtnGetReward");
  EXPECT_FALSE(IsShown("UIBtnGetReward"));
  // Loads the tribe from the server, so the diamonds and the collected reward are not just what
  // the client assumes.
  TribeMessages::SubmitGetTribeByID(Tribe().ID, true);
  AwaitReplies();
  EXPECT_EQ(Tribe().Diamond, diamonds + 20);
  EXPECT_FALSE(Tribe().CanGetPopGradeReward(2));
}

TEST_F(Befriending, TimeOfflineIsRoundedToHoursAndDays) {
  Enter("young");
  // The cases lie near the limits. 29 minutes are less than half an hour, and 31 round up to one
  // hour. 700 minutes are 11.7 hours and give 12. 13 hours are more than half a day and give one
  // day, and one minute more than 36 hours gives two.
  const std::pair<int, const char*> cases[] = {
      {29, "刚刚离线"}, {31, "离线1小时"}, {700, "离线12小时"}, {13 * 60, "离线1天"}, {36 * 60 + 1, "离线2天"}};
  for (const auto& [minutes, text] : cases) {
    Tribe().IsOnline = false;
    // The factor turns minutes into seconds, and the minus sign puts the moment into the past.
    Tribe().LastOfflineTimeOA = CommonManager::SecondsFromNow(-60.0 * minutes);
    EXPECT_EQ(Social::OnlineText(Tribe()), text);
  }
}

}  // namespace
