/*
 * Tests that panels work when no template describes their look: labels and buttons that are
 * missing are made by default, and can be read and clicked like any others.
 */
#include "tests/platform/ui/ShopPanel.h"
#include "tests/support/Play.h"

namespace {

TEST_F(Play, APanelWithoutATemplateGetsAllItsLabelsAndButtons) {
  Open<ShopPanel>();
  EXPECT_EQ(Read("UILabelTitle"), "杂货店");
  EXPECT_EQ(Read("UILabelMoney"), "50金币");
  Snap("Shop");
  Click("Row货物3/UIBtnBuy");
  // The purchase takes 30 from the 50 coins, and the row that was sold disappears.
  EXPECT_EQ(Read("UILabelMoney"), "20金币");
  EXPECT_FALSE(IsShown("Row货物3"));
  Click("UIBtnQuit");
  EXPECT_EQ(Read("UILabelMoney"), "再见") << "the operation of a button that only a template would have";
  Click("UIBtnClose");
  EXPECT_FALSE(IsShown("ShopPanel"));
  EXPECT_EQ(Logged(), std::vector<std::string>());
}

TEST_F(Play, ObjectsOfAnInnerTemplateDoNotServeTheOuterOne) {
  Templates::Declare("Row", "<ShopRow UILabelPrice=''><Label Name='UILabelName'/></ShopRow>");
  const SceneObject& outer = Build("<ShopRow><Use Template='Row' Name='Inner'/></ShopRow>");
  // The inner row leaves its price empty on purpose, so no default label is made for it.
  EXPECT_FALSE(outer.Child("Inner")->Child("UILabelPrice"));
  EXPECT_TRUE(outer.Child("UILabelName")) << "a default look, as the inner label is taken";
}

TEST_F(Play, TheSampleSceneLogsNoErrors) {
  Engine::LoadScene("Sample");
  // The scene is loaded at the end of this frame, so nothing in it can be used before.
  Frame();
  Run(1);
  Type("Name", "太阳谷");
  Drag("Card2", {-120, 0});
  Press("Held");
  Snap("Sample");
  EXPECT_EQ(Logged(), std::vector<std::string>());
}

}  // namespace
