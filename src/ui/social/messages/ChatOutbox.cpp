#include "ui/social/messages/ChatOutbox.h"

#include "app/network/CommonNetwork.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/SocialMessages.h"

COMPONENT(ChatOutbox)

// Sends a message, and stores a copy of it until the server replies. HandleReply then adds the copy to the player's
// chat.
bool ChatOutbox::Send(MessageType type, int to_tribe_inst_id, const std::string& words) {
  const PendingRequest request = SocialMessages::SubmitSendChatMessage(type, to_tribe_inst_id, words);
  if (!request) return false;
  ChatOutbox& outbox = NetworkDispatcher::Instance->Object().GetOrAdd<ChatOutbox>();
  if (type == MessageType::Group) return false;  // sent, but the chat does not show own messages to a group

  const int recipient = type == MessageType::World ? 0 : to_tribe_inst_id;
  MessageInst* copy = MessageInfo::GenerateMessageInst(type, AccountInfo::TribeInstID, recipient, words);
  if (!copy) return false;
  outbox.m_pending.push_back({request, copy});
  // If the recipient is offline, GenerateMessageInst has added the message to the chat, but it may still be refused.
  MessageInfo::RemoveInst(*copy, /*delete_db=*/false);
  return true;
}

// Waits for the replies to sent messages, and shows their errors. A message to an offline player causes a warning, too,
// but the server accepts it.
void ChatOutbox::Created() {
  Listen(Requests::OnRequestFailed, [this](NetProtocol id) {
    if (id == NetProtocol::EVENT_MGS_SEND_MESSAGE) Warn("Unknown");
    HandleReply(false);
  });
  Listen(SocialMessages::OnSendMessageData, [this](SendError ret) {
    if (ret != SendError::OK) Warn(ret.Name());
    HandleReply(ret == SendError::OK || ret == SendError::ToTribeIsOffline);
  });
}

// Called when a request has ended. Adds its message to the chat, or drops the message if the server has refused it.
void ChatOutbox::HandleReply(bool is_accepted) {
  const std::vector<SentMessage> sent = std::exchange(m_pending, {});
  for (const SentMessage& message : sent) {
    const bool is_pending = static_cast<bool>(message.Request);
    if (is_pending) {
      m_pending.push_back(message);
    } else if (is_accepted) {
      MessageInfo::UpdateInst(*message.Copy);
      OnAccepted(*message.Copy);
    } else if (message.Copy->MyType() == MessageType::World && AccountInfo::MyTribe()) {
      AccountInfo::MyTribe()->LastSendChatTime = {};  // ends the cool-down, so that the player can try again at once
    }
  }
}
