/*
 * The tests drive the warrior panels as a player would: they tap widgets by name, let time pass,
 * and then compare labels and warnings with the tribe's records. A test first sets the stock that
 * it needs, then opens the upgrade panel with Visit and changes to another warrior in the same
 * panel with GoTo. Some states are hard to reach by taps, so the tests write them directly into
 * the client's records, and that has to happen before the panel reads them. Where a result must
 * also hold on the server, FetchTribe runs before the final check.
 */
#include <gmock/gmock.h>

#include "app/openers/ArenaOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "platform/sound/Sound.h"
#include "scene/avatars/Avatar.h"
#include "scene/effects/EffectBase.h"
#include "tests/ui/avatars/GrownTribe.h"
#include "ui/avatars/warriors/UIWarriorFeedInfo.h"
#include "ui/avatars/warriors/UIWarriorUpMain.h"
#include "ui/avatars/warriors/UIWarriorUpgrade.h"
#include "ui/avatars/warriors/WarriorWidgets.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/common/cards/UIHomeSkillBlock.h"
#include "ui/common/cards/UIWarriorItemSlot.h"

namespace {

class Warriors : public GrownTribe {
 protected:
  // Dereferences the result of Find, so it may be used only while the upgrade panel exists.
  static UIWarriorUpgrade& Panel() { return *UIManager::Find<UIWarriorUpgrade>(); }
  // Takes its warrior from Own, so it is for warriors that the tribe already has. The 0.6 seconds
  // give the panel time to open before the next tap.
  static void Visit(int proto_id) {
    UIManager::ShowWarriorUpgrade(nullptr, nullptr, Own(proto_id));
    Run(0.6f);
  }
  // Needs the panel to be open already. The path begins with the panel's name because the list of
  // warriors also has cards called Card_ plus an id. GoTo(904), for example, taps
  // UIWarriorUpgrade/Card_904. Unlike Visit, it also reaches warriors that the tribe does not have
  // yet.
  void GoTo(int proto_id) { Tap(FormatText("UIWarriorUpgrade/Card_{0}", proto_id)); }
};

// A tribe whose only hero is its chief.
class FirstHeroes : public Warriors {
  void SetUp() override { Enter("young"); }
};

// Without stars, both heroes answer with a warning and the place where stars are found. With
// exactly 200 stars the first hero joins and 0 stars are left, so this also checks the price.
TEST_F(FirstHeroes, AreRecruitedForStars) {
  constexpr int Stars = CommonManager::StarProductID, Woman = 904, MoonDew = 902;
  SetStock(Stars, 0);
  UIManager::ShowWarriorUpgrade(nullptr, nullptr, *Tribe().MasterAvatarInst());
  Run(0.6f);
  // Nothing is spent in this loop, so both heroes are still available when the stars arrive. The
  // product info is closed in each round because it would otherwise cover the next card.
  for (const int hero : {Woman, MoonDew}) {
    GoTo(hero);
    const std::string name = DataBank().AvatarDB.Find(hero)->Name;
    Snap("Hero" + std::to_string(hero));
    EXPECT_EQ(Read("UILabelUpStarTips"), "收集星星就能招募" + name);
    Tap("UIBtnRecruit");
    EXPECT_EQ(Warning(), "星星不够了");
    EXPECT_TRUE(IsShown("UIProductInfo/SourceItem"));
    Tap("UIProductInfo/UIBtnClose");
  }
  SetStock(Stars, 200);
  GoTo(Woman);
  Tap("UIBtnRecruit");
  EXPECT_EQ(Read("UIAvatarRecruit/UILabelTitle"), "女酋长加入了部落！");
  EXPECT_EQ(Tribe().Star, 0);
}

// The formation stays open behind the recruit screen, so its cards have to follow the new number
// of stars: 300 - 200 = 100, while the price of the other hero remains 300.
TEST_F(FirstHeroes, TheFormationShowsTheStarsThatAreLeftAfterARecruit) {
  SetStock(CommonManager::StarProductID, 300);
  UIManager::ShowUIBattleGroupHero();
  Run(0.5f);
  EXPECT_EQ(Read("Card902/LabelRecuitNumber"), "300/300");
  Tap("Card904");
  Tap("UIBtnRecruit");
  Tap("UIAvatarRecruit/UIBtnContinue");
  EXPECT_EQ(Read("Card902/LabelRecuitNumber"), "100/300");
}

TEST_F(Warriors, TheListOpensThePanelOfAWarriorAndClosesTogetherWithIt) {
  const UIWarriorUpMain& list = *UIManager::ShowWarriorUpMain(nullptr);
  Run(0.5f);
  ASSERT_EQ(list.WarriorItemList().size(), 8u);
  // The eighth entry is a warrior without an instance, which means that the list also shows those
  // who have not been recruited.
  EXPECT_FALSE(list.WarriorItemList()[7]->MyInst);
  // Press and Release are separated by 0.3 seconds so that the picture shows the card while it is
  // held down.
  Press("Card_100217");
  Run(0.3f);
  Snap("List");
  Release("Card_100217");
  Run(0.6f);
  // The list is closed here but not yet destroyed, which is why the reference can still be used.
  // It has to be gone once the upgrade panel is closed as well.
  EXPECT_FALSE(list.IsOpened());
  EXPECT_EQ(Read("UIWarriorUpgrade/UILabelTitle"), "石肤熊(兽族)");
  Snap("Panel");
  EXPECT_EQ(Read("AttribUpStarList0/UILabelValueCur"), "+495") << "what the next star adds";
  for (const std::string view : {"Bonus", "Skill", "Race"}) {
    Tap("UIBtnShow" + view);
    EXPECT_FALSE(IsShown("ItemRootMain"));
    Snap("View" + view);
  }

  GoTo(DragonGuard);
  Snap("Locked");
  EXPECT_FALSE(IsShown("EvoItemList0") || IsShown("UIBtnAddExp") || IsShown("UIBtnUpStar") ||
               IsShown("AvatarRoot/StarList0"));
  // For a warrior that has not been recruited, the panel creates an instance just for the preview.
  // Its ID is kept as a number because the instance itself must no longer exist after the change
  // to another warrior.
  const int preview = Panel().MyInst()->ID;
  GoTo(Spearman);
  EXPECT_FALSE(AvatarInfo::GetInst(preview));
  EXPECT_FALSE(IsShown("UIBtnRecruit"));
  // Exactly one figure may remain. Two would mean that the model of the locked warrior was left
  // standing behind the new one.
  EXPECT_EQ(Panel().AvatarRoot->ModelRoot->AllBelow<Avatar>().size(), 1u);

  Tap("UIWarriorUpgrade/UIBtnClose");
  EXPECT_FALSE(UIManager::Find<UIWarriorUpMain>());
  EXPECT_FALSE(IsShown("UIMask"));
}

// The movements form a circle of three, so the fourth tap has to show the first one again. When no
// tap follows, the figure returns to Idle.
TEST_F(Warriors, EachTapOnTheFigureShowsItsNextMovement) {
  Visit(Spearman);
  // The reference is kept over all taps, so the panel has to animate this same figure and must not
  // replace it.
  const Avatar& figure = *Panel().AvatarRoot->MyAvatar();
  for (const char* clip : {"HardAttack", "Attack", "Walk", "HardAttack"}) {
    Click("Stage");
    // The short wait ends while the clip is still playing. The two seconds after the check let it
    // finish, so that the next tap does not interrupt it.
    Run(0.1f);
    EXPECT_TRUE(figure.IsAnimationPlaying(clip)) << clip;
    Run(2);
  }
  EXPECT_TRUE(figure.IsAnimationPlaying("Idle"));
}

// The price is 60 spirits: 59 are refused, and 61 leave 1. The test also follows the way to the
// sources of spirits, which a warrior already in the tribe offers too.
TEST_F(Warriors, AWarriorIsRecruitedForSpirits) {
  SetStock(5008, 59);
  Visit(Archer);
  Tap("UIBtnGetSpirit");
  Snap("SpiritSources");
  EXPECT_TRUE(IsShown("UIItemTaskSlot"));
  Tap("UIProductInfoSpirit/UIBtnClose");
  GoTo(DragonGuard);
  Tap("UIBtnRecruit");
  Snap("NoSpirits");
  EXPECT_EQ(Warning(), "魂魄不够");
  Tap("UIProductInfoSpirit/UIBtnClose");

  SetStock(5008, 61);
  Tap("UIBtnRecruit");
  EXPECT_EQ(Read("UIAvatarRecruit/UILabelTitle"), "龙甲卫士加入了部落！");
  // A successful recruit closes the upgrade panel by itself, so that only the recruit screen has
  // to be closed afterwards.
  EXPECT_FALSE(UIManager::Find<UIWarriorUpgrade>());
  Run(1.2f);
  Snap("Recruit");
  Tap("UIBtnContinue");
  EXPECT_EQ(Stock(5008), 1);
  EXPECT_FALSE(IsShown("UIMask") || IsShown("UIMaskTransparent"));
}

TEST_F(Warriors, TheSpiritsOfEachWarriorCanBeWonInSomeBattle) {
  DataBank().MainTaskList();  // also creates the list that TasksByItem returns
  for (const auto& [id, row] : DataBank().AvatarDB) {
    // Skips rows that a player cannot lead and avatars that are not warriors, because the rule
    // checked below is meant only for warriors who can join a tribe.
    if (!row.CanLord || row.Type != AvatarType::Warrior) continue;
    // The avatar's id is also the id of its product. ResourceID1 of that product names the spirits
    // that the recruit costs, and some task has to give this item.
    EXPECT_TRUE(DataBank().TasksByItem()->Find(DataBank().GetProductData(id)->ResourceID1)) << row.Name;
  }
}

TEST_F(Warriors, ThePlayerChoosesAmongTheGradesThatTheSoulsAreEnoughFor) {
  SetStock(Soul, 105);  // grade 11 costs 47 souls, and grade 12 the other 58 and three great souls
  SetStock(GreatSoul, 3);
  Visit(Spearman);
  Tap("UIBtnAddExp");
  Snap("LevelUp");
  // The dialog starts with the highest grade that the souls pay for. From grade 10 that is 12,
  // because 47 + 58 = 105 uses up the stock exactly.
  EXPECT_EQ(Read("UITargetLevellLabel") + " " + Read("SoulItemList0") + " " + Read("SoulItemList1"), "12 105 3");
  Tap("UIBtnAddTargetLevel");
  EXPECT_EQ(Warning(), "灵魂不够了");
  Tap("UIBtnReduceTargetLevel");
  // One grade lower, only the 47 souls of grade 11 remain. Great souls are not needed for it, so
  // their item is hidden, which Read reports as "(hidden)".
  EXPECT_EQ(Read("SoulItemList0") + Read("SoulItemList1"), "47(hidden)");
  // The first tap leads to grade 10, the present one. The second would go below it and is refused
  // with the warning.
  Tap("UIBtnReduceTargetLevel");
  Tap("UIBtnReduceTargetLevel");
  EXPECT_EQ(Warning(), "长矛手不能低于现在的等级");
  // Click returns an empty text if it succeeds and otherwise the reason for its failure. At the
  // present grade there is nothing to confirm, so it has to fail.
  EXPECT_NE(Hand::Click("UIBtnConfirm"), "");

  Tap("UIBtnAddTargetLevel");
  Tap("UIBtnAddTargetLevel");
  Click("UIBtnConfirm");
  Run(2);
  Snap("GradeUp");
  // Two different sums are compared: the popup shows the strength of the whole tribe, and the
  // panel that of this warrior alone.
  EXPECT_EQ(Read("UIPopAvatarBattlePoint/UILabelPoint"), std::to_string(Tribe().TotalBattlePoint()));
  EXPECT_EQ(Read("AvatarRoot/UILabelPoint"), std::to_string(Own(Spearman).TotalBattlePoint()));
  FetchTribe();
  EXPECT_EQ(Read("AvatarRoot/UILabelGrade"), "12");
  // Neither stock can be negative, so a sum of 0 proves that both were used up.
  EXPECT_EQ(Stock(Soul) + Stock(GreatSoul), 0);
  Tap("UIBtnAddExp");
  EXPECT_TRUE(IsShown("UILabelsList0"));
}

// While the button is held, the client uses souls for one grade after the other. Only at the end does it send a
// request, with the total.
TEST_F(Warriors, ALongPressUsesSoulsUntilItsEndAndThenSendsOneRequest) {
  std::vector<int> requests;
  Listener ear;
  // Records how many souls each message reports as used. The number of entries is therefore the
  // number of requests, and their values are the totals.
  ear.Listen(AvatarMessages::OnAvatarUseExpData, [&](int, int, int used) { requests.push_back(used); });
  Visit(Spearman);
  Press("UIBtnAddExp");
  Run(1);
  Release("UIBtnAddExp");
  AwaitReplies();
  EXPECT_FALSE(IsShown("UIWarriorLevelUpConfirm"));
  // Holding the button stops one grade above the chief's, even if souls are left.
  EXPECT_EQ(Own(Spearman).Grade, Tribe().GetMasterGrade() + 1);
  // The tribe begins with 400 souls. ElementsAre with a single value demands exactly one request,
  // and its total has to match what is missing from the stock.
  EXPECT_THAT(requests, testing::ElementsAre(400 - Stock(Soul)));

  Press("UIBtnAddExp");
  Run(0.5f);
  Release("UIBtnAddExp");
  Run(0.5f);
  EXPECT_TRUE(IsShown("UIWarriorLevelUpConfirm")) << "above the chief's grade no souls are used, so it counts as a tap";
  Tap("UIWarriorLevelUpConfirm/UIBtnClose");

  GoTo(Archer);
  Press("UIBtnAddExp");
  // Waits until at least one grade has been gained, so that there are used souls to report when
  // the player leaves.
  Await([] { return Own(Archer).Grade > 10; });
  // The button is still held when the panel is left. The souls used until then must be reported
  // all the same, or the grade would fall back with the next fetch.
  Back();
  const int grade = Own(Archer).Grade;
  FetchTribe();
  EXPECT_EQ(Own(Archer).Grade, grade);
  // One request came from each of the two long presses that used souls. The press that counted as
  // a tap sent none.
  EXPECT_EQ(requests.size(), 2u);
}

// Covers three states of the button: diamonds replace the missing souls, the tribe's limit gives a
// warning before any diamonds are offered, and at the last grade of the table the button is gone.
TEST_F(Warriors, AGradeCanBeBoughtWithDiamondsIfSoulsAreMissing) {
  SetStock(Soul, 0);
  Visit(Spearman);
  EXPECT_EQ(Read("UIPriceItemSoul"), "0/47");
  const int diamonds = Tribe().Diamond;
  Tap("UIBtnAvatarUpgrade");
  Tap("UIDiamondInstead/UIBtnConfirm");
  EXPECT_EQ(Read("AvatarRoot/UILabelGrade"), "11");
  EXPECT_LT(Tribe().Diamond, diamonds);

  Own(Spearman).Grade = Tribe().MaxWarriorGrade();
  Tap("UIBtnAvatarUpgrade");
  EXPECT_EQ(Warning(), "长矛手已到等级上限，部落升级后还能再升");
  EXPECT_FALSE(IsShown("UIDiamondInstead"));

  while (Own(Spearman).NextGradeExpData()) ++Own(Spearman).Grade;
  // The grade was changed in the record without any event, so the panel does not know of it. Going
  // to another warrior and back makes it read the record again.
  GoTo(Bear);
  GoTo(Spearman);
  EXPECT_FALSE(IsShown("UIBtnAvatarUpgrade"));
}

TEST_F(Warriors, AfterAStarOrARebirthThePlayerSeesOldAndNewAttributes) {
  Visit(Spearman);
  for (const int warrior : {Spearman, Bear}) {
    GoTo(warrior);
    // The value is read before the tap, because the star changes the record. It is rounded up to
    // match the label on the result screen.
    const std::string before = std::to_string(CeilToInt(Own(warrior).CurGradeAttribsData().HP));
    Tap("UIBtnUpStar");
    Snap("Star");
    EXPECT_FALSE(IsShown("UIWarriorUpgrade"));
    EXPECT_EQ(Read("AttribRootOld/UILabelValue"), before);
    // The texts are compared as numbers. As texts, "99" would be greater than "100".
    EXPECT_GT(std::stoi(Read("AttribRootNew/UILabelValue")), std::stoi(before));
    Tap("UIWarriorUpStarResult/UIBtnConfirm");
    Run(0.6f);
    EXPECT_EQ(Panel().AvatarRoot->StarList[0]->Color(), Color());
  }
  EXPECT_EQ(Read("UILabelUpStarTips"), "石肤熊升到1转2星");
  GoTo(Drake);
  Tap("UIBtnUpStar");
  EXPECT_EQ(Warning(), "魂魄不够");
}

// Two stars are announced in the same frame, so the second animation begins while the star of the
// first is still enlarged.
TEST_F(Warriors, ASecondNewStarDoesNotEnlargeTheFirstWhileThatIsStillMoving) {
  Visit(Spearman);
  Own(Spearman).Stars = 1;
  for (int i = 0; i < 2; ++i) AvatarMessages::OnAvatarInstPlusStarData(&Own(Spearman), true);
  const Sprite& place = *Panel().AvatarRoot->StarList[0];
  // World placements include the scale of all parents. A star that was placed under an enlarged
  // one would multiply both scales, and so exceed the limit of 11 times the usual width.
  const float usual = place.Object().WorldPlacement().Right.Length();
  for (const Sprite* each : place.Object().AllBelow<Sprite>()) {
    EXPECT_LE(each->Object().WorldPlacement().Right.Length(), 11 * usual);
  }
}

TEST_F(Warriors, AStarThatCostsNothingIsOfferedWithoutAPrice) {
  // A resource id of 0 means that the star costs nothing. The row is changed before Visit so that
  // the panel is filled with the changed data.
  const_cast<RoleStarGrowthData*>(Own(Spearman).NextStarData())->ResourceID1 = 0;
  Visit(Spearman);
  EXPECT_TRUE(IsShown("UIBtnUpStar"));
  EXPECT_FALSE(IsShown("UIPriceItemUpStar") || IsShown("UISliderUpStar"));
}

TEST_F(Warriors, ARefusalLeavesThePanelUsable) {
  Visit(Spearman);
  sandbox.Tell("game refusing");
  Listener ear;
  bool has_failed = false;
  // The filter ignores failures of other requests, and |= keeps the result once it is true, even
  // if another request fails later.
  ear.Listen(Requests::OnRequestFailed, [&](NetProtocol id) { has_failed |= id == NetProtocol::EVENT_MGS_PLUS_STAR; });
  Click("UIBtnUpStar");
  Await([&] { return has_failed; });
  sandbox.Tell("game good");
  Tap("UIBtnUpStar");
  // The refused attempt must leave no trace: two clicks, of which one succeeded, give exactly one
  // star.
  EXPECT_EQ(Own(Spearman).Stars, 1);
}

// The warrior needs an item in each of his slots. The player puts one item into its slot himself, and lets the game
// fill the other slots with the tribe's items. The tribe lacks one item, so he makes it from its recipe. Then the
// warrior can evolve.
TEST_F(Warriors, AWarriorEvolvesWhenAllItsItemsAreInTheirSlots) {
  // Product 4001 belongs in the first slot. With none in stock, this slot remains the one that has
  // to be filled through the recipe.
  SetStock(4001, 0);
  Visit(Spearman);
  // Lowers the grade below the required 3 and keeps the old value, which is restored right after
  // the warning.
  const int grade = std::exchange(Own(Spearman).Grade, 1);
  Tap("UIBtnQuickEquip");
  EXPECT_EQ(Warning(), "需要长矛手达到3级");
  Own(Spearman).Grade = grade;
  Tap("EvoItemList1");
  Snap("Item");
  Tap("UIBtnUse");
  EXPECT_TRUE(Panel().EvoItemList[1]->AlreadyHas);
  // Fills the slots for which the tribe has items. The first remains empty, so the tip still says
  // that the set is not complete.
  Tap("UIBtnQuickEquip");
  EXPECT_EQ(Read("UILabelEvoTips"), "进阶道具还没有集齐");
  Snap("Slots");

  Tap("EvoItemList0");
  EXPECT_FALSE(IsShown("UIBtnUse"));
  Tap("UIBtnShowMake");
  Run(0.3f);
  Snap("Recipe");
  Tap("UIBtnMake");
  Tap("UIBtnCrossClose");
  Tap("UIBtnQuickEquip");

  const int money = Tribe().Money();
  // The evolution costs 200 coins, so 199 is the largest amount that is still refused. The real
  // amount was saved before, and is needed again for the last check.
  SetStock(4, 199);
  Tap("UIBtnEvolution");
  EXPECT_EQ(Warning(), "金币不够了");
  SetStock(4, money);
  const auto effects = [] { return Hand::Find("EvoItemRoot")->AllBelow<EffectBase>().size(); };
  Await([&] { return effects() == 0; });  // waits until the effect of the last item is over
  int sounds = 0;
  Listener ear;
  ear.Listen(Sound::OnBegin, [&](const std::string& name) { sounds += name == "Sounds/Evolution"; });
  Click("UIBtnEvolution");
  // Waits for the new level and not for a fixed time, so that the effects are counted just when
  // they begin.
  Await([] { return Own(Spearman).Level == 1; });
  EXPECT_EQ(effects(), 3u);
  // Three effects start together, but the sound may be heard only once.
  EXPECT_EQ(sounds, 1);
  Run(0.3f);
  Snap("Evolution");
  EXPECT_TRUE(Panel().AvatarRoot->MyAvatar()->IsAnimationPlaying("Cheer"));
  // The new level needs a new set of items, so the first slot has to be empty again.
  EXPECT_FALSE(Panel().EvoItemList[0]->AlreadyHas);
  EXPECT_EQ(Read("AvatarRoot/UILabelLevel"), "1");
  FetchTribe();
  EXPECT_EQ(Tribe().Money(), money - 200);
}

// The slots of this warrior hold pieces of equipment instead of items for an evolution. The same
// button therefore raises the grade of a piece, here from 1 to 2.
TEST_F(Warriors, EquipmentIsUpgradedWithCoins) {
  Visit(Panther);
  EXPECT_EQ(Read("EvoItemList5/UILabelLevel"), "LV.1");
  Snap("Equipment");
  Tap("EvoItemList5");
  Tap("UIBtnUse");
  Snap("Piece");
  EXPECT_EQ(Read("AttInfo"), "破防 +0.04%");
  EXPECT_EQ(Read("EvoItemList5/UILabelLevel"), "LV.2");

  // Puts the piece far above its wearer in the client's record. The next upgrade is then refused
  // because of the warrior's grade.
  Own(Panther).PieceInSlot(5)->Grade = 100;
  Tap("UIBtnUse");
  EXPECT_EQ(Warning(), "请提升小兵等级");
  SetStock(53, 9999);
  Tap("UIBtnUse");
  EXPECT_EQ(Warning(), "勇闯币不足");
}

TEST_F(Warriors, ABossIsRecruitedFromTheStripOfCards) {
  // Bosses have a list of their own, but a tap on a card leads to the same upgrade panel, where
  // GoTo works as for warriors.
  EXPECT_EQ(UIManager::ShowBossIdolMain(nullptr)->WarriorItemList().size(), 2u);
  Run(0.5f);
  Snap("Bosses");
  Tap("Card_100901");
  GoTo(BoneKing);
  Snap("RecruitBoss");
  EXPECT_THAT(Read("ConfirmDlg/LableTips"), testing::HasSubstr("冥火骨粉 ×40"));
  Tap("ConfirmDlg/UIBtnYes");
  EXPECT_EQ(Read("UIAvatarRecruit/UILabelName"), "骨王");
  EXPECT_FALSE(Hand::Reads("UILabelName", Texts::Get("Cost"))) << "bosses cost no food";
  Run(1.2f);
  Snap("BossRecruited");
}

// Each kind of food restores a part of the boss's power. The player may choose up to four kinds, or let the game
// choose.
TEST_F(Warriors, ABossIsFedWithChosenFoodsOrAutomatically) {
  UserOption::Realm = "Home";
  SetStock(3401, 3);
  Own(CrocKing).Power = 0;
  // A quarter of the full recovery time gives 25% of the power. The extra second keeps the value
  // from falling just below that and being shown as 24%.
  const float seconds_to_recover_a_quarter = Own(CrocKing).TotalRecoverPowerTime() / 4 + 1;
  Own(CrocKing).LastUpdatePowerTimeOA = CommonManager::SecondsFromNow(-seconds_to_recover_a_quarter);
  Visit(CrocKing);
  Snap("Boss");
  Tap("FeedItemList3");
  EXPECT_EQ(Warning(), Texts::Get("SelectFoodToFeed"));
  Tap("UIWarriorUpgrade/UIBtnFeed");
  // The fifth food is one too many and causes the warning. The next tap takes 3404 back from the
  // chosen ones, so three foods remain: 195 of 1200 points are 16.25%, shown as 16%.
  for (const int food : {3401, 3402, 3403, 3404, 3405}) Tap(FormatText("ItemRoot/Food_{0}", food));
  EXPECT_EQ(Warning(), "一次最多喂四种食物");
  Tap("WaitRoot/Food_3404");
  EXPECT_EQ(Read("UIWarriorFeedInfo/UILabelPower"), "25% + 16%");  // the foods restore 30 + 70 + 95 of 1200 points
  Tap("UIBtnQuick");
  Snap("Feed");
  // The automatic choice takes all 3 of food 3401 and 11 of food 3402. After the meal, 3402 has
  // therefore fallen from 100 to 89.
  EXPECT_EQ(Read("WaitRoot/Food_3401/UILabelNums") + " " + Read("WaitRoot/Food_3402/UILabelNums"), "3 11");
  Tap("UIWarriorFeedInfo/UIBtnFeed");
  EXPECT_EQ(Read("AvatarRoot/UILabelPower"), "100%");
  EXPECT_EQ(Stock(3402), 89);

  Tap("UIWarriorUpgrade/UIBtnFeed");
  Tap("UIWarriorFeedInfo/UIBtnFeed");
  EXPECT_EQ(Warning(), "已经吃饱了");
  Own(CrocKing).Power = 0;
  sandbox.Tell("game drop");
  // Only the client's copy of the power was set to 0. The server still has the full power, and sends it after the next
  // connection.
  AwaitText("AvatarRoot/UILabelPower", "100%");
  UserOption::Realm = "";
  AwaitReplies();
  Run(1);

  // Realm is empty now, as on a real server. There, the client must not report that the player has fed a boss. If it
  // does so here, the sandbox refuses the report.
  sandbox.Tell("game refuse EVENT_MGS_AVATARINST_USE_EXPWATER");
  Own(CrocKing).Power = 0;
  const int stock = Stock(3402);
  UIManager::ShowUIWarriorFeedInfo(Own(CrocKing));
  Run(0.5f);
  Tap("ItemRoot/Food_3402");
  Tap("UIWarriorFeedInfo/UIBtnFeed");
  AwaitReplies();
  Run(1);
  EXPECT_EQ(Stock(3402), stock - 1);
}

TEST_F(Warriors, OpenDialogsUpdateWhenTheServerChangesTheStock) {
  SetStock(Soul, 0);
  SetStock(GreatSoul, 0);
  Visit(Spearman);
  Tap("UIBtnAddExp");
  SetStock(Soul, 150);
  AwaitText("UITargetLevellLabel", "12");
  // The player's own choice of grade 11 has to survive a fetch that brings the same stock. Only a
  // real change may move the target.
  Tap("UIBtnReduceTargetLevel");
  FetchTribe();
  Run(0.1f);
  EXPECT_EQ(Read("UITargetLevellLabel"), "11");
  UIManager::ClearUIs();
  Run(0.5f);

  Visit(CrocKing);
  Tap("UIWarriorUpgrade/UIBtnFeed");
  Tap("ItemRoot/Food_3402");
  // The same rule holds for food: a fetch without changes keeps the chosen food, but a new stock
  // of 7 clears the choice.
  FetchTribe();
  Run(0.1f);
  EXPECT_TRUE(IsShown("WaitRoot/Food_3402"));
  SetStock(3402, 7);
  AwaitText("ItemRoot/Food_3402/UILabelNums", "7");
  EXPECT_FALSE(IsShown("WaitRoot/Food_3402"));
}

TEST_F(Warriors, AWarningSaysWhyAGradeOrASlotCannotBeChosen) {
  // With so many souls the dialog already starts at the highest permitted grade, so one more tap
  // meets this limit and not a lack of souls.
  SetStock(Soul, 100000);
  Visit(Spearman);
  Tap("UIBtnAddExp");
  Tap("UIBtnAddTargetLevel");
  EXPECT_EQ(Warning(), FormatText(Texts::Get("TargetCantGreaterThanMax"), "长矛手"));
  // Gives a boss's first slot to a widget of the warrior's panel and calls its handler directly.
  // The fourth widget still belongs to the spearman, and answers differently.
  Panel().EvoItemList[0]->Create(&Own(CrocKing), 0);
  Panel().EvoItemList[0]->OnClickItem();
  EXPECT_EQ(Warning(), Texts::Get("SelectFoodToFeed"));
  Panel().EvoItemList[3]->OnClickItem();
  EXPECT_EQ(Warning(), Texts::Get("SlotNeedsNoItem"));
}

TEST_F(Warriors, AWarningSaysWhyAnEvolutionASkillOrAMealIsImpossible) {
  Visit(Spearman);
  AvatarInst& spearman = Own(Spearman);
  spearman.ProductIDs.assign(spearman.ProductIDs.size(), 0);
  // Sends the message of the button instead of tapping it, so that the handler's own check is
  // reached whatever state the button is in.
  Panel().Object().Send("OnClickAvatarEvolution");
  EXPECT_EQ(Warning(), Texts::Get("NotEnoughItemToEvolution"));

  // Each skill gets the warrior's own grade, which is the highest that it may have. Both lists
  // need the same length, because a skill and its grade share an index.
  spearman.SkillGrades.assign(spearman.MySkillIDs.size(), spearman.Grade);
  UIHomeSkillBlock& skill = Open<UIHomeSkillBlock>("UI/UIHomeSkillBlock");
  skill.Create(&spearman, spearman.MySkillIDs.back());
  skill.OnClickUpgrade();
  EXPECT_EQ(Warning(), "技能等级不能超过小兵的等级");

  AvatarInst& boss = Own(CrocKing);
  boss.Power = boss.MaxPower();
  UIWarriorFeedItem& meal = Open<UIWarriorFeedItem>();
  meal.Create(boss, 0);
  meal.OnClickPlus();
  EXPECT_EQ(Warning(), Texts::Get("NoNeedToAddPower"));
}

TEST_F(Warriors, RecordsWithUnknownOrTooManyValuesDoNotBreakThePanel) {
  AvatarInst& spearman = Own(Spearman);
  spearman.Stars = 40;
  spearman.ProductIDs.assign(9, 424242);
  spearman.MySkillIDs.insert(spearman.MySkillIDs.end(), {9012, 9013, 9014, 9015, 9016, 9017, 424242});
  spearman.SkillGrades.resize(spearman.MySkillIDs.size(), 1);
  // The reference is taken before the id changes, because Own finds a warrior by this id. For the
  // same reason the panel is opened below without Visit.
  AvatarInst& stranger = Own(Archer);
  stranger.ProtoID = 424242;
  Visit(Spearman);
  // The extra values are cut off: of 40 stars nine are shown, and of nine items four slots. An
  // unknown item does not count as one that the warrior has.
  EXPECT_TRUE(IsShown("AvatarRoot/StarList8") && IsShown("EvoItemList3"));
  EXPECT_FALSE(IsShown("EvoItemList4") || Panel().EvoItemList[0]->AlreadyHas);
  UIManager::ClearUIs();
  Run(0.5f);
  UIManager::ShowWarriorUpgrade(nullptr, nullptr, stranger);
  Run(0.6f);
  EXPECT_EQ(Read("UIWarriorUpgrade/UILabelTitle"), "弓箭手");
}

TEST_F(Warriors, AWarriorIsRefinedAndIsDismissedOnlyAfterAQuestion) {
  UIManager::ShowWarriorUpMain(nullptr);
  Tap("UIBtnRefine");
  EXPECT_FALSE(UIManager::Find<UIWarriorUpMain>());
  EXPECT_FALSE(IsShown("UIBtnRecycle"));
  // No warrior is chosen yet, so both buttons refuse. The expected text is simply the two reasons
  // joined together.
  EXPECT_EQ(Hand::Click("UIBtnFeed") + Hand::Click("UIBtnFeed10"), "UIBtnFeed is disabledUIBtnFeed10 is disabled");
  Tap("Card_100500");
  Tap("UIBtnFeed");
  Tap("UIBtnFeed10");
  Snap("Refine");
  EXPECT_EQ(Read("UIPriceItemReward2"), "89/1");
  EXPECT_EQ(Own(Spearman).GetAttribInstValue(AttribType::AttMagic), 0) << "refining adds nothing to an attribute of 0";
  EXPECT_EQ(Read("UIPriceItemReward"), "10");
  EXPECT_EQ(Read("UIPriceItemReward/UILabelCurrent"), std::to_string(Stock(5001)));

  // The ID is copied, because the instance no longer exists after the dismissal. The answer "no"
  // has to leave it in place first.
  const int spirits = Stock(5001), spearman = Own(Spearman).ID;
  Tap("UIBtnRecycle");
  Tap("ConfirmDlgYesNo/UIBtnNo");
  EXPECT_TRUE(AvatarInfo::GetInst(spearman));
  Tap("UIBtnRecycle");
  Snap("Dismiss");
  Tap("ConfirmDlgYesNo/UIBtnYes");
  EXPECT_FALSE(IsShown("Card_100500") || IsShown("MyAvatarItem"));
  EXPECT_FALSE(AvatarInfo::GetInst(spearman));
  EXPECT_EQ(Stock(5001), spirits + 10);
}

TEST_F(Warriors, WithoutAChosenWarriorThePanelShowsTheFirst) {
  int finished = 0;
  Listener ear;
  ear.Listen(UIWarriorUpgrade::OnUIWarriorUpgradeListFinish, [&] { ++finished; });
  UIManager::ShowWarriorUpgrade(nullptr, AvatarType::Warrior);
  // Directly after opening, the list has one card, already selected. The others follow over time,
  // and the event reports once that the list is complete. The eighth card then lies at 7 × 110 =
  // 770.
  EXPECT_EQ(Panel().AvatarItemList().size(), 1u);
  EXPECT_TRUE(Panel().AvatarItemList()[0]->IsSelected);
  Run(1);
  EXPECT_EQ(Panel().AvatarItemList()[7]->Object().Position.x, 770);
  EXPECT_EQ(finished, 1);
}

}  // namespace
