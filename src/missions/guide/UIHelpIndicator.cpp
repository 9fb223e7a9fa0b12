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

// --- the one hand of the game ---

namespace {

constexpr float GlideTime = 0.75f;

Rect ScreenInScene() {
  const Vec2 size = Screen::Pixels();
  const Vec3 low = Camera::FromPixels({}), high = Camera::FromPixels(size);
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Vec3 SpotIn(const Rect& area, Vec2 spot) { return {area.x + area.width * spot.x, area.y + area.height * spot.y, 0}; }

}  // namespace

UIHelpIndicator* Common::CurIndicator() {
  UIHelpIndicator* hand = UIManager::Find<UIHelpIndicator>();
  return hand && !hand->IsDying() ? hand : nullptr;
}

void Common::CloseUIPointer() {
  if (UIHelpIndicator* hand = CurIndicator()) hand->CloseUI();
}

void Common::ShowIndicator(SceneObject* target) {
  GameBehaviour* pointed = target ? target->Get<GameBehaviour>() : nullptr;
  if (!pointed || target->Name().find("BuildingGodHall") != std::string::npos) return;
  UIHelpIndicator* hand = CurIndicator();
  if (hand && hand->MyTarget.Get() == pointed) return hand->SetBindCamera(GlideTime);
  CloseUIPointer();
  UIManager::Replace<UIHelpIndicator>(*pointed);
}

UIHelpIndicator* Common::ShowUIPointer(Button* button, bool point_left, const Vec3& offset, bool mask) {
  if (!button) return nullptr;
  UIHelpIndicator* hand = CurIndicator();
  if (hand && hand->MyUITarget.Get() == button && hand->CoverMask == mask) return hand;
  CloseUIPointer();
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (tribe && tribe->Grade > UIHelpIndicator::LastGuidedGrade && !UIHelpIndicator::IsAskedFor) return nullptr;
  return UIManager::Replace<UIHelpIndicator>({.Template = mask ? "UIHelpIndicatorMask" : "UIHelpIndicator"}, *button,
                                             point_left, offset, false, mask);
}

void Common::ShowUIPointerDelay(Button* button, bool point_left, float delay, bool mask) {
  ShowUIPointerDelay(button, point_left, delay, {}, mask);
}

void Common::ShowUIPointerDelay(Button* button, bool point_left, float delay, const Vec3& offset, bool mask) {
  if (!button) return;
  Instance->After(delay, [=, target = Ref<Button>(button)] { ShowUIPointer(target.Get(), point_left, offset, mask); });
}

// --- beginning and end ---

void UIHelpIndicator::Created() {
  if (TweenPositionStart) TweenPositionStart->Stop();
  if (!m_tp_dragging) return;
  m_tp_dragging->Stop();
  Listen(m_tp_dragging->OnEnd, &UIHelpIndicator::OnTweenPositionFinish);
}

void UIHelpIndicator::Create(GameBehaviour& target) {
  MyTarget = target;
  m_has_target = m_has_flown_in = true;
  Listen(target.OnBehaviourOnClick, &UIHelpIndicator::FinishIndicator);
  SetBindCamera(GlideTime);
  if (MeshColor* color = target.CurMeshColor()) {
    color->StartFlash(MeshColor::BlendMode::Plus, Color(), Color{0.2f, 0.2f, 0, 1}, 1, 0);
  }
  Show(false);
  PlayAnimation(nullptr);
}

void UIHelpIndicator::Create(Button& target, bool point_left, const Vec3& pos, bool permanent, bool mask) {
  MyUITarget = target;
  m_has_target = true;
  m_point_left = point_left;
  m_offset = {pos.x, pos.y};
  CoverMask = mask;
  if (UIPanelThis) LiftOverCover(target.Object());
  if (!permanent) {
    m_ear = target.Object().Add<TapEar>();
    Listen(m_ear->OnTap, &UIHelpIndicator::CloseUI);
  }
  Show(false);
  PlayAnimation(nullptr);
}

// With the pictures and texts that lie on it without being its children.
void UIHelpIndicator::LiftOverCover(SceneObject& button) {
  constexpr int LiftedDepth = 100;
  m_lifts.emplace_back().Begin(button, LiftedDepth);
  const BoxCollider* collider = button.Get<BoxCollider>();
  if (!collider) return;
  const Rect area = button.WorldPlacement().Around(collider->Bounds());
  bool lies_above = false;
  for (SceneObject* each : button.Parent()->Children()) {
    const Vec3 place = each->WorldPosition();
    if (lies_above && area.Contains({place.x, place.y}) && !each->GetBelow<BoxCollider>()) {
      m_lifts.emplace_back().Begin(*each, LiftedDepth + 1);
    }
    lies_above = lies_above || each == &button;
  }
}

void UIHelpIndicator::Start() {
  if (CoverMask && !m_has_destroy) m_hold.Begin();
}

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

void UIHelpIndicator::Release() {
  if (std::exchange(m_has_destroy, true)) return;
  StopCovering();
  if (m_ear) m_ear->Destroy();
  if (MeshColor* color = MyTarget ? MyTarget->CurMeshColor() : nullptr) {
    color->StopFlash();
    color->RevertShader();
  }
}

void UIHelpIndicator::StopCovering() {
  if (std::exchange(CoverMask, false)) Common::IsPointerCovering = false;
  for (Lift& each : m_lifts) each.End();
  m_hold.End();
}

void UIHelpIndicator::OnClickCoverMask() { Warn("DontClickMask"); }

// --- staying on the target ---

SceneObject* UIHelpIndicator::Target() const {
  if (MyUITarget) return &MyUITarget->Object();
  return MyTarget && MyTarget->CurBoxCollider() ? &MyTarget->CurBoxCollider()->Object() : nullptr;
}

void UIHelpIndicator::Step(float seconds) {
  constexpr float SearchPeriod = 0.15f;
  if (!m_has_target) return;
  const SceneObject* target = Target();
  if (!target) return CloseUI();
  if (!target->IsShown() || (MyUITarget && !(MyUITarget->IsEnabled() && MyUITarget->IsOn()))) {
    StopCovering();
    m_spot.reset();
  } else if ((m_until_search -= seconds) <= 0) {
    m_until_search = SearchPeriod;
    FindSpot();
  }
  if (m_spot) Follow();
  Show(m_spot.has_value());
}

Rect UIHelpIndicator::SeenPartOfTarget() const {
  const SceneObject& target = *Target();
  const BoxCollider* collider = target.Get<BoxCollider>();
  Rect seen = Shared(target.WorldPlacement().Around(collider ? collider->Bounds() : Rect()), ScreenInScene());
  for (const SceneObject* each = &target; each; each = each->Parent()) {
    const Panel* panel = each->Get<Panel>();
    if (panel && panel->IsClipping()) seen = Shared(seen, each->WorldPlacement().Around(panel->View()));
  }
  return seen;
}

// The home and the map do not slide into each other.
bool UIHelpIndicator::IsScrolledAway() const {
  const SceneObject* target = m_seen_at == Common::Instance->CurGameState() ? Target() : nullptr;
  if (!target || !target->IsShown()) return false;
  const Rect seen = SeenPartOfTarget();
  return seen.width <= 0 || seen.height <= 0;
}

// A finger that aims at what still slides by, with the strip, the sea map or its panel, lands on something else.
bool UIHelpIndicator::HasTargetArrived() {
  constexpr float Slow = 20;  // units between two searches
  const Vec2 place = Camera::ToPixels(Target()->WorldPosition()) * Screen::UnitsPerPixel();
  const std::optional<Vec2> last = std::exchange(m_last_place, place);
  m_has_arrived = m_has_arrived || (last && (place - *last).Length() < Slow);
  return m_has_arrived;
}

// A little to the side, so that the hand hides less, unless something lies over the target there.
void UIHelpIndicator::FindSpot() {
  constexpr float Rim = 0.25f;
  const Rect seen = SeenPartOfTarget();
  const std::optional<Vec2> last = std::exchange(m_spot, {});
  if (!HasTargetArrived() || seen.width <= 0 || seen.height <= 0) return;

  const Placement measure = Object().WorldPlacement();
  const float aside = !MyUITarget ? 0 : m_point_left ? Rim : -Rim;
  const Vec2 wanted{std::clamp(0.5f + aside + m_offset.x * measure.Right.x / seen.width, Rim, 1 - Rim),
                    std::clamp(0.4f + m_offset.y * measure.Up.y / seen.height, Rim, 0.5f)};
  for (const Vec2 spot : {last.value_or(wanted), {0.5f, 0.5f}, {0.5f, 0.15f}, {0.15f, 0.4f}, {0.85f, 0.4f}}) {
    if (Touches::Pick(Camera::ToPixels(SpotIn(seen, spot))) != Target()) continue;
    m_spot = spot;
    return;
  }
}

void UIHelpIndicator::Follow() {
  constexpr float Air = 56, HoleOfSpotlight = 0.6f;
  m_seen_at = Common::Instance->CurGameState();
  const Rect seen = SeenPartOfTarget();
  const auto put = [](SceneObject& object, const Vec3& place) {
    const Vec2 local = object.Parent()->WorldPlacement().Back({place.x, place.y});
    object.Position = {local.x, local.y, 0};
  };
  put(Object(), SpotIn(seen, *m_spot));
  if (UISpriteBG) UISpriteBG->Object().Position = Object().Position * -1;
  if (Spotlight) {
    const float unit = Object().WorldPlacement().Up.y;
    const Vec2 hole = Spotlight->NaturalSize() * HoleOfSpotlight;
    put(Spotlight->Object(), SpotIn(seen, {0.5f, 0.5f}));
    Spotlight->Object().Scale = {(seen.width / unit + Air) / hole.x, (seen.height / unit + Air) / hole.y, 1};
  }
  TurnHand();
  if (!std::exchange(m_has_flown_in, true)) FlyIn();
}

// The hand is drawn to the right of its fingertip and below it.
void UIHelpIndicator::TurnHand() {
  constexpr float Slide = 32;
  if (!HandRoot || !UISpriteHand) return;
  const Vec2 room = Screen::Units() * 0.5f - UISpriteHand->NaturalSize() - Vec2{Slide, Slide};
  const Vec3 tip = Object().Position;
  const bool is_at_right = m_point_left ? tip.x < room.x : tip.x < -room.x;
  HandRoot->Scale = {is_at_right ? 1.0f : -1.0f, tip.y > -room.y ? 1.0f : -1.0f, 1};
}

void UIHelpIndicator::FlyIn() {
  if (!TweenPositionStart) return;
  TweenPositionStart->From = Object().Position * -1;
  TweenPositionStart->Restart();
}

void UIHelpIndicator::Show(bool shown) {
  SetShown(HandRoot, shown);
  SetShown(Fingertip, shown && !(TweenPositionStart && TweenPositionStart->IsPlaying()));
  SetShown(UISpriteBG, shown && CoverMask);
  SetShown(Spotlight, shown && CoverMask);
  if (CoverMask) Common::IsPointerCovering = shown;
}

// --- sliding and tapping ---

void UIHelpIndicator::PlayAnimation(SceneObject* tapped) {
  if (tapped && !m_cur_button_obj) m_org_button_scale = tapped->Scale;
  m_cur_button_obj = tapped;
  if (tapped) tapped->Scale = m_org_button_scale;
  if (!ClickAfterTweenPosition) PlayClick();
  if (m_tp_dragging) {
    m_tp_dragging->Restart();
  } else {
    m_cycle = After(Duration, &UIHelpIndicator::OnTweenPositionFinish);
  }
}

void UIHelpIndicator::OnTweenPositionFinish() {
  OnAnimationFinish();
  if (!ClickAfterTweenPosition) return PlayAnimation(m_cur_button_obj.Get());
  PlayClick();
  m_cycle = After(Duration, [this] { PlayAnimation(m_cur_button_obj.Get()); });
}

void UIHelpIndicator::PlayClick() {
  if (SpriteAnimation* tapping = GetBelow<SpriteAnimation>()) tapping->Restart();
  After(EffectDelay, [this] {
    if (m_cur_button_obj) TweenScale::Begin(*m_cur_button_obj, 0.3f, m_org_button_scale, m_org_button_scale * 1.2f);
    if (Fingertip && Fingertip->IsShown()) EffectManager::CreateEffect(PrefabEffectClick, Fingertip.Get());
  });
}
