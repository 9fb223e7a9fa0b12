#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/scene/Component.h"
#include "platform/scene/Engine.h"

// What runs in a frame, and when. The inside of Engine; scene objects and components report to it.
class FrameLoop {
 public:
  static FrameLoop& The();

  void Frame(float real_seconds);

  // A component takes part from now on.
  void Join(Component& component);
  void WaitForStart(Component& component) { m_waiting_for_start.push_back(&component); }
  void RunStarts();
  void WaitForArrange(Component& component) { m_waiting_for_arrange.push_back(&component); }
  void Schedule(std::shared_ptr<TimedCall::State> call);
  void Run(Component& owner, Routine routine);
  void StopRoutines(const Component& owner);

  // Gone at the end of the frame.
  void Bury(std::unique_ptr<SceneObject> object) { m_buried.push_back(std::move(object)); }
  void Bury(Component& component);
  // Gone before it returns.
  void RemoveNow(std::unique_ptr<SceneObject> object);

  void ChangeScene(const std::string& name);
  void Shutdown();

  // Runs a hook; an exception is logged with the component's name and goes no further.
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
  bool Leaving = false;
  bool Quitting = false;
  std::string SceneName, NextScene, LoadingScene;
  std::shared_ptr<SceneLoading> Loading;

 private:
  struct RunningRoutine {
    Routine Work;
    Ref<Component> Owner;
    long FirstFrame = 0;
    long Number = 0;
    bool IsRunning = false;
    bool IsStopped = false;
  };

  struct StepTaker {
    long Number = 0;
    Component* Who = nullptr;  // null once it takes no more
  };

  FrameLoop();
  int CutEvenSteps();
  void PassTime();
  void PlayStep();
  void ResetPace();
  void RunSteps(int from_order, int to_order);
  void RunTimedCalls();
  void RunRoutines(bool at_end_of_frame);
  void Resume(RunningRoutine& routine);
  void RunArranges();
  void RemoveAndStart();
  bool RunDestroyedHooks();
  void RunDestroyedHooks(SceneObject& object);
  static void AddComponentsBelow(SceneObject& object, std::vector<Component*>& components);
  void Forget(std::vector<Component*> gone);  // drops them from every list, just before their memory goes
  void Compact();
  void AdvanceLoading();
  void LeaveScene();

  float m_due_steps = 0;                          // even ones that the frames have left over, or taken ahead
  float m_put_off = 0;                            // real seconds of the frames since the last step
  std::map<int, std::vector<StepTaker>> m_steps;  // by order and number
  std::vector<Component*> m_waiting_for_start;
  std::vector<Component*> m_waiting_for_arrange;
  std::vector<std::shared_ptr<TimedCall::State>> m_calls;
  std::vector<std::shared_ptr<RunningRoutine>> m_routines;
  std::vector<std::unique_ptr<SceneObject>> m_buried;  // destroyed in this frame
  std::vector<std::unique_ptr<Component>> m_buried_components;
  std::vector<std::unique_ptr<SceneObject>> m_removed;  // their destroyed hooks have run
  std::vector<std::unique_ptr<Component>> m_removed_components;
  SceneObject m_lasting{"Lasting"};  // holds what survives while the scene changes
  long m_number = 0;
  bool m_lists_have_gaps = false;
};
