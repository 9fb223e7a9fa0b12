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

// Nobody is left to hear that the key is let go.
void UIHeroTouchCtl::Destroyed() { Touches::Forget(FingerOfKey()); }

int UIHeroTouchCtl::FingerOfKey() const {
  constexpr int FirstFinger = 100;  // more than a player has
  return FirstFinger + MyDirection;
}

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

void UIHeroTouchCtlSlider::Step(float) {
  constexpr float Middle = 0.5f, LeftBelow = 0.4f;
  if (!UISliderCtrl) return;
  if (std::exchange(m_is_let_go, false)) UISliderCtrl->SetValue(Middle);
  const float value = UISliderCtrl->Value();
  const MoveDirection state = value < LeftBelow ? MoveDirection::Left
                              : value > Middle  ? MoveDirection::Right
                                                : MoveDirection::None;
  if (std::exchange(m_ctrl_state, state) != state) OnHeroCtrlStateChanged(state);
}

void UIBattlePop::Step(float seconds) {
  const BattleManager* battle = BattleManager::Instance.Get();
  if (!battle || battle->CurBattleStage() != BattleStage::Pause) UIPopBase::Step(seconds);
}

void UIBtnAvatarRage::Create(Avatar& avatar, float duration) {
  MyAvatar = avatar;
  Duration = duration;
}

void UIBtnAvatarRage::Change(bool to_rage) {
  if (MyAvatar && MyAvatar->TryChangeRageState(to_rage)) WaitToFinish();
}

void UIRagePlace::Follow(Avatar* hero) {
  constexpr float UntilUsed = 100000;
  StopListening();
  Show(nullptr, nullptr, 0);
  if (!hero) return;
  Listen(hero->OnTheAvatarDeath, [this] { Follow(nullptr); });
  Listen(hero->OnAvatarChangeNu, [this](Avatar& avatar, bool full) {
    if (full && !m_button) Show(&PrefabRageOn, &avatar, UntilUsed);
  });
  Listen(hero->OnAvatarChangeRageState, [this](Avatar& avatar, bool to_rage) {
    Show(to_rage ? &PrefabRageOff : nullptr, &avatar, avatar.MyData()->RageDuration);
  });
}

void UIRagePlace::Show(const Template<UIBtnAvatarRage>* prefab, Avatar* hero, float duration) {
  if (m_button) m_button->Object().Destroy();
  m_button = prefab ? prefab->Create(&Object()) : nullptr;
  if (m_button) m_button->Create(*hero, duration);
}
