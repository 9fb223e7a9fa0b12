// Plays a script as the game does, and lists its longest frames. Use bench/frames to play most scripts in tests/walks.
//
// No frame may take longer than 67 ms, which is the time of three frames at 45 frames per second. The frames that
// PlayScript leaves out do not count. In the village, the median frame may take at most 2.2 ms for everything but
// drawing: see "usual in home: game" in the output.
#include <map>

#include "app/Common.h"
#include "app/scenes/UIFogBoard.h"
#include "bench/support/FrameWatch.h"
#include "model/base/CommonManager.h"
#include "model/base/RecordPtr.h"
#include "net/protocol/NetworkDispatcher.h"
#include "platform/base/Log.h"
#include "platform/device/Kits.h"
#include "platform/draw/Screen.h"
#include "platform/program/Options.h"
#include "platform/program/Script.h"
#include "platform/storage/UserFolders.h"
#include "platform/ui/touch/Touches.h"

namespace {

using Frames = std::vector<FrameWatch::Frame>;

bool IsBehindCurtain() {
  if (Engine::SceneName() == "startup" || !Common::Instance) return true;
  const UIFogBoard* curtain = Common::Instance->FogBoard();
  return curtain && curtain->Object().IsShown() && !curtain->IsClearAt({});
}

double Median(Frames frames, FrameWatch::Share share) {
  std::ranges::sort(frames, {}, [share](const auto& each) { return each.Work[share]; });
  return frames[frames.size() / 2].Work[share];
}

// Prints how long a usual frame of each scene takes, and the five longest frames of the whole script.
void Report(const std::string& script, const std::map<std::string, Frames>& frames_by_scene) {
  const std::string name = script.substr(script.rfind('/') + 1);
  fmt::print("{}: {}\n", name, FrameWatch::Memory());
  Frames all;
  for (const auto& [scene, frames] : frames_by_scene) {
    const double game = Median(frames, FrameWatch::Game);
    const double quads = Median(frames, FrameWatch::Quads);  // milliseconds to collect what has to be drawn
    const double fill = Median(frames, FrameWatch::Fill);    // milliseconds to draw the pixels
    fmt::print("  usual in {}: game {:.2f} ms = {:.3f} frames, quads {:.2f} ms, fill {:.1f} ms\n", scene, game,
               game / FrameWatch::Period, quads, fill);
    all.insert(all.end(), frames.begin(), frames.end());
  }
  FrameWatch::PrintLongest(all, 5);
}

// Plays the script and returns its frames by scene. Leaves out the first scene, the frames behind the curtain between
// two scenes, those in which the scene changes, and those during the commands "screenshot" and "dump".
std::map<std::string, Frames> PlayScript(Script& script, FrameWatch& watch) {
  std::map<std::string, Frames> frames_by_scene;
  while (!script.IsOver() && !Engine::IsQuitting()) {
    const std::string scene = Engine::SceneName();
    // The command "haste" lets a script play faster than real time. Then each frame advances the game by 0.05 seconds.
    // The main loop of the real program does the same.
    const float seconds = script.Haste() > 1 ? 0.05f : 1.0f / 45;
    FrameWatch::Frame frame = watch.Play(seconds, script.Haste(), [&] {
      script.Step(seconds);
      Kits::Step();
    });
    const bool is_scene_new = scene != Engine::SceneName();
    const bool is_only_for_scripts = script.Line().starts_with("screenshot") || script.Line().starts_with("dump");
    if (IsBehindCurtain() || is_scene_new || is_only_for_scripts) continue;
    frame.What = script.Line();
    frames_by_scene[scene].push_back(std::move(frame));
  }
  return frames_by_scene;
}

}  // namespace

// Opens the game without a window, plays the script and reports its frames. Returns 1 if the script fails.
int main(int count, char** arguments) {
  const Options options = Options::Read({arguments + 1, arguments + count});
  const std::string port = options.LoginServer.substr(options.LoginServer.rfind(':') + 1);
  NetworkDispatcher::LoginServerIP = "127.0.0.1";
  NetworkDispatcher::LoginServerPort = std::stoi(port);
  UserFolders::Open("tribe", options.DataFolder);
  Log::Watch([](LogLevel, const std::string&) {});  // hides log lines
  Screen::Open({.Width = options.Width, .Height = options.Height, .OpensWindow = false});
  Engine::HandleInput = Touches::HandleInput;
  Engine::LoadScene("startup");

  Script script(options.Script);
  FrameWatch watch;
  Report(options.Script, PlayScript(script, watch));
  Engine::Shutdown();
  CommonManager::ClearAllInsts();
  FreeRecords();
  const bool has_failed = !script.Failure().empty();
  if (has_failed) fmt::print("  {}\n", script.Failure());
  return has_failed ? 1 : 0;
}
