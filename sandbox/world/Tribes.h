#pragma once

#include <string>
#include <vector>

#include "data/ProductStack.h"

class MailInst;
class ShareInst;
class TribeInst;
struct TribeRankType;

// A player's tribe. How far it has come depends on how its name begins; the README tells them.
TribeInst* FoundTribe(int account, const std::string& name);

// Tribes that nobody plays, with chiefs and formations. Between them the five neighbours hold a throne and ask for
// help; the strangers behind them only stand in lists.
void FoundNeighbours();
const std::vector<TribeInst*>& Neighbours();
bool IsMadeUp(const TribeInst& tribe);
// A call for help does not last, and is made again until somebody answers. Some hours later comes the next.
void KeepNeighboursAsking();
// One that has been open long enough for a neighbour to answer it, also if nobody played meanwhile. Null without any.
ShareInst* CallToAnswer(const TribeInst& asker);
// The first who does is counted. The box is delivered, or the level won.
void AnswerCall(TribeInst& helper, ShareInst& call);

// Of players and neighbours, the best first.
std::vector<TribeInst*> Ranking(TribeRankType rtype);
int MeasureOf(const TribeInst& tribe, TribeRankType rtype);  // what that list is about
int RankOf(const TribeInst& tribe, TribeRankType rtype);     // from 1; 0 for one that is in no list

// Counts a day on which the player is there, and lets his fans among the neighbours send their power. Once a day.
bool BeginDay(TribeInst& tribe);

// Gives its bosses what has come back of their power, before a client is told of them.
void RestBosses(const TribeInst& tribe);

// False when it has no room for another friend, or has this one.
bool Befriend(TribeInst& tribe, TribeInst& liked);
MailInst& SendMail(TribeInst& to, const std::string& title, const std::string& content, const ProductStacks& gifts);
// Earlier a stone brought a fallen hero back, where diamonds do now. Who has some left gets their worth by mail.
void BuyBackStones(TribeInst& tribe);

// What a tribe of grade 12 has gathered and lived through, so that every button has something to do.
void GrowUp(TribeInst& tribe);
