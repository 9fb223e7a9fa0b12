#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/social/MessageInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/OrderInst.h"
#include "sandbox/GameServer.h"
#include "sandbox/answers/Pushes.h"
#include "sandbox/answers/TribeRequest.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Neighbours.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

// --- mail and chat ---

void ListMail(TribeRequest& request) {
  request.Read<int>();  // id of the tribe
  request.Reply(request.Tribe.MailInstList());
}

void ReadMail(TribeRequest& request) {
  MailInst* mail = request.OwnRecord<MailInst>(request.Read<int>());
  const bool is_deleted = request.Read<bool>();
  const ProductStacks gifts = mail ? mail->ReadMail(is_deleted) : ProductStacks();
  request.AssumeClientKnowsBalance();
  GrantExpAndWarriors(request.Tribe, gifts);
  request.Reply(gifts);
}

// Sends a chat message to all other players or to one. The sender's client shows the message when it receives the
// reply.
void Chat(TribeRequest& request) {
  const auto [type, to_id, text] = request.Read<int, int, std::string>();
  const bool is_public = type == MessageType::World;
  const bool is_personal = type == MessageType::Personal;
  SendError error = SendError::Unknown;  // for types that players may not send
  MessageInst* message = nullptr;
  if (is_public || is_personal)
    message = MessageInfo::GenerateMessageInst(MessageType(type), request.Tribe.ID, to_id, text, error);
  // For clients, ToTribeIsOffline is no failure: the message counts as sent.
  if (message && is_personal && !message->ToTribeInst()->IsOnline) error = SendError::ToTribeIsOffline;
  request.Reply(static_cast<int>(error));
  if (!message) return;
  for (const TribeInst* other : request.Server.TribesOnline()) {
    const bool is_receiver = is_public || other->ID == to_id;
    if (is_receiver && other != &request.Tribe)
      request.Server.Push(*other, Message(Id::EVENT_MGS_PUSH_MESSAGE, message));
  }
}

// --- friends and fans ---

// For each tribe, by its id: how many tribes were suggested to its player so far.
Persistent<std::map<int, int>> suggested_to("Suggested");

// Returns all tribes, those online first. Each call begins the offline ones at a later place, so that the player finds
// new ones.
std::vector<TribeInst*> Suggestions(const TribeRequest& request, int count) {
  int& suggested_so_far = (*suggested_to)[request.Tribe.ID];
  std::vector<TribeInst*> tribes = Ranking(TribeRankType::PK);
  const auto offline_tribes = std::ranges::stable_partition(tribes, &TribeInst::IsOnline);
  std::ranges::rotate(offline_tribes, offline_tribes.begin() + suggested_so_far % std::ssize(offline_tribes));
  suggested_so_far += std::clamp(count, 0, static_cast<int>(tribes.size()));
  return tribes;
}

// Finds tribes by their name or a part of it.
void SearchTribes(TribeRequest& request) {
  const auto [is_whole_name, name, count] = request.Read<bool, std::string, int>();
  std::vector<TribeInst*> found;
  for (TribeInst* other : name.empty() ? Suggestions(request, count) : Ranking(TribeRankType::PK)) {
    const bool matches = is_whole_name ? other->Name == name : other->Name.find(name) != std::string::npos;
    if (matches && other != &request.Tribe && std::ssize(found) < count) found.push_back(AsSeenByOthers(other));
  }
  request.Reply(found);
}

// Sends a player the list of the tribes that follow his tribe.
void PushFans(GameServer& server, const TribeInst& followed) {
  server.Push(followed, Message(Id::EVENT_MGS_GET_FANS_LIST, followed.FansInstList()));
}

// Dates of gifts that were taken, by sender and receiver. They keep a player from sending a second gift on one day by
// following the tribe again.
Persistent<std::map<std::pair<int, int>, double>> last_gifts("LastGifts");

// The player follows another tribe. That tribe gets a new fan.
void AddFriend(TribeRequest& request) {
  TribeInst* followed = TribeInfo::GetInst(request.Read<int>());
  const bool is_added = followed && Befriend(request.Tribe, *followed);
  if (!is_added) return request.ReplyNone();
  FriendInst* friendship = request.Tribe.GetFriendInst(followed->ID);
  // If this tribe has taken a gift from the player today, restores its date, so that he cannot send another one.
  if (const auto last_gift = last_gifts->find({request.Tribe.ID, followed->ID}); last_gift != last_gifts->end()) {
    friendship->LastSendGiftTimeOA = last_gift->second;
    last_gifts->erase(last_gift);
  }
  request.Reply(friendship);
  PushNewFan(request.Server, request.Tribe, *followed);
  // A tribe that the computer plays follows the player in return if possible. So somebody who plays alone on his server
  // gets fans, too.
  const bool is_followed_back = IsComputerTribe(*followed) && Befriend(*followed, request.Tribe);
  if (is_followed_back) PushNewFan(request.Server, *followed, request.Tribe);
}

// The player stops following another tribe.
void RemoveFriend(TribeRequest& request) {
  const int friend_id = request.Read<int>();
  const TribeInst* followed = TribeInfo::GetInst(friend_id);
  // Keeps the date of a gift that the followed tribe has taken. Otherwise the player could follow the tribe again and
  // send a second gift today.
  const FansInst* fan = followed ? followed->GetFansInst(request.Tribe.ID) : nullptr;  // deleted below
  const bool has_taken_gift = fan && !fan->CanGetGift();
  const double date_of_gift = has_taken_gift ? fan->LastSendGiftTimeOA : 0;

  const bool is_removed = request.Tribe.RemoveFriend(friend_id);
  const int result_code = is_removed ? 1 : 0;
  request.Reply(is_removed, result_code, friend_id);
  if (!is_removed || !followed) return;
  (*last_gifts)[{request.Tribe.ID, friend_id}] = date_of_gift;
  // Forgets the gifts of earlier days.
  std::erase_if(*last_gifts, [](const auto& each) { return !CommonManager::IsToday(ToDate(each.second)); });
  PushFans(request.Server, *followed);
}

// The player sends a gift to one friend, or to as many friends as the daily limit allows.
void SendGift(TribeRequest& request) {
  // Puts each gift into the receiver's record of this fan, and sends the receiver his list of fans.
  Listener listener;
  listener.Listen(TribeInst::OnTribeInstSendGiftToFriends, [&request](TribeInst*, bool is_sent, int friend_id) {
    const TribeInst& receiver = *TribeInfo::GetInst(friend_id);
    if (is_sent && receiver.GetFansInst(request.Tribe.ID)->SendGift()) PushFans(request.Server, receiver);
  });
  request.ConfirmLocalChange(request.Tribe.SendGiftToFriends(request.Read<int>()));
}

void TakeGift(TribeRequest& request) {
  const std::optional<ProductStacks> gifts = request.Tribe.GetGiftFromFans(request.Read<int>());
  request.AssumeClientKnowsBalance();
  request.ConfirmLocalChange(gifts && !gifts->empty());
}

void MarkFriendListAsSeen(TribeRequest& request) { request.Tribe.SyncSNSTime(FriendListType(request.Read<int>())); }

// --- calls for help ---

// The player asks other players to fill a box or to win a level.
template <class Record>
void AskForHelp(TribeRequest& request) {
  const auto [to_world, id, use_diamond] = request.Read<bool, int, bool>();
  Record* record = request.OwnRecord<Record>(id);
  ShareInst* share = record ? CallForHelp(*record, to_world, use_diamond) : nullptr;
  if (!request.ReplySuccess(share)) return;
  request.AssumeClientKnowsBalance();
  request.Reply(share);
  if (use_diamond && std::is_same_v<Record, BoxInst>) request.ReplyDiamonds();
}

void ListWorldShares(TribeRequest& request) {
  LetNeighboursCallForHelp();
  ImproveNeighboursDaily();
  request.Reply(CallsVisibleTo(request.Tribe, ShareType(request.Read<int>())));
}

void GetShare(TribeRequest& request) { request.Reply(ShareInfo::GetInst(request.Read<int>())); }

// The player answers a call for help by giving the goods that a merchant wants, and gets a reward.
void HelpWithGoods(TribeRequest& request) {
  ShareInst* call = ShareInfo::GetInst(request.Read<int>());
  const bool may_use_diamonds = request.Read<bool>();
  const PayWith pay_with = may_use_diamonds ? PayWith::GoodsAndDiamonds : PayWith::Goods;
  const bool can_help = CanHelp(request.Tribe, call) && call->MyType() == ShareType::PortCarrier;
  const bool has_box = can_help && BoxInfo::GetInst(call->ProtoID);  // for the type PortCarrier, ProtoID is a box's id
  const bool is_paid =
      has_box && request.Tribe.Pay(call->Products(), pay_with, DiamondEventType::PortCarriorFinishShare);
  if (!request.ReplySuccess(is_paid)) return;
  // When the client gets the reply, it subtracts the cost of the help itself.
  request.AssumeClientKnowsBalance();
  const ProductStacks rewards = RewardsForHelping(*call);
  AnswerCall(request.Tribe, *call);
  Grant(request.Tribe, rewards);
  request.Reply(rewards);
  PushHelp(request.Server, *call);
}

}  // namespace

// Requests about mail, chat, friends and calls for help, each with the function that answers it.
std::span<const Answer> SocialAnswers() {
  static const Answer answers[] = {
      {Id::EVENT_MGS_GET_MAIL_LIST, ListMail},
      {Id::EVENT_MGS_READ_MAIL, ReadMail, Answer::PushChangesAfterReply},
      {Id::EVENT_MGS_SEND_MESSAGE, Chat},
      {Id::EVENT_MGS_SEARCH_TRIBEINSTS_BY_NAME, SearchTribes},
      {Id::EVENT_MGS_ADD_FRIEND, AddFriend},
      {Id::EVENT_MGS_REMOVE_FRIEND, RemoveFriend},
      {Id::EVENT_MGS_SEND_FRIEND_GIFT, SendGift},
      {Id::EVENT_MGS_GET_FANS_GIFT, TakeGift},
      {Id::EVENT_MGS_SYNC_SNS_TIME, MarkFriendListAsSeen},
      {Id::EVENT_MGS_BOXINST_HELP_ME, AskForHelp<BoxInst>},
      {Id::EVENT_MGS_TASKINST_HELP_ME, AskForHelp<TaskInst>},
      {Id::EVENT_MGS_GET_WORLD_SHARE_INST, ListWorldShares},
      {Id::EVENT_MGS_GET_SHARE_INST, GetShare},
      {Id::EVENT_MGS_TRY_FINISH_SHARE_INST, HelpWithGoods, Answer::PushChangesAfterReply},
  };
  return answers;
}

// Tells the player of the tribe `followed` that it has a new fan.
void PushNewFan(GameServer& server, const TribeInst& fan, const TribeInst& followed) {
  // The message needs a FriendInst with the fan's name and grade. The existing one has those of the followed tribe.
  FriendInst& record = *Create<FriendInst>();
  record.ID = fan.GetFriendInst(followed.ID)->ID;
  record.TribeInstID = fan.ID;
  record.ProtoID = followed.ID;  // the friend's tribe
  record.TheName = fan.Name;
  record.TheGrade = fan.Grade;
  // Sends the list of fans first, because it contains the fan's record. Without this record, the client would create
  // one with a wrong id.
  PushFans(server, followed);
  server.Push(followed, Message(Id::EVENT_MGS_PUSH_NEW_FANS, &record));
}

// Tells the players who could see a call for help that it has ended. Leaves out the player who has helped.
void PushEndOfCall(GameServer& server, ShareInst& call) {
  for (const TribeInst* tribe : server.TribesOnline()) {
    const bool could_see_it = call.ToWorld || tribe->IsMyFriend(call.TribeInstID);
    const bool could_have_helped = could_see_it && tribe->ID != call.FinishTribeInstID;
    if (tribe->ID == call.TribeInstID || could_have_helped)
      server.Push(*tribe, Message(Id::EVENT_MGS_GET_SHARE_INST, &call));
  }
}

// Tells the tribe that has asked for help, and all tribes that could have helped, that a call for help was answered.
// Also sends the asker what the helper has changed: a filled box, or the levels of an island.
void PushHelp(GameServer& server, ShareInst& call) {
  const TribeInst& asker = *call.MyTribeInst();
  PushEndOfCall(server, call);
  if (call.MyType() == ShareType::PortCarrier) {
    BoxInst* filled_box = BoxInfo::GetInst(call.ProtoID);
    server.Push(asker, Message(Id::EVENT_MGS_GET_BOXINST_BY_BOXINSTID, filled_box));
    return;
  }
  const TaskInst* won_level = call.MyTaskInst();  // the level for which `asker` has called for help
  TaskInst* island = won_level ? won_level->FindParentInst(TaskType::Island) : nullptr;
  if (!island) return;
  for (TaskInst* level : island->GetChilds(island->ProtoID, TaskEventType::Explorer))
    server.Push(asker, Message(Id::EVENT_MGS_GET_TASKINST, level));
  server.Push(asker, Message(Id::EVENT_MGS_GET_TASKINST, island));
  PushHolderOfThrone(server, *won_level);  // does nothing if other levels of the island are still to be won
}

namespace {

// Returns the mails to a tribe about the throne of an island, from the given date on.
std::vector<MailInst*> MailsAboutThrone(const TribeInst& tribe, const TaskInst& island, double from_date) {
  std::vector<MailInst*> mails;
  for (MailInst* mail : tribe.MailInstList()) {
    const bool is_about_island = mail->ObjTypeValue == MailObjType::Task && mail->ObjID == island.ID;
    if (is_about_island && mail->CreateTimeOA >= from_date) mails.push_back(mail);
  }
  return mails;
}

}  // namespace

// `battle` is a won level of an explorers' island. If all levels of the island are won now, tells the other tribes who
// has its throne.
void PushHolderOfThrone(GameServer& server, const TaskInst& battle) {
  const TaskInst* island_record = battle.FindParentInst(TaskType::Island);  // the winner's record of the island
  const bool is_won = island_record && island_record->MyState() == TaskState::Achieved;
  if (!is_won) return;
  // Despite its name, GetThroneListByGrade finds the thrones of an island. On this server, each island has only one.
  const ThroneInst& throne = *ThroneInfo::GetThroneListByGrade(island_record->ProtoID).front();
  for (const TribeInst* tribe : server.TribesOnline()) {
    // Null if this tribe has no record of the island yet.
    TaskInst* own_record = tribe->FindTaskInstByProtoID(island_record->ProtoID);
    const bool is_winner = own_record == island_record;
    if (!own_record || is_winner) continue;
    server.Push(*tribe, Message(Id::EVENT_MGS_GET_TASKINST, own_record));  // also contains the holder of the throne
    // If this tribe had the throne before, it has got a mail about the loss.
    const std::vector<MailInst*> mails = MailsAboutThrone(*tribe, *own_record, throne.LastUpdateTimeOA);
    if (!mails.empty()) server.Push(*tribe, Message(Id::EVENT_MGS_PUSH_NEW_MAIL_LIST, mails));
  }
}

// If a player's call for help stays open for some time, a tribe that the computer plays answers it.
void LetNeighboursHelp(GameServer& server) {
  for (const TribeInst* tribe : server.Tribes()) {
    ShareInst* call = FindCallToAnswer(*tribe);
    if (!call) continue;
    AnswerCall(*DrawFrom(Neighbours()), *call);
    PushHelp(server, *call);
  }
}

namespace {

void LoseThroneAndPush(GameServer& server, TribeInst& tribe) {
  MailInst* mail = LoseOldThrone(tribe);
  if (!mail) return;
  server.Push(tribe, Message(Id::EVENT_MGS_GET_TASKINST, TaskInfo::GetInst(mail->ObjID)));
  server.Push(tribe, Message(Id::EVENT_MGS_PUSH_NEW_MAIL_LIST, std::vector{mail}));
}
void LoseIslandAndPush(GameServer& server, TribeInst& tribe) {
  MailInst* mail = LoseIslandDaily(tribe);
  if (!mail) return;
  CombatInst* report = tribe.IslandCombatInstList.back();
  server.Push(tribe, Message(Id::EVENT_MGS_GET_COMBATINST, report));
  server.Push(tribe, Message(Id::EVENT_MGS_GET_ISLANDINST_BY_INSTID, IslandInfo::GetInst(mail->ObjID)));
  server.Push(tribe, Message(Id::EVENT_MGS_PUSH_NEW_MAIL_LIST, std::vector{mail}));
}

}  // namespace

// After midnight, makes the daily changes to all tribes whose players are online.
void BeginNewDayIfDue(GameServer& server) {
  for (TribeInst* tribe : server.TribesOnline()) {
    const bool is_new_day = BeginDay(*tribe);
    if (!is_new_day) continue;
    // BeginDay may have added gifts from fans. The client finds them in the list of fans.
    PushFans(server, *tribe);
    // Neighbours place orders only with players who have finished the tutorial and whose first day is over.
    if (IsSettled(*tribe)) {
      for (OrderInst* order : PlaceOrdersOfNeighbours(*tribe))
        server.Push(*tribe, Message(Id::EVENT_MGS_GET_ORDERINST_BY_INSTID, order));
    }
    LoseThroneAndPush(server, *tribe);  // a neighbour takes a throne that the tribe has held for a day
    LoseIslandAndPush(server, *tribe);  // a neighbour takes an island if the tribe holds all of them
  }
}

// While the world cannot be saved, shows a warning every 30 seconds to the players who are not in a battle.
void WarnIfSavingFails(GameServer& server, bool is_failing) {
  constexpr double SecondsBetweenWarnings = 30;
  static double next_warning = 0;
  const std::vector<TribeInst*> tribes = server.TribesAtHome();
  const double now = Clock::SecondsSinceStart();
  if (!is_failing) {
    next_warning = now;  // the next failure is reported at once
    return;
  }
  if (tribes.empty() || now < next_warning) return;
  next_warning = now + SecondsBetweenWarnings;
  constexpr int FromServer = 0, ToEverybody = 0;
  // "The world cannot be written to the disk. Please free some space; the game will keep trying to save."
  MessageInst* warning = MessageInfo::GenerateMessageInst(MessageType::Warning, FromServer, ToEverybody,
                                                          "存档写不进磁盘！请腾出一些空间，游戏会继续尝试保存。");
  for (const TribeInst* tribe : tribes) server.Push(*tribe, Message(Id::EVENT_MGS_PUSH_MESSAGE, warning));
}
