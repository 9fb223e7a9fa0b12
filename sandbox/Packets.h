#pragma once

#include <concepts>
#include <vector>

#include "data/ProductStack.h"
#include "model/buildings/StorageInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/records/RecordWire.h"

using Id = NetProtocol;

// The overloads of Put write one value of a reply or a message.

template <class Value>
void Put(QoNwkPacket& packet, const Value& value) {
  packet.Write(value);
}

// Writes a record: its id, then its fields. For null, writes only the id 0.
template <std::derived_from<BaseInst> Record>
void Put(QoNwkPacket& packet, Record* record) {
  record ? RecordWriter(packet).Write(*record) : packet.Write(0);
}

// Writes a reward as a StorageInst that has no id and belongs to no tribe. Clients do not add such a record to the
// tribe's store.
inline void Put(QoNwkPacket& packet, const ProductStack& reward) {
  StorageInst* stack = Create<StorageInst>();
  stack->ProtoID = reward.ProtoID;
  stack->Count = reward.Count;
  Put(packet, stack);
}

template <class Item>
void Put(QoNwkPacket& packet, const std::vector<Item>& list) {
  packet.Write(static_cast<int>(list.size()));
  for (const Item& each : list) Put(packet, each);
}

// Creates a packet that the server sends to a client by itself, not as the reply to a request.
template <class... Values>
QoNwkPacket Message(NetProtocol id, const Values&... values) {
  QoNwkPacket message = Requests::MakePacket(QoNwkPacket::NPT_MESSAGE, id);
  (Put(message, values), ...);
  return message;
}
