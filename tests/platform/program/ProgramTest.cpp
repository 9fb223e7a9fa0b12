#include <gtest/gtest.h>

#include "platform/program/Program.h"
#include "platform/scene/Component.h"
#include "platform/storage/Preferences.h"
#include "tests/platform/TemporaryFolder.h"

// A component with a field that refers to another template.
class Opener : public Component {
  Template<SceneObject> Opened;
  FIELDS(Opener, Opened)
};
COMPONENT(Opener)

// Prints how often it was created, which it counts in the settings.
class VisitCounter : public Component {
  void Created() override {
    Preferences::SetInt("Visits", Preferences::Int("Visits") + 1);
    Preferences::Save();
    std::fprintf(stderr, "visit %d, ", Preferences::Int("Visits"));
  }
};
COMPONENT(VisitCounter)

namespace {

int RunWithScene(const char* xml) {
  const TemporaryFolder folder;
  folder.Write("Scenes/first.xml", xml);
  Resources::SetFolders({folder.Path()});
  return RunProgram("", "first",
                    {.Headless = true, .Script = folder.Write("script", "quit"), .DataFolder = folder.Path("data")});
}

// The scene is no valid XML, or it uses a template that does not exist. The program has to name the file.
TEST(Program, FailsWithAMessageIfTheInstallationIsDamaged) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // runs each EXPECT_EXIT in a new process of the test program
  const auto fails = testing::ExitedWithCode(1);
  EXPECT_EXIT(std::_Exit(RunWithScene("<Object><Sprite")), fails, "damaged: Scenes/first");
  EXPECT_EXIT(std::_Exit(RunWithScene(R"(<Object><Use Template="Missing"/></Object>)")), fails, "Bundles/Missing");
  EXPECT_EXIT(std::_Exit(RunWithScene(R"(<Opener Opened="Missing"/>)")), fails, "Bundles/Missing");
}

// A script must not change the player's own settings, which are in the home folder. With a script, the program
// therefore uses only the settings in `data_folder`, or none if `data_folder` is empty.
//
// This function writes "Visits = 7" to the settings in the home folder, and runs the program with a script that quits
// at once. Then it prints the settings in the home folder, which shows whether the program has changed them.
int RunAtHome(const char* data_folder) {
  const TemporaryFolder home;
  ::setenv("HOME", home.Path().c_str(), 1);
  for (const char* each : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME"}) ::unsetenv(each);
  home.Write(".config/tribe/settings", "Visits = 7\n");
  home.Write("Scenes/first.xml", "<VisitCounter/>");
  Resources::SetFolders({home.Path()});
  const std::string data = *data_folder ? home.Path(data_folder) : "";
  const int status =
      RunProgram("", "first", {.Headless = true, .Script = home.Write("script", "quit"), .DataFolder = data});
  std::fputs(home.Read(".config/tribe/settings").c_str(), stderr);
  return status;
}

TEST(Program, AScriptOnlyUsesTheSettingsOfAFolderThatItIsGiven) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto succeeds = testing::ExitedWithCode(0);
  EXPECT_EXIT(std::_Exit(RunAtHome("")), succeeds, "visit 1, Visits = 7");
  EXPECT_EXIT(std::_Exit(RunAtHome(".config/tribe")), succeeds, "visit 8, Visits = 8");
}

}  // namespace
