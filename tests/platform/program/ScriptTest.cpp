/*
 * Runs short scripts against a login panel and checks what they do to it and how their failures
 * read. The fixture builds the panel in a temporary folder's settings and counts clicks. Run
 * writes a script to a file and then steps script and engine in turn, a tenth of a second each
 * time. One label with a button stays hidden until frame 20, so commands that wait can be told
 * from those that don't.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "platform/base/Log.h"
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
    ClickListener.Listen(Panel->Child("UIBtnLogin")->Get<Button>()->OnClick, [this] { ++Clicks; });
    Engine::Frame(0);
  }
  ~Scripts() override {
    Engine::Shutdown();
    Templates::ForgetAll();
  }

  // Runs a script to its end and returns its error message, without the name of the file. The label "Later" only
  // appears in frame 20, so scripts can wait for it.
  std::string Run(const std::string& text, bool is_strict = false) {
    const std::string file = Folder.Path("script");
    WriteFile(file, text);
    Script script(file);
    if (is_strict) script.FailOnErrors({"harmless"});
    for (int i = 0; i < 1000 && !script.IsOver(); ++i) {
      script.Step(0.1f);
      Engine::Frame(0.1f);
      if (++Frames == 20) Panel->Child("Later")->Show(true);
    }
    EXPECT_TRUE(script.IsOver());
    return script.Failure().empty() ? "" : script.Failure().substr(file.size() + 1);
  }

  TemporaryFolder Folder;
  Listener ClickListener;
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
  // One click comes from the command "click", the other from "press" and "release".
  EXPECT_EQ(Clicks, 2);
  EXPECT_GE(Frames, 20);
  EXPECT_EQ(Panel->Child("UIInputName")->Get<TextInput>()->Value(), "little chief");
  // A bare file name ends up in the user's screenshot folder, a full path is used as it is.
  EXPECT_TRUE(ReadFile(UserFolders::Screenshots() + "/login.png"));
  EXPECT_TRUE(ReadFile(Folder.Path("here.png")));
}

TEST_F(Scripts, WaitUntilAnObjectCanBeTouched) {
  // The button is below the hidden label, so the click must wait until frame 20 shows its parent.
  EXPECT_EQ(Run("click UIBtnLate"), "");
  EXPECT_GE(Frames, 20);
}

TEST_F(Scripts, WaitUntilAnExpectedTextIsShown) {
  EXPECT_EQ(Run("expect Later Welcome"), "");
  EXPECT_GE(Frames, 20);
}

TEST_F(Scripts, WaitAsLongInRealTimeWhenTheGameRunsFaster) {
  for (const char* command : {"click Dragon", "wait-for Dragon 30"}) {
    Frames = 0;
    EXPECT_NE(Run("haste 2\n" + std::string(command)), "");
    // Thirty real seconds at haste 2 are 60 seconds of the game, or 600 frames of 0.1. The limit
    // leaves some room for rounding.
    EXPECT_GT(Frames, 590) << command << " has half a minute, in which a minute of the game goes by";
  }
}

TEST_F(Scripts, SendLinesToAPeerAndWaitForItsAnswers) {
  int to_peer[2], from_peer[2];
  ASSERT_EQ(pipe(to_peer) + pipe(from_peer), 0);
  // The variable names two descriptors: the one that the script writes to, then the one that it
  // reads from.
  setenv("SCRIPT_PEER", (std::to_string(to_peer[1]) + " " + std::to_string(from_peer[0])).c_str(), 1);
  // Both answers wait in the pipe before the script starts. "ok" lets the first command pass,
  // "what?" fails the second. The next script finds the pipe empty but still open, so it has to
  // give up by itself.
  ASSERT_EQ(write(from_peer[1], "ok\nwhat?\n", 9), 9);
  EXPECT_EQ(Run("tell game  clock 5\ntell dance\nback"), "2: tell dance: the answer is \"what?\"");
  EXPECT_EQ(Run("tell more"), "1: tell more: no answer came");
  char sent[64] = {};
  // Reads one byte less than the array holds, so the zero at the end remains for the comparison.
  // The two blanks after "game" show that the line is sent unchanged.
  EXPECT_GT(read(to_peer[0], sent, sizeof sent - 1), 0);
  EXPECT_STREQ(sent, "game  clock 5\ndance\nmore\n");
  // Later scripts in this process must find no peer, since another test expects "there is nobody
  // to tell".
  unsetenv("SCRIPT_PEER");
  for (const int end : {to_peer[0], to_peer[1], from_peer[0], from_peer[1]}) close(end);
}

TEST_F(Scripts, FailOnALoggedErrorWhenStrict) {
  Log::TakeErrors();
  ClickListener.Listen(Panel->Child("UIBtnLogin")->Get<Button>()->OnClick, [] {
    Log::WritePlain(LogLevel::Error, "a harmless one");
    Log::WritePlain(LogLevel::Error, "no such door");
  });
  // Run tolerates errors that contain "harmless", so only the second one is reported. "tolerate"
  // also takes just a part of the message.
  EXPECT_EQ(Run("click UIBtnLogin", true), "1: click UIBtnLogin: an error was logged: no such door");
  EXPECT_EQ(Run("tolerate such door\nclick UIBtnLogin", true), "");
  EXPECT_EQ(Run("click UIBtnLogin"), "");
}

TEST_F(Scripts, ExplainTheirFailures) {
  const std::pair<std::string, std::string> cases[] = {
      {"back\ndance", "2: dance: there is no such command"},
      {"\nclick", "2: click: it is written click NAME"},
      {"wait long", "1: wait long: a number of seconds is missing"},
      {"haste 0", "1: haste 0: it takes a number from 1 up"},
      {"drag Login 5 up", "1: drag Login 5 up: the way is two numbers, to the right and up"},
      {"wait-for Dragon 0.5\nback", "1: wait-for Dragon 0.5: it was not shown in time"},
      {"expect Dragon Welcome", "1: expect Dragon Welcome: it is not shown"},
      {"expect Later Wel", "1: expect Later Wel: it reads \"Welcome\""},
      {"tell game drop", "1: tell game drop: there is nobody to tell"},
      {"dump Dragon", "1: dump Dragon: it is not shown"},
  };
  for (const auto& [text, failure] : cases) EXPECT_EQ(Run(text), failure);
  EXPECT_NE(Run("click Dragon"), "");

  // Lays a collider over the whole panel, in front of it by its depth. The click must then fail
  // and name what is in the way, without reaching the button.
  CreateFrom(Templates::Declare("Mask", R"(<Panel Depth="5"><BoxCollider Name="UIMask" Size="5000,5000"/></Panel>)"),
             &Engine::Root());
  const std::string covered = Run("click UIBtnLogin");
  EXPECT_EQ(covered, "1: click UIBtnLogin: UIMask lies over UIBtnLogin");
  EXPECT_EQ(Clicks, 0);
  EXPECT_THROW(Script(Folder.Path("none")), std::runtime_error);
}

}  // namespace
