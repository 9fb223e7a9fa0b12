/*
 * Checks the board on which tribes ask one another for help, and the texts and dialogs of sharing.
 * Tests of the board enter as the "grown" tribe and take the first request of a type by reference
 * from the client's own list. They can therefore change a request in place, after which the board
 * has to follow through an event, the passing of time or another tap on the tab. The other tests
 * call the text function, the confirmation dialog and the help panel directly.
 */
#include <gmock/gmock.h>

#include "app/openers/SocialOpeners.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/social/ShareInst.h"
#include "model/tasks/BoxInst.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "tests/ui/social/AmongTribes.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/social/sharing/ShareTexts.h"
#include "ui/social/sharing/UIDoShareConfirm.h"
#include "ui/social/sharing/UIHelpMeBoard.h"

namespace {

class Sharing : public AmongTribes {
 protected:
  void OpenBoard() {
    Enter("grown");
    UITribeInfo::Instance->UIButtonFriend->Click();
    Settle();
  }
  // Gives the instance itself, not a copy, so a change to it is a change to the client's data.
  // There must be at least one request of the type.
  static ShareInst& Request(ShareType type) { return *SocialMessages::GetWorldShareInstList(type).at(0); }
};

TEST_F(Sharing, AfterARefusalThePlayerCanDeliverTheGoodsAgain) {
  OpenBoard();
  Snap("Cargo");
  EXPECT_EQ(Read("PrefabUIBtnShareTab/UILabelNUms"), "1");
  const ProductStack goods = Request(ShareType::PortCarrier).Products().at(0);
  const int stock = Tribe().GetRemainProductStorage(goods.ProtoID);
  ClickToBeRefused("UIBtnHelp");
  // The button has to work again without reopening the board. The stock falls by one delivery, so
  // the refused attempt took nothing.
  Tap("UIBtnHelp");
  EXPECT_EQ(Tribe().GetRemainProductStorage(goods.ProtoID), stock - goods.Count);
  EXPECT_FALSE(IsShown("Share0"));
  EXPECT_FALSE(IsShown("PrefabUIBtnShareTab/UILabelNUms"));
}

TEST_F(Sharing, MissingGoodsCanBePaidWithDiamonds) {
  OpenBoard();
  // Removes far more than a delivery needs, so the goods are missing. The wait makes sure that the
  // client knows this before the button is tapped.
  sandbox.Tell(FormatText("game take {0} 9999", Request(ShareType::PortCarrier).Products().at(0).ProtoID));
  AwaitReplies();
  const int diamonds = Tribe().Diamond;
  Tap("UIBtnHelp");
  UIManager::Find<UIDiamondInstead>()->OnClickConfirm();
  Settle();
  EXPECT_LT(Tribe().Diamond, diamonds);
  EXPECT_FALSE(IsShown("Share0"));
}

TEST_F(Sharing, ACallForHelpDisappearsWhenAnotherPlayerHasHelped) {
  OpenBoard();
  ShareInst& request = Request(ShareType::PortCarrier);
  // Stands in for the news that another player has helped: the state changes first, then the event
  // tells the board to look at it.
  request.State = ShareState::Finished;
  RecordEvents::OnGetShareInstData(request);
  Settle();
  EXPECT_FALSE(IsShown("Share0"));
  EXPECT_FALSE(IsShown("PrefabUIBtnShareTab/UILabelNUms"));
}

TEST_F(Sharing, ACallForHelpExpiresWhileItIsShown) {
  OpenBoard();
  Request(ShareType::PortCarrier).SetRemainTime(0);
  // Nothing is tapped, so the row has to notice by itself that the time is over.
  Run(1.1f);
  EXPECT_EQ(Read("Share0/UILabelTips"), Texts::Get("AlreadyExpired"));
  EXPECT_FALSE(IsShown("UIBtnHelp"));
}

TEST_F(Sharing, ACallForHelpInABattleShowsTheEnemyAndStartsTheBattle) {
  OpenBoard();
  Tap("PrefabUIBtnShareTabExplorer");
  Snap("Explorer");
  // Puts in an ID that has no row and keeps the real one for the second half of the test. The tab
  // is tapped again after each change, so that the request is shown anew.
  const int enemy = std::exchange(Request(ShareType::IslandExplorer).ProtoID, -5);
  Tap("PrefabUIBtnShareTabExplorer");
  EXPECT_FALSE(IsShown("UIBtnHelp")) << "there is no row for that enemy";
  Logged();

  Request(ShareType::IslandExplorer).ProtoID = enemy;
  Tap("PrefabUIBtnShareTabExplorer");
  Tap("UIBtnHelp");
  Snap("Enemy");
  ClickSoon("UIBtnBattle");
  AwaitFight();
  EXPECT_EQ(Ticket().CurCombatType, CombatType::HelpMe);
}

TEST_F(Sharing, MarkupInTheNameOfATribeIsShownAsPlainText) {
  Enter("young");
  const TaskData& level = *DataBank().TaskDB.Find(110111);
  ShareInst& share = *Create<ShareInst>();
  // The name contains a placeholder, a line break and a closing tag. In the expected text, {1}
  // stays as it is instead of being filled in, the line break becomes a space and the tag is
  // escaped.
  share.TribeName = "{1}\n[-]";
  share.Grade = 3;
  share.ProtoID = level.ID;
  const std::string name = "[ffff00]{1} " + EscapeMarkup("[-]") + "[-]";
  const std::pair<ShareType, std::string> cases[] = {
      {ShareType::VIP, name + "晋升[ff0000]VIP3[-]"},
      {ShareType::Elite, name + "在[ffff00]" + level.Name + "[-]中闯过第[ffff00]11[-]关"},
      {ShareType::PortMarket, ""},
      {ShareType::NewHorse, ""}};
  for (const auto& [type, text] : cases) {
    share.Type = type;
    EXPECT_EQ(DescribeShare(share).Info, text);
  }
}

TEST_F(Sharing, TheDialogRaisesItsEventForTheChoiceAndAgainWhenItCloses) {
  Enter("young");
  std::vector<std::pair<bool, bool>> calls;
  // Declared after calls, so it is destroyed first and its function never outlives the vector that
  // it refers to.
  Listener ear;
  ear.Listen(UIManager::CreateDoShareConfirm(ShareType::PortCarrier)->OnDoShareConfirm,
             [&calls](bool to_world, bool confirm) { calls.emplace_back(to_world, confirm); });
  Settle();
  Snap("ShareConfirm");
  Click("BtnToWorld");
  // The first pair is the choice of the world, confirmed. The second comes from closing and has
  // confirm set to false, so a listener has to look at that value before it shares anything.
  EXPECT_THAT(calls, testing::ElementsAre(std::pair(true, true), std::pair(false, false)));
}

TEST_F(Sharing, TheHelpPanelOpensEmptyAndCanShowABox) {
  Enter("grown");
  UIManager::ShowHelpMeBoard();
  Settle();
  EXPECT_FALSE(IsShown("MyBoxItem"));

  // The box asks for a single product, 5 pieces of wood, so the view may fill its first place but
  // not the second.
  BoxInst& box = *BoxInfo::GenerateBoxInst(Tribe().ID, BoxType::PortCarrier, 0, BindTargetType::None, 0,
                                           {{CommonManager::WoodsProductID, 5}}, 0, 0);
  box.State = BoxState::HelpMe;
  UIHelpMeItem& view = *UIManager::Find<UIHelpMeBoard>()->MyBoxItem;
  view.Object().Show(true);
  view.Create(box);
  Frame();
  Snap("HelpBoard");
  EXPECT_TRUE(IsShown("UIBtnDoTrade") && IsShown("ProductList0") && !IsShown("ProductList1"));
  box.State = BoxState::Finish;
  // Changing the state of the box does not refresh the view in this test; UpdateStatus has to be
  // called for it.
  view.UpdateStatus();
  EXPECT_TRUE(IsShown("UISpriteFinished") && !IsShown("UIBtnDoTrade"));
}

}  // namespace
