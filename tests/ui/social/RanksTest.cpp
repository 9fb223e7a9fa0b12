/*
 * Opens the rankings and checks their rows, the details of the player's tribe, the daily reward
 * and the ways from a row to another tribe. The client keeps the lists in Common::TribeRankInfos,
 * by type of ranking, and the tribes in TribeInfo; tests change or remove entries there to bring
 * about old or absent data. ShowList leaves time for a list to arrive, while tests about timing
 * use Click and decide themselves when to wait.
 */
#include <gmock/gmock.h>

#include "app/Common.h"
#include "data/LocalDataManager.h"
#include "model/tasks/CombatInst.h"
#include "net/protocol/messages/TribeMessages.h"
#include "tests/ui/social/AmongTribes.h"
#include "ui/battle/arena/CombatRows.h"

namespace {

class Ranking : public AmongTribes {
 protected:
  void ShowList(const std::string& button) {
    Tap(button);
    Run(2);
  }
};

// The rankings are by arena, stars, strength and islands. Beside each of them are details of the player's own tribe.
TEST_F(Ranking, EachOfTheFourRankingsShowsDetailsOfThePlayersTribe) {
  Enter("grown");
  EXPECT_EQ(Read("BtnRankings/UILabelPoint"), "41");
  ShowList("BtnRankings");
  Snap("RankArena");
  const std::vector<std::string> ranks = ReadAll("UILabelRank");
  // The list has the 30 best tribes and, after them, the player's own at rank 41. The assertion
  // also protects the call of back() below, which needs a list that is not empty.
  ASSERT_EQ(ranks.size(), 31);
  EXPECT_EQ(ranks.back(), "41");
  EXPECT_EQ(Read("Rank41/UILabelName"), Tribe().Name);
  EXPECT_FALSE(IsShown("Rank41/UIBtnPK"));

  ShowList("TabStar");
  Snap("RankStar");
  EXPECT_EQ(ReadAll("UILabelRank").size(), 30) << "the player is among the best, so no row is added for him";
  EXPECT_EQ(Read("UILabelAttWinRate"), "--");
  const auto length = [](const UIMessageCombatItem* fight) { return fight->MyInst->TotalTime; };
  const auto fights = Engine::Root().AllBelow<UIMessageCombatItem>();
  ASSERT_FALSE(fights.empty());
  // The fights are compared by their total time. An empty range is not allowed here, hence the
  // assertion before. The shortest fight has no replay button and the longest has one.
  const auto [shortest, longest] = std::ranges::minmax(fights, {}, length);
  EXPECT_FALSE(shortest->Object().FindBelow("UIBtnReplay")->IsShown()) << "an island was lost without a fight";
  EXPECT_TRUE(longest->Object().FindBelow("UIBtnReplay")->IsShown());
  ShowList("TabPoints");
  Snap("RankPoints");
  EXPECT_EQ(Read("Rank1/UILabelName"), Tribe().Name);
  EXPECT_EQ(Read("Rank1/CommentLabel"), Read("UILabelWarriorPoint"));
  EXPECT_EQ(Read("UILabelWarriorGrade"), "10");
  EXPECT_EQ(Read("UILabelHeroPoint"), std::to_string(Tribe().MasterAvatarInst()->TotalBattlePoint()));
  EXPECT_EQ(Read("UILabelHeroSkillGrade"), "1");
  // The player's tribe is first in this list, so its cached strength becomes 1. Leaving the tab
  // and returning shows the list again, and the row still has to agree with the details beside it.
  Common::Instance->TribeRankInfos[TribeRankType::BattlePoint].front().Star = 1;
  ShowList("TabStar");
  ShowList("TabPoints");
  EXPECT_EQ(Read("Rank1/CommentLabel"), Read("UILabelWarriorPoint")) << "the cached list contains an old value";
  ShowList("TabIsland");
  Snap("RankIsland");
  EXPECT_EQ(Read("UILabelIslandNumsOccupied"), "1");
  Tap("BtnGotoIsland");
  EXPECT_TRUE(HomeManager::Instance->CurShowMap());
}

TEST_F(Ranking, EachTabShowsOnlyItsOwnListEvenIfAnotherArrivesLate) {
  Enter("young");
  ShowList("BtnRankings");
  // The ranking by stars arrives when the player has already selected another tab.
  for (const char* tab : {"TabStar", "TabArena", "TabArena"}) Click(tab);
  Settle();
  Run(2);
  // Rows of a late list added to those of the arena would make more than 31.
  EXPECT_EQ(ReadAll("UILabelRank").size(), 31);
  EXPECT_EQ(Read("Rank1/UILabelName"), "火山之子");

  // From here on no answer comes. The rows of the former tab have to vanish at once instead of
  // staying under the new one, and the details fall back to 0.
  sandbox.Tell("game silent");
  Click("TabIsland");
  Run(2);
  EXPECT_FALSE(IsShown("UILabelRank"));
  EXPECT_EQ(Read("UILabelIslandGradeMoney"), "0");
  // The ranking by stars was requested by the first click above and kept although another tab was
  // open, so it appears now without an answer or a wait.
  Click("TabStar");
  EXPECT_TRUE(IsShown("Rank1")) << "this list is cached";
}

TEST_F(Ranking, ThePlayerChoosesOneRewardADay) {
  Enter("grown");
  EXPECT_TRUE(IsShown("BtnRankings/UISpriteBG"));
  ShowList("BtnRankings");
  // However often the table is opened, it has to contain one label for each row of the rewards and
  // no duplicates.
  for (int tap = 0; tap < 3; ++tap) Tap("BtnRewardTable");
  Snap("RewardTable");
  EXPECT_EQ(ReadAll("LeveLabel").size(), DataBank().RewardsByRankDB.size());

  // The player's tribe has rank 41 in the arena. Index 1 is the second reward, and at(1) makes
  // sure that there is one before the plain index is used below.
  const ProductStacks rewards = DataBank().GetRewardsByRank(41);
  const int diamonds = Tribe().Diamond, stock = Tribe().GetRemainProductStorage(rewards.at(1).ProtoID);
  Tap("MyPKRewardRoot/RewardItemList1");
  // The second reward has been taken by now. A click on the first one must not add anything, which
  // the unchanged diamonds show.
  Hand::Find("MyPKRewardRoot/RewardItemList0")->Get<Button>()->Click();
  Settle();
  EXPECT_EQ(Tribe().GetRemainProductStorage(rewards[1].ProtoID), stock + rewards[1].Count);
  EXPECT_EQ(Tribe().Diamond, diamonds);
  EXPECT_FALSE(IsShown("BtnRankings/UISpriteBG"));
  const std::string tomorrow = Read("UILabelClaim");
  LetPass(24 * 3600);
  EXPECT_NE(Read("UILabelClaim"), tomorrow);
}

TEST_F(Ranking, ATribeIsRequestedFirstIfTheClientDoesNotHaveIt) {
  Enter("grown");
  Tap("BtnMap");
  ShowList("BtnRankings");
  // Removes a tribe from the client but leaves its row in the ranking. Ranks begin at 1 and
  // indices at 0, so rank 4 is entry 3. The tribe must be present, because the result of GetInst
  // is dereferenced.
  const auto forget = [](int rank) {
    const int id =
        Common::Instance->TribeRankInfos[TribeRankType::PK].at(static_cast<std::size_t>(rank - 1)).TribeInstID;
    TribeInfo::RemoveInst(*TribeInfo::GetInst(id), false);
  };
  forget(4);
  Tap("Rank4/UIBtnPK");
  Tap("UIPKTargetInfo/UIBtnClose");
  forget(5);
  Tap("Rank5/UIBtnVisit");
  AwaitHomeOf("小贝壳");
  EXPECT_FALSE(IsShown("UIRankBoard"));
  Tap("UIBtnBackHome");
  AwaitHomeOf(Tribe().Name);
}

TEST_F(Ranking, ARefusedVisitDoesNotBeginWhenTheTribeArrivesLater) {
  Enter("grown");
  ShowList("BtnRankings");
  const int id = Common::Instance->TribeRankInfos[TribeRankType::PK].at(4).TribeInstID;
  TribeInfo::RemoveInst(*TribeInfo::GetInst(id), false);
  ClickToBeRefused("Rank5/UIBtnVisit");
  Logged();  // discards the logged warning about the refused request
  // Requests the same tribe again, this time with success. Its arrival must not resume the visit
  // that was refused, so the rankings stay open.
  TribeMessages::SubmitGetTribeByID(id);
  Settle();
  EXPECT_TRUE(TribeInfo::GetInst(id));
  EXPECT_TRUE(IsShown("UIRankBoard"));
}

TEST_F(Ranking, AVisitIsCancelledByABattleThatBeginsBeforeIt) {
  Enter("grown");
  ShowList("BtnRankings");
  TribeInfo::RemoveInst(*TribeInfo::GetInst(Common::Instance->TribeRankInfos[TribeRankType::PK].at(4).TribeInstID),
                        false);
  // Click does not wait as ShowList does, so the visit is still waiting for the tribe when the
  // battle begins.
  Click("Rank5/UIBtnVisit");
  ASSERT_TRUE(BattleInfo::Instance().BeginTask(110101));
  AwaitFight();
}

TEST_F(Ranking, LongNamesFitIntoTheRowAndTheChallenge) {
  Enter("grown");
  ShowList("BtnRankings");
  TribeRankInfo& first = Common::Instance->TribeRankInfos[TribeRankType::PK].front();
  // The row and the challenge are filled from different places, so the ranking entry and the tribe
  // both get the name.
  first.Name = TribeInfo::GetInst(first.TribeInstID)->Name = "月光下的珊瑚礁湾";
  ShowList("TabArena");
  EXPECT_EQ(Read("Rank1/UILabelName"), first.Name) << "the longest name that a player can choose";
  // Combines a colour tag, a placeholder, a line break and 5000 wide letters. The row is limited
  // by its width, the labels of the challenge by their number of letters.
  first.Name = TribeInfo::GetInst(first.TribeInstID)->Name = "[ff0000]{0}\n" + std::string(5000, 'W');
  ShowList("TabArena");
  Snap("RankLongName");
  EXPECT_LT(Hand::Find("Rank1/UILabelName")->Get<Label>()->Width(), 300);
  Tap("Rank1/UIBtnPK");
  Snap("ChallengeLongName");
  for (const Label* each : Hand::Find("UIPKTargetInfo")->AllBelow<Label>()) {
    EXPECT_LT(each->Letters().size(), 200) << each->Object().Name();
  }
}

}  // namespace
