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
void ReadOrWrite(Wire& wire, FriendInst& friend_inst) {
  ReadOrWriteHead(wire, friend_inst);
  wire(friend_inst.CreateTimeOA, friend_inst.TheName, friend_inst.TheGrade, friend_inst.LastSendGiftTimeOA);
  wire.AddToCollection(friend_inst);
}
INSTANTIATE_READ_OR_WRITE(FriendInst)

template <class Wire>
void ReadOrWrite(Wire& wire, FansInst& fans) {
  ReadOrWriteHead(wire, fans);
  wire(fans.CreateTimeOA, fans.TheName, fans.TheGrade, fans.LastSendGiftTimeOA, fans.LastGetGiftTimeOA);
  wire.AddToCollection(fans);
}
INSTANTIATE_READ_OR_WRITE(FansInst)

// Reads or writes a group of tribes. If its members are missing, the client keeps those that it knows.
template <class Wire>
void ReadOrWrite(Wire& wire, GroupInst& group) {
  ReadOrWriteHead(wire, group);
  wire(group.Name, group.MiniGrade, group.CreateTimeOA);
  wire.AddToCollection(group);
  if constexpr (Wire::IsReading) {
    if (wire.NextCount() >= 0) group.ClearMemberInsts();  // a negative count: the members were not sent
    wire.template Children<MemberInst>(group);
  } else {
    wire.WriteList(group.GetMemberInstList());
  }
  wire.RaiseAfterReading(RecordEvents::OnGetGroupInstData, group);
}
INSTANTIATE_READ_OR_WRITE(GroupInst)

template <class Wire>
void ReadOrWrite(Wire& wire, MemberInst& member) {
  ReadOrWriteHead(wire, member);
  wire(member.GroupInstID, member.CreateTimeOA);
  wire.AddToCollection(member);
  wire.RaiseAfterReading(RecordEvents::OnGetMemberInstData, member);
}
INSTANTIATE_READ_OR_WRITE(MemberInst)

// Reads or writes a call for help or a piece of news that other players can see.
template <class Wire>
void ReadOrWrite(Wire& wire, ShareInst& share) {
  ReadOrWriteHead(wire, share);
  wire(share.CreateTimeOA, share.TaskInstID, share.Grade, share.FinishTribeInstID, share.LifeTime);
  wire.Property(share, &ShareInst::RemainTime, &ShareInst::SetRemainTime);
  wire(share.ToWorld, share.TribeName, share.ProductIDs, share.ProductNums);
  wire.AddToCollection(share);
  wire.RaiseAfterReading(RecordEvents::OnGetShareInstData, share);
}
INSTANTIATE_READ_OR_WRITE(ShareInst)

template <class Wire>
void ReadOrWrite(Wire& wire, MailInst& mail) {
  ReadOrWriteHead(wire, mail);
  wire(mail.CreateTimeOA, mail.FromTribeInstID, mail.FromName, mail.Title, mail.Content, mail.ObjTypeValue, mail.ObjID,
       mail.RewardIDs, mail.RewardNums);
  wire.AddToCollection(mail);
}
INSTANTIATE_READ_OR_WRITE(MailInst)

// Reads or writes a chat message. If it is for all players or for this one, the client also adds it to the messages of
// the player's tribe.
template <class Wire>
void ReadOrWrite(Wire& wire, MessageInst& message) {
  ReadOrWriteHead(wire, message);
  wire(message.CreateTimeOA, message.ToTribeInstID, message.FromName, message.ToName, message.Words, message.Grade,
       message.GroupInstID);
  if constexpr (Wire::IsReading) {
    const bool is_new = wire.AddToCollection(message);
    const bool is_for_player =
        message.Type == MessageType::World ||
        (message.Type == MessageType::Personal && message.ToTribeInstID == AccountInfo::TribeInstID);
    TribeInst* tribe = AccountInfo::MyTribe();
    if (is_new && is_for_player && tribe) tribe->UpdateObjectRelations(message);
  }
}
INSTANTIATE_READ_OR_WRITE(MessageInst)
