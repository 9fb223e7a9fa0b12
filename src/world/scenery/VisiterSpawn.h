#pragma once

#include <vector>

#include "platform/scene/Component.h"

class Avatar;

// Lets visitors appear at the left end of the village, one after the other. Each is of a random kind from a list. No
// scene contains this component at present.
class VisiterSpawn : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Start() override;
  void Tick();
  void ForgetOneWhoWaitedLong();
  void CreateVisitor();

  int MaxWaitingCount = 3, MaxWaitingSeconds = 30;
  std::vector<int> m_valid_role_id_list;
  std::vector<PooledRef<Avatar>> m_cur_role_list;

  FIELDS(VisiterSpawn, MaxWaitingCount, MaxWaitingSeconds, m_valid_role_id_list)
};
