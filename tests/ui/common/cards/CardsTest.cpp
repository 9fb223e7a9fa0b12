/*
 * Tests how avatar cards and their skill and attribute rows turn records into text, stars and
 * icons, and how a card is pressed and dragged. The `Card` tests build a card, change the record
 * behind it, refresh the card by a call or an event, and read the widgets. The `DraggedCard` tests
 * put a card into a `SeatingPanel` and send touches through the real input path. The timing of
 * those touches matters, because the time before the first movement separates dragging from
 * scrolling.
 */
#include <gmock/gmock.h>

#include "data/rows/AvatarRows.h"
#include "data/rows/SkillRows.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"
#include "tests/support/LocalTribe.h"
#include "ui/common/cards/AvatarCardOwner.h"
#include "ui/common/cards/UIAvatarAttribItem.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/common/cards/UIHomeSkillBlock.h"

// Takes the place of the formation panel in these tests. It has one free seat, and the player can drag cards to it.
// Only the card of the spearman cannot be dragged, as if he already had a seat.
class SeatingPanel : public AvatarCardOwner {
 public:
  bool CanDrag(const AvatarInst& avatar) const override { return avatar.ProtoID != 100500; }
  SceneObject* DragRoot() const override { return &Object(); }
  void OnRecruited(AvatarInst& avatar) override { Recruited.push_back(avatar.ProtoID); }

  // Listens to the end of a drag. The copy flies back whether it hit the seat or not, and only its
  // arrival switches the parts of the card on again and counts a return. The flight takes 0.3
  // seconds, so a test has to run longer than that after the release.
  void Adopt(UIAvatarItem& card) {
    Listen(card.OnUIAvatarItemDragComplete, [this](UIAvatarItem& pressed, UIAvatarItem& copy) {
      const Vec3 seat = Object().FindBelow("Seat")->WorldPosition();
      // The copy must be less than 50 units from the middle of the seat. A drop at -300,200 is
      // about 608 units away from the seat at 300,100 and misses it.
      if ((copy.Object().WorldPosition() - seat).Length() < 50) Seated = copy.MyInst->ProtoID;
      copy.ResetDragCopyStatus(pressed.Object().WorldPosition(), 0.3f);
      Listen(copy.OnUIAvatarItemDragCopyMoveBackDone, [this](UIAvatarItem* back) {
        back->SetItemComponetStatus(true);
        ++Returns;
      });
    });
  }

  // `Seated` holds the ProtoID of the last card that hit the seat. A miss does not reset it, so 0
  // means that no card has hit it yet.
  int Seated = 0, Returns = 0;
  std::vector<int> Recruited;
};
COMPONENT(SeatingPanel)

namespace {

constexpr int Spearman = 100500, Archer = 100501, Bear = 100217, Captain = 100901;

class Card : public LocalTribe {
 protected:
  // Builds a card that only has these widgets.
  static UIAvatarItem& CardOf(AvatarInst& avatar, const std::string& widgets, const std::string& fields = "") {
    // `fields` become attributes of the card's root element, for example the name of the star
    // template.
    UIAvatarItem& card = *Build("<UIAvatarItem " + fields + ">" + widgets + "</UIAvatarItem>").Get<UIAvatarItem>();
    card.Create(nullptr, nullptr, &avatar);
    Frame();
    return card;
  }
  static int LitStars(const UIAvatarItem& card) {
    // Being visible is not enough: a star counts as lit only if it has the default colour, so
    // tinted stars are left out.
    return static_cast<int>(std::ranges::count_if(
        card.StarList, [](const Ref<Sprite>& star) { return star->Object().IsShown() && star->Color() == Color(); }));
  }
};

// One card shows several avatars in turn, so whatever an earlier one left behind would be noticed:
// stars, grade, points or the colour name.
TEST_F(Card, ShowsNothingOfTheAvatarBefore) {
  UIAvatarItem& card = Open<UIAvatarItem>("UI/UIAvatarItemWide");
  AvatarInst& bear = Enlist(Bear, 7);
  bear.Stars = 40;  // more stars than the card can show
  card.Create(nullptr, nullptr, &Enlist(Spearman));
  EXPECT_EQ(LitStars(card), 0);
  card.Create(nullptr, nullptr, &bear);
  EXPECT_EQ(LitStars(card), 9);
  EXPECT_EQ(Read("UILabelGrade"), "7");
  EXPECT_EQ(card.UISpriteIconBG->SpriteName(), "BG_Green");

  // This `Create` takes a row of the tables instead of a record. A row has no grade and no battle
  // points of its own, so both labels must be hidden.
  card.Create(nullptr, nullptr, *DataBank().AvatarDB.Find(Captain));
  EXPECT_EQ(LitStars(card), 0);
  EXPECT_EQ(Read("UILabelName"), "独眼船长");
  EXPECT_EQ(Read("UILabelColorName"), "");
  EXPECT_FALSE(IsShown("UILabelGrade") || IsShown("UILabelPoint"));

  // Changes the ProtoID of the existing record, so the search in the tables fails. The name still
  // comes from the record, but the icon stays empty.
  bear.ProtoID = 424242;
  card.Create(nullptr, nullptr, &bear);
  EXPECT_EQ(Read("UILabelName"), "石肤熊") << "a record without a row in the tables still shows its name";
  EXPECT_EQ(card.UISpriteIcon->SpriteName(), "");
}

TEST_F(Card, ShowsTheStarsAndWritesTheNextStage) {
  Templates::Declare("Star", "<Sprite/>");
  AvatarInst& spearman = Enlist(Spearman);
  spearman.Age = 2;
  UIAvatarItem& card = CardOf(spearman, "<Label Name='UILabelRebirth'/><Grid Name='StarRoot'/>", "PrefabStar='Star'");
  // The label names the stage that comes next. With age 2, 3 stars lead to star 4 of the same age,
  // while 9 stars lead to star 1 of age 3. The last round goes from 9 stars to 1, so surplus stars
  // must also be removed from the grid.
  for (const auto& [stars, stage] : {std::pair(3, "2转4"), {9, "3转1"}, {1, "2转2"}}) {
    spearman.Stars = stars;
    card.UpdateStatus();
    EXPECT_EQ(Read("UILabelRebirth"), stage);
    EXPECT_EQ(Hand::Find("StarRoot")->ChildCount(), stars);
  }
}

TEST_F(Card, CountsUpToHigherBattlePointsButShowsLowerOnesAtOnce) {
  AvatarInst& spearman = Enlist(Spearman);
  CardOf(spearman, "<Label Name='UILabelPoint'/>");
  const int before = spearman.TotalBattlePoint();
  EXPECT_EQ(Read("UILabelPoint"), std::to_string(before));

  spearman.Upgrade(true);
  const int after = spearman.TotalBattlePoint();
  Run(0.55f);
  // The label climbs in steps of a tenth of the difference, rounded up, about one step every 0.1
  // seconds. If the points rise by 43, a step is 5, and after 0.55 seconds the label shows 25
  // more. Ten steps would make 50, so the last ones must stop at the true value.
  EXPECT_EQ(Read("UILabelPoint"), std::to_string(before + 5 * CeilToInt((after - before) / 10.0)));
  Run(0.6f);
  EXPECT_EQ(Read("UILabelPoint"), std::to_string(after));

  spearman.Grade = 1;
  RecordEvents::OnGetAvatarInstData(spearman);
  // Counting down in steps would have taken just one step by now, so the full old value shows that
  // the label jumped.
  Run(0.15f);
  EXPECT_EQ(Read("UILabelPoint"), std::to_string(before));
}

TEST_F(Card, ListsSkillsByTypeAndLeavesOutTheNormalAttack) {
  constexpr int LastWill = 89010;
  DataBank().SkillDB.FindOrAdd(LastWill).Type = SkillType::OnDeath;
  AvatarInst& chief = *tribe->MasterAvatarInst();
  // The order differs from the one expected on the card. Three of the six ids get a block; 11,
  // 424242 and 0 get none, so the fourth block stays hidden.
  chief.MySkillIDs = {11, LastWill, 1003, 424242, 9012, 0};
  std::string blocks;
  for (int i = 0; i < 4; ++i) blocks += FormatText("<Use Template='UI/UIHomeSkillBlock' Name='SkillList{0}'/>", i);
  const UIAvatarItem& card = CardOf(chief, blocks);
  EXPECT_EQ(card.SkillList[0]->SkillID(), 9012) << "skills that the player casts come first";
  EXPECT_EQ(card.SkillList[1]->SkillID(), 1003) << "then those that always work";
  EXPECT_EQ(card.SkillList[2]->SkillID(), LastWill);
  EXPECT_FALSE(IsShown("SkillList3"));
  EXPECT_FALSE(card.UISpriteIcon) << "the icons in the blocks do not belong to the card";
}

TEST_F(Card, SaysThatABossHasTooLittlePower) {
  AvatarInst& captain = Enlist(Captain);
  // A power of 300 reads as 30%, so 1000 is full power.
  captain.Power = 300;
  UIAvatarItem& card = CardOf(captain, "<Label Name='UILabelNoPowerTips'/><Label Name='UILabelPower'/>");
  EXPECT_TRUE(IsShown("UILabelNoPowerTips"));
  EXPECT_EQ(Read("UILabelPower"), "30%");
  captain.DoAddPower();
  card.UpdateStatus();
  EXPECT_FALSE(IsShown("UILabelNoPowerTips"));
  EXPECT_EQ(Read("UILabelPower"), "100%");
}

TEST_F(Card, AttributesAboveOneAreRoundedUp) {
  UIAvatarAttribItem& row = Open<UIAvatarAttribItem>("UI/UIAvatarAttribItem");
  // A value below one keeps its decimals, where rounding up would give 1%. `Read` returns
  // "(hidden)" for a label that is not shown, here because the increase is 0.
  row.Create(AttribType::HPGrowth, 0.35f, 0);
  EXPECT_EQ(Read("UILabelValue") + Read("UILabelValueUp"), "0.35%(hidden)");
  row.Create(AttribType::HP, 120.2f, 15.5f);
  EXPECT_EQ(Read("UILabelValue") + Read("UILabelValueUp"), "121+16");
}

TEST_F(Card, ASkillShowsTheValueThatGrowsAndCostsNothingWithoutAServer) {
  AvatarInst& spearman = Enlist(Spearman, 5);
  // Grades belong to skills by position, so the 3 is that of skill 1001. Two grades above the
  // first add about 6 % to 180, which is just under 191.
  spearman.SkillGrades = {1, 3};
  Give(CommonManager::ExpWaterProductID, 100);
  Open<UIHomeSkillBlock>("UI/UISkillRow").Create(&spearman, 1001);
  Frame();
  // The skill has grade 3. Its value is 180 at grade 1, and grows by 3 % with each grade.
  EXPECT_EQ(Read("Value/UILabelValue"), "191");
  // Without a server, the click must change neither the grade nor the stock. The client does not
  // subtract the price in advance.
  Click("UIBtnUpgrade");
  EXPECT_EQ(Read("UILabelGrade"), "Lv.3");
  EXPECT_EQ(tribe->GetRemainProductStorage(CommonManager::ExpWaterProductID), 100);
}

TEST_F(Card, ASkillShowsItsChanceUnlessItAlwaysWorks) {
  UIHomeSkillBlock& block = Open<UIHomeSkillBlock>("UI/UISkillRow");
  // 0.53f times 100 comes out slightly below 53, so cutting off the decimals would show 52%. A
  // chance of 0 stands for a skill that always works, and hides the label.
  for (const auto& [chance, said] : {std::pair(0.35f, "35%"), {0.53f, "53%"}, {0.0f, "(hidden)"}}) {
    DataBank().SkillDB.FindOrAdd(1001).ActionChance = chance;
    block.Create(&Enlist(Spearman), 1001);
    EXPECT_EQ(Read("UILabelActionChance"), said);
  }
}

class DraggedCard : public LocalTribe {
 protected:
  DraggedCard() {
    // The archer's card lies at the origin, where the tests press. The cards are inside a scroll
    // view, so a movement of the finger could also scroll the list.
    panel = Build(R"(<SeatingPanel UIBtnClose="">
                       <Sprite Name="Seat" Position="300,100" Width="100" Height="100"/>
                       <ScrollView.Panel Name="List" ClipSize="200,200">
                         <Use Template="UI/UIAvatarItem" Name="Archer"/>
                         <Use Template="UI/UIAvatarItem" Name="Spearman" Position="0,-300"/>
                       </ScrollView.Panel>
                     </SeatingPanel>)")
                .Get<SeatingPanel>();
    card = Hand::Find("Archer")->Get<UIAvatarItem>();
    card->Create(nullptr, panel, &Enlist(Archer));
    panel->Adopt(*card);
    Run(0.5f);
  }
  static void Finger(InputEvent::Kind what, const Vec3& place, float then_seconds) {
    InputEvent event;
    event.What = what;
    // Places are given in the coordinates of the scene, but touches arrive in pixels.
    event.Position = Camera::ToPixels(place);
    Touches::Handle(event);
    Run(then_seconds);
  }
  void DragTo(const Vec3& place) {
    // Holding still for 0.2 seconds before the movement makes it a drag. After only 0.03 seconds,
    // it would scroll the list.
    Finger(InputEvent::Kind::Press, {}, 0.2f);
    Finger(InputEvent::Kind::Move, place, 0.3f);
  }

  SeatingPanel* panel;
  UIAvatarItem* card;
};

TEST_F(DraggedCard, APopUpDescribesTheAvatarUntilTheFingerIsLifted) {
  card->Create(nullptr, panel, &Enlist(Spearman));
  Finger(InputEvent::Kind::Press, {}, 0.3f);
  EXPECT_EQ(Read("UICommonPopInfo/UILabelName"), "长矛手");
  EXPECT_FALSE(IsShown("UIAvatarItemDrag")) << "the spearman has a seat already";
  Finger(InputEvent::Kind::Release, {}, 0.1f);
  EXPECT_FALSE(IsShown("UICommonPopInfo"));
  EXPECT_TRUE(card->LastReleasePress());

  // This time the finger stays down, so the pop-up has to close because its card is gone, not
  // because of a release.
  Finger(InputEvent::Kind::Press, {}, 0.3f);
  card->Object().Destroy();
  Run(0.1f);
  EXPECT_FALSE(IsShown("UICommonPopInfo"));
}

TEST_F(DraggedCard, TheCopyTakesASeatAndFliesBackFromAnywhereElse) {
  // The miss has to come first: `Seated` keeps its value, so after a hit the expected 0 could not
  // be seen.
  for (const auto& [place, seated] : {std::pair(Vec3{-300, 200}, 0), {Vec3{300, 100}, Archer}}) {
    DragTo(place);
    EXPECT_FALSE(card->UISpriteIcon->IsOn());
    EXPECT_EQ(Hand::Find("List")->Position, Vec3()) << "the list stays where it is";
    Finger(InputEvent::Kind::Release, place, 0.5f);
    EXPECT_EQ(panel->Seated, seated);
    EXPECT_FALSE(IsShown("UIAvatarItemDrag"));
    EXPECT_TRUE(card->UISpriteIcon->IsOn());
  }
  EXPECT_EQ(panel->Returns, 2);
}

TEST_F(DraggedCard, ScrollingOrPressingTheEdgeOfTheCardDoesNotDragIt) {
  Finger(InputEvent::Kind::Press, {}, 0.03f);
  Finger(InputEvent::Kind::Move, {0, 5}, 0.3f);
  EXPECT_FALSE(IsShown("UIAvatarItemDrag"));
  Finger(InputEvent::Kind::Release, {0, 5}, 0.1f);
  // This press is long enough to start a drag. Only its place, 45 units beside the middle of the
  // card, prevents that.
  Finger(InputEvent::Kind::Press, {45, 0}, 0.3f);
  EXPECT_FALSE(IsShown("UIAvatarItemDrag"));
}

TEST_F(DraggedCard, TheCopyIsDestroyedWithTheCard) {
  // The finger is not lifted, so the copy is still in the air when its card is destroyed.
  DragTo({200, 0});
  ASSERT_TRUE(IsShown("UIAvatarItemDrag"));
  card->Object().Destroy();
  Run(0.1f);
  EXPECT_FALSE(IsShown("UIAvatarItemDrag"));
}

TEST_F(DraggedCard, ThePanelIsNotifiedWhenTheAvatarIsRecruited) {
  // The card shows a row of the tables, not yet an avatar of the tribe. Of the two messages below,
  // only the one about the same ProtoID may reach the panel.
  card->Create(nullptr, panel, *DataBank().AvatarDB.Find(Bear));
  AvatarMessages::OnRecruitAvatarInstData(true, &Enlist(Captain));
  AvatarMessages::OnRecruitAvatarInstData(true, &Enlist(Bear));
  EXPECT_THAT(panel->Recruited, testing::ElementsAre(Bear));
}

}  // namespace
