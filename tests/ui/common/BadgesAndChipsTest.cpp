/*
 * Runs promotion buttons and price chips inside a live village. A test enters a named village
 * state, takes a widget from the screen or lets `OnDisplay` build one from XML, then raises events
 * or clicks buttons. A badge gathers the events of a frame into one recount, so `Frame` has to run
 * before its number is checked.
 */
#include "app/widgets/UIPriceItem.h"
#include "data/rows/ActivityRows.h"
#include "missions/MissionBase.h"
#include "missions/MissionManager.h"
#include "scene/effects/EffectBase.h"
#include "tests/world/InVillage.h"
#include "ui/common/UIPromotionBtn.h"

// A badge that shows how often its number was computed.
class Counting : public UIPromotionBtn {
  void Subscribe() override { RecountOnMissions(); }
  // `Nums` still holds the previous result here, so each computation raises the number by exactly
  // 1.
  int Count() override { return Nums() + 1; }
};
COMPONENT(Counting)

class BadgesAndChips : public InVillage {
 protected:
  template <class Kind>
  static Kind& OnDisplay(const std::string& xml) {
    SceneObject& object = Build(xml);
    object.SetParent(Common::Instance->UILayer());
    object.Position = {};
    Frame();
    return *object.Get<Kind>();
  }
};

TEST_F(BadgesAndChips, ABadgeGlowsAboveZeroAndReportsEachChangeOnce) {
  Enter("grown");
  auto& check_in = *Hand::Find("PrefabUIBtnCheckIn")->Get<UIPromotionBtn>();
  int changes = 0;
  Listen(check_in.OnUIPromotionBtnUpdateNums, [&] { ++changes; });
  // Nothing has changed since the village was entered, so this recount finds the same number and
  // must not raise the event.
  check_in.UpdateTotalNums();
  Frame();
  Snap("Glow");
  EXPECT_TRUE(IsShown("PrefabUIBtnCheckIn/UISpriteBG"));
  EXPECT_EQ(check_in.Object().AllBelow<EffectBase>().size(), 1u);
  EXPECT_EQ(changes, 0);

  Tribe().DoCheckIn();
  Frame();
  EXPECT_FALSE(IsShown("PrefabUIBtnCheckIn/UISpriteBG"));
  EXPECT_FALSE(check_in.GetBelow<EffectBase>());
  EXPECT_EQ(changes, 1);
}

TEST_F(BadgesAndChips, ABadgeCountsOnceAFrameHoweverManyEventsAreRaised) {
  Enter("young");
  const auto& badge = OnDisplay<Counting>(R"(<Counting Name="Badge"/>)");
  const int before = badge.Nums();
  // Raises one event per mission. If the badge recounted for each event, five missions would raise
  // it by 5 instead of 1.
  for (const Ref<MissionBase>& each : MissionManager::Instance->CurMissionList) MissionBase::OnMissionCanAction(*each);
  Frame();
  EXPECT_EQ(badge.Nums(), before + 1);
}

TEST_F(BadgesAndChips, ALockedButtonSaysWhichGradeItNeedsButATabOfTheChiefOpens) {
  Enter("young");
  Templates::Declare("UI/Behind", "<Object/>");
  PromotionData row;
  row.PrefabName = "Behind";
  row.TribeGrade = 8;
  auto& button = OnDisplay<UIPromotionBtn>(
      R"(<UIPromotionBtn Name="Entry"><Sprite.Button Name="UIBtnIcon" SpriteName="Home/BtnEvent"/></UIPromotionBtn>)");
  // The button reads the row again at each click, so the changes of `Type` below work without
  // another `Create`. The row has to outlive the clicks.
  button.Create(&row, Common::Instance->UILayer());
  int clicks = 0;
  Listen(button.OnUIPromotionBtnClick, [&] { ++clicks; });

  row.Type = PromotionType::Top;
  Click("Entry/UIBtnIcon");
  EXPECT_EQ(Said("需要部落8级"), 1);
  EXPECT_FALSE(button.MyContent());
  row.Type = PromotionType::Hero;
  Click("Entry/UIBtnIcon");
  EXPECT_TRUE(button.MyContent());
  // The refused click raised the event too.
  EXPECT_EQ(clicks, 2);
}

TEST_F(BadgesAndChips, AChipLeadsToTheBuildingThatMakesItsProduct) {
  constexpr int Flatbread = 3001;
  Enter("grown");
  auto& chip = OnDisplay<UIPriceItem>(R"(
    <UIPriceItem Name="Chip">
      <Sprite Name="UISpriteIcon"/><Label Name="UILabelNums"/>
      <Sprite.Button Name="UIBtnGo" SpriteName="Common/Button"/>
    </UIPriceItem>)");
  // Both calls ask for 10 and have 3. Only the product differs, so only the product can decide
  // whether the button is shown.
  chip.Create({CommonManager::DiamondProductID, 10}, {.Currents = 3, .ShowCurrent = true, .ShowGoto = true});
  EXPECT_FALSE(IsShown("Chip/UIBtnGo")) << "no building makes diamonds";
  chip.Create({Flatbread, 10}, {.Currents = 3, .ShowCurrent = true, .ShowGoto = true});
  Frame();
  Click("Chip/UIBtnGo");
  Await([] { return std::abs(CameraX() - Standing(Bakery).CurWorldPos().x) <= 10; });
}
