/*
 * Plays two small clips on a model with an arm and checks the arm's pose and the order of events.
 * The fixture declares clips and template from XML, creates the model below the engine's root and
 * writes what the player reports into one string. Time passes only through Engine::Frame and
 * Engine::Run, so poses can be calculated exactly. Wave is the default clip and loops; Hammer ends
 * after half a second and carries two events.
 */
#include <gtest/gtest.h>

#include "platform/model/ClipPlayer.h"
#include "platform/scene/Engine.h"
#include "tests/platform/LogWatch.h"

namespace {

// The clip event "Strike" calls the operation of the same name. "Rest" has no counterpart here and
// only reaches the listeners.
class Smith : public Component {
 public:
  int Blows = 0;
  void Strike() { ++Blows; }
  OPERATIONS(Smith, Strike)
};
COMPONENT(Smith)

class Clips : public testing::Test {
 protected:
  Clips() {
    Clip::Declare("Test", R"(
      <Clips>
        <Clip Name="Wave" Length="1" Loop="true"><Part Name="Arm" Rotation="0:0; 0.5:90" Position="0:0,0; 0.5:4,0"/></Clip>
        <Clip Name="Hammer" Length="0.5">
          <Part Name="Arm" Rotation="0:0; 0.5:40"/><Part Name="Nose" Scale="0:2"/>
          <Event Name="Strike" Time="0.2"/><Event Name="Rest" Time="0.5"/>
        </Clip>
      </Clips>)");
    Templates::Declare("Smith", R"(
      <Smith><ClipPlayer Name="Model" Sets="Test" DefaultClip="Test/Wave">
        <Object Name="Arm" Position="10,0" Rotation="5"/>
      </ClipPlayer></Smith>)");
    Owner = CreateFrom(Templates::Find("Smith"), &Engine::Root())->Get<Smith>();
    Player = Owner->GetBelow<ClipPlayer>();
    Arm = Player->Object().Child("Arm");
    const auto record = [this](std::string sign) {
      return [this, sign](const ClipPlayer::Playing& run) { Events += sign + run->Clip->Name + " "; };
    };
    Owner->Listen(Player->OnStart, record("+"));
    Owner->Listen(Player->OnEnd, record("-"));
    Owner->Listen(Player->OnComplete,
                  [this](const ClipPlayer::Playing&, int rounds) { Events += std::to_string(rounds) + " "; });
    Owner->Listen(Player->OnClipEvent,
                  [this](const ClipPlayer::Playing&, const std::string& name) { Events += name + " "; });
  }
  // This body runs before the fields are destroyed, so Events still exists if a handler is called
  // during the shutdown.
  ~Clips() override {
    Engine::Shutdown();
    Templates::ForgetAll();
  }

  Ref<Smith> Owner;
  ClipPlayer* Player = nullptr;
  SceneObject* Arm = nullptr;
  // A log of the player's events. "+Wave" and "-Wave" are the start and the end of the clip "Wave". A number says how
  // often the clip has reached its end; a clip in a loop does so several times. Other words, such as "Strike", are the
  // names of events that the clip itself contains.
  std::string Events;
};

TEST_F(Clips, WithPosesOnlyWhenSeenEventsStillComeAndPoseMovesTheParts) {
  Player->PosesOnlyWhenSeen = true;
  Player->Play("Hammer");
  // The frame passes the event at 0.2, so Strike is called, while the arm keeps its normal
  // rotation 5. Pose then applies the clip at 0.25: halfway to 40 is 20, plus 5 gives 25.
  Engine::Frame(0.25f);
  EXPECT_EQ(Owner->Blows, 1);
  EXPECT_FLOAT_EQ(Arm->Rotation, 5);
  Player->Pose();
  EXPECT_FLOAT_EQ(Arm->Rotation, 25);
}

TEST_F(Clips, MoveThePartsRelativeToTheirNormalPose) {
  // The default clip runs after this frame without a call of Play. At 0.25 it's halfway to its
  // second key: 90 / 2 + 5 = 50 and 4 / 2 + 10 = 12.
  Engine::Frame(0);
  EXPECT_TRUE(Player->IsPlaying("Wave") && Player->IsPlaying());
  Engine::Frame(0.25f);
  EXPECT_FLOAT_EQ(Arm->Rotation, 50);
  EXPECT_FLOAT_EQ(Arm->Position.x, 12);
  // Brings the clip to 0.75, halfway between the key at 0.5 and the loop's return to the first
  // key, so the rotation is again 45 + 5.
  for (int i = 0; i < 4; ++i) Engine::Frame(0.125f);
  EXPECT_FLOAT_EQ(Arm->Rotation, 50) << "on the way back to the first key";
  // A new clip puts the parts back into their normal pose at once, before the next frame.
  Player->Play("Hammer");
  EXPECT_EQ(Arm->Position, Vec3(10, 0, 0));
  EXPECT_EQ(Arm->Rotation, 5);
  for (int i = 0; i < 4; ++i) Engine::Frame(0.2f);
  EXPECT_FALSE(Player->IsPlaying());
  EXPECT_FLOAT_EQ(Arm->Rotation, 45) << "it stays as the clip left it";
}

TEST_F(Clips, RaiseTheirEventsInOrder) {
  // Play comes before the first frame, so the default clip doesn't start and Wave is missing from
  // the log. "Rest" lies exactly at the clip's end and still comes before the completed round.
  Player->Play("Hammer");
  for (int i = 0; i < 6; ++i) Engine::Frame(0.1f);
  EXPECT_EQ(Events, "+Hammer Strike Rest 1 -Hammer ");
  EXPECT_EQ(Owner->Blows, 1) << "moments call operations of the model's owner";
  Events.clear();

  Player->Play("Hammer", true)->Speed = 2;
  // Three frames of 0.25 at double speed are 1.5 seconds of the clip, which is three rounds of
  // 0.5.
  for (int i = 0; i < 3; ++i) Engine::Frame(0.25f);
  EXPECT_EQ(Events, "+Hammer Strike Rest 1 Strike Rest 2 Strike Rest 3 ");
  Events.clear();
  Player->Current()->Speed = 0;
  Engine::Run(1);
  EXPECT_TRUE(Player->IsPlaying("Hammer"));
  // An unknown name gives null and leaves Hammer running, as the "-Hammer" that only Play("Wave")
  // causes shows.
  EXPECT_EQ(Player->Play("Sing"), nullptr);
  Player->Play("Wave");
  EXPECT_EQ(Events, "-Hammer +Wave ");
}

TEST_F(Clips, AHandlerMayPlayAnotherClip) {
  // Listens after the fixture's own handler, so "Strike" is logged before the change of clips that
  // it sets off.
  Owner->Listen(Player->OnClipEvent, [this] { Player->Play("Wave"); });
  Player->Play("Hammer");
  Engine::Frame(0);
  Engine::Frame(0.25f);
  EXPECT_EQ(Events, "+Hammer Strike -Hammer +Wave ");
  EXPECT_TRUE(Player->IsPlaying("Wave"));
}

TEST_F(Clips, ErrorsInAFileAreLoggedWithTheirLines) {
  const LogWatch log;
  Clip::Declare("Faulty", R"(<Clips>
    <Clip Name="Endless" Loop="true"/>
    <Clip Name="Odd" Length="1"><Part Name="Arm" Rotation="0:5; left"/></Clip></Clips>)");
  EXPECT_EQ(log.Count("Clips/Faulty.xml:2: Endless needs a length in seconds"), 1);
  EXPECT_EQ(log.Count("Clips/Faulty.xml:3: \"0:5; left\" is no Rotation"), 1);
  EXPECT_TRUE(Clip::Load("Faulty/Odd"));
  // The second Load only runs if the first finds nothing, so the two messages counted below need
  // both to fail.
  EXPECT_FALSE(Clip::Load("Faulty/None") || Clip::Load("Nowhere/Odd"));
  EXPECT_EQ(log.Count("There is no clip"), 2);
}

}  // namespace
