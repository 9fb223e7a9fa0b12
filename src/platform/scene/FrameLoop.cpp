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
constexpr int MostRounds = 100;  // for RunDestroyedAndStartHooks

}  // namespace

FrameLoop& FrameLoop::The() {
  static auto* loop = new FrameLoop;
  return *loop;
}

FrameLoop::FrameLoop() {
  for (SceneObject* root : {&Root, &m_survivors}) root->m_live = root->m_shown = true;
}

// Plays one frame. Game time usually passes in a single step. With Engine::HasFixedSteps, the frame may have several
// steps or none.
void FrameLoop::Frame(float real_seconds) {
  const float seconds = std::clamp(real_seconds, 0.0f, LongestFrame);
  FrameTime = seconds * Engine::TimeScale;  // the game time of a step; TakeDueFixedSteps sets it to FixedStep
  const int steps = Engine::HasFixedSteps ? TakeDueFixedSteps() : 1;
  m_seconds_since_step += seconds;
  if (steps == 0) return;
  RealFrameTime = m_seconds_since_step;
  m_seconds_since_step = 0;
  PassTime();
  if (Engine::HandleInput) Engine::HandleInput();
  PlayStep();
  for (int further_steps = steps - 1; further_steps > 0; --further_steps) {
    RealFrameTime = 0;  // the first step has already counted the real time
    PassTime();
    PlayStep();
  }

  if (Engine::Draw) Engine::Draw();
  AdvanceLoading();
  if (!NextScene.empty()) ChangeScene(std::exchange(NextScene, {}));
  Engine::OnFrameEnd();
}

// Returns how many fixed steps this frame has to play, and sets FrameTime to the length of one.
int FrameLoop::TakeDueFixedSteps() {
  m_due_steps += std::min(FrameTime, LongestFrame) / FixedStep;
  // Plays a step even if only a part of it is due. Otherwise, figures would sometimes stand still and then jump.
  const int steps = m_due_steps > 0 ? std::max(FloorToInt(m_due_steps + 0.5f), 1) : 0;
  m_due_steps -= static_cast<float>(steps);
  FrameTime = FixedStep;
  return steps;
}

void FrameLoop::PassTime() {
  ++FrameNumber;
  Time += FrameTime;
}

// Runs the hooks, timed calls and routines of one step of the game.
void FrameLoop::PlayStep() {
  constexpr int LowestOrder = std::numeric_limits<int>::min(), HighestOrder = std::numeric_limits<int>::max();
  RunStartHooks();
  RunSteps(LowestOrder, MotionOrder);  // calls Step of the components whose StepOrder is below MotionOrder
  RunTimedCalls();
  RunRoutines(RoutinePhase::AfterTimedCalls);
  RunSteps(MotionOrder, HighestOrder);  // calls Step of the components whose StepOrder is at least MotionOrder
  RunRoutines(RoutinePhase::EndOfFrame);
  RemoveDestroyed();
  RunArrangeHooks();  // the layout comes last, to include all changes
}

// Gives a new component its number, registers it for a call of Step in each frame if its class overrides Step, and runs
// its Created hook.
void FrameLoop::Join(Component& component) {
  if (component.m_created) return;
  component.m_created = true;
  component.m_first_step = FrameNumber + 1;
  component.m_number = ++m_number;
  if (component.m_class->TakesSteps) m_steps[component.StepOrder()].push_back({component.m_number, &component});
  Guard(component, [&] { component.Created(); });
}

// Runs the Start hooks that are due. These may create further components, whose Start hooks the same loop runs, too.
void FrameLoop::RunStartHooks() {
  for (std::size_t i = 0; i < m_waiting_for_start.size(); ++i) {
    Component* component = m_waiting_for_start[i];
    const bool was_deleted = component == nullptr;
    if (was_deleted || component->m_started) continue;
    if (!component->m_active) continue;  // the Start hook runs when the component is active again
    component->m_started = true;
    component->UpdateStepping();                     // now RunSteps may call its Step
    Guard(*component, [&] { component->Start(); });  // Guard logs exceptions
  }
  m_waiting_for_start.clear();
}

// Calls Step of all active components whose StepOrder is at least `from_order` and below `to_order`. A component that
// is created meanwhile gets its first Step in the next frame.
void FrameLoop::RunSteps(int from_order, int to_order) {
  for (auto group = m_steps.lower_bound(from_order); group != m_steps.end() && group->first < to_order; ++group) {
    std::vector<StepEntry>& list = group->second;
    for (std::size_t i = 0, count = list.size(); i < count; ++i) {
      if (!list[i].Receiver) continue;  // deleted meanwhile
      Component& component = *list[i].Receiver;
      if (component.m_steps_from > FrameNumber) continue;    // inactive, not started yet, or created in this frame
      Guard(component, [&] { component.Step(FrameTime); });  // Guard logs exceptions
    }
  }
}

void FrameLoop::Schedule(std::shared_ptr<TimedCall::State> call) {
  call->FirstFrame = FrameNumber + 1;
  call->Number = ++m_number;
  m_calls.push_back(std::move(call));
}

// Returns the timed calls that are due, the earliest first.
std::vector<std::shared_ptr<TimedCall::State>> FrameLoop::FindDueCalls() const {
  std::vector<std::shared_ptr<TimedCall::State>> due;
  for (const auto& each : m_calls) {
    if (each->Due <= Time && each->FirstFrame <= FrameNumber) due.push_back(each);
  }
  std::ranges::sort(
      due, [](const auto& a, const auto& b) { return a->Due != b->Due ? a->Due < b->Due : a->Number < b->Number; });
  return due;
}

void FrameLoop::RunTimedCalls() {
  std::erase_if(m_calls, [](const auto& each) { return !each->Pending || !each->Owner; });
  for (const auto& each : FindDueCalls()) {
    // An earlier call may have cancelled this one, or destroyed its component.
    const bool is_cancelled = !each->Pending || !each->Owner || each->Owner->IsDying();
    if (!is_cancelled) RunTimedCall(*each);
  }
}

// Runs a call that is due. If its component is off, a single call is postponed until the component is on again, and a
// repeating call skips this turn.
void FrameLoop::RunTimedCall(TimedCall::State& call) {
  Component& owner = *call.Owner;
  const bool is_repeating = call.Period > 0;
  if (is_repeating) {
    // Skips the missed calls: the next one is due after the present time.
    const double missed_calls = std::floor((Time - call.Due) / call.Period);
    call.Due += call.Period * (missed_calls + 1);
  }
  if (!owner.m_on) return;
  if (!is_repeating) call.Pending = false;
  Guard(owner, call.Call);  // runs the function, and logs exceptions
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
  routine.IsRunning = true;  // so that nothing deletes the routine meanwhile
  try {
    routine.Work.Resume();
  } catch (...) {
    ReportException(routine.Owner ? routine.Owner->Describe() : "routine");
    routine.IsStopped = true;
  }
  routine.IsRunning = false;
  routine.FirstFrame = FrameNumber + 1;
  if (routine.Work.IsDone()) routine.IsStopped = true;
}

// Whether the routine can go on in this phase of the frame.
bool FrameLoop::IsReady(const RunningRoutine& routine, RoutinePhase phase) const {
  const Routine::promise_type& wait = routine.Work.Promise();
  const RoutinePhase awaited_phase = wait.AtEndOfFrame ? RoutinePhase::EndOfFrame : RoutinePhase::AfterTimedCalls;
  if (phase != awaited_phase || routine.IsRunning) return false;
  // A wait for EndOfFrame can end in the step in which it began. All other waits last at least until the next step.
  const bool is_too_early = (routine.FirstFrame > FrameNumber || wait.WakeTime > Time) && !wait.AtEndOfFrame;
  if (is_too_early) return false;
  bool is_fulfilled = true;
  if (wait.Condition) Guard(*routine.Owner, [&] { is_fulfilled = wait.Condition(); });
  return is_fulfilled;
}

// Resumes the routines whose wait is over, in the order of their wake times.
void FrameLoop::RunRoutines(RoutinePhase phase) {
  // Removes routines that are stopped or have lost their component, unless their code is running at this moment.
  std::erase_if(m_routines, [](const auto& each) { return !each->IsRunning && (each->IsStopped || !each->Owner); });
  std::vector<std::shared_ptr<RunningRoutine>> ready;
  for (const auto& each : m_routines) {
    if (IsReady(*each, phase)) ready.push_back(each);
  }
  std::ranges::sort(ready, [](const auto& a, const auto& b) {
    const double time_of_a = a->Work.Promise().WakeTime, time_of_b = b->Work.Promise().WakeTime;
    return time_of_a != time_of_b ? time_of_a < time_of_b : a->Number < b->Number;
  });
  for (const auto& each : ready) {
    // A routine that has run before this one may have stopped it, or destroyed its component.
    const bool is_ended = each->IsStopped || !each->Owner || each->Owner->IsDying();
    if (!is_ended) Resume(*each);
  }
}

void Seconds::Begin(Routine::promise_type& promise) const {
  promise.WakeTime = Engine::Time() + (Length > 0 ? Length : 0);
}

// Runs all requested Arrange hooks, also those that are requested meanwhile.
void FrameLoop::RunArrangeHooks() {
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
  for (Component* each : components) RunDestroyedHook(*each);
}

// Runs the Destroyed hook of a component, if its Created hook has run.
void FrameLoop::RunDestroyedHook(Component& component) {
  if (!component.m_created) return;
  component.m_created = false;  // so that the hook never runs twice
  Guard(component, [&] { component.Destroyed(); });
}

// Runs the Destroyed hooks of all objects and components that were destroyed since the last call. Returns false if
// there were none.
bool FrameLoop::RunDestroyedHooks() {
  if (m_dying_objects.empty() && m_dying_components.empty()) return false;
  for (auto& component : std::exchange(m_dying_components, {})) {
    RunDestroyedHook(*component);
    m_dead_components.push_back(std::move(component));  // RemoveDestroyed deletes it when all hooks have run
  }
  for (auto& object : std::exchange(m_dying_objects, {})) {
    RunDestroyedHooks(*object);
    m_dead_objects.push_back(std::move(object));
  }
  return true;
}

// Runs the Destroyed and Start hooks that are due. These may destroy and create further objects, so this repeats until
// nothing is left to do, or gives up after MostRounds.
void FrameLoop::RunDestroyedAndStartHooks() {
  for (int round = 1;; ++round) {
    const bool has_destroyed = RunDestroyedHooks();
    if (!has_destroyed && m_waiting_for_start.empty()) return;
    if (round == MostRounds) break;
    RunStartHooks();
  }
  Log::Write(LogLevel::Error, "Objects keep creating each other within one frame");
}

// Deletes the objects and components for which Destroy was called. Runs their Destroyed hooks first.
void FrameLoop::RemoveDestroyed() {
  RunDestroyedAndStartHooks();  // both, as the hooks may create and destroy further objects
  if (!m_dead_objects.empty() || !m_dead_components.empty()) {
    std::vector<Component*> components;
    for (const auto& each : m_dead_components) components.push_back(each.get());
    for (const auto& each : m_dead_objects) AddComponentsBelow(*each, components);
    Forget(std::move(components));  // removes them from m_steps and the m_waiting lists
    m_dead_components.clear();
    m_dead_objects.clear();
  }
  CloseGaps();  // removes the empty entries that Forget has left in m_steps
}

// Runs the Destroyed hooks at once. The object is deleted when this function returns.
void FrameLoop::RemoveNow(std::unique_ptr<SceneObject> object) {
  RunDestroyedHooks(*object);
  std::vector<Component*> gone;
  AddComponentsBelow(*object, gone);
  Forget(std::move(gone));
}

// Removes the components from the lists of the frame loop, because the components are about to be deleted.
void FrameLoop::Forget(std::vector<Component*> components) {
  // Only empties the entries in m_steps, because RunSteps may be looping over them. CloseGaps removes them later.
  for (const Component* each : components) {
    std::vector<StepEntry>& list = m_steps[each->StepOrder()];  // sorted by creation number
    const auto entry = std::ranges::lower_bound(list, each->m_number, {}, &StepEntry::Number);
    const bool is_listed = entry != list.end() && entry->Receiver == each;
    if (is_listed) entry->Receiver = nullptr;
  }

  // Also empties the entries in the lists of components that wait for Start or Arrange.
  std::ranges::sort(components);  // by address, for the binary search
  const auto is_deleted = [&components](Component* each) { return std::ranges::binary_search(components, each); };
  std::ranges::replace_if(m_waiting_for_start, is_deleted, nullptr);
  std::ranges::replace_if(m_waiting_for_arrange, is_deleted, nullptr);

  // Removes the routines of all dying components. A routine that is running now is removed later.
  std::erase_if(m_routines,
                [](const auto& each) { return !each->IsRunning && (!each->Owner || each->Owner->IsDying()); });
  m_steps_have_gaps = true;
}

// Removes the entries of deleted components from m_steps.
void FrameLoop::CloseGaps() {
  if (!m_steps_have_gaps) return;
  m_steps_have_gaps = false;
  for (auto& [order, list] : m_steps) {
    std::erase_if(list, [](const StepEntry& each) { return !each.Receiver; });
  }
}

// Loads the scene in three frames, so that a progress bar is drawn in between.
void FrameLoop::AdvanceLoading() {
  if (!Loading || !NextScene.empty()) return;
  const bool is_file_read = Loading->Progress > 0;
  if (!is_file_read) {
    Templates::FindScene(LoadingScene);  // reads the file and keeps it for ChangeScene
    Loading->Progress = 0.5f;
  } else if (!Loading->IsDone) {
    Loading->Progress = 1;
    Loading->IsDone = true;
  } else {
    NextScene = std::exchange(LoadingScene, {});  // the scene changes at the end of this frame
    Loading.reset();
  }
}

// Destroys the scene, except for the objects that survive a change of scene.
void FrameLoop::LeaveScene() {
  Engine::OnSceneEnd();
  std::vector<SceneObject*> survivors;
  FindSurvivors(Root, survivors);
  for (SceneObject* each : survivors) each->SetParent(&m_survivors, KeepPlace::InWorld);
  DestroyScene();
}

// Finds the descendants of `object` that survive a change of scene. A survivor keeps its own descendants.
void FrameLoop::FindSurvivors(SceneObject& object, std::vector<SceneObject*>& survivors) {
  for (const auto& child : object.m_children) {
    if (child->m_survives) {
      survivors.push_back(child.get());
    } else {
      FindSurvivors(*child, survivors);
    }
  }
}

void FrameLoop::DestroyScene() {
  IsLeavingScene = true;
  Root.DestroyChildren();
  RemoveDestroyed();
  IsLeavingScene = false;
}

// Replaces the present scene by a copy of the scene `name`, if there is such a scene.
void FrameLoop::ChangeScene(const std::string& name) {
  const SceneObject* scene = Templates::FindScene(name);
  if (!scene) {
    Log::Write(LogLevel::Error, "There is no scene " + name);
    Resources::ReportDamage("Scenes/" + name);
    return;
  }
  LeaveScene();
  Loading.reset();  // cancels another scene that is being loaded in the background
  ResetSpeed();
  // LeaveScene has moved the objects that survive a change of scene to m_survivors.
  for (SceneObject* each : m_survivors.Children()) each->SetParent(&Root, KeepPlace::InWorld);
  SceneName = scene->Name();
  if (SceneObject* created = SceneObject::Copy(scene, &Root)) created->SetName(SceneName);
  Engine::OnSceneLoaded(SceneName);
}

void FrameLoop::ResetSpeed() {
  Engine::TimeScale = 1;
  Engine::HasFixedSteps = false;
  m_due_steps = m_seconds_since_step = 0;
}

// Destroys all objects, and resets the state so that a test can start another game.
void FrameLoop::Shutdown() {
  DestroyScene();
  m_calls.clear();
  m_routines.clear();
  m_waiting_for_start.clear();
  m_waiting_for_arrange.clear();
  Loading.reset();
  SceneName.clear();
  NextScene.clear();
  ResetSpeed();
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
