#include "ui/social/messages/ChatOutbox.h"

#include "app/network/CommonNetwork.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/SocialMessages.h"

COMPONENT(ChatOutbox)

bool ChatOutbox::Send(MessageType type, int to_tribe_inst_id, const std::string& words) {
  const PendingRequest request = SocialMessages::SubmitSendChatMessage(type, to_tribe_inst_id, words);
  if (!request) return false;
  ChatOutbox& outbox = NetworkDispatcher::Instance->Object().GetOrAdd<ChatOutbox>();
  if (type == MessageType::Group) return false;

  const int recipient = type == MessageType::World ? 0 : to_tribe_inst_id;
  MessageInst* echo = MessageInfo::GenerateMessageInst(type, AccountInfo::TribeInstID, recipient, words);
  if (!echo) return false;
  outbox.m_letters.push_back({request, echo});
  MessageInfo::RemoveInst(*echo, false);  // one for a tribe that is away is among the messages already
  return true;
}

void ChatOutbox::Created() {
  Listen(Requests::OnRequestFailed, [this](NetProtocol id) {
    if (id == NetProtocol::EVENT_MGS_SEND_MESSAGE) Warn("Unknown");
    Settle(false);
  });
  Listen(SocialMessages::OnSendMessageData, [this](SendError ret) {
    if (ret != SendError::OK) Warn(ret.Name());
    Settle(ret == SendError::OK || ret == SendError::ToTribeIsOffline);
  });
}

// Those whose request has just ended.
void ChatOutbox::Settle(bool went_through) {
  for (const Letter& letter : std::exchange(m_letters, {})) {
    if (letter.Request) {
      m_letters.push_back(letter);
    } else if (went_through) {
      MessageInfo::UpdateInst(*letter.Echo);
      OnEcho(*letter.Echo);
    } else if (letter.Echo->MyType() == MessageType::World && AccountInfo::MyTribe()) {
      AccountInfo::MyTribe()->LastSendChatTime = {};  // or the next try would get no echo
    }
  }
}
