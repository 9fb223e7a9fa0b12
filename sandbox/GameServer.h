#pragma once

#include <functional>
#include <map>
#include <string>

#include "data/ProductStack.h"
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
  using TribeHandler = std::function<void(Call&, TribeInst&)>;

  void AnswerLogins(const FindAccount& find_account);
  void AnswerTribes();
  void AnswerBuildings();
  void AnswerBattles();

  // For the requests of players who have a tribe.
  void OnTribe(NetProtocol id, TribeHandler handler);
  TribeInst* TribeOf(int client) const;
  // What the client does not count itself
  void PushStocks(int client, TribeInst& tribe, const ProductStacks& products);
  void PushExp(int client, const TribeInst& tribe);

  Node m_node;
  std::map<int, int> m_accounts;            // of the clients
  std::map<int, Held<TribeInst>> m_tribes;  // by account
};
