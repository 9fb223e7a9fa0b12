/*
 * These tests play effects, colour changes and bars in game time and then look at the resulting
 * scene. Most cases create something through EffectManager, Common or CommonNetwork, let time pass
 * with Run or Frame, and compare object names, places or label texts with expected ones. Objects
 * that may vanish during a test are held by Ref, which turns false once its object is gone. The
 * fixture adds helpers for effects written as inline XML and for the world area of a widget.
 */
#include "app/network/CommonNetwork.h"
#include "platform/draw/Screen.h"
#include "platform/ui/Camera.h"
#include "scene/MeshColor.h"
#include "scene/UIHpBar.h"
#include "scene/effects/AnimationEffects.h"
#include "scene/effects/CameraShake.h"
#include "scene/effects/EffectKinds.h"
#include "scene/effects/EffectManager.h"
#include "scene/effects/UIFloatUpText.h"
#include "scene/skills/FightSkill.h"
#include "tests/scene/OnField.h"
#include "world/WorldManager.h"

class EffectsTest : public OnField {
 protected:
  static SceneObject* Layer() { return Common::Instance->UILayer(); }
  // The XML is declared under one fixed name and used at once, so a second call redefines the
  // template while the effect made earlier keeps its own content. XML that refers to its own
  // effect, as OwnerEffect does, must use the name "Tried".
  static EffectBase* Effect(std::string xml, const Vec3& place = {}) {
    return EffectManager::CreateEffect(Templates::Declare("Effect/Tried", std::move(xml)), Layer(), place, true);
  }
  // Converts the local bounds of a widget to world coordinates. The object must exist and carry a
  // Widget, because neither is checked here.
  static Rect AreaOf(const char* name) {
    const SceneObject& object = *Hand::Find(name);
    return object.WorldPlacement().Around(object.Get<Widget>()->Bounds());
  }
};

TEST_F(EffectsTest, AnEffectStartsAfterItsDelayAndEndsOnce) {
  // Duration counts from the end of the delay. The effect is still hidden at 0.4 s, starts at 0.5
  // s, has moved from y 10 to 60 by 0.7 s and ends at 1.5 s, between the checks at 1.4 s and 1.7
  // s.
  const Ref<EffectBase> effect = Effect(
      R"(<EffectBase.TweenPosition EffectBase.Duration="1" DelayTime="0.5" To="0,50" TweenPosition.Duration="0.2"/>)",
      {100, 10, 0});
  int ends = 0, removals = 0;
  Listen(effect->OnEffectInstDestroy, [&] { ++ends; });
  // The listener calls RemoveEffect on the effect that is already being removed. The counts of 1
  // show that this nested call does not report the end again.
  Listen(EffectBase::OnEffectRemoved, [&](EffectBase& removed) {
    ++removals;
    removed.RemoveEffect();
  });
  Run(0.4f);
  EXPECT_FALSE(effect->Object().IsShown());
  Run(1);
  EXPECT_EQ(effect->Object().Position, (Vec3{100, 60, 0}));
  Run(0.3f);
  EXPECT_FALSE(effect);
  EXPECT_EQ(std::pair(ends, removals), std::pair(1, 1));
}

TEST_F(EffectsTest, AChildEffectWithoutADurationEndsWithItsEffect) {
  Effect(R"(<EffectBase Duration="0.5" ChildEffectList="Effect/Glow"/>)");
  // Neither this effect nor its child has a time limit, so the marker is still there at 0.8 s. It
  // disappears with its parent at once, without another frame.
  EffectBase* endless = Effect(R"(<EffectBase ChildEffectList="Effect/SelectMarker"/>)");
  Run(0.3f);
  EXPECT_TRUE(IsShown("Glow"));
  Run(0.5f);
  EXPECT_FALSE(IsShown("Glow"));
  EXPECT_TRUE(IsShown("SelectMarker"));
  endless->RemoveEffect();
  EXPECT_FALSE(IsShown("SelectMarker"));
}

TEST_F(EffectsTest, ATapEndsAnEffectThatAllowsIt) {
  // A duration of 500 s rules out that the effect ends by itself before the check at 0.15 s.
  Effect(R"(<EffectBase Duration="500"><Sprite.BoxCollider.ClickToFinishEffect Name="Skip" SpriteName="Effect/Glow"
                                                                             OwnerEffect="Tried"/></EffectBase>)");
  Click("Skip");
  Run(0.15f);
  EXPECT_FALSE(IsShown("Skip"));
}

TEST_F(EffectsTest, CommonEffectsEndByThemselves) {
  float x = -700;
  for (const char* each : {"Effect/Sparkle", "Effect/Burst", "Effect/LevelUp", "Effect/Smoke", "Effect/Death"}) {
    // The first call of a pair advances x and the second reuses it, so the world version and the
    // UI version stand in one column. Five names under two parents give the 10 effects counted
    // below.
    EffectManager::CreateEffect(each, Avatar::AvatarRoot(), {x += 230, 0, 0}, true);
    EffectManager::CreateEffect(each, Layer(), {x, 130, 0}, true);
  }
  Run(0.3f);
  Snap("stock");
  EXPECT_EQ(Engine::Root().AllBelow<EffectBase>().size(), 10u);
  Run(1.5f);
  EXPECT_TRUE(Engine::Root().AllBelow<EffectBase>().empty());
}

TEST_F(EffectsTest, LightningConnectsTwoFightersWhileBothLive) {
  Avatar &from = Standing(Sailor, 1, 300), &to = Standing(Spearman, 0, -100);
  const Ref<EffectBase> bolt = EffectManager::CreateEffect("Effect/Lightning", Avatar::AvatarRoot());
  // Takes away the time limit, so that the end of the bolt below comes from the death of one
  // fighter.
  bolt->Duration = 0;
  dynamic_cast<EffectLightening&>(*bolt).Create(from, to);
  EffectManager::CreateEffect("Effect/Sky", Layer());
  Common::ShowPopFullScreenTips(*to.CurSkillList().front());
  Common::ShowPopFullScreenTips(*from.CurNormalSkill());
  Run(0.5f);
  Snap("lightning");
  // The bolt has to reach from the fighter at -100 to the one at 300, which makes its left edge
  // -100 and its width 400.
  EXPECT_NEAR(AreaOf("UISpriteLightening").x, -100, 10);
  EXPECT_NEAR(AreaOf("UISpriteLightening").width, 400, 20);
  Hit(to, 100000);
  Frame();
  EXPECT_FALSE(bolt);
}

TEST_F(EffectsTest, BannersOfOneTeamAreShownBelowEachOther) {
  const Avatar &first = Standing(Spearman, 0, 0), &second = Standing(Archer, 0, 0);
  Common::ShowPopFullScreenTips(*first.CurNormalSkill());
  Common::ShowPopFullScreenTips(*second.CurNormalSkill());
  Common::ClosePopFullScreenTips(*first.CurNormalSkill());
  Run(0.5f);
  // The first banner is closed by now, so the name leads to the banner of the second fighter.
  EXPECT_EQ(Hand::Find("UIPopFullScreenTips")->Position, (Vec3{-200, 150, 0}));
}

TEST_F(EffectsTest, AfterACameraShakeBothLayersAreBackInPlace) {
  const WorldManager& world = *WorldManager::Instance;
  const auto places = [&] { return std::pair(world.WorldBGRoot->Position, world.AvatarRoot->Position); };
  const auto before = places();
  const SceneObject* shake = Common::CreateCameraShake();
  Run(0.07f);
  EXPECT_NE(places().first, before.first);
  EXPECT_NE(places().second, before.second);
  // The scenery is scaled up, and half of the surplus lies beyond either edge of the screen. With
  // a scale of 1.1 and a height of 1000 units, that is 50 units, and a larger shift would uncover
  // what lies behind.
  const Vec2 past_the_edge = Screen::Units() * (world.WorldBGRoot->Scale.x - 1) * 0.5f;
  EXPECT_GE(past_the_edge.y, std::abs(places().first.y - before.first.y)) << "what is behind the scenery stays unseen";
  // A request during a running shake returns the same object. The layers must still come back
  // exactly to the places read before the first request.
  EXPECT_EQ(Common::CreateCameraShake(), shake);
  Run(0.5f);
  EXPECT_EQ(places(), before);
}

TEST_F(EffectsTest, ACameraShakeEndsWithItsScene) {
  const Ref<SceneObject> shake = Common::CreateCameraShake();
  // With this duration the tween cannot finish during the test, so loading the scene is what ends
  // the shake. A later request must then produce a new one.
  shake->Get<TweenPosition>()->Duration = 1000;
  Engine::LoadScene("field");
  Run(0.1f);
  EXPECT_FALSE(shake);
  EXPECT_TRUE(Common::CreateCameraShake());
}

TEST_F(EffectsTest, AnIconFliesFromTheWorldToItsCounter) {
  // Moving the camera makes world and UI coordinates differ, so a missing conversion between them
  // would show up in the places below.
  WorldManager::Instance->MainCamera->Object().Position.x = 300;
  const SceneObject* counter = Hand::Find("UISpriteCollection");
  EffectBase* icon = Common::CreateFlyingEffectWoods(0.5f, {100, -200, 0}, counter);
  EXPECT_EQ(icon->Object().WorldPosition(), (Vec3{100, -200, 0}));
  Vec3 arrival;
  // The place is read just before the icon is destroyed, since there is no object left to ask
  // after the 0.5 s flight.
  Listen(icon->OnEffectInstBeforeDestroy, [&] { arrival = icon->Object().WorldPosition(); });
  Run(0.7f);
  EXPECT_EQ(arrival, counter->WorldPosition());
}

TEST_F(EffectsTest, AFloatingTextShowsASignedNumberAndDisappears) {
  // Positive numbers get a plus sign, negative ones keep their own sign, and for 0 the number
  // label stays hidden.
  for (const auto& [count, text] : {std::pair{4.0f, "+4"}, {-2.5f, "-2.5"}, {0, "(hidden)"}}) {
    Common::CreateFloatUpText(Layer(), {}, "木材", count);
    Run(0.5f);
    EXPECT_EQ(Read("UILabelCount"), text);
    Run(1);
    EXPECT_FALSE(IsShown("UILabelName"));
  }
}

TEST_F(EffectsTest, BigTextsOfOneObjectDoNotOverlap) {
  Avatar &one = Standing(Worker, 0, 0), &other = Standing(Worker, 0, 300);
  std::vector<UIFloatUpText*> texts;
  for (Avatar* each : {&one, &one, &other, &one}) {
    texts.push_back(Common::CreateFloatUpTextBig(each, &each->Object(), {0, 200, 0}, {}, "金币", 12));
  }
  Common::CreateFloatUpText(Layer(), {-300, 0, 0}, "木材", 30);
  Common::ShowWordsTips(Hand::Find("UISpriteCollection"), "点这里，看看收集到的魂魄。", Anchor::TopRight, false);
  CommonNetwork::ShowPopTips("一人一矛，站在部落最前面的汉子。", "长矛手", 3, Layer(), {-500, 200, 0});
  Run(0.4f);
  Snap("texts");
  // A new text pushes older texts of the same avatar up by 40. The first text is pushed twice,
  // from 200 to 280, and the second once, to 240. The text at index 2 belongs to the other avatar,
  // so it neither moves nor pushes.
  for (const auto& [index, y] : {std::pair{0, 280}, {1, 240}, {2, 200}, {3, 200}}) {
    EXPECT_EQ(texts[index]->Object().Position.y, y);
  }
}

TEST_F(EffectsTest, ATipStaysOnTheScreen) {
  WorldManager::Instance->MainCamera->Object().Position.x = 300;
  const Vec2 edge = Screen::Units() * 0.5f;
  for (const float side : {-1.0f, 1.0f}) {
    CommonNetwork::ShowPopTips("粮食不够了，等一等再派战士吧", Layer(), Vec3{edge.x, edge.y, 0} * side);
    Frame();
    // The layer follows the camera, so in world coordinates the screen is centred on x = 300. One
    // extra unit on each side allows for rounding.
    const Rect tip = AreaOf("UISpriteBg"), screen{300 - edge.x - 1, -edge.y - 1, 2 * edge.x + 2, 2 * edge.y + 2};
    EXPECT_TRUE(screen.Contains({tip.x, tip.y}) && screen.Contains({tip.x + tip.width, tip.y + tip.height}));
  }
  CommonNetwork::ClosePopTips();
  EXPECT_FALSE(IsShown("UIPopTips"));
}

TEST_F(EffectsTest, AWordTipHasItsTailAtTheTarget) {
  for (const Anchor corner : {Anchor::TopLeft, Anchor::TopRight, Anchor::BottomLeft, Anchor::BottomRight}) {
    Common::ShowWordsTips(Layer(), "点这里", corner, false);
    Run(0.3f);
    const Rect words = AreaOf("UILabelWords");
    // The corner names where the tail is, and the tail points at the origin of the layer. A tail
    // at the top left therefore puts the words to the right and below, and one at the bottom right
    // puts them to the left and above.
    EXPECT_EQ(words.x > 0, corner == Anchor::TopLeft || corner == Anchor::BottomLeft);
    EXPECT_EQ(words.y > 60, corner == Anchor::BottomLeft || corner == Anchor::BottomRight);
    // The union equals the background exactly when the words lie completely inside it.
    EXPECT_EQ(Union(AreaOf("UISpriteBG"), words), AreaOf("UISpriteBG"));
  }
}

TEST_F(EffectsTest, EffectsOfAnAnimationAreSortedByTime) {
  // The later Attack entry comes first in the list, so the result "AB" needs sorting and not just
  // filtering.
  const auto* effects = Build(R"(<AnimationEffects
      AnimEffectList="Attack,1.5,Effect/Burst,B;Walk,0,Effect/Smoke,;Attack,0.2,Effect/Burst,A"/>)")
                            .Get<AnimationEffects>();
  std::string points;
  for (const auto* each : effects->FindEffectListByAnim("Attack")) points += each->BindPointName;
  EXPECT_EQ(points, "AB");
}

// --- colours ---

TEST_F(EffectsTest, AFlashPulsesAndRestoresTheColours) {
  Avatar& avatar = Standing(Spearman, 0, 0);
  const Renderer& body = *avatar.FindPointByName("Body")->Get<Renderer>();
  avatar.CurMeshColor()->StartFlash(MeshColor::BlendMode::Plus, {}, {1, 0, 0, 1}, 1, 2.5f);
  // One pulse takes a second, so the samples near 0.5, 1, 1.5 and 2 s alternate between full and
  // none. The flash ends at 2.5 s, at full strength, so the exact zero afterwards comes from
  // restoring the colour.
  for (const float added : {1, 0, 1, 0}) {
    Run(0.49f);
    EXPECT_NEAR(body.PlusColor.r, added, 0.15);
  }
  Run(0.6f);
  EXPECT_EQ(body.PlusColor.r, 0);
  EXPECT_EQ(body.MainColor, Color());
}

TEST_F(EffectsTest, TheNewestTintIsVisibleUntilItExpires) {
  constexpr Color Red{1, 0, 0, 1}, Blue{0, 0, 1, 1};
  Avatar& avatar = Standing(Spearman, 0, 0);
  const Renderer& body = *avatar.FindPointByName("Body")->Get<Renderer>();
  MeshColor& colors = *avatar.CurMeshColor();
  colors.SetExcludePoints({"Face"});
  // Red stays until it is reset, while blue fades in over 0.2 s and runs out before the check at
  // 1.5 s. Red must then reappear from below it.
  colors.ChangeColor(Red, 0, 0, true);
  colors.ChangeColor(Blue, 0.2f, 1, false);
  Run(0.5f);
  EXPECT_EQ(body.MainColor, Blue);
  Run(1);
  EXPECT_EQ(body.MainColor, Red);
  EXPECT_EQ(avatar.FindPointByName("Face")->Get<Renderer>()->MainColor, Color());
  colors.ResetColor();
  // A disabled MeshColor ignores new colours, so the body keeps the plain colour that ResetColor
  // gave it.
  colors.Enable = false;
  colors.SetColor(Red, false);
  Run(0.1f);
  EXPECT_EQ(body.MainColor, Color());
}

// --- bars ---

TEST_F(EffectsTest, WaveCellsFillOneAfterTheOther) {
  SceneObject& object = Build(R"(<UIHpBar>
    <Sprite Name="UiSpritesBolang0" On="false"/><Sprite Name="UiSpritesBolang1" On="false"/>
    <Sprite Name="UiSpritesBolang2" On="false"/><Sprite Name="UiSpritesBolang3" On="false"/></UIHpBar>)");
  // The digits after the fourth character of a sprite name are the wave frame, from 01 for empty
  // to 30 for full. A fill of 0.625 covers 2.5 of the 4 cells, hence 30, 30, 15 and 01.
  for (const auto& [fill, frames] : {std::pair{0.625f, "30301501"}, {1, "30303030"}, {0, "01010101"}}) {
    object.Get<UIHpBar>()->SetFillAmount(fill, 0);
    std::string shown;
    for (std::size_t i = 0; i < 4; ++i) shown += object.Child(i)->Get<Sprite>()->SpriteName().substr(4);
    EXPECT_EQ(shown, frames);
  }
}

TEST_F(EffectsTest, ANewMaximumRedrawsTheLinesOfABar) {
  Templates::Declare("UI/Line", "<Object/>");
  SceneObject& object = Build(R"(<UIHpBar PrefabScaleLine="UI/Line"><Sprite Name="UISpriteBG"/>
    <Sprite Name="UISpriteHP" SpriteName="Bar/ProcessGreen"/><Label Name="UILableNums"/></UIHpBar>)");
  UIHpBar& bar = *object.Get<UIHpBar>();
  const SceneObject& back = *object.Child("UISpriteBG");
  // The lines separate the units of the maximum, so a maximum of 10 needs 9 of them. With a
  // maximum of 4, the 204 wide bar is cut every 51 units and the middle line lies at 102. A
  // maximum of 100 draws none.
  bar.Create(204, 20, 10);
  EXPECT_EQ(back.ChildCount(), 9u);
  bar.SetLabelNums(3, 4);
  ASSERT_EQ(back.ChildCount(), 3u);
  EXPECT_NEAR(back.Child(1)->Position.x, 102, 1);
  bar.SetLabelNums(3, 100);
  EXPECT_EQ(back.ChildCount(), 0u);
}
