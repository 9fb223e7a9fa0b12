#pragma once

#include <string>
#include <vector>

#include "model/social/MessageInst.h"
#include "net/protocol/PendingRequest.h"
#include "platform/scene/Component.h"

// Sends chat messages. The server does not send the player's own messages back to him. So the outbox makes a copy of
// most messages (see Send), and the chat shows this copy as soon as the server has accepted the message. The outbox is
// not part of the chat panel, which may close before the reply arrives.
class ChatOutbox : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Event<MessageInst&> OnAccepted;

  // Returns whether the player's own chat will show the message once the server has accepted it. So `false` does not
  // always mean that the message could not be sent. Some messages are sent, but his own chat does not show them:
  // - messages to a group
  // - messages to a tribe of which the client has no record
  // - a message to everybody, if the player has written to everybody only a short time before
  static bool Send(MessageType type, int to_tribe_inst_id, const std::string& words);

 private:
  struct SentMessage {
    PendingRequest Request;
    RecordPtr<MessageInst> Copy;  // the version of the message that the player's own chat shows
  };

  void Created() override;
  void FinishMessages(bool are_accepted);
  static void Finish(MessageInst& copy, bool is_accepted);

  std::vector<SentMessage> m_pending;
};
