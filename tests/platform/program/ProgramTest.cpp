#include <gtest/gtest.h>

#include "platform/program/Program.h"
#include "tests/platform/TemporaryFolder.h"

namespace {

int RunWithACutScene() {
  const TemporaryFolder folder;
  folder.Write("Scenes/first.xml", "<Object><Sprite");
  Resources::SetFolders({folder.Path()});
  return RunProgram("", "first",
                    {.Headless = true, .Script = folder.Write("script", "quit"), .DataFolder = folder.Path("data")});
}

TEST(Program, SaysThatTheInstallationIsDamagedAndFails) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // a program needs a process of its own
  EXPECT_EXIT(std::_Exit(RunWithACutScene()), testing::ExitedWithCode(1), "damaged: Scenes/first");
}

}  // namespace
