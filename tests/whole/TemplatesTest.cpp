#include <filesystem>

#include "app/Common.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "tests/support/Play.h"

// A mistake in a template is logged as an error when the template is loaded, and each logged error fails the test.

namespace {

using EveryTemplate = Play;

// Loads all scenes and all templates.
TEST_F(EveryTemplate, CanBeRead) {
  namespace fs = std::filesystem;
  for (const auto& scene : fs::directory_iterator("content/Scenes")) {
    EXPECT_TRUE(Templates::FindScene(scene.path().stem().string())) << scene;
  }
  for (const auto& file : fs::recursive_directory_iterator("content/Bundles")) {
    const std::string path = file.path().lexically_relative("content/Bundles").replace_extension().string();
    if (!file.is_regular_file() || path.starts_with("XmlDB/")) continue;
    EXPECT_TRUE(Templates::Find(path)) << path;
  }
}

// LocalPromotionData names the templates of the buttons in menus, and of the panels that they open. If one is missing,
// the button is missing or does nothing.
TEST_F(EveryTemplate, OfAMenuEntryExists) {
  using enum PromotionType::Values;
  Common::LoadTablesIfNeeded();
  for (const PromotionType type : {Activities, Growth, Objectives, Top, Hero, Boss, Share, Develop}) {
    for (const PromotionData& row : DataBank().GetPromotionListByType(type)) {
      EXPECT_TRUE(Templates::Has("Button/" + row.Icon)) << row.Icon;
      const bool opens_panel_by_code = type == Growth || type == Boss;
      EXPECT_TRUE(opens_panel_by_code || Templates::Has("UI/" + row.PrefabName)) << row.PrefabName;
    }
  }
}

TEST_F(EveryTemplate, HasADefaultLook) {
  for (const ClassInfo* each : ClassInfo::All()) {
    if (!each->Make) continue;
    EXPECT_TRUE(Templates::DefaultLook(*each)) << each->Name;
  }
}

}  // namespace
