#pragma once

#include <functional>
#include <map>
#include <string>

#include "model/base/Held.h"
#include "sandbox/Node.h"

class TribeInst;

// Keeps the tribes of its players and applies the rules of the game to what they ask for.
class GameServer {
 public:
  // Tells the account behind the token of a login, 0 for a wrong one.
  using FindAccount = std::function<int(const std::string& token)>;

  GameServer(Inbox& inbox, FindAccount find_account);

  Node& GetNode() { return m_node; }
  bool RefusesTokens = false;
  bool IsUnderAttack = false;  // every tribe, as far as its player is told
  void ForceOff();             // all players

 private:
  TribeInst* TribeOf(int client) const;
  void AnswerLogins(const FindAccount& find_account);
  void AnswerTribes();
  void AnswerBuildings();

  Node m_node;
  std::map<int, int> m_accounts;            // of the clients
  std::map<int, Held<TribeInst>> m_tribes;  // by account
};
