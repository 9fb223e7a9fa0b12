#include "ui/common/cards/HoldInfo.h"

#include <algorithm>

#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/SmallTexts.h"
#include "platform/draw/Screen.h"
#include "platform/ui/touch/Touches.h"

// Shows a pop-up with a name and a description at the position of `parent`.
void UIManager::ShowCommonPopInfo(const std::string& name, const std::string& info, SceneObject& parent) {
  UICommonPopInfo* pop = Replace<UICommonPopInfo>(name, info);
  if (!pop) return;
  SceneObject& object = pop->Object();
  object.SetWorldPosition(parent.WorldPosition());
  const Rect area = Widget::BoundsOf(object);  // relative to the position of the pop-up
  const Vec2 edge = Screen::Units() * 0.5f;    // the upper right corner of the screen, whose middle is 0,0
  const float min_x = -edge.x - area.x, max_x = edge.x - area.x - area.width;
  Vec3& place = object.Position;
  place.x = std::min(std::max(place.x, min_x), max_x);
  const bool is_too_high = place.y + area.y + area.height > edge.y;
  if (is_too_high) place.y -= 2 * area.y + area.height;  // mirrors the pop-up, so that it is below `parent`
}

void UIManager::CloseCommonPopInfo() { Close<UICommonPopInfo>(); }

// Opens the pop-up after a short delay, and closes it when the finger moves away.
void HoldInfo::Press(Component& owner, std::string name, std::string info) {
  constexpr float Delay = 0.1f, Period = 0.05f;  // seconds until the pop-up opens, and between checks of the finger
  constexpr float MaxMovement = 8;               // in UI units; a finger that moves further is dragging

  LastReleasePress = false;  // Release sets it after a long press, which is no tap
  m_pressed_at = Engine::Time();
  const Vec2 start = Touches::Position();
  m_watch = owner.Every(Delay, Period, [this, &owner, start, name = std::move(name), info = std::move(info)] {
    const float movement = (Touches::Position() - start).Length() * Screen::UnitsPerPixel();
    if (movement > MaxMovement) return End();
    const bool is_open = m_pop_info != nullptr;
    if (is_open) return;
    // This code runs some time after the player has put his finger down. While by_player exists, new panels still count
    // as opened by the player.
    const Touches::ByPlayer by_player;
    UIManager::ShowCommonPopInfo(name, info, owner.Object());
    m_pop_info = UIManager::Find<UICommonPopInfo>();
  });
}

void HoldInfo::Release() {
  constexpr double LongPress = 0.2;
  LastReleasePress = m_pressed_at >= 0 && Engine::Time() - m_pressed_at >= LongPress;
  m_pressed_at = -1;
  End();
}

void HoldInfo::End() {
  m_watch.Cancel();
  const Ref<Component> pop_up = std::exchange(m_pop_info, {});
  if (pop_up) pop_up->Object().Destroy();
}
