/*
 * Counts a label up from the old points to the new ones. Create sets the start and the speed, then
 * each Step advances the number by the time that has passed.
 */
#include "ui/avatars/UIPopAvatarBattlePoint.h"

#include <algorithm>

#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"

COMPONENT(UIPopAvatarBattlePoint)

void UIManager::ShowPopBattlePoint(int target_point, int last_point) {
  Replace<UIPopAvatarBattlePoint>(target_point, last_point);
}

void UIPopAvatarBattlePoint::Create(int target_point, int last_point) {
  constexpr double Slowest = 5;  // points per second
  m_target_point = target_point;
  // Starts at the target if the points have dropped, so the number never counts down.
  m_last_point = std::min(last_point, target_point);
  // With a Duration of 4, a gain of 100 runs at 50 points per second, while a gain of 4 runs at 5
  // instead of 2.
  m_delta_point = std::max((target_point - m_last_point) / (Duration / 2), Slowest);
  SetText(UILabelPoint, ToInt(m_last_point));
}

void UIPopAvatarBattlePoint::Step(float seconds) {
  UIPopBase::Step(seconds);
  m_last_point = std::min<double>(m_last_point + seconds * m_delta_point, m_target_point);
  SetText(UILabelPoint, ToInt(m_last_point));
}
