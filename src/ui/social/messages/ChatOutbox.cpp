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
  const RequestUnderWay request = SocialMessages::SubmitSendChatMessage(type, to_tribe_inst_id, words);
  if (!request) return false;
  ChatOutbox& outbox = NetworkDispatcher::Instance->Object().GetOrAdd<ChatOutbox>();
  if (type == MessageType::Group) return false;

  const bool is_public = type == MessageType::World;
  MessageInst* echo =
      MessageInfo::GenerateMessageInst(type, AccountInfo::TribeInstID, is_public ? 0 : to_tribe_inst_id, words);
  if (!echo) return false;
  const bool is_stored = MessageInfo::GetInst(echo->ID) != nullptr;  // as one for a tribe that is away
  outbox.m_letters.push_back({request, echo, is_public || is_stored});
  if (is_stored) MessageInfo::RemoveInst(*echo, false);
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
      if (letter.IsKept) MessageInfo::UpdateInst(*letter.Echo);
      OnEcho(*letter.Echo);
    } else if (letter.Echo->MyType() == MessageType::World && AccountInfo::MyTribe()) {
      AccountInfo::MyTribe()->LastSendChatTime = {};  // or the next try would get no echo
    }
  }
}
