#pragma once

#include <functional>
#include <map>
#include <string>

#include "sandbox/Node.h"
#include "sandbox/world/Persistent.h"

// Manages the accounts, and tells clients the address of the game server.
class LoginServer {
 public:
  explicit LoginServer(Inbox& inbox);

  Node& GetNode() { return m_node; }
  int GamePort = 0;
  bool HasGameServer = true;
  bool IsOffline = false;  // true: the announcements say that the game is closed for maintenance
  // Returns a text that players can read at the login. It says, for example, where the world is saved, or why it is not
  // saved.
  std::function<std::string()> SaveInfo = [] { return ""; };
  // The password with which the owner of the server can log in to all accounts. "" if there is none.
  std::string OwnersKey;

  // Returns the id of the account that has logged in with this token, or 0 if the token is wrong.
  int AccountOf(const std::string& token) const;
  // Returns the name of the account that has played last, or "" if there are no accounts.
  std::string LastPlayer() const;

 private:
  struct Account {
    int ID = 0;
    std::string PasswordHash;
    FIELDS(Account, ID, PasswordHash)
  };

  void AddPublicHandlers();
  void SendAnnouncement(Call& call) const;
  std::string HintForLogin() const;
  void AddLoginHandlers();
  void CheckPassword(Call& call);
  void LogIn(Call& call, const Account& account);
  void Register(Call& call, const std::string& name, const std::string& password);
  void WriteServers(QoNwkPacket& reply) const;

  Node m_node;
  Persistent<std::map<std::string, Account>> m_accounts{"Accounts"};  // by name
  std::map<std::string, int> m_tokens;
};
