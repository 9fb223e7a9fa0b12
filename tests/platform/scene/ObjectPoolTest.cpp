/*
 * Tests that a pool lends copies of a template and takes them back without destroying them. The
 * fixture declares the template and makes a parent object and a pool. The tests then take copies,
 * give them back and run frames, because a returned copy is not lent again before its frame has
 * ended. Counters in the component show which of its hooks and calls outlive a loan.
 */
#include <gtest/gtest.h>

#include "platform/scene/Engine.h"
#include "platform/scene/ObjectPool.h"

namespace {

class Arrow : public Component {
 public:
  int Creations = 0, Starts = 0, Ticks = 0, Steps = 0;

  Routine CountSteps() {
    while (true) {
      ++Steps;
      co_await Seconds(0.1f);
    }
  }

 private:
  void Created() override {
    ++Creations;
    // Created runs once for a copy, not once for a loan, so this repetition is set up a single
    // time and goes on while the copy lies in the pool.
    Every(0.1f, [this] { ++Ticks; });
  }
  void Start() override { ++Starts; }
};
COMPONENT(Arrow)

class Pool : public testing::Test {
 protected:
  ~Pool() override {
    Engine::Shutdown();
    Templates::ForgetAll();
  }
  // The members are initialised in this order, and the pool needs Field as its parent.
  const SceneObject* Original = Templates::Declare("Arrow", "<Arrow Position='5,5'><Object Name='Tip'/></Arrow>");
  SceneObject* Field = SceneObject::Create("Field", nullptr);
  ObjectPool& Arrows = *ObjectPool::Create("Arrows", Field);
};

// A copy that was given back can be lent again in the next frame. At the end of the present frame, all PooledRefs to
// the copy become empty. They stay empty, even when the copy is lent again.
TEST_F(Pool, ACopyIsUsedAgainAndPooledRefsToItsLastUseStayEmpty) {
  Arrows.Add(Original, 1);
  Ref<Arrow> arrow = Arrows.Take(Original, Field)->Get<Arrow>();
  EXPECT_EQ(arrow->Object().Name(), "Arrow(Clone)");
  EXPECT_EQ(arrow->Object().Position, Vec3());
  const PooledRef<Arrow> target(arrow.Get());
  const PooledRef<SceneObject> tip(arrow->Object().Child(0));
  arrow->Run(arrow->CountSteps());
  Engine::Frame(0.1f);
  // The routine counts 1 as soon as it is run, and 2 when its wait of 0.1 seconds is over.
  EXPECT_EQ(arrow->Steps, 2);

  Arrows.GiveBack(&arrow->Object());
  Arrows.GiveBack(&arrow->Object());
  EXPECT_TRUE(target) << "it can be read until the frame ends";
  EXPECT_FALSE(arrow->Object().IsShown());
  EXPECT_NE(Arrows.Take(Original, Field), &arrow->Object()) << "not in the same frame";
  const int ticks = arrow->Ticks;
  Engine::Frame(0.2f);
  EXPECT_FALSE(target || tip);

  ASSERT_EQ(Arrows.Take(Original, Field), &arrow->Object());
  Engine::Frame(0.2f);
  EXPECT_FALSE(target || tip);
  EXPECT_TRUE(PooledRef<Arrow>(arrow.Get()));
  EXPECT_EQ(arrow->Creations, 1);
  EXPECT_EQ(arrow->Starts, 1);
  EXPECT_EQ(arrow->Steps, 2) << "routines end when the copy is given back";
  EXPECT_GT(arrow->Ticks, ticks) << "timed calls go on";
}

TEST_F(Pool, LendsTheLastReturnedCopyFirstAndDestroysTheSurplus) {
  Arrows.Add(Original, 1, 2);
  SceneObject* copies[4];
  for (SceneObject*& each : copies) each = Arrows.Take(Original, Field);
  copies[3]->Destroy();
  for (SceneObject* each : {copies[1], copies[0], copies[2], copies[3]}) Arrows.GiveBack(each);
  Engine::Frame(0.1f);
  EXPECT_EQ(Arrows.Object().ChildCount(), 3u);
  Engine::Run(1.1f);
  EXPECT_EQ(Arrows.Object().ChildCount(), 2u);
  // The copies came back in the order 1, 0, 2, and copy 3 was destroyed. Copy 1, the first
  // returned, was the surplus, so 2 and then 0 are left to lend.
  EXPECT_EQ(Arrows.Take(Original, Field), copies[2]);
  EXPECT_EQ(Arrows.Take(Original, Field), copies[0]);
}

}  // namespace
