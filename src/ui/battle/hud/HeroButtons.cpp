#include "ui/battle/hud/HeroButtons.h"

#include "battle/BattleManager.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"

COMPONENT(UIHeroTouchCtl)
COMPONENT(UIHeroTouchCtlSlider)
COMPONENT(UIBattlePop)
COMPONENT(UIBtnAvatarRage)
COMPONENT(UIRagePlace)

void UIHeroTouchCtl::Created() { Listen(Touches::OnKey, &UIHeroTouchCtl::OnKey); }

// Ends the touch that a held arrow key simulates.
void UIHeroTouchCtl::Destroyed() { Touches::Forget(FingerOfKey()); }

// A held arrow key counts as a finger on this pad. Returns the number of that finger.
int UIHeroTouchCtl::FingerOfKey() const {
  constexpr int FirstFinger = 100;  // real fingers have lower numbers
  return FirstFinger + MyDirection;
}

// Lets the arrow key for this pad's direction act like a finger on the pad. A press is ignored while something else
// covers the pad.
void UIHeroTouchCtl::OnKey(KeyCode key, bool down) {
  if (key != (MyDirection == MoveDirection::Left ? KeyCode::Left : KeyCode::Right)) return;
  const Vec2 place = Camera::ToPixels(Object().WorldPosition());
  if (down && Touches::Pick(place) != &Object()) return;
  Touches::Handle(
      {.What = down ? InputEvent::Kind::Press : InputEvent::Kind::Release, .Finger = FingerOfKey(), .Position = place});
}

void UIHeroTouchCtl::Pressed(bool pressed) {
  OnHeroLRPress(pressed, MyDirection);
  OnTheHeroLRPress(pressed, MyDirection);
}

// Raises an event when the player pushes the slider to the left or to the right, and when it returns to the middle.
void UIHeroTouchCtlSlider::Step(float) {
  constexpr float Middle = 0.5f, LeftBelow = 0.4f;  // values of the slider, which go from 0 (left end) to 1 (right end)
  if (!UISliderCtrl) return;
  if (m_is_released) UISliderCtrl->SetValue(Middle);
  m_is_released = false;

  // To the left, the player has to move the slider a little farther than to the right.
  const float value = UISliderCtrl->Value();
  MoveDirection direction = MoveDirection::None;
  if (value < LeftBelow) direction = MoveDirection::Left;
  if (value > Middle) direction = MoveDirection::Right;
  if (direction == m_ctrl_state) return;
  m_ctrl_state = direction;
  OnHeroCtrlStateChanged(direction);
}

void UIBattlePop::Step(float seconds) {
  const BattleManager* battle = BattleManager::Instance.Get();
  const bool is_paused = battle && battle->CurBattleStage() == BattleStage::Pause;
  if (!is_paused) UIPopBase::Step(seconds);
}

void UIBtnAvatarRage::Create(Avatar& avatar, float duration) {
  MyAvatar = avatar;
  Duration = duration;
}

void UIBtnAvatarRage::Change(bool to_rage) {
  if (MyAvatar && MyAvatar->TryChangeRageState(to_rage)) WaitToFinish();
}

// When the hero has enough fury, shows a button that starts his rage. During the rage, shows a button that ends it.
void UIRagePlace::Follow(Avatar* hero) {
  constexpr float UntilUsed = 100000;  // seconds; longer than any battle
  StopListening();
  RemoveButton();
  if (!hero) return;
  Listen(hero->OnTheAvatarDeath, [this] { Follow(nullptr); });
  Listen(hero->OnAvatarChangeNu, [this](Avatar& avatar, bool is_full) {
    if (is_full && !m_button) ShowButton(PrefabRageOn, avatar, UntilUsed);
  });
  Listen(hero->OnAvatarChangeRageState, [this](Avatar& avatar, bool to_rage) {
    RemoveButton();
    if (to_rage) ShowButton(PrefabRageOff, avatar, avatar.MyData()->RageDuration);
  });
}

void UIRagePlace::ShowButton(const Template<UIBtnAvatarRage>& prefab, Avatar& hero, float seconds) {
  m_button = prefab.Create(&Object());
  if (m_button) m_button->Create(hero, seconds);
}

void UIRagePlace::RemoveButton() {
  if (m_button) m_button->Object().Destroy();
  m_button = nullptr;
}
