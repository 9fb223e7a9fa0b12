#include <filesystem>

#include "app/Common.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "tests/support/Play.h"

// Whatever is wrong with a template is an error line, and that fails the test.

namespace {

using EveryTemplate = Play;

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

// Without them a menu shows no entry, or one that opens nothing, and says no word of it.
TEST_F(EveryTemplate, OfAMenuEntryIsThere) {
  using enum PromotionType::Values;
  Common::InitialLocalData();
  for (const PromotionType type : {Activities, Growth, Objectives, Top, Hero, Boss, Share, Develop}) {
    for (const PromotionData& row : DataBank().GetPromotionListByType(type)) {
      EXPECT_TRUE(Templates::Has("Button/" + row.Icon)) << row.Icon;
      const bool opens_its_own = type == Growth || type == Boss;
      EXPECT_TRUE(opens_its_own || Templates::Has("UI/" + row.PrefabName)) << row.PrefabName;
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
