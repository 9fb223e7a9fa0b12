#include "model/social/MessageInst.h"

#include "data/rows/CommonData.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/social/GroupInst.h"
#include "model/tribe/TribeInfo.h"

TribeInst* MessageInst::ToTribeInst() const { return TribeInfo::GetInst(ToTribeInstID); }

namespace {

constexpr std::size_t MaxMessages = 100;       // how many messages of each type the player's tribe keeps
constexpr std::size_t MaxGroupMessages = 101;  // how many messages a group keeps

// Removes the oldest messages of the same type as `newest`, so that `parent` keeps `count` of them, including `newest`.
void KeepNewest(const BaseInst& parent, const MessageInst& newest, std::size_t count) {
  std::vector<MessageInst*> older = parent.GetRelateObjList<MessageInst>();
  std::erase_if(older, [&](const MessageInst* each) { return each == &newest || each->Type != newest.Type; });
  for (std::size_t i = 0; i + count <= older.size(); ++i) MessageInfo::RemoveInst(*older[i], /*delete_db=*/true);
}

// Checks whether a message may be sent. A player has to wait some time between two messages to the whole world.
SendError CheckMessage(MessageType type, const TribeInst* sender, int sender_id, const TribeInst* receiver) {
  switch (type) {
    case MessageType::World: {
      const bool is_from_game = sender_id <= 0;
      if (is_from_game) return SendError::OK;
      const float seconds_to_wait = CommonManager::MyCommonData().SendChatInteval;
      const bool has_waited = sender && CommonManager::CompareDateTime(sender->LastSendChatTime) >= seconds_to_wait;
      return has_waited ? SendError::OK : SendError::TooQuick;
    }
    case MessageType::Group: {
      const bool has_group = receiver && receiver->MyGroupInst();
      return has_group ? SendError::OK : SendError::Unknown;
    }
    case MessageType::Personal:
      return receiver ? SendError::OK : SendError::Unknown;
    default:
      return SendError::OK;
  }
}

// Raises OnCreateMessage for a new message. A message to a group is also stored. A personal message to a player who is
// offline is only stored, without the event.
void Deliver(MessageInst& message, const TribeInst* receiver) {
  const bool is_receiver_offline = message.MyType() == MessageType::Personal && !receiver->IsOnline;
  if (is_receiver_offline || message.MyType() == MessageType::Group) {
    message.UpdateToDB();
    MessageInfo::UpdateInst(message);
  }
  if (!is_receiver_offline) MessageInfo::OnCreateMessage(message);
}

}  // namespace

// Creates a chat message. If the message may not be sent, returns null and sets `serror` to the reason.
MessageInst* MessageInfo::GenerateMessageInst(MessageType m_type, int tribe_inst_id, int to_tribe_inst_id,
                                              const std::string& words, SendError& serror) {
  TribeInst* sender = TribeInfo::GetInst(tribe_inst_id);
  const TribeInst* receiver = TribeInfo::GetInst(to_tribe_inst_id);
  serror = CheckMessage(m_type, sender, tribe_inst_id, receiver);
  if (serror != SendError::OK) return nullptr;

  MessageInst* message = CreateNew(/*proto_id=*/0, tribe_inst_id);
  message->Type = m_type;
  message->CreateTimeOA = CommonManager::CurDateTimeOA();
  message->ToTribeInstID = to_tribe_inst_id;
  if (receiver) message->ToName = receiver->Name;
  message->Words = words;
  message->FromName = sender ? sender->Name : "GM";  // without a sender, the message comes from the game itself
  if (sender) {
    message->Grade = sender->Grade;
    if (m_type == MessageType::Group) message->GroupInstID = sender->GroupInstID;
    if (m_type == MessageType::World) sender->LastSendChatTime = CommonManager::CurDateTime();
  }
  Deliver(*message, receiver);
  return message;
}

// Adds a message to the collection. If its group or the player's tribe then has too many, removes the oldest ones.
// Returns whether the message is new.
bool MessageInfo::UpdateInst(MessageInst& inst) {
  const bool is_new = BaseInfo::UpdateInst(inst);
  if (!is_new) return false;
  if (inst.MyType() == MessageType::Group) {
    const TribeInst* sender = inst.MyTribeInst();
    GroupInst* group = sender ? sender->MyGroupInst() : nullptr;
    if (!group) return true;
    KeepNewest(*group, inst, MaxGroupMessages);  // makes room for `inst`
    group->UpdateObjectRelations(inst);          // adds the message to the group's messages
  } else if (const TribeInst* player = AccountInfo::MyTribe()) {
    KeepNewest(*player, inst, MaxMessages);
  }
  return true;
}

bool MessageInfo::RemoveInst(MessageInst& inst, bool delete_db) {
  if (!BaseInfo::RemoveInst(inst, delete_db)) return false;
  if (TribeInst* player = AccountInfo::MyTribe()) player->RemoveObjectRelations(inst, delete_db);
  GroupInst* group = inst.MyType() == MessageType::Group ? GroupInfo::GetInst(inst.GroupInstID) : nullptr;
  if (group) group->RemoveObjectRelations(inst, delete_db);
  return true;
}
