#pragma once

#include <map>
#include <string>

#include "sandbox/Node.h"

// Keeps accounts, and tells where the game server is. Everything is forgotten when the program ends.
class LoginServer {
 public:
  explicit LoginServer(Inbox& inbox);

  Node& GetNode() { return m_node; }
  int GamePort = 0;
  bool HasGameServer = true;
  bool IsOffline = false;  // the announcements say so

  // The account behind the token of a login; 0 for any other text.
  int AccountOf(const std::string& token) const;

 private:
  struct Account {
    int ID = 0;
    std::string Password;
    std::string Device;
  };

  void AnswerAnyone();
  void AnswerLogins();
  void LogIn(Call& call, const Account& account);
  void Register(Call& call, const std::string& name, const std::string& password, const std::string& device);
  void WriteServers(QoNwkPacket& reply) const;

  Node m_node;
  std::map<std::string, Account> m_accounts;  // by name
  std::map<std::string, int> m_tokens;
};
