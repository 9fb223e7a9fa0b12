// Measures frames in which the player drags the sea map, without drawing the pixels. A frame with all objects of the
// map should take at most 1.5 times as long as a frame with only those objects that the player can see.
#include <benchmark/benchmark.h>

#include "app/Common.h"
#include "bench/support/OwnTribe.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Log.h"
#include "platform/draw/Screen.h"
#include "platform/ui/Stage.h"
#include "platform/ui/touch/Touches.h"
#include "tests/support/EndRun.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskDrag.h"

namespace {

constexpr Vec2 Middle{776, 300};  // a place on the map near the first chapter
constexpr float DragLength = 40;  // how many pixels the finger moves to one side before it turns back

// Fills the map: all tasks are won, and each point between the ends of a route has an island.
void WinTheSea() {
  const TribeInst& tribe = CreateOwnTribe(/*grade=*/20);
  for (const auto& [id, row] : DataBank().TaskDB) {
    TaskInst& task = *Create<TaskInst>();
    task.ID = task.ProtoID = id;
    task.TribeInstID = tribe.ID;
    task.TribeID = row.TribeID;
    task.FinishStars = 1;  // won
    TaskInfo::UpdateInst(task);
    const int end_of_route = row.RootStep;  // 0 for tasks to which no route leads
    for (int spot = 1; spot < end_of_route; ++spot)
      IslandInfo::GenerateIslandInst(tribe.ID, id, spot, IslandType::Tribe);
  }
}

// Removes the objects that stay outside the screen during the whole drag.
void RemoveWhatIsOffScreen(const SceneObject& layer) {
  const Rect view = TaskBoard().DragMapControler->View();
  const Rect seen{view.x - DragLength, view.y, view.width + 2 * DragLength, view.height};
  for (SceneObject* each : layer.Children()) {
    if (!each->LocalPlacement().Around(Widget::BoundsOf(*each)).Touches(seen)) each->Destroy();
  }
}

// Shows the sea map. With `whole` false, only the objects exist that can be seen while the map is dragged.
void ShowMap(bool whole) {
  Log::CurrentLevel = LogLevel::Warning;
  Common::LoadTablesIfNeeded();
  SceneObject::Copy(Templates::Find("Root/Common"), nullptr);
  SceneObject::Copy(Templates::Find("UI/UITaskBoard"), nullptr)->Show(true);
  WinTheSea();
  TaskBoard().ShowTaskList();
  TaskBoard().DragMapControler->MoveTo(Middle);
  Engine::Draw = Stage::Draw;
  if (!whole) {
    RemoveWhatIsOffScreen(*TaskBoard().TaskRoot);
    RemoveWhatIsOffScreen(*TaskBoard().Object().FindBelow("Chart"));
  }
  Engine::Run(1);
}

// Measures frames in which the player drags the sea map to and fro. With `whole` false, the map only has the objects
// that can be seen meanwhile.
void DragOverTheMap(benchmark::State& state, bool whole) {
  constexpr int FramesPerDirection = 4;
  ShowMap(whole);
  Vec2 finger = Screen::Pixels() * 0.5f;
  Touches::Handle({.What = InputEvent::Kind::Press, .Position = finger});
  int frame = 0;
  for (auto _ : state) {
    ++frame;
    const bool moves_right = frame / FramesPerDirection % 2 == 1;
    finger.x += (moves_right ? DragLength : -DragLength) / FramesPerDirection;
    Touches::Handle({.What = InputEvent::Kind::Move, .Position = finger});
    Engine::Frame(1.0f / 45);
  }
  state.counters["widgets"] = static_cast<double>(TaskBoard().Object().AllBelow<Widget>().size());

  Touches::Reset();
  EndRun();
}
BENCHMARK_CAPTURE(DragOverTheMap, Whole, true)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(DragOverTheMap, OnlyWhatIsSeen, false)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
