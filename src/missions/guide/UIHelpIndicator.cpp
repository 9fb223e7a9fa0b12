#include "missions/guide/UIHelpIndicator.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/UIManager.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "platform/draw/Screen.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"
#include "scene/GameBehaviour.h"
#include "scene/MeshColor.h"
#include "scene/effects/EffectManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"
#include "world/buildings/Makeup.h"

COMPONENT(UIHelpIndicator)

// --- showing the hand ---

namespace {

// In this many seconds, the camera covers about two thirds of its way to the target.
constexpr float GlideTime = 0.75f;

Rect ScreenInScene() {
  const Vec2 size = Screen::Pixels();
  const Vec3 low = Camera::FromPixels({}), high = Camera::FromPixels(size);
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// Converts a spot within an area, from 0 to 1 in both directions, to scene coordinates.
Vec3 SpotIn(const Rect& area, Vec2 spot) { return {area.x + area.width * spot.x, area.y + area.height * spot.y, 0}; }

// Moves an object to a place in scene coordinates.
void MoveTo(SceneObject& object, const Vec3& place) {
  const Vec2 local = object.Parent()->WorldPlacement().ToLocal({place.x, place.y});
  object.Position = {local.x, local.y, 0};
}

}  // namespace

UIHelpIndicator* Common::CurIndicator() {
  UIHelpIndicator* hand = UIManager::Find<UIHelpIndicator>();
  return hand && !hand->IsDying() ? hand : nullptr;
}

void Common::CloseUIPointer() {
  if (UIHelpIndicator* hand = CurIndicator()) hand->CloseUI();
}

// Points the guide hand at something in the world, such as a building, and lets the camera glide there.
void Common::ShowIndicator(SceneObject* target) {
  GameBehaviour* pointed = target ? target->Get<GameBehaviour>() : nullptr;
  if (!pointed) return;
  const bool is_excluded = target->Name().find("BuildingGodHall") != std::string::npos;
  if (is_excluded) return;
  UIHelpIndicator* hand = CurIndicator();
  if (hand && hand->MyTarget.Get() == pointed) return hand->SetBindCamera(GlideTime);
  CloseUIPointer();
  UIManager::Replace<UIHelpIndicator>(*pointed);
}

// Points the guide hand at a button. With view.Mask, nothing else can be tapped. Experienced players only see the hand
// if they have asked to be guided.
UIHelpIndicator* Common::ShowUIPointer(Button* button, const PointerView& view) {
  if (!button) return nullptr;
  UIHelpIndicator* hand = CurIndicator();
  const bool points_there = hand && hand->MyUITarget.Get() == button;
  const bool can_stay = points_there && hand->CoverMask == view.Mask;
  if (can_stay) return hand;
  CloseUIPointer();
  const TribeInst* tribe = AccountInfo::MyTribe();
  const bool knows_the_game = tribe && tribe->Grade > UIHelpIndicator::LastGuidedGrade;
  if (knows_the_game && !UIHelpIndicator::IsAskedFor) return nullptr;
  const char* hand_template = view.Mask ? "UIHelpIndicatorMask" : "UIHelpIndicator";
  return UIManager::Replace<UIHelpIndicator>({.Template = hand_template}, *button, view);
}

void Common::ShowUIPointerDelay(Button* button, float delay, const PointerView& view) {
  if (!button) return;
  Instance->After(delay, [view, target = Ref<Button>(button)] { ShowUIPointer(target.Get(), view); });
}

// --- opening and closing ---

void UIHelpIndicator::Created() {
  if (TweenPositionStart) TweenPositionStart->Stop();
  if (!m_tp_dragging) return;
  m_tp_dragging->Stop();
  Listen(m_tp_dragging->OnEnd, &UIHelpIndicator::OnTweenPositionFinish);
}

// Points the guide hand at an object in the world. The object flashes until the hand is removed.
void UIHelpIndicator::Create(GameBehaviour& target) {
  MyTarget = target;
  m_has_flown_in = true;  // the hand appears at the target, without flying there from the middle of the screen
  m_has_target = true;
  Listen(target.OnBehaviourOnClick, &UIHelpIndicator::FinishIndicator);
  SetBindCamera(GlideTime);  // moves the camera to the target
  if (MeshColor* color = target.CurMeshColor()) {
    constexpr Color Glow{0.2f, 0.2f, 0, 1};
    color->StartFlash(MeshColor::BlendMode::Plus, /*start_color=*/Color(), Glow, /*interval=*/1, /*duration=*/0);
  }
  Show(false);                        // until Step finds out that the target can be tapped
  PlayAnimation(/*tapped=*/nullptr);  // the hand taps again and again; null: nothing grows at its taps
}

// Points at a button until it is tapped.
void UIHelpIndicator::Create(Button& target, const PointerView& view) {
  MyUITarget = target;
  m_has_target = true;
  m_point_left = view.PointLeft;
  m_offset = {view.Offset.x, view.Offset.y};
  CoverMask = view.Mask;
  const bool is_screen_covered = static_cast<bool>(UIPanelThis);
  if (is_screen_covered) LiftOverCover(target.Object());
  m_tap_listener = target.Object().Add<TapListener>();
  Listen(m_tap_listener->OnTap, &UIHelpIndicator::CloseUI);
  Show(false);                        // until Step finds out that the target can be tapped
  PlayAnimation(/*tapped=*/nullptr);  // the hand taps again and again; null: nothing grows at its taps
}

// Draws the button, with its pictures and texts, above the cover that blocks taps on everything else.
void UIHelpIndicator::LiftOverCover(SceneObject& button) {
  constexpr int LiftedDepth = 100;
  m_lifts.emplace_back().Begin(button, LiftedDepth);
  const BoxCollider* collider = button.Get<BoxCollider>();
  if (!collider) return;
  const Rect area = button.WorldPlacement().Around(collider->Bounds());
  // The button's pictures and texts can also be siblings that lie on the button.
  bool is_after_button = false;
  for (SceneObject* each : button.Parent()->Children()) {
    const Vec3 place = each->WorldPosition();
    const bool belongs_to_button =
        is_after_button && area.Contains({place.x, place.y}) && !each->GetBelow<BoxCollider>();
    if (belongs_to_button) m_lifts.emplace_back().Begin(*each, LiftedDepth + 1);
    if (each == &button) is_after_button = true;
  }
}

void UIHelpIndicator::Start() {
  if (CoverMask && !m_is_released) m_hold.Begin();
}

// Lets the camera glide to the target and follow it. If the target is a decoration, the camera follows its building.
void UIHelpIndicator::SetBindCamera(float delay) {
  const Makeup* decoration = dynamic_cast<Makeup*>(MyTarget.Get());
  GameBehaviour* followed = decoration && decoration->Owner ? decoration->Owner.Get() : MyTarget.Get();
  if (!followed || !WorldManager::Instance || WorldManager::Instance->CurBindTarget() == followed) return;
  m_has_arrived = false;
  m_last_place.reset();
  WorldManager::Instance->SetBindingCamera(*followed, delay);
}

void UIHelpIndicator::FinishIndicator() {
  CloseUI();
  if (MyTarget) OnIndicatorDestroy(*MyTarget);
}

void UIHelpIndicator::CloseUI() {
  Release();
  Object().Destroy();
}

// Lets the player tap everything again, continues a paused battle, and ends the flashing of the target.
void UIHelpIndicator::Release() {
  if (m_is_released) return;
  m_is_released = true;
  StopBlockingTaps();  // also ends the pause
  if (m_tap_listener) m_tap_listener->Destroy();
  if (MeshColor* color = MyTarget ? MyTarget->CurMeshColor() : nullptr) {
    color->StopFlash();
    color->RevertShader();
  }
}

// Lets the player tap everything again. If the guide hand has paused a battle, the battle continues.
void UIHelpIndicator::StopBlockingTaps() {
  if (CoverMask) Common::IsPointerCovering = false;
  CoverMask = false;
  for (Lift& each : m_lifts) each.End();
  m_hold.End();
}

void UIHelpIndicator::OnClickCoverMask() { Warn("DontClickMask"); }

// --- how the hand follows its target ---

SceneObject* UIHelpIndicator::Target() const {
  if (MyUITarget) return &MyUITarget->Object();
  return MyTarget && MyTarget->CurBoxCollider() ? &MyTarget->CurBoxCollider()->Object() : nullptr;
}

// Moves the hand with its target. Hides the hand while the target cannot be tapped. Removes the hand when the target no
// longer exists.
void UIHelpIndicator::Step(float seconds) {
  constexpr float SearchPeriod = 0.15f;
  if (!m_has_target) return;
  const SceneObject* target = Target();
  if (!target) return CloseUI();
  const bool is_switched_off = MyUITarget && !(MyUITarget->IsEnabled() && MyUITarget->IsOn());
  if (target->IsShown() && !is_switched_off) {
    m_until_search -= seconds;
    if (m_until_search <= 0) {
      m_until_search = SearchPeriod;
      FindSpot();  // stores in m_spot where the target can be tapped, if anywhere
    }
  } else {
    // The target is hidden or disabled, so the player must be able to tap something else.
    StopBlockingTaps();
    m_spot.reset();
  }
  const bool can_be_tapped = m_spot.has_value();
  if (can_be_tapped) Follow();
  Show(can_be_tapped);
}

// The area of the target that the player can see: without parts that are outside the screen or cut off by a scrolling
// list.
Rect UIHelpIndicator::SeenPartOfTarget() const {
  const SceneObject& target = *Target();
  const BoxCollider* collider = target.Get<BoxCollider>();
  const Rect whole = target.WorldPlacement().Around(collider ? collider->Bounds() : Rect());
  Rect seen = Intersection(whole, ScreenInScene());
  for (const SceneObject* each = &target; each; each = each->Parent()) {
    const Panel* panel = each->Get<Panel>();
    if (panel && panel->IsClipping()) seen = Intersection(seen, each->WorldPlacement().Around(panel->View()));
  }
  return seen;
}

// Whether the player has scrolled the target out of sight. Returns false if he has switched between the village and the
// sea map instead.
bool UIHelpIndicator::IsScrolledAway() const {
  const SceneObject* target = m_game_state_when_seen == Common::Instance->CurGameState() ? Target() : nullptr;
  if (!target || !target->IsShown()) return false;
  const Rect seen = SeenPartOfTarget();
  return seen.width <= 0 || seen.height <= 0;
}

// Returns false until the target has slowed down. Until then, the guide hand stays hidden.
bool UIHelpIndicator::HasTargetComeToRest() {
  constexpr float Slow = 20;  // a target that moves less than this between two calls has arrived; in UI units
  const Vec2 place = Camera::ToPixels(Target()->WorldPosition()) * Screen::UnitsPerPixel();
  const std::optional<Vec2> last = std::exchange(m_last_place, place);
  m_has_arrived = m_has_arrived || (last && (place - *last).Length() < Slow);
  return m_has_arrived;
}

// Looks for a point of the target that nothing else covers. Stores it in m_spot, as a share of the visible part's width
// and height.
void UIHelpIndicator::FindSpot() {
  const Rect seen = SeenPartOfTarget();
  const std::optional<Vec2> last = m_spot;
  m_spot.reset();
  const bool is_visible = seen.width > 0 && seen.height > 0;
  if (!HasTargetComeToRest() || !is_visible) return;

  constexpr Vec2 Middle{0.5f, 0.5f}, LowerEdge{0.5f, 0.15f}, LeftEdge{0.15f, 0.4f}, RightEdge{0.85f, 0.4f};
  for (const Vec2 spot : {last.value_or(UsualSpot(seen)), Middle, LowerEdge, LeftEdge, RightEdge}) {
    const bool is_target_on_top = Touches::Pick(Camera::ToPixels(SpotIn(seen, spot))) == Target();
    if (!is_target_on_top) continue;
    m_spot = spot;
    return;
  }
}

// The preferred place of the hand in the target's visible part: (0, 0) is the lower left, (1, 1) the upper right.
Vec2 UIHelpIndicator::UsualSpot(const Rect& seen) const {
  constexpr float Aside = 0.25f, LeastDistanceToEdge = 0.25f;
  float aside = 0;
  if (MyUITarget) aside = m_point_left ? Aside : -Aside;  // so that the hand does not hide the button's picture
  const Placement ui_unit = Object().WorldPlacement();  // Right.x and Up.y: width and height of a UI unit in the scene
  return {std::clamp(0.5f + aside + m_offset.x * ui_unit.Right.x / seen.width, LeastDistanceToEdge,
                     1 - LeastDistanceToEdge),
          std::clamp(0.4f + m_offset.y * ui_unit.Up.y / seen.height, LeastDistanceToEdge, 0.5f)};
}

// Moves the hand to the target, to a point where the target can be tapped (m_spot). If there is a spotlight, which
// darkens the screen around the target, moves it, too.
void UIHelpIndicator::Follow() {
  m_game_state_when_seen = Common::Instance->CurGameState();
  const Rect seen = SeenPartOfTarget();
  MoveTo(Object(), SpotIn(seen, *m_spot));  // not a child of the target, because a list could cut it off
  // UISpriteBG covers the whole screen. As a child of the hand, it has to be moved back to the middle.
  if (UISpriteBG) UISpriteBG->Object().Position = Object().Position * -1;
  if (Spotlight) PlaceSpotlight(seen);
  TurnHand();
  if (!m_has_flown_in) FlyIn();
  m_has_flown_in = true;
}

// Moves and stretches the spotlight, a dark picture with a hole, so that the hole fits around the target.
void UIHelpIndicator::PlaceSpotlight(const Rect& target) {
  constexpr float Air = 56;                // how much wider and higher than the target the hole is, in UI units
  constexpr float HoleOfSpotlight = 0.6f;  // size of the hole, as a share of the picture's size
  constexpr Vec2 Middle{0.5f, 0.5f};
  const float ui_unit = Object().WorldPlacement().Up.y;  // length of a UI unit in the scene
  const Vec2 hole = Spotlight->NaturalSize() * HoleOfSpotlight;
  MoveTo(Spotlight->Object(), SpotIn(target, Middle));
  Spotlight->Object().Scale = {(target.width / ui_unit + Air) / hole.x, (target.height / ui_unit + Air) / hole.y, 1};
}

// Chooses on which side of its fingertip the hand is drawn, so that it does not reach beyond the edge of the screen.
void UIHelpIndicator::TurnHand() {
  constexpr float Slide = 32;  // room for the movement of the hand, in UI units
  if (!HandRoot || !UISpriteHand) return;
  const Vec2 room = Screen::Units() * 0.5f - UISpriteHand->NaturalSize() - Vec2{Slide, Slide};
  const Vec3 tip = Object().Position;
  const bool is_right_of_tip = m_point_left ? tip.x < room.x : tip.x < -room.x;
  HandRoot->Scale = {is_right_of_tip ? 1.0f : -1.0f, tip.y > -room.y ? 1.0f : -1.0f, 1};
}

// Lets the hand fly from the middle of the screen to its target.
void UIHelpIndicator::FlyIn() {
  if (!TweenPositionStart) return;
  TweenPositionStart->From = Object().Position * -1;
  TweenPositionStart->Restart();
}

// Shows or hides the hand and everything that belongs to it.
void UIHelpIndicator::Show(bool shown) {
  SetShown(HandRoot, shown);
  SetShown(Fingertip, shown && !(TweenPositionStart && TweenPositionStart->IsPlaying()));
  SetShown(UISpriteBG, shown && CoverMask);
  SetShown(Spotlight, shown && CoverMask);
  if (CoverMask) Common::IsPointerCovering = shown;
}

// --- the movement of the hand ---

// Lets the hand glide to the target and tap, again and again.
void UIHelpIndicator::PlayAnimation(SceneObject* tapped) {
  const bool is_first_tap = tapped && !m_tapped;
  if (is_first_tap) m_org_scale_of_tapped = tapped->Scale;  // PlayClick changes the scale
  m_tapped = tapped;
  if (tapped) tapped->Scale = m_org_scale_of_tapped;
  if (!ClickAfterTweenPosition) PlayClick();
  if (m_tp_dragging) {
    m_tp_dragging->Restart();  // calls OnTweenPositionFinish when the hand has reached the target
  } else {
    // The template has no movement for the hand (m_tp_dragging), so the hand stays at the target and only taps.
    m_cycle = After(Duration, &UIHelpIndicator::OnTweenPositionFinish);
  }
}

// Ends one movement of the hand, with a tap if ClickAfterTweenPosition is set, and starts the next movement.
void UIHelpIndicator::OnTweenPositionFinish() {
  OnAnimationFinish();
  if (!ClickAfterTweenPosition) return PlayAnimation(m_tapped.Get());
  PlayClick();
  m_cycle = After(Duration, [this] { PlayAnimation(m_tapped.Get()); });
}

// Lets the hand tap once, with an effect at its fingertip.
void UIHelpIndicator::PlayClick() {
  if (SpriteAnimation* tapping = GetBelow<SpriteAnimation>()) tapping->Restart();
  After(EffectDelay, [this] {
    if (m_tapped) TweenScale::Begin(*m_tapped, 0.3f, m_org_scale_of_tapped, m_org_scale_of_tapped * 1.2f);
    if (Fingertip && Fingertip->IsShown()) EffectManager::CreateEffect(PrefabEffectClick, Fingertip.Get());
  });
}
