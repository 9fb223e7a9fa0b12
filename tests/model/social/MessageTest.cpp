/*
 * Sends and receives chat messages for tribe 7 and checks which are stored, dropped or refused.
 * Receive and the group test feed messages in through MessageInfo::UpdateInst, while Write creates
 * them on the player's side and compares the reported error with the expected one. The tribe of
 * the account is shared static state, which the fixture sets and clears again.
 */
#include "data/rows/CommonData.h"
#include "model/account/AccountInfo.h"
#include "model/social/GroupInst.h"
#include "model/social/MessageInst.h"
#include "tests/model/ModelTest.h"

namespace {

class Messages : public ModelTest {
 protected:
  Messages() { AccountInfo::TribeInstID = 7; }
  // The value is static and would otherwise leak into tests that run later.
  ~Messages() override { AccountInfo::TribeInstID = 0; }

  // Receives a message as if a server had sent it.
  void Receive(int id, MessageType type, int from) {
    MessageInst* message = Make<MessageInst>(id);
    message->TribeInstID = from;
    message->Type = type;
    if (type == MessageType::Personal) message->ToTribeInstID = 7;
    // A message that UpdateInst refuses must not be linked to the tribe.
    if (MessageInfo::UpdateInst(*message)) tribe->UpdateObjectRelations(*message);
  }
  // The error and the result have to agree: a message is returned exactly when the error is OK.
  static MessageInst* Write(MessageType type, int to, SendError error = SendError::OK) {
    SendError given;
    MessageInst* message = MessageInfo::GenerateMessageInst(type, 7, to, "hello", given);
    EXPECT_EQ(given, error);
    EXPECT_EQ(message != nullptr, error == SendError::OK);
    return message;
  }
};

// The types are counted apart. Of 150 each, the world keeps 51 to 150 and the personal ones 1051
// to 1150, which makes 200. Every third world message is the tribe's own and counts like the
// others.
TEST_F(Messages, TheNewestHundredMessagesOfEachTypeAreKept) {
  for (int id = 1; id <= 150; ++id) {
    Receive(id, MessageType::World, id % 3 == 0 ? 7 : 20);
    Receive(1000 + id, MessageType::Personal, 20);
  }
  std::vector<int> ids = tribe->GetRelateObjIDListNoCache<MessageInst>();
  EXPECT_EQ(ids.size(), 200u);
  EXPECT_EQ(std::ranges::min(ids), 51);
  EXPECT_FALSE(MessageInfo::GetInst(50));
  EXPECT_FALSE(MessageInfo::GetInst(1050));
  EXPECT_TRUE(MessageInfo::GetInst(1051));
}

TEST_F(Messages, AGroupKeepsItsOwnMessages) {
  GroupInst* group = Add<GroupInst>(30);
  tribe->GroupInstID = 30;
  // Of 102 messages 101 stay, so just the one with the ID 1 is dropped.
  for (int id = 1; id <= 102; ++id) {
    MessageInst* message = Make<MessageInst>(id);
    message->Type = MessageType::Group;
    message->GroupInstID = 30;
    MessageInfo::UpdateInst(*message);
  }
  EXPECT_EQ(group->MessageInstList().size(), 101u);
  EXPECT_FALSE(MessageInfo::GetInst(1));
}

TEST_F(Messages, MessagesToTheWorldNeedSomeTimeBetweenThem) {
  const float interval = CommonManager::MyCommonData().SendChatInteval;
  tribe->Name = "Islanders";
  tribe->Grade = 4;
  const MessageInst* message = Write(MessageType::World, 0);
  EXPECT_EQ(message->FromName, "Islanders");
  EXPECT_EQ(message->Grade, 4);
  Clock::Advance(interval / 2);
  Write(MessageType::World, 0, SendError::TooQuick);
  // Both halves add up to exactly the interval, which is enough. The refused attempt in between
  // does not start the wait again.
  Clock::Advance(interval / 2);
  Write(MessageType::World, 0);
}

TEST_F(Messages, AMessageToAPlayerWhoIsOfflineIsStored) {
  TribeInst* other = Make<TribeInst>(20);
  other->TribeInstID = 20;
  other->Name = "Neighbours";
  TribeInfo::UpdateInst(*other);
  Heard created(MessageInfo::OnCreateMessage);
  const MessageInst* message = Write(MessageType::Personal, 20);
  EXPECT_EQ(message->ToName, "Neighbours");
  EXPECT_TRUE(MessageInfo::GetInst(message->ID));
  EXPECT_TRUE(created.Lines.empty());
  // Once the receiver is online, the message is announced through OnCreateMessage and not stored.
  // For the offline receiver above it was the other way round.
  other->IsOnline = true;
  EXPECT_FALSE(MessageInfo::GetInst(Write(MessageType::Personal, 20)->ID));
  EXPECT_EQ(created.Lines.size(), 1u);
  Write(MessageType::Personal, 99, SendError::Unknown);
  Write(MessageType::Group, 20, SendError::Unknown);  // the receiver has no group
}

}  // namespace
