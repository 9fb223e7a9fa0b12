#pragma once

#include <functional>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"
#include "model/base/DiamondEventType.h"
#include "platform/base/Random.h"

class AvatarInst;
class TribeInst;

// The sandbox is a small game server that comes with the game. This folder contains the rules that only a server needs.

// Loads the tables and then the saved world. If load_saved_world returns false, creates a new world. Has to be called
// before everything else. Returns false if a table cannot be read.
bool BeginWorld(const std::function<bool()>& load_saved_world = {});
// Removes all records. Afterwards, a test can call BeginWorld again.
void EndWorld();

// Random numbers for most of what the server decides by chance. The seed is fixed, so each new world gets the same
// numbers.
Random& Dice();
template <class Item>
const Item& DrawFrom(const std::vector<Item>& items) {
  return items[static_cast<std::size_t>(Dice().Next(0, static_cast<int>(items.size())))];
}

// Creates a record. The caller sets its fields and adds it to its collection.
template <class Record>
Record& CreateRecord(int tribe_id, int proto_id) {
  Record& record = *Create<Record>();
  record.ID = Record::Collection::GetNewInstID();
  record.ProtoID = proto_id;
  record.TribeInstID = tribe_id;
  return record;
}

// Gives products to a tribe, including diamonds, experience and warriors.
void Grant(TribeInst& tribe, const ProductStacks& rewards);
// Gives the tribe the experience and the warriors among the rewards. TribeInst::AddStorage leaves these out.
void GrantExpAndWarriors(TribeInst& tribe, const ProductStacks& rewards);
// Adds an avatar to the tribe. Returns null if the tribe already has this avatar, or if the tables contain no avatar
// with the id `proto_id`.
AvatarInst* Enlist(TribeInst& tribe, int proto_id, int grade, const std::string& name = "");
// Adds an avatar that the player has won or recruited. Heroes get the tribe's grade, all others grade 1.
AvatarInst* EnlistNewcomer(TribeInst& tribe, int proto_id);
// Lets the tribe pay diamonds to skip a waiting time. Returns false if it cannot pay. A very short time costs nothing.
bool PayForWait(TribeInst& tribe, float seconds, DiamondEventType reason);

// The attributes that refining can raise.
const std::vector<int>& RefinedAttributes();
