#pragma once

#include "app/scenes/UIFogBoard.h"
#include "data/rows/TaskRows.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "tests/ui/battle/InBattle.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskDrag.h"
#include "ui/seamap/map/UITaskItem.h"

// Base of tests on the sea map. A sandbox is their server.
class AtSea : public InBattle {
 protected:
  void PutToSea(const std::string& name) {
    Enter(name);
    Click("BtnMap");
    AwaitReplies();
    Run(0.5f);
  }

  static UITaskDrag& View() { return *TaskBoard().DragMapControler; }
  static TaskInst& Task(int task_id) {
    TaskInst* task = SeaMap::MyTask(task_id);
    if (!task) throw std::runtime_error("the tribe has no task " + std::to_string(task_id));
    return *task;
  }
  static int Stock(int product_id) { return Tribe().GetRemainProductStorage(product_id); }
  static std::string IconOf(int task_id) { return FormatText("Task{0}/UIBtnClick", task_id); }

  // Moves the map to this place, and taps the object of this name there.
  void Visit(Vec2 place, const std::string& name) {
    View().MoveTo(place);
    Tap(name);
  }
  void OpenTask(int task_id) { Visit(UITaskBoard::PlaceOfTask(task_id).value(), IconOf(task_id)); }
  // Taps, and waits for the replies and for the movements of the panels.
  void Tap(const std::string& name) {
    ClickSoon(name);
    AwaitReplies();
    Run(0.4f);
  }
  // Waits for the dialog of a story, and taps it until it closes.
  void ReadStory() {
    AwaitShown("UIGodDialog/UILabelWords");
    Await([] { return !Hand::Touch("UIGodDialog/UILabelWords").empty(); });
    Run(0.4f);
  }
  void PassTime(int seconds) {
    sandbox.Tell("game clock " + std::to_string(seconds));
    AwaitReplies();
    Run(1.1f);
    AwaitReplies();
  }
  void CloseRewards() {
    Await([] { return !IsShown("UIPopGetReward"); });
    Run(0.3f);
  }
  void WinAndReturn() {
    AwaitFight();
    PlayFor(300);
    AwaitShown("UIBattleResult/UIBtnContinue");
    ASSERT_GT(Ticket().FinishStars, 0);
    Leave();
  }
};
