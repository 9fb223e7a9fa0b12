#pragma once

#include <string>

#include "model/base/BaseInfo.h"

class MessageInfo;

ENUM(MessageType, None = 0, Warning = 1, World = 2, Personal = 3, Group = 4, Marquee = 5)
// The result of sending a message. With ToTribeIsOffline, the message was accepted, but its receiver is not online.
ENUM(SendError, OK = 0, Unknown = 1, TooQuick = 2, NotExistTribe = 3, WordsIllegal = 4, ToTribeIsOffline = 5)

// One chat message.
class MessageInst : public RecordOf<MessageInst, MessageInfo, RecordKind::MessageInst> {
 public:
  int GroupInstID = 0;  // the group that receives a message of the type Group
  int Grade = 0;        // the sender's grade when the message was sent
  std::string FromName;
  std::string ToName;
  int ToTribeInstID = 0;    // the receiver of a personal message
  double CreateTimeOA = 0;  // when the message was sent, as a number of days: see ToDate
  std::string Words;

  MessageType MyType() const { return MessageType(Type); }
  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  TribeInst* ToTribeInst() const;
};

class MessageInfo : public BaseInfo<MessageInst> {
 public:
  static inline Event<MessageInst&> OnCreateMessage;

  static bool UpdateInst(MessageInst& inst);
  static bool RemoveInst(MessageInst& inst, bool delete_db);

  // Returns null and sets `serror` if the message may not be sent.
  static MessageInst* GenerateMessageInst(MessageType m_type, int tribe_inst_id, int to_tribe_inst_id,
                                          const std::string& words, SendError& serror);
  static MessageInst* GenerateMessageInst(MessageType m_type, int tribe_inst_id, int to_tribe_inst_id,
                                          const std::string& words) {
    SendError serror;
    return GenerateMessageInst(m_type, tribe_inst_id, to_tribe_inst_id, words, serror);
  }
};
