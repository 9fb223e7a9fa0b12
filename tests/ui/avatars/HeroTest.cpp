/*
 * Tests the chief's panel, with its tabs for equipment, evolution, skills and horses, and the
 * profile. A test usually opens a tab, sets the stock of goods through the sandbox, taps buttons,
 * and compares texts, warnings and the tribe's data. The client shows some changes before the
 * server confirms them, so FetchTribe loads the server's copy where a test must know what was
 * accepted. Other tests change the client's copy directly, or let the sandbox refuse requests or
 * drop the connection.
 */
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "net/protocol/Requests.h"
#include "tests/ui/avatars/GrownTribe.h"
#include "ui/avatars/heroes/UIHero.h"
#include "ui/avatars/heroes/UIHeroEquipItem.h"
#include "ui/avatars/heroes/UIHeroHorseItem.h"
#include "ui/avatars/heroes/UIMyHeroInfo.h"
#include "ui/common/cards/UIHomeSkillBlock.h"

namespace {

class Hero : public GrownTribe {
 protected:
  static AvatarInst& Chief() { return *Tribe().MasterAvatarInst(); }
  // Opens the panel, gives it 0.4 seconds to appear, and taps the button of the tab: "Horse" leads
  // to "PrefabUIBtnHorse/UIBtnBG".
  void OpenTab(const std::string& tab) {
    UIManager::ShowUIHero();
    Run(0.4f);
    Tap("PrefabUIBtn" + tab + "/UIBtnBG");
  }
};

TEST_F(Hero, EquipmentIsUpgradedByOneGradeOrByAsManyAsTheGoodsPayFor) {
  constexpr int Rope = 3602, Whetstone = 3603;
  OpenTab("EquipUpgrade");
  EXPECT_FALSE(IsShown("PrefabUIHero/MyAvatarItem"));
  Tap("CurEquipInfo/UIBtnUpgrade");
  EXPECT_EQ(Read("CurEquipInfo/UILabelGrade"), "1");
  Snap("HeroEquip");
  EXPECT_EQ(Read("UIFloatUpText/UILabelCount"), "+1") << "the value has risen from 7 to 8; the next grade brings 10";
  Tap("Equip_Body/UIBtnBG");
  // Both numbers are read before the tap, because the upgrade changes the stock and the price.
  const int ropes = Stock(Rope), price = std::stoi(Read("UIPriceItemQuickUpgrade"));
  Tap("UIBtnQuickUpgrade");
  EXPECT_EQ(Stock(Rope), ropes - price);
  // The first quick upgrade went as far as the grade limit allows, so the second one only brings a
  // warning.
  Tap("UIBtnQuickUpgrade");
  EXPECT_EQ(Warning(), "装备已到等级上限，部落升级后还能再升");

  Tap("Equip_Weapon/UIBtnBG");
  SetStock(Whetstone, 4);
  Tap("Equip_Weapon/UIBtnBG");
  // With 4 stones, 1 + 2 = 3 are spent and one is left over, which is too little for the grade
  // after that.
  EXPECT_EQ(Read("UIPriceItemQuickUpgrade"), "3") << "one and two stones for two grades; a third grade would cost two";
  SetStock(Whetstone, 0);
  Tap("UIBtnQuickUpgrade");
  EXPECT_EQ(Warning(), "磨石不够了");
  Tap("CurEquipInfo/UIBtnUpgrade");
  // Without stones, the upgrade offers to take diamonds instead, and goes on only after this
  // confirmation.
  Tap("UIDiamondInstead/UIBtnConfirm");
  FetchTribe();
  EXPECT_EQ(Read("Equip_Weapon/UILabelGrade"), "2");
  // The quick upgrade has stopped at the chief's grade, which is the limit for equipment.
  EXPECT_EQ(Read("Equip_Body/UILabelGrade"), std::to_string(Chief().Grade));
  Tap("Equip_Hair/UIBtnBG");
  EXPECT_FALSE(IsShown("CurrentAttribList1")) << "only the last piece had a second attribute";
  const int old_price = std::stoi(Read("UIPriceItemQuickUpgrade"));
  // Raises the tribe's grade, and with it the highest grade of equipment.
  Tribe().UpdateClientExp(Tribe().Grade + 1, 0);
  // Nothing is tapped in between, so the panel must notice the new limit by itself. More grades
  // are now within reach, and their prices add up to more.
  EXPECT_GT(std::stoi(Read("UIPriceItemQuickUpgrade")), old_price);
}

TEST_F(Hero, EquipmentEvolvesAtItsGradeIfTheMaterialsAreThere) {
  OpenTab("EquipEvolution");
  EXPECT_EQ(Read("CurEquipInfo/UILabelUnLockEvo"), "石斧达到10级后开放");
  Snap("HeroEvoLocked");
  // Calls the handler directly, so that its own check of the grade is tested, whatever the panel
  // offers while the evolution is locked.
  Hand::Find("CurEquipInfo")->GetBelow<UIHeroEquipItem>()->OnClickEvolution();
  EXPECT_EQ(Warning(), "需要石斧达到10级");
  // One less than the three that the evolution needs.
  SetStock(3604, 2);
  Tap("Equip_Hair/UIBtnBG");
  Tap("UIBtnEvolution");
  EXPECT_EQ(Warning(), "进化材料还没有集齐");
  SetStock(3604, 3);
  // The panel must count the new material by itself, without another tap on the piece.
  AwaitText("EvoPriceList2", "3/3");
  Snap("HeroEvo");
  Tap("UIBtnEvolution");
  FetchTribe();
  // Joins both names to check them at once: the piece has become what was next, and the panel
  // already shows the step after it.
  EXPECT_EQ(Read("CurEquipInfo/UILabelName") + Read("NextEvoEquipInfo/UILabelName"), "犀角头冠祖灵王冠");
}

TEST_F(Hero, SkillsAreUpgradedAndPutIntoSlots) {
  OpenTab("SkillUpgrade");
  Tap("CurInfo/UIBtnUpgrade");
  EXPECT_EQ(Read("CurInfo/UILabelGrade"), "Lv.2");
  Snap("HeroSkills");

  // Holds the finger down instead of tapping. This must open the description and leave the skill
  // in its slot, even after the release.
  Press("AllRoot/Skill_9013/UIBtnIcon");
  Run(0.5f);
  EXPECT_EQ(Read("UICommonPopInfo/UILabelName"), "战吼");
  Snap("HeroSkillHeld");
  Release("AllRoot/Skill_9013/UIBtnIcon");
  EXPECT_EQ(Chief().CurSkillIDs[1], 9013) << "a long press only describes the skill";

  Tap("AllRoot/Skill_9015/UIBtnIcon");
  EXPECT_EQ(Warning(), "技能带满了，先点左边的卸下一个");
  // Empties slot 1, which held skill 9013. The next tap puts skill 9015 into the gap, as the check
  // of CurSkillIDs[1] shows.
  Tap("SkillItemList1/UIBtnIcon");
  Tap("AllRoot/Skill_9015/UIBtnIcon");
  // With none of this product left, the upgrade has to ask for diamonds.
  SetStock(12, 0);
  EXPECT_EQ(Read("AllRoot/Skill_9015/Price"), "2");
  Tap("AllRoot/Skill_9015/UIBtnUpgrade");
  Tap("UIDiamondInstead/UIBtnConfirm");
  FetchTribe();
  EXPECT_EQ(Chief().CurSkillIDs[1], 9015);
  EXPECT_EQ(Read("SkillItemList1/UILabelGrade"), "Lv.2");

  // Lifts all skills to the limit, in the client only. Both upgrade buttons, in the list and in
  // the details, must then refuse.
  Chief().SkillGrades.assign(Chief().MySkillIDs.size(), Tribe().GetHomeGrade());
  for (const char* button : {"AllRoot/Skill_9012/UIBtnUpgrade", "CurInfo/UIBtnUpgrade"}) {
    Hand::Find(button)->Get<Button>()->Click();
    EXPECT_EQ(Warning(), "技能等级不能高于酋长之家等级") << button;
  }
}

TEST_F(Hero, AfterAnEvolutionTheDetailsShowTheNewSkill) {
  OpenTab("SkillUpgrade");
  UIHomeSkillBlock& details = *Hand::Find("CurInfo")->Get<UIHomeSkillBlock>();
  const int skill = details.SkillID();
  // The details may only follow an evolution if both the avatar and the skill match. The first
  // call has the wrong avatar, the second the wrong skill, and only the third fits.
  AvatarInfo::OnAvatarInstEvolutionSkill(Own(Spearman), skill, 9015);
  AvatarInfo::OnAvatarInstEvolutionSkill(Chief(), 9013, 9015);
  EXPECT_EQ(details.SkillID(), skill);
  AvatarInfo::OnAvatarInstEvolutionSkill(Chief(), skill, 9015);
  EXPECT_EQ(details.SkillID(), 9015);
}

TEST_F(Hero, AHorseCanBeBoughtWithDiamondsIfStarsAreMissing) {
  OpenTab("Horse");
  // One star short of the price: HorsesAreBoughtAndRiddenInThePanelOfTheChiefOrInTheirOwn shows
  // that 150 are enough.
  SetStock(8, 149);
  Tap("Horse_7003/UIBtnIcon");
  const int diamonds = Tribe().Diamond;
  // Confirms the purchase with diamonds directly, without going through the dialog.
  Hand::Find("CurInfo")->Get<UIHeroHorseItem>()->OnPurchaseBuildConfirm();
  FetchTribe();
  EXPECT_TRUE(Tribe().ExistsHorse(7003));
  EXPECT_LT(Tribe().Diamond, diamonds);
}

TEST_F(Hero, SkillsHorsesAndEquipmentWithoutARowDoNotBreakThePanel) {
  constexpr int Unknown = 987654;
  // Changes only the client's copy, and does so before the panel opens, so that the panel is built
  // from ids without a row. FetchTribe would replace them, so this test does not call it.
  Chief().CurSkillIDs = {Unknown, 9013, 9012, 9014, 9015, Unknown};
  Chief().HorseInstID = Unknown;
  Tribe().HorseIDs = {0, Unknown, 7002};
  OpenTab("Horse");
  EXPECT_TRUE(IsShown("Horse_7002"));
  // The current horse is unknown, so there are no details to show, but the known horse is still
  // listed.
  EXPECT_FALSE(IsShown("CurInfo"));
  Tap("PrefabUIBtnSkillUpgrade/UIBtnBG");
  Snap("HeroStrange");
  Click("SkillItemList0/UIBtnIcon");
  EXPECT_EQ(Chief().CurSkillIDs[0], 0) << "a skill without a row can be taken out of its slot";

  // One broken piece must not keep the others from being shown, so the test selects a different
  // one in both tabs.
  Chief().EquipInstList().front()->ProtoID = Unknown;
  for (const std::string tab : {"EquipUpgrade", "EquipEvolution"}) {
    Tap("PrefabUIBtn" + tab + "/UIBtnBG");
    Tap("Equip_Hair/UIBtnBG");
    EXPECT_EQ(Read("CurEquipInfo/UILabelName"), "羽毛头饰") << tab;
  }
  Logged();  // discards the log lines about ids that have no row
}

TEST_F(Hero, ThePanelWorksAgainAfterARefusedUpgradeAndAfterALostConnection) {
  OpenTab("EquipUpgrade");
  bool has_failed = false;
  Listener ear;
  // Listens before the click, so that the failure cannot be missed.
  ear.Listen(Requests::OnRequestFailed, [&] { has_failed = true; });
  sandbox.Tell("game refuse EVENT_MGS_START_EQUIPUPGRADE");
  Click("CurEquipInfo/UIBtnUpgrade");
  Await([&] { return has_failed; });
  sandbox.Tell("game good");
  Logged();  // discards the logged warning about the refused request
  // The panel closes, because it shows a grade that the server has refused.
  Await([] { return !IsShown("CurEquipInfo"); });
  OpenTab("EquipUpgrade");

  sandbox.Tell("game drop");
  // Waits for the loss before it waits for the return. Otherwise the second wait could end at
  // once, before the client has noticed that the connection is gone.
  Await([] { return CommonNetwork::Instance->IsReconnectingGame(); });
  Await([] { return !CommonNetwork::Instance->IsReconnectingGame(); });
  Run(0.2f);
  AwaitReplies();
  // The server never accepted the refused upgrade, so the grade is still 0 after the new login.
  EXPECT_EQ(Read("CurEquipInfo/UILabelGrade"), "0");
  Tap("CurEquipInfo/UIBtnUpgrade");
  FetchTribe();
  AwaitText("CurEquipInfo/UILabelGrade", "1");
}

TEST_F(Hero, AnUpgradeThatNeverReachedTheServerIsUndone) {
  OpenTab("SkillUpgrade");
  sandbox.Tell("game drop");
  Click("CurInfo/UIBtnUpgrade");
  // The client shows the new grade at once, without a reply. This is why it has to be undone when
  // none comes.
  EXPECT_EQ(Read("CurInfo/UILabelGrade"), "Lv.2");
  AwaitSaid(Texts::Get("NoAnswerFromServer"));
  Await([] { return !UIManager::Find<UIHero>(); });
  OpenTab("SkillUpgrade");
  EXPECT_EQ(Read("CurInfo/UILabelGrade"), "Lv.1");
}

TEST_F(Hero, HorsesAreBoughtAndRiddenInThePanelOfTheChiefOrInTheirOwn) {
  OpenTab("Horse");
  EXPECT_TRUE(IsShown("CurInfo/UISpriteCurrent"));
  SetStock(8, 149);
  Tap("Horse_7003/UIBtnIcon");
  Snap("HeroHorse");
  Tap("UIBtnBuy");
  EXPECT_EQ(Warning(), "星星不够了");
  // 149 stars were refused and 150 suffice, so the two purchases test the exact price.
  SetStock(8, 150);
  Tap("UIBtnBuy");
  Tap("UIBtnChange");
  FetchTribe();
  EXPECT_EQ(Chief().HorseInstID, 7003);
  EXPECT_TRUE(IsShown("Horse_7003/UISpriteCurrent"));
  EXPECT_FALSE(IsShown("Horse_7001/UISpriteCurrent"));

  Tap("UIBtnOverview");
  Run(1);
  Snap("HeroOverview");
  EXPECT_EQ(Read("MyOverview/LableAttribTitle"), "生命");
  // The same button opens and closes the overview.
  Tap("UIBtnOverview");
  EXPECT_FALSE(IsShown("UIHeroOverviewRow"));
  Back();
  Frame();
  EXPECT_FALSE(UIManager::Find<UIHero>());

  // Removes what is left of the first panel, so that the texts read below come from the separate
  // board.
  UIManager::ClearUIs();
  UIManager::ShowUIHeroHorseBoard();
  Run(0.5f);
  Snap("HorseBoard");
  EXPECT_EQ(Read("CurInfo/UILabelName"), "白角鹿王");
}

TEST_F(Hero, TheProfileChangesTheNameAndEndsTheGameOnlyByTheQuitButton) {
  // With no panel open, Back shows the profile instead of closing something.
  Back();
  Run(0.5f);
  Snap("Profile");
  Tap("UIBtnChangeName");
  EXPECT_FALSE(IsShown("UIMyHeroInfo"));
  Type("InputBox", "海风");
  Tap("UIBtnYes");
  FetchTribe();
  EXPECT_EQ(Read("UIMyHeroInfo/UILabelName"), "海风");

  Tap("UIMyHeroInfo/UIBtnOption");
  // Back closes one layer at a time: first the options, which returns to the profile, and then the
  // profile itself.
  Back();
  Run(0.5f);
  EXPECT_TRUE(IsShown("UIMyHeroInfo") && !IsShown("UIOption"));
  Back();
  Run(0.5f);
  EXPECT_FALSE(IsShown("UIMyHeroInfo"));

  // Set in the client only. After this many changes, the profile no longer offers to change the
  // name.
  Tribe().ChangeNameCount = 5;
  Tap("UIButtonHero");
  EXPECT_FALSE(IsShown("UIBtnChangeName"));
  Tap("UIMyHeroInfo/UIBtnClose");
  // Closing the profile must not quit the game, although both buttons are in the same panel.
  EXPECT_FALSE(Engine::IsQuitting());
  Tap("UIButtonHero");
  Click("UIBtnQuit");
  EXPECT_TRUE(Engine::IsQuitting());
}

}  // namespace
