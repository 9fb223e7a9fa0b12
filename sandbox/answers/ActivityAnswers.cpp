#include <map>

#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/tasks/CombatInst.h"
#include "platform/base/DateTime.h"
#include "platform/base/Text.h"
#include "sandbox/GameServer.h"
#include "sandbox/answers/Pushes.h"
#include "sandbox/answers/Visit.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Kept.h"
#include "sandbox/world/Neighbours.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

// --- activities ---

// By tribe: the world boss's round that its player has last heard of.
Kept<std::map<int, int>> known_boss_rounds("KnownBossRounds");

// What belongs to nobody or to the tribe itself, and the hunts of its friends and of those whom it has helped.
bool HearsOf(const TribeInst& tribe, const ActivityInst& activity) {
  const int owner = activity.TribeInstID;
  return owner == 0 || owner == tribe.ID || tribe.IsMyFriend(owner) || activity.GetPlayerInstByTribeInstID(tribe.ID);
}

void ListActivities(Visit& visit) {
  const auto [type, finished] = visit.Request.Read<int, bool>();
  ActivityInst* last = LastWorldBoss();  // which also keeps the next one running
  if (type == ActivityType::World && last) known_boss_rounds->try_emplace(visit.Tribe.ID, RunningWorldBoss()->ID);
  if (type == ActivityType::BossTask) KeepFriendsHunting(visit.Tribe);
  if (finished) return type == ActivityType::World && last ? visit.Reply(std::vector{last}) : visit.Reply(0);
  std::vector<ActivityInst*> running = ActivityInfo::GetActivitiesByType(ActivityType(type));
  std::erase_if(running, [&visit](const ActivityInst* each) { return !HearsOf(visit.Tribe, *each); });
  visit.Reply(running);
}

void GetLastActivity(Visit& visit) {
  const auto [type, state, tribe_id] = visit.Request.Read<int, int, int>();
  if (type != ActivityType::World) return visit.Reply(0);
  visit.Reply(state == ActivityState::Finished ? LastWorldBoss() : RunningWorldBoss());
}

void GetActivity(Visit& visit) { visit.Reply(ActivityInfo::GetInst(visit.Request.ReadInt32())); }

void ListFriendsActivities(Visit& visit) {
  const int proto_id = visit.Request.ReadInt32();
  KeepFriendsHunting(visit.Tribe);
  std::vector<ActivityInst*> activities;
  for (const FriendInst* each : visit.Tribe.FriendInstList()) {
    ActivityInst* his = each->LikeTribeInst()->GetActivitiesByProtoID(proto_id);
    if (his && his->State == ActivityState::Started) activities.push_back(his);
  }
  visit.Reply(activities);
}

// By his rank.
void TakeActivityReward(Visit& visit) {
  ActivityInst* activity = ActivityInfo::GetInst(visit.Request.ReadInt32());
  const PlayerInst* player = activity ? PlayerToPay(*activity, visit.Tribe) : nullptr;
  if (!visit.Say(player)) return;
  const ProductStacks rewards =
      ActivityInfo::GetRewardsByRank(activity->ProtoID, activity->PlayerWin, player->Rank, player->Score);
  activity->FinishDataList.push_back({visit.Tribe.ID, visit.Tribe.Name});
  Grant(visit.Tribe, rewards);
  visit.Reply(activity, rewards);
}

// --- players ---

void GetLastPlayer(Visit& visit) {
  const auto [tribe_id, type] = visit.Request.Read<int, int>();
  PlayerInst* last = nullptr;
  for (PlayerInst* each : visit.Tribe.GetRelateObjList<PlayerInst>()) {
    if (each->MyActivityInst()->Type == type) last = each;
  }
  visit.Reply(last);
}

void JoinActivity(Visit& visit) {
  ActivityInst* activity = ActivityInfo::GetInst(visit.Request.ReadInt32());
  LeaveHunts(visit.Tribe);  // he may have walked out of one
  const bool is_hunt = activity && activity->Type == ActivityType::BossTask;
  const bool may_fight = activity && (!is_hunt || visit.Tribe.GetRemainBossTaskCountToday() > 0);
  PlayerInst* player = may_fight ? activity->CreateNewPlayer(visit.Tribe.ID, true) : nullptr;
  if (!player) return visit.Reply(0);
  player->IsLive = true;
  HurtBoss(*activity, 0);  // takes him into the ranking
  visit.Reply(player, AsSeenByOthers(activity->TargetTribeInst()));
}

void ActInActivity(Visit& visit) {
  const auto [activity_id, action, value] = visit.Request.Read<int, int, int>();
  ActivityInst* activity = ActivityInfo::GetInst(activity_id);
  const bool runs = activity && activity->MyState() == ActivityState::Started;
  PlayerInst* player = runs ? activity->GetPlayerInstByTribeInstID(visit.Tribe.ID) : nullptr;
  if (!visit.Say(player && player->DoPlayerAction(PlayerAction(action), value))) return;
  visit.AgreeOnPurse();
  if (action == PlayerAction::AttackBoss) StrikeBoss(visit.Server, *activity, *player, value);
}

// --- eggs ---

// The model takes the price and does not tell whether it could.
bool PayForEggs(TribeInst& tribe, int hammer_id, bool use_bomb, bool group, int breaks) {
  const auto means = [&] {
    tribe.GetFreeSmallBombCountToday();  // begins a new day
    return std::tuple(tribe.Diamond, tribe.Money(), tribe.GetRemainProductStorage(hammer_id),
                      tribe.LastFreeSmallBombTimeOA, tribe.LastFreeBigBombTimeOA);
  };
  const auto before = means();
  tribe.DoBreakEgg(hammer_id, use_bomb, group, breaks);
  return means() != before;
}

Kept<Random> egg_dice("EggDice", Random(1));  // of its own, so that a script knows when a warrior comes

// Mostly souls and spirits, and now and then a warrior. A golden egg costs nine times as much as one of stone, and
// holds as much more.
ProductStack DrawFromEgg(bool is_golden) {
  const int warriors = is_golden ? 20 : 3, plenty = is_golden ? 7 : 1;
  const int luck = egg_dice->Next(0, 100);
  if (luck < 45) return {CommonManager::ExpWaterProductID, Dice().Next(2, 7) * plenty};
  if (luck < 55) return {CommonManager::ObsidianProductID, Dice().Next(1, 3) * plenty};
  if (luck >= 100 - warriors) return {DrawFrom(OfferedAvatars(AvatarType::Warrior))->ID, 1};
  return {DrawFrom(DataBank().GetProductsByType(ProductType::Spirit))->ID, Dice().Next(1, 4) * plenty};
}

template <int Breaks>
void BreakEggs(Visit& visit) {
  constexpr int EggsOfAGroup = 10;
  const auto [hammer_id, use_bomb, group] = visit.Request.Read<int, bool, bool>();
  TribeInst& tribe = visit.Tribe;
  const ProductData* hammer = DataBank().GetProductData(hammer_id);
  if (!hammer || hammer->MyType() != ProductType::Hammer || !PayForEggs(tribe, hammer_id, use_bomb, group, Breaks))
    return visit.Reply(0);
  visit.AgreeOnPurse();
  ProductStacks finds(group ? Breaks * EggsOfAGroup : Breaks);
  std::ranges::generate(finds, [hammer_id] { return DrawFromEgg(hammer_id != CommonManager::SmallBombProtoID); });
  Grant(tribe, finds);
  Grant(tribe, {{hammer->ResourceID1, hammer->ResourceNum1 * static_cast<int>(finds.size())}});  // the sure reward
  visit.Reply(finds, tribe.FreeBombCountToday, tribe.RemainFreeSmallBombTime(), tribe.RemainFreeBigBombTime());
}

}  // namespace

std::span<const Answer> ActivityAnswers() {
  static const Answer answers[] = {
      {Id::EVENT_MGS_GET_ACTIVITY_LIST_BY_TYPE, ListActivities},
      {Id::EVENT_MGS_GET_LAST_ACTIVITYINST, GetLastActivity},
      {Id::EVENT_MGS_GET_ACTIVITY_INST, GetActivity},
      {Id::EVENT_MGS_GET_FRIENDS_ACTIVITYS, ListFriendsActivities},
      {Id::EVENT_MGS_FINISH_ACTIVITY, TakeActivityReward},
      {Id::EVENT_MGS_GET_LAST_PLAYERINST, GetLastPlayer},
      {Id::EVENT_MGS_CREATE_NEW_PLAYER, JoinActivity},
      {Id::EVENT_MGS_DO_PLAYER_ACTION, ActInActivity},
      {Id::EVENT_MGS_DO_BREAK_EGG, BreakEggs<1>, Answer::AfterReply},
      {Id::EVENT_MGS_DO_BREAK_EGG2, BreakEggs<10>, Answer::AfterReply},
      {Id::EVENT_MGS_DO_BREAK_EGG3, BreakEggs<100>, Answer::AfterReply},
  };
  return answers;
}

void StrikeBoss(GameServer& server, ActivityInst& activity, const PlayerInst& striker, int damage) {
  HurtBoss(activity, damage);
  if (activity.MyState() == ActivityState::Finished)  // the world boss has fallen
    activity.FinishDataList.push_back({striker.TribeInstID, striker.PlayerName()});
  for (const PlayerInst* player : activity.PlayerInstList()) {
    const TribeInst& tribe = *player->MyTribeInst();
    constexpr int OneAction = 1, Attack = PlayerAction::AttackBoss;
    server.Push(tribe, Message(Id::EVENT_MGS_PUSH_ACTIVITY_DATAS, activity.ID, activity.TargetScore, OneAction,
                               striker.TribeInstID, striker.PlayerName(), Attack, damage));
    if (activity.PlayerWin) server.Push(tribe, Message(Id::EVENT_MGS_PUSH_ACTIVITY_RESULT, &activity));
  }
}

namespace {

// By a rank that is final now.
void PayByMail(GameServer& server, TribeInst& tribe, const ActivityInst& activity, int rank, int score) {
  const ProductStacks rewards = ActivityInfo::GetRewardsByRank(activity.ProtoID, activity.PlayerWin, rank, score);
  if (rewards.empty()) return;
  MailInst& mail = SendMail(tribe, activity.MyData()->Name, FormatText("你排在第{0}名，这是你的奖励。", rank), rewards);
  server.Push(tribe, Message(Id::EVENT_MGS_PUSH_NEW_MAIL_LIST, std::vector{&mail}));
}

void PayForBoss(GameServer& server, TribeInst& tribe, const ActivityInst& round) {
  const PlayerInst* player = round.GetPlayerInstByTribeInstID(tribe.ID);
  if (player && player->Score > 0) PayByMail(server, tribe, round, player->Rank, player->Score);
}

void TellOf(GameServer& server, ActivityInst& activity) {
  for (const TribeInst* tribe : server.TribesOnline()) {
    if (HearsOf(*tribe, activity)) server.Push(*tribe, Message(Id::EVENT_MGS_GET_ACTIVITY_INST, &activity));
  }
}

// Those who know of it hear that it is over, and then it is forgotten.
void End(GameServer& server, ActivityInst& activity) {
  activity.State = ActivityState::Finished;
  TellOf(server, activity);
  ActivityInfo::RemoveInst(activity, true);
}

}  // namespace

void TellOfNewBossRound(GameServer& server) {
  static bool was_resting = false;
  ActivityInst* round = RunningWorldBoss();
  const bool is_resting = round && round->MyState() == ActivityState::None;
  const bool has_woken = std::exchange(was_resting, is_resting) && !is_resting;
  for (TribeInst* tribe : server.TribesOnline()) {
    const auto known = known_boss_rounds->find(tribe->ID);
    if (known == known_boss_rounds->end() || (known->second == round->ID && !has_woken)) continue;
    ActivityInst* last = known->second == round->ID ? nullptr : ActivityInfo::GetInst(known->second);
    for (ActivityInst* each : {last, round}) server.Push(*tribe, Message(Id::EVENT_MGS_PUSH_ACTIVITY_RESULT, each));
    if (last) PayForBoss(server, *tribe, *last);
    known->second = round->ID;
  }
}

// One after the other. In a whole round each of them strikes about as much as before its beginning.
void LetNeighboursStrike(GameServer& server) {
  constexpr double SecondsBetween = 12;
  static double next_time = 0;
  static std::size_t turn = 0;
  ActivityInst* boss = RunningWorldBoss();
  const auto is_about_him = [boss](const CombatInst* combat) {
    return combat->MyType() == CombatType::Act && combat->BindID == boss->ID && !combat->IsFinished;
  };
  const auto fights_him = [&](const TribeInst* tribe) {
    return std::ranges::any_of(tribe->CombatInstList(), is_about_him);
  };
  const bool is_fought =
      boss && boss->MyState() == ActivityState::Started && std::ranges::any_of(server.TribesOnline(), fights_him);
  const double now = Clock::SecondsSinceStart();
  if (!is_fought) next_time = now + SecondsBetween;
  if (now < next_time) return;
  next_time = now + SecondsBetween;
  const TribeInst& neighbour = *Neighbours()[turn++ % Neighbours().size()];
  PlayerInst* striker = boss->GetPlayerInstByTribeInstID(neighbour.ID);
  const int damage = boss->TotalScore / 12'500 * neighbour.Grade;
  if (striker && striker->DoPlayerAction(PlayerAction::AttackBoss, damage)) StrikeBoss(server, *boss, *striker, damage);
}

// What has not been fetched of a hunt's reward comes by mail.
void EndHunts(GameServer& server) {
  for (ActivityInst* hunt : ActivityInfo::GetActivitiesByType(ActivityType::BossTask)) {
    if (!IsHuntOver(*hunt)) continue;
    for (TribeInst* tribe : server.Tribes()) {
      if (const PlayerInst* player = PlayerToPay(*hunt, *tribe))
        PayByMail(server, *tribe, *hunt, player->Rank, player->Score);
    }
    End(server, *hunt);
    for (const TribeInst* tribe : server.TribesOnline()) {  // a friend may have hunted over midnight
      if (ActivityInst* next = KeepFriendsHunting(*tribe)) TellOf(server, *next);
    }
  }
}

void EndContests(GameServer& server) {
  const std::pair<ActivityType, TribeRankType> kinds[] = {{ActivityType::GradeRank, TribeRankType::Grade},
                                                          {ActivityType::PointRank, TribeRankType::BattlePoint}};
  for (const auto& [type, measure] : kinds) {
    for (ActivityInst* contest : ActivityInfo::GetActivitiesByType(type)) {
      if (contest->RemainTime() > 0) continue;
      TribeInst& tribe = *contest->MyTribeInst();
      PayByMail(server, tribe, *contest, RankOf(tribe, measure), 0);
      End(server, *contest);
    }
  }
}
