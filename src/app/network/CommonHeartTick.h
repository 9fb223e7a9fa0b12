#pragma once

#include <optional>

#include "platform/scene/Component.h"

// Keeps the connection to the game server under watch while the player is at home or in battle: asks for the time at a
// steady pace, says on the screen when the answer is late, and gives up when it stays away: in a battle the connection,
// so that the fight can go on, and else the game.
class CommonHeartTick : public Component {
 private:
  void Created() override;
  void Start() override { SendHeartTick(true); }
  void Step(float seconds) override;

  void SendHeartTick(bool initial);
  void MeasureAfresh();
  void OnSyncDateTimeData();

  bool m_start_tick = false;
  float m_tick_time = 0;  // since the last check, in game time
  // In real time: since when the server owes an answer, and how long it took over the last one.
  std::optional<double> m_unanswered_since;
  double m_last_delay = 0;
};
