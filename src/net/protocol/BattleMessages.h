#pragma once

#include "model/tribe/TribeInst.h"
#include "platform/base/Event.h"

// Battles, the arena and the ranks won in them.
class BattleMessages {
 public:
  static void SubmitGetTribeInstCurRankByStar(TribeRankType rtype, int tribe_inst_id);

  static inline Event<int /*tribe_inst_id*/, int /*rank*/, TribeRankType> OnGetRankByTribeData;
};
