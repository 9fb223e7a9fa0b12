#include <gtest/gtest.h>

#include "platform/model/ClipPlayer.h"
#include "platform/scene/Engine.h"
#include "tests/platform/LogWatch.h"

namespace {

Rect BoundsOf(const SceneObject& model) {
  Rect all;  // from the ground up
  for (const Renderer* each : model.AllBelow<Renderer>()) all = Joined(all, each->WorldBounds());
  return all;
}

TEST(Figures, HaveAllThatTheGameAsksOfThem) {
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
    ASSERT_EQ(attack->Events.size(), 1u);
    EXPECT_EQ(attack->Events[0].Name, "Shoot");
    EXPECT_LT(attack->Events[0].Time, attack->Length);

    const Rect bounds = BoundsOf(*figure);
    EXPECT_GE(bounds.height, 160);
    EXPECT_LE(bounds.height, 250);  // with feathers
    EXPECT_NE(figure->FindBelow("Head")->Get<Renderer>()->MainTexture, Picture());
    EXPECT_EQ(figure->FindBelow("HitPoint")->Get<Renderer>()->MainTexture, Picture());
    const SceneObject& chest = *figure->FindBelow("HitPoint");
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

}  // namespace
