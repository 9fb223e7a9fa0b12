#include "tests/support/GoodAnswers.h"

#include "data/LocalDataManager.h"
#include "data/rows/StoreRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/FriendInst.h"
#include "model/social/GroupInst.h"
#include "model/social/MailInst.h"
#include "model/social/MessageInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/ActionInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "sandbox/GameServer.h"
#include "sandbox/answers/TribeRequest.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/Replays.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes BytesOf(const QoNwkPacket& packet) { return {packet.GetData().begin(), packet.GetData().end()}; }

template <class... Records>
void AddIdsOf(const TribeInst& tribe, std::vector<int>& ids) {
  (tribe.ForEachChild<Records>([&ids](const BaseInst& each) { ids.push_back(each.ID); }), ...);
}

// Returns requests with likely parameters: most begin with some id, and go on with a few numbers and booleans.
// FindLongestReply tries all of them for each kind of request. For many kinds the sandbox accepts at least one, so
// nobody has to write a correct request for each kind.
std::vector<QoNwkPacket> GuessRequests(const TribeInst& tribe) {
  // The list below needs the id of a neighbour's call for help, which is a share of the type PortCarrier. If there is
  // no such call now, moves the clock forward to a time when a neighbour may call again.
  constexpr double SecondsToNextCall = 5 * 3600;
  if (ShareInfo::GetWorldShares(ShareType::PortCarrier).empty())
    CommonManager::SetCurDateTimeOA(CommonManager::SecondsFromNow(SecondsToNextCall));
  LetNeighboursCallForHelp();  // lets the neighbours call for help if they may
  constexpr int Flatbread = 3001, DragonGuard = 100401;
  std::vector<int> ids{1,
                       CommonManager::MoneyProductID,
                       ShareType::PortCarrier,
                       CommonManager::SmallBombProtoID,
                       Flatbread,
                       DragonGuard,
                       tribe.ID,
                       Neighbours().back()->ID,
                       RunningWorldBoss()->ID,
                       tribe.IslandCombatInstList.front()->ID,
                       ShareInfo::GetWorldShares(ShareType::PortCarrier).front()->ID};
  AddIdsOf<BuildingInst, AvatarInst, TaskInst, BoxInst, OrderInst, IslandInst, MailInst>(tribe, ids);
  if (const auto combats = tribe.CombatInstList(); !combats.empty()) ids.push_back(combats.back()->ID);
  std::vector<QoNwkPacket> guesses;
  const auto add = [&guesses](const auto&... values) { guesses.push_back(Message(/*id=*/{}, values...)); };
  for (const int id : ids) {
    add(id, true, true, 0);
    add(id, 1, true);
    add(id, Flatbread, true);
    add(tribe.ID, id, 0, true);
    add(true, id, true);
  }
  add(tribe.ID, Neighbours().front()->ID, 0.0, static_cast<int>(CombatType::Island), tribe.IslandInstList().back()->ID);
  add(tribe.ID, "GIFT0001");
  return guesses;
}

std::span<const std::uint8_t> FieldsOf(const QoNwkPacket& packet) {
  return packet.GetData().subspan(static_cast<std::size_t>(packet.GetDataPos()));
}

// Packs a request and its reply into one packet for Answers::Frames. The packet contains the length of the request's
// fields, those fields, and the fields of the reply.
Bytes PackReply(NetProtocol id, const QoNwkPacket& request, const QoNwkPacket& reply) {
  QoNwkPacket frame =
      Requests::MakePacket(QoNwkPacket::NPT_ACK, id, static_cast<std::uint8_t>(FieldsOf(request).size()));
  frame.WriteData(FieldsOf(request));
  frame.WriteData(FieldsOf(reply));
  frame.SetPacketRealSize();
  return BytesOf(frame);
}

// Finds a reply to one kind of request, if possible a successful one. For this, passes the requests of GuessRequests,
// which have many different parameters, to the sandbox's handler for this kind. Returns the longest reply, because the
// reply to a refused request is usually short. Returns nothing if all replies were empty or had only zeros.
Bytes FindLongestReply(GameServer& server, TribeInst& tribe, const Answer& handler) {
  constexpr int Millet = 3101, Plenty = 1'000;  // earlier guesses may have used up the millet
  tribe.AddStorage(Millet, Plenty, DiamondEventType::GMAdd);
  Bytes best;
  int best_score = 0;
  QoNwkPacket request;    // the loop replaces its content; `call` refers to this variable
  Call call{0, request};  // 0 instead of the id of a client
  TribeRequest tribe_request(server, call, tribe);
  for (QoNwkPacket& guess : GuessRequests(tribe)) {
    request = std::move(guess);
    request.SetReadOffset(request.GetDataPos());
    call.Reply = QoNwkPacket(QoNwkPacket::NPT_ACK);
    handler.Handle(tribe_request);
    const auto fields = FieldsOf(call.Reply);
    // A reply that is empty or has only zeros counts as a refusal. Some refusals also contain a number for the reason.
    // They are not recognized here.
    const bool is_refused = std::ranges::none_of(fields, std::identity());
    if (is_refused) continue;
    // Many replies begin with a flag that says whether the request was successful.
    const bool says_yes = fields.front() != 0;
    // The longest reply gets the highest score. The flag only decides between replies of equal length.
    const int score = static_cast<int>(2 * fields.size() + says_yes);
    if (score <= best_score) continue;
    best_score = score;
    best = PackReply(handler.Request, request, call.Reply);
  }
  return best;
}

// Collects replies that are written by hand, field by field. They are needed because FindLongestReply does not find
// replies of all kinds. The fields are in the order in which the client reads them.
struct HandmadeReplies {
  std::vector<Bytes>& Frames;

  // Adds a reply together with the request that it answers. For some kinds of replies, the client also reads the
  // request.
  template <class... Values>
  void AddFor(NetProtocol id, const QoNwkPacket& request, const Values&... values) {
    Frames.push_back(PackReply(id, request, Message(id, values...)));
  }
  // Adds a reply of a kind for which the client does not read the request.
  template <class... Values>
  void Add(NetProtocol id, const Values&... values) {
    AddFor(id, Request(), values...);
  }
  template <class... Values>
  static QoNwkPacket Request(const Values&... values) {
    return Message(/*id=*/{}, values...);
  }
};

// Adds correct replies about accounts, servers and the player's tribe as a whole. Tests damage them later. For some
// replies, the client also needs the request that was answered: AddFor adds both.
void AddLoginReplies(HandmadeReplies replies, TribeInst& tribe) {
  constexpr int ListOfOne = 1, ServerID = 123, Port = 0, Version = 1;
  constexpr std::uint8_t State = 2;
  // Adds a reply with a list of one game server. `first` are the fields before the list. After the list come the server
  // on which the player has played last, and an account id that only one kind of reply needs.
  const auto with_servers = [&](NetProtocol id, const auto&... first) {
    const int recent_server = ServerID;
    replies.Add(id, first..., ListOfOne, ServerID, "name", "127.0.0.1", Port, State, Version, recent_server,
                /*sdk_uid=*/"uid");
  };
  with_servers(Id::EVENT_MLS_VALIDATE_NAME_AND_PASSWORD, "token");
  with_servers(Id::EVENT_MLS_VALIDATE_PHONEIDENTIFIER, "token");
  with_servers(Id::EVENT_MLS_GET_SERVERLIST_BY_TOKEN, true, 0);  // the client ignores these two fields
  with_servers(Id::EVENT_MLS_GET_SERVERLIST);
  for (const Id id : {Id::EVENT_MLS_GET_CURRENT_VERSION, Id::EVENT_MGS_GET_CURRENT_VERSION})
    replies.Add(id, /*current=*/1, /*lowest=*/1, /*data_version=*/1, /*data_url=*/"");
  for (const Id id : {Id::EVENT_MLS_CREATE_ACCOUNT, Id::EVENT_MLS_CREATE_RANDOM_ACCOUNT})
    replies.Add(id, "name", /*password=*/"word");
  replies.Add(Id::EVENT_MLS_VALIDATE_SDKNAME_AND_SDKUID, "token", "123");
  replies.Add(Id::EVENT_MLS_CHECK_SDK_ACCOUNT, /*has_bind=*/true, /*same_account=*/false);
  replies.AddFor(Id::EVENT_MLS_CHANGE_SDK_ACCOUNT, replies.Request("token", "ios", "uid", "device", /*use_local=*/true),
                 /*is_success=*/true);
  replies.AddFor(Id::EVENT_MLS_UPDATE_NAME_AND_PASSWOR, replies.Request("name", /*password=*/"word", "device"));
  constexpr int MessageID = 2, MessageType = 1;
  replies.Add(Id::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST, ListOfOne, MessageID, MessageType, "title", "words",
              "2020-01-01");

  const double now = CommonManager::CurDateTimeOA();
  constexpr bool IsAccepted = true, HasTribe = true;
  constexpr int DataVersion = 1;
  constexpr float SecondsAway = 0;
  replies.Add(Id::EVENT_MGS_VALIDATE_LOGIN_TOKEN2, IsAccepted, DataVersion, "", now, SecondsAway, HasTribe, &tribe);
  replies.Add(Id::EVENT_MGS_VALIDATE_LOGIN_TOKEN2, /*is_accepted=*/false);
  replies.Add(Id::EVENT_MGS_SYNC_DATETIME, now);
  for (const Id id : {Id::EVENT_MGS_CREATE_TRIBE2, Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID, Id::EVENT_MGS_TRIBE_FINISH_PK}) {
    replies.Add(id, &tribe);
  }
  replies.Add(Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID, AsSeenByOthers(Neighbours().front()));
  replies.Add(Id::EVENT_MGS_GET_TRIBEINST_INTEGRATED, /*is_under_attack=*/false, &tribe);
  replies.Add(Id::EVENT_MGS_GET_TRIBEINST_INTEGRATED, /*is_under_attack=*/true, /*attacker=*/"name", /*sex=*/1, now);
  replies.Add(Id::EVENT_MGS_SEND_CLIENTOFFLINE);
}

// Adds replies about buildings, goods, warriors and missions. For some replies, the client also needs the request that
// was answered: AddFor adds both. The ids and numbers are plausible, but mean nothing. That does not matter, because
// tests damage the replies.
void AddHomeReplies(HandmadeReplies replies, TribeInst& tribe) {
  constexpr int Bakery = 505, Spearman = 100500, Diamonds = 500;
  const ProductStacks gifts{{CommonManager::MoneyProductID, 100}};
  BuildingInst* building = tribe.GetRelateObjByProtoID<BuildingInst>(Bakery);
  replies.Add(Id::EVENT_MGS_CREATE_BUILDINGINST, building, 0, Diamonds, 0);
  replies.AddFor(Id::EVENT_MGS_ADD_NEWCHILDTRIBE, replies.Request(tribe.ID), AsSeenByOthers(Neighbours().back()));
  replies.AddFor(Id::EVENT_MGS_START_BUILDINGUPGRADE, replies.Request(building->ID, true), true, building, Diamonds);
  for (const Id id : {Id::EVENT_MGS_FINISH_BUILDINGIMMEDIATELY, Id::EVENT_MGS_FINISH_BUILDINGUPGRADING,
                      Id::EVENT_MGS_DO_BUILDINGINST_UPGRADEBYDIAMOND}) {
    replies.Add(id, true, building, Diamonds, 0);
  }
  replies.AddFor(Id::EVENT_MGS_RECYCLE_BUILDING, replies.Request(building->ID), true, gifts);
  replies.AddFor(Id::EVENT_MGS_RECYCLE_STORAGE, replies.Request(building->ID, CommonManager::MoneyProductID), true,
                 gifts);
  replies.AddFor(Id::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE,
                 replies.Request(building->ID, 1, CommonManager::MoneyProductID, 100), 100, 60.0f);
  replies.AddFor(Id::EVENT_MGS_TRY_BUILDINGINST_PRODUCEWITHMINE, replies.Request(building->ID), true,
                 building->StartWorkTimeOA);
  replies.Add(Id::EVENT_MGS_GET_STORAGE_INST, tribe.MyStoreBuilding()->Products().front());
  for (const Id id : {Id::EVENT_MGS_CREATE_ORDERINST, Id::EVENT_MGS_GET_ORDERINST_BY_INSTID}) {
    replies.Add(id, tribe.OrderInstList().front());
  }

  AvatarInst* warrior = tribe.FindAvatarInstByProtoID(Spearman);
  replies.Add(Id::EVENT_MGS_CREATE_ROLEINST, tribe.MasterAvatarInst());
  replies.AddFor(Id::EVENT_MGS_RECRUIT_AVATARINST, replies.Request(Spearman, true), warrior);
  for (const Id id :
       {Id::EVENT_MGS_FINISH_AVATARUPGRADINGIMMEDIATELY, Id::EVENT_MGS_FINISH_AVATAREVOLUTINGIMMEDIATELY}) {
    replies.AddFor(id, replies.Request(warrior->ID, true), true, Diamonds, 0);
  }
  for (const Id id : {Id::EVENT_MGS_CREATE_EQUIPINST, Id::EVENT_MGS_GET_EQUIPINST_BY_INSTID}) {
    replies.Add(id, warrior->EquipInstList().front());
  }
  replies.AddFor(Id::EVENT_MGS_FEED_AVATAR_BY_PRODUCT, replies.Request(warrior->ID, 1), true, warrior, 1, 1, 5);
  replies.AddFor(Id::EVENT_MGS_AVATARINST_USE_EXPWATER, replies.Request(warrior->ID, 1), 5);
  replies.AddFor(Id::EVENT_MGS_USE_WARRIOR_ITEM, replies.Request(warrior->ID, AvatarInst::AllSlots), 3);
  replies.Add(Id::EVENT_MGS_ADD_ALL_AVATAR_POWER, true, 1, warrior->ID, 5, 60.0f);
  PositionInst* seat = tribe.GetRelateObjList<PositionInst>().front();
  replies.Add(Id::EVENT_MGS_GET_POSITIONINST, seat);
  replies.AddFor(Id::EVENT_MGS_AVATARINST_CHANGE_POS, replies.Request(0, warrior->ID, 0), seat);

  replies.Add(Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE, true);
  replies.Add(Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE2);
  replies.Add(Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE3, true);
  replies.Add(Id::EVENT_MGS_Feed_Count, 5, 3, 1, tribe.LastFinishOrderTimeOA2);
  replies.Add(Id::EVENT_MGS_SEND_ORDERCOMPLETE, 1, tribe.ID, DataBank().GoodsDB.begin()->second.front().Code, true);
  replies.Add(Id::EVENT_MGS_UPDATE_TRIBE_EXP, tribe.ID, tribe.Grade + 1, 10);
  replies.Add(Id::EVENT_MGS_GET_MISSIONINST_BY_PROTOID, tribe.MissionInstList().front());
  replies.Add(Id::EVENT_MGS_GET_MISSION_LIST, tribe.MissionInstList());
  replies.Add(Id::EVENT_MGS_GET_MISSIONINSTREWARD, true);
}

// Adds correct replies about the sea map, battles and activities. Tests damage them later. For some replies, the client
// also needs the request that was answered: AddFor adds both.
void AddSeaMapReplies(HandmadeReplies replies, TribeInst& tribe) {
  TaskInst* port = tribe.FindChild<TaskInst>([](const TaskInst& task) { return !task.BoxInstList().empty(); });
  BoxInst* box = port->BoxInstList().front();
  TribeInst* other = AsSeenByOthers(Neighbours().front());
  const ProductStacks gifts{{CommonManager::WoodsProductID, 100}};
  replies.AddFor(Id::EVENT_MGS_GET_TASKINST_BYTRIBEINSTANDPROTO, replies.Request(tribe.ID, port->ProtoID), port);
  replies.Add(Id::EVENT_MGS_GET_BOXINST_BY_BOXINSTID, box);
  replies.Add(Id::EVENT_MGS_GET_BOXINST_BY_TRIBEINSTID, port->BoxInstList());
  replies.Add(Id::EVENT_MGS_REMOVE_BOX_INST, box->ID);
  replies.AddFor(Id::EVENT_MGS_BOXINST_HELP_ME, replies.Request(true, box->ID), true,
                 ShareInfo::GetWorldShares(ShareType::PortCarrier).front());
  IslandInst* island = tribe.IslandInstList().back();
  replies.Add(Id::EVENT_MGS_GET_ISLANDINST_BY_INSTID, island);
  replies.AddFor(Id::EVENT_MGS_CHECK_TRIBE_PK_VALIBLE, replies.Request(island->ID, island->TargetID), true);
  ThroneInst* throne = &CreateRecord<ThroneInst>(other->ID, port->ProtoID);
  replies.Add(Id::EVENT_MGS_GET_THRONE_INST_BY_ID, throne);
  replies.AddFor(Id::EVENT_MGS_GATHER_THRONE_REWARDS, replies.Request(throne->ID), gifts, throne->LastGatherTimeOA);
  replies.AddFor(Id::EVENT_MGS_CHANGE_TRIBEINST_LORDTRIBE, replies.Request(tribe.ID), true);
  replies.AddFor(Id::EVENT_MGS_GET_REFRESHPKTRIBEINST_BY_TASKINSTID, replies.Request(port->ID), other);
  replies.AddFor(Id::EVENT_MGS_GET_BOXINST_REFRESHPKTRIBE_BY_BOXINSTID, replies.Request(box->ID), other);

  constexpr int Shallows = 110101, Power = 50;
  TaskInst* level = tribe.FindTaskInstByProtoID(Shallows);
  replies.Add(Id::EVENT_MGS_FINISH_TASKINST, level, gifts);
  replies.Add(Id::EVENT_MGS_RESET_TASK_LEVEL, true, level);
  replies.Add(Id::EVENT_MGS_SKIP_TASK_LEVEL, true, Power, 1, ProductStacks{{CommonManager::TribeExpProductID, 6}},
              level);

  CombatInst& combat = *tribe.IslandCombatInstList.front();
  replies.Add(Id::EVENT_MGS_GET_ACTIONINST, ActionsForReplay(combat).front());
  replies.AddFor(Id::EVENT_MGS_CREATE_ACTIONINST,
                 replies.Request(tribe.ID, combat.ID, 1.0f, static_cast<int>(ActionType::HeroRespawn), 0), true);
  replies.AddFor(Id::EVENT_MGS_USE_AVATARINST_POWER_BY_BATTLE, replies.Request(combat.ID, tribe.ID), true);
  replies.AddFor(Id::EVENT_MGS_REDUCE_COMBAT_POINT, replies.Request(combat.ID, 10), 90);
  replies.Add(Id::EVENT_MGS_RESET_PKRANK_CD, true);
  replies.AddFor(Id::EVENT_MGS_GET_TRIBE_STAR_AND_RANK, replies.Request(tribe.ID), 30, 4);
  ActivityInst* boss = RunningWorldBoss();
  replies.Add(Id::EVENT_MGS_PUSH_ACTIVITY_DATAS, boss->ID, boss->TargetScore - 50, 1, other->ID, other->Name,
              static_cast<int>(PlayerAction::AttackBoss), 50);
  replies.Add(Id::EVENT_MGS_PUSH_ACTIVITY_RESULT, boss);
  for (const int action : {PlayerAction::Death, PlayerAction::Respawn}) {
    replies.AddFor(Id::EVENT_MGS_DO_PLAYER_ACTION, replies.Request(boss->ID, action), true);
  }
  replies.AddFor(Id::EVENT_MGS_FINISH_ACTIVITY, replies.Request(boss->ID), true, boss, gifts);
  replies.Add(Id::EVENT_MGS_GET_LAST_PLAYERINST, boss->PlayerInstList().front());
  ActivityInst* hunt = BeginHunt(*other);
  replies.Add(Id::EVENT_MGS_GET_ACTIVITY_INST, hunt);
  replies.Add(Id::EVENT_MGS_GET_FRIENDS_ACTIVITYS, std::vector{hunt});
}

// Adds correct replies about mails, chat messages, friends, groups and calls for help. Tests damage them later. For
// some replies, the client also needs the request that was answered: AddFor adds both.
void AddSocialReplies(HandmadeReplies replies, TribeInst& tribe) {
  const int other = Neighbours().front()->ID;
  replies.Add(Id::EVENT_MGS_PUSH_NEW_MAIL_LIST, tribe.MailInstList());
  for (const MessageType type : {MessageType::World, MessageType::Personal, MessageType::Marquee}) {
    MessageInst& message = CreateRecord<MessageInst>(other, /*proto_id=*/0);
    message.Type = type;
    message.ToTribeInstID = tribe.ID;
    message.FromName = message.Words = "words";
    replies.Add(Id::EVENT_MGS_PUSH_MESSAGE, &message);
  }
  // A FriendInst is about two tribes. The first argument of CreateRecord is the id of the fan. The second one is the id
  // of the tribe that the fan likes.
  replies.Add(Id::EVENT_MGS_ADD_FRIEND, &CreateRecord<FriendInst>(tribe.ID, Neighbours().back()->ID));
  replies.Add(Id::EVENT_MGS_GET_FRIEND_LIST, tribe.FriendInstList());
  replies.Add(Id::EVENT_MGS_GET_FANS_LIST, tribe.FansInstList());
  replies.Add(Id::EVENT_MGS_PUSH_NEW_FANS, &CreateRecord<FriendInst>(other, tribe.ID));
  replies.Add(Id::EVENT_MGS_SEARCH_TRIBEINSTS_BY_NAME, std::vector{AsSeenByOthers(Neighbours().back())});
  replies.Add(Id::EVENT_MGS_GET_SHARE_INST, ShareInfo::GetWorldShares(ShareType::PortCarrier).front());

  GroupInst* group = &CreateRecord<GroupInst>(tribe.ID, /*proto_id=*/0);
  MemberInst& member = CreateRecord<MemberInst>(tribe.ID, /*proto_id=*/0);
  member.GroupInstID = group->ID;
  replies.AddFor(Id::EVENT_MGS_CREATE_GROUP_INST, replies.Request(/*type=*/1, tribe.ID), /*is_success=*/true, group);
  replies.Add(Id::EVENT_MGS_GET_GROUP_INST, group);
  replies.Add(Id::EVENT_MGS_GET_GROUP_INST_LIST, std::vector{group});
  replies.AddFor(Id::EVENT_MGS_JOIN_GROUP_INST, replies.Request(group->ID, tribe.ID), /*is_success=*/true, group,
                 &member);
  replies.AddFor(Id::EVENT_MGS_QUIT_GROUP_INST, replies.Request(tribe.ID), /*is_success=*/true);
}

// Creates the correct replies that tests damage and pass to the client. For this, uses the code of the sandbox: creates
// a world with a tribe that has plenty of nearly everything, collects replies for this tribe, and removes the world
// again.
//
// Two names are easy to confuse: `Answers` contains replies, but an `Answer` is the sandbox's handler for one kind of
// request.
Answers CreateGoodAnswers() {
  BeginWorld();
  Inbox inbox;
  GameServer server(inbox, nullptr);
  TribeInst& tribe = *FoundTribe(/*account=*/1, "grown");  // creates the tribe
  tribe.TotalDatas = true;  // so that the next line writes all data of the tribe, not only buildings and avatars
  Answers replies{.Tribe = BytesOf(Message(/*id=*/{}, &tribe))};
  LetNeighboursCallForHelp();
  // These replies are written by hand.
  for (const auto add_replies : {AddLoginReplies, AddHomeReplies, AddSeaMapReplies, AddSocialReplies})
    add_replies({replies.Frames}, tribe);
  // The other replies come from the handlers of the sandbox.
  for (const Answer& handler : AllAnswers()) {
    Grant(tribe, {{CommonManager::DiamondProductID, 100'000}, {CommonManager::MoneyProductID, 100'000}});
    if (Bytes best = FindLongestReply(server, tribe, handler); !best.empty()) replies.Frames.push_back(std::move(best));
  }
  EndWorld();
  return replies;
}

}  // namespace

const Answers& GoodAnswers() {
  static const Answers answers = CreateGoodAnswers();
  return answers;
}
