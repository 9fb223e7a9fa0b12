#include "missions/guide/Hints.h"

#include "app/Common.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "missions/guide/UIHelpIndicator.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "world/DragController.h"

COMPONENT(UIHelpTips)
COMPONENT(UIDragIndicator)
COMPONENT(UIMask)

// --- UIHelpTips: a line of text ---

UIHelpTips* Common::ShowUIHelpTips(const std::string& tips, float duration) {
  return UIManager::Replace<UIHelpTips>(tips, duration);
}

void UIHelpTips::Create(const std::string& tips, float duration) {
  Common::IsStoryTipShown = true;
  SetText(UILabelTips, tips);
  if (duration > 0) After(duration, &UIHelpTips::CloseUI);
}

void UIHelpTips::CloseUI() {
  if (!TweenScaleBG) return Object().Destroy();
  ReplaceListeners(TweenScaleBG->OnEnd, [this] { Object().Destroy(); });
  TweenScaleBG->PlayReverse();
}

// Hides the line of text while a panel is open, because many panels have their title in the same place.
void UIHelpTips::Step(float) { SetShown(TweenScaleBG, !Opened::IsAnythingShown()); }

void UIHelpTips::Destroyed() {
  const UIHelpTips* latest = UIManager::Find<UIHelpTips>();
  if (!latest || latest == this) Common::IsStoryTipShown = false;
}

// --- an arrow that shows the player in which direction to walk ---

SceneObject* Common::ShowPointerMove(SceneObject* parent, bool is_back) {
  return CreateFrom(Templates::Find(is_back ? "UI/UIPointerMoveBack" : "UI/UIPointerMove"), parent);
}

// --- UIDragIndicator: a hand that shows how to drag ---

SceneObject* Common::ShowDragIndicator(SceneObject* parent, const Vec3& from_pos, const Vec3& target_pos) {
  if (!parent) return nullptr;
  UIDragIndicator* hint = UIManager::Replace<UIDragIndicator>({.Parent = parent}, *parent, from_pos, target_pos);
  return hint ? &hint->Object() : nullptr;
}

void Common::ClearDragIndicator() { UIManager::Close<UIDragIndicator>(); }

// Shows a hand that taps and slides, again and again, until the player taps the world or drags the camera.
void UIDragIndicator::Created() {
  Listen(DragController::OnDragControlClick, &UIDragIndicator::CloseUI);
  Listen(DragController::OnDragControlDrag, &UIDragIndicator::CloseUI);
  if (!TweenPositionIndicator) return;
  TweenPositionIndicator->Stop();  // the hand begins to slide after its first tap
  Listen(TweenPositionIndicator->OnEnd, [this] {
    TweenPositionIndicator->Reset();
    PlayClick();  // shows the hand tapping, and then lets it slide again
  });
}

void UIDragIndicator::Create(SceneObject& parent, const Vec3& from_pos, const Vec3& target_pos) {
  m_parent = parent;
  if (!TweenPositionIndicator) return;
  TweenPositionIndicator->From = from_pos;
  TweenPositionIndicator->To = target_pos;
  TweenPositionIndicator->Reset();
}

void UIDragIndicator::PlayClick() {
  if (SpriteAnimation* tapping = GetBelow<SpriteAnimation>()) tapping->Restart();
  After(EffectDelay, &UIDragIndicator::PlayEffectClick);
}

// Shows a visual effect where the hand taps. When the effect ends, the hand slides again.
void UIDragIndicator::PlayEffectClick() {
  if (!TweenPositionIndicator) return;
  const Vec3 place = TweenPositionIndicator->Object().Position;
  EffectBase* effect = EffectManager::CreateEffect(PrefabEffectClick, m_parent.Get(), place, true);
  if (!effect) return Slide();
  ListenOnce(effect->OnEffectInstDestroy, &UIDragIndicator::Slide);
}

void UIDragIndicator::Slide() { TweenPositionIndicator->Restart(); }

// --- UIMask: covers the screen except one button ---

void UIMask::Create(const std::string& function_name, bool auto_pilot) {
  m_auto_pilot = auto_pilot;
  if (!function_name.empty()) After(0.3f, [this, function_name] { FocusOnButton(function_name, PrefabIndicator); });
}

namespace {

// Finds the first visible button whose name contains `name`. Returns null if there is none.
Button* FindShownButton(std::string_view name) {
  const SceneObject* layer = Common::Instance->UILayer();
  if (!layer) return nullptr;
  for (Button* each : layer->AllBelow<Button>()) {
    const bool has_name = each->Object().Name().find(name) != std::string::npos;
    if (has_name && each->Object().IsShown()) return each;
  }
  return nullptr;
}

}  // namespace

// Draws the button above the mask, so that only this button can be tapped, and shows a hand that taps it.
void UIMask::FocusOnButton(const std::string& name, const Template<UIHelpIndicator>& hand) {
  constexpr int DepthAboveMask = 26;
  constexpr float TurnsOfHand[] = {0, 180, 90, -45};  // degrees, for each Dirction
  Button* found = FindShownButton(name);
  if (!found) return;
  ResetButton();
  m_focused = found;
  SceneObject& button = found->Object();
  m_org_scale = button.Scale;  // PlayAnimation enlarges the button; ResetButton restores its size
  m_lift.Begin(button, DepthAboveMask);

  if (UIHelpIndicator* pointer = hand.Create(&Object())) {
    pointer->Object().SetWorldPosition(button.WorldPosition());
    pointer->Object().Rotation = TurnsOfHand[IndicatorDirection];
    pointer->PlayAnimation(&button);
  }
  // The developers' setting AutoPilot can tap the button, but not drag it.
  const bool taps_by_itself = m_auto_pilot && !IsDragMask;
  if (!taps_by_itself) return;
  After(1, [this] {
    if (m_focused) m_focused->Click();
  });
}

// Puts the button back to its old depth and size.
void UIMask::ResetButton() {
  m_lift.End();
  const Ref<Button> button = std::exchange(m_focused, {});
  if (!button) return;
  if (TweenScale* swelling = button->Get<TweenScale>()) swelling->Stop();
  button->Object().Scale = m_org_scale;
}
