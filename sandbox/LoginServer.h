#pragma once

#include <functional>
#include <map>
#include <string>

#include "sandbox/Node.h"
#include "sandbox/world/Kept.h"

// Keeps accounts, and tells where the game server is.
class LoginServer {
 public:
  explicit LoginServer(Inbox& inbox);

  Node& GetNode() { return m_node; }
  int GamePort = 0;
  bool HasGameServer = true;
  bool IsOffline = false;                                  // the announcements say so
  std::function<std::string()> Words = [] { return ""; };  // what else they say: how long the world lasts
  std::string OwnersKey;  // lets whoever has started this server into each tribe, in place of a password; "" for none

  // The account behind the token of a login; 0 for any other text.
  int AccountOf(const std::string& token) const;
  // The name of the account that was played last; "" without one.
  std::string LastPlayer() const;

 private:
  struct Account {
    int ID = 0;
    std::string PasswordHash;
    FIELDS(Account, ID, PasswordHash)
  };

  void AnswerAnyone();
  void AnswerLogins();
  void LogIn(Call& call, const Account& account);
  void Register(Call& call, const std::string& name, const std::string& password);
  void WriteServers(QoNwkPacket& reply) const;

  Node m_node;
  Kept<std::map<std::string, Account>> m_accounts{"Accounts"};  // by name
  std::map<std::string, int> m_tokens;
};
