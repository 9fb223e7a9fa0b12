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

// Buys goods for a tribe. `message` is set to a packet that makes the client do the same in its copy of the tribe.
bool CompletePurchase(TribeInst& tribe, const GoodsData& goods, QoNetwork::QoNwkPacket& message);

// Tells the player of the tribe `followed` that the tribe `fan` follows his tribe now.
void PushNewFan(GameServer& server, const TribeInst& fan, const TribeInst& followed);

// Reduces the boss's hit points, and informs everybody who takes part in the activity. Before this call, add the damage
// to the attacker's score, because this function also ranks the players.
void DamageBossAndPush(GameServer& server, ActivityInst& activity, const PlayerInst& attacker, int damage);
// Tells players when a fight against the world boss has ended and when the next has begun. Has to be called regularly.
void PushNewBossRound(GameServer& server);
// While a player fights the world boss, lets neighbours (tribes that the computer plays) attack it, too. Has to be
// called regularly.
void LetNeighboursAttackBoss(GameServer& server);

// A call for help is over: tells the tribe that has asked for help, and all tribes that could have helped.
void PushEndOfCall(GameServer& server, ShareInst& call);
// Somebody has answered a call for help: tells the tribe that has asked for help, and all tribes that could have
// helped.
void PushHelp(GameServer& server, ShareInst& call);

// Call this after a victory in a level of an explorers' island. If the winner has got the island's throne, tells the
// other players.
void PushHolderOfThrone(GameServer& server, const TaskInst& battle);

// The main loop calls these functions. They make the changes that are due, and send them to the players who are online.
void EndFinishedHunts(GameServer& server);
void EndFinishedContests(GameServer& server);
void BeginNewDayIfDue(GameServer& server);
void PushNewEliteLevels(GameServer& server);
void LetNeighboursHelp(GameServer& server);  // answers calls for help

// Shows a warning every 30 seconds while the world cannot be saved, but not during battles.
void WarnIfSavingFails(GameServer& server, bool is_failing);
