#include "tests/support/Play.h"

#include <cstdio>
#include <cstdlib>
#include <utility>

#include "platform/base/DateTime.h"
#include "platform/base/Log.h"
#include "platform/device/Device.h"
#include "platform/draw/Screen.h"
#include "platform/storage/Resources.h"
#include "platform/ui/Stage.h"
#include "platform/ui/touch/Touches.h"

// Opens a screen without a window, and connects touches and drawing with the engine, as the main program does. The
// environment variable SCREEN sets the size of the screen, for example SCREEN=1024x768.
Play::Play() {
  Resources::SetFolders({"tests/content", "content"});
  Screen::Options screen{.OpensWindow = false};
  const char* size = std::getenv("SCREEN");
  if (size) std::sscanf(size, "%dx%d", &screen.Width, &screen.Height);
  Screen::Open(screen);
  Engine::HandleInput = Touches::HandleInput;
  Engine::Draw = Stage::Draw;
  // Collects the log lines, without their time, for Logged() and for the check at the end of the test.
  Log::Watch([this](LogLevel level, const std::string& line) {
    constexpr std::string_view EndOfTime = "] : ";
    const std::size_t found = line.find(EndOfTime);
    const std::lock_guard lock(m_lock);
    m_logged.push_back(found == line.npos ? line : line.substr(found + EndOfTime.size()));
    if (level == LogLevel::Error) m_errors.push_back(m_logged.back());
  });
}

// Resets what the test has changed in the engine, and fails if errors were logged after the last call of Logged.
Play::~Play() {
  Engine::Shutdown();
  Touches::Reset();
  Templates::ForgetAll();
  Engine::HandleInput = nullptr;
  Engine::Draw = nullptr;
  Log::Watch({});
  for (const std::string& each : m_errors) ADD_FAILURE() << "an error was logged: " << each;
  Resources::SetFolders({"content"});
  Clock::UseDeviceTime();
  Device::SetKind(DeviceKind::Desktop);
}

SceneObject& Play::Build(std::string xml) {
  SceneObject* built = CreateFrom(Templates::Declare("Built", std::move(xml)), &Engine::Root());
  if (!built) throw std::runtime_error("the tree cannot be read");
  Frame();
  return *built;
}

std::vector<std::string> Play::Logged() {
  const std::lock_guard lock(m_lock);
  m_errors.clear();
  return std::exchange(m_logged, {});
}

void Play::ForgetLog() {
  const std::lock_guard lock(m_lock);
  m_logged.clear();
}

void Play::Back() {
  Hand::Back();
  Frame();
}

void Play::Snap(std::string_view name) {
  const char* folder = std::getenv("SCREENSHOTS");
  if (folder) Screen::SaveImage(Stage::LastFrame(), std::string(folder) + "/" + std::string(name) + ".png");
}

void Play::Do(const std::string& problem) {
  EXPECT_EQ(problem, "");
  Frame();
}
