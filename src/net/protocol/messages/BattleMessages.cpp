#include "net/protocol/messages/BattleMessages.h"

#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/Replies.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/records/TribeSummary.h"
#include "platform/base/Texts.h"

namespace {

// --- a battle ---

// Counts a battle of a boss task, because a tribe can only fight a few of these battles a day.
void CountIfBossTask(const CombatInst& combat) {
  const ActivityInst* activity = combat.MyType() == CombatType::Act ? ActivityInfo::GetInst(combat.BindID) : nullptr;
  if (!activity || activity->Type != ActivityType::BossTask || !DataBank().TaskDB.Find(activity->TargetTaskID)) return;
  if (TribeInst* tribe = combat.MyTribeInst()) tribe->AddBossTaskCount();
}

// Returns the key of the text that tells the player why the server has refused a battle.
std::string_view ReasonForRefusal(CombatType type, CombatErrorEnum error) {
  if (error != CombatErrorEnum::None && !error.Name().empty()) return error.Name();
  // The server gave no reason. If the battle was to help another player, somebody else may have been faster.
  return type == CombatType::HelpMe ? "Social.HelpTooLate" : "BattleNotStarted";
}

// The server has refused a battle. Tells the player the reason, or shows a general text if the reply contains none.
void OnBattleRefused(QoNwkPacket& reply, CombatType type, int subject_id) {
  // Another player may have helped first, so the state of the call for help is fetched again.
  if (type == CombatType::HelpMe) SocialMessages::SubmitGetShareInstByID(subject_id);
  const CombatErrorEnum reason(reply.ReadInt32());
  ReplyEvents::OnWarning(Texts::Get(ReasonForRefusal(type, reason)));
  BattleMessages::OnCreateCombatInstData(/*combat=*/nullptr, /*tribe=*/nullptr, /*warriors=*/{});
}

// The server has allowed or refused a battle that the player wants to begin. The subject is what the battle is about,
// such as a level or an island.
void OnParseCombatInstCreate(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [attacker_id, target_tribe_id, time, type, subject_id] = request.Read<int, int, double, int, int>();
  CombatInst* combat = ReadRecordOrRefusal<CombatInst>(reply);
  if (!combat) return OnBattleRefused(reply, CombatType(type), subject_id);
  CountIfBossTask(*combat);    // the number of these battles in a day is limited
  combat->IsFinished = false;  // the battle begins now
  TribeInst& tribe = ReadRecord<TribeInst>(reply);
  std::vector<AvatarInst*> warriors;
  if (combat->MyType() == CombatType::Island) {  // the reply also contains the island's defenders
    UpdateRecords<BuildingInst>(reply);
    ReadItems(reply, [&] { warriors.push_back(&ReadAvatar(reply)); });
  }
  BattleMessages::OnCreateCombatInstData(combat, &tribe, warriors);
}

void OnParseActionInstCreate(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [tribe_id, combat_id, time, type, team] = request.Read<int, int, float, int, int>();
  if (ReadSuccess(reply) && type == ActionType::HeroRespawn)
    BattleMessages::OnGetPlayerActionData(ActionType::HeroRespawn, team);
}

void OnParseReduceCombatPointData(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [combat_id, points] = request.Read<int, int>();
  if (CombatInst* combat = CombatInfo::GetInst(combat_id)) combat->ReducePoint(points);
  if (const std::optional<int> points_left = ReadIfPresent<int>(reply))
    BattleMessages::OnReduceCombatPointData(combat_id, *points_left);
}

// Reads the result of a finished battle and its rewards. The reply can also contain records that the battle may have
// changed: tasks (such as levels), islands and an activity.
void OnParseCombatInstFin(QoNwkPacket& reply) {
  const auto [combat_id, total_time, attack_win, stars, unused_souls] = reply.Read<int, float, bool, int, int>();
  const ProductStacks rewards = ReadStacks(reply);
  if (CombatInst* combat = CombatInfo::GetInst(combat_id)) {
    TaskInst* level = nullptr;  // not needed here
    combat->FinishCombat(total_time, attack_win, stars, level);
    combat->SaveRewards(/*is_attacker=*/true, rewards);  // replaces the rewards that FinishCombat has computed
  }
  UpdateOptionalRecords<TaskInst>(reply);
  UpdateOptionalRecords<IslandInst>(reply);
  UpdateRecord<ActivityInst>(reply);
  BattleMessages::OnFinishCombatData(combat_id, rewards);
}

void OnParseTribeFinishPK(QoNwkPacket& reply) {
  if (ReadOptionalRecord<TribeInst>(reply)) BattleMessages::OnAttackEnded();
}

// --- battles that are over ---

void OnParseCombatInstGet(QoNwkPacket& reply) {
  if (CombatInst* combat = ReadOptionalRecord<CombatInst>(reply)) BattleMessages::OnGetCombatInstData(*combat);
}

// Reads one side of a replay: a tribe with its buildings and avatars. Returns null if the reply contains no tribe.
TribeInst* ReadReplayTribe(QoNwkPacket& reply) {
  const int id = reply.ReadInt32();
  if (id <= 0) return nullptr;
  // For replays, the server can make copies of tribes. The ids of such copies are above CombatDeltaID.
  const bool is_copy = id > CommonManager::CombatDeltaID;
  // The client may still have a copy of this tribe from an earlier replay. Removes the buildings and avatars of the old
  // copy. Those for this replay are read below.
  TribeInst* old_copy = is_copy ? TribeInfo::GetInst(id) : nullptr;
  if (old_copy) old_copy->ClearTribeDatas();
  RecordReader reader(reply);
  TribeInst* tribe = ReadTribeSummary(reader, id);
  UpdateRecords<BuildingInst>(reply);
  UpdateRecords<AvatarInst>(reply);  // also reads the avatars' equipment
  ReplyEvents::OnUpDateEquipInstData();
  return tribe;
}

void OnParseGetCombatReplayDatas(QoNwkPacket& reply) {
  const int combat_id = reply.ReadInt32();
  if (combat_id <= 0) return BattleMessages::OnGetCombatReplayDatas(combat_id, nullptr, nullptr, {});
  ReadRecord<CombatInst>(reply, combat_id);
  TribeInst* attacker = ReadReplayTribe(reply);
  TribeInst* target = ReadReplayTribe(reply);
  BattleMessages::OnGetCombatReplayDatas(combat_id, attacker, target, ReadList<ActionInst>(reply));
}

// --- opponents ---

void OnParseGetRandomPKTribesData(QoNwkPacket& reply) {
  const std::vector<TribeInst*> tribes = ReadList<TribeInst>(reply);
  if (!tribes.empty()) BattleMessages::OnGetPKTribeListData(tribes);
}

void OnParseResetPKRankCDData(QoNwkPacket& reply) { BattleMessages::OnPKRankCDRestData(ReadSuccess(reply)); }

void OnParseCheckTribePKValiable(QoNwkPacket& reply, QoNwkPacket& request) {
  const auto [island_id, tribe_id] = request.Read<int, int>();
  BattleMessages::OnCheckTribePKValiabelData(island_id, tribe_id, reply.ReadBoolean());
}

void OnParseGetPKTribeInstByTaskID(QoNwkPacket& reply, QoNwkPacket& request) {
  BattleMessages::OnGetPKTribeInstByTaskData(request.ReadInt32(), ReadOptionalRecord<TribeInst>(reply));
}

void OnParseGetPkTribeByBoxInstID(QoNwkPacket& reply, QoNwkPacket& request) {
  BattleMessages::OnGetPKTribeByBoxData(request.ReadInt32(), ReadOptionalRecord<TribeInst>(reply));
}

// --- ranks ---

void OnParseGetTribeInstIdListByRank(QoNwkPacket& reply, QoNwkPacket& request) {
  std::vector<TribeRankInfo> ranks;
  ReadItems(reply, [&] {
    TribeRankInfo& line = ranks.emplace_back();
    reply.Read(line.TribeInstID, line.Name, line.Rank, line.Star, line.Grade);
  });
  if (!ranks.empty()) BattleMessages::OnGetRankListData(TribeRankType(request.ReadInt32()), ranks);
}

void OnParseGetTribeInstCurRankByStar(QoNwkPacket& reply) {
  const auto [tribe_id, type, rank] = reply.Read<int, int, int>();
  TribeInst* tribe = TribeInfo::GetInst(tribe_id);
  if (tribe && rank > 0) tribe->SetRankByType(TribeRankType(type), rank);
  BattleMessages::OnGetRankByTribeData(tribe_id, rank, TribeRankType(type));
}

// Updates the stars and the rank of a tribe.
void OnParseGetTribeStarAndRank(QoNwkPacket& reply, QoNwkPacket& request) {
  const int tribe_id = request.ReadInt32();
  TribeInst* tribe = TribeInfo::GetInst(tribe_id);
  int star = tribe ? tribe->Star : 0;
  int rank = tribe ? tribe->CurRank : 0;
  UpdateFields(reply, star, rank);  // values that are missing in the reply do not change
  if (tribe) {
    tribe->Star = star;
    tribe->CurRank = rank;
    tribe->UpdateToDB();
  }
  BattleMessages::OnGetTribeStarAndRankData(tribe_id, star, rank);
}

void OnParseGetRankReward(QoNwkPacket& reply) { BattleMessages::OnGetRankRewardData(ReadStacksOrRefusal(reply)); }

const ReplyHandlers battle_handlers{
    Server::Game,
    {
        {Id::EVENT_MGS_CREATE_COMBATINST, OnParseCombatInstCreate},
        {Id::EVENT_MGS_CREATE_ACTIONINST, OnParseActionInstCreate},
        {Id::EVENT_MGS_REDUCE_COMBAT_POINT, OnParseReduceCombatPointData},
        {Id::EVENT_MGS_FINISH_COMBATINST, OnParseCombatInstFin},
        {Id::EVENT_MGS_TRIBE_FINISH_PK, OnParseTribeFinishPK},
        {Id::EVENT_MGS_GET_POSITIONINST, UpdateRecord<PositionInst>},
        {Id::EVENT_MGS_GET_COMBATINST, OnParseCombatInstGet},
        {Id::EVENT_MGS_GET_ACTIONINST, UpdateRecord<ActionInst>},
        {Id::EVENT_MGS_GET_COMBAT_RELAY_DATAS, OnParseGetCombatReplayDatas},
        {Id::EVENT_MGS_GET_RANDOM_PK_TRIBES, OnParseGetRandomPKTribesData},
        {Id::EVENT_MGS_RESET_PKRANK_CD, OnParseResetPKRankCDData},
        {Id::EVENT_MGS_CHECK_TRIBE_PK_VALIBLE, OnParseCheckTribePKValiable},
        {Id::EVENT_MGS_GET_REFRESHPKTRIBEINST_BY_TASKINSTID, OnParseGetPKTribeInstByTaskID},
        {Id::EVENT_MGS_GET_BOXINST_REFRESHPKTRIBE_BY_BOXINSTID, OnParseGetPkTribeByBoxInstID},
        {Id::EVENT_MGS_GET_TRIBEINST_IDLISTBYRANK, OnParseGetTribeInstIdListByRank},
        {Id::EVENT_MGS_GET_TRIBEINST_CURRANKBYSTAR, OnParseGetTribeInstCurRankByStar},
        {Id::EVENT_MGS_GET_TRIBE_STAR_AND_RANK, OnParseGetTribeStarAndRank},
        {Id::EVENT_MGS_GET_RANK_REWARD, OnParseGetRankReward},
    }};

}  // namespace

// Asks the server for a battle.
PendingRequest BattleMessages::SubmitCombatInstCreate(CombatType combat_type, int tribe_inst_id, int target_tribe_id,
                                                      int target_id, bool use_diamond) {
  QoNwkPacket request =
      Requests::MakePacket(QoNwkPacket::NPT_REQUEST, Id::EVENT_MGS_CREATE_COMBATINST, tribe_inst_id, target_tribe_id,
                           CommonManager::CurDateTimeOA(), combat_type, target_id, use_diamond);
  // Duels are free. For other battles, the client may already have taken the price from the tribe. With AppliedLocally,
  // it fetches the tribe again if the server refuses.
  const bool is_duel = combat_type == CombatType::PK || combat_type == CombatType::Train;
  const Requests::Change change = is_duel ? Requests::Change::ByServer : Requests::Change::AppliedLocally;
  return Requests::SendPacket(Guard::Game, std::move(request), change);
}

PendingRequest BattleMessages::SubmitActionInstCreate(int tribe_inst_id, int combat_inst_id, ActionType act_type,
                                                      int team, int inst_id, int gamebeh_id, int obj_id,
                                                      float action_time, float pos_x, float pos_y, float pos_z,
                                                      int target_id) {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_CREATE_ACTIONINST, tribe_inst_id, combat_inst_id,
                                   action_time, act_type, team, inst_id, gamebeh_id, obj_id, target_id, pos_x, pos_y,
                                   pos_z);
}

PendingRequest BattleMessages::SubmitReduceCombatPoint(int combat_inst_id, int reduce_point) {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_REDUCE_COMBAT_POINT, combat_inst_id, reduce_point);
}

PendingRequest BattleMessages::SubmitCombatInstFin(int combat_inst_id, float total_time, bool is_win, int stars,
                                                   int souls) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_FINISH_COMBATINST, combat_inst_id, total_time, is_win, stars,
                        souls);
}

PendingRequest BattleMessages::SubmitCombatInstGet(int combat_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_COMBATINST, combat_inst_id);
}

PendingRequest BattleMessages::SubmitActionInstGet(int action_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_ACTIONINST, action_inst_id);
}

PendingRequest BattleMessages::SubmitGetCombatRelayDatas(int combat_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_COMBAT_RELAY_DATAS, combat_inst_id);
}

PendingRequest BattleMessages::SubmitDoCheckCombatInfo(int combat_inst_id) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_DO_CHECK_COMBAT_INFO, combat_inst_id);
}

PendingRequest BattleMessages::SubmitGetCombatInstDefenceRewards(int combat_inst_id) {
  return Requests::SendLocalChange(Guard::OwnTribe, Id::EVENT_MGS_GET_COMBATINST_DEFENCEREWARDS, combat_inst_id);
}

PendingRequest BattleMessages::SubmitGetRandomPKTribes(int mini_rank, int range, int count) {
  constexpr int DefaultRank = 10;
  const bool is_unranked_or_first = mini_rank < 2;
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_RANDOM_PK_TRIBES, is_unranked_or_first ? DefaultRank : mini_rank,
                        range, count);
}

PendingRequest BattleMessages::SubmitResetPKRankCD() {
  return Requests::SendLocalChange(Guard::Game, Id::EVENT_MGS_RESET_PKRANK_CD);
}

PendingRequest BattleMessages::SubmitCheckTribePKValidate(int island_inst_id, int tribe_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_CHECK_TRIBE_PK_VALIBLE, island_inst_id, tribe_inst_id);
}

PendingRequest BattleMessages::SubmitGetPKTribeInstByTaskID(int task_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_GET_REFRESHPKTRIBEINST_BY_TASKINSTID, task_inst_id);
}

PendingRequest BattleMessages::SubmitGetPkTribeByBoxInstID(int box_inst_id) {
  return Requests::Send(Guard::OwnTribe, Id::EVENT_MGS_GET_BOXINST_REFRESHPKTRIBE_BY_BOXINSTID, box_inst_id);
}

PendingRequest BattleMessages::SubmitGetTribeInstIdListByRank(TribeRankType rtype, int count) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_TRIBEINST_IDLISTBYRANK, rtype, count);
}

PendingRequest BattleMessages::SubmitGetTribeInstCurRankByStar(TribeRankType rtype, int tribe_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_TRIBEINST_CURRANKBYSTAR, tribe_inst_id, rtype);
}

PendingRequest BattleMessages::SubmitGetTribeStarAndRank(int tribe_inst_id) {
  return Requests::Send(Guard::Game, Id::EVENT_MGS_GET_TRIBE_STAR_AND_RANK, tribe_inst_id);
}

PendingRequest BattleMessages::SubmitGetRankReward(int tribe_inst_id, int index) {
  return Requests::SendLocalChange(Guard::GameWithoutReconnect, Id::EVENT_MGS_GET_RANK_REWARD, tribe_inst_id, index);
}
