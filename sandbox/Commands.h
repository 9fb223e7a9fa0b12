#pragma once

#include <functional>
#include <map>
#include <string>

class GameServer;
class LoginServer;

// Runs text commands, one per line, that control the login server and the game server.
//
// Errors of the server, for tests. The first word names the server: login or game. REQUEST is a name in NetProtocol.h.
//
//   game good                       answers normally again, but keeps "delay", "stall", "lose" and "close"
//   game silent                     drops all requests without a reply
//   game refusing                   refuses all requests
//   game cut-off                    sends only the first half of the content of each reply
//   game nonsense                   sends random bytes as replies
//   game moody SEED                 refuses about every eighth request
//   game delay SECONDS              waits before each reply
//   game stall                      keeps new requests, and answers them after "game go-on"
//   game go-on                      answers the requests that "game stall" has kept
//   game refuse REQUEST             answers such requests with an error code
//   game deny REQUEST               answers such requests with zeros, which clients usually read as "no"
//   game hang-up REQUEST            closes the connection of a client that sends such a request
//   game lose REQUEST               handles the next such request, but sends no reply
//   game drop                       closes all connections
//   game close                      closes all connections, and accepts no new ones until "game open"
//   game open                       accepts connections again
//
// States of the servers
//
//   login offline|online            whether the announcements say that the game is closed
//   login no-servers|servers        whether there is a game server to choose
//   game terse|talkative            terse: leaves out messages that clients can request. talkative: sends all
//   game refuse-tokens|accept-tokens    whether logins fail
//   game attack|peace               whether the tribes of all players are under attack
//   game force-off                  disconnects all players, who then return to the login
//   game clock SECONDS              moves the time forward
//   game pay GOODS_CODE,PRICE,ACCOUNT,TRIBE,SERVER    reports that a player has paid for goods
//
// Gifts and events for all players
//
//   game give|take PRODUCT COUNT    gives or takes a product, by its id in LocalProductData.xml
//   game mission ID                 begins a mission of LocalMissionData.xml, or begins it again
//   game mail [TEXT]                sends a mail with gifts
//   game chat|whisper [TEXT]        a neighbour (a tribe that the computer plays) writes to all players or to each
//   game notice|marquee [TEXT]      shows a warning, or a line of text that moves across the screen
//   game fan                        one more neighbour becomes a fan of each player
//   game boss [DAMAGE]              a neighbour hits the world boss
class Commands {
 public:
  Commands(LoginServer& login, GameServer& game);

  bool Run(const std::string& line) const;  // returns false if the command is unknown or has failed

  // The functions that run the commands. The key is the first two words of a line, such as "game clock". The parameter
  // is the rest of the line.
  using Table = std::map<std::string, std::function<bool(const std::string& rest)>>;

 private:
  Table m_table;
};
