#pragma once

#include <deque>

#include "platform/scene/Component.h"

class MissionBase;

// The lessons that a player gets during one battle, one after the other.
class BattleLessons : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  void Create(int task_id);
  void StepLessons();

 private:
  std::deque<Ref<MissionBase>> m_cur_mission_item_list;  // the lessons in their order; each is a mission
  Ref<MissionBase> m_cur_mission;
};
