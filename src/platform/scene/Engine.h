#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "platform/base/Event.h"

class Component;
class SceneObject;

// A scene being loaded while the present one plays on.
struct SceneLoading {
  float Progress = 0;   // 0 to 1
  bool IsDone = false;  // for one frame before the scene changes
};

// The frame and the scenes. Everything here belongs to the frame thread.
namespace Engine {

// One frame: touches, start hooks, steps, timed calls, routines, motions, ends of frame, removal, layout, drawing,
// scene change. Longer frames than 0.25 s count as that.
void Frame(float real_seconds);
// Many frames of 1/45 s. For tests, which have no other clock.
void Run(float seconds);

inline float TimeScale = 1;  // 1 again in each new scene
// All steps take 1/45 s of game time, and a frame has as many as are due, up to 0.25 s of game time: what happens does
// not depend on the length of the frames, and a machine that is too slow slows the game. Nothing happens in a frame
// that comes too early for a step. Off again in each new scene.
inline bool HasFixedSteps = false;
inline int FrameRate = 45;  // how many frames a second the program aims at
double Time();              // game time since the program began
float FrameTime();          // game time of this step
float RealFrameTime();      // of the frame; of several steps the first has it all
long FrameNumber();         // counts even steps, too

// What the window adds to a frame.
inline std::function<void()> HandleInput, Draw;

// Changes the scene at the end of the frame; the last request holds. Names compare without case. Where there is no such
// scene the old one stays, and the installation counts as damaged.
void LoadScene(std::string_view name);
std::shared_ptr<const SceneLoading> LoadSceneInBackground(std::string_view name);
const std::string& SceneName();
// While a scene is being left, nothing is created and no scene can be asked for.
bool IsLeavingScene();

// The top of the scene. Its space counts in UI units, x to the right, y up, 0 in the middle of the screen.
SceneObject& Root();

void Quit();
bool IsQuitting();
// Takes the scene down, with all hooks. The end of the program, and of each test.
void Shutdown();

inline Event<bool> OnPause;  // the application has been put aside, or taken up again
inline Event<const std::string&> OnSceneLoaded;
inline Event<> OnSceneEnd;  // the player leaves it, or the program: all of it is still there
inline Event<> OnFrameEnd;

}  // namespace Engine
