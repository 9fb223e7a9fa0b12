#include <atomic>
#include <chrono>
#include <csignal>
#include <iostream>
#include <sstream>
#include <string>
#include <thread>

#include "model/base/Held.h"
#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/storage/Resources.h"
#include "sandbox/GameServer.h"
#include "sandbox/LoginServer.h"
#include "sandbox/World.h"

// A login and a game server for this machine, to play and to test against.
//
//   sandbox [PORT]
//
// The login server listens on the port, 21000 unless another is named, 0 for any free one; the first line it prints
// is "ready PORT". Standard input takes commands, a line each, and its end ends the program:
//
//   login|game good|silent|refusing|cut-off|nonsense    how a server answers from now on
//   login|game delay SECONDS                            how long it takes over that
//   login|game drop                                     ends all connections
//   login|game close, login|game open                   the same, and takes no new ones until it opens again
//   login offline|online                                what the announcements say
//   login no-servers|servers                            whether there is a game server to choose
//   game refuse-tokens|accept-tokens, game attack|peace, game force-off

namespace {

bool SetBehaviour(Node& node, const std::string& word) {
  using Kind = Mischief::Kind;
  const std::pair<const char*, Kind> kinds[] = {{"good", Kind::None},
                                                {"silent", Kind::Silent},
                                                {"refusing", Kind::Refusing},
                                                {"cut-off", Kind::CutOff},
                                                {"nonsense", Kind::Nonsense}};
  for (const auto& [name, kind] : kinds) {
    if (word != name) continue;
    node.Behaviour.What = kind;
    return true;
  }
  return false;
}

bool Obey(const std::string& line, LoginServer& login, GameServer& game) {
  std::istringstream words(line);
  std::string server, word, value;
  words >> server >> word >> value;
  const bool is_login = server == "login";
  if (!is_login && server != "game") return false;
  Node& node = is_login ? login.GetNode() : game.GetNode();
  if (SetBehaviour(node, word)) return true;
  static int closed_port[2];
  if (word == "delay") {
    node.Behaviour.Delay = ParseFloat(value).value_or(0);
  } else if (word == "drop") {
    node.DropClients();
  } else if (word == "close") {
    closed_port[is_login] = node.Port();
    node.Close();
  } else if (word == "open") {
    return node.Open(closed_port[is_login]);
  } else if (is_login && (word == "offline" || word == "online")) {
    login.IsOffline = word == "offline";
  } else if (is_login && (word == "no-servers" || word == "servers")) {
    login.HasGameServer = word == "servers";
  } else if (!is_login && (word == "refuse-tokens" || word == "accept-tokens")) {
    game.RefusesTokens = word == "refuse-tokens";
  } else if (!is_login && (word == "attack" || word == "peace")) {
    game.IsUnderAttack = word == "attack";
  } else if (!is_login && word == "force-off") {
    game.ForceOff();
  } else {
    return false;
  }
  return true;
}

}  // namespace

int main(int count, char** arguments) {
  const int port = count > 1 ? ParseInt(arguments[1]).value_or(-1) : 21000;
  if (port < 0 || count > 2) {
    std::cerr << "usage: sandbox [PORT]\n";
    return 2;
  }
  // Standard output is for the answers to commands.
  Log::Watch([](LogLevel level, const std::string& line) {
    if (level == LogLevel::Error || level == LogLevel::Warning) std::cerr << line << "\n";
  });
  Resources::SetFolders({CONTENT});
  BeginWorld();

  Inbox inbox;
  LoginServer login(inbox);
  GameServer game(inbox, [&login](const std::string& token) { return login.AccountOf(token); });
  if (!game.GetNode().Open(0) || !login.GetNode().Open(port)) {
    std::cerr << "sandbox: port " << port << " is taken, perhaps by another sandbox\n";
    return 1;
  }
  login.GamePort = game.GetNode().Port();
  std::cout << "ready " << login.GetNode().Port() << std::endl;

  std::atomic<bool> ended = false;
  std::thread commands([&] {
    for (std::string line; std::getline(std::cin, line);) {
      inbox.Post([&, line] { std::cout << (Obey(line, login, game) ? "ok" : "what?") << std::endl; });
    }
    ended = true;
    inbox.Post([] {});
  });
  while (!ended) {
    inbox.Work(std::chrono::milliseconds(100));
    FreeRecords();
  }
  commands.join();
}
