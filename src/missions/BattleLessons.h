#pragma once

#include <deque>

#include "platform/scene/Component.h"

class MissionBase;

// The lessons of one battle: those about its task, if the player has not won it yet, and those about no certain task,
// which look themselves whether the player still needs them. During the fight they are given one after the other.
class BattleLessons : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  void Create(int task_id);
  void StepLessons();

 private:
  std::deque<Ref<MissionBase>> m_cur_mission_item_list;  // the next lesson first
  Ref<MissionBase> m_cur_mission;
};
