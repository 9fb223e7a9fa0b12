#include "tests/support/Play.h"

#include <cstdlib>
#include <utility>

#include "platform/base/Log.h"
#include "platform/draw/Screen.h"
#include "platform/storage/Resources.h"
#include "platform/ui/Stage.h"
#include "platform/ui/Touches.h"

Play::Play() {
  Resources::SetFolders({"tests/content", "content"});
  Engine::HandleInput = Touches::HandleInput;
  Engine::Draw = Stage::Draw;
  Log::Watch([this](LogLevel, const std::string& line) {
    const std::size_t time = line.find("] : ");
    m_logged.push_back(time == line.npos ? line : line.substr(time + 4));
  });
}

Play::~Play() {
  Engine::Shutdown();
  Touches::Reset();
  Templates::ForgetAll();
  Engine::HandleInput = nullptr;
  Engine::Draw = nullptr;
  Log::Watch({});
  Resources::SetFolders({"content"});
}

SceneObject& Play::Build(std::string xml) {
  SceneObject* built = CreateFrom(Templates::Declare("Built", std::move(xml)), &Engine::Root());
  if (!built) throw std::runtime_error("the tree cannot be read");
  Frame();
  return *built;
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
