#include "ui/social/messages/ChatOutbox.h"

#include "app/network/CommonNetwork.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/SocialMessages.h"

COMPONENT(ChatOutbox)

// Sends a message to the server, and creates a copy of it for the player's own chat. m_pending keeps this copy until
// the server has answered. If the server accepts the message, the chat then shows the copy. Returns whether a copy was
// created. Some messages are sent without a copy.
bool ChatOutbox::Send(MessageType type, int to_tribe_inst_id, const std::string& words) {
  const PendingRequest request = SocialMessages::SubmitSendChatMessage(type, to_tribe_inst_id, words);
  if (!request) return false;  // no connection, for example
  ChatOutbox& outbox = NetworkDispatcher::Instance->Object().GetOrAdd<ChatOutbox>();
  if (type == MessageType::Group) return false;  // sent, but the chat does not show own messages to a group

  const int recipient = type == MessageType::World ? 0 : to_tribe_inst_id;
  MessageInst* copy = MessageInfo::GenerateMessageInst(type, AccountInfo::TribeInstID, recipient, words);
  if (!copy) return false;
  outbox.m_pending.push_back({request, copy});
  // GenerateMessageInst may have added the copy to the messages that the player's own chat lists. That is too early,
  // because the server can still refuse the message. So the next line removes the copy again. If the server accepts the
  // message, Finish adds the copy.
  MessageInfo::RemoveInst(*copy, /*delete_db=*/false);
  return true;
}

// Waits for the replies to sent messages, and shows their errors. A message to an offline player causes a warning, too,
// but the server accepts it.
void ChatOutbox::Created() {
  Listen(Requests::OnRequestFailed, [this](NetProtocol id) {
    if (id == NetProtocol::EVENT_MGS_SEND_MESSAGE) Warn("Unknown");
    // The failed request may have nothing to do with the chat. In this case, the next line has no effect, because
    // FinishMessages only finishes messages whose own requests have ended.
    FinishMessages(/*are_accepted=*/false);
  });
  Listen(SocialMessages::OnSendMessageData, [this](SendError error) {
    if (error != SendError::OK) Warn(error.Name());
    FinishMessages(/*are_accepted=*/error == SendError::OK || error == SendError::ToTribeIsOffline);
  });
}

// Each message in m_pending was sent with a request of its own. Removes the messages whose requests have ended from
// m_pending, and calls Finish for them. `are_accepted` says whether the server has accepted these messages. All other
// messages still wait for their replies, and stay in m_pending.
//
// Called when the server has answered a message, and when any request has failed, even one that has nothing to do with
// the chat.
void ChatOutbox::FinishMessages(bool are_accepted) {
  const std::vector<SentMessage> sent = m_pending;
  m_pending.clear();
  for (const SentMessage& message : sent) {
    const bool is_pending = static_cast<bool>(message.Request);  // Request is false once it was answered or lost
    if (is_pending) {
      m_pending.push_back(message);
    } else {
      // The server does not send this message back to the player. So if the server has accepted it, his own chat shows
      // a copy, which was made when he sent the message.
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
