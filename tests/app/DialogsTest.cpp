/*
 * Opens confirm and input dialogs on an empty scene, works them with simulated clicks and typed
 * text, and compares what the player sees with what the listeners receive. The fixture is itself
 * the listener and collects replies in one string, so a missing, repeated or wrong reply shows up
 * there. A frame runs between opening a dialog and reading from it.
 */
#include <gmock/gmock.h>

#include "app/openers/DialogOpeners.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/InputDlg.h"
#include "platform/base/DateTime.h"
#include "platform/ui/touch/Touches.h"
#include "tests/support/OnScene.h"

namespace {

class DialogsTest : public OnScene, public Listener {
 protected:
  DialogsTest() { Common::LoadTablesIfNeeded(); }
  std::string answer;
};

TEST_F(DialogsTest, AQuestionIsAnsweredOnce) {
  // With a text for the No button, the close button gives no answer at all; without one, closing
  // counts as no.
  const struct {
    const char *no_text, *button, *answer;
  } cases[] = {
      {"", "UIBtnYes", "yes"}, {"", "UIBtnClose", "no"}, {"Nein", "UIBtnNo", "no"}, {"Nein", "UIBtnClose", ""}};
  for (const auto& each : cases) {
    SCOPED_TRACE(std::string(each.no_text) + each.button);
    answer.clear();
    ConfirmDlg* dialog = *each.no_text ? Common::CreateConfirmDialog("Titel", "Frage?", "", "Ja", each.no_text)
                                       : Common::CreateConfirmDialog("Titel", "Frage?", "Ja");
    // Answers are appended, so a second one would turn "yes" into "yesyes".
    Listen(dialog->OnDlgConfirm, [this](bool confirmed) { answer += confirmed ? "yes" : "no"; });
    Frame();
    EXPECT_EQ(Read("LableTips"), "Frage?");
    EXPECT_EQ(Read("UIBtnYes"), "Ja");
    Click(each.button);
    EXPECT_EQ(answer, each.answer);
    EXPECT_FALSE(IsShown("LableTips"));
  }
}

TEST_F(DialogsTest, ATradeShowsThePriceAndTheGain) {
  ConfirmDlg* dialog = Common::CreateConfirmDialog("", "", "", "", {{5, 20}, {4, 300}}, {{1, 10}});
  // The empty listener keeps the dialog open, because a confirm dialog closes once nothing listens
  // to its answer.
  Listen(dialog->OnDlgConfirm, [] {});
  Frame();
  const SceneObject* prices = SceneObject::Find("PriceRoot");
  EXPECT_EQ(Hand::Read(*prices->Child(0)), "20");
  EXPECT_EQ(Hand::Read(*prices->Child(1)), "300");
  EXPECT_EQ(prices->Child(0)->Position.y - prices->Child(1)->Position.y, 60);
  const SceneObject* gain = SceneObject::Find("RewardRoot")->Child(0)->Child("UILabelNums");
  EXPECT_EQ(gain->Get<Label>()->Text(), "10") << "without markup for red, as this is a gain and no price";
}

TEST_F(DialogsTest, ATextThatIsTooShortIsNotAccepted) {
  InputDlg* dialog = Common::CreateInputDialog({.Title = "Name?", .DefaultText = "abc", .Limit = 8, .MinChar = 2});
  Listen(dialog->OnDlgInput, [this](InputDlg&, const std::string& text) { answer = text; });
  Listen(dialog->OnDlgClosed, [this] { answer += "."; });
  Frame();
  const TextInput* input = SceneObject::Find("InputBox")->Get<TextInput>();
  Touches::Handle({.What = InputEvent::Kind::Text, .Text = "鱼"});
  EXPECT_EQ(input->Value(), "鱼") << "typing replaces the old name, without a tap on the field first";
  Click("UIBtnYes");
  EXPECT_EQ(answer, "");
  EXPECT_EQ(Read("LableWarningText"), FormatText(Texts::Get("NeedInputMore"), 2));
  Type("InputBox", " 鱼骨 ");
  Click("UIBtnYes");
  // The blanks around the name are cut off, and the dot shows that the closing is reported after
  // the text.
  EXPECT_EQ(answer, "鱼骨.");
  EXPECT_FALSE(IsShown("UIMask"));
}

TEST_F(DialogsTest, ANameIsMaskedWhileItIsTyped) {
  Common::CreateInputDialog({.Title = "Name?", .Limit = 8, .MinChar = 2});
  Frame();
  TextInput& input = *SceneObject::Find("InputBox")->Get<TextInput>();
  input.StartTyping();
  const auto type = [&input](const char* text) {
    Touches::Handle({.What = InputEvent::Kind::Text, .Text = text});
    return input.Value();
  };
  EXPECT_EQ(type(" "), " ");
  EXPECT_EQ(type("海"), "海");
  EXPECT_EQ(type(" "), "海 ") << "the blank is shown, but would not be sent";
  // A blank becomes a question mark once another letter makes it an inner one.
  EXPECT_EQ(type("风"), "海?风");
  // Positions count UTF-8 bytes: 海 takes three, so the caret stands right behind it.
  input.Select(3, 3);
  EXPECT_EQ(type("、岛"), "海?岛?风");
  // 3 + 1 + 3 bytes put the caret at 7, behind the inserted text and not at the end.
  EXPECT_EQ(input.SelectionStart(), std::string("海?岛").size());
}

TEST_F(DialogsTest, RandomNamesAreSuggestedUntilThePlayerTypesOne) {
  Clock::Set(DateTime(2026, 5, 3, 10, 0, 0, 77));
  UIManager::ShowCreateTribeMaster();
  Frame();
  const std::string first = Read("InputBox");
  EXPECT_GE(Utf16Length(first), 3u);
  Clock::Set(DateTime(2026, 5, 4, 10, 0, 0, 123));
  Click("BtnRandom");
  const std::string second = Read("InputBox");
  EXPECT_NE(second, first);

  Click("SelectList1");  // the female hero
  EXPECT_NE(Read("InputBox"), second);
  // The switch above has replaced a suggested name, so an unchanged name below is due to the
  // typing.
  Type("InputBox", "mine");
  Click("SelectList0");
  EXPECT_EQ(Read("InputBox"), "mine");
}

}  // namespace
