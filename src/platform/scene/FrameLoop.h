#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/scene/Component.h"
#include "platform/scene/Engine.h"

// The implementation of Engine: decides what runs in a frame, and in which order.
class FrameLoop {
 public:
  static FrameLoop& The();

  void Frame(float real_seconds);

  // Registers a new component, so that each frame can call its Step hook, and runs its Created hook.
  void Join(Component& component);
  void WaitForStart(Component& component) { m_waiting_for_start.push_back(&component); }
  void RunStartHooks();
  void WaitForArrange(Component& component) { m_waiting_for_arrange.push_back(&component); }
  void Schedule(std::shared_ptr<TimedCall::State> call);
  void Run(Component& owner, Routine routine);
  void StopRoutines(const Component& owner);

  // RemoveLater deletes the object or component at the end of the frame, RemoveNow at once.
  void RemoveLater(std::unique_ptr<SceneObject> object) { m_dying_objects.push_back(std::move(object)); }
  void RemoveLater(Component& component);
  void RemoveNow(std::unique_ptr<SceneObject> object);

  void ChangeScene(const std::string& name);
  void Shutdown();

  // Runs a hook. Catches an exception and logs it with the component's name.
  template <class Hook>
  static void Guard(const Component& component, const Hook& hook) {
    try {
      hook();
    } catch (...) {
      ReportException(component.Describe());
    }
  }

  SceneObject Root{"Scene"};
  float FrameTime = 0, RealFrameTime = 0;
  double Time = 0;
  long FrameNumber = 0;
  bool IsLeavingScene = false;
  bool IsQuitting = false;
  std::string SceneName;
  std::string NextScene;                  // replaces the present scene at the end of the frame; "" if it stays
  std::string LoadingScene;               // the scene that is being loaded in the background
  std::shared_ptr<SceneLoading> Loading;  // the progress of LoadingScene

 private:
  struct RunningRoutine {
    Routine Work;
    Ref<Component> Owner;
    long FirstFrame = 0;  // the frame after the latest run of the routine
    long Number = 0;      // Among routines with the same WakeTime, the one with the lowest number runs first.
    bool IsRunning = false;
    bool IsStopped = false;
  };

  struct StepEntry {
    long Number = 0;                // the component's CreationNumber: newer components have higher numbers
    Component* Receiver = nullptr;  // null once the component is gone
  };

  FrameLoop();
  int TakeDueFixedSteps();
  void PassTime();
  void PlayStep();
  void ResetSpeed();
  void RunSteps(int from_order, int to_order);
  std::vector<std::shared_ptr<TimedCall::State>> FindDueCalls() const;
  void RunTimedCalls();
  void RunTimedCall(TimedCall::State& call);
  enum class RoutinePhase { AfterTimedCalls, EndOfFrame };
  bool IsReady(const RunningRoutine& routine, RoutinePhase phase) const;
  void RunRoutines(RoutinePhase phase);
  void Resume(RunningRoutine& routine);
  void RunArrangeHooks();
  void RemoveDestroyed();
  void RunDestroyedAndStartHooks();
  bool RunDestroyedHooks();
  static void RunDestroyedHooks(SceneObject& object);
  static void RunDestroyedHook(Component& component);
  static void AddComponentsBelow(SceneObject& object, std::vector<Component*>& components);
  void Forget(std::vector<Component*> components);
  void CloseGaps();
  void AdvanceLoading();
  void LeaveScene();
  static void FindSurvivors(SceneObject& object, std::vector<SceneObject*>& survivors);
  void DestroyScene();

  float m_due_steps = 0;           // how many fixed steps the game is behind schedule; negative if it is ahead
  float m_seconds_since_step = 0;  // real time since the last frame that called Step on the components
  // The components whose class overrides Step, by StepOrder and then by creation number.
  std::map<int, std::vector<StepEntry>> m_steps;
  std::vector<Component*> m_waiting_for_start;    // null where the component was deleted
  std::vector<Component*> m_waiting_for_arrange;  // null where the component was deleted
  std::vector<std::shared_ptr<TimedCall::State>> m_calls;
  std::vector<std::shared_ptr<RunningRoutine>> m_routines;
  std::vector<std::unique_ptr<SceneObject>> m_dying_objects;  // their Destroyed hooks have yet to run
  std::vector<std::unique_ptr<Component>> m_dying_components;
  std::vector<std::unique_ptr<SceneObject>> m_dead_objects;  // their Destroyed hooks have run
  std::vector<std::unique_ptr<Component>> m_dead_components;
  SceneObject m_survivors{"Survivors"};  // parent of the objects that outlive their scene, while the scene changes
  long m_number = 0;                     // the last number given to a component, timed call or routine
  bool m_steps_have_gaps = false;
};
