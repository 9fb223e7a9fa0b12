#pragma once

#include <string>
#include <vector>

#include "model/social/MessageInst.h"
#include "net/protocol/PendingRequest.h"
#include "platform/scene/Component.h"

// Sends chat messages. The server does not send the player's own messages back to him, so the chat shows a copy of
// most messages as soon as the server has accepted them. The outbox is not part of the chat panel, which may close
// before the reply arrives.
class ChatOutbox : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Event<MessageInst&> OnAccepted;

  // Returns false if the message is not sent, for example because it follows the last one too soon. Also returns false
  // if the chat will not show it: if it goes to a group, or if the client has no record of its recipient.
  static bool Send(MessageType type, int to_tribe_inst_id, const std::string& words);

 private:
  struct SentMessage {
    PendingRequest Request;
    RecordPtr<MessageInst> Copy;  // the message as the player's own chat will show it
  };

  void Created() override;
  void FinishMessages(bool are_accepted);
  static void Finish(MessageInst& copy, bool is_accepted);

  std::vector<SentMessage> m_pending;
};
