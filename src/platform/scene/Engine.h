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

// Plays one frame: input, Start hooks, steps, timed calls, routines, motions, removal of what was destroyed, layout,
// drawing, change of scene. A frame that took longer than 0.25 s counts as 0.25 s.
void Frame(float real_seconds);
// Plays frames of 1/45 s for the given time. For tests and benchmarks.
void Run(float seconds);

inline float TimeScale = 1;  // game seconds in a real second; each new scene starts with 1
// Makes the result of a fight independent of the frame rate: game time passes in steps of exactly 1/45 s, and each
// frame plays as many of them as are due. A frame in which none is due does nothing, not even drawing. A frame plays at
// most about 0.25 s of game time, so a machine that is too slow slows the game down. Each new scene starts with false.
inline bool HasFixedSteps = false;
inline int FrameRate = 45;  // the frames per second that the program aims at

// The game advances in steps. A frame usually plays one step. If HasFixedSteps is set, all steps have the same length,
// and a frame plays as many as are due: one, several or none.
double Time();      // seconds of game time since the program started
float FrameTime();  // the length of the present step, in seconds of game time
// The real seconds since the last frame that played a step. The time for which the game was paused (see OnPause) does
// not count, and no frame counts as more than 0.25 s. If a frame plays several steps, only the first one gets this
// value. During the others, it is 0.
float RealFrameTime();
long FrameNumber();  // how many steps were played since the program started, including the present one

// Two functions that the main program sets: HandleInput handles new touches and keys, and Draw draws the scene into the
// window. Usually, each frame calls both once. But if HasFixedSteps is set, a frame may come before the next step of
// the game is due. Such a frame does nothing, and calls neither of them.
inline std::function<void()> HandleInput, Draw;

// Changes the scene at the end of the frame; a later call in the same frame replaces the request. The name may be in
// upper or lower case. If the scene does not exist, the installation is damaged: the present scene stays, and the game
// ends with an error message.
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
