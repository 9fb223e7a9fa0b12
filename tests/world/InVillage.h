#pragma once

#include <string>

#include "model/tribe/TribeInfo.h"
#include "net/protocol/CanSend.h"
#include "tests/support/AtHome.h"
#include "tests/support/Village.h"
#include "world/HomeManager.h"

// Tests in the village of a tribe that is logged in to a sandbox.
class InVillage : public AtHome, public Village, public Listener {
 protected:
  static WorldManager& World() { return *WorldManager::Instance; }
  static float CameraX() { return World().CameraPos().x; }

  static BuildingInst& RecordOf(int proto_id) { return *Tribe().FindBuildingInstsByProtoID(proto_id).at(0); }

  // Loads the village again, from the present records.
  static void Reload() {
    World().LoadScene(Tribe().ID, 0);
    Frame();
  }
  static void LookAt(int proto_id) {
    World().MoveCameraToTarget(Standing(proto_id), 0, 0.01f, true);
    Run(0.1f);
  }
  void Tap(int proto_id) {
    LookAt(proto_id);
    ClickSoon(Standing(proto_id).Object().Name());
    Frame();
  }

  void AwaitConnectionBack() {
    Await([] { return CanSend(Guard::OwnTribe) && !IsShown("ConnectingDlg"); });
    AwaitReplies();
  }
};
