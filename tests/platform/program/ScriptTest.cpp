#include <gtest/gtest.h>

#include <fstream>

#include "platform/program/Script.h"
#include "platform/storage/Resources.h"
#include "platform/storage/UserFolders.h"
#include "platform/ui/Ui.h"
#include "tests/platform/TemporaryFolder.h"

namespace {

class Scripts : public testing::Test {
 protected:
  Scripts() {
    UserFolders::Open("tribe", Folder.Path(""));
    Templates::Declare("Login", R"(
      <Panel Name="Login">
        <TextInput Name="UIInputName" Position="0,100" Width="300" Height="60"/>
        <Sprite Name="UIBtnLogin" Width="200" Height="80"><Component Class="Button"/></Sprite>
        <Label Name="Later" Text="Welcome" Position="0,-100" Shown="false">
          <Sprite Name="UIBtnLate" Width="200" Height="80"><Component Class="Button"/></Sprite>
        </Label>
      </Panel>)");
    Panel = CreateFrom(Templates::Find("Login"), &Engine::Root());
    Ear.Listen(Panel->Child("UIBtnLogin")->Get<Button>()->OnClick, [this] { ++Clicks; });
    Engine::Frame(0);
  }
  ~Scripts() override {
    Engine::Shutdown();
    Templates::ForgetAll();
  }

  // Runs the script to its end and gives its failure, without the name of the file.
  std::string Run(const std::string& text) {
    const std::string file = Folder.Path("script");
    WriteFile(file, text);
    Script script(file);
    for (int i = 0; i < 1000 && !script.IsOver(); ++i) {
      script.Step(0.1f);
      Engine::Frame(0.1f);
      if (++Frames == 20) Panel->Child("Later")->Show(true);
    }
    EXPECT_TRUE(script.IsOver());
    return script.Failure().empty() ? "" : script.Failure().substr(file.size() + 1);
  }

  TemporaryFolder Folder;
  Listener Ear;
  SceneObject* Panel = nullptr;
  int Clicks = 0, Frames = 0;
};

TEST_F(Scripts, PlayTheGame) {
  EXPECT_EQ(Run("# log in\n\n"
                "type UIInputName little chief\n"
                "click Login/UIBtnLogin\n"
                "press UIBtnLogin\nwait 0.3\nrelease UIBtnLogin\n"
                "wait-for Later\n"
                "screenshot login.png\nscreenshot " +
                Folder.Path("here.png")),
            "");
  EXPECT_EQ(Clicks, 2);
  EXPECT_GE(Frames, 20);
  EXPECT_EQ(Panel->Child("UIInputName")->Get<TextInput>()->Value(), "little chief");
  EXPECT_TRUE(ReadFile(UserFolders::Screenshots() + "/login.png"));
  EXPECT_TRUE(ReadFile(Folder.Path("here.png")));
}

TEST_F(Scripts, WaitForWhatTheyTouch) {
  EXPECT_EQ(Run("click UIBtnLate"), "");
  EXPECT_GE(Frames, 20);
}

TEST_F(Scripts, SayWhatWentWrong) {
  const std::pair<std::string, std::string> cases[] = {
      {"back\ndance", "2: dance: there is no such command"},
      {"\nclick", "2: click: it is written click NAME"},
      {"wait long", "1: wait long: a number of seconds is missing"},
      {"drag Login 5 up", "1: drag Login 5 up: the way is two numbers, to the right and up"},
      {"wait-for Dragon 0.5\nback", "1: wait-for Dragon 0.5: it was not shown in time"},
      {"dump Dragon", "1: dump Dragon: it is not shown"},
  };
  for (const auto& [text, failure] : cases) EXPECT_EQ(Run(text), failure);
  EXPECT_NE(Run("click Dragon"), "");

  CreateFrom(Templates::Declare("Mask", R"(<Panel Depth="5"><BoxCollider Name="UIMask" Size="5000,5000"/></Panel>)"),
             &Engine::Root());
  const std::string covered = Run("click UIBtnLogin");
  EXPECT_EQ(covered, "1: click UIBtnLogin: UIMask lies over UIBtnLogin");
  EXPECT_EQ(Clicks, 0);
  EXPECT_THROW(Script(Folder.Path("none")), std::runtime_error);
}

}  // namespace
