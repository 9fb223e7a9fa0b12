#pragma once

#include <string>
#include <vector>

#include "model/social/MessageInst.h"
#include "net/protocol/PendingRequest.h"
#include "platform/scene/Component.h"

// What the player has said and the server has not yet answered. The server never sends it back, so the chat shows an
// echo, but only of what went through. The outbox outlives the boards, which may close before the answer.
class ChatOutbox : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Event<MessageInst&> OnEcho;

  // False where there will be no echo: in a group, too soon after the last, or to a tribe that is not held.
  static bool Send(MessageType type, int to_tribe_inst_id, const std::string& words);

 private:
  struct Letter {
    PendingRequest Request;
    RecordPtr<MessageInst> Echo;
  };

  void Created() override;
  void Settle(bool went_through);

  std::vector<Letter> m_letters;
};
