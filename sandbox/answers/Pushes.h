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

// Tells the player of the tribe `followed` that the tribe `fan` follows his tribe now.
void PushNewFan(GameServer& server, const TribeInst& fan, const TribeInst& followed);

// Reduces the boss's hit points, and sends the new number to all players who take part in the activity. Before this
// call, add the damage to the attacker's score, because this function also ranks the players by their scores.
void DamageBossAndPush(GameServer& server, ActivityInst& activity, const PlayerInst& attacker, int damage);
// All players fight the world boss together, in rounds. The main loop calls this function regularly. If there is a new
// round, sends its record (ActivityInst) to the players who are online. Leaves out players whose clients have never
// requested the list of rounds.
void PushNewBossRound(GameServer& server);
// The main loop calls this function regularly. While a player fights the world boss, the neighbours attack it, too, one
// after the other. The neighbours are tribes that the computer plays.
void LetNeighboursAttackBoss(GameServer& server);

// A call for help is over: tells the tribe that has asked for help, and all tribes that could have helped.
void PushEndOfCall(GameServer& server, ShareInst& call);
// Somebody has answered a call for help: tells the tribe that has asked for help, and all tribes that could have
// helped. If the call was about a merchant's box, the tribe that has asked also gets the record of this box, which is
// filled now. If the call was about a level of an explorers' island, it gets the records of the island and its levels.
void PushHelp(GameServer& server, ShareInst& call);

// Call this after a victory in a level of an explorers' island. If all levels of the island are won now, the winner has
// got the island's throne, and this function tells the other players about it.
void PushThrone(GameServer& server, const TaskInst& battle);

// The main loop calls these functions. They make the changes that are due, and send them to the players who are online.
void EndFinishedHunts(GameServer& server);
void EndFinishedContests(GameServer& server);
void BeginNewDay(GameServer& server);
void PushNewEliteLevels(GameServer& server);
void LetNeighboursHelp(GameServer& server);  // answers calls for help

// Shows a warning every 30 seconds while the world cannot be saved, but not during battles.
void WarnAboutFailingFile(GameServer& server, bool is_failing);
