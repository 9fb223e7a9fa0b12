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
#include "sandbox/answers/Visit.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/Battles.h"
#include "sandbox/world/Kept.h"
#include "sandbox/world/Replays.h"
#include "sandbox/world/Tribes.h"

namespace {

// --- a battle ---

// Who is fought. Pirates are made up by the client, and have no id here. What the fight costs is told with the player's
// own tribe, in the place of theirs, unless the server keeps to what it is asked.
TribeInst* TribeBeside(Visit& visit, const CombatInst& combat) {
  if (!visit.Server.GetNode().IsTerse) {
    visit.Tribe.TotalDatas = true;
    RestBosses(visit.Tribe);
    return &visit.Tribe;
  }
  TribeInst* opponent = combat.TargetTribeInst();
  return AsSeenByOthers(opponent ? opponent : Create<TribeInst>());
}

void CreateCombat(Visit& visit) {
  const auto [attacker_id, target_id, time, type, bind_id, use_diamond] =
      visit.Request.Read<int, int, double, int, int, bool>();
  CombatErrorEnum error;
  CombatInst* combat = BeginBattle(CombatType(type), visit.Tribe, target_id, bind_id, error);
  if (!combat) return visit.Reply(0, static_cast<int>(error));
  visit.Reply(combat, TribeBeside(visit, *combat));
  if (type != CombatType::Island) return;
  const TribeInst* holder = combat->TargetTribeInst();
  if (!holder) return visit.Reply(0, 0);
  const std::vector<BuildingInst*> huts = RaiseIslandHuts(*holder);
  visit.Reply(holder->BuildingInstList(), DefendersOf(*holder));
  for (BuildingInst* hut : huts) BuildingInfo::RemoveInst(*hut, false);
}

void LogAction(Visit& visit) {
  const auto [tribe_id, combat_id] = visit.Request.Read<int, int>();
  CombatInst* combat = visit.Own<CombatInst>(combat_id);
  ActionInst& action = *Create<ActionInst>();
  action.TribeInstID = tribe_id;
  visit.Request.Read(action.ActionTime, action.ActionTypeValue, action.Team, action.ActionInstID, action.ActionGameID,
                     action.TargetObjcetID, action.TargetGameID, action.PosX, action.PosY, action.PosZ);
  if (!visit.Say(combat && combat->Admit(action))) return;
  visit.AgreeOnPurse();
  KeepAction(*combat, action);
}

void CallBoss(Visit& visit) {
  const auto [combat_id, tribe_id, boss_id] = visit.Request.Read<int, int, int>();
  CombatInst* combat = visit.Own<CombatInst>(combat_id);
  AvatarInst* boss = visit.Own<AvatarInst>(boss_id);
  visit.Say(combat && boss && combat->CallBoss(*boss));
}

void ReducePoints(Visit& visit) {
  CombatInst* combat = visit.Own<CombatInst>(visit.Request.ReadInt32());
  const int points = visit.Request.ReadInt32();
  visit.Reply(combat ? combat->ReducePoint(points) : 0);
}

void TellOfVictory(Visit& visit, const TaskData& level) {
  if (ActivityInst* hunt = RouseBoss(visit.Tribe, level))
    visit.PushAfterReply(Message(Id::EVENT_MGS_GET_ACTIVITY_INST, hunt));
  const TaskInst* battle = visit.Tribe.FindTaskInstByProtoID(level.ID);
  if (battle && level.MyEventType() == TaskEventType::Explorer) TellOfThrone(visit.Server, *battle);
}

void TellOfCall(Visit& visit, ShareInst& call, bool is_won) {
  visit.PushAfterReply(Message(Id::EVENT_MGS_GET_SHARE_INST, &call));  // no longer to be answered
  if (is_won) TellOfHelp(visit.Server, call);
}

void TellOfRanks(Visit& visit, CombatInst& duel) {
  TribeInst& target = *duel.TargetTribeInst();
  const auto rank_of = [](const TribeInst& tribe) {
    return Message(Id::EVENT_MGS_GET_TRIBEINST_CURRANKBYSTAR, tribe.ID, static_cast<int>(TribeRankType::PK),
                   tribe.CurRank);
  };
  visit.PushAfterReply(rank_of(visit.Tribe));
  visit.PushAfterReply(Message(Id::EVENT_MGS_GET_COMBATINST, &duel));  // with the rank that changed hands
  visit.Server.Push(target, rank_of(target));
  visit.Server.Push(target, Message(Id::EVENT_MGS_GET_COMBATINST, &duel));
}

void FinishCombat(Visit& visit) {
  const auto [id, time, is_won, stars, souls] = visit.Request.Read<int, float, bool, int, int>();
  CombatInst* combat = visit.Own<CombatInst>(id);
  if (!combat) return visit.Reply(0);
  const CombatType type = combat->MyType();
  const bool was_called_off = !combat->IsFinished && time <= 0 && !is_won;
  const ProductStacks rewards = FinishBattle(*combat, time, is_won ? stars : 0, souls);
  ActivityInst* activity = type == CombatType::Act ? ActivityInfo::GetInst(combat->BindID) : nullptr;
  visit.Reply(id, time, is_won, stars, souls, rewards, visit.Tribe.TaskInstList(), visit.Tribe.IslandInstList(),
              activity);
  if (was_called_off) {
    GiveBackEntry(*combat);
    visit.Tribe.TotalDatas = true;  // or the hunts of today are not in it
    visit.PushAfterReply(Message(Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID, &visit.Tribe));
  }
  visit.AgreeOnPurse();  // the client fetches its tribe on the way home
  const TaskData* level = type == CombatType::Task ? DataBank().TaskDB.Find(combat->BindID) : nullptr;
  ShareInst* call = type == CombatType::HelpMe ? ShareInfo::GetInst(combat->BindID) : nullptr;
  if (level && is_won) TellOfVictory(visit, *level);
  if (call) TellOfCall(visit, *call, is_won);
  if (type == CombatType::PK) TellOfRanks(visit, *combat);
}

// --- battles that are over ---

void GetCombat(Visit& visit) { visit.Reply(CombatInfo::GetInst(visit.Request.ReadInt32())); }

// Without a log there are no tribes, which tells the client that nothing can be seen.
void GetReplay(Visit& visit) {
  CombatInst* combat = CombatInfo::GetInst(visit.Request.ReadInt32());
  if (!combat) return visit.Reply(0);
  TribeInst* copies[] = {CopyForReplay(*combat, combat->TribeInstID),
                         CopyForReplay(*combat, combat->TargetTribeInstID)};
  const std::vector<ActionInst*> actions = ActionsForReplay(*combat);  // who acts in them joins the copies
  visit.Reply(combat);
  for (TribeInst* copy : copies) {
    if (copy && !actions.empty()) {
      RecordWriter writer(visit.ReplyPacket());
      WriteTribeSummary(writer, *copy);
      visit.Reply(copy->BuildingInstList(), copy->AvatarInstList());
    } else {
      visit.Reply(0);
    }
  }
  visit.Reply(actions);
}

void MarkCombatSeen(Visit& visit) {
  CombatInst* combat = CombatInfo::GetInst(visit.Request.ReadInt32());
  const bool took_part =
      combat && (combat->TribeInstID == visit.Tribe.ID || combat->TargetTribeInstID == visit.Tribe.ID);
  visit.Confirm(took_part);
  if (took_part) combat->DoCheckInfo();
}

void TakeDefenceReward(Visit& visit) {
  CombatInst* combat = CombatInfo::GetInst(visit.Request.ReadInt32());
  const bool is_defender = combat && combat->TargetTribeInstID == visit.Tribe.ID;
  visit.Confirm(is_defender && !combat->GetDefenceRewards().empty());
  visit.AgreeOnPurse();
}

// --- opponents and ranks ---

Kept<std::map<int, std::vector<int>>> last_opponents("LastOpponents");  // by the tribe that has asked

// Those whose ranks are the nearest, without those of the last two times: a second tap does not bring the first back.
void DrawOpponents(Visit& visit) {
  const auto [from_rank, range, count] = visit.Request.Read<int, int, int>();
  std::vector<int>& last = (*last_opponents)[visit.Tribe.ID];
  std::vector<TribeInst*> others = Ranking(TribeRankType::PK);
  std::erase(others, &visit.Tribe);
  std::ranges::stable_sort(others, {}, [&](const TribeInst* other) {
    return std::pair(std::ranges::count(last, other->ID), std::abs(other->CurRank - visit.Tribe.CurRank));
  });
  others.resize(std::min(others.size(), static_cast<std::size_t>(std::max(count, 0))));
  for (const TribeInst* each : others) last.push_back(each->ID);
  last.erase(last.begin(), last.end() - std::min(std::ssize(last), 2 * std::ssize(others)));
  std::ranges::sort(others, {}, &TribeInst::CurRank);
  std::ranges::for_each(others, AsSeenByOthers);
  visit.Reply(others);
}

void ResetArenaWait(Visit& visit) { visit.Say(visit.Tribe.ResetPKRankTime()); }

void CheckIslandHolder(Visit& visit) {
  const IslandInst* island = visit.Own<IslandInst>(visit.Request.ReadInt32());
  const int holder_id = visit.Request.ReadInt32();
  visit.Say(island && island->TargetID == holder_id);
}

void ListRanks(Visit& visit) {
  const auto [type, wanted] = visit.Request.Read<int, int>();
  const std::vector<TribeInst*> ranking = Ranking(TribeRankType(type));
  const int count = std::clamp(wanted, 0, static_cast<int>(ranking.size()));
  visit.Reply(count);
  for (int rank = 1; rank <= count; ++rank) {
    const TribeInst& tribe = *ranking[static_cast<std::size_t>(rank - 1)];
    visit.Reply(tribe.ID, tribe.Name, rank, MeasureOf(tribe, TribeRankType(type)), tribe.Grade);
  }
}

void TellRank(Visit& visit) {
  const auto [tribe_id, type] = visit.Request.Read<int, int>();
  const TribeInst* tribe = TribeInfo::GetInst(tribe_id);
  visit.Reply(tribe_id, type, tribe ? RankOf(*tribe, TribeRankType(type)) : 0);
}

void TakeRankReward(Visit& visit) {
  const auto [tribe_id, index] = visit.Request.Read<int, int>();
  visit.Reply(visit.Tribe.GetRankReward(index));
  visit.AgreeOnPurse();
}

}  // namespace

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
      {Id::EVENT_MGS_GET_RANDOM_PK_TRIBES, DrawOpponents},
      {Id::EVENT_MGS_RESET_PKRANK_CD, ResetArenaWait},
      {Id::EVENT_MGS_CHECK_TRIBE_PK_VALIBLE, CheckIslandHolder},
      {Id::EVENT_MGS_GET_TRIBEINST_IDLISTBYRANK, ListRanks},
      {Id::EVENT_MGS_GET_TRIBEINST_CURRANKBYSTAR, TellRank},
      {Id::EVENT_MGS_GET_RANK_REWARD, TakeRankReward},
  };
  return answers;
}
