#include "app/panels/UIGameBehavier.h"

#include "app/Common.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "platform/scene/Engine.h"
#include "platform/ui/touch/Touches.h"
#include "platform/ui/widgets/Look.h"

COMPONENT(UIGameBehavier)

// Registers the panel, so that taps outside and the Back key can close it, and finds its opening animations.
void UIGameBehavier::Created() {
  constexpr int OpeningTweens = 0;  // the group of the tweens that run when the panel opens
  m_created_in = Engine::FrameNumber();
  Object().GetOrAdd<Panel>();
  Object().GetOrAdd<BoxCollider>();                   // so that taps on the panel do not reach the world behind it
  UIManager::AddUI(*this);                            // so that taps on the scene and ClearUIs can close it
  Opened::Add(*this, [this] { OnClickBtnClose(); });  // for the Back key and taps on the mask
  if (UIBtnClose) ReplaceListeners(UIBtnClose->OnClick, [this] { OnClickBtnClose(); });

  for (Tween* each : Object().AllBelow<Tween>()) {
    if (each->IsOn() && each->Group == OpeningTweens && each->Object().IsShown()) m_opening_tweens.push_back(each);
  }
  if (m_opening_tweens.empty()) m_opening_tweens.push_back(Look::GrowIn(Object()));
}

void UIGameBehavier::Start() {
  m_was_visible = true;
  Refresh();
  OnUIBehavierOpened(*this);
}

void UIGameBehavier::Destroyed() {
  CloseMask();
  // If a click has already started a sound of its own, the panel closes silently.
  if (m_was_visible && !Touches::WasClickHeard()) Common::PlaySound(AudioOnDestroy);
}

// --- hiding and showing ---

// Hides the panel, or shows it again. Raises the same events as closing and opening it.
void UIGameBehavier::SetUIVisible(bool visible) {
  if (visible == m_is_opened) return;
  m_is_opened = visible;
  if (visible) {
    OnUIBehavierOpened(*this);
  } else {
    OnUIBehavierClosed(*this);
  }
  Object().Show(visible);
  if (m_has_mask && visible) ShowMask(m_is_mask_transparent);
  if (m_has_mask && !visible) Common::CloseMask(Object());
}

void UIGameBehavier::Refresh() {
  if (m_is_opened) return;
  SetUIVisible(true);
  Common::PlaySound(AudioOnCreate);
  PlayOpenTweens();
}

// Starts the opening animations when a hidden panel is shown again.
void UIGameBehavier::PlayOpenTweens() {
  constexpr float SlideDelay = 0.2f;
  for (const Ref<Tween>& each : m_opening_tweens) {
    if (!each) continue;
    if (!m_is_animated) {  // CloseUIForce has switched the animations off
      each->Stop();
      continue;
    }
    each->Reset();
    // OnTweenStartFinished is called only once for each panel: at the end of the first animation in the list, even if
    // others take longer.
    if (!m_listens_to_opening) {
      m_listens_to_opening = true;
      ListenOnce(each->OnEnd, [this] { OnTweenStartFinished(); });
    }
    const bool is_movement = dynamic_cast<TweenPosition*>(each.Get()) != nullptr;
    if (is_movement) {
      After(SlideDelay, [each] {
        if (each) each->Restart();
      });
    } else {
      each->Restart();
    }
  }
}

// --- masks ---

void UIGameBehavier::ShowMask(bool transparent) {
  m_has_mask = true;
  m_is_mask_transparent = transparent;
  Common::ShowMask(Object(), transparent);
}

void UIGameBehavier::CloseMask() {
  if (m_has_mask) Common::CloseMask(Object());
}

// --- closing ---

void UIGameBehavier::OnDragControlClick(SceneObject* clicked) {
  if (Object().IsShownSelf() && (!m_owner || clicked != &m_owner->Object())) CloseUI();
}

void UIGameBehavier::CloseUI() {
  const Ref<UIGameBehavier> parent = std::exchange(ParentUIObj, {});
  if (parent) parent->CloseUI();
  DestroyUI();
  if (!m_is_opened) return;
  m_is_opened = false;
  OnUIBehavierClosed(*this);
}

void UIGameBehavier::CloseUIForce() {
  m_is_animated = false;
  CloseUI();
}

Rect UIGameBehavier::BuildDefaultLook(std::string_view name, const DefaultParts& parts) {
  return Look::MakeFramedPanel(*this, name, parts);
}
