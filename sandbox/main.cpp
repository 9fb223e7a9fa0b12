#include <atomic>
#include <chrono>
#include <iostream>
#include <string>
#include <thread>

#include "model/base/CommonManager.h"
#include "model/base/Held.h"
#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/storage/Resources.h"
#include "sandbox/Commands.h"
#include "sandbox/GameServer.h"
#include "sandbox/LoginServer.h"
#include "sandbox/answers/Pushes.h"
#include "sandbox/world/World.h"

// A login and a game server for this machine, to play and to test against.
//
//   sandbox [PORT [FOLDER]]
//
// The login server listens on the port, 21000 unless another is named, 0 for any free one; the first line it prints
// is "ready PORT". Standard input takes commands (see Commands.h), each of which it answers with "ok" or "what?".
// The end of its input ends the program. Tables in the folder, laid out as content/ is, replace the game's.

int main(int count, char** arguments) {
  const int port = count > 1 ? ParseInt(arguments[1]).value_or(-1) : 21000;
  if (port < 0 || count > 3) {
    std::cerr << "usage: sandbox [PORT [FOLDER]]\n";
    return 2;
  }
  // Standard output is for the answers to commands.
  Log::Watch([](LogLevel level, const std::string& line) {
    if (level == LogLevel::Error || level == LogLevel::Warning) std::cerr << line << "\n";
  });
  Resources::SetFolders({count > 2 ? arguments[2] : CONTENT, CONTENT});
  if (!BeginWorld()) {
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
  std::cout << "ready " << login.GetNode().Port() << std::endl;

  const Commands commands(login, game);
  std::atomic<bool> ended = false;
  std::thread input([&] {
    for (std::string line; std::getline(std::cin, line);) {
      inbox.Post([&, line] { std::cout << (commands.Obey(line) ? "ok" : "what?") << std::endl; });
    }
    ended = true;
    inbox.Post([] {});
  });
  while (!ended) {
    inbox.Work(std::chrono::milliseconds(100));
    for (const auto pass : {TellOfNewBossRound, EndHunts, EndContests, TellOfNewDay, TellOfNewRoads}) pass(game);
    FreeRecords();
  }
  input.join();
  CommonManager::ClearAllInsts();  // some hold each other
  FreeRecords();
}
