#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "platform/base/Event.h"

class Component;
class SceneObject;

// The state of LoadSceneInBackground.
struct SceneLoading {
  float Progress = 0;   // 0 to 1
  bool IsDone = false;  // true for one frame before the scene changes
};

// Runs the frames and changes the scenes. Only for the main thread.
namespace Engine {

// Plays one frame: input, steps, timed calls, routines, motions, layout, drawing, change of scene. A longer frame than
// 0.25 s counts as 0.25 s.
void Frame(float real_seconds);
// Plays frames of 1/45 s for the given time. For tests and benchmarks.
void Run(float seconds);

inline float TimeScale = 1;  // game seconds in a real second; each new scene starts with 1
// Makes the result of a fight independent of the frame rate: each frame plays as many steps of 1/45 s as are due,
// perhaps none.
inline bool HasFixedSteps = false;  // each new scene starts with false
inline int FrameRate = 45;          // the frames per second that the program aims at

// A frame usually plays one step of the game, but with HasFixedSteps as many as are due.
double Time();      // seconds of game time since the program started
float FrameTime();  // the length of the present step, in seconds of game time
// The real seconds since the last step of the game, without pauses, and at most 0.25.
float RealFrameTime();
long FrameNumber();  // how many steps were played since the program started, including the present one

// Set by the main program: HandleInput handles new touches and keys, and Draw draws the scene into the window.
inline std::function<void()> HandleInput, Draw;

// Changes the scene at the end of the frame. A later call in the same frame replaces the request.
void LoadScene(std::string_view name);
// Changes the scene a few frames later, and lets the caller show the progress until then. Returns null while the
// objects of the old scene are being destroyed.
std::shared_ptr<const SceneLoading> LoadSceneInBackground(std::string_view name);
const std::string& SceneName();
// True while the objects of the old scene are being destroyed. No object can be created in the scene then, and no other
// scene loaded.
bool IsLeavingScene();

// The top of the object tree. x points right and y up. Without a Camera, coordinates are UI units, and (0, 0) is the
// middle of the screen.
SceneObject& Root();

void Quit();
bool IsQuitting();
// Destroys the scene and runs the Destroyed hooks. To be called at the end of the program and of each test.
void Shutdown();

inline Event<bool> OnPause;  // true: the window was minimised or the application left the screen; false: it is back
inline Event<const std::string&> OnSceneLoaded;
inline Event<> OnSceneEnd;  // the scene is about to be destroyed; all of its objects still exist
inline Event<> OnFrameEnd;

}  // namespace Engine
