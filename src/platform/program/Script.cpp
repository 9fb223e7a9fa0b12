#include "platform/program/Script.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <stdexcept>

#include "platform/base/Text.h"
#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "platform/storage/UserFolders.h"
#include "platform/ui/Stage.h"
#include "platform/ui/touch/Hand.h"
#include "platform/ui/widgets/Label.h"
#include "platform/ui/widgets/TextInput.h"

namespace {

constexpr float UsualPatience = 30;  // seconds

std::string TextOn(const SceneObject& object) {
  if (const Label* label = object.Get<Label>()) return label->Text();
  if (const TextInput* input = object.Get<TextInput>()) return input->ShownText();
  return "";
}

void Print(const SceneObject& object, int depth) {
  if (!object.IsShown()) return;
  std::string line = std::string(static_cast<std::size_t>(depth) * 2, ' ') + object.Name();
  for (const Component* each : object.All<Component>()) line += " " + each->Class().Name;
  const std::string text = TextOn(object);
  if (!text.empty()) line += " \"" + text + "\"";
  std::puts(line.c_str());
  for (const SceneObject* each : object.Children()) Print(*each, depth + 1);
}

}  // namespace

struct Script::Command {
  std::string_view Name, Arguments;
  std::size_t Fewest, Most;  // words after the name
  std::string (*Run)(Script& script, const Words& words);
  bool IsTouch = false;  // a player would wait until it can be done
};

const Script::Command Script::Commands[] = {
    {"wait", "SECONDS", 1, 1, [](Script& script, const Words& words) { return script.Wait(words); }},
    {"wait-for", "NAME [SECONDS]", 1, 2, [](Script& script, const Words& words) { return script.WaitFor(words); }},
    {"click", "NAME", 1, 1, [](Script&, const Words& words) { return Hand::Click(words[1]); }, true},
    {"press", "NAME", 1, 1, [](Script&, const Words& words) { return Hand::Press(words[1]); }, true},
    {"release", "NAME", 1, 1, [](Script&, const Words& words) { return Hand::Release(words[1]); }},
    {"drag", "NAME DX DY", 3, 3, [](Script& script, const Words& words) { return script.Drag(words); }, true},
    {"type", "NAME TEXT", 1, 1'000, [](Script& script, const Words& words) { return script.Type(words); }, true},
    {"back", "", 0, 0, [](Script&, const Words&) { return Hand::Back(), std::string(); }},
    {"dump", "[NAME]", 0, 1, [](Script& script, const Words& words) { return script.Dump(words); }},
    {"screenshot", "FILE.png", 1, 1, [](Script& script, const Words& words) { return script.Screenshot(words); }},
    {"quit", "", 0, 0, [](Script&, const Words&) { return Engine::Quit(), std::string(); }},
};

Script::Script(const std::string& file) : m_name(file == "-" ? "standard input" : file) {
  m_file = file == "-" ? STDIN_FILENO : open(file.c_str(), O_RDONLY | O_CLOEXEC);
  if (m_file < 0) throw std::runtime_error("cannot read the script " + file);
}

Script::~Script() {
  if (m_file > STDIN_FILENO) close(m_file);
}

bool Script::ReadLine() {
  while (!m_at_end && m_text.find('\n') == m_text.npos) {
    pollfd source{m_file, POLLIN, 0};
    if (poll(&source, 1, 0) == 0) return false;
    char part[4096];
    const ssize_t size = read(m_file, part, sizeof part);
    m_at_end = size <= 0;
    if (size > 0) m_text.append(part, static_cast<std::size_t>(size));
  }
  m_is_over = m_text.empty();
  if (m_is_over) return false;
  const std::size_t end = std::min(m_text.find('\n'), m_text.size());
  m_line = Trim(m_text.substr(0, end));
  m_text.erase(0, end + 1);
  ++m_line_number;
  return true;
}

void Script::Step(float seconds) {
  if (m_is_over) return;
  m_wait -= seconds;
  if (!m_awaited.empty() && Hand::Find(m_awaited)) {
    m_wait = 0;
    m_awaited.clear();
  }
  if (m_wait > 0) return;
  if (!m_awaited.empty()) {
    m_failure = m_name + ":" + std::to_string(m_line_number) + ": " + m_line + ": it was not shown in time";
    m_is_over = true;
    return;
  }
  if (m_patience > 0) {
    m_patience -= seconds;
  } else {
    do {
      if (!ReadLine()) return;
    } while (m_line.empty() || m_line.front() == '#');
    m_patience = UsualPatience;
  }
  Run();
}

void Script::Run() {
  Words words;
  for (std::string_view each : Split(m_line, ' ')) {
    if (!each.empty()) words.push_back(each);
  }
  std::string problem;
  const auto command = std::ranges::find(Commands, words[0], &Command::Name);
  if (command == std::end(Commands)) {
    problem = "there is no such command";
  } else if (words.size() <= command->Fewest || words.size() > command->Most + 1) {
    problem = "it is written " + std::string(command->Name) + " " + std::string(command->Arguments);
  } else {
    problem = command->Run(*this, words);
  }
  if (!problem.empty() && command != std::end(Commands) && command->IsTouch && m_patience > 0) return;  // again
  m_patience = 0;
  if (problem.empty()) return;
  m_failure = m_name + ":" + std::to_string(m_line_number) + ": " + m_line + ": " + problem;
  m_is_over = true;
}

std::string Script::Wait(const Words& words) {
  const std::optional<float> seconds = ParseFloat(words[1]);
  m_wait = seconds.value_or(0);
  return seconds ? "" : "a number of seconds is missing";
}

std::string Script::WaitFor(const Words& words) {
  const std::optional<float> patience = words.size() > 2 ? ParseFloat(words[2]) : UsualPatience;
  if (!patience) return "\"" + std::string(words[2]) + "\" is no number of seconds";
  m_awaited = words[1];
  m_wait = *patience;
  return "";
}

std::string Script::Drag(const Words& words) {
  const std::optional<float> x = ParseFloat(words[2]), y = ParseFloat(words[3]);
  return x && y ? Hand::Drag(words[1], {*x, *y}) : "the way is two numbers, to the right and up";
}

std::string Script::Type(const Words& words) {
  const std::size_t name_end = static_cast<std::size_t>(words[1].data() - m_line.data()) + words[1].size();
  return Hand::Type(words[1], Trim(std::string_view(m_line).substr(name_end)));
}

std::string Script::Dump(const Words& words) {
  const SceneObject* object = words.size() > 1 ? Hand::Find(words[1]) : &Engine::Root();
  if (!object) return "it is not shown";
  Print(*object, 0);
  std::fflush(stdout);
  return "";
}

// A mere name goes to the folder of screenshots, a path where it leads.
std::string Script::Screenshot(const Words& words) {
  std::string path(words[1]);
  if (path.find('/') == path.npos) path = UserFolders::Screenshots() + "/" + path;
  return Screen::SaveImage(Stage::LastFrame(), path) ? "" : "the picture cannot be written";
}
