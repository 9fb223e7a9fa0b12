#include "platform/program/Options.h"

#include <algorithm>
#include <stdexcept>
#include <string_view>

#include "platform/base/Text.h"

namespace {

struct Option {
  std::string_view Name;
  std::string_view ValueName;  // "" if the option takes no value
  std::string_view Help;
  bool (*Apply)(Options& options, std::string_view value);  // returns false if the value is not valid
};

// Reads a size such as "1536x768". Returns false if the text is no size, or one that is too small or too large.
bool ReadResolution(Options& options, std::string_view value) {
  const auto sides = Split(value, 'x');
  const auto width = ParseInt(sides.front()), height = ParseInt(sides.back());
  const auto fits = [](std::optional<int> side) { return side && *side >= 100 && *side <= 16'384; };
  if (sides.size() != 2 || !fits(width) || !fits(height)) return false;
  options.Width = *width;
  options.Height = *height;
  return true;
}

// Reads the server from "host:port". Returns false if the host is missing or the port is no valid number.
template <bool IsSandbox>
bool ReadServer(Options& options, std::string_view value) {
  const std::size_t colon = value.rfind(':');
  if (colon == value.npos || colon == 0) return false;
  const std::optional<int> port = ParseInt(value.substr(colon + 1));
  options.LoginServer = value;
  options.IsSandbox = IsSandbox;
  return port && *port > 0 && *port < 65'536;
}

template <auto Flag, bool Value = true>
bool Set(Options& options, std::string_view) {
  options.*Flag = Value;
  return true;
}

template <auto Text>
bool SetText(Options& options, std::string_view value) {
  options.*Text = value;
  return !value.empty();
}

constexpr Option Known[] = {
    {"--windowed", "", "run in a window (default)", Set<&Options::Fullscreen, false>},
    {"--fullscreen", "", "run on the full screen", Set<&Options::Fullscreen>},
    {"--resolution", "WxH", "size of the window in pixels; by default the largest multiple of 1536x768 that fits",
     ReadResolution},
    {"--login-server", "HOST:PORT", "login server to use", ReadServer<false>},
    {"--sandbox", "HOST:PORT", "use a sandbox that is already running", ReadServer<true>},
    {"--data", "DIR", "folder for settings, logs and screenshots", SetText<&Options::DataFolder>},
    {"--script", "FILE", "play by the commands in FILE; with -, by those from standard input",
     SetText<&Options::Script>},
    {"--strict", "", "end the script with a failure when an error is logged", Set<&Options::Strict>},
    {"--headless", "", "run without display and sound until the script ends", Set<&Options::Headless>},
    {"--version", "", "print the version", Set<&Options::Version>},
    {"--help", "", "print this help", Set<&Options::Help>},
};

}  // namespace

// Reads the options of the command line. If they are not valid, throws std::invalid_argument with a message for the
// user.
Options Options::Read(std::span<char*> arguments) {
  Options options;
  for (std::size_t i = 0; i < arguments.size(); ++i) {
    const std::string name = arguments[i];
    const auto option = std::ranges::find(Known, name, &Option::Name);
    if (option == std::end(Known)) throw std::invalid_argument("there is no option " + name + "; see --help");
    const std::string value_name(option->ValueName);
    std::string value;
    if (!value_name.empty()) {
      ++i;  // the value is the next argument
      if (i == arguments.size()) throw std::invalid_argument(name + " needs " + value_name);
      value = arguments[i];
    }
    const bool is_valid = option->Apply(options, value);
    if (!is_valid) throw std::invalid_argument(name + " needs " + value_name + ", not \"" + value + "\"");
  }
  const bool starts_game = !options.Help && !options.Version;
  if (starts_game && options.Headless && options.Script.empty()) {
    throw std::invalid_argument("--headless needs --script: nobody could tell the game what to do");
  }
  return options;
}

std::string Options::HelpText() {
  std::string text;
  for (const Option& each : Known) {
    std::string line = "  " + std::string(each.Name) + " " + std::string(each.ValueName);
    line.resize(std::max<std::size_t>(line.size() + 1, 28), ' ');
    text += line + std::string(each.Help) + "\n";
  }
  return text;
}
