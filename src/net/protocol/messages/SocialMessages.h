#pragma once

#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

class FansInst;
class FriendInst;
class GroupInst;
class MailInst;
class MessageInst;
class ShareInst;
class TribeInst;
struct FriendListType;
struct GroupType;
struct MessageType;
struct SendError;
struct ShareType;

// Requests and events about mail, chat, friends, groups, and help between players.
class SocialMessages {
 public:
  // Mail and chat
  static PendingRequest SubmitGetTribeMailList(int tribe_inst_id);
  static PendingRequest SubmitReadMail(int mail_inst_id, bool deleted);
  static PendingRequest SubmitSendChatMessage(MessageType m_type, int to_tribe_inst_id, const std::string& words);

  static inline Event<const std::vector<MailInst*>&> OnGetMailListData;
  static inline Event<int /*mail_inst_id*/, bool /*deleted*/, const ProductStacks&> OnReadMailData;
  static inline Event<MessageInst&> OnGetPushMessageData;
  static inline Event<SendError> OnSendMessageData;

  // Friends and fans. A search finds up to `count` tribes by a part of their name, or with `fullname` by the whole
  // name.
  static PendingRequest SubmitSearchTribeInstsByName(bool fullname, const std::string& tribe_name, int count);
  static PendingRequest SubmitAddFriend(int to_tribe_inst_id);
  static PendingRequest SubmitRemoveFriend(int to_tribe_inst_id);
  static PendingRequest SubmitGetFriendList();
  static PendingRequest SubmitGetFansList();
  static PendingRequest SubmitSendFriendGift(int to_tribe_inst_id);
  static PendingRequest SubmitGetFansGift(int to_tribe_inst_id);
  static PendingRequest SubmitSyncSNSTime(FriendListType ftype);

  static inline Event<const std::vector<TribeInst*>&> OnSearchTribeInstsByNameData;
  static inline Event<FriendInst*, int /*to_tribe_inst_id*/, bool /*is_success*/, bool /*is_add*/>
      OnAddOrUnFriendResult;
  static inline Event<const std::vector<FriendInst*>&> OnGetFriendListData;
  static inline Event<const std::vector<FansInst*>&> OnGetFansListData;
  static inline Event<FriendInst&> OnPushNewFansData;

  // Shares: a ShareInst shows other players an achievement of a tribe, or asks them to help with a box or a level.
  static PendingRequest SubmitBoxInstHelpMe(bool to_world, int box_inst_id, bool use_diamond);
  static PendingRequest SubmitTaskInstHelpMe(bool to_world, int task_inst_id, bool use_diamond);
  static PendingRequest SubmitGetShareInstByID(int inst_id);
  static PendingRequest SubmitGetWorldShareInstList(ShareType stype);
  static PendingRequest SubmitTryFinishShareInst(int share_inst_id, bool use_diamond);

  // GetWorldShareInstList returns the latest shares of one type that the server has sent. CheckWorldShareListValid
  // returns whether they came less than 30 seconds ago.
  static std::vector<ShareInst*> GetWorldShareInstList(ShareType stype);
  static bool CheckWorldShareListValid(ShareType stype);
  static void ForgetWorldShares();

  static inline Event<int /*box_inst_id*/, bool /*is_success*/> OnBoxInstDoHelpMe;
  static inline Event<int /*task_inst_id*/, bool /*is_success*/> OnTaskHelpMeData;
  static inline Event<ShareType, const std::vector<ShareInst*>&> OnGetShareInstListData;
  static inline Event<int /*share_inst_id*/, bool /*is_success*/> OnTryFinishShareInstData;

  // Groups
  static PendingRequest SubmitCreateGroup(GroupType gtype, int tribe_inst_id, const std::string& name);
  static PendingRequest SubmitGetGroupInst(int inst_id, bool get_members);
  static PendingRequest SubmitGetGroupInstList();
  static PendingRequest SubmitJoinGroupInst(int group_inst_id, int tribe_inst_id);
  static PendingRequest SubmitQuitGroupInst(int tribe_inst_id);

  static inline Event<int /*group_inst_id*/, int /*tribe_inst_id*/> OnCreateGroupInstData, OnJoinGroupInstData,
      OnQuitGroupInstData;
  static inline Event<const std::vector<GroupInst*>&> OnGetGroupInstListData;
};
