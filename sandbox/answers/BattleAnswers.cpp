#include <map>

#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/ActivityInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "net/protocol/records/TribeSummary.h"
#include "sandbox/GameServer.h"
#include "sandbox/answers/Pushes.h"
#include "sandbox/answers/TribeRequest.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/Battles.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/Replays.h"
#include "sandbox/world/Tribes.h"

namespace {

// --- a battle ---

// Returns the tribe to send when a battle begins: the player's own, so that the client knows what the battle has cost.
// If a test has set IsTerse, returns the opponent's tribe.
TribeInst* TribeForReply(TribeRequest& request, const CombatInst& combat) {
  const bool sends_opponent = request.Server.GetNode().IsTerse;
  if (!sends_opponent) {
    request.Tribe.TotalDatas = true;      // sends all data of the tribe
    RecoverPowerOfBosses(request.Tribe);  // brings the power of the bosses up to date before it is sent
    return &request.Tribe;
  }
  TribeInst* opponent = combat.TargetTribeInst();
  if (!opponent) opponent = Create<TribeInst>();  // the reply must contain a tribe, even an empty one
  return AsSeenByOthers(opponent);
}

// Adds the defence of an island to the reply: the buildings of the tribe that holds it, and the avatars that defend it.
// Among the buildings are huts that spawn warriors.
void ReplyDefendersOfIsland(TribeRequest& request, const TribeInst* holder) {
  if (!holder) {
    constexpr int NoHuts = 0, NoAvatars = 0;
    return request.Reply(NoHuts, NoAvatars);
  }
  // Adds the island's huts to its holder's buildings for this reply only.
  const std::vector<BuildingInst*> huts = BuildIslandHuts(*holder);
  request.Reply(holder->BuildingInstList(), DefendersOf(*holder));
  for (BuildingInst* hut : huts) BuildingInfo::RemoveInst(*hut, /*delete_db=*/false);
}

// Begins a battle, or replies that it cannot begin. The subject is what the player fights for, such as a level or an
// island.
void CreateCombat(TribeRequest& request) {
  const auto [attacker_id, target_id, time, type, subject_id, use_diamond] =
      request.Read<int, int, double, int, int, bool>();
  CombatErrorEnum error;
  CombatInst* combat = BeginBattle(CombatType(type), request.Tribe, target_id, subject_id, error);
  if (!combat) {
    request.ReplyNone();  // instead of the battle's record; the reason follows
    return request.Reply(static_cast<int>(error));
  }
  request.Reply(combat, TribeForReply(request, *combat));
  if (type == CombatType::Island) ReplyDefendersOfIsland(request, combat->TargetTribeInst());
}

// The client reports an action of the player's battle, such as a new warrior on the field.
void LogAction(TribeRequest& request) {
  const auto [tribe_id, combat_id] = request.Read<int, int>();
  CombatInst* combat = request.OwnRecord<CombatInst>(combat_id);
  ActionInst& action = *Create<ActionInst>();  // freed later by FreeRecords
  action.TribeInstID = tribe_id;
  request.Packet.Read(action.ActionTime, action.ActionTypeValue, action.Team, action.ActionInstID, action.ActionGameID,
                      action.TargetObjcetID, action.TargetGameID, action.PosX, action.PosY, action.PosZ);
  const bool is_allowed = combat && combat->ApplyAction(action);
  if (!request.ReplySuccess(is_allowed)) return;
  // Reviving the hero costs something. The client has already taken the price from its own copy of the tribe.
  request.AssumeClientKnowsBalance();
  SaveAction(*combat, action);  // if players can read a report of the battle
}

void CallBoss(TribeRequest& request) {
  const auto [combat_id, tribe_id, boss_id] = request.Read<int, int, int>();
  CombatInst* combat = request.OwnRecord<CombatInst>(combat_id);
  AvatarInst* boss = request.OwnRecord<AvatarInst>(boss_id);
  request.ReplySuccess(combat && boss && combat->CallBoss(*boss));
}

void ReducePoints(TribeRequest& request) {
  CombatInst* combat = request.OwnRecord<CombatInst>(request.Read<int>());
  const int points = request.Read<int>();
  request.Reply(combat ? combat->ReducePoint(points) : 0);
}

// After a victory in a level, sends what may follow from it: a boss to hunt, or the new holder of a throne.
void PushEffectsOfVictory(TribeRequest& request, const TaskData& level) {
  if (ActivityInst* hunt = BeginHuntAfterLevel(request.Tribe, level))
    request.PushAfterReply(Message(Id::EVENT_MGS_GET_ACTIVITY_INST, hunt));
  const TaskInst* battle = request.Tribe.FindTaskInstByProtoID(level.ID);
  if (battle && level.MyEventType() == TaskEventType::Explorer) PushHolderOfThrone(request.Server, *battle);
}

void PushCallForHelp(TribeRequest& request, ShareInst& call, bool is_won) {
  request.PushAfterReply(Message(Id::EVENT_MGS_GET_SHARE_INST, &call));
  if (is_won) PushHelp(request.Server, call);
}

// After a fight in the arena, sends both players their ranks and the report.
void PushRanks(TribeRequest& request, CombatInst& duel) {
  const TribeInst& opponent = *duel.TargetTribeInst();
  const auto new_rank_of = [](const TribeInst& tribe) {
    return Message(Id::EVENT_MGS_GET_TRIBEINST_CURRANKBYSTAR, tribe.ID, static_cast<int>(TribeRankType::PK),
                   tribe.CurRank);
  };
  request.PushAfterReply(new_rank_of(request.Tribe));
  request.PushAfterReply(Message(Id::EVENT_MGS_GET_COMBATINST, &duel));
  request.Server.Push(opponent, new_rank_of(opponent));
  request.Server.Push(opponent, Message(Id::EVENT_MGS_GET_COMBATINST, &duel));
}

// Sends messages about the effects of a finished battle, to this player and to others.
void PushEffectsOfBattle(TribeRequest& request, CombatInst& combat, bool is_won) {
  switch (combat.MyType()) {
    case CombatType::Task:
      if (const TaskData* level = is_won ? DataBank().TaskDB.Find(combat.BindID) : nullptr)
        PushEffectsOfVictory(request, *level);
      break;
    case CombatType::HelpMe:
      if (ShareInst* call = ShareInfo::GetInst(combat.BindID)) PushCallForHelp(request, *call, is_won);
      break;
    case CombatType::PK:
      PushRanks(request, combat);
      break;
    default:
      break;
  }
}

// Refunds the cost of a level or a hunt that the player has left before the battle began.
void RefundPowerOrHunt(TribeRequest& request, const CombatInst& combat) {
  RefundEntry(combat);
  request.Tribe.TotalDatas = true;  // sends all data of the tribe, also the number of today's hunts
  request.PushAfterReply(Message(Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID, &request.Tribe));
}

// The client reports the result of a battle. The reply contains the rewards.
void FinishCombat(TribeRequest& request) {
  const auto [id, seconds, is_won, stars, souls] = request.Read<int, float, bool, int, int>();
  CombatInst* combat = request.OwnRecord<CombatInst>(id);
  if (!combat) return request.ReplyNone();
  const bool is_repeated_request = combat->IsFinished;
  const bool was_left_before_begin = seconds <= 0 && !is_won;
  // Also finishes a battle that has never begun, so that both tribes can take part in other battles again.
  const ProductStacks rewards = FinishBattle(*combat, seconds, is_won ? stars : 0, souls);
  ActivityInst* activity = combat->MyType() == CombatType::Act ? ActivityInfo::GetInst(combat->BindID) : nullptr;
  request.Reply(id, seconds, is_won, stars, souls, rewards, request.Tribe.TaskInstList(),
                request.Tribe.IslandInstList(), activity);
  if (was_left_before_begin && !is_repeated_request) RefundPowerOrHunt(request, *combat);
  // The tribe's balance (diamonds, power and so on) need not be sent now. When the player returns to the village, the
  // client fetches the whole tribe.
  request.AssumeClientKnowsBalance();
  PushEffectsOfBattle(request, *combat, is_won);
}

// --- finished battles ---

void GetCombat(TribeRequest& request) { request.Reply(CombatInfo::GetInst(request.Read<int>())); }

void ReplyCopyOfTribe(TribeRequest& request, TribeInst& copy) {
  RecordWriter writer(request.ReplyPacket());
  WriteTribeSummary(writer, copy);
  request.Reply(copy.BuildingInstList(), copy.AvatarInstList());
}

// Sends the data for the replay of a battle: all actions, and copies of both tribes.
void GetReplay(TribeRequest& request) {
  CombatInst* combat = CombatInfo::GetInst(request.Read<int>());
  if (!combat) return request.ReplyNone();
  TribeInst* attacker = CopyForReplay(*combat, combat->TribeInstID);
  TribeInst* defender = CopyForReplay(*combat, combat->TargetTribeInstID);
  // ActionsForReplay has to be called before ReplyCopyOfTribe: it adds fighters that are missing in the copies.
  const std::vector<ActionInst*> actions = ActionsForReplay(*combat);
  request.Reply(combat);
  for (TribeInst* copy : {attacker, defender}) {
    const bool has_replay = copy && !actions.empty();
    if (has_replay) {
      ReplyCopyOfTribe(request, *copy);
    } else {
      request.ReplyNone();
    }
  }
  request.Reply(actions);
}

void MarkCombatSeen(TribeRequest& request) {
  CombatInst* combat = CombatInfo::GetInst(request.Read<int>());
  const bool took_part =
      combat && (combat->TribeInstID == request.Tribe.ID || combat->TargetTribeInstID == request.Tribe.ID);
  request.ConfirmLocalChange(took_part);
  if (took_part) combat->DoCheckInfo();
}

void TakeDefenceReward(TribeRequest& request) {
  CombatInst* combat = CombatInfo::GetInst(request.Read<int>());
  const bool is_defender = combat && combat->TargetTribeInstID == request.Tribe.ID;
  request.ConfirmLocalChange(is_defender && !combat->GetDefenceRewards().empty());
  request.AssumeClientKnowsBalance();
}

// --- opponents and ranks ---

// For each tribe, the ids of the opponents in the last two lists that it got from ListOpponents.
Persistent<std::map<int, std::vector<int>>> last_opponents("LastOpponents");

// Sends opponents for the arena whose ranks are near the player's rank. Prefers tribes that were not in the last two
// lists sent to this player.
void ListOpponents(TribeRequest& request) {
  const auto [from_rank, range, wanted] = request.Read<int, int, int>();  // only `wanted` is used
  std::vector<int>& recent = (*last_opponents)[request.Tribe.ID];
  std::vector<TribeInst*> opponents = Ranking(TribeRankType::PK);
  std::erase(opponents, &request.Tribe);
  std::ranges::stable_sort(opponents, {}, [&](const TribeInst* each) {
    const auto times_offered = std::ranges::count(recent, each->ID);
    const int distance = std::abs(each->CurRank - request.Tribe.CurRank);
    return std::pair(times_offered, distance);
  });
  const int count = std::clamp(wanted, 0, static_cast<int>(opponents.size()));
  opponents.resize(static_cast<std::size_t>(count));
  for (const TribeInst* each : opponents) recent.push_back(each->ID);
  // Remembers only the opponents of this request and of the one before.
  while (std::ssize(recent) > 2 * count) recent.erase(recent.begin());

  std::ranges::sort(opponents, {}, &TribeInst::CurRank);
  // Marks the tribes, so that the reply contains their buildings and avatars, but no missions, orders and so on.
  for (TribeInst* each : opponents) AsSeenByOthers(each);
  request.Reply(opponents);
}

void ResetArenaWait(TribeRequest& request) { request.ReplySuccess(request.Tribe.ResetPKRankTime()); }

void CheckIslandHolder(TribeRequest& request) {
  const IslandInst* island = request.OwnRecord<IslandInst>(request.Read<int>());
  const int holder_id = request.Read<int>();
  request.ReplySuccess(island && island->TargetID == holder_id);
}

// Sends the first lines of a ranking, as many as the client wants.
void ListRanks(TribeRequest& request) {
  const auto [type, wanted] = request.Read<int, int>();
  const std::vector<TribeInst*> ranking = Ranking(TribeRankType(type));
  const int count = std::clamp(wanted, 0, static_cast<int>(ranking.size()));
  request.Reply(count);
  for (int rank = 1; rank <= count; ++rank) {
    const TribeInst& tribe = *ranking[static_cast<std::size_t>(rank - 1)];
    request.Reply(tribe.ID, tribe.Name, rank, RankingValueOf(tribe, TribeRankType(type)), tribe.Grade);
  }
}

void GetRank(TribeRequest& request) {
  const auto [tribe_id, type] = request.Read<int, int>();
  const TribeInst* tribe = TribeInfo::GetInst(tribe_id);
  request.Reply(tribe_id, type, tribe ? RankOf(*tribe, TribeRankType(type)) : 0);
}

void TakeRankReward(TribeRequest& request) {
  const auto [tribe_id, index] = request.Read<int, int>();
  request.Reply(request.Tribe.GetRankReward(index));
  request.AssumeClientKnowsBalance();
}

}  // namespace

// Requests about battles and ranks, each with the function that answers it.
std::span<const Answer> BattleAnswers() {
  static const Answer answers[] = {
      {Id::EVENT_MGS_CREATE_COMBATINST, CreateCombat},
      {Id::EVENT_MGS_CREATE_ACTIONINST, LogAction},
      {Id::EVENT_MGS_USE_AVATARINST_POWER_BY_BATTLE, CallBoss},
      {Id::EVENT_MGS_REDUCE_COMBAT_POINT, ReducePoints},
      {Id::EVENT_MGS_FINISH_COMBATINST, FinishCombat},
      {Id::EVENT_MGS_GET_COMBATINST, GetCombat},
      {Id::EVENT_MGS_GET_COMBAT_RELAY_DATAS, GetReplay},
      {Id::EVENT_MGS_DO_CHECK_COMBAT_INFO, MarkCombatSeen},
      {Id::EVENT_MGS_GET_COMBATINST_DEFENCEREWARDS, TakeDefenceReward},
      {Id::EVENT_MGS_GET_RANDOM_PK_TRIBES, ListOpponents},
      {Id::EVENT_MGS_RESET_PKRANK_CD, ResetArenaWait},
      {Id::EVENT_MGS_CHECK_TRIBE_PK_VALIBLE, CheckIslandHolder},
      {Id::EVENT_MGS_GET_TRIBEINST_IDLISTBYRANK, ListRanks},
      {Id::EVENT_MGS_GET_TRIBEINST_CURRANKBYSTAR, GetRank},
      {Id::EVENT_MGS_GET_RANK_REWARD, TakeRankReward},
  };
  return answers;
}
