/*
 * Opens the panels that belong to a building in the village and checks them against the game state
 * behind them. A village test enters a named state, taps a building, clicks buttons by the names
 * of their scene objects, and compares the shown text with RecordOf and Tribe. Upgrades and moves
 * are requests to the server, so a test waits for the reply, or for a condition, before it trusts
 * the record. Two further tests open a single widget from its template and need no village.
 */
#include "app/openers/BuildingOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/UIProcessBar.h"
#include "model/avatars/AvatarInst.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"
#include "tests/world/InVillage.h"
#include "ui/common/UICommonAttribItem.h"
#include "ui/home/buildings/UIBuildingModelItem.h"
#include "ui/home/buildings/UIBuildingPopMenu.h"
#include "ui/home/buildings/UITribeUpgraded.h"
#include "ui/home/hud/UITribePowerInfo.h"
#include "world/buildings/BuildingOverlays.h"

namespace {

class BuildingPanels : public InVillage {
 protected:
  // Leaves the upgrade panel of the building open. The way leads through the pop-up menu, so the
  // building must be one whose menu offers an upgrade.
  void OpenUpgradeOf(int building) {
    Tap(building);
    ClickSoon("BtnUpgrade");
    Run(0.5f);
  }
};

TEST_F(BuildingPanels, TheMenuOpensTheInformationPanelAndAppearsAgainAfterIt) {
  Enter("grown");
  Tap(Bakery);
  Run(0.5f);
  EXPECT_EQ(Read("UIBuildingPopMenu/UILabelName"), "烤饼屋");
  EXPECT_TRUE(IsShown("BtnOperation"));
  Snap("PopMenu");

  // Taps the second building while the menu of the first is still open; the menu has to change
  // over to the lumberyard, which has no operation button.
  Tap(Lumberyard);
  EXPECT_FALSE(IsShown("BtnOperation"));
  ClickSoon("BtnInfo");
  Run(0.5f);
  EXPECT_FALSE(IsShown("UIBuildingPopMenu"));
  EXPECT_EQ(Read("UILabelValueCur"), std::to_string(RecordOf(Lumberyard).CurProduceCount()));
  Snap("BuildingInfo");

  Click("UIBuildingInfo/UIBtnClose");
  // The menu comes back for the lumberyard without another tap, so it has to remember its building
  // while the information panel hides it.
  EXPECT_EQ(Read("UIBuildingPopMenu/UILabelName"), "伐木场");
}

TEST_F(BuildingPanels, AnOperationButtonWithALabelShowsTheOperationOfItsBuilding) {
  Enter("grown");
  Templates::Declare("Captioned", R"(<UIBtnFactory><Label Name="UILabelOperation"/></UIBtnFactory>)");
  // Has to be set before the tap, because the menu is opened for the bakery with the button that
  // its path names at that time.
  Standing(Bakery).PrefabOperationBtn.SetPath("Captioned");
  Tap(Bakery);
  Run(0.5f);
  EXPECT_EQ(Read("OperationRoot/UILabelOperation"), Texts::Get("OperationProduce"));
}

// Pays one upgrade with goods, and one with diamonds. A higher grade lets a workshop make a further product, or work
// faster.
TEST_F(BuildingPanels, AnUpgradeShowsWhatItImprovesAndCanBePaidWithGoodsOrDiamonds) {
  Enter("grown");
  // Copies the numbers now, because the upgrade changes the same record that RecordOf returns.
  const int grade = RecordOf(Lumberyard).Grade, count = RecordOf(Lumberyard).CurProduceCount(), woods = Tribe().Woods();
  OpenUpgradeOf(Lumberyard);
  const std::string promised = Read("UILabelValueCur");
  // The model in the panel already has the next grade, while the record keeps the old one until
  // the upgrade is paid.
  EXPECT_EQ(Hand::Find("MyBuildingModelItem")->Get<UIBuildingModelItem>()->MyBuildingInst()->Grade, grade + 1);
  Snap("BuildingUpgrade");
  Click("UIBtnUpgrade");
  AwaitReplies();
  EXPECT_EQ(RecordOf(Lumberyard).Grade, grade + 1);
  EXPECT_EQ(Said("伐木场"), 1);
  // Compares the text shown before the upgrade with what the upgrade really brought: a count that
  // rises from 20 to 25 must have been announced as "20 +5".
  EXPECT_EQ(promised, FormatText("{0} +{1}", count, RecordOf(Lumberyard).CurProduceCount() - count));
  EXPECT_LT(Tribe().Woods(), woods);

  const int diamonds = Tribe().Diamond, bakery_grade = RecordOf(Bakery).Grade;
  OpenUpgradeOf(Bakery);
  EXPECT_EQ(Read("UIBuildingInfoUpgrade/ItemRoot"), "丰收大面包");
  Snap("FactoryUpgrade");
  // Takes the price from the panel, so the test fails if the player is charged anything but the
  // amount shown.
  const int price = std::stoi(Read("UIPriceItemDiamond"));
  Click("UIBtnUpgradeByDiamonds");
  AwaitReplies();
  EXPECT_EQ(RecordOf(Bakery).Grade, bakery_grade + 1);
  EXPECT_EQ(Tribe().Diamond, diamonds - price);

  // The bakery is one grade higher now, so the panel describes the grade after the one just
  // bought.
  OpenUpgradeOf(Bakery);
  EXPECT_EQ(Read("UIBuildingInfoUpgrade/ItemRoot"), "");
  EXPECT_EQ(Read("UILabelValueCur"), "20 +5") << "a grade that unlocks no product makes the factory faster";
}

TEST_F(BuildingPanels, AnUpgradeThatIsNotPossibleSaysWhatIsMissing) {
  Enter("grown");
  const int grade = RecordOf(GreatHouse).Grade;
  OpenUpgradeOf(GreatHouse);
  Snap("HomeUpgrade");
  // One diamond less than the price is the largest purse that must still be refused.
  Tribe().Diamond = std::stoi(Read("UIPriceItemDiamond")) - 1;
  Click("UIBtnUpgradeByDiamonds");
  EXPECT_EQ(Said("钻石不够!"), 1);
  // Gives a request that was sent by mistake the time to change the grade; without this wait the
  // next check could pass too early.
  AwaitReplies();
  EXPECT_EQ(RecordOf(GreatHouse).Grade, grade);

  // Lowers the grade of the tribe while the upgrade panel is open. The menu that returns after
  // closing has to use the new value.
  Tribe().Grade = 1;
  Click("UIBuildingInfoUpgrade/UIBtnClose");
  Run(0.5f);
  // Builds the expected text from the growth data of the next grade. The menu and the upgrade
  // panel must both give this reason, and the panel then hides its upgrade button.
  const std::string missing = FormatText("需要部落达到{0}级", RecordOf(GreatHouse).NextGradeGrowthData()->HomeGrade);
  EXPECT_EQ(Read("UIBuildingPopMenu/UILabelTips"), missing);
  Snap("PopMenuLacksGrade");
  Click("BtnUpgrade");
  EXPECT_EQ(Read("UILabelBottomTips"), missing);
  EXPECT_FALSE(IsShown("UIBtnUpgrade"));
}

TEST_F(BuildingPanels, ATapMovesABuildingOnePlaceAndALongPressMovesItOn) {
  Enter("grown");
  const int position = RecordOf(Bakery).Position;
  Tap(Bakery);
  ClickSoon("BtnMove");
  Run(0.5f);
  Snap("BuildingMove");
  Click("UIBtnMoveRight");
  Run(0.5f);
  EXPECT_EQ(RecordOf(Bakery).Position, position + 1);

  Press("UIBtnMoveRight");
  // The length of the press is matched to the speed at which the button repeats: it has to add
  // exactly three places, from position + 1 to position + 4.
  Run(1.15f);
  Release("UIBtnMoveRight");
  Run(0.5f);
  EXPECT_EQ(RecordOf(Bakery).Position, position + 4);

  Click("UIBtnMoveOK");
  EXPECT_EQ(Standing(Bakery).CurMoveStep(), Building::MoveStep::None);
  EXPECT_FALSE(IsShown("UIBuildingMove"));
}

TEST_F(BuildingPanels, ABuildingReturnsToItsPlaceIfTheServerRefusesTheMove) {
  Enter("grown");
  const float place = Standing(Bakery).CurPos().x;
  Tap(Bakery);
  ClickSoon("BtnMove");
  Run(0.5f);
  // Comes before the press, so the refusal is in force whenever the request is sent.
  sandbox.Tell("game refuse EVENT_MGS_EXCHANGE_BUILDINGPOSITION");
  Press("UIBtnMoveRight");
  Run(0.55f);
  Release("UIBtnMoveRight");
  // The building moves on the screen before the answer arrives. Without this check the test would
  // also pass if the building had never left its place.
  EXPECT_NE(Standing(Bakery).CurPos().x, place);
  AwaitSaid(Texts::Get("RefusedByServer"));
  // Compares the floats exactly, because the building has to stand on its old place again and not
  // just near it.
  Await([place] { return Standing(Bakery).CurPos().x == place; });
  Logged();  // discards the logged warning about the refused request
}

TEST_F(BuildingPanels, TheGreatHouseCannotBeMoved) {
  Enter("grown");
  Tap(GreatHouse);
  Run(0.5f);
  EXPECT_TRUE(IsShown("BtnInfo") && !IsShown("BtnMove"));
  Tap(Warehouse);  // the building to the right of the great house
  ClickSoon("BtnMove");
  Run(0.5f);
  Snap("BesideTheGreatHouse");
  EXPECT_TRUE(IsShown("UIBtnMoveRight") && !IsShown("UIBtnMoveLeft"));
  const SceneObject* behind = Hand::Find("BehindTheArrows");
  // Mirrors the right arrow at the object behind the arrows, which gives the spot where a left
  // arrow would be. With that object at x = 5 and the right arrow at x = 8, the result is 5 * 2 -
  // 8 = 2.
  const Vec3 last_arrow = behind->WorldPosition() * 2 - Hand::Find("UIBtnMoveRight")->WorldPosition();
  EXPECT_EQ(Touches::Pick(Camera::ToPixels(last_arrow)), behind) << "a further tap there must not confirm the place";
}

TEST_F(BuildingPanels, ABuildingUnderConstructionCanBeFinishedAtOnceForDiamonds) {
  Enter("young");
  sandbox.Tell("game give 1 100");  // gives the tribe 100 diamonds
  AwaitReplies();
  RecordOf(Bakery).State = BuildingInstState::InBuild;
  // Construction began ten seconds ago, so it is still running. Both fields are set before Reload,
  // which builds the village again from the record.
  RecordOf(Bakery).CreateTimeOA = CommonManager::SecondsFromNow(-10);
  Reload();
  LookAt(Bakery);
  EXPECT_TRUE(IsShown("UISpriteReturnBG"));
  Snap("InBuild");
  UIManager::CreateWorkersBusy(Standing(Bakery));
  Run(0.5f);
  Snap("WorkersBusy");
  EXPECT_GT(std::stoi(Read("UIWorkersBusy/UILabelDiamonds")), 0);
  Click("UIWorkersBusy/UIBtnClose");
  Frame();
  // The name of the button ends in the ID of the record, which tells it apart from the buttons of
  // other buildings.
  Click("BtnFinish_" + std::to_string(RecordOf(Bakery).ID));
  EXPECT_FALSE(IsShown("UIBuildingInBuild"));
  EXPECT_EQ(RecordOf(Bakery).MyState(), BuildingInstState::Idle);
}

// UITribeUpgraded, UITribePowerInfo and UIRigthClickMenu have no XML template, so they get the default look of their
// class.
TEST_F(BuildingPanels, PanelsWithoutATemplateWorkWithTheirDefaultLook) {
  Enter("grown");
  UIManager::Show<UITribeUpgraded>();
  Run(0.5f);
  EXPECT_EQ(Read("UITribeUpgraded/UILabelGrade"), "12级");
  Click("UITribeUpgraded/UIBtnConfirm");
  EXPECT_FALSE(IsShown("UITribeUpgraded"));

  AvatarInst& chief = *Tribe().MasterAvatarInst();
  // Not a constant, because the power grows while the test runs.
  const auto power = [&chief] { return chief.Power + chief.GetPlusPowerByTime(); };
  // The first of two readings that enclose the shown value: if the power grows from 40 to 42
  // meanwhile, the label may show 40, 41 or 42.
  const int before = power();
  UIManager::ShowAvatarPowerInfo(chief);
  Run(0.5f);
  const std::string shown = Read("UITribePowerInfo/UILabelPower");
  EXPECT_TRUE(shown.ends_with('%'));
  // std::stoi stops at the percent sign, so "41%" is read as 41.
  EXPECT_GE(std::stoi(shown), before);
  EXPECT_LE(std::stoi(shown), power());
  UIManager::Close<UITribePowerInfo>();

  UIManager::ShowBuildingInfo(Standing(Bakery));
  // Opened while the information panel is still there, which has to give way to it.
  UIManager::ShowBossIdolProduct(Standing(GodHall), BossIdol);
  Run(0.5f);
  EXPECT_FALSE(IsShown("UIBuildingInfo"));
  EXPECT_TRUE(Hand::Find("UIBossIdolProduct")->GetBelow<Building>());
  Click("UIBossIdolProduct/UIBtnClose");

  // The first element names std::pair because the type of the list is deduced from it; the plain
  // braces after it have no type of their own.
  for (const auto& [building, buttons] : {std::pair{GreatHouse, 2u}, {Bakery, 3u}}) {
    // Replace puts the menu of the next building in the place of the previous one, so the loop
    // needs no closing step.
    EXPECT_TRUE(UIManager::Replace<UIRigthClickMenu>(Standing(building)));
    Frame();
    EXPECT_EQ(Hand::Find("UIRigthClickMenu/ItemRoot")->ChildCount(), buttons);
  }
}

TEST_F(Play, ATimeBarShowsTheProgressAndIsEmptyIfTheTotalTimeIsZero) {
  UIProcessBar& bar = Open<UIProcessBar>("UI/Goods/TimeBar");
  const Sprite& fill = *bar.Object().FindBelow("UISpriteBar")->Get<Sprite>();
  bar.SetTotalTime(60);
  bar.UpdateProcessByRemainTime(15);
  // With 15 of 60 seconds left, three quarters of the time have passed, and the fill is 142 of its
  // full 192 wide.
  EXPECT_EQ(fill.Width(), 142);
  EXPECT_EQ(Read("UILabelCountdown"), "15秒");
  // A remaining time below zero counts as finished: the fill stops at its full width although 63
  // of 60 seconds would have passed.
  bar.UpdateProcessByRemainTime(-3);
  EXPECT_EQ(fill.Width(), 192);
  // A total of zero gives no ratio to divide by, so the fill is hidden instead.
  bar.SetTotalTime(0);
  bar.UpdateProcessByRemainTime(0);
  EXPECT_FALSE(IsShown("UISpriteBar"));
}

TEST_F(Play, AnAttributeRowShowsTheValueWithItsMaximumOrItsChange) {
  struct Case {
    float Cur, Max, Up;
    bool ShowMax, ShowUp;
    const char* Text;
  };
  UICommonAttribItem& row = Open<UICommonAttribItem>("UI/Goods/Attrib");
  // The value before a maximum is rounded up, so 4.2 of 9 reads "5/9", and a maximum of 0 is left
  // out. Up is the new value, not the difference: 5.5 against 4 gives +1.5 in green, and 1 against
  // 4 gives -3 in red. The step from 4 to 3.99 is too small to be shown, and a current value of 0
  // leaves just the change, "+2".
  for (const Case& each :
       {Case{4.2f, 9, 0, true, false, "5/9"}, Case{4, 0, 0, true, false, "4"},
        Case{4, 9, 5.5f, false, true, "4[60ff60] +1.5[-]"}, Case{4, 9, 1, false, true, "4[ff0000] -3[-]"},
        Case{4, 9, 3.99f, false, true, "4"}, Case{0, -1, 2, false, true, "+2"}}) {
    // Fills the same row again for each case, so text left over from the case before would be
    // noticed.
    row.Create("", "",
               {.Cur = each.Cur, .Max = each.Max, .Up = each.Up, .ShowMax = each.ShowMax, .ShowUp = each.ShowUp});
    EXPECT_EQ(row.UILabelValueCur->Text(), each.Text);
  }
}

}  // namespace
