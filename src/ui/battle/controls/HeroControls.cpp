#include "ui/battle/controls/HeroControls.h"

#include "battle/BattleManager.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"
#include "world/WorldManager.h"

COMPONENT(TouchScreen)
COMPONENT(HeroMovementControl)
COMPONENT(JoystickH)

namespace {

constexpr float Middle = 0.5f;  // value of a joystick that nobody pushes

// Returns the player's hero if he is on the field and the battle is no replay, else null.
Avatar* SteeredHero() {
  const BattleManager* battle = BattleManager::Instance.Get();
  return battle && battle->ShowHero && battle->IsNormalPlay() ? battle->AttackingHero() : nullptr;
}

}  // namespace

void TouchScreen::Created() {
  Listen(Touches::OnWorldPress, [this](SceneObject*, bool press) {
    if (!IsEnable) return;
    OnPressSkill(press, Touches::Position());
    OnPress(press);
  });
}

void TouchScreen::OnPress(bool press) {
  if (press) return;
  if (Avatar* hero = SteeredHero()) hero->CancelWalk(/*to_idle=*/false);
}

// Casts the selected skill. Unused, because nothing in the game selects a skill.
void TouchScreen::OnPressSkill(bool press, Vec2 pixels) {
  const bool is_aiming = press && SteeredHero() && BattleManager::Instance->CurSelectSkillID() > 0;
  if (!is_aiming) return;
  const float x = Camera::FromPixels(pixels).x;
  BattleManager::Instance->OnHeroPressSkillTarget({x, 0});
  ShowTargetMark(x);
}

void TouchScreen::OnPressMoveButton(bool press) {
  if (press) SetShown(m_cur_mark_obj, false);
}

// Marks the touched place on the ground. The mark disappears when the hero stops walking.
void TouchScreen::ShowTargetMark(float x) {
  if (!m_cur_mark_obj) m_cur_mark_obj = PrefabTargetMark.Create(WorldManager::Instance->AvatarRoot.Get());
  if (!m_cur_mark_obj || !SteeredHero()) return;
  m_cur_mark_obj->Position = {x, 40, 0};
  m_cur_mark_obj->Show(true);
  for (Tween* each : m_cur_mark_obj->AllBelow<Tween>()) each->Restart();
  ListenOnce(SteeredHero()->OnAvatarStopMove, [this] { SetShown(m_cur_mark_obj, false); });
}

void HeroMovementControl::Pressed(bool pressed) {
  if (Avatar* hero = IsButton ? SteeredHero() : nullptr) hero->PressMove(pressed, MoveDir);
}

void JoystickH::Start() {
  if (!LocalScrollBar) return;
  Listen(LocalScrollBar->OnChange, &JoystickH::OnValueChange);
  Listen(LocalScrollBar->OnPress, [this](bool pressed) {
    if (!pressed) LocalScrollBar->SetValue(Middle);
  });
}

void JoystickH::OnValueChange(float value) {
  if (!SteeredHero()) return;
  MoveDirection direction = MoveDirection::None;
  if (value > Middle) direction = MoveDirection::Right;
  if (value < Middle) direction = MoveDirection::Left;
  BattleManager::Instance->OnHeroCtrlStateChanged(direction);
}
