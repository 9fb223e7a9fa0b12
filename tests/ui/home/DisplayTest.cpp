/*
 * Checks the display that lies over the village: the values of the tribe, the corner menus with
 * their entries and badges, and the titles of the buildings. The tests change the tribe in the
 * client or send commands to the sandbox server, let time run, and then read labels by the names
 * of their scene objects. Changes made in the client can be checked at once, while whatever goes
 * through the server needs a wait. The display also reacts to masks and to a newly loaded scene,
 * so some tests follow it through hiding, showing and loading.
 */
#include "app/openers/HomeOpeners.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/panels/UIManager.h"
#include "model/tribe/TribeInst.h"
#include "tests/support/AtHome.h"
#include "ui/home/buttons/UIBtnBuildingTitle.h"
#include "ui/home/buttons/UIBtnCorner.h"
#include "ui/home/hud/UIBtnDevelop.h"
#include "ui/home/hud/UITribeInfo.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

namespace {

class Display : public AtHome {
 protected:
  // Looks the instance up at each call, so a test that loads the scene again gets the current
  // display and not the former one.
  static UITribeInfo& Hud() { return *UITribeInfo::Instance; }
  // Returns the names of all entries of this type in the menu, in their order.
  static std::string Entries(const UIBtnCorner& menu, PromotionType type) {
    // Sorts the entries by their index, whatever their order in the list. Names with the same
    // index are joined, so an entry created twice at one place shows up as a doubled name instead
    // of being lost.
    std::map<int, std::string> names;
    for (const Ref<UIPromotionBtn>& each : *menu.GetPromotionBtnList(type))
      names[each->CurIndex] += each->MyData()->Name;
    std::string all;
    // Puts a space after the last name too, which is why the expected texts end in one.
    for (const auto& [index, name] : names) all += name + " ";
    return all;
  }
  // Adds experience in small portions until the grade is reached, and does nothing if the tribe is
  // already there.
  static void RiseTo(int grade) {
    while (Tribe().Grade < grade) Tribe().DoAddExp(10);
  }
  static SceneObject& TitleOf(int building) {
    // Takes the first building with this ID; at() throws if there is none, which makes the test
    // fail at this place.
    return *WorldManager::Instance->FindBuildingsByID(building).at(0)->TitleItem();
  }
  static bool Shows(const SceneObject& title, std::string_view name) { return title.FindBelow(name)->IsShown(); }
};

TEST_F(Display, ShowsTheCurrentValuesOfTheTribe) {
  Enter("grown");
  Snap("Home");
  EXPECT_EQ(Read("UILabelGrade"), "12");
  EXPECT_EQ(Read("UILabelMoney"), std::to_string(Tribe().Money()));
  // Uses up all but 7 pieces of wood, whatever amount the village starts with.
  Tribe().UseWoods(Tribe().Woods() - 7, DiamondEventType::Unknown);
  Tribe().UpdateClientDiamonds(41);
  EXPECT_EQ(Read("UILabelWoods"), "7");
  EXPECT_EQ(Read("UILabelDiamond"), "41");

  Click("BtnGrade");
  Run(0.3f);
  Snap("TribeTips");
  EXPECT_EQ(Read("UITribeTips/UILabelStar"), std::to_string(Tribe().Star));
  Click("UILabelTribeName");
  Run(0.3f);
  Type("InputBox", "新名字");
  Click("InputDlgName/UIBtnYes");
  EXPECT_EQ(Read("UILabelTribeName"), "新名字");
}

TEST_F(Display, HasRoomForALongNameAndLargeNumbers) {
  Enter("grown");
  Tribe().Name = "一二三四五六七八九十百千";
  // Setting the field tells nobody, so the test raises the event itself to make the display take
  // over the new name.
  TribeInst::OnTribeNameChange(Tribe());
  sandbox.Tell("game give 4 99000000");  // gives the tribe 99000000 coins
  AwaitReplies();
  Run(1);
  Snap("LongName");
  EXPECT_LE(Hand::Find("UILabelTribeName")->Get<Label>()->Width(), 228);
  // The number has to stay complete and still fit into its room, so it must not be shortened to
  // gain space.
  EXPECT_EQ(Read("UILabelMoney"), std::to_string(Tribe().Money()));
  EXPECT_LE(Hand::Find("UILabelMoney")->Get<Label>()->Width(), 100);
}

TEST_F(Display, ThePlusButtonBesideTheGradeLeadsToTheGreatHouse) {
  Enter("grown");
  Click("BtnPlusGrade");
  EXPECT_EQ(Read("UIBuildingPopMenu/UILabelName"), "酋长之家");
  // Repeats the click from the sea map, where the button has to lead back to the village first.
  Click("BtnMap");
  Click("BtnPlusGrade");
  EXPECT_FALSE(HomeManager::Instance->CurShowMap());
}

TEST_F(Display, AGiftCardWorksOnceAndIsThenCalledExpired) {
  Enter("young");
  EXPECT_FALSE(IsShown("BtnGiftCard"));
  ClickSoon("BtnMore");
  // Returns after the server has answered, so the caller can check the message or the reward
  // directly. The menu with the gift card button must be open.
  const auto redeem = [this](const char* card) {
    ClickSoon("BtnGiftCard");
    Run(0.5f);
    Type("InputBox", card);
    Click("UIBtnYes");
    AwaitReplies();
  };
  redeem("GIFT0001");
  EXPECT_TRUE(IsShown("UIPopGetReward"));
  // Lets the reward panel disappear; otherwise it would still be there for the check after the
  // second attempt.
  Run(4);
  redeem("GIFT0001");
  EXPECT_FALSE(IsShown("UIPopGetReward"));
  EXPECT_EQ(Said(Texts::Get("CDKeyExpired")), 1);

  // This gift card brings no goods, but some time without advertisements.
  redeem("NOADS030");
  // The count covers the whole test: it stays at 1 because this card was accepted, and rises to 2
  // when the same card is used again.
  EXPECT_EQ(Said(Texts::Get("CDKeyExpired")), 1);
  EXPECT_EQ(Said(AccountInfo::ADVipDateLable()), 1);
  redeem("NOADS030");
  EXPECT_EQ(Said(Texts::Get("CDKeyExpired")), 2);
}

TEST_F(Display, HidesTheTopRowOnTheSeaMap) {
  Enter("young");
  ClickSoon("BtnMap");
  EXPECT_FALSE(IsShown("TopRow"));
  // Opening this menu brings the top row back even on the sea map. The way home then folds the
  // menu, which hides the gift card button, but keeps the row.
  ClickSoon("BtnMore");
  EXPECT_TRUE(IsShown("TopRow"));
  ClickSoon("UIBtnBackToHome");
  EXPECT_TRUE(IsShown("TopRow"));
  EXPECT_FALSE(IsShown("BtnGiftCard"));
}

TEST_F(Display, AppearsAgainWhenTheLastMaskIsClosed) {
  Enter("young");
  std::string events;
  // Locals are destroyed in reverse order, so the listener goes before the string that its
  // callback writes to.
  Listener listener;
  listener.Listen(UITribeInfo::OnTribeInfoOpened,
                  [&events](UITribeInfo&, bool opened) { events += opened ? "shown " : "hidden "; });
  SceneObject* owners[] = {SceneObject::Create("Dark", nullptr), SceneObject::Create("Clear", nullptr)};
  Common::ShowMask(*owners[0]);
  Common::ShowMask(*owners[1], true);
  // The other owner still holds a mask, so the display stays hidden. Two masks cause a single
  // "hidden", and it takes the end of both to cause "shown".
  Common::CloseMask(*owners[0]);
  Run(1);
  // Calls Hand::Click directly for its result: a text that is not empty means that the click did
  // not get through.
  EXPECT_NE(Hand::Click("BtnMap"), "");
  EXPECT_EQ(events, "hidden ");
  Common::CloseMask(*owners[1]);
  Run(1);
  EXPECT_EQ(events, "hidden shown ");
}

TEST_F(Display, AFoldedMenuStaysFoldedAfterABattleAndKeepsItsBadge) {
  Enter("grown");
  ASSERT_TRUE(IsShown("PrefabUIBtnFormation"));
  Click("BtnMenu");
  Run(1);
  EXPECT_FALSE(IsShown("PrefabUIBtnFormation"));
  // The folded state is kept in the options of the account, from where it can be restored after
  // the scene has been loaded again.
  EXPECT_FALSE(AccountInfo::Option().EnableCornerMenu());
  EXPECT_NE(Read("MenuNums"), "");
  const auto width = [](const char* board) { return Hand::Find(board)->Get<Widget>()->Width(); };
  EXPECT_LT(width("MenuBoard"), width("DevelopBoard")) << "the background is only as long as the menu";
  Snap("Folded");
  Engine::LoadScene("home");  // loads the village again, as after a battle
  AwaitHome();
  Run(1);
  EXPECT_FALSE(IsShown("PrefabUIBtnFormation"));
  EXPECT_NE(Read("MenuNums"), "");
  // Each of the two menus remembers its own state, so folding one must not fold the other.
  EXPECT_TRUE(Hud().UIBtnHomeCornerDevelop->ShowCornerMenu()) << "the other menu was left open";
  Click("BtnMenu");
  EXPECT_EQ(Entries(*Hud().UIBtnHomeCorner, PromotionType::Objectives), "主线 每日 ");
}

TEST_F(Display, ANewMenuEntryAppearsOnceEvenIfTheMenuIsOpenedMeanwhile) {
  Enter("young");
  EXPECT_EQ(Entries(*Hud().UIBtnHomeCorner, PromotionType::Objectives), "主线 ");
  RiseTo(2);
  Run(1);
  Snap("TribeUpgraded");
  EXPECT_EQ(Read("UILabelNewGrade"), "2");
  Run(3);
  Snap("EntriesPopped");
  // Opening a menu creates all its entries, including the new one, which must not appear twice then.
  Hud().UIBtnHomeCornerDevelop->ChangeShowCornerMenu({.ShowAnim = true, .ShowMenu = false});
  // Folds and unfolds the menu within one frame, while the new entry may still be on its way to
  // it.
  Hud().UIBtnHomeCornerDevelop->ChangeShowCornerMenu({.ShowAnim = true, .ShowMenu = true});
  Run(3);
  EXPECT_EQ(Entries(*Hud().UIBtnHomeCorner, PromotionType::Objectives), "主线 每日 ");
  EXPECT_EQ(Entries(*Hud().UIBtnHomeCornerDevelop, PromotionType::Develop), "小兵 酋长 ");
}

TEST_F(Display, TwoGradesAtOnceUnlockTheMenuEntriesOfBoth) {
  Enter("young");
  // Goes from grade 1 to 3 in one step, so a single panel has to announce both grades.
  Tribe().UpdateClientExp(3, 0);
  Run(1);
  Snap("NewGrade");
  EXPECT_EQ(Read("UILabelOldGrade") + " " + Read("UILabelNewGrade"), "1 3");
  // Follows after just one second, while the panel for grade 3 is still shown. The entries of both
  // jumps must arrive in the end.
  Tribe().UpdateClientExp(6, 0);
  Run(7);
  EXPECT_EQ(Hud().UIBtnHomeCornerDevelop->GetPromotionBtnList(PromotionType::Develop)->size(), 3u);
}

TEST_F(Display, TheTitleOfABuildingShowsWhetherItIsLockedOrCanBeUpgraded) {
  Enter("young");
  // The reference is kept while the tribe rises, so the title has to change in place.
  const SceneObject& title = TitleOf(1003);  // the tower
  EXPECT_TRUE(Shows(title, "UISpriteLock"));
  EXPECT_FALSE(Shows(title, "UILabelGrade") || Shows(title, "UISpriteUpgrade"));
  RiseTo(2);
  Run(5);
  EXPECT_FALSE(Shows(title, "UISpriteLock"));
  EXPECT_TRUE(Shows(title, "UILabelGrade"));
  EXPECT_FALSE(Shows(TitleOf(CommonManager::BoardProtoID), "UILabelGrade"));

  RiseTo(10);
  sandbox.Tell("game give 4 100000");  // gives the tribe 100000 coins
  sandbox.Tell("game give 5 100000");  // gives the tribe 100000 pieces of wood
  // The goods arrive with the reply of the server, so the sign for a possible upgrade cannot be
  // expected at once.
  Await([&title] { return Shows(title, "UISpriteUpgrade"); });
}

TEST_F(Display, ABadgeDisappearsWhenThereIsNothingLeftToDo) {
  Enter("grown");
  const auto& check_in = *Hand::Find("PrefabUIBtnCheckIn")->Get<UIPromotionBtn>();
  EXPECT_EQ(check_in.Nums(), 1);
  Click("PrefabUIBtnCheckIn/UIBtnIcon");
  UIManager::ShowUICheckInBoard();
  // Asking for a board that the click has already opened must not add a second one.
  EXPECT_EQ(UIManager::UIObjList().size(), 1u);
  ClickSoon("Today/UIBtnIcon");
  Frame();
  EXPECT_EQ(check_in.Nums(), 0);
}

TEST_F(Display, NewMenuEntriesAppearSideBySide) {
  const auto place = [](const char* name) { return Hand::Find(name)->WorldPosition().x; };
  Enter("young");
  sandbox.Tell("game give 7 700");  // brings the tribe several grades at once
  AwaitShown("PrefabUIBtnBoss");
  // Looks at the entries while they pop up, before they move to their menus; entries that overlap
  // there could not be told apart.
  EXPECT_GT(std::abs(place("PrefabUIBtnHero") - place("PrefabUIBtnBoss")), 100);
  EXPECT_GT(std::abs(place("PrefabUIBtnHero") - place("PrefabUIBtnDailyMission")), 100)
      << "although they are for different menus";
  // An entry found below DevelopRoot has arrived in its menu, where it needs a place of its own
  // again.
  AwaitShown("DevelopRoot/PrefabUIBtnBoss");
  Run(3);
  EXPECT_NE(place("PrefabUIBtnHero"), place("PrefabUIBtnBoss"));
}

TEST_F(Display, SpentDiamondsCanBeClaimedBackOnceFromGradeTenOn) {
  Enter("grown");
  const int expected = Tribe().Diamond + Tribe().ReturnDiamonds;
  // Grades 9 and 10 are the two sides of the limit: the first click just gives a warning, the
  // second pays.
  Tribe().Grade = 9;
  Click("BtnReturnDiamonds");
  EXPECT_EQ(Read("LableWarningText"), Texts::Get("UpgradeTribeToTen"));
  Tribe().Grade = 10;
  Click("BtnReturnDiamonds");
  AwaitText("UILabelDiamond", std::to_string(expected));
  Frame();
  EXPECT_FALSE(IsShown("BtnReturnDiamonds"));
}

TEST_F(Display, DiamondsCanPayForMissingGoods) {
  Enter("grown");
  std::string paid;
  // Notes each payment in a string, which shows how often and in which order the callback ran.
  const auto pay = [&paid](PayWith pay_with) { paid += pay_with == PayWith::Goods ? "stock " : "diamonds "; };
  // The tribe has this one piece of wood, so the callback runs at once and no diamonds are
  // offered.
  PayOrOfferDiamonds(Hud(), {{CommonManager::WoodsProductID, 1}}, pay);
  const ProductStacks too_much{{CommonManager::WoodsProductID, Tribe().Woods() + 500}};
  // The price covers just the 500 missing pieces, not the whole amount.
  const int price = CommonManager::ConvertResourcesToDiamond(CommonManager::WoodsProductID, 500);
  // With one diamond too few, the confirm button must not pay and must leave the panel open,
  // because the same button is clicked again below.
  Tribe().UpdateClientDiamonds(price - 1);
  PayOrOfferDiamonds(Hud(), too_much, pay);
  Run(0.5f);
  Snap("DiamondInstead");
  EXPECT_EQ(Read("UILabelBtn"), std::to_string(price));
  Click("UIBtnConfirm");
  EXPECT_EQ(paid, "stock ");
  Tribe().UpdateClientDiamonds(price);
  Click("UIBtnConfirm");
  EXPECT_EQ(paid, "stock diamonds ");
  EXPECT_FALSE(IsShown("UIDiamondInstead"));
}

TEST(DevelopLog, JoinsTheTipsOfEachStepToOneParagraph) {
  // A tip that ends in ";NEW" starts a paragraph and gives it its number. "X;1" comes before the
  // first such tip and is dropped, "B;1" joins "A" in paragraph 1, and "C" begins paragraph 2.
  EXPECT_EQ(UIBuildingDevelop::Paragraphs({"X;1", "A;1;NEW", "B;1", "C;2;NEW"}),
            (std::vector<UIBuildingDevelop::Paragraph>{{"1", "A，B。"}, {"2", "C。"}}));
}

}  // namespace
