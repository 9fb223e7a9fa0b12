#pragma once

#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"
#include "tests/support/OnScene.h"
#include "tests/support/Stock.h"

// The player has a tribe of grade 10 with a chief, but no home and no server: no request can go out.
class LocalTribe : public OnScene {
 protected:
  LocalTribe() {
    Common::InitialLocalData();
    tribe = TribeInfo::GenerateTribeInst(1, CommonManager::PlayerTribeProtoID, 10, "Test", 0,
                                         CommonManager::ChiefProtoID, true);
    AccountInfo::TribeInstID = tribe->ID;
  }

  AvatarInst& Enlist(int proto_id, int grade = 1) {
    AvatarInst* avatar = tribe->FindAvatarInstByProtoID(proto_id);
    if (!avatar) avatar = AvatarInfo::GenerateAvatarInst(proto_id, tribe->ID, 1, "", true, false);
    avatar->Grade = grade;
    return *avatar;
  }
  void Give(int product_id, int count) { PutInStore(*tribe, product_id, count); }

  TribeInst* tribe = nullptr;
};
