#pragma once

#include <map>

#include "net/protocol/PendingRequest.h"
#include "platform/scene/Component.h"

class ActivityInst;
class PlayerInst;

// What the player does to the bosses of activities, until the server has heard of it: also after the end of the fight
// or of the connection. So whoever has fallen on the field falls on the map.
class BossStrikes : public Component {
 public:
  static inline Ref<BossStrikes> Instance;

  void Add(const ActivityInst& activity, float damage);
  void Fell(const ActivityInst& activity);  // whatever the server holds, he has nothing left
  float UntoldTo(const ActivityInst& activity) const;
  // Tells what has gathered. True while an answer is owed.
  bool Tell();

 private:
  struct Told {
    int Damage;
    PendingRequest Request;
  };
  struct Strikes {
    int TribeInstID;
    double Untold = 0;  // a fraction waits for the rest of its point
    bool HaveFelled = false;
    std::map<int, Told> UnderWay;  // by number
  };

  void Created() override;
  bool TellOf(ActivityInst& activity, PlayerInst& player, Strikes& strikes);
  void TakeBack(int activity_inst_id, int number);

  std::map<int, Strikes> m_strikes;  // by activity
  int m_last_number = 0;
};
