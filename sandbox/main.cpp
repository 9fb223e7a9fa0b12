#include <poll.h>
#include <sys/signalfd.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <functional>
#include <iostream>
#include <string>
#include <thread>

#include "model/base/RecordPtr.h"
#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/storage/Resources.h"
#include "platform/storage/UserFolders.h"
#include "sandbox/Commands.h"
#include "sandbox/GameServer.h"
#include "sandbox/LoginServer.h"
#include "sandbox/WorldFile.h"
#include "sandbox/answers/Pushes.h"
#include "sandbox/world/World.h"

// The sandbox: a small login server and game server for playing and testing on one machine. It reads commands from its
// standard input (see Commands.h).
//
//   sandbox [--keep DIR] [PORT [FOLDER]]
//
//   --keep DIR   saves the world in the file DIR/world; if DIR is "", in the folder for the player's data
//   PORT         port of the login server; 21000 by default, 0 for any free one
//   FOLDER       files in this folder replace those of content/

namespace {

// Returns a file descriptor that reports the signals to end the program. The program can then save the world before it
// ends.
int OpenSignals() {
  sigset_t signals;
  sigemptyset(&signals);
  for (const int each : {SIGINT, SIGTERM, SIGHUP}) {
    struct sigaction current;
    const bool is_ignored = sigaction(each, nullptr, &current) != 0 || current.sa_handler == SIG_IGN;
    if (!is_ignored) sigaddset(&signals, each);  // under nohup, SIGHUP must stay ignored
  }
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
  std::signal(SIGPIPE, SIG_IGN);  // otherwise printing would end the program if nobody reads its output any more
  return signalfd(-1, &signals, SFD_CLOEXEC);
}

// Calls `handle` for each line of the standard input, until the input ends or a signal asks the program to end.
void ReadLines(int signal_fd, const std::function<void(const std::string&)>& handle) {
  std::string text;  // the input that was not handled yet
  for (;;) {
    constexpr int NoTimeout = -1;
    pollfd sources[] = {{STDIN_FILENO, POLLIN, 0}, {signal_fd, POLLIN, 0}};
    const bool has_failed = poll(sources, std::size(sources), NoTimeout) < 0;
    const bool has_signal = sources[1].revents != 0;
    if (has_failed || has_signal) return;
    char part[4096];
    const ssize_t count = read(STDIN_FILENO, part, sizeof part);
    if (count <= 0) {
      if (!text.empty()) handle(text);  // the last line may have no line break
      return;
    }
    text.append(part, static_cast<std::size_t>(count));
    for (std::size_t end = text.find('\n'); end != text.npos; end = text.find('\n')) {
      handle(text.substr(0, end));
      text.erase(0, end + 1);
    }
  }
}

std::string PathOfWorld(const std::string& folder) {
  UserFolders::Open("tribe", folder);
  return UserFolders::Data() + "/world";
}

// Makes the changes that happen in the world without a request, while time passes. Called several times a second.
void UpdateWorld(GameServer& game) {
  PushNewBossRound(game);
  LetNeighboursAttackBoss(game);
  EndFinishedHunts(game);
  EndFinishedContests(game);
  BeginNewDayIfDue(game);
  PushNewEliteLevels(game);
  LetNeighboursHelp(game);
  FreeRecords();
}

}  // namespace

int main(int count, char** arguments) {
  const bool is_saved = count > 2 && arguments[1] == std::string("--keep");
  const std::string folder_of_world = is_saved ? arguments[2] : "";
  if (is_saved) {
    count -= 2;
    arguments += 2;
  }
  const int port = count > 1 ? ParseInt(arguments[1]).value_or(-1) : 21000;
  if (port < 0 || count > 3) {
    std::cerr << "usage: sandbox [--keep DIR] [PORT [FOLDER]]\n";
    return 2;
  }
  // Errors and warnings go to the standard error output, because the standard output is for the answers to commands.
  static std::atomic<bool> has_failed = false;
  Log::Watch([](LogLevel level, const std::string& line) {
    if (level == LogLevel::Error || level == LogLevel::Warning) std::cerr << line << "\n";
    if (level == LogLevel::Error) has_failed = true;
  });
  const int signal_fd = OpenSignals();
  const std::string content = Resources::FolderOfProgram();
  Resources::SetFolders({count > 2 ? arguments[2] : content, content});
  WorldFile file = is_saved ? WorldFile(PathOfWorld(folder_of_world)) : WorldFile();
  if (!BeginWorld([&file] { return file.Load(); })) {
    std::cerr << Resources::Damage() << "\n";
    return 1;
  }

  Inbox inbox;
  LoginServer login(inbox);
  GameServer game(inbox, [&login](const std::string& token) { return login.AccountOf(token); });
  if (!game.GetNode().Open(0) || !login.GetNode().Open(port)) {
    std::cerr << "sandbox: port " << port << " is taken, perhaps by another sandbox\n";
    return 1;
  }
  login.GamePort = game.GetNode().Port();
  login.SaveInfo = [&file] { return file.InfoForPlayer(); };
  if (const char* key = std::getenv("SANDBOX_KEY")) login.OwnersKey = key;
  std::cout << "ready " << login.GetNode().Port() << " " << login.LastPlayer() << std::endl;

  const Commands commands(login, game);
  std::atomic<bool> ended = false;
  std::thread input([&] {
    ReadLines(signal_fd, [&](const std::string& line) {
      inbox.Post([&, line] { std::cout << (commands.Run(line) ? "ok" : "what?") << std::endl; });
    });
    ended = true;
    inbox.Post([] {});  // wakes the main thread
  });
  constexpr std::chrono::seconds TimeBetweenSaves(3);
  for (auto next_save = std::chrono::steady_clock::now(); !ended;) {
    inbox.Work(std::chrono::milliseconds(100));
    UpdateWorld(game);
    if (std::chrono::steady_clock::now() < next_save) continue;
    file.Save();
    WarnIfSavingFails(game, file.IsFailing());
    next_save = std::chrono::steady_clock::now() + TimeBetweenSaves;
  }
  input.join();
  file.SaveAndWait();
  EndWorld();
  return has_failed;
}
