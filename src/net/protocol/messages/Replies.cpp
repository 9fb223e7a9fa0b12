/*
 * Reads the values that many kinds of replies share, such as flags, counts, balances and lists of
 * products. The readers work from the packet's present position and move it on, so a handler must
 * call them in the order in which the reply holds the values. A refusal is marked through
 * Requests::TreatAsRefused, but the value is still returned, so the caller has to stop by itself.
 */
#include "net/protocol/messages/Replies.h"

#include "model/avatars/AvatarInst.h"
#include "model/buildings/StorageInst.h"
#include "model/tribe/TribeInst.h"

bool ReadSuccess(QoNwkPacket& reply) {
  const bool is_success = reply.ReadBoolean();
  if (!is_success) Requests::TreatAsRefused();
  return is_success;
}

int ReadCountOrRefusal(QoNwkPacket& reply) {
  const int count = reply.ReadInt32();
  if (count <= 0) Requests::TreatAsRefused();
  return count;
}

void UpdateDiamonds(QoNwkPacket& reply, TribeInst* tribe) {
  // Read before the tribe is checked, so that a value after it is still read from the right place.
  // A missing number becomes -1 and changes nothing, while 0 is a real balance.
  const int diamonds = ReadIfPresent<int>(reply).value_or(-1);
  if (!tribe || diamonds < 0) return;
  tribe->UpdateClientDiamonds(diamonds);
  ReplyEvents::OnGetBalance();
}

void UpdateReturnDiamonds(QoNwkPacket& reply, TribeInst* tribe) {
  const int diamonds = ReadIfPresent<int>(reply).value_or(-1);
  if (tribe && diamonds >= 0) tribe->UpdateClientReturnDiamonds(diamonds);
}

AvatarInst& ReadAvatar(QoNwkPacket& reply) { return ReadAvatar(reply, reply.ReadInt32()); }

AvatarInst& ReadAvatar(QoNwkPacket& reply, int id) {
  AvatarInst& avatar = ReadRecord<AvatarInst>(reply, id);
  ReplyEvents::OnUpDateEquipInstData();
  return avatar;
}

ProductStacks ReadStacks(QoNwkPacket& reply) {
  ProductStacks stacks;
  for (const StorageInst* each : ReadList<StorageInst>(reply))
    stacks.push_back({each->ProtoID, each->Count, each->Rate});
  return stacks;
}

ProductStacks ReadStacksOrRefusal(QoNwkPacket& reply) {
  ProductStacks stacks = ReadStacks(reply);
  if (stacks.empty()) Requests::TreatAsRefused();
  return stacks;
}

ProductStacks ReadProductCounts(QoNwkPacket& packet) {
  ProductStacks products;
  ReadItems(packet, [&] {
    ProductStack& product = products.emplace_back();
    packet.Read(product.ProtoID, product.Count);
  });
  return products;
}

PendingRequest SendWithProducts(Guard guard, NetProtocol id, int inst_id, const ProductStacks& products) {
  // The count goes before the pairs, so an empty list is sent as a plain 0.
  QoNwkPacket request = Requests::MakePacket(QoNwkPacket::NPT_REQUEST, id, inst_id, static_cast<int>(products.size()));
  for (const ProductStack& product : products) request.Write(product.ProtoID, product.Count);
  return Requests::SendPacket(guard, std::move(request), Requests::Change::AppliedLocally);
}

void ShowRewards(const ProductStacks& rewards) {
  if (!rewards.empty()) ReplyEvents::OnRewards(rewards);
}
