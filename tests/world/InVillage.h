#pragma once

#include <algorithm>
#include <string>

#include "app/network/WarningDlg.h"
#include "model/tribe/TribeInfo.h"
#include "tests/support/AtHome.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

// Plays on the home strip. Buildings are known by the ids of their rows.
class InVillage : public AtHome, public Listener {
 protected:
  static constexpr int GreatHouse = 91, Warehouse = 101, GodHall = 114, BossIdol = 115, Arena = 116, OrderBoard = 117,
                       Market = 118, Lumberyard = 501, GoldHut = 502, MilletField = 503, Bakery = 505, AnimalFarm = 509,
                       FishingHut = 511, WatchTower = 1003;

  static WorldManager& World() { return *WorldManager::Instance; }
  static float CameraX() { return World().CameraPos().x; }

  template <class Kind = Building>
  static Kind& Standing(int proto_id) {
    return dynamic_cast<Kind&>(*World().FindBuildingsByID(proto_id).at(0));
  }
  static BuildingInst& RecordOf(int proto_id) { return *Tribe().FindBuildingInstsByProtoID(proto_id).at(0); }

  // Puts the tribe on the strip anew, as its records now are.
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

  // How many of the texts that float on the screen contain that.
  static long Said(const std::string& text) {
    return std::ranges::count_if(Engine::Root().AllBelow<WarningDlg>(), [&](const WarningDlg* each) {
      return Hand::Read(each->Object()).find(text) != std::string::npos;
    });
  }

  // Moves the server's clock on, and waits until the client has heard of it.
  void LetPass(int seconds) {
    const DateTime then = CommonManager::CurDateTime().AddSeconds(seconds - 1);
    sandbox.Tell("game clock " + std::to_string(seconds));
    Await([&] { return CommonManager::CurDateTime() >= then; });
  }
  void AwaitConnectionBack() {
    Await([] { return NetworkDispatcher::CanSend(Requests::Guard::OwnTribe) && !IsShown("ConnectingDlg"); });
    AwaitReplies();
  }
};
