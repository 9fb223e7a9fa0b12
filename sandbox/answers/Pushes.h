#pragma once

#include <string>

#include "net/transport/QoNwkPacket.h"

class ActivityInst;
class GameServer;
class PlayerInst;
class ShareInst;
class TaskInst;
class TribeInst;
struct GoodsData;

// Functions that change the world or inform players. Request handlers, commands and the main loop use them.

// Completes a purchase in the store: takes the price, unless it is real money, and gives the goods to the tribe.
// `message` is set to a packet that makes the client do the same. Returns false if the purchase is not possible.
bool CompletePurchase(TribeInst& tribe, const GoodsData& goods, QoNetwork::QoNwkPacket& message);

// Tells the player of the tribe `liked` that the tribe `fan` follows his tribe now.
void PushNewFan(GameServer& server, const TribeInst& fan, const TribeInst& liked);

// Reduces the boss's hit points, and sends the new number to all players who take part in the activity. Before this
// call, add the damage to the attacker's score, because this function also ranks the players by their scores.
void DamageBossAndPush(GameServer& server, ActivityInst& activity, const PlayerInst& attacker, int damage);
// All players fight the world boss together, in rounds. The main loop calls this function regularly. When there is a
// new round, the function sends it to all clients that have requested the rounds of the world boss at least once.
void PushNewBossRound(GameServer& server);
// While a player fights the world boss, the neighbours attack it, too.
void LetNeighboursAttackBoss(GameServer& server);

// A call for help is over: tells the tribe that has asked for help, and all tribes that could have helped.
void PushEndOfCall(GameServer& server, ShareInst& call);
// Somebody has answered a call for help: tells the tribe that has asked for help, and all tribes that could have
// helped. The tribe that has asked also gets what the help has brought: its filled box or its won level.
void PushHelp(GameServer& server, ShareInst& call);

// After a victory on an explorers' island: if it was the last level, tells the other tribes who has the throne now.
void PushThrone(GameServer& server, const TaskInst& battle);

// The main loop calls these functions. They make the changes that are due, and send them to the players who are online.
void EndFinishedHunts(GameServer& server);
void EndFinishedContests(GameServer& server);
void BeginNewDay(GameServer& server);
void PushNewEliteLevels(GameServer& server);
void LetNeighboursHelp(GameServer& server);  // answers calls for help

// Shows a warning every 30 seconds while the world cannot be saved, but not during battles.
void WarnAboutFailingFile(GameServer& server, bool is_failing);
