#include <gtest/gtest.h>

#include <stdexcept>
#include <string>
#include <vector>

#include "platform/base/Log.h"
#include "platform/scene/Component.h"
#include "platform/scene/Engine.h"

std::vector<std::string> told;

class Teller : public Component {
 public:
  std::string Word;
  Ref<Teller> Friend;
  std::vector<Ref<SceneObject>> Things;
  Ref<SceneObject> Missing;
  void Say(SceneObject* sender) { told.push_back(Word + " says " + (sender ? sender->Name() : "nothing")); }

 private:
  void Created() override { told.push_back(Word + " created"); }
  void Enabled() override { told.push_back(Word + " enabled"); }
  void Disabled() override { told.push_back(Word + " disabled"); }
  void Start() override { told.push_back(Word + " start"); }
  void Step(float) override { told.push_back(Word + " step"); }
  void Destroyed() override { told.push_back(Word + " destroyed"); }

  FIELDS(Teller, Word, Friend, Things)
  OPTIONAL_FIELDS(Teller, Missing)
  OPERATIONS(Teller, Say)
};
COMPONENT(Teller)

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
    told.clear();
    Log::Watch([this](LogLevel, const std::string& line) { Logged.push_back(line.substr(line.find("] : ") + 4)); });
  }
  ~Scene() override {
    Engine::Shutdown();
    Templates::ForgetAll();
    Log::Watch({});
  }
  static Teller& Make(std::string word, SceneObject* parent = nullptr) {
    Teller& teller = SceneObject::Create(word, parent)->Add<Teller>();
    teller.Word = std::move(word);
    return teller;
  }
  static Lines Told() { return std::exchange(told, {}); }

  Lines Logged;
};

TEST_F(Scene, HooksComeInOrder) {
  Templates::Declare("Pair", R"(
    <Teller Word="a"><Teller Name="Low" Word="b"/><Teller Name="Hidden" Shown="false" Word="c"/></Teller>)");
  SceneObject* pair = CreateFrom(Templates::Find("Pair"), &Engine::Root());
  EXPECT_EQ(Told(), Lines({"a created", "b created", "c created", "a enabled", "b enabled"}));
  Engine::Frame(0.1f);
  EXPECT_EQ(Told(), Lines({"a start", "b start", "a step", "b step"}));
  pair->Child("Hidden")->Show(true);
  pair->Child("Low")->Show(false);
  EXPECT_EQ(Told(), Lines({"c enabled", "b disabled"}));
  Engine::Frame(0.1f);
  EXPECT_EQ(Told(), Lines({"c start", "a step", "c step"}));
  pair->Add<Caller>().After(0, [pair] { Make("late", pair); });
  Engine::Frame(0.1f);
  EXPECT_EQ(Told(), Lines({"a step", "c step", " created", " enabled", "late start"}));
  pair->Destroy();
  pair->Destroy();
  Engine::Frame(0.1f);
  EXPECT_EQ(Told(), Lines({"a destroyed", "b destroyed", "c destroyed", "late destroyed"}));
  EXPECT_EQ(Logged, Lines());
}

TEST_F(Scene, ADestroyedObjectIsOutOfListsAtOnceAndReadableToTheEndOfTheFrame) {
  SceneObject* parent = SceneObject::Create("Parent", nullptr);
  Ref<Teller> child = Make("child", parent);
  child->Object().Position = {3, 4, 0};
  child->Object().Destroy();
  EXPECT_TRUE(child && child->IsDying());
  EXPECT_EQ(child->Object().WorldPosition(), Vec3(3, 4, 0));
  EXPECT_EQ(parent->ChildCount(), 0u);
  EXPECT_EQ(SceneObject::Find("child"), nullptr);
  Engine::Frame(0.1f);
  EXPECT_FALSE(child);
  EXPECT_THROW(child->Say(nullptr), EmptyReferenceError);
}

TEST_F(Scene, AListOfRowsIsRebuiltInOneFrame) {
  SceneObject* list = SceneObject::Create("List", nullptr);
  for (int i = 0; i < 3; ++i) SceneObject::Create("Row", list);
  for (SceneObject* row : list->Children()) row->Destroy();
  SceneObject::Create("Fresh", list);
  EXPECT_EQ(list->ChildCount(), 1u);
}

TEST_F(Scene, TimedCallsKeepTheirPhaseAndRunOnceAFrame) {
  Teller& owner = Make("owner");
  std::vector<int> runs;
  TimedCall repeated = owner.Every(0.1f, [&] { runs.push_back(1); });
  owner.After(0, [&] {
    runs.push_back(2);
    owner.After(0, [&] { runs.push_back(3); });
  });
  EXPECT_TRUE(runs.empty());
  Engine::Frame(0.06f);
  EXPECT_EQ(std::exchange(runs, {}), std::vector<int>({2}));
  owner.Object().Show(false);
  Engine::Frame(0.25f);
  EXPECT_EQ(std::exchange(runs, {}), std::vector<int>({3, 1})) << "one run for the three that were due";
  Engine::Frame(0.05f);
  EXPECT_EQ(runs.size(), 0u);
  Engine::Frame(0.06f);
  EXPECT_EQ(std::exchange(runs, {}).size(), 1u);
  owner.SetOn(false);
  Engine::Frame(0.2f);
  owner.SetOn(true);
  repeated = owner.After(0.1f, [&] { repeated.Cancel(); });
  Engine::Run(1);
  EXPECT_EQ(runs.size(), 0u);
}

TEST_F(Scene, EvenStepsFollowTheClockWithoutALeapAndSlowDownInTheEnd) {
  Make("a");
  Engine::Frame(0);
  Engine::HasFixedSteps = true;
  const auto steps_in = [](float seconds) {
    Told();
    Engine::Frame(seconds);
    EXPECT_FLOAT_EQ(Engine::FrameTime(), 1.0f / 45);
    return Told().size();
  };
  for (const float seconds : {0.018f, 0.026f, 0.021f, 0.023f, 0.03f, 0.015f}) EXPECT_EQ(steps_in(seconds), 1);
  EXPECT_EQ(steps_in(0.1f) + steps_in(0.1f), 9);
  Engine::TimeScale = 4;
  EXPECT_EQ(steps_in(1.0f / 45), 4);
  EXPECT_EQ(steps_in(0.25f), 11);
}

Routine CountDown(std::vector<int>* seen, Component* owner, Event<>* event) {
  seen->push_back(3);
  co_await Seconds(0.1f);
  seen->push_back(2);
  co_await Raised(*event);
  seen->push_back(1);
  owner->StopRoutines();
  seen->push_back(0);
  co_await NextFrame();
  seen->push_back(-1);
}

TEST_F(Scene, RoutinesWaitAndEndWithTheirOwner) {
  Teller& owner = Make("owner");
  std::vector<int> seen;
  Event<> event;
  owner.Run(CountDown(&seen, &owner, &event));
  EXPECT_EQ(seen, std::vector<int>({3}));
  Engine::Frame(0.11f);
  Engine::Frame(0.1f);
  EXPECT_EQ(seen, std::vector<int>({3, 2}));
  event();
  Engine::Frame(0.1f);
  Engine::Frame(0.1f);
  EXPECT_EQ(seen, std::vector<int>({3, 2, 1, 0}));

  seen.clear();
  owner.Run(CountDown(&seen, &owner, &event));
  owner.Object().Destroy();
  Engine::Frame(0.2f);
  Engine::Frame(0.2f);
  EXPECT_EQ(seen, std::vector<int>({3}));
}

class Breaker : public Component {
 private:
  void Start() override { throw std::runtime_error("cannot start"); }
  void Step(float) override { Gone->Position = {}; }
  Ref<SceneObject> Gone;
};
COMPONENT(Breaker)

TEST_F(Scene, AFailingHookIsLoggedOnceAndTheFrameGoesOn) {
  SceneObject::Create("Broken", nullptr)->Add<Breaker>();
  Make("sound");
  for (int i = 0; i < 4; ++i) Engine::Frame(0.1f);
  EXPECT_EQ(Logged, Lines({"Exception in Breaker on Broken: cannot start",
                           "Exception in Breaker on Broken: used an empty reference to SceneObject"}));
  EXPECT_EQ(told.back(), "sound step");
}

TEST_F(Scene, ACopyRefersToItself) {
  Templates::Declare("Friends", R"(
    <Teller Word="a" Friend="Box/Pal" Missing="">
      <Object Name="Box"><Teller Name="Pal" Word="b" Friend=""/></Object>
      <Object Name="Things0"/><Object Name="Things1"/>
      <Caller Name="Bell" OnCall="Say"/>
      <Teller Name="Last" Word="c" Friend="Pal" Things="" Missing=""/>
    </Teller>)");
  for (int copies = 0; copies < 2; ++copies) {
    SceneObject* made = CreateFrom(Templates::Find("Friends"), &Engine::Root());
    Teller& a = *made->Get<Teller>();
    ASSERT_TRUE(a.Friend);
    EXPECT_TRUE(a.Friend->Object().IsBelow(made));
    EXPECT_FALSE(a.Friend->Friend);
    EXPECT_EQ(made->FindBelow("Last")->Get<Teller>()->Friend, a.Friend) << "which stands before it";
    ASSERT_EQ(a.Things.size(), 2u);
    EXPECT_EQ(a.Things[1]->Parent(), made);
    const Caller& bell = *made->FindBelow("Bell")->Get<Caller>();
    Told();
    bell.OnCall(bell.Object(), {.Sender = &bell.Object(), .Text = {}});
    EXPECT_EQ(Told(), Lines({"a says Bell"}));
  }
  EXPECT_EQ(Logged, Lines());
}

TEST_F(Scene, ATagMayNameSeveralComponents) {
  const SceneObject* read =
      Templates::Declare("Short", "<Caller.Teller OnCall='Say' Word='a' Friend='' Things='' Teller.On='false'/>");
  EXPECT_EQ(read->Get<Teller>()->Word, "a");
  EXPECT_FALSE(read->Get<Teller>()->IsOn());
  EXPECT_TRUE(read->Get<Caller>()->IsOn());
  EXPECT_EQ(read->Get<Caller>()->OnCall.Operation, "Say");
  EXPECT_EQ(Logged, Lines());
}

TEST_F(Scene, WhatATemplateLeavesOutStaysOutWhereItIsUsed) {
  Templates::Declare("Alone", "<Teller Word='a' Friend='' Things='' Missing=''/>");
  EXPECT_EQ(Templates::Declare("User", "<Use Template='Alone'/>")->ChildCount(), 0u);
}

TEST_F(Scene, AFaultyTemplateNamesFileAndLineAndKeepsTheRest) {
  const SceneObject* read = Templates::Declare("Faulty",
                                               "<Teller Word='a' Friend='' Colour='red'>\n<Nobody/>\n"
                                               "<Caller OnCall='Sing'/>\n<Object Position='left'/></Teller>");
  ASSERT_NE(read, nullptr);
  EXPECT_EQ(read->Get<Teller>()->Word, "a");
  EXPECT_EQ(Logged, Lines({"Bundles/Faulty.xml:1: Teller has no field Colour",
                           "Bundles/Faulty.xml:2: there is no component \"Nobody\"",
                           "Bundles/Faulty.xml:4: \"left\" is no Position",
                           "Bundles/Faulty.xml:3: nothing here has an operation Sing"}));
  EXPECT_EQ(Templates::Declare("Broken", "<Teller"), nullptr);
  EXPECT_EQ(Templates::Find("../secret"), nullptr);
}

TEST_F(Scene, ChangingTheSceneKeepsWhatSurvives) {
  Templates::Declare("Scenes/Next", "<Object><Teller Name='New' Word='new' Friend=''/></Object>");
  Teller& old = Make("old");
  Ref<Teller> kept = Make("kept", &old.Object());
  kept->Object().SurviveSceneChange();
  Engine::TimeScale = 4;
  Told();
  Engine::LoadScene("next");
  Engine::Frame(0.1f);
  EXPECT_EQ(Told(),
            Lines({"old start", "kept start", "old step", "kept step", "old destroyed", "new created", "new enabled"}));
  EXPECT_TRUE(kept && kept->IsActive());
  EXPECT_EQ(Engine::SceneName(), "Next");
  EXPECT_EQ(Engine::TimeScale, 1);
  Engine::LoadScene("nowhere");
  Engine::Frame(0.1f);
  EXPECT_EQ(Engine::SceneName(), "Next");
  EXPECT_EQ(Logged, Lines({"There is no scene nowhere"}));
}

TEST_F(Scene, ReparentingKeepsThePlaceWhenAsked) {
  SceneObject* from = SceneObject::Create("From", nullptr);
  SceneObject* to = SceneObject::Create("To", nullptr);
  from->Position = {100, 20, 0};
  from->Scale = {-2, 2, 1};
  to->Position = {-50, 0, 5};
  to->Rotation = 90;
  SceneObject* object = SceneObject::Create("Object", from);
  object->Position = {10, 5, 0};
  const Placement before = object->WorldPlacement();
  object->SetParent(to, KeepPlace::InWorld);
  const Placement after = object->WorldPlacement();
  EXPECT_NEAR(after.Origin.x, before.Origin.x, 1e-3);
  EXPECT_NEAR(after.Origin.y, before.Origin.y, 1e-3);
  EXPECT_NEAR(after.Right.x, before.Right.x, 1e-4);
  EXPECT_NEAR(after.Up.y, before.Up.y, 1e-4);
  to->SetParent(object);
  EXPECT_NE(to->Parent(), object) << "nothing stands below itself";
}

}  // namespace
