#pragma once

#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"

// Creates the player's tribe, with its buildings. By default it has no chief.
inline TribeInst& CreateOwnTribe(int grade, int chief_id = 0) {
  TribeInst& tribe = *TribeInfo::GenerateTribeInst(/*account_id=*/1, CommonManager::PlayerTribeProtoID, grade, "Bench",
                                                   /*parent_id=*/0, chief_id, /*permanent=*/true);
  AccountInfo::TribeInstID = tribe.ID;
  return tribe;
}
