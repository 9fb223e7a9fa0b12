/*
 * Defines the packet layout of friends, fans, groups, shares, mails and messages. One template per
 * record serves both directions, so the order of its calls is the order of the data, and moving a
 * field changes the format for reader and writer alike. Each template handles the common fields
 * first, then its own, and on reading enters the record into its collection. After that, some
 * records raise an event, and a message may be handed to the player's tribe.
 */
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
  ReadOrWriteCommonFields(wire, friend_inst);
  wire.Fields(friend_inst.CreateTimeOA, friend_inst.TheName, friend_inst.TheGrade, friend_inst.LastSendGiftTimeOA);
  wire.AddToCollectionIfReading(friend_inst);
}
// The template is defined in a .cpp file, so other files can link to it only if it is instantiated
// here. A new record type needs such a line too.
INSTANTIATE_READ_OR_WRITE(FriendInst)

template <class Wire>
void ReadOrWrite(Wire& wire, FansInst& fans) {
  ReadOrWriteCommonFields(wire, fans);
  wire.Fields(fans.CreateTimeOA, fans.TheName, fans.TheGrade, fans.LastSendGiftTimeOA, fans.LastGetGiftTimeOA);
  wire.AddToCollectionIfReading(fans);
}
INSTANTIATE_READ_OR_WRITE(FansInst)

// Reads or writes a group of tribes with its members.
template <class Wire>
void ReadOrWrite(Wire& wire, GroupInst& group) {
  ReadOrWriteCommonFields(wire, group);
  wire.Fields(group.Name, group.MiniGrade, group.CreateTimeOA);
  wire.AddToCollectionIfReading(group);
  if constexpr (Wire::IsReading) {
    // PeekCount leaves the count in place for Children to read. A count of 0 also clears the list,
    // so a group can become empty, while -1 leaves it as it is.
    const bool has_member_list = wire.PeekCount() >= 0;  // if the count is negative, the known members stay
    if (has_member_list) group.ClearMemberInsts();
    wire.template Children<MemberInst>(group);  // reads no members if the count is negative
  } else {
    wire.WriteList(group.GetMemberInstList());
  }
  // Raised after the members are read, so that handlers get the group together with its new member
  // list.
  wire.RaiseIfReading(RecordEvents::OnGetGroupInstData, group);
}
INSTANTIATE_READ_OR_WRITE(GroupInst)

template <class Wire>
void ReadOrWrite(Wire& wire, MemberInst& member) {
  ReadOrWriteCommonFields(wire, member);
  wire.Fields(member.GroupInstID, member.CreateTimeOA);
  wire.AddToCollectionIfReading(member);
  wire.RaiseIfReading(RecordEvents::OnGetMemberInstData, member);
}
INSTANTIATE_READ_OR_WRITE(MemberInst)

// Reads or writes a call for help or a piece of news that other players can see.
template <class Wire>
void ReadOrWrite(Wire& wire, ShareInst& share) {
  ReadOrWriteCommonFields(wire, share);
  wire.Fields(share.CreateTimeOA, share.TaskInstID, share.Grade, share.FinishTribeInstID, share.LifeTime);
  // When reading, the setter runs after CreateTimeOA and LifeTime have their new values, but
  // before the fields below are filled.
  wire.Property(share, &ShareInst::RemainTime, &ShareInst::SetRemainTime);
  wire.Fields(share.ToWorld, share.TribeName, share.ProductIDs, share.ProductNums);
  wire.AddToCollectionIfReading(share);
  wire.RaiseIfReading(RecordEvents::OnGetShareInstData, share);
}
INSTANTIATE_READ_OR_WRITE(ShareInst)

template <class Wire>
void ReadOrWrite(Wire& wire, MailInst& mail) {
  ReadOrWriteCommonFields(wire, mail);
  wire.Fields(mail.CreateTimeOA, mail.FromTribeInstID, mail.FromName, mail.Title, mail.Content, mail.ObjTypeValue,
              mail.ObjID, mail.RewardIDs, mail.RewardNums);
  wire.AddToCollectionIfReading(mail);
}
INSTANTIATE_READ_OR_WRITE(MailInst)

// Reads or writes a chat message.
template <class Wire>
void ReadOrWrite(Wire& wire, MessageInst& message) {
  ReadOrWriteCommonFields(wire, message);
  wire.Fields(message.CreateTimeOA, message.ToTribeInstID, message.FromName, message.ToName, message.Words,
              message.Grade, message.GroupInstID);
  if constexpr (Wire::IsReading) {
    // The call registers the message and also tells whether it was new, so a message that arrives
    // twice is added to the tribe only once.
    const bool is_new = wire.AddToCollectionIfReading(message);
    // MessageInfo::UpdateInst takes care of messages to a group.
    const bool is_for_player =
        message.Type == MessageType::World ||
        (message.Type == MessageType::Personal && message.ToTribeInstID == AccountInfo::TribeInstID);
    // If this is null, the message stays in the collection only. The same happens to a personal
    // message for tribe 7 when the player is tribe 5.
    TribeInst* tribe = AccountInfo::MyTribe();
    if (is_new && is_for_player && tribe) tribe->UpdateObjectRelations(message);  // adds it to the tribe's messages
  }
}
INSTANTIATE_READ_OR_WRITE(MessageInst)
