#pragma once

#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"
#include "tests/support/OnScene.h"
#include "tests/support/Stock.h"

// Base of tests that need a tribe, but no server. The player has a tribe of grade 10 with a chief. The scene is empty,
// and no request can be sent.
class LocalTribe : public OnScene {
 protected:
  LocalTribe() {
    Common::LoadTablesIfNeeded();
    tribe = TribeInfo::GenerateTribeInst(1, CommonManager::PlayerTribeProtoID, 10, "Test", 0,
                                         CommonManager::ChiefProtoID, true);
    AccountInfo::TribeInstID = tribe->ID;
  }

  // Returns the tribe's warrior of this kind, after setting its grade. Creates the warrior if the tribe has none.
  AvatarInst& Enlist(int proto_id, int grade = 1) {
    AvatarInst* avatar = tribe->FindAvatarInstByProtoID(proto_id);
    if (!avatar) avatar = AvatarInfo::GenerateAvatarInst(proto_id, tribe->ID, 1, "", true, false);
    avatar->Grade = grade;
    return *avatar;
  }
  void Give(int product_id, int count) { PutInStore(*tribe, product_id, count); }

  TribeInst* tribe = nullptr;
};
