#pragma once

#include <algorithm>
#include <string>

#include "app/network/WarningDlg.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "tests/support/OnMission.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

// Plays missions on the home strip. Buildings are known by the ids of their rows.
class OnVillageMission : public OnMission {
 protected:
  static constexpr int Own = 9901;  // the row that a test brings along
  static constexpr int GreatHouse = 91, GodHall = 114, Pedestal = 115, Arena = 116, OrderBoard = 117, Market = 118,
                       Lumberyard = 501, MilletField = 503, PalmGrove = 504, Bakery = 505, Plot = 1002;

  // A row that waits for Begin. Unless a type is named, no list points at it.
  void AddOwn(const std::string& kind, const std::string& attributes, MissionType type = MissionType::Activity) {
    AddOther(Own, kind, attributes, type);
  }
  void AddOther(int id, const std::string& kind, const std::string& attributes,
                MissionType type = MissionType::Activity) {
    AddMission(
        FormatText(R"(ID="{0}" Type="{1}" ParentID="9999" PrefabName="{2}" {3})", id, int{type}, kind, attributes));
  }
  void BeginAnew(int row_id) {
    const int old_id = Record(row_id)->ID;
    sandbox.Tell("game mission " + std::to_string(row_id));
    Await([=] { return Record(row_id)->ID != old_id && Live(row_id); });
  }
  static int Count(int row_id) { return Record(row_id)->GetFinishCount(); }
  static Building& Standing(int proto_id) { return *WorldManager::Instance->FindBuildingsByID(proto_id).at(0); }

  // Taps where the hand points, which has to be at these, one after the other.
  void Follow(std::initializer_list<std::string> targets) {
    for (const std::string& each : targets) ASSERT_EQ(TapHand(), each);
  }
  static std::string At(int proto_id) {
    const std::string& name = Standing(proto_id).Object().Name();
    return name.substr(0, name.find("(Clone)"));
  }

  void GoToSea() {
    ClickSoon("BtnMap");
    AwaitShown("UIBtnBackToHome");
    Run(2);
  }
  void LetPass(int seconds) {
    const DateTime then = CommonManager::CurDateTime().AddSeconds(seconds - 1);
    sandbox.Tell("game clock " + std::to_string(seconds));
    Await([&] { return CommonManager::CurDateTime() >= then; });
  }
  void AwaitSaid(const std::string& text) {
    Await([&text] {
      return std::ranges::any_of(Engine::Root().AllBelow<WarningDlg>(), [&text](const WarningDlg* each) {
        return Hand::Read(each->Object()).find(text) != std::string::npos;
      });
    });
  }
};
