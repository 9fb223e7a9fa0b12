#pragma once

#include <map>
#include <vector>

#include "model/base/RecordPtr.h"
#include "platform/base/Event.h"
#include "platform/scene/Ref.h"

class ActionInst;
class Avatar;
class BattleManager;
class Building;
class GameBehaviour;
struct ActionType;

// Replays a stored battle. In a replay, units and buildings do nothing by themselves: this class lets them appear,
// walk, attack and die as the log of the battle says.
class BattleReplay : public Listener {
 public:
  void Begin(BattleManager& battle, std::vector<RecordPtr<ActionInst>> log);
  // Continues the replay up to this second of the battle.
  void PlayUntil(float time);

 private:
  void Repeat(const ActionInst& action);
  static void RepeatWith(Building& building, ActionType type);
  void RepeatWith(Avatar& unit, const ActionInst& action);
  void CreateUnit(const ActionInst& action);
  Avatar* ActorOf(const ActionInst& action);
  GameBehaviour* TargetOf(const ActionInst& action, const Avatar& actor) const;

  const BattleManager* m_battle = nullptr;
  std::vector<RecordPtr<ActionInst>> m_log;  // remaining actions; the next one is at the end
  // Units of the replay, by the GameBehaviorID that they had in the recorded battle.
  std::map<int, PooledRef<Avatar>> m_units_by_old_id;
  // Units of the replay whose GameBehaviorID in the recorded battle is not known yet. ActorOf finds it out when they
  // first act.
  std::vector<PooledRef<Avatar>> m_units_without_old_id;
};
