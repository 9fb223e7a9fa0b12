#include "net/protocol/messages/Replies.h"

#include "model/avatars/AvatarInst.h"
#include "model/buildings/StorageInst.h"
#include "model/tribe/TribeInst.h"

bool SaysYes(QoNwkPacket& reply) {
  const bool says_yes = reply.ReadBoolean();
  if (!says_yes) Requests::TreatAsRefused();
  return says_yes;
}

int ReadGranted(QoNwkPacket& reply) {
  const int granted = reply.ReadInt32();
  if (granted <= 0) Requests::TreatAsRefused();
  return granted;
}

void ReadDiamonds(QoNwkPacket& reply, TribeInst* tribe) {
  const int diamonds = ReadIfThere<int>(reply).value_or(-1);
  if (!tribe || diamonds < 0) return;
  tribe->UpdateClientDiamonds(diamonds);
  ReplyEvents::OnGetBalance();
}

void ReadReturnDiamonds(QoNwkPacket& reply, TribeInst* tribe) {
  const int diamonds = ReadIfThere<int>(reply).value_or(-1);
  if (tribe && diamonds >= 0) tribe->UpdateClientReturnDiamonds(diamonds);
}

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

ProductStacks ReadGrantedStacks(QoNwkPacket& reply) {
  ProductStacks stacks = ReadStacks(reply);
  if (stacks.empty()) Requests::TreatAsRefused();
  return stacks;
}

ProductStacks ReadPairs(QoNwkPacket& packet) {
  ProductStacks products;
  ReadItems(packet, [&] {
    ProductStack& product = products.emplace_back();
    packet.Read(product.ProtoID, product.Count);
  });
  return products;
}

PendingRequest SendWithPairs(Guard guard, NetProtocol id, int inst_id, const ProductStacks& products) {
  QoNwkPacket request = Requests::MakePacket(QoNwkPacket::NPT_REQUEST, id, inst_id, static_cast<int>(products.size()));
  for (const ProductStack& product : products) request.Write(product.ProtoID, product.Count);
  return Requests::SendPacket(guard, std::move(request), Requests::Change::AppliedLocally);
}

void ShowRewards(const ProductStacks& rewards) {
  if (!rewards.empty()) ReplyEvents::OnRewards(rewards);
}
