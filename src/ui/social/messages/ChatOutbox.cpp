#include "ui/social/messages/ChatOutbox.h"

#include "app/network/CommonNetwork.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/SocialMessages.h"

COMPONENT(ChatOutbox)

// Sends a message, and keeps a copy for the player's own chat until the server answers. Returns whether there is a
// copy.
bool ChatOutbox::Send(MessageType type, int to_tribe_inst_id, const std::string& words) {
  const PendingRequest request = SocialMessages::SubmitSendChatMessage(type, to_tribe_inst_id, words);
  if (!request) return false;  // no connection, for example
  ChatOutbox& outbox = NetworkDispatcher::Instance->Object().GetOrAdd<ChatOutbox>();
  if (type == MessageType::Group) return false;  // sent, but the chat does not show own messages to a group

  const int recipient = type == MessageType::World ? 0 : to_tribe_inst_id;
  MessageInst* copy = MessageInfo::GenerateMessageInst(type, AccountInfo::TribeInstID, recipient, words);
  if (!copy) return false;
  outbox.m_pending.push_back({request, copy});
  // GenerateMessageInst may have added the copy to the player's chat. Removes it until the server accepts the message.
  MessageInfo::RemoveInst(*copy, /*delete_db=*/false);
  return true;
}

// Waits for the replies to sent messages, and shows their errors. A message to an offline player causes a warning, too,
// but the server accepts it.
void ChatOutbox::Created() {
  Listen(Requests::OnRequestFailed, [this](NetProtocol id) {
    if (id == NetProtocol::EVENT_MGS_SEND_MESSAGE) Warn("Unknown");
    // If the failed request has nothing to do with the chat, the next line has no effect.
    FinishMessages(/*are_accepted=*/false);
  });
  Listen(SocialMessages::OnSendMessageData, [this](SendError error) {
    if (error != SendError::OK) Warn(error.Name());
    FinishMessages(/*are_accepted=*/error == SendError::OK || error == SendError::ToTribeIsOffline);
  });
}

// Finishes all messages whose requests have ended. `are_accepted` says whether the server has accepted these messages.
void ChatOutbox::FinishMessages(bool are_accepted) {
  const std::vector<SentMessage> sent = m_pending;
  m_pending.clear();
  for (const SentMessage& message : sent) {
    const bool is_pending = static_cast<bool>(message.Request);  // Request is false once it was answered or lost
    if (is_pending) {
      m_pending.push_back(message);
    } else {
      Finish(*message.Copy, are_accepted);
    }
  }
}

// Adds an accepted message to the player's chat. If the server has refused a message to the world, the player can send
// the next one at once.
void ChatOutbox::Finish(MessageInst& copy, bool is_accepted) {
  TribeInst* own = AccountInfo::MyTribe();
  if (is_accepted) {
    MessageInfo::UpdateInst(copy);
    OnAccepted(copy);
  } else if (copy.MyType() == MessageType::World && own) {
    own->LastSendChatTime = {};
  }
}
