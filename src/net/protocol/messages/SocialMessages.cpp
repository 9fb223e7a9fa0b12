/*
 * Sends the requests about mail, chat, friends, fans, calls for help and groups, and turns the
 * replies into changed records and events. A Submit method packs its arguments into a request;
 * when the reply comes, the handler listed for the same id in social_handlers reads it, updates
 * the records and then raises an event. Some handlers also read the arguments back from the
 * request, in the order in which the Submit method wrote them, so the two must be changed
 * together. Two things are kept between calls: the ids of mails with requested rewards, and the
 * latest shares of each type.
 */
#include "net/protocol/messages/SocialMessages.h"

#include <map>
#include <set>

#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/social/FriendInst.h"
#include "model/social/GroupInst.h"
#include "model/social/MailInst.h"
#include "model/social/MessageInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/Replies.h"
#include "platform/base/Text.h"
#include "platform/base/Texts.h"
#include "platform/ui/DisplayText.h"

namespace {

// --- mail and chat ---

void OnParseGetTribeMailListData(QoNwkPacket& reply) { SocialMessages::OnGetMailListData(ReadList<MailInst>(reply)); }

// Ids of mails whose rewards were requested. Kept here, because the client may remove a mail before the reply comes.
std::set<int> mails_with_rewards;

void OnParseReadMailData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [mail_id, deleted] = request.Read<int, bool>();
  // Erasing the id also tells whether rewards are due. Only then does an empty list count as a
  // refusal; for a mail without rewards it is normal. If mail 7 is submitted twice before a reply
  // comes, the set holds 7 once, so the first reply must bring rewards and the second may be
  // empty.
  const bool has_rewards = mails_with_rewards.erase(mail_id) > 0;
  const ProductStacks rewards = has_rewards ? ReadStacksOrRefusal(reply) : ReadStacks(reply);
  if (TribeInst* tribe = AccountInfo::MyTribe()) tribe->AddStorage(rewards, DiamondEventType::ActivityReward);
  // Raised after a refusal too, then with an empty list of rewards.
  SocialMessages::OnReadMailData(mail_id, deleted, rewards);
}

void OnParseGetPushMessageData(QoNwkPacket& reply) {
  MessageInst* message = ReadOptionalRecord<MessageInst>(reply);
  if (!message) return;
  // A warning is only shown to the player: it sets no flag for new messages and does not reach
  // OnGetPushMessageData.
  if (message->MyType() == MessageType::Warning) return ReplyEvents::OnWarning(message->Words);
  AccountInfo::HasNewMessage[message->Type] = 1;
  SocialMessages::OnGetPushMessageData(*message);
}

void OnParseSendMessageData(QoNwkPacket& reply) {
  // A reply too short to hold a number is reported as Unknown, so the listeners get an answer in
  // this case too.
  SocialMessages::OnSendMessageData(SendError(ReadIfPresent<int>(reply).value_or(SendError::Unknown)));
}

// --- friends and fans ---

void OnParseSearchTribeInstsByNameData(QoNwkPacket& reply) {
  SocialMessages::OnSearchTribeInstsByNameData(ReadList<TribeInst>(reply));
}

void OnParseAddFriendData(QoNwkPacket& reply) {
  // In a FriendInst, ProtoID is the id of the tribe that was chosen as a friend, and TribeInstID
  // is the tribe that chose it. A refusal raises no event.
  if (FriendInst* added = ReadRecordOrRefusal<FriendInst>(reply))
    SocialMessages::OnAddOrUnFriendResult(added, added->ProtoID, /*is_success=*/true, /*is_add=*/true);
}

void OnParseRemoveFriendData(QoNwkPacket& reply) {
  // All three values are read before the check. The removal counts as done only if the flag is set
  // and the result is 1. The listeners then get null instead of a friend, and must use the tribe
  // id.
  const auto [ok, result, tribe_id] = reply.Read<bool, int, int>();
  if (!ok || result != 1) return Requests::TreatAsRefused();
  if (TribeInst* tribe = AccountInfo::MyTribe()) tribe->RemoveFriend(tribe_id);
  SocialMessages::OnAddOrUnFriendResult(nullptr, tribe_id, /*is_success=*/true, /*is_add=*/false);
}

void OnParseGetFriendListData(QoNwkPacket& reply) {
  const std::vector<FriendInst*> friends = ReadList<FriendInst>(reply);
  // An empty list raises no event, so code that waits for the friends can't rely on the event
  // alone.
  if (!friends.empty()) SocialMessages::OnGetFriendListData(friends);
}

// The reply lists all present fans of the player. Fans that the client knows from before, but that are not in the
// reply, are removed.
void OnParseGetFansListData(QoNwkPacket& reply) {
  const std::vector<FansInst*> fans = ReadList<FansInst>(reply);
  const TribeInst* tribe = AccountInfo::MyTribe();
  // This vector belongs to the function, so removing fans below can't disturb the loop over it.
  std::vector<FansInst*> obsolete = tribe ? tribe->FansInstList() : std::vector<FansInst*>();
  // Comparing pointers is enough, because reading a record updates the client's existing copy
  // instead of making a second one. If the client knows fans 3, 5 and 8, and the reply lists 5, 8
  // and 9, only 3 stays in `obsolete`.
  std::erase_if(obsolete, [&fans](FansInst* each) { return std::ranges::count(fans, each) > 0; });
  for (FansInst* each : obsolete) FansInfo::RemoveInst(*each, true);
  // Also raised if fans were only removed, so that a display can drop the last one; `fans` is then
  // empty. The pointers in `obsolete` must not be used any more, so only its size matters here.
  if (!fans.empty() || !obsolete.empty()) SocialMessages::OnGetFansListData(fans);
}

// Another tribe has made the player its friend. Adds it to the player's fans, and tells him.
void OnParsePushNewFansData(QoNwkPacket& reply) {
  FriendInst* friendship = ReadOptionalRecord<FriendInst>(reply);
  if (!friendship) return;
  const int fan_id = friendship->TribeInstID;
  const int liked_tribe_id = friendship->ProtoID;
  const TribeInst* player = AccountInfo::MyTribe();
  // Adds a fan only if the friendship points at the player's own tribe and the fan is not yet
  // known, so a repeated push makes no second record. With TribeInstID 12 and ProtoID 40, tribe 12
  // becomes a fan of tribe 40. The warning and the event below do not depend on this check.
  if (player && liked_tribe_id == player->ID && !player->GetFansInst(fan_id)) {
    FansInst* fan = FansInfo::GenerateFansInst(liked_tribe_id, fan_id);
    fan->TheName = friendship->TheName;
    fan->TheGrade = friendship->TheGrade;
  }
  ReplyEvents::OnWarning(FormatText(Texts::Get("NewFans"), DisplayName(friendship->TheName)));
  SocialMessages::OnPushNewFansData(*friendship);
}

// --- achievements and calls for help ---

// The latest achievements or calls for help of one ShareType that the server has sent.
struct WorldShares {
  std::vector<RecordPtr<ShareInst>> Shares;
  // Set whenever a list is stored; CheckWorldShareListValid measures the age of the list from it.
  DateTime Received;
};

// The map is a local static, so it is created on first use and does not depend on the order in
// which global objects are set up. Looking up a type with [] adds an empty entry if there is none,
// so callers need no check for a missing type.
std::map<int, WorldShares>& WorldSharesByType() {
  static std::map<int, WorldShares> lists;
  return lists;
}

void OnParseGetWorldShareInstListData(QoNwkPacket& reply, QoNwkPacket& request) {
  // The type is taken from the request, because it is needed even before any share has been read,
  // and it chooses the list to replace.
  const ShareType type(request.ReadInt32());
  const std::vector<ShareInst*> shares = ReadList<ShareInst>(reply);
  // An empty reply keeps the older list and its time, and raises no event. The old list therefore
  // still grows too old for CheckWorldShareListValid.
  if (shares.empty()) return;
  // Replaces the whole list of this type and leaves the lists of other types alone.
  WorldSharesByType()[type] = {{shares.begin(), shares.end()}, CommonManager::CurDateTime()};
  SocialMessages::OnGetShareInstListData(type, shares);
}

// The player has asked other players to fill a box. The box keeps the id of the call for help.
void OnParseBoxInstHelpMeData(QoNwkPacket& reply, QoNwkPacket& request) {
  // `to_world` is read only to reach the values behind it.
  const auto [to_world, box_id, use_diamond] = request.Read<bool, int, bool>();
  if (!ReadSuccess(reply)) return SocialMessages::OnBoxInstDoHelpMe(box_id, false);
  // The share stands before the diamonds in the reply, so it is read even if the box no longer
  // exists. In that case its id is not kept, but the event still reports success.
  const ShareInst* share = ReadOptionalRecord<ShareInst>(reply);
  BoxInst* box = BoxInfo::GetInst(box_id);
  if (share && box) box->BindTargetID = share->ID;
  // The new balance is read only if the request was made with diamonds.
  if (use_diamond) UpdateDiamonds(reply, AccountInfo::MyTribe());
  SocialMessages::OnBoxInstDoHelpMe(box_id, true);
}

void OnParseTaskInstHelpMeData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [to_world, task_id] = request.Read<bool, int>();
  // Unlike for a box, a refusal raises no event here.
  if (!ReadSuccess(reply)) return;
  const ShareInst* share = ReadOptionalRecord<ShareInst>(reply);
  TaskInst* task = TaskInfo::GetInst(task_id);
  // The field receives the id of the call for help, not the id of a tribe.
  if (share && task) task->BindTribeInstID = share->ID;
  SocialMessages::OnTaskHelpMeData(task_id, true);
}

// The player has sent goods to another tribe that has called for help (a ShareInst). Takes the goods from the player's
// store and shows the rewards.
void OnParseTryFinishShareInstData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [share_id, use_diamond] = request.Read<int, bool>();
  if (!ReadSuccess(reply)) {
    // Another player may have sent the goods already. So the call for help is fetched again, to get its present state.
    SocialMessages::SubmitGetShareInstByID(share_id);
    // The listeners are told without waiting for the fetched share. Its reply later only updates
    // the record, through UpdateRecord, and raises no event here.
    return SocialMessages::OnTryFinishShareInstData(share_id, /*is_success=*/false);
  }
  TribeInst* player = AccountInfo::MyTribe();
  ShareInst* call_for_help = ShareInfo::GetInst(share_id);
  // The goods are paid only now that the server has agreed, because SubmitTryFinishShareInst
  // changes nothing in advance. If the client has no record of the call for help, it can't tell
  // what to pay, and skips this step.
  if (call_for_help && player) {
    const PayWith pay_with = use_diamond ? PayWith::GoodsAndDiamonds : PayWith::Goods;
    player->Pay(call_for_help->Products(), pay_with, DiamondEventType::PortCarriorFinishShare);
  }
  if (call_for_help) call_for_help->ChangeState(ShareState::Finished);
  // Read even if there is no player to show them to, because ReadStacks also updates the client's
  // records of products that come with an id.
  const ProductStacks rewards = ReadStacks(reply);
  if (player) ShowRewards(rewards);
  SocialMessages::OnTryFinishShareInstData(share_id, /*is_success=*/true);
}

// --- groups ---

void OnParseCreateGroupInstData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [type, tribe_id] = request.Read<int, int>();
  // The id of the new group is known only from the reply; the tribe's id comes from the request.
  // After a refusal no record is read and no event is raised.
  if (ReadSuccess(reply)) SocialMessages::OnCreateGroupInstData(ReadRecord<GroupInst>(reply).ID, tribe_id);
}

void OnParseGetGroupInstListData(QoNwkPacket& reply) {
  SocialMessages::OnGetGroupInstListData(ReadList<GroupInst>(reply));
}

void OnParseJoinGroupInstData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [asked_id, tribe_id] = request.Read<int, int>();
  if (!ReadSuccess(reply)) return;
  // The group stands before the member in the reply, so these two reads can't be swapped. The id
  // from the reply is used from here on, not the one that was asked for.
  const int group_id = ReadRecord<GroupInst>(reply).ID;
  // The member is read inside the condition, so its record is updated even if the client does not
  // know its tribe.
  if (TribeInst* joined = ReadRecord<MemberInst>(reply).MyTribeInst()) joined->ChangeGroupInst(group_id);
  SocialMessages::OnJoinGroupInstData(group_id, tribe_id);
}

void OnParseQuitGroupInstData(QoNwkPacket& reply, QoNwkPacket& request) {
  const int tribe_id = request.ReadInt32();
  if (!ReadSuccess(reply)) return;
  TribeInst* tribe = TribeInfo::GetInst(tribe_id);
  // Takes the old group id out of the tribe and sets it to 0 in one step, so the event can still
  // name the group that was left. For a tribe unknown to the client, the event gets 0 as the
  // group.
  SocialMessages::OnQuitGroupInstData(tribe ? std::exchange(tribe->GroupInstID, 0) : 0, tribe_id);
}

// Connects the ids of replies and pushed messages to their handlers. A handler takes the reply
// alone, or the request as well if it needs the arguments. Mail lists that were asked for and
// those that the server pushes share one handler. UpdateRecord is used where the record only has
// to be stored, without an event.
const ReplyHandlers social_handlers{Server::Game,
                                    {
                                        {Id::EVENT_MGS_GET_MAIL_LIST, OnParseGetTribeMailListData},
                                        {Id::EVENT_MGS_PUSH_NEW_MAIL_LIST, OnParseGetTribeMailListData},
                                        {Id::EVENT_MGS_READ_MAIL, OnParseReadMailData},
                                        {Id::EVENT_MGS_PUSH_MESSAGE, OnParseGetPushMessageData},
                                        {Id::EVENT_MGS_SEND_MESSAGE, OnParseSendMessageData},
                                        {Id::EVENT_MGS_SEARCH_TRIBEINSTS_BY_NAME, OnParseSearchTribeInstsByNameData},
                                        {Id::EVENT_MGS_ADD_FRIEND, OnParseAddFriendData},
                                        {Id::EVENT_MGS_REMOVE_FRIEND, OnParseRemoveFriendData},
                                        {Id::EVENT_MGS_GET_FRIEND_LIST, OnParseGetFriendListData},
                                        {Id::EVENT_MGS_GET_FANS_LIST, OnParseGetFansListData},
                                        {Id::EVENT_MGS_PUSH_NEW_FANS, OnParsePushNewFansData},
                                        {Id::EVENT_MGS_GET_SHARE_INST, UpdateRecord<ShareInst>},
                                        {Id::EVENT_MGS_GET_WORLD_SHARE_INST, OnParseGetWorldShareInstListData},
                                        {Id::EVENT_MGS_BOXINST_HELP_ME, OnParseBoxInstHelpMeData},
                                        {Id::EVENT_MGS_TASKINST_HELP_ME, OnParseTaskInstHelpMeData},
                                        {Id::EVENT_MGS_TRY_FINISH_SHARE_INST, OnParseTryFinishShareInstData},
                                        {Id::EVENT_MGS_CREATE_GROUP_INST, OnParseCreateGroupInstData},
                                        {Id::EVENT_MGS_GET_GROUP_INST, UpdateRecord<GroupInst>},
                                        {Id::EVENT_MGS_GET_GROUP_INST_LIST, OnParseGetGroupInstListData},
                                        {Id::EVENT_MGS_JOIN_GROUP_INST, OnParseJoinGroupInstData},
                                        {Id::EVENT_MGS_QUIT_GROUP_INST, OnParseQuitGroupInstData},
                                    }};

}  // namespace

PendingRequest SocialMessages::SubmitGetTribeMailList(int tribe_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_MAIL_LIST, tribe_inst_id);
}

PendingRequest SocialMessages::SubmitReadMail(int mail_inst_id, bool deleted) {
  MailInst* mail = MailInfo::GetInst(mail_inst_id);
  // Noted before sending, so that the id is in place when the reply is handled. A mail that the
  // client doesn't know, or one without rewards, is not noted, and its reply may then be empty.
  if (mail && !mail->RewardList().empty()) mails_with_rewards.insert(mail_inst_id);
  // If `deleted` is true, the client removes the mail without waiting for the reply (AppliedLocally).
  return Requests::SendPacket(
      Guard::OwnTribe, Requests::MakePacket(QoNwkPacket::NPT_REQUEST, Id::EVENT_MGS_READ_MAIL, mail_inst_id, deleted),
      deleted ? Requests::Change::AppliedLocally : Requests::Change::None);
}

PendingRequest SocialMessages::SubmitSendChatMessage(MessageType m_type, int to_tribe_inst_id,
                                                     const std::string& words) {
  constexpr int MaxLetters = 50;
  // The text sent is what CheckStringValidate returns, not `words` itself. The outcome comes back
  // as a SendError in OnSendMessageData.
  return Requests::Send(Guard::Game, Id::EVENT_MGS_SEND_MESSAGE, m_type, to_tribe_inst_id,
                        CommonManager::CheckStringValidate(words, MaxLetters));
}

PendingRequest SocialMessages::SubmitSearchTribeInstsByName(bool fullname, const std::string& tribe_name, int count) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_SEARCH_TRIBEINSTS_BY_NAME, fullname, tribe_name, count);
}

PendingRequest SocialMessages::SubmitAddFriend(int to_tribe_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_ADD_FRIEND, to_tribe_inst_id);
}

PendingRequest SocialMessages::SubmitRemoveFriend(int to_tribe_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_REMOVE_FRIEND, to_tribe_inst_id);
}

PendingRequest SocialMessages::SubmitGetFriendList() {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_FRIEND_LIST);
}

PendingRequest SocialMessages::SubmitGetFansList() { return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_FANS_LIST); }

// social_handlers has no entry for this id, nor for those of SubmitGetFansGift and
// SubmitSyncSNSTime, so no social event follows from their replies.
PendingRequest SocialMessages::SubmitSendFriendGift(int to_tribe_inst_id) {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_SEND_FRIEND_GIFT, to_tribe_inst_id);
}

PendingRequest SocialMessages::SubmitGetFansGift(int to_tribe_inst_id) {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_GET_FANS_GIFT, to_tribe_inst_id);
}

PendingRequest SocialMessages::SubmitSyncSNSTime(FriendListType ftype) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_SYNC_SNS_TIME, ftype);
}

PendingRequest SocialMessages::SubmitBoxInstHelpMe(bool to_world, int box_inst_id, bool use_diamond) {
  // OnParseBoxInstHelpMeData reads these three values back in the same order, and `use_diamond`
  // decides whether it looks for a new balance.
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_BOXINST_HELP_ME, to_world, box_inst_id, use_diamond);
}

PendingRequest SocialMessages::SubmitTaskInstHelpMe(bool to_world, int task_inst_id, bool use_diamond) {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_TASKINST_HELP_ME, to_world, task_inst_id, use_diamond);
}

// The reply only updates the client's record, so the result is found with ShareInfo::GetInst and
// not through an event.
PendingRequest SocialMessages::SubmitGetShareInstByID(int inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_SHARE_INST, inst_id);
}

// Sends the request even if a recent list is stored. To avoid needless requests, call
// CheckWorldShareListValid first.
PendingRequest SocialMessages::SubmitGetWorldShareInstList(ShareType stype) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_WORLD_SHARE_INST, stype);
}

PendingRequest SocialMessages::SubmitTryFinishShareInst(int share_inst_id, bool use_diamond) {
  // `use_diamond` is needed again when the reply comes, to choose how the player pays.
  return Requests::Send(Guard::Game, Id::EVENT_MGS_TRY_FINISH_SHARE_INST, share_inst_id, use_diamond);
}

PendingRequest SocialMessages::SubmitCreateGroup(GroupType gtype, int tribe_inst_id, const std::string& name) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_CREATE_GROUP_INST, gtype, tribe_inst_id, name);
}

PendingRequest SocialMessages::SubmitGetGroupInst(int inst_id, bool get_members) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_GROUP_INST, inst_id, get_members);
}

PendingRequest SocialMessages::SubmitGetGroupInstList() {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_GROUP_INST_LIST);
}

PendingRequest SocialMessages::SubmitJoinGroupInst(int group_inst_id, int tribe_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_JOIN_GROUP_INST, group_inst_id, tribe_inst_id);
}

PendingRequest SocialMessages::SubmitQuitGroupInst(int tribe_inst_id) {
  // No group id is sent; the handler takes it from the tribe's record when the reply comes.
  return Requests::Send(Guard::Game, Id::EVENT_MGS_QUIT_GROUP_INST, tribe_inst_id);
}

// Returns the stored shares whatever their age, or an empty list if none have come. The vector is
// a copy, so a later reply does not change it.
std::vector<ShareInst*> SocialMessages::GetWorldShareInstList(ShareType stype) {
  const std::vector<RecordPtr<ShareInst>>& shares = WorldSharesByType()[stype].Shares;
  return {shares.begin(), shares.end()};
}

bool SocialMessages::CheckWorldShareListValid(ShareType stype) {
  constexpr float SecondsValid = 30;
  const WorldShares& list = WorldSharesByType()[stype];
  // An empty list is never valid, which also covers an entry that the lookup above has just added
  // and whose time was never set. The limit itself is excluded: a list is valid at 29 seconds, but
  // not at 30.
  return !list.Shares.empty() && CommonManager::CompareDateTime(list.Received) < SecondsValid;
}

// Drops the lists of all types at once, so CheckWorldShareListValid returns false for each type
// until a new list arrives.
void SocialMessages::ForgetWorldShares() { WorldSharesByType().clear(); }
