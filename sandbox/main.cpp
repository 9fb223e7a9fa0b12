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

// A login and a game server for this machine, to play and to test against.
//
//   sandbox [--keep DIR] [PORT [FOLDER]]
//
// The login server listens on the port, 21000 unless another is named, 0 for any free one; the first line it prints
// is "ready PORT", with the name of who played last. Standard input takes commands (see Commands.h), each of which it
// answers with "ok" or "what?". The end of its input ends the program, with status 1 if it has logged an error. Tables
// in the folder, laid out as content/ is, replace the game's.
//
// The world is forgotten then, unless it is to be kept: in the file "world" in DIR, or where DIR is "", among the
// player's data. Whoever knows SANDBOX_KEY, if that is set, is at home in each tribe without a password.

namespace {

// A closed terminal and a logout end the program as well as its input does, unless it was started to outlive them.
// Blocked in all threads, these signals wait to be read.
int TakeSignals() {
  sigset_t signals;
  sigemptyset(&signals);
  for (const int each : {SIGINT, SIGTERM, SIGHUP}) {
    if (struct sigaction known; sigaction(each, nullptr, &known) == 0 && known.sa_handler != SIG_IGN)
      sigaddset(&signals, each);
  }
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
  std::signal(SIGPIPE, SIG_IGN);  // nobody may be left to hear an answer
  return signalfd(-1, &signals, SFD_CLOEXEC);
}

void ReadLines(int signals, const std::function<void(const std::string&)>& take) {
  std::string text;
  for (;;) {
    pollfd sources[] = {{STDIN_FILENO, POLLIN, 0}, {signals, POLLIN, 0}};
    if (poll(sources, std::size(sources), -1) < 0 || sources[1].revents != 0) return;
    char part[4096];
    const ssize_t count = read(STDIN_FILENO, part, sizeof part);
    text.append(part, static_cast<std::size_t>(std::max<ssize_t>(count, 0)));
    if (count <= 0 && !text.empty()) take(text);
    if (count <= 0) return;
    for (std::size_t end = text.find('\n'); end != text.npos; end = text.find('\n')) {
      take(text.substr(0, end));
      text.erase(0, end + 1);
    }
  }
}

std::string PathOfWorld(const std::string& folder) {
  UserFolders::Open("tribe", folder);
  return UserFolders::Data() + "/world";
}

}  // namespace

int main(int count, char** arguments) {
  const bool is_kept = count > 2 && arguments[1] == std::string("--keep");
  const std::string folder_of_world = is_kept ? arguments[2] : "";
  if (is_kept) {
    count -= 2;
    arguments += 2;
  }
  const int port = count > 1 ? ParseInt(arguments[1]).value_or(-1) : 21000;
  if (port < 0 || count > 3) {
    std::cerr << "usage: sandbox [--keep DIR] [PORT [FOLDER]]\n";
    return 2;
  }
  // Standard output is for the answers to commands.
  static std::atomic<bool> has_failed = false;
  Log::Watch([](LogLevel level, const std::string& line) {
    if (level == LogLevel::Error || level == LogLevel::Warning) std::cerr << line << "\n";
    if (level == LogLevel::Error) has_failed = true;
  });
  const int signals = TakeSignals();
  const std::string content = Resources::FolderOfProgram();
  Resources::SetFolders({count > 2 ? arguments[2] : content, content});
  WorldFile file = is_kept ? WorldFile(PathOfWorld(folder_of_world)) : WorldFile();
  if (!BeginWorld([&file] { return file.Recall(); })) {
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
  login.Words = [&file] { return file.Words(); };
  if (const char* key = std::getenv("SANDBOX_KEY")) login.OwnersKey = key;
  std::cout << "ready " << login.GetNode().Port() << " " << login.LastPlayer() << std::endl;

  const Commands commands(login, game);
  std::atomic<bool> ended = false;
  std::thread input([&] {
    ReadLines(signals, [&](const std::string& line) {
      inbox.Post([&, line] { std::cout << (commands.Obey(line) ? "ok" : "what?") << std::endl; });
    });
    ended = true;
    inbox.Post([] {});
  });
  constexpr std::chrono::seconds TimeBetweenSaves(3);
  for (auto next_save = std::chrono::steady_clock::now(); !ended;) {
    inbox.Work(std::chrono::milliseconds(100));
    for (const auto pass :
         {TellOfNewBossRound, LetNeighboursStrike, EndHunts, EndContests, TellOfNewDay, TellOfNewRoads, AnswerPlayers})
      pass(game);
    FreeRecords();
    if (std::chrono::steady_clock::now() < next_save) continue;
    file.Save();
    TellOfFailingFile(game, file.IsFailing());
    next_save = std::chrono::steady_clock::now() + TimeBetweenSaves;
  }
  input.join();
  file.Finish();
  EndWorld();
  return has_failed;
}
