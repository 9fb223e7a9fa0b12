/*
 * Opens small test panels on an empty scene and checks when they open, close, hide, replace one
 * another and share a mask. The fixture writes the opened and closed events into one string, so
 * their order can be compared as text, and Count looks at what remains in the layer. After a
 * direct call that closes panels, a frame has to run before they are gone. The tests for early
 * taps use a simulated touchscreen, since there the time between taps decides whether a panel
 * reacts.
 */
#include "app/panels/ConfirmDlg.h"
#include "app/panels/Notifications.h"
#include "app/panels/UIBaseMask.h"
#include "app/panels/UIManager.h"
#include "app/panels/UIPopBase.h"
#include "app/scenes/UIFogBoard.h"
#include "model/account/AccountInfo.h"
#include "platform/draw/Screen.h"
#include "platform/ui/touch/EarlyTaps.h"
#include "tests/support/OnScene.h"
#include "tests/support/Touchscreen.h"
#include "ui/common/UITabPanelBase.h"

namespace {

// The smallest panel with a title. Its own Create would hide the versions of the base class, hence
// the first using line; the second lets the tests call ShowMask.
class UIShop : public UIGameBehavier {
 public:
  using UIGameBehavier::Create;
  void Create(const std::string& title) { SetText(UILabelTitle, title); }
  using UIGameBehavier::ShowMask;

 private:
  Ref<Label> UILabelTitle;
  FIELDS(UIShop, UILabelTitle)
};
COMPONENT(UIShop)

class UIStore : public UIGameBehavier {
 public:
  using Place = UIShop;
};
COMPONENT(UIStore)

class PanelsTest : public OnScene, public Listener {
 protected:
  PanelsTest() {
    Listen(UIGameBehavier::OnUIBehavierOpened, [this](UIGameBehavier&) { events += "opened "; });
    Listen(UIGameBehavier::OnUIBehavierClosed, [this](UIGameBehavier&) { events += "closed "; });
  }
  // Counts by the beginning of the name, hidden objects included: "UIShop" finds the shops, "UI"
  // also other panels and the masks.
  static int Count(std::string_view name) {
    int count = 0;
    for (const SceneObject* each : Common::Instance->UILayer()->Children()) count += each->Name().starts_with(name);
    return count;
  }
  // Clicks into a corner of the screen, beside all panels.
  static void ClickBeside() {
    Touches::Handle({.What = InputEvent::Kind::Press, .Position = {3, 3}});
    Touches::Handle({.What = InputEvent::Kind::Release, .Position = {3, 3}});
    Frame();
  }

  std::string events;
};

// A panel closes by its button, the Back key, a click on the world, or a click on the mask behind it. Closing it twice
// has no further effect. A click on the building to which the panel belongs does not close it.
TEST_F(PanelsTest, APanelClosesInManyWays) {
  SceneObject* owner = SceneObject::Create("Hut", nullptr);
  SceneObject* other = SceneObject::Create("Tree", nullptr);
  const std::pair<const char*, std::function<void(UIShop&)>> ways[] = {
      {"button", [](UIShop&) { Click("UIBtnClose"); }},
      {"Back", [](UIShop&) { Back(); }},
      {"world", [&](UIShop&) { UIManager::WorldClicked(other); }},
      {"mask",
       [](UIShop& panel) {
         panel.ShowMask();
         Frame();
         ClickBeside();
       }},
      {"twice",
       [](UIShop& panel) {
         panel.CloseUI();
         panel.CloseUI();
       }},
  };
  for (const auto& [name, close] : ways) {
    SCOPED_TRACE(name);
    events.clear();
    UIShop* panel = UIManager::Show<UIShop>();
    // Ties the panel to the hut, so the click on the hut below leaves it open, while a click on
    // the tree closes it.
    panel->Create(&owner->Add<UIBaseMask>());
    Frame();
    UIManager::WorldClicked(owner);
    EXPECT_EQ(events, "opened ");
    close(*panel);
    Frame();
    EXPECT_EQ(events, "opened closed ");
    EXPECT_EQ(UIManager::Find<UIShop>(), nullptr);
  }
}

// Two panels open by themselves while the player taps. They ignore all ways to close them until the player has paused.
// A panel that the player has opened can be closed once it has been visible for a moment.
TEST_F(PanelsTest, TapsMeantForSomethingElseDoNotCloseAPanelThatOpensByItself) {
  const Touchscreen screen{{800, 400}};
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"its button", [] { Touchscreen::Tap("UIBtnClose"); }},
      {"mask",
       [] {
         Touchscreen::Tap({3, 3});
       }},
      {"Back", [] { Touchscreen::Key(SDL_KEYDOWN, SDLK_ESCAPE), Frame(), Frame(); }},
  };
  const auto open = [](const std::string& title) {
    UIShop* panel = UIManager::Add<UIShop>(title);
    panel->ShowMask();
    Frame();
    return Ref(*panel);
  };
  for (const auto& [name, close] : ways) {
    SCOPED_TRACE(name);
    // Repeats the tap or key 16 times, without a pause.
    const auto close_repeatedly = [&close = close] {
      for (int i = 0; i < 16; ++i) close(), Run(0.08f);
    };
    // The player taps just before the panels open. If he had paused instead, the panels would accept taps earlier.
    Touchscreen::Tap({797, 3});
    const Ref<UIShop> below = open("below"), above = open("above");
    close_repeatedly();
    EXPECT_TRUE(above);
    // A pause of 1.6 seconds makes the upper panel accept taps. The rest of the next series then
    // falls on the lower panel, which has just come into view and must ignore it.
    Run(1.6f);
    close_repeatedly();
    EXPECT_FALSE(above);
    EXPECT_TRUE(below) << "the player has not seen it yet";
    Touchscreen::Rest(1.6f);
    close();
    EXPECT_FALSE(below);

    Touchscreen::Rest(EarlyTaps::SlowDoubleTap);
    // While this object exists, a panel that opens counts as opened by the player, so 0.4 seconds
    // suffice.
    const Touches::ByPlayer by_player;
    const Ref<UIShop> asked_for = open("asked for");
    Run(0.4f);  // long enough to see the panel
    close();
    EXPECT_FALSE(asked_for);
  }
}

TEST_F(PanelsTest, AfterAPauseOneTapAtTheMomentOfAQuestionDoesNotDelayItsAnswer) {
  const Touchscreen screen{{800, 400}};
  Ref<ConfirmDlg> question;
  // The dialog opens from a timer and not from a tap, so it counts as opening by itself. The frame
  // below creates it; before that, question is empty.
  Common::Instance->After(0, [&question] { question = Common::CreateConfirmDialog("", "Frage?", "Ja"); });
  Frame();
  Listen(question->OnDlgConfirm, [] {});
  Touchscreen::Tap({3, 3});
  Run(1);
  Touchscreen::Tap("UIBtnYes");
  EXPECT_FALSE(question);
}

TEST_F(PanelsTest, AHiddenDialogCountsAsNewWhenItAppears) {
  const Touchscreen screen{{800, 400}};
  const Ref<ConfirmDlg> question = Common::CreateConfirmDialog("", "Frage?", "Ja");
  Listen(question->OnDlgConfirm, [] {});
  question->Object().Show(false);
  Touchscreen::Tap({3, 3});
  question->Object().Show(true);
  // In the test above the tap comes after the dialog has appeared, and one second is enough. Here
  // it comes just before, so 1.2 seconds are not.
  Run(1.2f);
  Touchscreen::Tap("UIBtnYes");
  EXPECT_TRUE(question);
}

TEST_F(PanelsTest, ADialogBehindTheCurtainAcceptsTapsOneSecondAfterItHasOpened) {
  const Touchscreen screen{{800, 400}};
  UIFogBoard& curtain = *Common::Instance->ShowFogBoard(Common::Instance->UILayer(), Curtain::Closed);
  const Ref<ConfirmDlg> question = Common::CreateConfirmDialog("", "Frage?", "Ja");
  Listen(question->OnDlgConfirm, [] {});
  // These three seconds do not count, because the curtain hides the dialog.
  Run(3);
  curtain.AnimatedClearWindow();
  // Taps the dialog while the curtain still covers a part of it.
  while (UIFogBoard::HidesScene()) Touchscreen::Tap("UIBtnYes");
  // Now the dialog is in full view, but 0.2 seconds are too short; after another second without
  // taps it reacts.
  Run(0.2f);
  Touchscreen::Tap("UIBtnYes");
  ASSERT_TRUE(question);
  Touchscreen::Rest(1);
  Touchscreen::Tap("UIBtnYes");
  EXPECT_FALSE(question);
}

TEST_F(PanelsTest, TheBackKeyClosesOnlyTheTopmostPanel) {
  UIManager::Add<UIShop>("below");
  UIShop* asker = UIManager::Add<UIShop>("above");
  const auto ask = [asker] {
    ConfirmDlg* question = Common::CreateConfirmDialog("", "Frage?", "Ja");
    // The asker is the listener, so closing it also ends the interest in the answer.
    asker->Listen(question->OnDlgConfirm, [] {});
    Frame();
    return Ref<ConfirmDlg>(question);
  };
  const Ref<ConfirmDlg> first = ask();
  Back();
  EXPECT_FALSE(first);
  EXPECT_EQ(Count("UIShop"), 2);

  const Ref<ConfirmDlg> second = ask();
  asker->CloseUI();
  Frame();
  Frame();
  EXPECT_FALSE(second) << "nothing listens to its answer any more";
  EXPECT_EQ(Read("UILabelTitle"), "below");
  Back();
  EXPECT_EQ(Count("UIShop"), 0);
}

TEST_F(PanelsTest, AHiddenPanelComesBackAsItWas) {
  // The slide from y = -90 to 0 makes visible whether the opening animation starts anew.
  Templates::Declare("UI/UIShop", R"(
    <UIShop.Sprite SpriteName="Common/Panel" Width="300" Height="200">
      <Object.TweenPosition Name="Slide" From="0,-90" To="0,0" Duration="0.1"/>
    </UIShop.Sprite>)");
  UIShop* panel = UIManager::Show<UIShop>();
  const SceneObject* slide = panel->Object().FindBelow("Slide");
  panel->ShowMask(true);
  Run(0.5f);
  panel->SetUIVisible(false);
  Frame();
  EXPECT_FALSE(IsShown("UIMaskTransparent"));
  // Neither the Back key nor ClearUIs destroys a hidden panel, and Show returns it still hidden.
  // It takes Refresh to open it again.
  Back();
  UIManager::ClearUIs();
  EXPECT_EQ(UIManager::Show<UIShop>(), panel);
  EXPECT_FALSE(panel->IsOpened());

  panel->Refresh();
  Frame();
  EXPECT_TRUE(IsShown("UIMaskTransparent"));
  EXPECT_EQ(slide->Position.y, -90);
  Run(0.1f);
  // The slide waits a moment before it starts, so after 0.1 seconds the content has not moved.
  EXPECT_EQ(slide->Position.y, -90);
  Run(0.3f);
  EXPECT_EQ(slide->Position.y, 0);
  EXPECT_EQ(events, "opened closed opened ");
}

TEST_F(PanelsTest, ShowKeepsTheOpenPanelAndReplaceOpensANewOne) {
  UIShop* first = UIManager::Show<UIShop>("one");
  EXPECT_EQ(UIManager::Show<UIShop>("two"), first);
  EXPECT_EQ(Read("UILabelTitle"), "one");
  UIManager::Replace<UIShop>("two");
  Frame();
  EXPECT_EQ(Read("UILabelTitle"), "two");
  EXPECT_EQ(Count("UIShop"), 1);
  UIManager::Show<UIStore>();  // a store replaces an open shop, because both have the same Place
  Frame();
  EXPECT_EQ(Count("UIShop"), 0);
  UIManager::Add<UIShop>("three");
  UIManager::Add<UIShop>("four");
  EXPECT_EQ(Count("UIShop"), 2);
  UIManager::ClearUIs();
  Frame();
  EXPECT_EQ(Count("UI"), 0);
  EXPECT_NE(UIManager::Show<UIShop>(), nullptr);
}

TEST_F(PanelsTest, AClosingPanelMayCloseAndOpenOthers) {
  UIShop* parent = UIManager::Add<UIShop>();
  UIShop* child = UIManager::Add<UIShop>();
  // A child takes its parent along when it closes, which gives two closed events for one call.
  child->ParentUIObj = parent;
  Frame();
  // Opens a store in the midst of the closing. Its event comes last in the string, after both
  // closings are done.
  ListenOnce(UIGameBehavier::OnUIBehavierClosed, [] { UIManager::Add<UIStore>(); });
  events.clear();
  child->CloseUI();
  Frame();
  EXPECT_EQ(events, "closed closed opened ");
  EXPECT_EQ(Count("UIShop"), 0);
  UIManager::Add<UIShop>();
  // A panel that opens while ClearUIs is running survives it, so one remains.
  ListenOnce(UIGameBehavier::OnUIBehavierClosed, [] { UIManager::Add<UIShop>(); });
  UIManager::ClearUIs();
  Frame();
  EXPECT_EQ(Count("UI"), 1);
}

TEST_F(PanelsTest, PanelsShareTheMaskBehindThem) {
  const auto open = [](float x, bool transparent) {
    UIShop* panel = UIManager::Add<UIShop>();
    panel->Object().Position.x = x;
    panel->ShowMask(transparent);
    Run(0.3f);
    return Ref<UIShop>(panel);
  };
  const Ref<UIShop> left = open(-350, false), right = open(350, false);
  EXPECT_EQ(Count("UIMask"), 1);
  for (const Ref<UIShop>& each : {left, right}) {
    const Vec2 middle = Screen::Pixels() * 0.5f + Vec2{each->Object().Position.x, 0};
    EXPECT_EQ(Touches::Pick(middle), &each->Object());  // the dark mask is behind both panels
  }
  left->CloseUI();
  Frame();
  EXPECT_TRUE(IsShown("UIMask"));
  open(-350, false);
  // One click on the shared mask closes both panels and removes the mask.
  ClickBeside();
  EXPECT_EQ(Count("UI"), 0);

  // A transparent mask does not close its panel when clicked.
  open(0, true);
  ClickBeside();
  EXPECT_EQ(Count("UIShop"), 1);
}

TEST_F(PanelsTest, AMessageClosesAfterItsTime) {
  Templates::Declare("UI/UIPopBase", R"(
    <UIPopBase.TweenScale From="0,0,1" To="1,1,1" TweenScale.Duration="0.2" TweenScaleUI="UIPopBase">
      <Label Name="UILabelCountdown"/>
    </UIPopBase.TweenScale>)");
  const Ref<UIPopBase> message = UIManager::Add<UIPopBase>();
  Run(0.3f);
  EXPECT_EQ(Read("UILabelCountdown"), "2");
  Run(1);
  EXPECT_EQ(Read("UILabelCountdown"), "1");
  Run(1.8f);
  EXPECT_TRUE(message);
  message->OnClickClose();  // just before the message would close by itself
  Run(0.4f);
  EXPECT_FALSE(message);

  const Ref<UIPopBase> closed = UIManager::Add<UIPopBase>();
  // This is half of the 0.2 seconds of growing, so the message is closed before it is fully open.
  Run(0.1f);
  closed->OnClickClose();
  Run(0.4f);
  EXPECT_FALSE(closed);
}

// Messages with the same Place appear one after another. UIOtherMessage inherits the Place of this
// class and has to wait, while UIMessageElsewhere names itself and is shown at the same time.
class UIFirstMessage : public UIPopBase {
 public:
  using Place = UIPopBase;
  void Create(int) {}
};
class UIOtherMessage : public UIFirstMessage {};
class UIMessageElsewhere : public UIFirstMessage {
 public:
  using Place = UIMessageElsewhere;
};
COMPONENT(UIFirstMessage)
COMPONENT(UIOtherMessage)
COMPONENT(UIMessageElsewhere)

TEST_F(PanelsTest, AMessageWaitsForTheOneInItsPlace) {
  Notifications::Post<UIFirstMessage>(1);
  Notifications::Post<UIOtherMessage>(2);
  Notifications::Post<UIMessageElsewhere>(3);
  UIManager::ClearUIs();
  Run(2.5f);
  EXPECT_TRUE(IsShown("UIFirstMessage") && IsShown("UIMessageElsewhere") && !IsShown("UIOtherMessage"));
  // 3.5 seconds after the start the first message has closed by itself and made room.
  Run(1);
  EXPECT_TRUE(!IsShown("UIFirstMessage") && IsShown("UIOtherMessage"));
  UIManager::Find<UIOtherMessage>()->OnClickClose();
  Frame();
  EXPECT_FALSE(IsShown("UIOtherMessage"));

  Notifications::Post<UIFirstMessage>(4);
  Notifications::Post<UIOtherMessage>(5);
  AccountInfo::TribeInstID = 77;  // the tribe of another player
  Run(4);
  EXPECT_EQ(Count("UI"), 0);
  // The id is shared by the program, so it must be reset for later tests.
  AccountInfo::TribeInstID = 0;
}

TEST_F(PanelsTest, EachTabShowsItsContent) {
  Templates::Declare("UI/Tab", R"(
    <UITabFuncIcon.Sprite.Button SpriteName="Common/Button" Width="60" Height="125">
      <Label Name="UILabelText"/>
    </UITabFuncIcon.Sprite.Button>)");
  Templates::Declare("UI/Fish", "<UITabContentBase><Label Text='fish'/></UITabContentBase>");
  Templates::Declare("UI/Bread", "<UITabContentBase><Label Text='bread'/></UITabContentBase>");
  Templates::Declare("UI/UITabPanelBase", R"(
    <UITabPanelBase PrefabFuncIcon="UI/Tab" PrefabFuncContentList="UI/Fish;UI/Bread">
      <Object Name="FuncRoot" Position="-400,200"/>
      <Object Name="ContentRoot" Position="200,0"/>
    </UITabPanelBase>)");
  UITabPanelBase* panel = UIManager::Show<UITabPanelBase>();
  // The contents are matched by position: the first two tabs get fish and bread, and the third has
  // none.
  panel->FuncTabList = {{1, "fish"}, {2, "bread"}, {3, "none"}};
  std::string selected;
  Listen(panel->OnFuncSelected, [&](const FuncMenu& func) { selected += func.Name + " "; });
  Run(0.5f);
  EXPECT_EQ(Read("ContentRoot"), "fish");
  Click("FuncTab_1");
  EXPECT_EQ(Read("ContentRoot"), "bread");
  // A tab without content cannot be selected: the content, the current tab and the list of events
  // stay as they were. Names count from 0, so FuncTab_1 is the tab with ID 2.
  Click("FuncTab_2");
  EXPECT_EQ(Read("ContentRoot"), "bread");
  EXPECT_EQ(panel->CurFunc().ID, 2);
  EXPECT_EQ(selected, "fish bread ");
  EXPECT_GT(SceneObject::Find("FuncTab_1")->Position.x, SceneObject::Find("FuncTab_0")->Position.x);
  Back();
  EXPECT_EQ(Count("UI"), 0);
}

}  // namespace
