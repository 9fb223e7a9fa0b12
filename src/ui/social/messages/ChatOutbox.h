#pragma once

#include <string>
#include <vector>

#include "model/social/MessageInst.h"
#include "net/protocol/PendingRequest.h"
#include "platform/scene/Component.h"

// Sends the player's chat messages, and waits for the server's replies even if the chat panel closes.
class ChatOutbox : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Event<MessageInst&> OnAccepted;

  // Sends a message. Returns whether the player's chat will show it once the server has accepted it.
  static bool Send(MessageType type, int to_tribe_inst_id, const std::string& words);

 private:
  struct SentMessage {
    PendingRequest Request;
    RecordPtr<MessageInst> Copy;  // the version of the message that the player's own chat shows
  };

  void Created() override;
  void FinishMessages(bool is_accepted);
  static void Finish(MessageInst& copy, bool is_accepted);

  std::vector<SentMessage> m_pending;
};
