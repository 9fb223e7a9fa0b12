#pragma once

#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"

class MailInfo;

ENUM(MailType, Sys = 0, Personal = 1)
ENUM(MailState, None = 0, Readed = 1, Deleted = 9)
ENUM(MailObjType, None = 0, Island = 1, Task = 2, Combat = 3)

// One mail in a tribe's mailbox.
class MailInst : public RecordOf<MailInst, MailInfo, RecordKind::MailInst> {
 public:
  int FromTribeInstID = 0;  // id of the tribe that sent the mail; -1 for a mail from the game itself
  std::string FromName;
  std::string Title;
  std::string Content;
  double CreateTimeOA = 0;  // when the mail was sent, in days since 30 December 1899
  int ObjTypeValue = 0;     // kind of the object that the mail links to (MailObjType)
  int ObjID = 0;            // id of the object that the mail links to
  std::vector<int> RewardIDs;
  std::vector<int> RewardNums;

  static inline Event<MailInst&> OnMailInstChangeState;

  MailType MyType() const { return MailType(Type); }
  MailState MyState() const { return MailState(State); }
  MailObjType ObjType() const { return MailObjType(ObjTypeValue); }
  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  const ProductStacks& RewardList();

  void ChangeState(MailState new_state);
  // Marks the mail as read, or deletes it. If it was unread, gives the tribe the diamonds and goods in it, and returns
  // all its rewards.
  ProductStacks ReadMail(bool delete_it);

 private:
  ProductStacks m_attrewards;  // the rewards in the mail, cached by RewardList
};

class MailInfo : public BaseInfo<MailInst> {
 public:
  static bool UpdateInst(MailInst& inst);
};
