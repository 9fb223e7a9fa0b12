#include "platform/scene/FrameLoop.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/scene/Template.h"
#include "platform/storage/Resources.h"

namespace {

constexpr float LongestFrame = 0.25f;
constexpr float EvenStep = 1.0f / 45;
constexpr int MostTurns = 100;  // of removals and starts that cause each other within one frame

}  // namespace

FrameLoop& FrameLoop::The() {
  static auto* loop = new FrameLoop;
  return *loop;
}

FrameLoop::FrameLoop() {
  for (SceneObject* root : {&Root, &m_lasting}) root->m_live = root->m_shown = true;
}

void FrameLoop::Frame(float real_seconds) {
  const float seconds = std::clamp(real_seconds, 0.0f, LongestFrame);
  FrameTime = seconds * Engine::TimeScale;
  int steps = Engine::HasFixedSteps ? CutEvenSteps() : 1;
  m_put_off += seconds;
  if (steps == 0) return;
  RealFrameTime = std::exchange(m_put_off, 0.0f);
  PassTime();
  if (Engine::HandleInput) Engine::HandleInput();
  PlayStep();
  while (--steps > 0) {
    RealFrameTime = 0;
    PassTime();
    PlayStep();
  }

  if (Engine::Draw) Engine::Draw();
  AdvanceLoading();
  if (!NextScene.empty()) ChangeScene(std::exchange(NextScene, {}));
  Engine::OnFrameEnd();
}

// Gives how many are due, and makes their length that of this frame. Frames are never quite even: one that is a little
// short has its step nevertheless, or else figures would stand still in one frame and leap in the next. One for which
// no step is left is put off, touches and all: a step without time would still be a move for whoever counts steps.
int FrameLoop::CutEvenSteps() {
  m_due_steps += std::min(FrameTime, LongestFrame) / EvenStep;
  const int steps = m_due_steps > 0 ? std::max(FloorToInt(m_due_steps + 0.5f), 1) : 0;
  m_due_steps -= static_cast<float>(steps);
  FrameTime = EvenStep;
  return steps;
}

void FrameLoop::PassTime() {
  ++FrameNumber;
  Time += FrameTime;
}

void FrameLoop::PlayStep() {
  RunStarts();
  RunSteps(std::numeric_limits<int>::min(), MotionOrder);
  RunTimedCalls();
  RunRoutines(false);
  RunSteps(MotionOrder, std::numeric_limits<int>::max());
  RunRoutines(true);
  RemoveAndStart();
  RunArranges();
}

void FrameLoop::Join(Component& component) {
  if (component.m_created) return;
  component.m_created = true;
  component.m_first_step = FrameNumber + 1;
  component.m_number = ++m_number;
  if (component.m_class->TakesSteps) m_steps[component.StepOrder()].push_back({component.m_number, &component});
  Guard(component, [&] { component.Created(); });
}

void FrameLoop::RunStarts() {
  for (std::size_t i = 0; i < m_waiting_for_start.size(); ++i) {
    if (!m_waiting_for_start[i]) continue;
    Component& component = *m_waiting_for_start[i];
    if (!component.m_active || component.m_started) continue;
    component.m_started = true;
    component.UpdateStepping();
    Guard(component, [&] { component.Start(); });
  }
  m_waiting_for_start.clear();
}

void FrameLoop::RunSteps(int from_order, int to_order) {
  for (auto each = m_steps.lower_bound(from_order); each != m_steps.end() && each->first < to_order; ++each) {
    std::vector<StepTaker>& list = each->second;
    for (std::size_t i = 0, count = list.size(); i < count; ++i) {
      if (!list[i].Who) continue;
      Component& component = *list[i].Who;
      if (component.m_steps_from > FrameNumber) continue;
      Guard(component, [&] { component.Step(FrameTime); });
    }
  }
}

void FrameLoop::Schedule(std::shared_ptr<TimedCall::State> call) {
  call->FirstFrame = FrameNumber + 1;
  call->Number = ++m_number;
  m_calls.push_back(std::move(call));
}

void FrameLoop::RunTimedCalls() {
  std::erase_if(m_calls, [](const auto& each) { return !each->Pending || !each->Owner; });
  std::vector<std::shared_ptr<TimedCall::State>> due;
  for (const auto& each : m_calls) {
    if (each->Due <= Time && each->FirstFrame <= FrameNumber) due.push_back(each);
  }
  std::ranges::sort(
      due, [](const auto& a, const auto& b) { return a->Due != b->Due ? a->Due < b->Due : a->Number < b->Number; });
  for (const auto& each : due) {
    if (!each->Pending || !each->Owner || each->Owner->IsDying()) continue;
    Component& owner = *each->Owner;
    if (each->Period > 0) {
      each->Due += each->Period * (std::floor((Time - each->Due) / each->Period) + 1);
      if (!owner.m_on) continue;
    } else {
      if (!owner.m_on) continue;
      each->Pending = false;
    }
    Guard(owner, each->Call);
  }
}

void FrameLoop::Run(Component& owner, Routine routine) {
  if (owner.IsDying()) return;
  auto running = std::make_shared<RunningRoutine>(RunningRoutine{std::move(routine), &owner});
  running->Number = ++m_number;
  m_routines.push_back(running);
  Resume(*running);
}

void FrameLoop::StopRoutines(const Component& owner) {
  for (const auto& each : m_routines) {
    if (each->Owner.Get() == &owner) each->IsStopped = true;
  }
}

void FrameLoop::Resume(RunningRoutine& routine) {
  routine.IsRunning = true;
  try {
    routine.Work.Resume();
  } catch (...) {
    ReportException(routine.Owner ? routine.Owner->Describe() : "routine");
    routine.IsStopped = true;
  }
  routine.IsRunning = false;
  routine.FirstFrame = FrameNumber + 1;
  routine.IsStopped |= routine.Work.IsDone();
}

void FrameLoop::RunRoutines(bool at_end_of_frame) {
  std::erase_if(m_routines, [](const auto& each) { return !each->IsRunning && (each->IsStopped || !each->Owner); });
  std::vector<std::shared_ptr<RunningRoutine>> ready;
  for (const auto& each : m_routines) {
    const Routine::promise_type& wait = each->Work.Promise();
    if (wait.AtEndOfFrame != at_end_of_frame || each->IsRunning) continue;
    if (!at_end_of_frame && (each->FirstFrame > FrameNumber || wait.WakeTime > Time)) continue;
    bool met = true;
    if (wait.Condition) Guard(*each->Owner, [&] { met = wait.Condition(); });
    if (met) ready.push_back(each);
  }
  std::ranges::sort(ready, [](const auto& a, const auto& b) {
    const double at_a = a->Work.Promise().WakeTime, at_b = b->Work.Promise().WakeTime;
    return at_a != at_b ? at_a < at_b : a->Number < b->Number;
  });
  for (const auto& each : ready) {
    if (!each->IsStopped && each->Owner && !each->Owner->IsDying()) Resume(*each);
  }
}

void Seconds::Begin(Routine::promise_type& promise) const {
  promise.WakeTime = Engine::Time() + (Length > 0 ? Length : 0);
}

void FrameLoop::RunArranges() {
  for (std::size_t i = 0; i < m_waiting_for_arrange.size(); ++i) {
    if (!m_waiting_for_arrange[i]) continue;
    Component& component = *m_waiting_for_arrange[i];
    component.m_arrange_requested = false;
    if (!component.IsDying()) Guard(component, [&] { component.Arrange(); });
  }
  m_waiting_for_arrange.clear();
}

void FrameLoop::Bury(Component& component) {
  auto& siblings = component.Object().m_components;
  const auto place = std::ranges::find(siblings, &component, &std::unique_ptr<Component>::get);
  m_buried_components.push_back(std::move(*place));
  siblings.erase(place);
}

void FrameLoop::AddComponentsBelow(SceneObject& object, std::vector<Component*>& components) {
  object.ForEachInTree([&components](SceneObject& each) {
    for (const auto& component : each.m_components) components.push_back(component.get());
  });
}

void FrameLoop::RunDestroyedHooks(SceneObject& object) {
  std::vector<Component*> components;
  AddComponentsBelow(object, components);
  for (Component* each : components) {
    if (std::exchange(each->m_created, false)) Guard(*each, [each] { each->Destroyed(); });
  }
}

// For all that was destroyed since the last time; false when that was nothing.
bool FrameLoop::RunDestroyedHooks() {
  if (m_buried.empty() && m_buried_components.empty()) return false;
  for (auto& each : std::exchange(m_buried_components, {})) {
    if (std::exchange(each->m_created, false)) Guard(*each, [&each] { each->Destroyed(); });
    m_removed_components.push_back(std::move(each));
  }
  for (auto& each : std::exchange(m_buried, {})) {
    RunDestroyedHooks(*each);
    m_removed.push_back(std::move(each));
  }
  return true;
}

// Removals may create objects, and these may destroy others: goes on until nothing is left to do. The memory of what
// was removed stays until every hook has run.
void FrameLoop::RemoveAndStart() {
  int turns = 0;
  while ((RunDestroyedHooks() || !m_waiting_for_start.empty()) && ++turns < MostTurns) RunStarts();
  if (turns == MostTurns) Log::Write(LogLevel::Error, "Objects keep creating each other within one frame");
  if (!m_removed.empty() || !m_removed_components.empty()) {
    std::vector<Component*> gone;
    for (const auto& each : m_removed_components) gone.push_back(each.get());
    for (const auto& each : m_removed) AddComponentsBelow(*each, gone);
    Forget(std::move(gone));
    m_removed_components.clear();
    m_removed.clear();
  }
  Compact();
}

void FrameLoop::RemoveNow(std::unique_ptr<SceneObject> object) {
  RunDestroyedHooks(*object);
  std::vector<Component*> gone;
  AddComponentsBelow(*object, gone);
  Forget(std::move(gone));
}

// Without a look at those that stay: that would fetch all components of an army from memory.
void FrameLoop::Forget(std::vector<Component*> gone) {
  for (const Component* each : gone) {
    std::vector<StepTaker>& list = m_steps[each->StepOrder()];
    const auto place = std::ranges::lower_bound(list, each->m_number, {}, &StepTaker::Number);
    if (place != list.end() && place->Who == each) place->Who = nullptr;
  }
  std::ranges::sort(gone);
  const auto leave_gaps = [&gone](std::vector<Component*>& list) {
    std::ranges::replace_if(
        list, [&gone](Component* each) { return std::ranges::binary_search(gone, each); }, nullptr);
  };
  leave_gaps(m_waiting_for_start);
  leave_gaps(m_waiting_for_arrange);
  std::erase_if(m_routines,
                [](const auto& each) { return !each->IsRunning && (!each->Owner || each->Owner->IsDying()); });
  m_lists_have_gaps = true;
}

void FrameLoop::Compact() {
  if (!std::exchange(m_lists_have_gaps, false)) return;
  for (auto& [order, list] : m_steps) {
    std::erase_if(list, [](const StepTaker& each) { return !each.Who; });
  }
}

void FrameLoop::AdvanceLoading() {
  if (!Loading || !NextScene.empty()) return;
  if (Loading->IsDone) {
    NextScene = std::exchange(LoadingScene, {});
    Loading.reset();
  } else if (Loading->Progress == 0) {
    Templates::FindScene(LoadingScene);  // reads the file
    Loading->Progress = 0.5f;
  } else {
    Loading->Progress = 1;
    Loading->IsDone = true;
  }
}

// Lifts out what survives and removes the rest.
void FrameLoop::LeaveScene() {
  Engine::OnSceneEnd();
  std::vector<SceneObject*> lasting;
  const auto find_lasting = [&lasting](const auto& again, SceneObject& object) -> void {
    for (const auto& child : object.m_children) {
      if (child->m_survives) {
        lasting.push_back(child.get());
      } else {
        again(again, *child);
      }
    }
  };
  find_lasting(find_lasting, Root);
  for (SceneObject* each : lasting) each->SetParent(&m_lasting, KeepPlace::InWorld);

  Leaving = true;
  Root.DestroyChildren();
  RemoveAndStart();
  Leaving = false;
}

void FrameLoop::ChangeScene(const std::string& name) {
  const SceneObject* scene = Templates::FindScene(name);
  if (!scene) {
    Log::Write(LogLevel::Error, "There is no scene " + name);
    Resources::ReportDamage("Scenes/" + name);
    return;
  }
  LeaveScene();
  Loading.reset();
  ResetPace();
  for (SceneObject* each : m_lasting.Children()) each->SetParent(&Root, KeepPlace::InWorld);
  SceneName = scene->Name();
  if (SceneObject* created = SceneObject::Copy(scene, &Root)) created->SetName(SceneName);
  Engine::OnSceneLoaded(SceneName);
}

void FrameLoop::ResetPace() {
  Engine::TimeScale = 1;
  Engine::HasFixedSteps = false;
  m_due_steps = m_put_off = 0;
}

void FrameLoop::Shutdown() {
  Leaving = true;
  Root.DestroyChildren();
  RemoveAndStart();
  Leaving = false;
  m_calls.clear();
  m_routines.clear();
  m_waiting_for_start.clear();
  m_waiting_for_arrange.clear();
  Loading.reset();
  SceneName.clear();
  NextScene.clear();
  ResetPace();
  Quitting = false;
}

void Engine::Frame(float real_seconds) { FrameLoop::The().Frame(real_seconds); }
void Engine::Run(float seconds) {
  for (int frames = CeilToInt(seconds / EvenStep); frames > 0; --frames) Frame(EvenStep);
}
double Engine::Time() { return FrameLoop::The().Time; }
float Engine::FrameTime() { return FrameLoop::The().FrameTime; }
float Engine::RealFrameTime() { return FrameLoop::The().RealFrameTime; }
long Engine::FrameNumber() { return FrameLoop::The().FrameNumber; }

void Engine::LoadScene(std::string_view name) {
  if (!IsLeavingScene()) FrameLoop::The().NextScene = name;
}
std::shared_ptr<const SceneLoading> Engine::LoadSceneInBackground(std::string_view name) {
  FrameLoop& loop = FrameLoop::The();
  if (IsLeavingScene()) return nullptr;
  loop.LoadingScene = name;
  loop.Loading = std::make_shared<SceneLoading>();
  return loop.Loading;
}
const std::string& Engine::SceneName() { return FrameLoop::The().SceneName; }
bool Engine::IsLeavingScene() { return FrameLoop::The().Leaving; }
SceneObject& Engine::Root() { return FrameLoop::The().Root; }

void Engine::Quit() { FrameLoop::The().Quitting = true; }
bool Engine::IsQuitting() { return FrameLoop::The().Quitting; }
void Engine::Shutdown() { FrameLoop::The().Shutdown(); }
