#include "model/account/AccountInfo.h"
#include "model/social/FriendInst.h"
#include "model/social/GroupInst.h"
#include "model/social/MailInst.h"
#include "model/social/MessageInst.h"
#include "model/social/ShareInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "net/protocol/records/RecordWire.h"

template <class Wire>
void Transfer(Wire& wire, FriendInst& friend_inst) {
  TransferHead(wire, friend_inst);
  wire(friend_inst.CreateTimeOA, friend_inst.TheName, friend_inst.TheGrade, friend_inst.LastSendGiftTimeOA);
  wire.Register(friend_inst);
}
TRANSFERS(FriendInst)

template <class Wire>
void Transfer(Wire& wire, FansInst& fans) {
  TransferHead(wire, fans);
  wire(fans.CreateTimeOA, fans.TheName, fans.TheGrade, fans.LastSendGiftTimeOA, fans.LastGetGiftTimeOA);
  wire.Register(fans);
}
TRANSFERS(FansInst)

template <class Wire>
void Transfer(Wire& wire, GroupInst& group) {
  TransferHead(wire, group);
  wire(group.Name, group.MiniGrade, group.CreateTimeOA);
  wire.Register(group);
  if constexpr (Wire::IsReading) {
    if (wire.NextCount() >= 0) group.ClearMemberInsts();  // below 0: the members were not sent
    wire.template Children<MemberInst>(group);
  } else {
    wire.WriteList(group.GetMemberInstList());
  }
  wire.Raise(RecordEvents::OnGetGroupInstData, group);
}
TRANSFERS(GroupInst)

template <class Wire>
void Transfer(Wire& wire, MemberInst& member) {
  TransferHead(wire, member);
  wire(member.GroupInstID, member.CreateTimeOA);
  wire.Register(member);
  wire.Raise(RecordEvents::OnGetMemberInstData, member);
}
TRANSFERS(MemberInst)

template <class Wire>
void Transfer(Wire& wire, ShareInst& share) {
  TransferHead(wire, share);
  wire(share.CreateTimeOA, share.TaskInstID, share.Grade, share.FinishTribeInstID, share.LifeTime);
  wire.Property(share, &ShareInst::RemainTime, &ShareInst::SetRemainTime);
  wire(share.ToWorld, share.TribeName, share.ProductIDs, share.ProductNums);
  wire.Register(share);
  wire.Raise(RecordEvents::OnGetShareInstData, share);
}
TRANSFERS(ShareInst)

template <class Wire>
void Transfer(Wire& wire, MailInst& mail) {
  TransferHead(wire, mail);
  wire(mail.CreateTimeOA, mail.FromTribeInstID, mail.FromName, mail.Title, mail.Content, mail.ObjTypeValue, mail.ObjID,
       mail.RewardIDs, mail.RewardNums);
  wire.Register(mail);
}
TRANSFERS(MailInst)

template <class Wire>
void Transfer(Wire& wire, MessageInst& message) {
  TransferHead(wire, message);
  wire(message.CreateTimeOA, message.ToTribeInstID, message.FromName, message.ToName, message.Words, message.Grade,
       message.GroupInstID);
  if constexpr (Wire::IsReading) {
    const bool is_new = wire.Register(message);
    const bool is_for_player =
        message.Type == MessageType::World ||
        (message.Type == MessageType::Personal && message.ToTribeInstID == AccountInfo::TribeInstID);
    TribeInst* tribe = AccountInfo::MyTribe();
    if (is_new && is_for_player && tribe) tribe->UpdateObjectRelations(message);
  }
}
TRANSFERS(MessageInst)
