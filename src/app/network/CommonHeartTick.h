#pragma once

#include <optional>

#include "platform/scene/Component.h"

// Watches the connection to the game server. If replies take too long, reconnects during a battle; outside battles,
// returns to the login.
class CommonHeartTick : public Component {
 private:
  void Created() override;
  void Start() override { StartWatching(); }
  void Step(float seconds) override;

  void StartWatching();
  void SendHeartTick();
  void ForgetDelays();
  void OnSyncDateTimeData();

  bool m_is_watching = false;
  float m_since_check = 0;                   // seconds of game time since Step last checked how fast the server replies
  std::optional<double> m_unanswered_since;  // since when the client has been waiting for a reply, in real time
  double m_last_delay = 0;                   // seconds of real time that the last reply took
};
