#include "platform/program/Script.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <span>
#include <stdexcept>

#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"
#include "platform/storage/UserFolders.h"
#include "platform/ui/Stage.h"
#include "platform/ui/touch/Hand.h"
#include "platform/ui/widgets/Label.h"
#include "platform/ui/widgets/TextInput.h"

namespace {

constexpr float UsualTimeLimit = 30;  // seconds

std::string TextOn(const SceneObject& object) {
  if (const Label* label = object.Get<Label>()) return label->Text();
  if (const TextInput* input = object.Get<TextInput>()) return input->ShownText();
  return "";
}

// Prints the tree of visible objects, each with its components and its text.
void Print(const SceneObject& object, int depth) {
  if (!object.IsShown()) return;
  std::string line = std::string(static_cast<std::size_t>(depth) * 2, ' ') + object.Name();
  for (const Component* each : object.All<Component>()) line += " " + each->Class().Name;
  const std::string text = TextOn(object);
  if (!text.empty()) line += " \"" + text + "\"";
  std::puts(line.c_str());
  for (const SceneObject* each : object.Children()) Print(*each, depth + 1);
}

// Runs a gesture that takes the name of an object and a number.
std::string RunWithAmount(std::string (*gesture)(std::string_view, float), const std::vector<std::string_view>& words) {
  const std::optional<float> amount = ParseFloat(words[2]);
  return amount ? gesture(words[1], *amount) : "the amount is a number";
}

}  // namespace

struct Script::Command {
  std::string_view Name, Arguments;
  std::size_t Fewest, Most;  // how many words may follow the name
  std::string (*Run)(Script& script, const Words& words);
  bool IsRepeated = false;  // if it fails, it is tried again while m_retry_seconds lasts
};

const Script::Command Script::Commands[] = {
    {"wait", "SECONDS", 1, 1, [](Script& script, const Words& words) { return script.Wait(words); }},
    {"wait-for", "NAME [SECONDS]", 1, 2, [](Script& script, const Words& words) { return script.WaitFor(words); }},
    {"haste", "TIMES", 1, 1, [](Script& script, const Words& words) { return script.Hasten(words); }},
    {"click", "NAME", 1, 1, [](Script&, const Words& words) { return Hand::Click(words[1]); }, true},
    {"touch", "NAME", 1, 1, [](Script&, const Words& words) { return Hand::Touch(words[1]); }, true},
    {"touch-until", "GOAL NAME...", 2, 9, [](Script& script, const Words& words) { return script.TouchUntil(words); },
     true},
    {"press", "NAME", 1, 1, [](Script&, const Words& words) { return Hand::Press(words[1]); }, true},
    {"release", "NAME", 1, 1, [](Script&, const Words& words) { return Hand::Release(words[1]); }},
    {"drag", "NAME DX DY", 3, 3, [](Script& script, const Words& words) { return script.Drag(words); }, true},
    {"roll", "NAME STEPS", 2, 2, [](Script&, const Words& words) { return RunWithAmount(Hand::Roll, words); }, true},
    {"pinch", "NAME UNITS", 2, 2, [](Script&, const Words& words) { return RunWithAmount(Hand::Pinch, words); }, true},
    {"type", "NAME TEXT", 1, 1'000, [](Script& script, const Words& words) { return script.Type(words); }, true},
    {"expect", "NAME TEXT", 1, 1'000, [](Script& script, const Words& words) { return script.Expect(words); }, true},
    {"tell", "WORDS", 1, 1'000, [](Script& script, const Words& words) { return script.Tell(words); }},
    {"tolerate", "TEXT", 1, 1'000,
     [](Script& script, const Words& words) {
       return script.m_tolerated.emplace_back(script.RestAfter(words[0])), std::string();
     }},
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

// Reads from the file until m_text has a whole line, or the file has ended. Returns false if the rest of the line has
// not arrived yet.
bool Script::ReceiveLine() {
  while (!m_is_file_read && m_text.find('\n') == m_text.npos) {
    constexpr int DontWait = 0;
    pollfd input{m_file, POLLIN, 0};
    const bool has_input = poll(&input, 1, DontWait) != 0;
    if (!has_input) return false;
    char part[4096];
    const ssize_t size = read(m_file, part, sizeof part);
    m_is_file_read = size <= 0;
    if (size > 0) m_text.append(part, static_cast<std::size_t>(size));
  }
  return true;
}

// Moves the next line of the script into m_line. Returns false if it has not arrived yet, or the script is over.
bool Script::ReadLine() {
  if (!ReceiveLine()) return false;
  m_is_over = m_text.empty();  // nothing is left of the script
  if (m_is_over) return false;
  const std::size_t end = std::min(m_text.find('\n'), m_text.size());  // the last line may have no line break
  m_line = Trim(m_text.substr(0, end));
  m_text.erase(0, end + 1);
  ++m_line_number;
  return true;
}

// Reads the next line that is neither empty nor a comment. Returns false if no such line has arrived.
bool Script::ReadCommand() {
  while (ReadLine()) {
    const bool is_command = !m_line.empty() && m_line.front() != '#';
    if (is_command) return true;
  }
  return false;
}

// Called in each frame. If a command is waiting, counts down its time. Returns true if the script can go on.
bool Script::HasWaited(float seconds, float real_seconds) {
  if (!m_awaited_condition) {  // the command only waits until its time is over, or does not wait at all
    m_wait_seconds -= seconds;
    return !(m_wait_seconds > 0);
  }
  // Here, m_wait_seconds is a time limit in real seconds: servers do not answer faster if the game runs faster.
  m_wait_seconds -= real_seconds;
  const bool has_happened = m_awaited_condition();  // what the command waits for, such as an answer
  if (has_happened) {
    m_wait_seconds = 0;
    m_awaited_condition = nullptr;
    return !m_is_over;  // the call of m_awaited_condition may have ended the script with an error
  }
  const bool has_time_left = m_wait_seconds > 0;
  if (!has_time_left) Fail(m_timeout_message);
  return false;
}

// Goes on with the script: waits, repeats the present command until it works, or reads and runs the next one.
void Script::Step(float seconds) {
  if (m_is_strict) CheckLog();  // may end the script because of a logged error
  if (m_is_over) return;
  // The script's command "haste" lets `seconds` pass faster than real time. That must not shorten the time limits.
  const float real_seconds = seconds / m_haste;
  if (!HasWaited(seconds, real_seconds)) return;
  const bool is_command_done = !(m_retry_seconds > 0);
  if (is_command_done) {
    if (!ReadCommand()) return;
    m_retry_seconds = UsualTimeLimit;
  } else {
    m_retry_seconds -= real_seconds;
  }
  Run();
}

// Runs the command in m_line. If a command such as "click" fails, Step runs it again in the next frames, and counts
// m_retry_seconds down.
void Script::Run() {
  Words words;
  for (std::string_view each : Split(m_line, ' ')) {
    if (!each.empty()) words.push_back(each);
  }
  const auto command = std::ranges::find(Commands, words[0], &Command::Name);
  if (command == std::end(Commands)) return Fail("there is no such command");  // ends the script
  const std::size_t argument_count = words.size() - 1;
  if (argument_count < command->Fewest || argument_count > command->Most) {
    return Fail("it is written " + std::string(command->Name) + " " + std::string(command->Arguments));
  }
  const std::string problem = command->Run(*this, words);
  const bool has_worked = problem.empty();
  const bool is_tried_again = !has_worked && command->IsRepeated && m_retry_seconds > 0;
  if (is_tried_again) return;
  m_retry_seconds = 0;  // no more tries: Step reads the next command
  if (!has_worked) Fail(problem);
}

void Script::Fail(const std::string& problem) {
  m_failure = m_name + ":" + std::to_string(m_line_number) + ": " + m_line + ": " + problem;
  m_is_over = true;
}

void Script::FailOnErrors(std::vector<std::string> tolerated) {
  m_is_strict = true;
  m_tolerated = std::move(tolerated);
}

// Lets the script fail if an error was logged that it does not tolerate.
void Script::CheckLog() {
  for (const std::string& error : Log::TakeErrors()) {
    const auto excuses = [&error](const std::string& text) { return error.find(text) != error.npos; };
    if (std::ranges::none_of(m_tolerated, excuses)) return Fail("an error was logged: " + error);
  }
}

// Returns the part of m_line after the word. `word` must point into m_line.
std::string_view Script::RestAfter(std::string_view word) const {
  return Trim(std::string_view(m_line).substr(static_cast<std::size_t>(word.data() - m_line.data()) + word.size()));
}

std::string Script::Wait(const Words& words) {
  const std::optional<float> seconds = ParseFloat(words[1]);
  m_wait_seconds = seconds.value_or(0);
  return seconds ? "" : "a number of seconds is missing";
}

std::string Script::Hasten(const Words& words) {
  const float times = ParseFloat(words[1]).value_or(0);
  if (!(times >= 1)) return "it takes a number from 1 up";
  m_haste = times;
  return "";
}

std::string Script::WaitFor(const Words& words) {
  const std::optional<float> patience = words.size() > 2 ? ParseFloat(words[2]) : UsualTimeLimit;
  if (!patience) return "\"" + std::string(words[2]) + "\" is no number of seconds";
  m_awaited_condition = [name = std::string(words[1])] { return Hand::Find(name) != nullptr; };
  m_timeout_message = "it was not shown in time";
  m_wait_seconds = *patience;
  return "";
}

// The script command "touch-until GOAL NAME..." taps one of the named objects again and again, until GOAL is visible.
// Each call of this function taps once at most, and Step repeats the call.
std::string Script::TouchUntil(const Words& words) {
  constexpr float MostTaps = 200;
  constexpr float SecondsBetweenTaps = 0.25f;
  const std::string_view goal = words[1];
  const auto names = std::span(words).subspan(2);
  const bool is_goal_shown = Hand::Find(goal) != nullptr;
  if (is_goal_shown) {
    m_taps = 0;
    return "";
  }
  const auto try_tap = [](std::string_view name) { return Hand::Touch(name).empty(); };
  const bool has_tapped = std::ranges::any_of(names, try_tap);  // any_of stops at the first object that is tapped
  if (has_tapped) {
    ++m_taps;
    // The server answers in real time, however fast the game runs. So a faster game may tap more often.
    const bool may_go_on = static_cast<float>(m_taps) < MostTaps * m_haste;
    m_retry_seconds = may_go_on ? UsualTimeLimit : 0;  // 0: the script fails now
    m_wait_seconds = SecondsBetweenTaps;
  }
  return "it does not come";  // the script's error if the object `goal` does not appear in time
}

std::string Script::Drag(const Words& words) {
  const std::optional<float> x = ParseFloat(words[2]), y = ParseFloat(words[3]);
  return x && y ? Hand::Drag(words[1], {*x, *y}) : "the way is two numbers, to the right and up";
}

std::string Script::Type(const Words& words) { return Hand::Type(words[1], RestAfter(words[1])); }

std::string Script::Expect(const Words& words) {
  if (Hand::Reads(words[1], RestAfter(words[1]))) return "";
  return Hand::Find(words[1]) ? "it reads \"" + Hand::Read(words[1]) + "\"" : "it is not shown";
}

// Sends the words to another program, such as the test server, and lets the script wait for the answer "ok".
std::string Script::Tell(const Words& words) {
  const bool is_sent = m_peer.Tell(RestAfter(words[0]));
  if (!is_sent) return "there is nobody to tell";
  m_awaited_condition = [this] {
    const std::optional<std::string> answer = m_peer.TakeAnswer();
    if (answer && answer != "ok") Fail("the answer is \"" + *answer + "\"");
    return answer.has_value();
  };
  m_timeout_message = "no answer came";
  m_wait_seconds = UsualTimeLimit;
  return "";  // no error
}

std::string Script::Dump(const Words& words) {
  const SceneObject* object = words.size() > 1 ? Hand::Find(words[1]) : &Engine::Root();
  if (!object) return "it is not shown";
  Print(*object, 0);
  std::fflush(stdout);
  return "";
}

// Saves the last frame as a picture, by default in the folder for screenshots.
std::string Script::Screenshot(const Words& words) {
  std::string path(words[1]);
  if (path.find('/') == path.npos) path = UserFolders::Screenshots() + "/" + path;
  return Screen::SaveImage(Stage::LastFrame(), path) ? "" : "the picture cannot be written";
}
