#pragma once

#include <string>
#include <vector>

#include "data/ProductStack.h"

class MailInst;
class ShareInst;
class TribeInst;
struct TribeRankType;

// Creates the tribe of a new player. For tests, names with certain beginnings get an advanced tribe. With "grown", for
// example, it has grade 12 and plenty of goods.
TribeInst* FoundTribe(int account, const std::string& name);

// Creates the tribes that the computer plays. Five of them, called neighbours, attack and help players.
void CreateComputerTribes();
const std::vector<TribeInst*>& Neighbours();
bool IsComputerTribe(const TribeInst& tribe);  // whether the computer plays the tribe
// Lets two computer tribes call for help, so that players have calls to answer.
void LetNeighboursCallForHelp();
// Returns a call for help from the tribe `asker` that no player has answered in time, or null. A computer tribe can
// then answer the call.
ShareInst* FindCallToAnswer(const TribeInst& asker);
// Lets the tribe `helper` do what the call for help asks for, unless another tribe has done it already.
void AnswerCall(TribeInst& helper, ShareInst& call);

// The ranking of all tribes, the best first.
std::vector<TribeInst*> Ranking(TribeRankType rtype);
// The tribe's score in a ranking, for example its number of stars
int RankingValueOf(const TribeInst& tribe, TribeRankType rtype);
int RankOf(const TribeInst& tribe, TribeRankType rtype);  // from 1; 0 if the tribe is not in the ranking

// Call this at login and regularly afterwards. The first call on a new day returns true, and lets some computer tribes
// send gifts.
bool BeginDay(TribeInst& tribe);

// Adds the power that the tribe's bosses have recovered since their last update. Call it before sending their records.
void RecoverPowerOfBosses(const TribeInst& tribe);

// Makes `tribe` a fan of `followed`. Returns false if that is not possible, for example because `tribe` is a fan
// already.
bool Befriend(TribeInst& tribe, TribeInst& followed);
MailInst& SendMail(TribeInst& to, const std::string& title, const std::string& content, const ProductStacks& gifts);
// In older versions, players used stones to revive a hero; now they pay diamonds. Replaces the tribe's stones with
// diamonds, which it gets by mail.
void ExchangeRebirthStones(TribeInst& tribe);

// Gives a new tribe much of what a long game brings: upgraded buildings, warriors, goods, victories and so on. For
// tests, so that nearly every button has something to do.
void GrowTribe(TribeInst& tribe);
