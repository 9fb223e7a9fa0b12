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

// The world is kept in the client's own model, and goes by its rules. This folder adds what those leave to servers.

// Loads the tables, and founds the neighbours unless a saved world was recalled. Before all else. False when a table
// cannot be read.
bool BeginWorld(const std::function<bool()>& recall = {});
// Leaves nothing of it behind: another may begin in this process, or a client.
void EndWorld();

// All luck comes from here, and is the same in every run.
Random& Dice();
template <class Item>
const Item& DrawFrom(const std::vector<Item>& items) {
  return items[static_cast<std::size_t>(Dice().Next(0, static_cast<int>(items.size())))];
}

// A record to be filled and added to its collection.
template <class Record>
Record& MakeRecord(int tribe_id, int proto_id) {
  Record& record = *Create<Record>();
  record.ID = Record::Collection::GetNewInstID();
  record.ProtoID = proto_id;
  record.TribeInstID = tribe_id;
  return record;
}

// Gives a tribe anything that can be a reward.
void Grant(TribeInst& tribe, const ProductStacks& rewards);
// Only what the model's AddStorage passes over: experience, and warriors who join.
void GrantBeyondStock(TribeInst& tribe, const ProductStacks& rewards);
// Null when the tribe has one of that kind.
AvatarInst* Enlist(TribeInst& tribe, int proto_id, int grade, const std::string& name = "");
// The same for one who has just been won, and may have a wish at once: at grade 1, but a hero is as grown as the tribe.
AvatarInst* EnlistNewcomer(TribeInst& tribe, int proto_id);
// A wait that is too short to have a price ends for nothing.
bool PayForWait(TribeInst& tribe, float seconds, DiamondEventType reason);

// The attributes that refining raises.
const std::vector<int>& RefinedAttributes();
