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

// Hides the line while a panel is open, because the panel's title is in the same place.
void UIHelpTips::Step(float) { SetShown(TweenScaleBG, !Opened::IsAnythingShown()); }

void UIHelpTips::Destroyed() {
  const UIHelpTips* latest = UIManager::Find<UIHelpTips>();
  if (!latest || latest == this) Common::IsStoryTipShown = false;
}

// --- UIDragIndicator: a hand that shows how to drag ---

SceneObject* Common::ShowPointerMove(SceneObject* parent, bool is_back) {
  return CreateFrom(Templates::Find(is_back ? "UI/UIPointerMoveBack" : "UI/UIPointerMove"), parent);
}

SceneObject* Common::ShowDragIndicator(SceneObject* parent, const Vec3& from_pos, const Vec3& target_pos) {
  if (!parent) return nullptr;
  UIDragIndicator* hint = UIManager::Replace<UIDragIndicator>({.Parent = parent}, *parent, from_pos, target_pos);
  return hint ? &hint->Object() : nullptr;
}

void Common::ClearDragIndicator() { UIManager::Close<UIDragIndicator>(); }

// Closes the hand when the player touches the world. Until then the hand repeats its movement: after each slide it taps
// and slides again.
void UIDragIndicator::Created() {
  Listen(DragController::OnDragControlClick, &UIDragIndicator::CloseUI);
  Listen(DragController::OnDragControlDrag, &UIDragIndicator::CloseUI);
  if (!TweenPositionIndicator) return;
  TweenPositionIndicator->Stop();
  Listen(TweenPositionIndicator->OnEnd, [this] {
    TweenPositionIndicator->Reset();
    PlayClick();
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

// Shows the effect of a tap. When the effect is over, the hand slides again.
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

// Draws the button above the mask, so that only this button can be tapped, and shows a hand that taps it.
void UIMask::FocusOnButton(const std::string& name, const Template<UIHelpIndicator>& hand) {
  constexpr int FocusDepth = 26;
  constexpr float TurnsOfHand[] = {0, 180, 90, -45};  // degrees, for each Dirction
  const SceneObject* layer = Common::Instance->UILayer();
  const std::vector<Button*> buttons = layer ? layer->AllBelow<Button>() : std::vector<Button*>();
  const auto found = std::ranges::find_if(buttons, [&name](const Button* each) {
    return each->Object().IsShown() && each->Object().Name().find(name) != std::string::npos;
  });
  if (found == buttons.end()) return;
  ResetButton();
  m_old_btn = *found;
  SceneObject& button = m_old_btn->Object();
  m_org_scale = button.Scale;
  m_lift.Begin(button, FocusDepth);

  if (UIHelpIndicator* pointer = hand.Create(&Object())) {
    pointer->Object().SetWorldPosition(button.WorldPosition());
    pointer->Object().Rotation = TurnsOfHand[IndicatorDirection];
    pointer->PlayAnimation(&button);
  }
  if (!m_auto_pilot || IsDragMask) return;
  After(1, [this] {
    if (m_old_btn) m_old_btn->Click();
  });
}

// Puts the button back to its old depth and size.
void UIMask::ResetButton() {
  m_lift.End();
  const Ref<Button> button = std::exchange(m_old_btn, {});
  if (!button) return;
  if (TweenScale* swelling = button->Get<TweenScale>()) swelling->Stop();
  button->Object().Scale = m_org_scale;
}
