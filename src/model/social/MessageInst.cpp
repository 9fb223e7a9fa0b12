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

// Limits the messages of `parent` that have the same type as `newest`: removes the oldest of them, so that `count` are
// left, including `newest`.
void KeepNewest(const BaseInst& parent, const MessageInst& newest, std::size_t count) {
  std::vector<MessageInst*> older = parent.GetRelateObjList<MessageInst>();
  std::erase_if(older, [&](const MessageInst* each) { return each == &newest || each->Type != newest.Type; });
  for (std::size_t i = 0; i + count <= older.size(); ++i) MessageInfo::RemoveInst(*older[i], /*delete_db=*/true);
}

// Checks whether a message may be sent. A player has to wait some time between two messages to the whole world.
SendError CheckMessage(MessageType m_type, const TribeInst* sender, int tribe_inst_id, const TribeInst* receiver) {
  switch (m_type) {
    case MessageType::World: {
      if (tribe_inst_id <= 0) return SendError::OK;  // the game itself sends the message
      const float interval = CommonManager::MyCommonData().SendChatInteval;
      const bool may_send = sender && CommonManager::CompareDateTime(sender->LastSendChatTime) >= interval;
      return may_send ? SendError::OK : SendError::TooQuick;
    }
    case MessageType::Group:
      return receiver && receiver->MyGroupInst() ? SendError::OK : SendError::Unknown;
    case MessageType::Personal:
      return receiver ? SendError::OK : SendError::Unknown;
    default:
      return SendError::OK;
  }
}

}  // namespace

// Creates a chat message. If the message may not be sent, returns null and sets `serror` to the reason.
MessageInst* MessageInfo::GenerateMessageInst(MessageType m_type, int tribe_inst_id, int to_tribe_inst_id,
                                              const std::string& words, SendError& serror) {
  TribeInst* sender = TribeInfo::GetInst(tribe_inst_id);
  const TribeInst* receiver = TribeInfo::GetInst(to_tribe_inst_id);
  serror = CheckMessage(m_type, sender, tribe_inst_id, receiver);
  if (serror != SendError::OK) return nullptr;

  MessageInst* message = CreateNew(0, tribe_inst_id);
  message->Type = m_type;
  message->CreateTimeOA = CommonManager::CurDateTimeOA();
  message->ToTribeInstID = to_tribe_inst_id;
  message->Words = words;
  message->FromName = sender ? sender->Name : "GM";
  if (sender) message->Grade = sender->Grade;
  if (receiver) message->ToName = receiver->Name;
  if (sender && m_type == MessageType::Group) message->GroupInstID = sender->GroupInstID;
  if (sender && m_type == MessageType::World) sender->LastSendChatTime = CommonManager::CurDateTime();

  // A personal message to a player who is offline is only stored. A group message is stored, and also raises
  // OnCreateMessage. All other messages only raise this event.
  const bool is_delivered_later = m_type == MessageType::Personal && !receiver->IsOnline;
  if (is_delivered_later || m_type == MessageType::Group) {
    message->UpdateToDB();
    UpdateInst(*message);
  }
  if (!is_delivered_later) OnCreateMessage(*message);
  return message;
}

// Adds a message to the collection, and a group's message also to the group's list. Removes the oldest messages of the
// same type, because the group or the player's tribe keeps only a limited number.
bool MessageInfo::UpdateInst(MessageInst& inst) {
  if (!BaseInfo::UpdateInst(inst)) return false;
  const TribeInst* sender = inst.MyTribeInst();
  if (inst.MyType() != MessageType::Group) {
    if (const TribeInst* player = AccountInfo::MyTribe()) KeepNewest(*player, inst, MaxMessages);
  } else if (GroupInst* group = sender ? sender->MyGroupInst() : nullptr) {
    KeepNewest(*group, inst, MaxGroupMessages);
    group->UpdateObjectRelations(inst);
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
