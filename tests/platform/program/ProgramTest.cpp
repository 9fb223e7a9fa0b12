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

// Runs the program with a script that quits at once. The settings in the home folder are "Visits = 7" before. They are
// printed afterwards, to show whether the program has changed them: with a script, it must only use the settings in
// `data_folder`, or none if that is empty.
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
