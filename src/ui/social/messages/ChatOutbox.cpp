#include "ui/social/messages/ChatOutbox.h"

#include "app/network/CommonNetwork.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/SocialMessages.h"

COMPONENT(ChatOutbox)

// Sends a message. Keeps a copy for the player's chat, unless the message is for a group.
bool ChatOutbox::Send(MessageType type, int to_tribe_inst_id, const std::string& words) {
  const PendingRequest request = SocialMessages::SubmitSendChatMessage(type, to_tribe_inst_id, words);
  if (!request) return false;  // no connection, for example
  // Every message needs the outbox, which warns the player if the sending fails.
  ChatOutbox& outbox = NetworkDispatcher::Instance->Object().GetOrAdd<ChatOutbox>();
  if (type == MessageType::Group) return false;  // sent, but the chat does not show own messages to a group

  const int recipient = type == MessageType::World ? 0 : to_tribe_inst_id;
  MessageInst* copy = MessageInfo::GenerateMessageInst(type, AccountInfo::TribeInstID, recipient, words);
  if (!copy) return false;
  outbox.m_pending.push_back({request, copy});
  // The player's chat must not show the message before the server has accepted it. m_pending keeps the record alive.
  MessageInfo::RemoveInst(*copy, /*delete_db=*/false);
  return true;
}

// Waits for the replies to sent messages, and warns the player of errors.
void ChatOutbox::Created() {
  Listen(Requests::OnRequestFailed, [this](NetProtocol id) {
    if (id == NetProtocol::EVENT_MGS_SEND_MESSAGE) Warn("Unknown");
    FinishMessages(/*is_accepted=*/false);  // affects only messages whose request has ended
  });
  Listen(SocialMessages::OnSendMessageData, [this](SendError error) {
    if (error != SendError::OK) Warn(error.Name());
    FinishMessages(/*is_accepted=*/error == SendError::OK || error == SendError::ToTribeIsOffline);
  });
}

// Calls Finish for the messages whose request was answered or lost, and removes them from m_pending.
void ChatOutbox::FinishMessages(bool is_accepted) {
  const std::vector<SentMessage> sent = m_pending;
  m_pending.clear();
  for (const SentMessage& message : sent) {
    const bool is_pending = static_cast<bool>(message.Request);  // Request is false once it was answered or lost
    if (is_pending) {
      m_pending.push_back(message);
    } else {
      Finish(*message.Copy, is_accepted);
    }
  }
}

// Adds an accepted message to the player's chat. After a refused message to the world, cancels the waiting time before
// the next message.
void ChatOutbox::Finish(MessageInst& copy, bool is_accepted) {
  TribeInst* own = AccountInfo::MyTribe();
  if (is_accepted) {
    MessageInfo::UpdateInst(copy);
    OnAccepted(copy);
  } else if (copy.MyType() == MessageType::World && own) {
    own->LastSendChatTime = {};
  }
}
