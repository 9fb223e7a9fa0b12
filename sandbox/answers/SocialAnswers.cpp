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
#include "sandbox/answers/Visit.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Kept.h"
#include "sandbox/world/Neighbours.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

// --- mail and chat ---

void ListMail(Visit& visit) {
  visit.Request.ReadInt32();  // the tribe
  visit.Reply(visit.Tribe.MailInstList());
}

void ReadMail(Visit& visit) {
  MailInst* mail = visit.Own<MailInst>(visit.Request.ReadInt32());
  const bool is_deleted = visit.Request.ReadBoolean();
  const ProductStacks gifts = mail ? mail->ReadMail(is_deleted) : ProductStacks();
  visit.AgreeOnPurse();
  GrantBeyondStock(visit.Tribe, gifts);
  visit.Reply(gifts);
}

// Never back to the sender, who shows an echo.
void Chat(Visit& visit) {
  const auto [type, to_id, words] = visit.Request.Read<int, int, std::string>();
  SendError error = SendError::Unknown;
  const bool is_chat = type == MessageType::World || type == MessageType::Personal;
  MessageInst* message =
      is_chat ? MessageInfo::GenerateMessageInst(MessageType(type), visit.Tribe.ID, to_id, words, error) : nullptr;
  if (message && type == MessageType::Personal && !message->ToTribeInst()->IsOnline)
    error = SendError::ToTribeIsOffline;
  visit.Reply(static_cast<int>(error));
  for (const TribeInst* other : visit.Server.TribesOnline()) {
    const bool hears_it = message && other != &visit.Tribe && (type == MessageType::World || other->ID == to_id);
    if (hears_it) visit.Server.Push(*other, Message(Id::EVENT_MGS_PUSH_MESSAGE, message));
  }
}

// --- friends and fans ---

Kept<std::map<int, int>> suggested_to("Suggested");  // how many tribes so far, by tribe

// Players who are there come first; each time the others go on where they ended.
std::vector<TribeInst*> Suggestions(const Visit& visit, int count) {
  int& suggested = (*suggested_to)[visit.Tribe.ID];
  std::vector<TribeInst*> tribes = Ranking(TribeRankType::PK);
  const auto away = std::ranges::stable_partition(tribes, &TribeInst::IsOnline);
  std::ranges::rotate(away, away.begin() + suggested % std::ssize(away));
  suggested += std::clamp(count, 0, static_cast<int>(tribes.size()));
  return tribes;
}

void SearchTribes(Visit& visit) {
  const auto [is_whole_name, name, count] = visit.Request.Read<bool, std::string, int>();
  std::vector<TribeInst*> found;
  for (TribeInst* other : name.empty() ? Suggestions(visit, count) : Ranking(TribeRankType::PK)) {
    const bool matches = is_whole_name ? other->Name == name : other->Name.find(name) != std::string::npos;
    if (matches && other != &visit.Tribe && std::ssize(found) < count) found.push_back(AsSeenByOthers(other));
  }
  visit.Reply(found);
}

void TellOfFans(GameServer& server, const TribeInst& liked) {
  server.Push(liked, Message(Id::EVENT_MGS_GET_FANS_LIST, liked.FansInstList()));
}

// By giver and friend: the last gift that was taken, as who unfollows and follows again has no second one that day.
Kept<std::map<std::pair<int, int>, double>> last_gifts("LastGifts");

void AddFriend(Visit& visit) {
  TribeInst* liked = TribeInfo::GetInst(visit.Request.ReadInt32());
  if (!liked || !Befriend(visit.Tribe, *liked)) return visit.Reply(0);
  FriendInst* made = visit.Tribe.GetFriendInst(liked->ID);
  if (const auto last = last_gifts->find({visit.Tribe.ID, liked->ID}); last != last_gifts->end()) {
    made->LastSendGiftTimeOA = last->second;
    last_gifts->erase(last);
  }
  visit.Reply(made);
  TellOfNewFan(visit.Server, visit.Tribe, *liked);
  // Or a lone player would never have more fans than on his first day.
  if (IsMadeUp(*liked) && Befriend(*liked, visit.Tribe)) TellOfNewFan(visit.Server, *liked, visit.Tribe);
}

void RemoveFriend(Visit& visit) {
  const int friend_id = visit.Request.ReadInt32();
  const TribeInst* liked = TribeInfo::GetInst(friend_id);
  const FansInst* fan = liked ? liked->GetFansInst(visit.Tribe.ID) : nullptr;
  const double last_taken = fan && !fan->CanGetGift() ? fan->LastSendGiftTimeOA : 0;
  const bool is_removed = visit.Tribe.RemoveFriend(friend_id);
  visit.Reply(is_removed, is_removed ? 1 : 0, friend_id);
  if (!is_removed || !liked) return;
  (*last_gifts)[{visit.Tribe.ID, friend_id}] = last_taken;
  std::erase_if(*last_gifts, [](const auto& each) { return !CommonManager::IsToday(ToDate(each.second)); });
  TellOfFans(visit.Server, *liked);
}

// To one friend, or with the id 0 to all.
void SendGift(Visit& visit) {
  Listener postman;
  postman.Listen(TribeInst::OnTribeInstSendGiftToFriends, [&visit](TribeInst*, bool is_sent, int friend_id) {
    const TribeInst& liked = *TribeInfo::GetInst(friend_id);
    if (is_sent && liked.GetFansInst(visit.Tribe.ID)->SendGift()) TellOfFans(visit.Server, liked);
  });
  visit.Confirm(visit.Tribe.SendGiftToFriends(visit.Request.ReadInt32()));
}

void TakeGift(Visit& visit) {
  const std::optional<ProductStacks> gifts = visit.Tribe.GetGiftFromFans(visit.Request.ReadInt32());
  visit.AgreeOnPurse();
  visit.Confirm(gifts && !gifts->empty());
}

void NoteListSeen(Visit& visit) { visit.Tribe.SyncSNSTime(FriendListType(visit.Request.ReadInt32())); }

// --- calls for help ---

template <class Record>
void AskForHelp(Visit& visit) {
  const auto [to_world, id, use_diamond] = visit.Request.Read<bool, int, bool>();
  Record* record = visit.Own<Record>(id);
  ShareInst* share = record ? CallForHelp(*record, to_world, use_diamond) : nullptr;
  if (!visit.Say(share)) return;
  visit.AgreeOnPurse();
  visit.Reply(share);
  if (use_diamond && std::is_same_v<Record, BoxInst>) visit.ReplyDiamonds();
}

void ListWorldShares(Visit& visit) {
  KeepNeighboursAsking();
  KeepNeighboursInTheNews();
  visit.Reply(SharesFor(visit.Tribe, ShareType(visit.Request.ReadInt32())));
}

void GetShare(Visit& visit) { visit.Reply(ShareInfo::GetInst(visit.Request.ReadInt32())); }

void HelpWithGoods(Visit& visit) {
  ShareInst* share = ShareInfo::GetInst(visit.Request.ReadInt32());
  const bool use_diamond = visit.Request.ReadBoolean();
  const bool asks = CanAnswer(visit.Tribe, share) && share->MyType() == ShareType::PortCarrier;
  BoxInst* box = asks ? BoxInfo::GetInst(share->ProtoID) : nullptr;
  if (!visit.Say(box &&
                 visit.Tribe.Pay(share->Products(), !use_diamond, DiamondEventType::PortCarriorFinishShare, 0, 0)))
    return;
  visit.AgreeOnPurse();
  const ProductStacks rewards = RewardsForHelp(*share);
  AnswerCall(visit.Tribe, *share);
  Grant(visit.Tribe, rewards);
  visit.Reply(rewards);
  TellOfHelp(visit.Server, *share);
}

}  // namespace

std::span<const Answer> SocialAnswers() {
  static const Answer answers[] = {
      {Id::EVENT_MGS_GET_MAIL_LIST, ListMail},
      {Id::EVENT_MGS_READ_MAIL, ReadMail, Answer::AfterReply},
      {Id::EVENT_MGS_SEND_MESSAGE, Chat},
      {Id::EVENT_MGS_SEARCH_TRIBEINSTS_BY_NAME, SearchTribes},
      {Id::EVENT_MGS_ADD_FRIEND, AddFriend},
      {Id::EVENT_MGS_REMOVE_FRIEND, RemoveFriend},
      {Id::EVENT_MGS_SEND_FRIEND_GIFT, SendGift},
      {Id::EVENT_MGS_GET_FANS_GIFT, TakeGift},
      {Id::EVENT_MGS_SYNC_SNS_TIME, NoteListSeen},
      {Id::EVENT_MGS_BOXINST_HELP_ME, AskForHelp<BoxInst>},
      {Id::EVENT_MGS_TASKINST_HELP_ME, AskForHelp<TaskInst>},
      {Id::EVENT_MGS_GET_WORLD_SHARE_INST, ListWorldShares},
      {Id::EVENT_MGS_GET_SHARE_INST, GetShare},
      {Id::EVENT_MGS_TRY_FINISH_SHARE_INST, HelpWithGoods, Answer::AfterReply},
  };
  return answers;
}

// The news is the fan's own record of a friend. The list goes first, with the other's record of him.
void TellOfNewFan(GameServer& server, const TribeInst& fan, const TribeInst& liked) {
  FriendInst& news = *Create<FriendInst>();
  news.ID = fan.GetFriendInst(liked.ID)->ID;
  news.TribeInstID = fan.ID;
  news.ProtoID = liked.ID;
  news.TheName = fan.Name;
  news.TheGrade = fan.Grade;
  TellOfFans(server, liked);
  server.Push(liked, Message(Id::EVENT_MGS_PUSH_NEW_FANS, &news));
}

void TellOfCallsEnd(GameServer& server, ShareInst& call) {
  for (const TribeInst* tribe : server.TribesOnline()) {
    const bool has_heard_it = call.ToWorld || tribe->IsMyFriend(call.TribeInstID);
    const bool could_have_helped = has_heard_it && tribe->ID != call.FinishTribeInstID;
    if (tribe->ID == call.TribeInstID || could_have_helped)
      server.Push(*tribe, Message(Id::EVENT_MGS_GET_SHARE_INST, &call));
  }
}

void TellOfHelp(GameServer& server, ShareInst& call) {
  const TribeInst& asker = *call.MyTribeInst();
  TellOfCallsEnd(server, call);
  if (call.MyType() == ShareType::PortCarrier) {
    server.Push(asker, Message(Id::EVENT_MGS_GET_BOXINST_BY_BOXINSTID, BoxInfo::GetInst(call.ProtoID)));
    return;
  }
  TaskInst* level = call.MyTaskInst();
  TaskInst* island = level ? level->FindParentInst(TaskType::Island) : nullptr;
  if (!island) return;
  std::vector<TaskInst*> tasks = island->GetChilds(island->ProtoID, TaskEventType::Explorer);
  tasks.push_back(island);
  for (TaskInst* each : tasks) server.Push(asker, Message(Id::EVENT_MGS_GET_TASKINST, each));
  TellOfThrone(server, *level);
}

void TellOfThrone(GameServer& server, const TaskInst& battle) {
  const TaskInst* island = battle.FindParentInst(TaskType::Island);
  if (!island || island->MyState() != TaskState::Achieved) return;
  const ThroneInst& throne = *ThroneInfo::GetThroneListByGrade(island->ProtoID).front();
  for (const TribeInst* tribe : server.TribesOnline()) {
    TaskInst* his = tribe->FindTaskInstByProtoID(island->ProtoID);
    if (!his || his == island) continue;
    server.Push(*tribe, Message(Id::EVENT_MGS_GET_TASKINST, his));  // with its throne
    std::vector<MailInst*> news = tribe->MailInstList();
    std::erase_if(news, [&](const MailInst* mail) {
      return mail->ObjTypeValue != MailObjType::Task || mail->ObjID != his->ID ||
             mail->CreateTimeOA < throne.LastUpdateTimeOA;
    });
    if (!news.empty()) server.Push(*tribe, Message(Id::EVENT_MGS_PUSH_NEW_MAIL_LIST, news));
  }
}

void AnswerPlayers(GameServer& server) {
  for (const TribeInst* tribe : server.Tribes()) {
    ShareInst* call = CallToAnswer(*tribe);
    if (!call) continue;
    AnswerCall(*DrawFrom(Neighbours()), *call);
    TellOfHelp(server, *call);
  }
}

void TellOfNewDay(GameServer& server) {
  for (TribeInst* tribe : server.TribesOnline()) {
    if (!BeginDay(*tribe)) continue;
    TellOfFans(server, *tribe);
    if (IsSettled(*tribe)) {
      for (OrderInst* order : PlaceOrdersOfNeighbours(*tribe))
        server.Push(*tribe, Message(Id::EVENT_MGS_GET_ORDERINST_BY_INSTID, order));
    }
    if (MailInst* news = LoseThroneHeldForADay(*tribe)) {
      server.Push(*tribe, Message(Id::EVENT_MGS_GET_TASKINST, TaskInfo::GetInst(news->ObjID)));
      server.Push(*tribe, Message(Id::EVENT_MGS_PUSH_NEW_MAIL_LIST, std::vector{news}));
    }
    MailInst* news = LoseIslandOfTheDay(*tribe);
    if (!news) continue;
    CombatInst* report = tribe->IslandCombatInstList.back();
    server.Push(*tribe, Message(Id::EVENT_MGS_GET_COMBATINST, report));
    server.Push(*tribe, Message(Id::EVENT_MGS_GET_ISLANDINST_BY_INSTID, IslandInfo::GetInst(news->ObjID)));
    server.Push(*tribe, Message(Id::EVENT_MGS_PUSH_NEW_MAIL_LIST, std::vector{news}));
  }
}

void TellOfFailingFile(GameServer& server, bool is_failing) {
  constexpr double SecondsBetween = 30;
  static double next_time = 0;
  const std::vector<TribeInst*> tribes = server.TribesAtHome();
  const double now = Clock::SecondsSinceStart();
  if (!is_failing) next_time = now;
  if (!is_failing || tribes.empty() || now < next_time) return;
  next_time = now + SecondsBetween;
  MessageInst* warning = MessageInfo::GenerateMessageInst(MessageType::Warning, 0, 0,
                                                          "存档写不进磁盘！请腾出一些空间，游戏会继续尝试保存。");
  for (const TribeInst* tribe : tribes) server.Push(*tribe, Message(Id::EVENT_MGS_PUSH_MESSAGE, warning));
}
