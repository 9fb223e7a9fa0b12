#pragma once

#include <functional>
#include <map>
#include <string>

class GameServer;
class LoginServer;

// What the sandbox can be told, a line each.
//
//   login|game good|silent|refusing|cut-off|nonsense    how a server answers from now on
//   login|game moody SEED                               the same, refusing about every eighth request
//   login|game delay SECONDS                            how long it takes over that
//   login|game stall, login|game go-on                  answers nobody, and then all who have asked meanwhile
//   login|game refuse REQUEST                           refuses only these, until it is told another of the above
//   login|game deny REQUEST                             the same by a successful reply that says no
//   login|game hang-up REQUEST                          the same by ending the connection
//   login|game lose REQUEST                             does what the next one asks for, and says nothing
//   login|game drop                                     ends all connections
//   login|game close, login|game open                   the same, and takes no new ones until it opens again
//   login offline|online                                what the announcements say
//   login no-servers|servers                            whether there is a game server to choose
//   game terse|talkative                                keeps to what the protocol has messages for, or tells more
//   game refuse-tokens|accept-tokens, game attack|peace, game force-off
//
//   game clock SECONDS                                  moves the time on
//   game pay CODE,PRICE,ACCOUNT,TRIBE,SERVER            a payment service reports that order as paid
//
// For every player; one who is away misses what is only pushed:
//
//   game give|take PRODUCT COUNT                        any product, also diamonds, experience and warriors
//   game mission ROW                                    that mission begins, or begins anew
//   game mail [TEXT]                                    a mail with gifts
//   game chat|whisper [TEXT]                            a neighbour's words, to the world or in private
//   game notice|marquee [TEXT]                          a warning, a running line
//   game fan                                            one more neighbour becomes a fan
//   game boss [DAMAGE]                                  a neighbour strikes the world boss, if he is there
class Commands {
 public:
  Commands(LoginServer& login, GameServer& game);

  bool Obey(const std::string& line) const;  // false for a line that it cannot make sense of

  // By its first two words; it gets the rest of the line.
  using Table = std::map<std::string, std::function<bool(const std::string& rest)>>;

 private:
  Table m_table;
};
