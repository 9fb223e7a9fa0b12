#pragma once

#include <deque>

#include "platform/scene/Component.h"

class MissionBase;

// The lessons of a task that the player has not won yet, and those of no task, which know themselves when it is time.
// While the fight runs they are given one after the other.
class BattleLessons : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  void Create(int task_id);
  void StepLessons();

 private:
  std::deque<Ref<MissionBase>> m_cur_mission_item_list;
  Ref<MissionBase> m_cur_mission;
};
