#pragma once

// What the families of messages share to write their requests and to read their replies. For this folder only.

#include <optional>
#include <vector>

#include "data/ProductStack.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/ReplyEvents.h"
#include "net/protocol/records/RecordWire.h"

using Server = Requests::Server;
using Id = NetProtocol;

// What the server says to a request: a "no" is a refusal, though the reply is a success.
bool SaysYes(QoNwkPacket& reply);     // a flag
int ReadGranted(QoNwkPacket& reply);  // an id or a count, of which 0 says no

// An id and its record, which is taken into the model.
template <class Record>
Record& ReadRecord(QoNwkPacket& reply) {
  return *RecordReader(reply).Read<Record>();
}
// The record whose id has been read.
template <class Record>
Record& ReadRecord(QoNwkPacket& reply, int id) {
  return *RecordReader(reply).Read<Record>(id);
}
// An id, and a record only when that is above 0.
template <class Record>
Record* ReadIfAny(QoNwkPacket& reply) {
  const int id = reply.ReadInt32();
  return id > 0 ? &ReadRecord<Record>(reply, id) : nullptr;
}
// The same for an id and its record.
template <class Record>
Record* ReadGranted(QoNwkPacket& reply) {
  Record* record = ReadIfAny<Record>(reply);
  if (!record) Requests::TreatAsRefused();
  return record;
}
template <class Record>
std::vector<Record*> ReadList(QoNwkPacket& reply) {
  return RecordReader(reply).ReadList<Record>();
}
// A list whose entries may be an id alone.
template <class Record>
void ReadEntries(QoNwkPacket& reply) {
  ReadItems(reply, [&reply] { ReadIfAny<Record>(reply); });
}

// The whole handler of a reply that only brings a record; its event is one of RecordEvents.
template <class Record>
void TakeRecord(QoNwkPacket& reply) {
  ReadIfAny<Record>(reply);
}

// None where the reply has ended: a count that did not come is not 0.
template <class Number>
std::optional<Number> ReadIfThere(QoNwkPacket& reply) {
  if (reply.GetUnreadSize() >= static_cast<int>(sizeof(Number))) return reply.Read<Number>();
  reply.MoveReadOffsetEnd();
  return std::nullopt;
}
// The fields that the reply does not reach keep their values.
template <class... Numbers>
void ReadInto(QoNwkPacket& reply, Numbers&... fields) {
  ((fields = ReadIfThere<Numbers>(reply).value_or(fields)), ...);
}

// A count that the tribe, if any, takes as its own, unless it is missing or below 0.
void ReadDiamonds(QoNwkPacket& reply, TribeInst* tribe);
void ReadReturnDiamonds(QoNwkPacket& reply, TribeInst* tribe);

// The record of an avatar, with the news of its equipment.
AvatarInst& ReadAvatar(QoNwkPacket& reply, int id);

// A list of the records of stacks. Those with an id are the tribe's new totals; the others are only shown.
ProductStacks ReadStacks(QoNwkPacket& reply);
// The same where an empty list says no.
ProductStacks ReadGrantedStacks(QoNwkPacket& reply);
// A list of products, each with its count.
ProductStacks ReadPairs(QoNwkPacket& packet);
// Asks with products that the model has counted.
PendingRequest SendWithPairs(Guard guard, NetProtocol id, int inst_id, const ProductStacks& products);

void ShowRewards(const ProductStacks& rewards);  // if there are any
