/*
 * The tests show the screens of avatars with a tribe that exists only in the client, so no server
 * takes part. A test enlists avatars or changes their records, then opens a panel or builds a
 * single widget from markup, and compares what it shows with the values put in. Time moves only
 * when a test runs frames, which makes it possible to look at an animation in the middle. The
 * first test also proves that goods and skills stay the same if a request cannot be sent.
 */
#include "app/network/WarningDlg.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/UIPriceItem.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/EquipRows.h"
#include "tests/support/LocalTribe.h"
#include "ui/avatars/UIAvatarRecruit.h"
#include "ui/avatars/UIAvatarUpgrade.h"
#include "ui/avatars/heroes/UIEquipItem.h"
#include "ui/avatars/heroes/UIHeroSkillBase.h"
#include "ui/avatars/heroes/UIPropertyItem.h"
#include "ui/avatars/warriors/UIWarriorUpgrade.h"
#include "ui/avatars/warriors/WarriorWidgets.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIHomeSkillBlock.h"
#include "world/DragController.h"

namespace {

using AvatarScreens = LocalTribe;

// Goes through the buttons that would spend something. The tribe is rich enough for them, so a
// lack of goods cannot be the reason why nothing is spent.
TEST_F(AvatarScreens, NothingIsSpentWhileNoRequestCanBeSent) {
  AvatarInst& spearman = Enlist(100500, 5);
  const std::vector<int> goods{6, 8, 12, 3603, 4001, 4002, 4003};
  for (const int id : goods) Give(id, 200);
  tribe->Star = 200;
  const ProductStacks before = tribe->GetRemainProductStorage(goods);
  // Waits before each click, so that the dialog opened by the previous one is ready. The order of
  // the names is the player's path and cannot be changed freely.
  const auto click = [](std::initializer_list<const char*> names) {
    for (const char* name : names) {
      Run(0.4f);
      Click(name);
    }
  };

  UIManager::ShowWarriorUpgrade(nullptr, nullptr, spearman);
  click({"UIBtnQuickEquip", "EvoItemList0", "UIBtnUse", "UIBtnCrossClose", "UIBtnAddExp", "UIBtnConfirm"});
  Run(0.4f);
  // A long press uses souls by a different path than the confirmation above, so it is tried
  // separately. The panel is then closed before the comparison.
  Press("UIBtnAddExp");
  Run(0.5f);
  Release("UIBtnAddExp");
  UIManager::ClearUIs();

  const std::vector<int> skills = tribe->MasterAvatarInst()->CurSkillIDs;
  UIManager::ShowUIHero();
  click({"SkillItemList0/UIBtnIcon", "PrefabUIBtnEquipUpgrade/UIBtnBG", "CurEquipInfo/UIBtnUpgrade",
         "UIBtnQuickUpgrade", "PrefabUIBtnHorse/UIBtnBG"});
  EXPECT_FALSE(IsShown("CurInfo")) << "no horse is selected";
  click({"Horse_7001/UIBtnIcon", "UIBtnBuy"});
  // The stocks were copied before the first click, so this one comparison covers both the
  // warrior's and the hero's screens.
  EXPECT_EQ(tribe->GetRemainProductStorage(goods), before);
  EXPECT_EQ(tribe->MasterAvatarInst()->CurSkillIDs, skills);
}

TEST_F(AvatarScreens, ANewGradeCanBeConfirmedOnceTheNewSkillIsInItsPlace) {
  AvatarInst& chief = *tribe->MasterAvatarInst();
  chief.CurSkillIDs = {9012, 9015};
  UIAvatarUpgrade& result = *UIManager::ShowUIAvatarUpdate(chief);
  result.ShowSkills({9012, 9012});
  // At this moment the new skill is still moving, so its name can be read, but the confirm button
  // is hidden. It appears only after the skill has landed.
  Run(1.2f);
  Snap("GradeResult");
  EXPECT_EQ(Read("UILabelGradeOld") + " " + Read("UILabelGradeNew"), "9 10");
  EXPECT_EQ(Hand::Find("AttribRootNew")->ChildCount(), 10u);
  EXPECT_EQ(Read("TweenScaleNewSkill/UILabelName"), "震地击");
  EXPECT_FALSE(IsShown("UIBtnConfirm"));

  Run(3.2f);
  Snap("GradeResultLanded");
  // Positions are rounded, because an animation can end with a small fraction. The order is that
  // of the scene tree and not of height: 9015 is in the second row at -150, and the new skill 9014
  // in the third at -300.
  std::vector<std::pair<int, float>> places;
  for (const auto* each : Hand::Find("SkillRoot")->AllBelow<UIHomeSkillBlock>()) {
    places.emplace_back(each->SkillID(), std::round(each->Object().Position.y));
  }
  EXPECT_EQ(places, (std::vector<std::pair<int, float>>{{9012, 0}, {9014, -300}, {9015, -150}}));
  Click("UIBtnConfirm");
  EXPECT_FALSE(IsShown("UIAvatarUpgrade") || IsShown("UIMask"));
}

TEST_F(AvatarScreens, BattlePointsCountUpButFallAtOnce) {
  const std::string point = "UIPopAvatarBattlePoint/UILabelPoint";
  UIManager::ShowPopBattlePoint(1300, 1000);
  Run(1);
  // The count from 1000 to 1300 takes about 1.5 seconds, so after one second two thirds of the 300
  // points have been added. The tolerance of 10 allows for the length of a frame.
  EXPECT_NEAR(std::stoi(Read(point)), 1200, 10);
  Run(0.6f);
  EXPECT_EQ(Read(point), "1300");
  UIManager::ShowPopBattlePoint(900, 1300);
  // No time passes between the call and this check: a lower value must be shown without counting.
  EXPECT_EQ(Read(point), "900");
  Run(4);
  EXPECT_FALSE(IsShown(point));
}

TEST_F(AvatarScreens, EachPieceOfEquipmentRaisesAnAttributeOfItsWearer) {
  // Adds up the attributes, because each piece raises a different one. The conversion has to come
  // first, since the values read afterwards are derived by it.
  const auto total = [](AvatarInst& avatar) {
    avatar.Convert1stTo2ndAttribs();
    return avatar.CurHP() + avatar.CurAttPhysx() + avatar.CurAttMagic() + avatar.CurDefPhysx() + avatar.CurDefMagic() +
           avatar.CurDeDef();
  };
  for (const auto& [id, row] : DataBank().AvatarDB) {
    if (row.Type != AvatarType::Warrior || row.EquipID6 <= 0) continue;
    AvatarInst& warrior = Enlist(id, 20);
    // Brings the warrior to the level at which equipment is used.
    warrior.Level = Cards::EquipmentLevel;
    for (EquipInst* piece : warrior.EquipInstList()) {
      // Measured again for each piece, because the earlier ones keep grade 50 and have already
      // raised the sum.
      const float before = total(warrior);
      piece->Grade = 50;
      EXPECT_GT(total(warrior), before) << row.Name << ", " << piece->MyData()->Name;
    }
  }
}

TEST_F(AvatarScreens, BothChiefsBeginWithTheSameSkills) {
  constexpr int Woman = 904;
  EXPECT_EQ(Enlist(Woman).MySkillIDs, AvatarInfo::GenerateTemporary(CommonManager::ChiefProtoID)->MySkillIDs);
}

TEST_F(AvatarScreens, TheRecruitScreenClosesAtOnceIfTheTribeDoesNotHaveTheAvatar) {
  Listener ear;
  bool has_ended = false;
  // The listener has to be attached before the next frame, in which the screen finds that the
  // avatar is missing and reports its end.
  ear.Listen(UIManager::ShowUIAvatarRecruit(100401, {.IsMaskTransparent = true})->OnAvatarRecruitFinishFromBattleResult,
             [&] { has_ended = true; });
  Frame();
  EXPECT_TRUE(has_ended);
}

TEST_F(AvatarScreens, ASkillHasThreeStages) {
  // Declares a smaller block with two stars, which the pane then uses as the pattern for each
  // stage.
  Templates::Declare("Stage", R"(<Use Template="UI/UIHomeSkillBlock">
                                   <Sprite Name="StarList0"/><Sprite Name="StarList1"/></Use>)");
  const auto& pane = *Build(R"(<Use Template="UI/PrefabUIHeroSkillUpgrade" PrefabUIProtoItem="Stage" Position="0,0"
                                    PrefabEffectHighlight="Effect/UISelected">
                                 <Object Name="ProtoRoot" Position="-200,-250"/></Use>)")
                          .Get<UIHeroSkillBase>();
  Frame();
  Click("Skill_9013/UIBtnIcon");
  const std::vector<UIHomeSkillBlock*> stages = Hand::Find("ProtoRoot")->AllBelow<UIHomeSkillBlock>();
  ASSERT_EQ(stages.size(), 3u);
  EXPECT_EQ(pane.CurInfo->MyClasses, 1);
  // Choosing the third stage has to change the info to stage 3 of the same skill and move the
  // highlight under that block.
  stages[2]->OnClickIcon();
  EXPECT_EQ(std::pair(pane.CurInfo->SkillID(), pane.CurInfo->MyClasses), std::pair(9013, 3));
  EXPECT_EQ(Hand::Find("UISelected")->Parent(), &stages[2]->Object());
  // The second star is tinted in stage 1 and has its plain colour in stage 2, so the number of
  // plain stars shows the stage.
  EXPECT_NE(stages[0]->Object().Child("StarList1")->Get<Sprite>()->Color(), Color());
  EXPECT_EQ(stages[1]->Object().Child("StarList1")->Get<Sprite>()->Color(), Color());
}

TEST_F(AvatarScreens, APropertyBarIsNeverLongerThanItsFrame) {
  Templates::Declare("Segment", "<Sprite/>");
  // Widths are the right ends of the segments, on a bar of 100. 30 and 20 more give 30 and 50,
  // while 90 and 50 more stop at 100. If the maximum is 0, present and added value together fill
  // the bar: 1 of 1 + 3 is 25.
  const struct {
    int Present, Most, Added;
    std::vector<int> Widths;
  } cases[] = {
      {30, 100, 0, {30}}, {30, 100, 20, {30, 50}}, {90, 100, 50, {90, 100}}, {-5, 0, 0, {0}}, {1, 0, 3, {25, 100}}};
  for (const auto& each : cases) {
    SceneObject& row = Build(R"(<UIPropertyItem><Sprite Name="UISpriteBg" Width="104"/><Label Name="UILabelUpValue"/>
        <ProgressBarAddValue Name="MyPregress" PrefabFgList="Segment"><Object Name="Root"/></ProgressBarAddValue>
      </UIPropertyItem>)");
    row.Get<UIPropertyItem>()->Create({"", "", each.Present, each.Most, each.Added}, false);
    std::vector<int> widths;
    for (const Sprite* segment : row.FindBelow("Root")->AllBelow<Sprite>()) widths.push_back(segment->Width());
    EXPECT_EQ(widths, each.Widths);
    EXPECT_EQ(Read("UILabelUpValue"), FormatText("{0}/{1}", each.Present, each.Most));
    // Removes the row at once, so that the next case does not read the labels of this one.
    row.DestroyNow();
  }
}

TEST_F(AvatarScreens, APointBarUpdatesWhenItsAvatarChanges) {
  AvatarInst& chief = *tribe->MasterAvatarInst();
  Build("<UIPropertyPointBar><Label Name='UILabelPoint'/><Label Name='UILabelAttribValue'/></UIPropertyPointBar>")
      .Get<UIPropertyPointBar>()
      ->Create(chief, AttribType::Intel);
  EXPECT_EQ(Read("UILabelPoint"), "");
  chief.PointGrowthAttribs[AttribType::Intel] = 3.7f;
  // Changing the record alone does not reach the bar. This call announces the change, and the
  // growth of 3.7 is then shown as 3, without rounding up.
  chief.UpdateToDB();
  EXPECT_EQ(Read("UILabelAttribValue") + Read("UILabelPoint"), "3(+3)");
}

TEST_F(AvatarScreens, SmallWidgetsShowTheirValues) {
  SceneObject& icon =
      Build("<UIWarriorIconAndNumber><Label Name='LabelNumber'/><Sprite Name='SpriteBG'/></UIWarriorIconAndNumber>");
  // A number of -1 means that there is none to show, so its label is hidden.
  icon.Get<UIWarriorIconAndNumber>()->Create(-1, "Archer", false);
  EXPECT_FALSE(IsShown("LabelNumber"));
  EXPECT_EQ(icon.GetBelow<Sprite>()->SpriteName(), "IconBGSmallRed");

  UIWarriorFeedItem& meal = Open<UIWarriorFeedItem>();
  AvatarInst& captain = Enlist(100901);
  captain.ProductIDs[0] = 5;
  meal.Create(captain, 0);
  EXPECT_EQ(Read("UIPriceItemProduct/UILabelNums"), "5/20");
  // The same widget is filled a second time, now for a slot without food, and has to hide itself.
  meal.Create(captain, 1);
  EXPECT_FALSE(meal.Object().IsShown());

  UIEquipsChange& change = Open<UIEquipsChange>();
  change.Create(94011);
  EXPECT_EQ(Read("UILabelTitle"), "藤甲");
  change.Create(nullptr, tribe->MasterAvatarInst()->EquipInstList().front()->ID);
  EXPECT_EQ(Read("UILabelTitle"), "武器");
  DragController::OnDragControlClick(nullptr);
  // A click anywhere closes the window. It is only marked for destruction at this point, so the
  // reference can still be asked.
  EXPECT_TRUE(change.IsDying());
}

}  // namespace
