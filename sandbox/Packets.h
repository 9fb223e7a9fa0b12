#pragma once

#include <concepts>
#include <vector>

#include "data/ProductStack.h"
#include "model/buildings/StorageInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/records/RecordWire.h"

using Id = NetProtocol;

// Put writes a value of a reply or a message as what it is.

template <class Value>
void Put(QoNwkPacket& packet, const Value& value) {
  packet.Write(value);
}

// A record with its id, or the id 0 for none.
template <std::derived_from<BaseInst> Record>
void Put(QoNwkPacket& packet, Record* record) {
  record ? RecordWriter(packet).Write(*record) : packet.Write(0);
}

// A reward. Without an id and a tribe it is only shown.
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

// What a server sends unasked.
template <class... Values>
QoNwkPacket Message(NetProtocol id, const Values&... values) {
  QoNwkPacket message = Requests::MakePacket(QoNwkPacket::NPT_MESSAGE, id);
  (Put(message, values), ...);
  return message;
}
