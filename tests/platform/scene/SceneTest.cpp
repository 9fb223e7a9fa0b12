/*
 * Tests the life of scene objects and their components: the order of hooks, destruction, timed
 * calls, routines, templates and changes of scene. Components append a line to one global list
 * whenever a hook or operation of theirs runs, and the tests compare that list with the expected
 * order after each frame. The fixture collects log lines in the same way, so that a test can also
 * require that nothing was logged. Nearly everything happens inside Engine::Frame, which the tests
 * call with chosen times, so no test waits for a real clock.
 */
#include <gtest/gtest.h>

#include <stdexcept>
#include <string>
#include <vector>

#include "platform/base/Log.h"
#include "platform/scene/Component.h"
#include "platform/scene/Engine.h"

// This is global because components made from templates have no way to reach the fixture. The
// fixture clears it before each test.
std::vector<std::string> recorded;

// Records which of its hooks, such as Start, and which of its operations are called.
class Recorder : public Component {
 public:
  // Begins each recorded line. It is still empty while Created and Enabled run for a component
  // that was added in code.
  std::string Word;
  Ref<Recorder> Friend;
  // A template can fill this from children whose names are the field's name and a number, such as
  // Things0 and Things1.
  std::vector<Ref<SceneObject>> Things;
  Ref<SceneObject> Missing;
  // The sender may be null, and is then recorded as "nothing".
  void Say(SceneObject* sender) { recorded.push_back(Word + " says " + (sender ? sender->Name() : "nothing")); }

 private:
  void Created() override { recorded.push_back(Word + " created"); }
  void Enabled() override { recorded.push_back(Word + " enabled"); }
  void Disabled() override { recorded.push_back(Word + " disabled"); }
  void Start() override { recorded.push_back(Word + " start"); }
  void Step(float) override { recorded.push_back(Word + " step"); }
  void Destroyed() override { recorded.push_back(Word + " destroyed"); }

  FIELDS(Recorder, Word, Friend, Things)
  OPTIONAL_FIELDS(Recorder, Missing)
  OPERATIONS(Recorder, Say)
};
COMPONENT(Recorder)

class Caller : public Component {
 public:
  Binding OnCall;
  FIELDS(Caller, OnCall)
};
COMPONENT(Caller)

namespace {

using Lines = std::vector<std::string>;

class Scene : public testing::Test {
 protected:
  Scene() {
    recorded.clear();
    // Keeps only the text after the first "] : ", so that the tests need not know what a log line
    // begins with.
    Log::Watch([this](LogLevel, const std::string& line) { Logged.push_back(line.substr(line.find("] : ") + 4)); });
  }
  ~Scene() override {
    Engine::Shutdown();
    Templates::ForgetAll();
    // The watcher holds a pointer to this fixture, so it has to go before Logged is destroyed.
    Log::Watch({});
  }
  static Recorder& Make(std::string word, SceneObject* parent = nullptr) {
    // Add already calls Created and Enabled, so both are recorded before the word is set, as "
    // created" and " enabled".
    Recorder& recorder = SceneObject::Create(word, parent)->Add<Recorder>();
    recorder.Word = std::move(word);
    return recorder;
  }
  static Lines TakeRecorded() { return std::exchange(recorded, {}); }

  Lines Logged;
};

TEST_F(Scene, HooksComeInOrder) {
  Templates::Declare("Pair", R"(
    <Recorder Word="a"><Recorder Name="Low" Word="b"/><Recorder Name="Hidden" Shown="false" Word="c"/></Recorder>)");
  SceneObject* pair = CreateFrom(Templates::Find("Pair"), &Engine::Root());
  // The whole tree is created, parents first, before anything in it is enabled. The hidden object
  // is created too, but not enabled.
  EXPECT_EQ(TakeRecorded(), Lines({"a created", "b created", "c created", "a enabled", "b enabled"}));
  Engine::Frame(0.1f);
  // All Starts come before the first Step, and the hidden object gets neither.
  EXPECT_EQ(TakeRecorded(), Lines({"a start", "b start", "a step", "b step"}));
  pair->Child("Hidden")->Show(true);
  pair->Child("Low")->Show(false);
  // Show calls the hooks at once, without waiting for a frame.
  EXPECT_EQ(TakeRecorded(), Lines({"c enabled", "b disabled"}));
  Engine::Frame(0.1f);
  EXPECT_EQ(TakeRecorded(), Lines({"c start", "a step", "c step"}));
  pair->Add<Caller>().After(0, [pair] { Make("late", pair); });
  Engine::Frame(0.1f);
  // The component made by the timed call is started in the same frame, but gets no Step in it.
  EXPECT_EQ(TakeRecorded(), Lines({"a step", "c step", " created", " enabled", "late start"}));
  pair->Destroy();
  // A second Destroy must not lead to a second round of Destroyed hooks.
  pair->Destroy();
  Engine::Frame(0.1f);
  // Nothing is stepped in the frame after Destroy. The late component is destroyed with its
  // parent, though it never had a Step.
  EXPECT_EQ(TakeRecorded(), Lines({"a destroyed", "b destroyed", "c destroyed", "late destroyed"}));
  EXPECT_EQ(Logged, Lines());
}

TEST_F(Scene, ADestroyedObjectIsNoLongerFoundButCanBeReadUntilTheEndOfTheFrame) {
  SceneObject* parent = SceneObject::Create("Parent", nullptr);
  Ref<Recorder> child = Make("child", parent);
  child->Object().Position = {3, 4, 0};
  child->Object().Destroy();
  EXPECT_TRUE(child && child->IsDying());
  EXPECT_EQ(child->Object().WorldPosition(), Vec3(3, 4, 0));
  // The parent stops counting the child at once, while the Ref to it stays usable until the frame
  // ends.
  EXPECT_EQ(parent->ChildCount(), 0u);
  EXPECT_EQ(SceneObject::Find("child"), nullptr);
  Engine::Frame(0.1f);
  EXPECT_FALSE(child);
  // The empty Ref throws when it is used, so Say is not reached.
  EXPECT_THROW(child->Say(nullptr), EmptyReferenceError);
}

TEST_F(Scene, DestroyedChildrenAreNotCountedBesideNewOnes) {
  SceneObject* list = SceneObject::Create("List", nullptr);
  for (int i = 0; i < 3; ++i) SceneObject::Create("Row", list);
  for (SceneObject* row : list->Children()) row->Destroy();
  // No frame has run since the rows were destroyed, so they still exist beside this object and
  // must be left out of the count.
  SceneObject::Create("New", list);
  EXPECT_EQ(list->ChildCount(), 1u);
}

TEST_F(Scene, TimedCallsKeepTheirRhythmAndSkipMissedCalls) {
  Recorder& owner = Make("owner");
  std::vector<int> runs;
  TimedCall repeated = owner.Every(0.1f, [&] { runs.push_back(1); });
  // A call made with a delay of 0 waits for the next frame. The one made inside it waits for the
  // frame after that, so the first frame yields only 2.
  owner.After(0, [&] {
    runs.push_back(2);
    owner.After(0, [&] { runs.push_back(3); });
  });
  EXPECT_TRUE(runs.empty());
  Engine::Frame(0.06f);
  EXPECT_EQ(std::exchange(runs, {}), std::vector<int>({2}));
  // Timed calls go on while the object is hidden.
  owner.Object().Show(false);
  Engine::Frame(0.25f);
  // The time is now 0.31, so the calls for 0.1, 0.2 and 0.3 are all due, yet only one is made.
  EXPECT_EQ(std::exchange(runs, {}), std::vector<int>({3, 1})) << "one run for the three that were due";
  // This ends at 0.36, before the next call, which is due at 0.4. The frame after it ends at 0.42
  // and makes that call.
  Engine::Frame(0.05f);
  EXPECT_EQ(runs.size(), 0u);
  Engine::Frame(0.06f);
  EXPECT_EQ(std::exchange(runs, {}).size(), 1u);
  owner.SetOn(false);
  Engine::Frame(0.2f);
  owner.SetOn(true);
  // The call cancels its own TimedCall while it is running, which must do no harm. From the time
  // off until the end, the old repetition adds nothing to the list.
  repeated = owner.After(0.1f, [&] { repeated.Cancel(); });
  Engine::Run(1);
  EXPECT_EQ(runs.size(), 0u);
}

TEST_F(Scene, FixedStepsAreSpreadEvenlyOverFramesAndLimitedInEach) {
  Make("a");
  // Gets Start out of the way, so that afterwards each recorded line stands for one step.
  Engine::Frame(0);
  Engine::HasFixedSteps = true;
  const auto steps_in = [](float seconds) {  // returns the number of steps in a frame that took this time
    TakeRecorded();
    Engine::Frame(seconds);
    EXPECT_FLOAT_EQ(Engine::FrameTime(), 1.0f / 45);
    return TakeRecorded().size();
  };
  // A step is 1/45 or about 0.0222 seconds. The times add up to 0.018, 0.044, 0.065, 0.088, 0.118
  // and 0.133, which is 0.81, 1.98, 2.93, 3.96, 5.31 and 5.99 steps. Rounded to the nearest
  // number, that is one more step in each frame.
  for (const float seconds : {0.018f, 0.026f, 0.021f, 0.023f, 0.03f, 0.015f}) EXPECT_EQ(steps_in(seconds), 1);
  // The total is now 0.333 seconds or 15 steps, of which 6 have been made. The sum is tested
  // because 9 cannot be split evenly between two frames.
  EXPECT_EQ(steps_in(0.1f) + steps_in(0.1f), 9);
  Engine::TimeScale = 4;
  EXPECT_EQ(steps_in(1.0f / 45), 4);
  // At four times the speed, this frame covers a whole second and would need 45 steps, but the
  // limit cuts them to 11.
  EXPECT_EQ(steps_in(0.25f), 11);
}

// Waits for some time, and then for an event. After StopRoutines it runs on to its next co_await, and ends there.
Routine CountDown(std::vector<int>* seen, Component* owner, Event<>* event) {
  seen->push_back(3);
  co_await Seconds(0.1f);
  seen->push_back(2);
  co_await Raised(*event);
  seen->push_back(1);
  // The routine stops itself here while it is running, so it can only be ended at its next
  // co_await.
  owner->StopRoutines();
  seen->push_back(0);
  co_await NextFrame();
  seen->push_back(-1);
}

TEST_F(Scene, RoutinesWaitForTimeAndEventsAndEndWithTheirOwner) {
  Recorder& owner = Make("owner");
  std::vector<int> seen;
  Event<> event;
  owner.Run(CountDown(&seen, &owner, &event));
  // Run carries the routine to its first co_await before it returns.
  EXPECT_EQ(seen, std::vector<int>({3}));
  Engine::Frame(0.11f);
  // The wait for time is over after the first frame. This one shows that the routine does not get
  // past the event until it is raised.
  Engine::Frame(0.1f);
  EXPECT_EQ(seen, std::vector<int>({3, 2}));
  event();
  Engine::Frame(0.1f);
  Engine::Frame(0.1f);
  EXPECT_EQ(seen, std::vector<int>({3, 2, 1, 0}));

  seen.clear();
  owner.Run(CountDown(&seen, &owner, &event));
  // The routine is still waiting for its 0.1 seconds, so it must end without adding 2.
  owner.Object().Destroy();
  Engine::Frame(0.2f);
  Engine::Frame(0.2f);
  EXPECT_EQ(seen, std::vector<int>({3}));
}

// Throws in its Start, and in each Step by using an empty reference.
class Breaker : public Component {
 private:
  void Start() override { throw std::runtime_error("cannot start"); }
  void Step(float) override { Empty->Position = {}; }
  // This is not among any declared fields, and nothing sets it, so each use throws.
  Ref<SceneObject> Empty;
};
COMPONENT(Breaker)

TEST_F(Scene, AnExceptionInAHookIsLoggedOnceAndTheOthersStillRun) {
  SceneObject::Create("Broken", nullptr)->Add<Breaker>();
  Make("sound");
  // Start throws once, but Step is still called in later frames and throws again and again. Its
  // message may appear only once.
  for (int i = 0; i < 4; ++i) Engine::Frame(0.1f);
  EXPECT_EQ(Logged, Lines({"Exception in Breaker on Broken: cannot start",
                           "Exception in Breaker on Broken: used an empty reference to SceneObject"}));
  EXPECT_EQ(recorded.back(), "sound step");
}

TEST_F(Scene, ReferencesInACopyPointIntoTheCopy) {
  Templates::Declare("Friends", R"(
    <Recorder Word="a" Friend="Box/Pal" Missing="">
      <Object Name="Box"><Recorder Name="Pal" Word="b" Friend=""/></Object>
      <Object Name="Things0"/><Object Name="Things1"/>
      <Caller Name="Bell" OnCall="Say"/>
      <Recorder Name="Last" Word="c" Friend="Pal" Things="" Missing=""/>
    </Recorder>)");
  // With a second copy, a reference that pointed into the template or into the first copy would be
  // noticed.
  for (int copies = 0; copies < 2; ++copies) {
    SceneObject* made = CreateFrom(Templates::Find("Friends"), &Engine::Root());
    Recorder& a = *made->Get<Recorder>();
    ASSERT_TRUE(a.Friend);
    EXPECT_TRUE(a.Friend->Object().IsBelow(made));
    EXPECT_FALSE(a.Friend->Friend);
    // Pal is no child of Last, so the name has to be looked for further up in the tree.
    EXPECT_EQ(made->FindBelow("Last")->Get<Recorder>()->Friend, a.Friend) << "which stands before it";
    ASSERT_EQ(a.Things.size(), 2u);
    EXPECT_EQ(a.Things[1]->Parent(), made);
    const Caller& bell = *made->FindBelow("Bell")->Get<Caller>();
    TakeRecorded();
    bell.OnCall(bell.Object(), {.Sender = &bell.Object(), .Text = {}});
    // Bell has no operation Say itself, so the call goes to the Recorder above it, and not to Pal
    // or Last, which have one too.
    EXPECT_EQ(TakeRecorded(), Lines({"a says Bell"}));
  }
  EXPECT_EQ(Logged, Lines());
}

TEST_F(Scene, ATagMayNameSeveralComponents) {
  // The dot joins two components on one object. An attribute such as Recorder.On is meant for the
  // named one only, so the Caller stays on.
  const SceneObject* read =
      Templates::Declare("Short", "<Caller.Recorder OnCall='Say' Word='a' Friend='' Things='' Recorder.On='false'/>");
  EXPECT_EQ(read->Get<Recorder>()->Word, "a");
  EXPECT_FALSE(read->Get<Recorder>()->IsOn());
  EXPECT_TRUE(read->Get<Caller>()->IsOn());
  EXPECT_EQ(read->Get<Caller>()->OnCall.Operation, "Say");
  EXPECT_EQ(Logged, Lines());
}

TEST_F(Scene, AReferenceThatATemplateLeavesEmptyStaysEmptyInsideAnother) {
  Templates::Declare("Alone", "<Recorder Word='a' Friend='' Things='' Missing=''/>");
  // A child here would mean that an object had been made to fill one of the empty references.
  EXPECT_EQ(Templates::Declare("User", "<Use Template='Alone'/>")->ChildCount(), 0u);
}

TEST_F(Scene, ErrorsInATemplateAreLoggedWithTheirLinesAndTheRestIsRead) {
  const SceneObject* read = Templates::Declare("Faulty",
                                               "<Recorder Word='a' Friend='' Colour='red'>\n<Nobody/>\n"
                                               "<Caller OnCall='Sing'/>\n<Object Position='left'/></Recorder>");
  ASSERT_NE(read, nullptr);
  EXPECT_EQ(read->Get<Recorder>()->Word, "a");
  EXPECT_EQ(Logged, Lines({"Bundles/Faulty.xml:1: Recorder has no field Colour",
                           "Bundles/Faulty.xml:2: there is no component \"Nobody\"",
                           "Bundles/Faulty.xml:4: \"left\" is no Position",
                           "Bundles/Faulty.xml:3: nothing here has an operation Sing"}));
  // Text that is not whole XML gives no template at all, unlike the errors above, which cost only
  // the faulty part.
  EXPECT_EQ(Templates::Declare("Broken", "<Recorder"), nullptr);
  EXPECT_EQ(Templates::Find("../secret"), nullptr);
}

TEST_F(Scene, AnObjectCanSurviveAChangeOfScene) {
  Templates::Declare("Scenes/Next", "<Object><Recorder Name='New' Word='new' Friend=''/></Object>");
  Recorder& old = Make("old");
  Ref<Recorder> kept = Make("kept", &old.Object());
  // The object is a child of one that the change destroys, so it must be taken out of that parent
  // to survive.
  kept->Object().SurviveSceneChange();
  Engine::TimeScale = 4;
  TakeRecorded();
  Engine::LoadScene("next");
  Engine::Frame(0.1f);
  // The change waits for the end of the frame: both old components still start and step, and only
  // then is the old scene destroyed and the new one created.
  EXPECT_EQ(TakeRecorded(),
            Lines({"old start", "kept start", "old step", "kept step", "old destroyed", "new created", "new enabled"}));
  EXPECT_TRUE(kept && kept->IsActive());
  // The scene was asked for as "next", but its name is given as the template spells it.
  EXPECT_EQ(Engine::SceneName(), "Next");
  EXPECT_EQ(Engine::TimeScale, 1);
  Engine::LoadScene("nowhere");
  Engine::Frame(0.1f);
  // A scene that does not exist leaves the present one in place.
  EXPECT_EQ(Engine::SceneName(), "Next");
  EXPECT_EQ(Logged, Lines({"There is no scene nowhere"}));
}

TEST_F(Scene, AnObjectCanKeepItsPlaceInTheSceneWithAnotherParent) {
  SceneObject* from = SceneObject::Create("From", nullptr);
  SceneObject* to = SceneObject::Create("To", nullptr);
  from->Position = {100, 20, 0};
  from->Scale = {-2, 2, 1};
  to->Position = {-50, 0, 5};
  to->Rotation = 90;
  SceneObject* object = SceneObject::Create("Object", from);
  object->Position = {10, 5, 0};
  const Placement before = object->WorldPlacement();
  // The object stands at (80, 30), from 100 - 2 * 10 and 20 + 2 * 5. Its local values must change
  // to make up for the turned parent and the lost mirroring. The signs of Right.x and Up.y show
  // whether it is still mirrored.
  object->SetParent(to, KeepPlace::InWorld);
  const Placement after = object->WorldPlacement();
  EXPECT_NEAR(after.Origin.x, before.Origin.x, 1e-3);
  EXPECT_NEAR(after.Origin.y, before.Origin.y, 1e-3);
  EXPECT_NEAR(after.Right.x, before.Right.x, 1e-4);
  EXPECT_NEAR(after.Up.y, before.Up.y, 1e-4);
  // The object is already a child of this one, so the call would close a circle and has to be
  // refused.
  to->SetParent(object);
  EXPECT_NE(to->Parent(), object) << "an object cannot be its own ancestor";
}

}  // namespace
