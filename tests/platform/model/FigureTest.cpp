/*
 * Checks the game's figures as they are installed, and particles declared in the test. Each figure
 * must have its clips, a plausible height, certain parts and a death that ends on the ground. The
 * tests let time pass with Engine::Run and clear engine and templates at the end.
 */
#include <gtest/gtest.h>

#include "platform/model/ClipPlayer.h"
#include "platform/model/Particles.h"
#include "platform/scene/Engine.h"
#include "tests/platform/LogWatch.h"

namespace {

// Returns the rectangle around all parts of a figure, including the point (0, 0) on the ground.
Rect BoundsOf(const SceneObject& model) {
  Rect all;
  for (const Renderer* each : model.AllBelow<Renderer>()) all = Union(all, each->WorldBounds());
  return all;
}

TEST(Figures, HaveTheClipsTheSizeAndThePartsThatTheGameNeeds) {
  // Watches from before the first template is loaded until after the shutdown, so errors from all
  // these steps count at the end.
  const LogWatch log;
  for (const char* name : {"Model/Chief", "Model/Spearman", "Model/Worker"}) {
    SCOPED_TRACE(name);
    SceneObject* figure = CreateFrom(Templates::Find(name), &Engine::Root());
    ASSERT_TRUE(figure);
    ClipPlayer& player = *figure->Get<ClipPlayer>();
    for (const char* clip : {"Idle", "Walk", "Run", "Work", "Talk", "Hard", "Cheer", "Die", "Born", "Attack"}) {
      EXPECT_TRUE(player.Find(clip)) << clip;
    }
    const Clip attack = player.Find("Attack");
    // Has to stop the test if it fails, because the next lines read the first event.
    ASSERT_EQ(attack->Events.size(), 1u);
    EXPECT_EQ(attack->Events[0].Name, "Shoot");
    EXPECT_LT(attack->Events[0].Time, attack->Length);

    const Rect bounds = BoundsOf(*figure);
    EXPECT_GE(bounds.height, 160);
    EXPECT_LE(bounds.height, 250);  // with the feathers or the hat on its head
    EXPECT_NE(figure->FindBelow("Head")->Get<Renderer>()->MainTexture, Picture());
    // A default Picture stands for no picture: the hit point has a renderer but shows nothing,
    // unlike the head.
    EXPECT_EQ(figure->FindBelow("HitPoint")->Get<Renderer>()->MainTexture, Picture());
    const SceneObject& chest = *figure->FindBelow("HitPoint");
    // Is measured before Die moves the part, as the standing height to compare with.
    const float height = chest.WorldPosition().y;
    player.Play("Die");
    Engine::Run(2);
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_LT(chest.WorldPosition().y, height / 2) << "it lies on the ground";
  }
  Engine::Shutdown();
  Templates::ForgetAll();
  EXPECT_EQ(log.Count(), 0);
}

TEST(Figures, ParticlesFlyForTheirLifeAndPause) {
  Templates::Declare("Sparks", R"(<Particles MainTexture="Figures/Human/Face" Emitting="false" Rate="0" Burst="3"
                                             Life="1,1" Speed="100,100" Direction="0,0" Size="0.1,0.1"/>)");
  Particles& sparks = *CreateFrom(Templates::Find("Sparks"), &Engine::Root())->Get<Particles>();
  const auto reach = [&sparks] { return sparks.Bounds().x + sparks.Bounds().width; };
  Engine::Run(0.5f);
  EXPECT_EQ(reach(), 0);
  sparks.SetEmitting(true);
  // Particles with speed 100 get 50 units far in half a second.
  Engine::Run(0.5f);
  EXPECT_NEAR(reach(), 50, 10);
  sparks.Pause();
  // The pause stops both flight and ageing: a whole second passes without change. After Play, 0.5
  // + 0.7 seconds exceed the life of 1, and with Rate 0 no new particles follow.
  Engine::Run(1);
  EXPECT_NEAR(reach(), 50, 10);
  sparks.Play();
  Engine::Run(0.7f);
  EXPECT_EQ(reach(), 0) << "they are gone";
  Engine::Shutdown();
  Templates::ForgetAll();
}

}  // namespace
