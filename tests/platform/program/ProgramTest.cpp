#include <gtest/gtest.h>

#include "platform/program/Program.h"
#include "platform/scene/Component.h"
#include "tests/platform/TemporaryFolder.h"

class Opener : public Component {
  Template<SceneObject> Opened;
  FIELDS(Opener, Opened)
};
COMPONENT(Opener)

namespace {

int RunWithScene(const char* xml) {
  const TemporaryFolder folder;
  folder.Write("Scenes/first.xml", xml);
  Resources::SetFolders({folder.Path()});
  return RunProgram("", "first",
                    {.Headless = true, .Script = folder.Write("script", "quit"), .DataFolder = folder.Path("data")});
}

TEST(Program, SaysThatTheInstallationIsDamagedAndFails) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // a program needs a process of its own
  const auto fails = testing::ExitedWithCode(1);
  EXPECT_EXIT(std::_Exit(RunWithScene("<Object><Sprite")), fails, "damaged: Scenes/first");
  EXPECT_EXIT(std::_Exit(RunWithScene(R"(<Object><Use Template="Missing"/></Object>)")), fails, "Bundles/Missing");
  EXPECT_EXIT(std::_Exit(RunWithScene(R"(<Opener Opened="Missing"/>)")), fails, "Bundles/Missing");
}

}  // namespace
