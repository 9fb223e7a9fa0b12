#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "sandbox/Node.h"

class TribeInst;
struct Answer;

// The game server: checks logins, passes the requests of players to the functions in answers/, and sends messages to
// players.
class GameServer {
 public:
  // Returns the account that has logged in with this token, or 0 if the token is wrong.
  using FindAccount = std::function<int(const std::string& token)>;

  GameServer(Inbox& inbox, FindAccount find_account);

  Node& GetNode() { return m_node; }
  std::vector<TribeInst*> Tribes() const;  // the tribes of all players
  std::vector<TribeInst*> TribesOnline() const;
  std::vector<TribeInst*> TribesAtHome() const;  // of players who have entered the village and are not in a battle
  void Push(const TribeInst& tribe, QoNwkPacket message);  // does nothing if the player is offline

  bool RefusesTokens = false;
  void ForceOff();  // disconnects all players
  // For tests: BeginAttack pretends that the tribes of all players are under attack. Players who log in then have to
  // wait for EndAttack.
  void BeginAttack();
  void EndAttack();

 private:
  void AddLoginHandlers();
  void LogIn(Call& call);
  void SendAnnouncement(Call& call);
  void AddTribeHandlers();
  void CreateTribe(Call& call);
  void Handle(const Answer& answer, Call& call);
  TribeInst* TribeOf(int client) const;
  void Disconnect(int client);
  void OnClientLeft(int client);

  Inbox& m_inbox;
  Node m_node;
  const FindAccount m_find_account;
  std::map<int, int> m_accounts;       // id of the account that has logged in, by the id of the client
  std::map<int, TribeInst*> m_tribes;  // tribe of each player, by the id of the account
  // For each client, by its id: when its player was last seen in the village or on the sea map.
  std::map<int, double> m_last_seen_at_home;
  std::optional<double> m_attack_start_oa;  // when the simulated attack has begun; empty if there is none
};
