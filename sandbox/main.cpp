#include <atomic>
#include <chrono>
#include <functional>
#include <iostream>
#include <map>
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

// What can be told, by its words. A number that follows them is the argument.
using Commands = std::map<std::string, std::function<void(float)>>;

void AddCommandsFor(Node& node, const std::string& name, Commands& commands) {
  using Kind = Mischief::Kind;
  const std::pair<const char*, Kind> kinds[] = {{" good", Kind::None},
                                                {" silent", Kind::Silent},
                                                {" refusing", Kind::Refusing},
                                                {" cut-off", Kind::CutOff},
                                                {" nonsense", Kind::Nonsense}};
  for (const auto& [word, kind] : kinds) {
    commands[name + word] = [&node, kind = kind](float) { node.Behaviour.What = kind; };
  }
  commands[name + " delay"] = [&node](float seconds) { node.Behaviour.Delay = seconds; };
  commands[name + " drop"] = [&node](float) { node.DropClients(); };
  commands[name + " close"] = [&node](float) { node.Close(); };
  commands[name + " open"] = [&node, port = node.Port()](float) { node.Open(port); };
}

Commands MakeCommands(LoginServer& login, GameServer& game) {
  Commands commands{
      {"login offline", [&](float) { login.IsOffline = true; }},
      {"login online", [&](float) { login.IsOffline = false; }},
      {"login no-servers", [&](float) { login.HasGameServer = false; }},
      {"login servers", [&](float) { login.HasGameServer = true; }},
      {"game refuse-tokens", [&](float) { game.RefusesTokens = true; }},
      {"game accept-tokens", [&](float) { game.RefusesTokens = false; }},
      {"game attack", [&](float) { game.IsUnderAttack = true; }},
      {"game peace", [&](float) { game.IsUnderAttack = false; }},
      {"game force-off", [&](float) { game.ForceOff(); }},
  };
  AddCommandsFor(login.GetNode(), "login", commands);
  AddCommandsFor(game.GetNode(), "game", commands);
  return commands;
}

bool Obey(const std::string& line, const Commands& commands) {
  std::istringstream words(line);
  std::string server, order, value;
  words >> server >> order >> value;
  const auto command = commands.find(server + " " + order);
  if (command == commands.end()) return false;
  command->second(ParseFloat(value).value_or(0));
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

  const Commands commands = MakeCommands(login, game);
  std::atomic<bool> ended = false;
  std::thread input([&] {
    for (std::string line; std::getline(std::cin, line);) {
      inbox.Post([&, line] { std::cout << (Obey(line, commands) ? "ok" : "what?") << std::endl; });
    }
    ended = true;
    inbox.Post([] {});
  });
  while (!ended) {
    inbox.Work(std::chrono::milliseconds(100));
    FreeRecords();
  }
  input.join();
}
