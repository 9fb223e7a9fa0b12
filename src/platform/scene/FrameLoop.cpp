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
constexpr float FixedStep = 1.0f / 45;
constexpr int MostRounds = 100;  // for RemoveAndStart

}  // namespace

FrameLoop& FrameLoop::The() {
  static auto* loop = new FrameLoop;
  return *loop;
}

FrameLoop::FrameLoop() {
  for (SceneObject* root : {&Root, &m_survivors}) root->m_live = root->m_shown = true;
}

// Plays one frame. It has a single step, unless Engine::HasFixedSteps asks for none or several.
void FrameLoop::Frame(float real_seconds) {
  const float seconds = std::clamp(real_seconds, 0.0f, LongestFrame);
  FrameTime = seconds * Engine::TimeScale;
  int steps = Engine::HasFixedSteps ? TakeDueFixedSteps() : 1;
  m_skipped_seconds += seconds;
  if (steps == 0) return;
  RealFrameTime = m_skipped_seconds;
  m_skipped_seconds = 0;
  PassTime();
  if (Engine::HandleInput) Engine::HandleInput();
  PlayStep();
  // Further fixed steps. The real time and the input of the frame belong to the first one.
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

// Returns how many fixed steps this frame has to play, and sets FrameTime to the length of one.
//
// Frames never take exactly equal time. So a frame that is a little too short still plays a step, and the next ones
// make up for it. Otherwise figures would stand still in one frame and jump in the next. If no step is due, the whole
// frame is skipped, because even a step of 0 s would count for code that counts steps.
int FrameLoop::TakeDueFixedSteps() {
  m_due_steps += std::min(FrameTime, LongestFrame) / FixedStep;
  const int steps = m_due_steps > 0 ? std::max(FloorToInt(m_due_steps + 0.5f), 1) : 0;
  m_due_steps -= static_cast<float>(steps);
  FrameTime = FixedStep;
  return steps;
}

void FrameLoop::PassTime() {
  ++FrameNumber;
  Time += FrameTime;
}

// Plays one step of game time. Motions come after the timed calls and routines, which may start them. The layout comes
// last, when nothing moves any more before the drawing.
void FrameLoop::PlayStep() {
  RunStartHooks();
  RunSteps(std::numeric_limits<int>::min(), MotionOrder);
  RunTimedCalls();
  RunRoutines(RoutinePhase::AfterTimedCalls);
  RunSteps(MotionOrder, std::numeric_limits<int>::max());
  RunRoutines(RoutinePhase::EndOfFrame);
  RemoveAndStart();
  RunArranges();
}

// Numbers a new component, lists it for steps if its class has any, and runs its Created hook.
void FrameLoop::Join(Component& component) {
  if (component.m_created) return;
  component.m_created = true;
  component.m_first_step = FrameNumber + 1;
  component.m_number = ++m_number;
  if (component.m_class->TakesSteps) m_steps[component.StepOrder()].push_back({component.m_number, &component});
  Guard(component, [&] { component.Created(); });
}

// Runs the Start hooks that are due, including those of components that these hooks create.
void FrameLoop::RunStartHooks() {
  for (std::size_t i = 0; i < m_waiting_for_start.size(); ++i) {
    if (!m_waiting_for_start[i]) continue;
    Component& component = *m_waiting_for_start[i];
    // A component that has been hidden meanwhile is listed again when it is shown.
    if (!component.m_active || component.m_started) continue;
    component.m_started = true;
    component.UpdateStepping();
    Guard(component, [&] { component.Start(); });
  }
  m_waiting_for_start.clear();
}

// Calls Step of all active components whose StepOrder is at least `from_order` and below `to_order`. A component that
// is created meanwhile gets its first Step in the next frame.
void FrameLoop::RunSteps(int from_order, int to_order) {
  for (auto each = m_steps.lower_bound(from_order); each != m_steps.end() && each->first < to_order; ++each) {
    std::vector<StepEntry>& list = each->second;
    for (std::size_t i = 0, count = list.size(); i < count; ++i) {
      if (!list[i].Receiver) continue;
      Component& component = *list[i].Receiver;
      if (component.m_steps_from > FrameNumber) continue;  // inactive, not started yet, or created in this frame
      Guard(component, [&] { component.Step(FrameTime); });
    }
  }
}

void FrameLoop::Schedule(std::shared_ptr<TimedCall::State> call) {
  call->FirstFrame = FrameNumber + 1;
  call->Number = ++m_number;
  m_calls.push_back(std::move(call));
}

// Runs the timed calls that are due, in the order of their due times. A repeating call that was missed several times
// runs only once.
void FrameLoop::RunTimedCalls() {
  std::erase_if(m_calls, [](const auto& each) { return !each->Pending || !each->Owner; });
  std::vector<std::shared_ptr<TimedCall::State>> due;
  for (const auto& each : m_calls) {
    if (each->Due <= Time && each->FirstFrame <= FrameNumber) due.push_back(each);
  }
  std::ranges::sort(
      due, [](const auto& a, const auto& b) { return a->Due != b->Due ? a->Due < b->Due : a->Number < b->Number; });
  for (const auto& each : due) {
    // An earlier call may have cancelled this one. It also ends when its component is destroyed.
    const bool was_cancelled = !each->Pending || !each->Owner || each->Owner->IsDying();
    if (was_cancelled) continue;
    Component& owner = *each->Owner;
    if (each->Period > 0) {
      // Skips the calls that were missed: the next one is due after the present time.
      const double missed_calls = std::floor((Time - each->Due) / each->Period);
      each->Due += each->Period * (missed_calls + 1);
    }
    if (!owner.m_on) continue;  // a call without a period stays pending until the component is on again
    if (!(each->Period > 0)) each->Pending = false;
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

// Runs a routine up to its next co_await. An exception ends it.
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

// Resumes the routines whose wait is over. Routines that wait for the end of the frame are only resumed in that phase.
void FrameLoop::RunRoutines(RoutinePhase phase) {
  const bool at_end_of_frame = phase == RoutinePhase::EndOfFrame;
  std::erase_if(m_routines, [](const auto& each) { return !each->IsRunning && (each->IsStopped || !each->Owner); });
  std::vector<std::shared_ptr<RunningRoutine>> ready;
  for (const auto& each : m_routines) {
    const Routine::promise_type& wait = each->Work.Promise();
    if (wait.AtEndOfFrame != at_end_of_frame || each->IsRunning) continue;
    // At the end of the frame, also resumes routines that have run in this frame already.
    if (!at_end_of_frame && (each->FirstFrame > FrameNumber || wait.WakeTime > Time)) continue;
    bool is_ready = true;
    if (wait.Condition) Guard(*each->Owner, [&] { is_ready = wait.Condition(); });
    if (is_ready) ready.push_back(each);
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

// Runs the Arrange hooks that were requested, including those that these hooks request.
void FrameLoop::RunArranges() {
  for (std::size_t i = 0; i < m_waiting_for_arrange.size(); ++i) {
    if (!m_waiting_for_arrange[i]) continue;
    Component& component = *m_waiting_for_arrange[i];
    component.m_arrange_requested = false;
    if (!component.IsDying()) Guard(component, [&] { component.Arrange(); });
  }
  m_waiting_for_arrange.clear();
}

void FrameLoop::RemoveLater(Component& component) {
  auto& siblings = component.Object().m_components;
  const auto place = std::ranges::find(siblings, &component, &std::unique_ptr<Component>::get);
  m_dying_components.push_back(std::move(*place));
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

// Runs the Destroyed hooks of all objects and components that were destroyed since the last call. Returns false if
// there were none. Resets m_created, so that no hook runs twice.
bool FrameLoop::RunDestroyedHooks() {
  if (m_dying_objects.empty() && m_dying_components.empty()) return false;
  for (auto& each : std::exchange(m_dying_components, {})) {
    if (std::exchange(each->m_created, false)) Guard(*each, [&each] { each->Destroyed(); });
    m_dead_components.push_back(std::move(each));
  }
  for (auto& each : std::exchange(m_dying_objects, {})) {
    RunDestroyedHooks(*each);
    m_dead_objects.push_back(std::move(each));
  }
  return true;
}

// Runs the Destroyed and Start hooks that are due. As these may destroy and create further objects, it repeats that
// until nothing is left to do. Only then it deletes the destroyed objects, so that all hooks can still read them.
void FrameLoop::RemoveAndStart() {
  int rounds = 0;
  while ((RunDestroyedHooks() || !m_waiting_for_start.empty()) && ++rounds < MostRounds) RunStartHooks();
  if (rounds == MostRounds) Log::Write(LogLevel::Error, "Objects keep creating each other within one frame");
  if (!m_dead_objects.empty() || !m_dead_components.empty()) {
    std::vector<Component*> gone;
    for (const auto& each : m_dead_components) gone.push_back(each.get());
    for (const auto& each : m_dead_objects) AddComponentsBelow(*each, gone);
    Forget(std::move(gone));
    m_dead_components.clear();
    m_dead_objects.clear();
  }
  CloseGaps();
}

// Runs the hooks at once. The object is deleted when this function returns.
void FrameLoop::RemoveNow(std::unique_ptr<SceneObject> object) {
  RunDestroyedHooks(*object);
  std::vector<Component*> gone;
  AddComponentsBelow(*object, gone);
  Forget(std::move(gone));
}

// Removes the components from the lists of steps and hooks, and ends their routines, just before they are deleted. It
// finds them by their numbers and addresses, and so reads hardly any component that stays: loading all those of an army
// into the CPU's cache would take long.
void FrameLoop::Forget(std::vector<Component*> gone) {
  for (const Component* each : gone) {
    std::vector<StepEntry>& list = m_steps[each->StepOrder()];
    const auto place = std::ranges::lower_bound(list, each->m_number, {}, &StepEntry::Number);
    if (place != list.end() && place->Receiver == each) place->Receiver = nullptr;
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
  m_steps_have_gaps = true;
}

void FrameLoop::CloseGaps() {
  if (!m_steps_have_gaps) return;
  m_steps_have_gaps = false;
  for (auto& [order, list] : m_steps) {
    std::erase_if(list, [](const StepEntry& each) { return !each.Receiver; });
  }
}

// Loads the scene over several frames, so that a progress bar is drawn in between: first reads the file, then reports
// the end, and then asks for the change of scene.
void FrameLoop::AdvanceLoading() {
  if (!Loading || !NextScene.empty()) return;
  if (Loading->IsDone) {
    NextScene = std::exchange(LoadingScene, {});
    Loading.reset();
  } else if (Loading->Progress == 0) {
    Templates::FindScene(LoadingScene);  // reads the file and keeps it for ChangeScene
    Loading->Progress = 0.5f;
  } else {
    Loading->Progress = 1;
    Loading->IsDone = true;
  }
}

// Destroys the scene, except for the objects that survive a change of scene.
void FrameLoop::LeaveScene() {
  Engine::OnSceneEnd();
  std::vector<SceneObject*> survivors;
  const auto find_survivors = [&survivors](const auto& find_below, SceneObject& object) -> void {
    for (const auto& child : object.m_children) {
      if (child->m_survives) {
        survivors.push_back(child.get());
      } else {
        find_below(find_below, *child);
      }
    }
  };
  find_survivors(find_survivors, Root);
  for (SceneObject* each : survivors) each->SetParent(&m_survivors, KeepPlace::InWorld);

  IsLeavingScene = true;
  Root.DestroyChildren();
  RemoveAndStart();
  IsLeavingScene = false;
}

// Replaces the objects of the old scene by a copy of the new one. If that does not exist, the old scene stays.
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
  for (SceneObject* each : m_survivors.Children()) each->SetParent(&Root, KeepPlace::InWorld);
  SceneName = scene->Name();
  if (SceneObject* created = SceneObject::Copy(scene, &Root)) created->SetName(SceneName);
  Engine::OnSceneLoaded(SceneName);
}

// Back to normal speed.
void FrameLoop::ResetPace() {
  Engine::TimeScale = 1;
  Engine::HasFixedSteps = false;
  m_due_steps = m_skipped_seconds = 0;
}

// Destroys all objects, and resets the state so that a test can start another game.
void FrameLoop::Shutdown() {
  IsLeavingScene = true;
  Root.DestroyChildren();
  RemoveAndStart();
  IsLeavingScene = false;
  m_calls.clear();
  m_routines.clear();
  m_waiting_for_start.clear();
  m_waiting_for_arrange.clear();
  Loading.reset();
  SceneName.clear();
  NextScene.clear();
  ResetPace();
  IsQuitting = false;
}

void Engine::Frame(float real_seconds) { FrameLoop::The().Frame(real_seconds); }
void Engine::Run(float seconds) {
  for (int frames = CeilToInt(seconds / FixedStep); frames > 0; --frames) Frame(FixedStep);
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
bool Engine::IsLeavingScene() { return FrameLoop::The().IsLeavingScene; }
SceneObject& Engine::Root() { return FrameLoop::The().Root; }

void Engine::Quit() { FrameLoop::The().IsQuitting = true; }
bool Engine::IsQuitting() { return FrameLoop::The().IsQuitting; }
void Engine::Shutdown() { FrameLoop::The().Shutdown(); }
