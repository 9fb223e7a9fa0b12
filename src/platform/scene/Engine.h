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

// Plays one frame: handles the input, advances the game and draws the scene. A frame counts as 0.25 s at most.
void Frame(float real_seconds);
// For tests and benchmarks: calls Frame(1.0f / 45) until the frames add up to `seconds`.
void Run(float seconds);

inline float TimeScale = 1;  // game seconds in a real second; each new scene starts with 1
// Lets the game advance in steps of 1/45 s, so that the result of a fight does not depend on the frame rate.
inline bool HasFixedSteps = false;  // each new scene starts with false
inline int FrameRate = 45;          // the frames per second that the program aims at

// The game advances in steps. A frame usually plays one step, but with HasFixedSteps it can play several or none.
double Time();          // seconds of game time since the program started
float FrameTime();      // the length of the present step, in seconds of game time
float RealFrameTime();  // the real seconds since the previous step of the game
long FrameNumber();     // how many steps were played since the program started, including the present one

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
// Destroys the scene. To be called at the end of the program and of each test.
void Shutdown();

inline Event<bool> OnPause;  // true: the window was minimised or the application left the screen; false: it is back
inline Event<const std::string&> OnSceneLoaded;
inline Event<> OnSceneEnd;  // the scene is about to be destroyed; all of its objects still exist
inline Event<> OnFrameEnd;

}  // namespace Engine
