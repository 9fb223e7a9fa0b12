#pragma once

#include <string>

#include "app/SceneChange.h"
#include "model/base/Held.h"
#include "model/tasks/CombatInst.h"

// The ticket to a battle: who fights whom, and for what.
class BattleInfo : public SceneChange {
 public:
  static BattleInfo& Instance();

  void Initial();
  // With need_update_datas the tribe of the combat is fetched on the way.
  void LoadScene(const std::string& name, bool need_update_datas);

  int TribeInstID = 0;  // attacks
  int TargetTribeInstID = 0;
  int FinishStars = 0;
  Held<CombatInst> CurCombatInst;
  CombatType CurCombatType;
  int TargetID = 0;  // the task, box, island, share or activity that is fought for
  bool IsReplay = false;
};
