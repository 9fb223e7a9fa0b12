#pragma once

// Helpers to write requests and to read replies. Only for the files of this folder.

#include <optional>
#include <vector>

#include "data/ProductStack.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/ReplyEvents.h"
#include "net/protocol/records/RecordWire.h"

using Server = Requests::Server;
using Id = NetProtocol;

// These two functions read whether the server has done what was asked for. If not, they mark the request as refused.
bool ReadSuccess(QoNwkPacket& reply);        // reads a flag
int ReadCountOrRefusal(QoNwkPacket& reply);  // reads a count or an id; 0 and negative numbers mean no

// Reads the id and the fields of a record, and updates the client's copy of this record, or creates it.
template <class Record>
Record& ReadRecord(QoNwkPacket& reply) {
  return *RecordReader(reply).Read<Record>();
}
// Like ReadRecord(reply), but for callers that have already read the record's id from the reply.
template <class Record>
Record& ReadRecord(QoNwkPacket& reply, int id) {
  return *RecordReader(reply).Read<Record>(id);
}
// Reads an id, and a record only if the id is above 0. Returns null if there is no record.
template <class Record>
Record* ReadOptionalRecord(QoNwkPacket& reply) {
  const int id = reply.ReadInt32();
  return id > 0 ? &ReadRecord<Record>(reply, id) : nullptr;
}
// Reads a record that may be missing. If it is missing, the server has refused the request.
template <class Record>
Record* ReadRecordOrRefusal(QoNwkPacket& reply) {
  Record* record = ReadOptionalRecord<Record>(reply);
  if (!record) Requests::TreatAsRefused();
  return record;
}
template <class Record>
std::vector<Record*> ReadList(QoNwkPacket& reply) {
  return RecordReader(reply).ReadList<Record>();
}

// The next three functions update the client's records from a reply, but do not return them.
template <class Record>
void UpdateRecord(QoNwkPacket& reply) {
  ReadOptionalRecord<Record>(reply);
}
template <class Record>
void UpdateRecords(QoNwkPacket& reply) {
  ReadList<Record>(reply);
}
// Reads a list of records. Before each record stands its id. If an id is 0, no record follows it.
template <class Record>
void UpdateOptionalRecords(QoNwkPacket& reply) {
  ReadItems(reply, [&reply] { ReadOptionalRecord<Record>(reply); });
}

// Reads a number. If the reply ends before it, returns nothing, because a missing number is not the same as 0.
template <class Number>
std::optional<Number> ReadIfPresent(QoNwkPacket& reply) {
  if (reply.GetUnreadSize() >= static_cast<int>(sizeof(Number))) return reply.Read<Number>();
  reply.MoveReadOffsetEnd();
  return std::nullopt;
}
// Reads values into the fields. Fields for which the reply is too short keep their values.
template <class... Numbers>
void UpdateFields(QoNwkPacket& reply, Numbers&... fields) {
  ((fields = ReadIfPresent<Numbers>(reply).value_or(fields)), ...);
}

// UpdateDiamonds reads how many diamonds the tribe has now. UpdateReturnDiamonds reads how many spent diamonds the
// player can claim back. The tribe may be null.
void UpdateDiamonds(QoNwkPacket& reply, TribeInst* tribe);
void UpdateReturnDiamonds(QoNwkPacket& reply, TribeInst* tribe);

// Read an avatar, and raise the event that its equipment may have changed. The second function is for callers that have
// already read the avatar's id from the reply.
AvatarInst& ReadAvatar(QoNwkPacket& reply);
AvatarInst& ReadAvatar(QoNwkPacket& reply, int id);

// Reads a list of products. If a product is sent with an id, this also updates the client's record with that id.
ProductStacks ReadStacks(QoNwkPacket& reply);
// Like ReadStacks, but an empty list means that the server has refused the request.
ProductStacks ReadStacksOrRefusal(QoNwkPacket& reply);
// Reads a list of products that are sent only as pairs of a product id and a count, not as records.
ProductStacks ReadProductCounts(QoNwkPacket& packet);
// Sends a list of products that the client has already paid or gained.
PendingRequest SendWithProducts(Guard guard, NetProtocol id, int inst_id, const ProductStacks& products);

void ShowRewards(const ProductStacks& rewards);  // does nothing if there are none
