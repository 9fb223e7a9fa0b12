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

// Whatever a request may begin with, and the usual ways in which it goes on.
std::vector<QoNwkPacket> Guesses(const TribeInst& tribe) {
  constexpr double UntilTheNextCall = 5 * 3600;
  if (ShareInfo::GetWorldShares(ShareType::PortCarrier).empty())
    CommonManager::SetCurDateTimeOA(CommonManager::SecondsFromNow(UntilTheNextCall));
  RenewCallsOfNeighbours();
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
  const auto add = [&guesses](const auto&... values) { guesses.push_back(Message({}, values...)); };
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

Bytes Exchange(NetProtocol id, const QoNwkPacket& request, const QoNwkPacket& reply) {
  QoNwkPacket frame =
      Requests::MakePacket(QoNwkPacket::NPT_ACK, id, static_cast<std::uint8_t>(FieldsOf(request).size()));
  frame.WriteData(FieldsOf(request));
  frame.WriteData(FieldsOf(reply));
  frame.SetPacketRealSize();
  return BytesOf(frame);
}

// The longest reply is that of a request which was granted, and of two as long the one that says yes. Empty when all
// were refused.
Bytes BestFrame(GameServer& server, TribeInst& tribe, const Answer& answer) {
  constexpr int Millet = 3101, Plenty = 1'000;  // the guesses at the requests before have baked
  tribe.AddStorage(Millet, Plenty, DiamondEventType::GMAdd, 0, 0);
  Bytes best;
  int longest = 0;
  QoNwkPacket request;
  Call call{0, request};
  TribeRequest tribe_request(server, call, tribe);
  for (QoNwkPacket& guess : Guesses(tribe)) {
    request = std::move(guess);
    request.SetReadOffset(request.GetDataPos());
    call.Reply = QoNwkPacket(QoNwkPacket::NPT_ACK);
    answer.Handle(tribe_request);
    const auto fields = FieldsOf(call.Reply);
    if (std::ranges::none_of(fields, std::identity())) continue;
    const int length = static_cast<int>(2 * fields.size() + (fields.front() != 0));
    if (length <= longest) continue;
    longest = length;
    best = Exchange(answer.Request, request, call.Reply);
  }
  return best;
}

// Answers that are written down here, as no guess draws them from the sandbox.
struct Script {
  std::vector<Bytes>& Frames;

  template <class... Values>
  void Reply(NetProtocol id, const QoNwkPacket& request, const Values&... values) {
    Frames.push_back(Exchange(id, request, Message(id, values...)));
  }
  template <class... Values>
  void Tell(NetProtocol id, const Values&... values) {
    Reply(id, Asked(), values...);
  }
  template <class... Values>
  static QoNwkPacket Asked(const Values&... values) {
    return Message({}, values...);
  }
};

void WriteLogin(Script say, TribeInst& tribe) {
  constexpr int One = 1, ServerID = 123, Port = 0;
  const auto with_servers = [&](NetProtocol id, const auto&... first) {
    say.Tell(id, first..., One, ServerID, "name", "127.0.0.1", Port, std::uint8_t{2}, 1, ServerID, "uid");
  };
  with_servers(Id::EVENT_MLS_VALIDATE_NAME_AND_PASSWORD, "token");
  with_servers(Id::EVENT_MLS_VALIDATE_PHONEIDENTIFIER, "token");
  with_servers(Id::EVENT_MLS_GET_SERVERLIST_BY_TOKEN, true, 0);
  with_servers(Id::EVENT_MLS_GET_SERVERLIST);
  for (const Id id : {Id::EVENT_MLS_GET_CURRENT_VERSION, Id::EVENT_MGS_GET_CURRENT_VERSION}) say.Tell(id, 1, 1, 1, "");
  for (const Id id : {Id::EVENT_MLS_CREATE_ACCOUNT, Id::EVENT_MLS_CREATE_RANDOM_ACCOUNT}) say.Tell(id, "name", "word");
  say.Tell(Id::EVENT_MLS_VALIDATE_SDKNAME_AND_SDKUID, "token", "123");
  say.Tell(Id::EVENT_MLS_CHECK_SDK_ACCOUNT, true, false);
  say.Reply(Id::EVENT_MLS_CHANGE_SDK_ACCOUNT, say.Asked("token", "ios", "uid", "device", true), true);
  say.Reply(Id::EVENT_MLS_UPDATE_NAME_AND_PASSWOR, say.Asked("name", "word", "device"));
  say.Tell(Id::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST, One, 2, 1, "title", "words", "2020-01-01");

  const double now = CommonManager::CurDateTimeOA();
  say.Tell(Id::EVENT_MGS_VALIDATE_LOGIN_TOKEN2, true, 1, "", now, 0.0f, true, &tribe);
  say.Tell(Id::EVENT_MGS_VALIDATE_LOGIN_TOKEN2, false);
  say.Tell(Id::EVENT_MGS_SYNC_DATETIME, now);
  for (const Id id : {Id::EVENT_MGS_CREATE_TRIBE2, Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID, Id::EVENT_MGS_TRIBE_FINISH_PK}) {
    say.Tell(id, &tribe);
  }
  say.Tell(Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID, AsSeenByOthers(Neighbours().front()));
  say.Tell(Id::EVENT_MGS_GET_TRIBEINST_INTEGRATED, false, &tribe);
  say.Tell(Id::EVENT_MGS_GET_TRIBEINST_INTEGRATED, true, "name", 1, now);
  say.Tell(Id::EVENT_MGS_SEND_CLIENTOFFLINE);
}

void WriteHome(Script say, TribeInst& tribe) {
  constexpr int Bakery = 505, Spearman = 100500, Diamonds = 500;
  const ProductStacks gifts{{CommonManager::MoneyProductID, 100}};
  BuildingInst* building = tribe.GetRelateObjByProtoID<BuildingInst>(Bakery);
  say.Tell(Id::EVENT_MGS_CREATE_BUILDINGINST, building, 0, Diamonds, 0);
  say.Reply(Id::EVENT_MGS_ADD_NEWCHILDTRIBE, say.Asked(tribe.ID), AsSeenByOthers(Neighbours().back()));
  say.Reply(Id::EVENT_MGS_START_BUILDINGUPGRADE, say.Asked(building->ID, true), true, building, Diamonds);
  for (const Id id : {Id::EVENT_MGS_FINISH_BUILDINGIMMEDIATELY, Id::EVENT_MGS_FINISH_BUILDINGUPGRADING,
                      Id::EVENT_MGS_DO_BUILDINGINST_UPGRADEBYDIAMOND}) {
    say.Tell(id, true, building, Diamonds, 0);
  }
  say.Reply(Id::EVENT_MGS_RECYCLE_BUILDING, say.Asked(building->ID), true, gifts);
  say.Reply(Id::EVENT_MGS_RECYCLE_STORAGE, say.Asked(building->ID, CommonManager::MoneyProductID), true, gifts);
  say.Reply(Id::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE, say.Asked(building->ID, 1, CommonManager::MoneyProductID, 100),
            100, 60.0f);
  say.Reply(Id::EVENT_MGS_TRY_BUILDINGINST_PRODUCEWITHMINE, say.Asked(building->ID), true, building->StartWorkTimeOA);
  say.Tell(Id::EVENT_MGS_GET_STORAGE_INST, tribe.MyStoreBuilding()->Products().front());
  for (const Id id : {Id::EVENT_MGS_CREATE_ORDERINST, Id::EVENT_MGS_GET_ORDERINST_BY_INSTID}) {
    say.Tell(id, tribe.OrderInstList().front());
  }

  AvatarInst* warrior = tribe.FindAvatarInstByProtoID(Spearman);
  say.Tell(Id::EVENT_MGS_CREATE_ROLEINST, tribe.MasterAvatarInst());
  say.Reply(Id::EVENT_MGS_RECRUIT_AVATARINST, say.Asked(Spearman, true), warrior);
  for (const Id id :
       {Id::EVENT_MGS_FINISH_AVATARUPGRADINGIMMEDIATELY, Id::EVENT_MGS_FINISH_AVATAREVOLUTINGIMMEDIATELY}) {
    say.Reply(id, say.Asked(warrior->ID, true), true, Diamonds, 0);
  }
  for (const Id id : {Id::EVENT_MGS_CREATE_EQUIPINST, Id::EVENT_MGS_GET_EQUIPINST_BY_INSTID}) {
    say.Tell(id, warrior->EquipInstList().front());
  }
  say.Reply(Id::EVENT_MGS_FEED_AVATAR_BY_PRODUCT, say.Asked(warrior->ID, 1), true, warrior, 1, 1, 5);
  say.Reply(Id::EVENT_MGS_AVATARINST_USE_EXPWATER, say.Asked(warrior->ID, 1), 5);
  say.Reply(Id::EVENT_MGS_USE_WARRIOR_ITEM, say.Asked(warrior->ID, AvatarInst::AllSlots), 3);
  say.Tell(Id::EVENT_MGS_ADD_ALL_AVATAR_POWER, true, 1, warrior->ID, 5, 60.0f);
  PositionInst* seat = tribe.GetRelateObjList<PositionInst>().front();
  say.Tell(Id::EVENT_MGS_GET_POSITIONINST, seat);
  say.Reply(Id::EVENT_MGS_AVATARINST_CHANGE_POS, say.Asked(0, warrior->ID, 0), seat);

  say.Tell(Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE, true);
  say.Tell(Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE2);
  say.Tell(Id::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE3, true);
  say.Tell(Id::EVENT_MGS_Feed_Count, 5, 3, 1, tribe.LastFinishOrderTimeOA2);
  say.Tell(Id::EVENT_MGS_SEND_ORDERCOMPLETE, 1, tribe.ID, DataBank().GoodsDB.begin()->second.front().Code, true);
  say.Tell(Id::EVENT_MGS_UPDATE_TRIBE_EXP, tribe.ID, tribe.Grade + 1, 10);
  say.Tell(Id::EVENT_MGS_GET_MISSIONINST_BY_PROTOID, tribe.MissionInstList().front());
  say.Tell(Id::EVENT_MGS_GET_MISSION_LIST, tribe.MissionInstList());
  say.Tell(Id::EVENT_MGS_GET_MISSIONINSTREWARD, true);
}

void WriteSea(Script say, TribeInst& tribe) {
  TaskInst* port = tribe.FindChild<TaskInst>([](const TaskInst& task) { return !task.BoxInstList().empty(); });
  BoxInst* box = port->BoxInstList().front();
  TribeInst* other = AsSeenByOthers(Neighbours().front());
  const ProductStacks gifts{{CommonManager::WoodsProductID, 100}};
  say.Reply(Id::EVENT_MGS_GET_TASKINST_BYTRIBEINSTANDPROTO, say.Asked(tribe.ID, port->ProtoID), port);
  say.Tell(Id::EVENT_MGS_GET_BOXINST_BY_BOXINSTID, box);
  say.Tell(Id::EVENT_MGS_GET_BOXINST_BY_TRIBEINSTID, port->BoxInstList());
  say.Tell(Id::EVENT_MGS_REMOVE_BOX_INST, box->ID);
  say.Reply(Id::EVENT_MGS_BOXINST_HELP_ME, say.Asked(true, box->ID), true,
            ShareInfo::GetWorldShares(ShareType::PortCarrier).front());
  IslandInst* island = tribe.IslandInstList().back();
  say.Tell(Id::EVENT_MGS_GET_ISLANDINST_BY_INSTID, island);
  say.Reply(Id::EVENT_MGS_CHECK_TRIBE_PK_VALIBLE, say.Asked(island->ID, island->TargetID), true);
  ThroneInst* throne = &CreateRecord<ThroneInst>(other->ID, port->ProtoID);
  say.Tell(Id::EVENT_MGS_GET_THRONE_INST_BY_ID, throne);
  say.Reply(Id::EVENT_MGS_GATHER_THRONE_REWARDS, say.Asked(throne->ID), gifts, throne->LastGatherTimeOA);
  say.Reply(Id::EVENT_MGS_CHANGE_TRIBEINST_LORDTRIBE, say.Asked(tribe.ID), true);
  say.Reply(Id::EVENT_MGS_GET_REFRESHPKTRIBEINST_BY_TASKINSTID, say.Asked(port->ID), other);
  say.Reply(Id::EVENT_MGS_GET_BOXINST_REFRESHPKTRIBE_BY_BOXINSTID, say.Asked(box->ID), other);

  constexpr int Shallows = 110101, Power = 50;
  TaskInst* level = tribe.FindTaskInstByProtoID(Shallows);
  say.Tell(Id::EVENT_MGS_FINISH_TASKINST, level, gifts);
  say.Tell(Id::EVENT_MGS_RESET_TASK_LEVEL, true, level);
  say.Tell(Id::EVENT_MGS_SKIP_TASK_LEVEL, true, Power, 1, ProductStacks{{CommonManager::TribeExpProductID, 6}}, level);

  CombatInst& combat = *tribe.IslandCombatInstList.front();
  say.Tell(Id::EVENT_MGS_GET_ACTIONINST, ActionsForReplay(combat).front());
  say.Reply(Id::EVENT_MGS_CREATE_ACTIONINST,
            say.Asked(tribe.ID, combat.ID, 1.0f, static_cast<int>(ActionType::HeroRespawn), 0), true);
  say.Reply(Id::EVENT_MGS_USE_AVATARINST_POWER_BY_BATTLE, say.Asked(combat.ID, tribe.ID), true);
  say.Reply(Id::EVENT_MGS_REDUCE_COMBAT_POINT, say.Asked(combat.ID, 10), 90);
  say.Tell(Id::EVENT_MGS_RESET_PKRANK_CD, true);
  say.Reply(Id::EVENT_MGS_GET_TRIBE_STAR_AND_RANK, say.Asked(tribe.ID), 30, 4);
  ActivityInst* boss = RunningWorldBoss();
  say.Tell(Id::EVENT_MGS_PUSH_ACTIVITY_DATAS, boss->ID, boss->TargetScore - 50, 1, other->ID, other->Name,
           static_cast<int>(PlayerAction::AttackBoss), 50);
  say.Tell(Id::EVENT_MGS_PUSH_ACTIVITY_RESULT, boss);
  for (const int action : {PlayerAction::Death, PlayerAction::Respawn}) {
    say.Reply(Id::EVENT_MGS_DO_PLAYER_ACTION, say.Asked(boss->ID, action), true);
  }
  say.Reply(Id::EVENT_MGS_FINISH_ACTIVITY, say.Asked(boss->ID), true, boss, gifts);
  say.Tell(Id::EVENT_MGS_GET_LAST_PLAYERINST, boss->PlayerInstList().front());
  ActivityInst* hunt = BeginHunt(*other);
  say.Tell(Id::EVENT_MGS_GET_ACTIVITY_INST, hunt);
  say.Tell(Id::EVENT_MGS_GET_FRIENDS_ACTIVITYS, std::vector{hunt});
}

void WriteOthers(Script say, TribeInst& tribe) {
  const int other = Neighbours().front()->ID;
  say.Tell(Id::EVENT_MGS_PUSH_NEW_MAIL_LIST, tribe.MailInstList());
  for (const MessageType type : {MessageType::World, MessageType::Personal, MessageType::Marquee}) {
    MessageInst& message = CreateRecord<MessageInst>(other, 0);
    message.Type = type;
    message.ToTribeInstID = tribe.ID;
    message.FromName = message.Words = "words";
    say.Tell(Id::EVENT_MGS_PUSH_MESSAGE, &message);
  }
  say.Tell(Id::EVENT_MGS_ADD_FRIEND, &CreateRecord<FriendInst>(tribe.ID, Neighbours().back()->ID));
  say.Tell(Id::EVENT_MGS_GET_FRIEND_LIST, tribe.FriendInstList());
  say.Tell(Id::EVENT_MGS_GET_FANS_LIST, tribe.FansInstList());
  say.Tell(Id::EVENT_MGS_PUSH_NEW_FANS, &CreateRecord<FriendInst>(other, tribe.ID));
  say.Tell(Id::EVENT_MGS_SEARCH_TRIBEINSTS_BY_NAME, std::vector{AsSeenByOthers(Neighbours().back())});
  say.Tell(Id::EVENT_MGS_GET_SHARE_INST, ShareInfo::GetWorldShares(ShareType::PortCarrier).front());

  GroupInst* group = &CreateRecord<GroupInst>(tribe.ID, 0);
  MemberInst& member = CreateRecord<MemberInst>(tribe.ID, 0);
  member.GroupInstID = group->ID;
  say.Reply(Id::EVENT_MGS_CREATE_GROUP_INST, say.Asked(1, tribe.ID), true, group);
  say.Tell(Id::EVENT_MGS_GET_GROUP_INST, group);
  say.Tell(Id::EVENT_MGS_GET_GROUP_INST_LIST, std::vector{group});
  say.Reply(Id::EVENT_MGS_JOIN_GROUP_INST, say.Asked(group->ID, tribe.ID), true, group, &member);
  say.Reply(Id::EVENT_MGS_QUIT_GROUP_INST, say.Asked(tribe.ID), true);
}

Answers AskTheSandbox() {
  BeginWorld();
  Inbox inbox;
  GameServer server(inbox, nullptr);
  TribeInst& tribe = *FoundTribe(1, "grown");
  tribe.TotalDatas = true;
  Answers answers{BytesOf(Message({}, &tribe))};
  RenewCallsOfNeighbours();
  for (const auto write : {WriteLogin, WriteHome, WriteSea, WriteOthers}) write({answers.Frames}, tribe);
  for (const Answer& each : AllAnswers()) {
    Grant(tribe, {{CommonManager::DiamondProductID, 100'000}, {CommonManager::MoneyProductID, 100'000}});
    if (Bytes best = BestFrame(server, tribe, each); !best.empty()) answers.Frames.push_back(std::move(best));
  }
  EndWorld();
  return answers;
}

}  // namespace

const Answers& GoodAnswers() {
  static const Answers answers = AskTheSandbox();
  return answers;
}
