#pragma once

#include <map>
#include <vector>

#include "model/base/RecordPtr.h"
#include "platform/base/Event.h"
#include "platform/scene/Ref.h"

class ActionInst;
class Avatar;
class BattleManager;
class GameBehaviour;

// Plays the log of a stored battle: in a replay units and buildings do nothing by themselves, but come, walk, strike
// and fall as it says.
class BattleReplay : public Listener {
 public:
  void Begin(BattleManager& battle, std::vector<RecordPtr<ActionInst>> log);
  void PlayUntil(float time);  // by the clock of the battle

 private:
  void Repeat(const ActionInst& action);
  void Send(const ActionInst& action);
  Avatar* ActorOf(const ActionInst& action);
  GameBehaviour* TargetOf(const ActionInst& action, const Avatar& actor) const;

  const BattleManager* m_battle = nullptr;
  std::vector<RecordPtr<ActionInst>> m_log;    // what is still to come, the last first
  std::map<int, PooledRef<Avatar>> m_units;    // by the ids that they had then
  std::vector<PooledRef<Avatar>> m_strangers;  // which the log has not named yet: heroes, guards, and who is summoned
};
