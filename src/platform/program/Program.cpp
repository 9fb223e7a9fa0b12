#include "platform/program/Program.h"

#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <string>
#include <thread>

#include "platform/base/Event.h"
#include "platform/base/Log.h"
#include "platform/device/Device.h"
#include "platform/device/Kits.h"
#include "platform/draw/Screen.h"
#include "platform/program/Script.h"
#include "platform/scene/Engine.h"
#include "platform/sound/Sound.h"
#include "platform/storage/Credentials.h"
#include "platform/storage/Preferences.h"
#include "platform/storage/Resources.h"
#include "platform/storage/UserFolders.h"
#include "platform/ui/Stage.h"
#include "platform/ui/touch/Touches.h"

namespace {

using Clock = std::chrono::steady_clock;

constexpr auto PausedPeriod = std::chrono::milliseconds(50);
// If a script lets the game run faster than real time, each frame counts as this many seconds.
constexpr float FastFrame = 0.05f;

volatile std::sig_atomic_t g_asked_to_stop = 0;

// Handles a signal: asks the main loop to end. If the game hangs and does not end in time, the alarm ends it.
void AskToStop(int) {
  constexpr unsigned LongestSeconds = 10;
  g_asked_to_stop = 1;
  alarm(LongestSeconds);
}

// Starts a new log file, and keeps that of the last run.
void OpenLog() {
  const std::string path = UserFolders::Logs() + "/tribe.log";
  std::error_code error;
  std::filesystem::rename(path, UserFolders::Logs() + "/tribe.old.log", error);
  Log::OpenFile(path);
}

void OpenScreen(std::string_view title, const Options& options) {
  const bool is_open = Screen::Open({.Title = std::string(title),
                                     .Width = options.Width,
                                     .Height = options.Height,
                                     .Fullscreen = options.Fullscreen,
                                     .OpensWindow = !options.Headless});
  if (!is_open) throw std::runtime_error("there is no display; --headless --script FILE goes without one");
}

// Returns null if the options name no script.
std::unique_ptr<Script> OpenScript(const Options& options) {
  if (options.Script.empty()) return nullptr;
  auto script = std::make_unique<Script>(options.Script);
  if (options.Strict) script->FailOnErrors(options.HarmlessErrors);
  return script;
}

// Lets the game end properly at these signals. A signal that was ignored before stays ignored, as nohup requires.
void HandleSignals() {
  for (int signal : {SIGINT, SIGTERM, SIGHUP}) {
    const bool was_ignored = std::signal(signal, AskToStop) == SIG_IGN;
    if (was_ignored) std::signal(signal, SIG_IGN);
  }
}

// Loads the scene and draws it once, so that the player sees it before the slower parts of the program are opened.
void ShowFirstScene(std::string_view first_scene) {
  Engine::HandleInput = Touches::HandleInput;
  Engine::LoadScene(first_scene);
  Engine::Frame(0);  // The scene is only loaded at the end of this frame, so there is nothing to draw before.
  Engine::Draw = Stage::Draw;
  Engine::Frame(0);
}

// Plays frames, and sleeps between them. Their rate is Engine::FrameRate, unless the command "haste" of a script lets
// the game run faster.
class MainLoop : Listener {
 public:
  MainLoop() {
    Listen(Engine::OnPause, &Sound::SetPaused);
    Listen(Engine::OnPause, [](bool paused) { Device::KeepAwake(!paused); });
  }

  // Returns when the game has to end or the script fails, and with `ends_with_script` also when the script is over.
  void Run(Script* script, bool ends_with_script) {
    auto next = Clock::now(), last = next;
    while (!Engine::IsQuitting() && !g_asked_to_stop && Resources::Damage().empty()) {
      const auto now = Clock::now();
      const float real_seconds = std::chrono::duration<float>(now - std::exchange(last, now)).count();
      const float haste = script ? script->Haste() : 1;
      const float seconds = haste > 1 ? FastFrame : real_seconds;
      if (Touches::IsPaused()) {
        Touches::HandleInput();
        std::this_thread::sleep_for(PausedPeriod);
        continue;
      }
      if (script) {
        script->Step(seconds);
        if (!script->Failure().empty() || (ends_with_script && script->IsOver())) return;
      }
      Kits::Step();
      Engine::Frame(seconds);
      Sound::Step(seconds);
      const std::chrono::duration<double> period(haste > 1 ? FastFrame / haste : 1.0 / std::max(Engine::FrameRate, 1));
      next = std::max(next + std::chrono::duration_cast<Clock::duration>(period), Clock::now());
      std::this_thread::sleep_until(next);
    }
  }
};

// Destroys the scene, finishes saving, and closes the sound device and the window.
void CloseAll() {
  Engine::OnSceneEnd();  // Shutdown does not raise this event.
  Engine::Shutdown();
  Preferences::Finish();
  Credentials::Finish();
  Sound::CloseDevice();
  Screen::Close();
}

}  // namespace

// Runs the game from start to end, and returns the exit status of the program.
int RunProgram(std::string_view title, std::string_view first_scene, const Options& options) {
  UserFolders::Open("tribe", options.DataFolder);
  OpenLog();
  const std::unique_ptr<Script> script = OpenScript(options);

  // A script neither reads nor changes the settings and passwords of the user who starts it. If the options name a data
  // folder, the script has its own settings there.
  const bool saves_nothing = script && options.DataFolder.empty();
  Preferences::Open(saves_nothing ? "" : UserFolders::Settings() + "/settings");
  OpenScreen(title, options);
  HandleSignals();
  ShowFirstScene(first_scene);
  Credentials::Open(saves_nothing ? "" : UserFolders::Settings());
  if (!options.Headless) Sound::OpenDevice();

  MainLoop().Run(script.get(), options.Headless);
  CloseAll();

  std::string failure = Resources::Damage();  // names a missing or damaged file of the game, or is ""
  if (failure.empty() && script) failure = script->Failure();
  if (failure.empty()) return 0;
  std::fprintf(stderr, "%s\n", failure.c_str());
  return 1;
}
