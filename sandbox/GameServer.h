#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "sandbox/Node.h"

class TribeInst;
struct Answer;

// Lets players in, hands their requests to the answers, and knows the way from a tribe to its player.
class GameServer {
 public:
  // Tells the account behind the token of a login, 0 for a wrong one.
  using FindAccount = std::function<int(const std::string& token)>;

  GameServer(Inbox& inbox, FindAccount find_account);

  Node& GetNode() { return m_node; }
  std::vector<TribeInst*> Tribes() const;  // of all players
  std::vector<TribeInst*> TribesOnline() const;
  std::vector<TribeInst*> TribesAtHome() const;            // whose players see what they are told
  void Push(const TribeInst& tribe, QoNwkPacket message);  // if its player is there

  bool RefusesTokens = false;
  void ForceOff();  // all players
  // On every tribe, as far as its player is told.
  void BeginAttack();
  void EndAttack();

 private:
  void AnswerLogins(const FindAccount& find_account);
  void AnswerTribes();
  void Give(const Answer& answer, Call& call);
  TribeInst* TribeOf(int client) const;
  void SendAway(int client);
  void OnClientLeft(int client);

  Inbox& m_inbox;
  Node m_node;
  std::map<int, int> m_accounts;       // of the clients
  std::map<int, TribeInst*> m_tribes;  // by account
  std::map<int, double> m_home_since;  // for each client, when it last came home
  std::optional<double> m_attack_start_oa;
};
