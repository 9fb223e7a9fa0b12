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

// What both an answer and a command may have to tell.

// Pays and delivers the goods; the message lets the client do the same. False when they cannot be paid.
bool CompletePurchase(TribeInst& tribe, const GoodsData& goods, QoNetwork::QoNwkPacket& message);

void TellOfNewFan(GameServer& server, const TribeInst& fan, const TribeInst& liked);

// A player's blow, which is in his score already, hurts the boss; all who take part hear of it.
void StrikeBoss(GameServer& server, ActivityInst& activity, const PlayerInst& striker, int damage);
// Who has asked for the world boss hears of the end of that round, and of the next one.
void TellOfNewBossRound(GameServer& server);
// While somebody fights the boss, so do the neighbours.
void LetNeighboursStrike(GameServer& server);

// Whoever has asked for help and whoever could have helped see that the call is over.
void TellOfCallsEnd(GameServer& server, ShareInst& call);
// The same, and the asker sees what has come of it.
void TellOfHelp(GameServer& server, ShareInst& call);

// A won battle may have been the last of an explorers' island. Whoever knows of that sees who has taken its throne, and
// the old holder that it is no longer his.
void TellOfThrone(GameServer& server, const TaskInst& battle);

// What time brings to players who are there. At a login it comes with the tribe.
void EndHunts(GameServer& server);
void EndContests(GameServer& server);
void TellOfNewDay(GameServer& server);
void TellOfNewRoads(GameServer& server);
void AnswerPlayers(GameServer& server);  // who have called for help

// Again and again until it can be written, but not to those who are in a fight.
void TellOfFailingFile(GameServer& server, bool is_failing);
