#include "net/protocol/messages/TaskMessages.h"

#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/missions/MissionInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/Replies.h"
#include "net/protocol/messages/StoreMessages.h"
#include "net/protocol/messages/TribeMessages.h"

namespace {

// --- levels ---

void OnParseTaskInstByTribeInstandProto(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [tribe_id, proto_id] = request.Read<int, int>();
  if (TaskInst* task = ReadOptionalRecord<TaskInst>(reply))
    TaskMessages::OnGetTaskInstByTribeData(tribe_id, proto_id, *task);
}

// The player has got the rewards for winning all stars of a chapter at the lowest difficulty.
void OnParseTaskInstFin(QoNwkPacket& reply) {
  TaskInst* task = ReadRecordOrRefusal<TaskInst>(reply);
  if (!task) return;
  const ProductStacks rewards = ReadStacks(reply);
  ShowRewards(rewards);
  TaskMessages::OnFinshTaskInstData(*task, rewards);
  // The rewards may contain diamonds, so this fetches how many diamonds the tribe has now.
  TribeMessages::SubmitGetTribeByID(task->TribeInstID);
}

void OnParseResetTaskLevel(QoNwkPacket& reply) {
  if (!ReadSuccess(reply)) return;
  if (TaskInst* task = ReadOptionalRecord<TaskInst>(reply)) TaskMessages::OnResetTaskLevelData(*task);
}

// Gives each warrior of the current formation the same experience as the tribe gets from the rewards.
void GiveExpToWarriors(TribeInst& tribe, const ProductStacks& rewards) {
  const auto exp = std::ranges::find_if(rewards, [](const ProductStack& reward) {
    const ProductData* row = reward.MyData();
    return row && row->MyType() == ProductType::TribeExp;
  });
  if (exp != rewards.end()) tribe.DoAddExpToGroupAvatars(exp->Count);
}

// Reads how much power the tribe has left. A missing or negative number changes nothing.
void UpdatePower(QoNwkPacket& reply, TribeInst* tribe) {
  const std::optional<int> power = ReadIfPresent<int>(reply);
  if (!tribe || !power || *power < 0) return;
  tribe->Power = *power;
  ReplyEvents::OnGetBalance();
  StoreMessages::OnRefreshTribePowerData(*tribe);
}

// The player has skipped a level: he gets its rewards without playing it, once or several times.
void OnParseSkipTaskLevel(QoNwkPacket& reply) {
  if (!ReadSuccess(reply)) return;
  TribeInst* tribe = AccountInfo::MyTribe();
  UpdatePower(reply, tribe);
  int skipped_plays = 0;
  std::vector<ProductStacks> all_rewards;
  ReadItems(reply, [&] {
    ++skipped_plays;
    ProductStacks rewards = ReadStacks(reply);
    if (tribe) GiveExpToWarriors(*tribe, rewards);
    if (!rewards.empty()) all_rewards.push_back(std::move(rewards));
  });
  TaskInst* level = ReadOptionalRecord<TaskInst>(reply);
  if (level) TaskMessages::OnSkipTaskLevelData(*level, skipped_plays, all_rewards);
}

void OnParseRefreshTribeInstTaskBattles(QoNwkPacket& reply) {
  UpdateRecords<TaskInst>(reply);
  UpdateRecords<IslandInst>(reply);
}

// --- routes and boxes ---

// The boat has moved to the next spot of its route. The reply contains the island or the box that it has found there,
// if there is one.
void OnParseTaskInstForwardBoat(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [task_id, pay_with] = request.Read<int, PayWith>();
  TaskInst* task = TaskInfo::GetInst(task_id);
  if (!ReadSuccess(reply) || !task) return;
  IslandInst* island = ReadOptionalRecord<IslandInst>(reply);
  BoxInst* box = ReadOptionalRecord<BoxInst>(reply);
  task->GoForwardBoat(pay_with);  // pays for the step and moves the boat
  UpdateOptionalRecords<TaskInst>(reply);
  TaskMessages::OnTaskBoatGoForwardData(*task, island, box);
}

void OnParseGetMyBoxInst(QoNwkPacket& reply) { TaskMessages::OnGetMemoBoxInstsData(ReadList<BoxInst>(reply)); }

void OnParseRemoveBoxInstByID(QoNwkPacket& reply) {
  BoxInst* box = BoxInfo::GetInst(reply.ReadInt32());
  if (!box) return;
  BoxInfo::RemoveInst(*box, true);
  TaskMessages::OnRemoveBoxInstData(*box);
}

// The player has taken a box, such as a treasure or an offer of the market. The reply contains the goods in the box.
void OnParseGetBoxInstRewards(QoNwkPacket& reply, QoNwkPacket& request) {
  const int box_id = request.ReadInt32();
  // Pirates on a route are stored as a box, too. If the player has paid them to leave, the client has already deleted
  // their box, and expects no rewards.
  const bool expects_rewards = BoxInfo::GetInst(box_id) != nullptr;
  TaskMessages::OnBoxInstGetRewardData(box_id, expects_rewards ? ReadStacksOrRefusal(reply) : ReadStacks(reply));
}

void OnParseChangeTribeInstLordTribe(QoNwkPacket& reply, QoNwkPacket& request) {
  if (ReadSuccess(reply)) TribeMessages::SubmitGetTribeByID(request.ReadInt32());
}

// --- islands ---

void OnParseGetIslandInstByInstID(QoNwkPacket& reply) {
  if (IslandInst* island = ReadOptionalRecord<IslandInst>(reply)) TaskMessages::OnGetIslandInstData(*island);
}

void OnParseGetIslandInstByTribeInst(QoNwkPacket& reply) {
  IslandInst* island = ReadOptionalRecord<IslandInst>(reply);
  if (!island) return;
  UpdateRecord<TribeInst>(reply);
  TaskMessages::OnGetIslandsByTribeData(*island);
}

void OnParseSearchIslandInstPkTribe(QoNwkPacket& reply) {
  TribeInst* target = ReadRecordOrRefusal<TribeInst>(reply);
  if (!target) return;
  const IslandInst& island = ReadRecord<IslandInst>(reply);
  UpdateDiamonds(reply, AccountInfo::MyTribe());
  TaskMessages::OnSearchIslandTribeData(island.ID, *target);
}

void OnParseGatherTotalIslandRes(QoNwkPacket& reply, QoNwkPacket& request) {
  const int gathered = ReadCountOrRefusal(reply);
  if (gathered > 0 && AccountInfo::MyTribe()) UpdateRecords<IslandInst>(reply);
  TaskMessages::OnGatherTotalIslandTributeData(request.ReadInt32(), gathered);
}

// The server has started the event of a port or an island, or has refused to.
void OnParseStartPortEventData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [requested_port_id, box_id, if_too_early] = request.Read<int, int, IfTooEarly>();
  if (!ReadSuccess(reply)) return TaskMessages::OnStartPortEventData(requested_port_id, box_id, /*is_success=*/false);
  const int sent_port_id = reply.ReadInt32();  // 0 if the reply does not contain the record of the port
  if (TaskInst* port = TaskInfo::GetInst(sent_port_id)) port->StartPortEvent(if_too_early);
  if (sent_port_id > 0) ReadRecord<TaskInst>(reply, sent_port_id);
  UpdateRecords<TaskInst>(reply);
  UpdateDiamonds(reply, AccountInfo::MyTribe());
  TaskMessages::OnStartPortEventData(sent_port_id, box_id, /*is_success=*/true);
}

// Returns the rewards in the reply. If the reply has none, returns those that the client has computed itself.
ProductStacks ReadRewardsOr(QoNwkPacket& reply, const std::optional<ProductStacks>& computed) {
  const ProductStacks from_server = ReadStacks(reply);
  return from_server.empty() && computed ? *computed : from_server;
}

// Marks a merchant's box as filled by the player's tribe.
void MarkAsFilledByPlayer(int box_id) {
  BoxInst* box = BoxInfo::GetInst(box_id);
  if (box && box->MyType() == BoxType::PortCarrier) box->ChangeFinishTribe(AccountInfo::TribeInstID);
}

// The server has allowed or refused a step of a port's event, such as filling a merchant's box or buying an offer.
void OnParseGoPortEventData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [tribe_id, port_id, box_id, pay_with] = request.Read<int, int, int, PayWith>();
  const bool is_accepted = ReadSuccess(reply);
  const std::optional<float> seconds_left = ReadIfPresent<float>(reply);
  if (!is_accepted) return TaskMessages::OnGoPortEventData(port_id, box_id, is_accepted, {});
  std::optional<ProductStacks> computed_rewards;
  TaskInst* port = TaskInfo::GetInst(port_id);
  if (port) {
    port->GoPortEvent(tribe_id, box_id, pay_with, computed_rewards);  // sets computed_rewards
    if (seconds_left) port->SetRemainTime(*seconds_left);
  } else {
    MarkAsFilledByPlayer(box_id);  // a box of another tribe, which has asked for help
  }
  const ProductStacks rewards = ReadRewardsOr(reply, computed_rewards);
  // The panel of a merchant (Carrier) already shows what the merchant pays for each box.
  const bool is_shown_by_panel = port && port->MyData()->MyEventType() == TaskEventType::Carrier;
  if (!is_shown_by_panel) ShowRewards(rewards);
  UpdateRecords<BoxInst>(reply);
  TaskMessages::OnGoPortEventData(port_id, box_id, is_accepted, rewards);
}

void OnParseAchievePortEventData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [task_id, use_diamond] = request.Read<int, bool>();
  const bool ok = ReadSuccess(reply);
  if (TaskInst* task = ok ? TaskInfo::GetInst(task_id) : nullptr) task->TryAchievePortEvent(use_diamond);
  if (ok && use_diamond) UpdateDiamonds(reply, AccountInfo::MyTribe());
  TaskMessages::OnAchievePortEventData(task_id, ok, use_diamond);
}

// The server has ended a port's event, or has refused to.
void OnParseFinishPortEventData(QoNwkPacket& reply, QoNwkPacket& request) {
  const int requested_port_id = request.ReadInt32();
  if (!ReadSuccess(reply)) return TaskMessages::OnFinishPortEventData(requested_port_id, /*is_success=*/false, {});
  std::optional<ProductStacks> computed_rewards;  // used if the reply contains none
  if (TaskInst* port = TaskInfo::GetInst(requested_port_id)) port->TryFinishPortEvent(computed_rewards);
  const ProductStacks rewards = ReadRewardsOr(reply, computed_rewards);
  const int updated_port_id = reply.ReadInt32();  // 0 if the reply does not contain the record of the port
  if (updated_port_id > 0) ReadRecord<TaskInst>(reply, updated_port_id);
  ShowRewards(rewards);
  TaskMessages::OnFinishPortEventData(updated_port_id, /*is_success=*/true, rewards);
}

// --- missions ---

void OnParseGetMissionListData(QoNwkPacket& reply) { UpdateRecords<MissionInst>(reply); }

void OnParseMissionGetReward(QoNwkPacket& reply) {
  if (ReadSuccess(reply)) TaskMessages::OnMissionGetRewardData();
}

const ReplyHandlers task_handlers{
    Server::Game,
    {
        {Id::EVENT_MGS_GET_TASKINST, UpdateRecord<TaskInst>},
        {Id::EVENT_MGS_GET_TASKINST_BYTRIBEINSTANDPROTO, OnParseTaskInstByTribeInstandProto},
        {Id::EVENT_MGS_FINISH_TASKINST, OnParseTaskInstFin},
        {Id::EVENT_MGS_RESET_TASK_LEVEL, OnParseResetTaskLevel},
        {Id::EVENT_MGS_SKIP_TASK_LEVEL, OnParseSkipTaskLevel},
        {Id::EVENT_MGS_REFRESH_TRIBEINST_TASKBATTLES, OnParseRefreshTribeInstTaskBattles},
        {Id::EVENT_MGS_GO_TASKINST_FOWARDBOAT, OnParseTaskInstForwardBoat},
        {Id::EVENT_MGS_GET_BOXINST_BY_TRIBEINSTID, OnParseGetMyBoxInst},
        {Id::EVENT_MGS_GET_BOXINST_BY_BOXINSTID, UpdateRecord<BoxInst>},
        {Id::EVENT_MGS_REMOVE_BOX_INST, OnParseRemoveBoxInstByID},
        {Id::EVENT_MGS_GET_BOXINST_REWARDS, OnParseGetBoxInstRewards},
        {Id::EVENT_MGS_CHANGE_TRIBEINST_LORDTRIBE, OnParseChangeTribeInstLordTribe},
        {Id::EVENT_MGS_GET_ISLANDINST_BY_INSTID, OnParseGetIslandInstByInstID},
        {Id::EVENT_MGS_GET_ISLANDSINST_BYTRIBEINST, OnParseGetIslandInstByTribeInst},
        {Id::EVENT_MGS_SEARCH_ISLANDINST_PKTRIBE, OnParseSearchIslandInstPkTribe},
        {Id::EVENT_MGS_GATHER_ISLAND_TRIBUTE, OnParseGatherTotalIslandRes},
        {Id::EVENT_MGS_GET_THRONE_INST_BY_ID, UpdateRecord<ThroneInst>},
        {Id::EVENT_MGS_START_PORT_EVENT, OnParseStartPortEventData},
        {Id::EVENT_MGS_GO_PORT_EVENT, OnParseGoPortEventData},
        {Id::EVENT_MGS_ACHIEVE_PORT_EVENT, OnParseAchievePortEventData},
        {Id::EVENT_MGS_FINISH_PORT_EVENT, OnParseFinishPortEventData},
        {Id::EVENT_MGS_GET_MISSIONINST_BY_PROTOID, UpdateRecord<MissionInst>},
        {Id::EVENT_MGS_GET_MISSION_LIST, OnParseGetMissionListData},
        {Id::EVENT_MGS_GET_MISSIONINSTREWARD, OnParseMissionGetReward},
    }};

}  // namespace

PendingRequest TaskMessages::SubmitGetTaskInstByID(int task_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_TASKINST, task_inst_id);
}

PendingRequest TaskMessages::SubmitTaskInstByTribeInstandProto(int tribe_inst_id, int proto_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_GET_TASKINST_BYTRIBEINSTANDPROTO, tribe_inst_id, proto_id);
}

PendingRequest TaskMessages::SubmitTaskInstFin(int tribe_inst_id, int proto_id, int star, int souls) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_FINISH_TASKINST, tribe_inst_id, proto_id, star, souls);
}

PendingRequest TaskMessages::SubmitResetTaskLevel(int task_inst_id) {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_RESET_TASK_LEVEL, task_inst_id);
}

PendingRequest TaskMessages::SubmitSkipTaskLevel(int task_inst_id, int times, PayWith pay_with) {
  const bool use_diamond = pay_with == PayWith::GoodsAndDiamonds;
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_SKIP_TASK_LEVEL, task_inst_id, times, use_diamond);
}

PendingRequest TaskMessages::SubmitRefreshTribeInstTaskBattles() {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_REFRESH_TRIBEINST_TASKBATTLES);
}

PendingRequest TaskMessages::SubmitTaskInstForwardBoat(int task_inst_id, PayWith pay_with) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GO_TASKINST_FOWARDBOAT, task_inst_id, pay_with);
}

PendingRequest TaskMessages::SubmitGetMyBoxInst(int tribe_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_BOXINST_BY_TRIBEINSTID, tribe_inst_id);
}

PendingRequest TaskMessages::SubmitGetBoxByID(int box_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_GET_BOXINST_BY_BOXINSTID, box_inst_id);
}

PendingRequest TaskMessages::SubmitRemoveBoxInstByID(int box_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_REMOVE_BOX_INST, box_inst_id);
}

PendingRequest TaskMessages::SubmitGetBoxInstRewards(int box_inst_id, PayWith pay_with) {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_GET_BOXINST_REWARDS, box_inst_id, pay_with);
}

PendingRequest TaskMessages::SubmitChangeTribeInstLordTribe(int tribe_inst_id, int lord_tribe_inst_id,
                                                            int box_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_CHANGE_TRIBEINST_LORDTRIBE, tribe_inst_id, lord_tribe_inst_id,
                        box_inst_id);
}

PendingRequest TaskMessages::SubmitGetIslandInstByInstID(int island_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_ISLANDINST_BY_INSTID, island_inst_id);
}

PendingRequest TaskMessages::SubmitGetIslandInstByTribeInst(int island_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_ISLANDSINST_BYTRIBEINST, island_inst_id);
}

PendingRequest TaskMessages::SubmitSearchIslandInstPkTribe(int island_inst_id, IfTooEarly if_too_early) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_SEARCH_ISLANDINST_PKTRIBE, island_inst_id, if_too_early);
}

PendingRequest TaskMessages::SubmitGatherTotalIslandRes(int product_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_GATHER_ISLAND_TRIBUTE, product_id);
}

PendingRequest TaskMessages::SubmitStartPortEvent(int task_inst_id, int box_inst_id, PayWith pay_with) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_START_PORT_EVENT, task_inst_id, box_inst_id, pay_with);
}

PendingRequest TaskMessages::SubmitStartPortEvent(int task_inst_id, IfTooEarly if_too_early) {
  constexpr int NoBox = 0;
  return Requests::Send(Guard::Game, Id::EVENT_MGS_START_PORT_EVENT, task_inst_id, NoBox, if_too_early);
}

PendingRequest TaskMessages::SubmitGoPortEvent(int tribe_inst_id, int task_inst_id, int box_inst_id, PayWith pay_with) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GO_PORT_EVENT, tribe_inst_id, task_inst_id, box_inst_id, pay_with);
}

PendingRequest TaskMessages::SubmitTryAchievePortEvent(int task_inst_id, bool use_diamond) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_ACHIEVE_PORT_EVENT, task_inst_id, use_diamond);
}

PendingRequest TaskMessages::SubmitTryFinishPortEvent(int task_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_FINISH_PORT_EVENT, task_inst_id);
}

PendingRequest TaskMessages::SubmitGetMissionInstByProtoID(int proto_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_MISSIONINST_BY_PROTOID, proto_id);
}

PendingRequest TaskMessages::SubmitMissionAddFinCount(int inst_id, int count) {
  // Guard::OwnTribe would block this request while the player visits another tribe.
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT, inst_id, count);
}

PendingRequest TaskMessages::SubmitMissionChangeSteps(int inst_id, MissionStep mstep, bool skip) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_CHANGE_MISSIONINSTSTEP, inst_id, mstep, skip);
}

PendingRequest TaskMessages::SubmitMissionGetReward(int inst_id, bool skip) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_GET_MISSIONINSTREWARD, inst_id, skip);
}
