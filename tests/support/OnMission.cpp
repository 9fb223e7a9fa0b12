/*
 * Plays missions through the guide hand, on top of the waiting and tapping of the base classes.
 * SetOut must run first, because it gives the changed tables to both client and sandbox before the
 * player's game starts. Begin then makes a mission live, and Guide turns on its hand. The waiting
 * functions poll once per frame, and tap an open dialog before they turn to the hand.
 */
#include "tests/support/OnMission.h"

#include "battle/BattleManager.h"
#include "missions/MissionManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetworkDispatcher.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"

namespace {

// Taps the open dialog. Returns false if there is none.
bool TapDialog() { return Hand::Touch("UIGodDialog/UILabelWords").empty(); }

}  // namespace

void OnMission::Enter(const std::string& name) {
  SetOut(name);
  AwaitHome();
}

void OnMission::SetOut(const std::string& name) {
  if (const std::string& folder = LoadOwnTables(); !folder.empty()) {
    sandbox.RestartWith(folder);
    // The port was set for the first sandbox process, so it is read again before the login.
    NetworkDispatcher::LoginServerPort = sandbox.LoginPort();
  }
  AtHome::SetOut(name);
}

MissionInst* OnMission::Record(int row_id) { return Tribe().FindMissionInstByProtoID(row_id); }

MissionBase* OnMission::Live(int row_id) {
  // This is polled while the game may still be loading, so both are checked before Record uses the
  // tribe.
  const MissionInst* record = MissionManager::Instance && AccountInfo::MyTribe() ? Record(row_id) : nullptr;
  return record ? MissionManager::Instance->FindMissionByInstID(record->ID) : nullptr;
}

MissionBase& OnMission::Begin(int row_id) {
  if (!Live(row_id)) {
    sandbox.Tell("game mission " + std::to_string(row_id));
    Await([row_id] { return Live(row_id) != nullptr; });
    Frame();
  }
  // A timeout in Await only marks the test as failed and returns, so without this check a null
  // pointer would be dereferenced.
  if (!Live(row_id)) throw std::runtime_error("mission " + std::to_string(row_id) + " does not live");
  return *Live(row_id);
}

MissionBase& OnMission::Guide(int row_id) {
  MissionBase& mission = Begin(row_id);
  mission.StartIndicator(true, false);
  return mission;
}

bool OnMission::IsAchieved(int row_id) {
  const MissionInst* record = Record(row_id);
  return record && record->CurStepValue >= MissionStep::Achieve;
}

void OnMission::AwaitAchieved(int row_id) {
  Await([row_id] { return IsAchieved(row_id); });
}

// Waits until the guide hand of a mission points at an object, and returns the name of that object. Until then, taps
// dialogs to close them.
std::string OnMission::AwaitHand() {
  const SceneObject* target = nullptr;
  Await([&target] {
    // After a tap on a dialog, the hand is looked up in a later round.
    if (TapDialog() || !IsShown("Fingertip")) return false;
    target = Touches::Pick(Camera::ToPixels(Hand::Find("Fingertip")->WorldPosition()));
    return target != nullptr;  // may be null while the button under the hand slides into the screen
  });
  if (!target) throw std::runtime_error("no hand points at anything");
  // Without "(Clone)", find returns npos and the whole name is kept; "Lumberyard(Clone)" becomes
  // "Lumberyard".
  return target->Name().substr(0, target->Name().find("(Clone)"));
}

std::string OnMission::TapHand() {
  const std::string target = AwaitHand();
  EXPECT_EQ(Hand::Touch("Fingertip"), "");
  Frame();
  return target;
}

void OnMission::FollowHandUntil(const std::function<bool()>& condition) {
  Await([&condition] {
    if (condition()) return true;
    // The result is ignored: a tap that fails is repeated in the next round.
    if (!TapDialog()) Hand::Touch("Fingertip");
    return false;
  });
}

void OnMission::FollowHandUntilAchieved(int row_id) {
  FollowHandUntil([row_id] { return IsAchieved(row_id); });
}

void OnMission::WinAndReturn() {
  AwaitFight();
  BattleManager::Instance->WaitToGameOver(0, BattleManager::AllStars);
  ClickSoon("UIBattleResult/UIBtnContinue");
  AwaitHome();
}

void OnMission::HearDialog() {
  // TapDialog also returns false before the dialog opens, so without this wait the next one would
  // end at once.
  AwaitShown("UIGodDialog/UILabelWords");
  Await([] { return !TapDialog(); });
}
