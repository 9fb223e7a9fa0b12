#pragma once

#include <string>

#include "app/scenes/SceneChange.h"
#include "model/base/Held.h"
#include "model/tasks/CombatInst.h"
#include "platform/base/Event.h"

// The ticket to a battle: who fights whom, and for what. There is one, and it is blank outside of battles.
class BattleInfo : public SceneChange, public Listener {
 public:
  static BattleInfo& Instance();

  void Initial();  // makes it blank
  // With need_update_datas, the tribe of the player is fetched on the way, as the battle has changed it.
  void LoadScene(const std::string& name, bool need_update_datas);

  int TribeInstID = 0;  // attacks
  int TargetTribeInstID = 0;
  int FinishStars = 0;
  Held<CombatInst> CurCombatInst;
  CombatType CurCombatType;
  int TargetID = 0;  // the task, box, island, share or activity that is fought for
  bool IsReplay = false;

 private:
  BattleInfo();
};
