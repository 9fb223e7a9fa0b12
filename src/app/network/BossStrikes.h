#pragma once

#include <map>

#include "net/protocol/PendingRequest.h"
#include "platform/scene/Component.h"

class ActivityInst;
class PlayerInst;

// Collects the damage that the player does to the bosses of activities, and reports it to the server. Repeats lost
// reports.
class BossStrikes : public Component {
 public:
  static inline Ref<BossStrikes> Instance;

  void Add(const ActivityInst& activity, float damage);
  // Call this when the player has defeated the boss. The last report then removes all hit points that the boss still
  // has on the server.
  void AddDefeat(const ActivityInst& activity);
  float UnreportedDamage(const ActivityInst& activity) const;
  bool Report();  // sends the collected damage, and returns whether the client now waits for an answer

 private:
  struct SentReport {
    int Damage;
    PendingRequest Request;
  };
  struct Strikes {
    int TribeInstID;
    double Unreported = 0;  // damage; only whole points are reported, and the fraction stays here
    bool IsDefeated = false;
    std::map<int, SentReport> Pending;  // the sent reports, by their number; ReportOn removes those that were answered
  };

  void Created() override;
  bool ReportOn(ActivityInst& activity, PlayerInst& player, Strikes& strikes);
  void SendReport(ActivityInst& activity, Strikes& strikes, int damage);
  void OnReportLost(int activity_inst_id, int number);

  std::map<int, Strikes> m_strikes;  // by the id of the activity
  int m_last_number = 0;
};
